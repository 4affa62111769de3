#include "app/platform/PhoneMsgReceiver.h"

#include <gmock/gmock.h>

#include "runtime/platform/CrashReport.h"
#include "runtime/plugin/DesktopPlugin.h"
#include "runtime/scene/Platform.h"
#include "tests/support/HostFixture.h"
#include "tests/support/PluginRecorder.h"
#include "tests/support/TestLua.h"

namespace ZUroz {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class PhoneMsgReceiverTest : public HostFixture {
protected:
    PhoneMsgReceiverTest() { game->Add<PhoneMsgReceiver>(); }

    static void Receive(std::string_view message, std::string_view text = "") {
        runtime::Platform::Post("Game", message, text);
        Frames();
    }

    PluginRecorder plugin;
};

TEST_F(PhoneMsgReceiverTest, TheDesktopsSdkLogsInAndSetsTheArea) {
    runtime::DesktopPlugin::StartSdk();
    Frames(5);
    EXPECT_EQ(PhoneInterface::sdkInitStatus, 1);
    EXPECT_EQ(BuildConfig::GetAreaType(), 1);
}

TEST_F(PhoneMsgReceiverTest, TheFirstLoginTakesTheAreaFromWellFormedDataAndNeverLogsTheData) {
    plugin.Stub("SDKLogin");
    Receive("OnReceiveLoginData", "");
    EXPECT_THAT(plugin.Take(), ElementsAre("SDKLogin()"));
    for (const char* data : {"secret_b_c_d_e_f_g", "a_b_c_d_e_f_g_secret", "secret_b_c_d_e_f_g_"}) {
        Receive("OnReceiveLoginData", data);
        EXPECT_EQ(BuildConfig::GetAreaType(), 0);
        EXPECT_EQ(BuildConfig::GetLoginData(), "");
    }
    Receive("OnReceiveLoginData", "secret__c_d_e_f_g_3_x");
    EXPECT_EQ(BuildConfig::GetAreaType(), 3);
    EXPECT_EQ(BuildConfig::GetLoginData(), "secret__c_d_e_f_g_3_x");
    EXPECT_FALSE(log.Contains("secret"));
    EXPECT_THAT(Global::ClientLog, testing::Not(testing::HasSubstr("secret")));
}

TEST_F(PhoneMsgReceiverTest, RetriesAFailedInitialisationExceptInTheInnerNetwork) {
    plugin.Stub("initQzSDK");
    Receive("OnReceiveSdkInitStatus", "0");
    Frames(1, 1.4);
    EXPECT_THAT(plugin.Take(), IsEmpty());
    Frames(3, 2);
    EXPECT_THAT(plugin.Take(), ElementsAre("initQzSDK()"));

    BuildConfig::isInnerNet = true;
    Receive("OnReceiveSdkInitStatus", "0");
    Frames(3, 2);
    EXPECT_THAT(plugin.Take(), IsEmpty());
}

TEST_F(PhoneMsgReceiverTest, LogsInLaterOnlyWhenThePluginWasNotReadyYet) {
    plugin.Stub("initQzSDK");
    plugin.Stub("SDKLogin");
    const auto logins = [this] { return std::ranges::count(plugin.Take(), "SDKLogin()"); };
    Receive("OnReceiveSdkInitStatus", "1");
    Frames(3, 2);
    EXPECT_EQ(logins(), 1);

    plugin.Stub("GetQzSDKInitStatus", 0);
    Receive("OnReceiveSdkInitStatus", "1");
    EXPECT_EQ(logins(), 0);
    plugin.Stub("GetQzSDKInitStatus", 1);
    Frames(3, 2);
    EXPECT_EQ(logins(), 1);
}

TEST_F(PhoneMsgReceiverTest, QueuesLaterResultsForTheCallbacksThatLuaChose) {
    TestLua lua;
    Receive("OnReceiveGeTuiCid", "nobody listens");
    Receive("OnReceiveSkusDetail", "not requested");
    lua.Run(R"(
        ZUroz.Config.BuildConfig.isFirstLoad = false
        ZUroz.Config.BuildConfig.SetLoginData('saved')
        luaBridge.phonebridge.PhoneReceiverBridge.setOnReceiveLoginData(7)
        luaBridge.phonebridge.PhoneReceiverBridge.setOnReceiveGeTuiCid(8)
        luaBridge.phonebridge.PhoneHelperBridge.GetSkusDetail('a,b', 9)
    )");
    Receive("OnReceiveLoginData", "a_b_c_d_e_f_g_3");
    Receive("OnFakeReceiveLoginData");
    Receive("OnReceiveGeTuiCid", "push");
    Receive("OnReceiveSkusDetail", "prices");
    Receive("OnReceiveSkusDetail", "answered twice");
    EXPECT_THAT(lua.Flush(), ElementsAre("LuaCallBackMgr.CallStringDelegateList(4) int0=7,7,8,9 "
                                         "string0=a_b_c_d_e_f_g_3,saved,push,prices"));
    EXPECT_EQ(BuildConfig::GetAreaType(), 0);
}

TEST_F(PhoneMsgReceiverTest, PassesTheNetworkStateOnOnlyInsideTheGameWorld) {
    TestLua lua;
    Receive("OnReceiveNetState", "2");
    lua.Run("luaBridge.EngineBridge.CommonBridge.SetEnterMap()");
    for (const char* state : {"", "wifi", "1"}) {
        Receive("OnReceiveNetState", state);
    }
    Receive("OnReceiveScanResult", "has no effect");
    Receive("OnReceiveChangeAccount", "other");
    Receive("OnReceiveCancelLogin");
    EXPECT_THAT(lua.TakeCalls(),
                ElementsAre("LuaPhoneReceive.OnReceiveNetState(1)", "LuaPhoneReceive.OnReceiveSwitchAccount(other)",
                            "LuaPhoneReceive.OnBackToGameLogin()"));
}

TEST_F(PhoneMsgReceiverTest, TheCrashReportRecordsAnUncaughtException) {
    BuildConfig::crashReportAppId = "0123456789";
    const auto crash = [this] {
        game->Send("InitCrashrep", {});
        try {
            throw runtime::IoError("The disk is gone.");
        } catch (...) {
            std::terminate();
        }
    };
    EXPECT_DEATH(crash(), "");
    EXPECT_THAT(runtime::Files::ReadText(runtime::CrashReport::FilePath()),
                testing::AllOf(testing::HasSubstr("0123456789"), testing::HasSubstr("The disk is gone.")));
}

}  // namespace
}  // namespace ZUroz
