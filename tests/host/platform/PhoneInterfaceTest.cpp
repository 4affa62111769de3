/*
 * Checks the phone interface against stubbed plugin methods: which calls it makes, what it caches
 * or stores, and what it returns when the plugin fails or the platform has none. Stubs append each
 * call to one text, so both the number and the order of calls can be compared. State in memory is
 * dropped by a reset or restart, while stored settings outlive a restart, and several tests depend
 * on that difference.
 */
#include "host/platform/PhoneInterface.h"

#include <gmock/gmock.h>

#include "tests/support/HostFixture.h"

namespace ZUroz {
namespace {

class PhoneInterfaceTest : public HostFixture {
protected:
    /// Lets the plugin's method return the value and record its calls as "method(arguments)".
    void Stub(const std::string& method, const runtime::Value& result = {}) {
        // Setting a method again replaces its earlier stub, which lets tests change an answer
        // midway.
        runtime::Plugin::Set(PhoneInterface::PLUGINPATH, method, [this, method, result](auto arguments) {
            calls += method + "(";
            for (const runtime::Value& argument : arguments) {
                calls += argument.ToText();
            }
            calls += ")";
            return result;
        });
    }

    std::string calls;
};

TEST_F(PhoneInterfaceTest, AsksOnceForTheGameAndPlatformIds) {
    // The first two parts of the answer are the game and platform ids and the third is ignored. A
    // missing platform id reads as -1.
    const std::array<const char*, 3> cases[] = {{"12__34__56", "12", "34"}, {"12", "12", "-1"}, {"", "", "-1"}};
    for (const auto& [answer, gid, pid] : cases) {
        PhoneInterface::Reset();
        calls.clear();
        Stub("getGid", answer);
        EXPECT_EQ(PhoneInterface::GetPid(), pid);
        EXPECT_EQ(PhoneInterface::GetGid(), gid);
        // One plugin call serves both getters, and even an empty answer counts as an answer and is
        // not asked for again.
        EXPECT_EQ(calls, "getGid()");
    }
}

TEST_F(PhoneInterfaceTest, ADeviceWithoutAnIdKeepsARandomOne) {
    // Until the SDK is ready no id is given out, not even a random one.
    EXPECT_EQ(PhoneInterface::GetIMEI(), "");
    PhoneInterface::sdkInitStatus = 1;
    const std::string id = PhoneInterface::GetIMEI();
    EXPECT_THAT(id, testing::MatchesRegex("[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}"));

    Restart();
    PhoneInterface::sdkInitStatus = 1;
    // The random id was stored, so it is found again after the restart, and through the other
    // getter too.
    EXPECT_EQ(PhoneInterface::GetDeviceId(), id);

    Restart();
    PhoneInterface::sdkInitStatus = 1;
    Stub("GetIMEI", "own");
    EXPECT_EQ(PhoneInterface::GetIMEI(), "own");
    // The plugin's own id takes precedence once there is one, but the stored random id is not
    // overwritten.
    EXPECT_EQ(luaBridge::SettingBridge::ReadValue("GUID_IMEI"), id);
}

TEST_F(PhoneInterfaceTest, LoginWaitsForTheSdkAndItsEventIsSentOncePerInstallation) {
    // The order matters: status 0 comes first and sends the event. The restart keeps the stored
    // mark, so the round with status 1 logs in without sending it again.
    for (const int32_t status : {0, 1}) {
        Restart();
        calls.clear();
        for (const char* method : {"initQzSDK", "SDKLogin", "eventDot"}) {
            Stub(method);
        }
        Stub("GetQzSDKInitStatus", status);
        PhoneInterface::Login();
        EXPECT_EQ(PhoneInterface::IsWaitSdkInitSuccLogin, status == 0);
        EXPECT_EQ(calls, status == 0 ? "GetQzSDKInitStatus()initQzSDK()eventDot(custom_loss__call_sdk_login__1)"
                                     : "GetQzSDKInitStatus()SDKLogin()");
    }
}

TEST_F(PhoneInterfaceTest, OnlyOneStoreRequestIsPending) {
    Stub("GetSkusDetail");
    PhoneInterface::GetSkusDetail("a", 5);
    // The stub never reports a result, so the first request is still open. The second is dropped
    // and must not replace the callback id 5.
    PhoneInterface::GetSkusDetail("b", 6);
    EXPECT_EQ(calls, "GetSkusDetail(a)");
    EXPECT_EQ(PhoneInterface::s_getSkusDetailCallbackId, 5);
}

TEST_F(PhoneInterfaceTest, ReadsTheNetworkTypeByNameOrNumber) {
    using enum cEM_NetType;
    // Names match without their exact case. Text that is neither a known name nor a known number,
    // such as 5G or nothing, falls back to _4G.
    for (const auto& [text, type] : {std::pair("_3g", _3G), {"2", _2G}, {"5G", _4G}, {"", _4G}}) {
        Stub("GetCurrentNetType", text);
        EXPECT_EQ(PhoneInterface::GetCurNetType(), type) << text;
    }
    // Without a connection the result is NONE, whatever the plugin answers.
    runtime::Device::Current().reachability = 0;
    EXPECT_EQ(PhoneInterface::GetCurNetType(), cEM_NetType::NONE);
}

TEST_F(PhoneInterfaceTest, TheMicrophonePermissionIsRequestedOnlyWhenItIsMissing) {
    EXPECT_EQ(PhoneInterface::JudgeCanRequestRecord(), 2);
    runtime::Plugin::Set(PhoneInterface::PLUGINPATH, "RequestRecordPermission", [this](auto) {
        // The permission is granted during the request itself, so the result 1 shows that it is
        // checked again afterwards. The call before it, with nothing granted, gave 2, and the one
        // after it needs no request and gives 0.
        Stub("IsHasSomePermission", true);
        return runtime::Value();
    });
    EXPECT_EQ(PhoneInterface::JudgeCanRequestRecord(), 1);
    EXPECT_EQ(PhoneInterface::JudgeCanRequestRecord(), 0);
}

TEST_F(PhoneInterfaceTest, PluginFailuresAreLoggedExceptForTheMemoryQueries) {
    for (const char* method : {"setBrightness", "GetSignalStr", "GetSubMemoryLine"}) {
        runtime::Plugin::Set(PhoneInterface::PLUGINPATH, method,
                             [](auto) -> runtime::Value { throw runtime::Error("broken"); });
    }
    PhoneInterface::LowBrightness();
    EXPECT_TRUE(log.Contains("android phonehelper setBrightness:broken"));
    EXPECT_EQ(PhoneInterface::GetSignalIntendity(), 0);
    EXPECT_TRUE(log.Contains("phonehelper GetSignalStr:broken"));
    // This query lets the plugin's error through, so callers have to handle it.
    EXPECT_THROW(PhoneInterface::GetSubMemoryLine(), runtime::Error);
}

TEST_F(PhoneInterfaceTest, OtherPlatformsNeverReachThePlugin) {
    for (const char* method : {"", "GetCurBattery", "getGid", "RestartApplication"}) {
        Stub(method);
    }
    runtime::Device::Current().platform = runtime::RunningPlatform::Editor;
    PhoneInterface::RestartApplication();
    PhoneInterface::DotEvent("type", "name", "1");
    EXPECT_EQ(PhoneInterface::GetBattery(), 80);
    EXPECT_EQ(PhoneInterface::GetGid(), "0");
    // A restart would stop the loop once frames run, so they must run before the check. The editor
    // keeps running, while the phone below stops.
    Frames();
    EXPECT_TRUE(runtime::FrameLoop::Running());

    runtime::Device::Current().platform = runtime::RunningPlatform::IPhone;
    EXPECT_GT(PhoneInterface::GetFreeDiskSpaceCommon(), 0);
    PhoneInterface::RestartApplication();
    Frames();
    EXPECT_FALSE(runtime::FrameLoop::Running());
    EXPECT_EQ(calls, "");
}

TEST_F(PhoneInterfaceTest, SplitsTextAtARegularExpression) {
    // A separator at the end leaves an empty last part.
    EXPECT_THAT(PhoneInterface::SplitText("a12b3", "[0-9]+"), testing::ElementsAre("a", "b", ""));
    // The pattern matches the empty text, so the split falls before each character, never inside
    // the three bytes of the Chinese one.
    EXPECT_THAT(PhoneInterface::SplitText("a中", "x*"), testing::ElementsAre("", "a", "中"));
    EXPECT_THROW(PhoneInterface::SplitText("a", "("), runtime::ArgumentError);
}

}  // namespace
}  // namespace ZUroz
