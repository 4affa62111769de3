/*
 * Checks how calls of the older phone helper are turned into plugin calls, using a recorder in
 * place of the plugin, and which plugin failures reach the caller.
 */
#include "host/platform/PhoneHelperOld.h"

#include <gmock/gmock.h>

#include "tests/support/HostFixture.h"
#include "tests/support/PluginRecorder.h"

namespace ZUroz {
namespace {

class PhoneHelperOldTest : public HostFixture {
protected:
    // The helper keeps the game name between calls, so it is reset for the next test.
    ~PhoneHelperOldTest() override { PhoneHelperOld::Reset(); }

    PluginRecorder plugin{PhoneHelperOld::PLUGINPATH};
};

TEST_F(PhoneHelperOldTest, JoinsTheElevenValuesOfACharge) {
    plugin.Stub("SDKCharge");
    PhoneHelperOld::F_Charge("unused", "gems", 0.99f, "s1", "order", "user", "pay");
    // Empty values keep their place: four underscores separate two values, so a run of eight holds
    // one empty value and a run of twelve holds two.
    EXPECT_THAT(plugin.Take(), testing::ElementsAre("SDKCharge(order____gems____钻石____s1________pay;2____user"
                                                    "____________0.99____10)"));
}

TEST_F(PhoneHelperOldTest, CachesTheNameAndPassesOnFailuresExceptForTheClipboard) {
    // This call has to succeed before the methods are made to fail, since it fills the cache.
    const std::string name = PhoneHelperOld::F_GetGameName();
    for (const char* method : {"GetAppname", "GetCurBattery", "CopyTextToClipboard", "GetTextFromClipboard"}) {
        plugin.Fail(method);
    }
    EXPECT_EQ(PhoneHelperOld::F_GetGameName(), name);
    EXPECT_THROW(PhoneHelperOld::F_GetBatteryLevel(), runtime::IoError);
    PhoneHelperOld::F_CopyTextToClipboard("text");
    EXPECT_EQ(PhoneHelperOld::F_GetTextFromClipboard(), std::nullopt);
}

}  // namespace
}  // namespace ZUroz
