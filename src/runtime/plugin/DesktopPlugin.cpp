/*
 * Answers the calls that the client makes to the phone's native plugins, so that it runs on a
 * desktop. Install fills the handler table in two steps: a list of fixed answers, then handlers
 * that act, such as login, restart, clipboard and brightness. Calls with a later result return an
 * empty Value and post a message to the node named by `kReceiver`. Start-up is a loop between the
 * two sides: StartSdk repeats its announcement until the client calls SDKLogin, which sets
 * `loginAsked` and posts `loginData`.
 */
#include "runtime/plugin/DesktopPlugin.h"

#include <utility>

#include "runtime/core/ThreadPool.h"
#include "runtime/frame/FrameLoop.h"
#include "runtime/platform/Desktop.h"
#include "runtime/platform/Device.h"
#include "runtime/scene/Platform.h"

namespace runtime {

std::string DesktopPlugin::loginData = "0_0_0_0_0_0_0_1";

namespace {

constexpr std::string_view kNative = "com.corvel.tav.newplugin.NativeInterface";
constexpr std::string_view kOlder = "com.corvel.tav.plugin.NativePlugin";
constexpr std::string_view kBrightness = "com.lightqz.nativeplugin.Brightness";
constexpr std::string_view kBackground = "com.corvel.tav.backgrounddownload.BackgroundDownloadMgr";

// The phone's answers come as messages to this node, in a later frame.
constexpr std::string_view kReceiver = "Game";

// Ends the repetition in StartSdk. SDKLogin sets it, and Install clears it, so a reset of the
// handlers also forgets the login.
bool loginAsked = false;

// One fixed answer. An empty method name makes the row the fallback of its class, and an empty
// Value is the answer of a call that returns nothing.
struct Row {
    std::string_view className;
    std::string_view method;
    Value answer;
};

}  // namespace

// Posts the message and queues itself again, because a message posted before the receiver is ready
// would otherwise be lost. Once the login has been asked for, the queued call does nothing and the
// chain ends.
void DesktopPlugin::StartSdk() {
    if (!loginAsked) {
        Platform::Post(kReceiver, "OnReceiveSdkInitStatus", "1");
        ThreadPool::QueueMain(&StartSdk);
    }
}

void DesktopPlugin::Install(const Set& set) {
    const Device& device = Device::Current();
    // The table is evaluated when Install runs, so `applicationId` has to be set in Device before
    // that. The order of the rows does not decide between an exact name and a fallback:
    // Plugin::Call tries the exact name first.
    const Row rows[] = {
        // The maker's plugin.
        {kNative, "GetQzSDKInitStatus", 1},
        {kNative, "getGid", "0__0"},  // game id and platform id
        {kNative, "GetIMEI", ""},     // the client makes an id of its own
        {kNative, "GetAndroidID", ""},
        {kNative, "GetAppsFlyerUID", ""},
        {kNative, "GetVersion", "1.0.1"},
        {kNative, "GetPhoneMsg", ""},
        {kNative, "GetCurBattery", 0},
        {kNative, "GetCurrentNetType", "WIFI"},
        {kNative, "GetSignalStr", 3},
        {kNative, "GetSubMemoryLine", int64_t{0}},
        {kNative, "GetCurUseMemorySize", int64_t{512 * 1024}},
        {kNative, "GetFreeDiskSpace", int64_t{512}},
        {kNative, "GetCameraNum", 0},
        {kNative, "IsCameraCanUse", false},
        {kNative, "IsHasSomePermission", false},
        {kNative, "isAutoBrightness", false},
        {kNative, "getScreenBrightness", 0},
        {kNative, "GetScreenAdapationHeight", 0},
        {kNative, "SDKGetUICid", ""},
        // The publisher's SDK, reached through the same class.
        {kNative, "GetPolicyUrlSefar", ""},
        {kNative, "GetSDKVersionSefar", ""},
        {kNative, "GetAppVersionSefar", ""},
        {kNative, "GetOSTypeSefar", ""},
        {kNative, "GetOSVersionSefar", ""},
        {kNative, "GetUUIDSefar", ""},
        {kNative, "GetADIDSefar", ""},
        {kNative, "GetCountryCodeSefar", ""},
        {kNative, "GetLanguageCodeSefar", ""},
        {kNative, "GetTimezoneSefar", ""},
        {kNative, "GetLocalTimeSefar", ""},
        {kNative, "GetClientIPSefar", ""},
        {kNative, "GetDeviceTokenSefar", ""},
        {kNative, "GetLastLoginProviderSefar", ""},
        {kNative, "GetModelNameSefar", ""},
        {kNative, "IsConnectedPlayGameServiceSefar", false},
        {kNative, "GetPlayGameServiceSefar", 0},
        // The plugin's older class.
        {kOlder, "GetAppname", device.applicationId},
        {kOlder, "GetPackageName", device.applicationId},
        {kOlder, "GetVersion", "1.0.1"},
        {kOlder, "GetPhoneMsg", ""},
        {kOlder, "GetCurBattery", 0},
        {kOlder, "GetCurrentNetType", "WIFI"},
        {kOlder, "GetSignalStr", 3},
        {kOlder, "GetSubMemoryLine", int64_t{0}},
        {kOlder, "GetCurUseMemorySize", int64_t{512 * 1024}},
        {kOlder, "GetTransmission", ""},
        {"NativeEngine.Player", "currentActivity", {}},
        // The system: OpenGL ES 3.0, which the graphics device uses.
        {"android.content.pm.ConfigurationInfo", "reqGlEsVersion", 0x30000},
        // Background downloads stay idle.
        {kBackground, "NativeBackgroundDownloadGetState", false},
        {kBackground, "NativeBackgroundDownloadGetStatus", 0},
        {kBackground, "NativeBackgroundDownloadGetSpeed", 0},
        // Every other call does nothing.
        {kNative, "", {}},
        {kOlder, "", {}},
        {kBrightness, "", {}},
        {kBackground, "", {}},
    };
    // Each handler captures its own copy of the answer, since the table is gone when Install
    // returns. The arguments are ignored.
    for (const Row& row : rows) {
        set(row.className, row.method, [answer = row.answer](auto) { return answer; });
    }

    set(kNative, "initQzSDK", [](auto) {
        // The same announcement as in StartSdk, here as the answer to an explicit request. The
        // result travels in the message, not in the return value.
        Platform::Post(kReceiver, "OnReceiveSdkInitStatus", "1");
        return Value();
    });
    loginAsked = false;
    set(kNative, "SDKLogin", [](auto) {
        // From here on StartSdk stops repeating itself. `loginData` is read during the call, so a
        // change made before the login still counts.
        loginAsked = true;
        Platform::Post(kReceiver, "OnReceiveLoginData", loginData);
        return Value();
    });
    restartRequested = false;
    set(kNative, "RestartApplication", [](auto) {  // whoever started the client starts it again
        // The flag tells this quit from an ordinary one. It is set before Quit so that it already
        // holds when the frame loop begins to end.
        restartRequested = true;
        FrameLoop::Quit();
        return Value();
    });

    // Handlers are looked up by exact class name, so both classes need their own registration.
    // Without it these calls would end in the fallback and do nothing.
    for (const std::string_view plugin : {kNative, kOlder}) {
        set(plugin, "CopyTextToClipboard", [](std::span<const Value> arguments) {
            // A call without arguments empties the clipboard.
            Desktop::SetClipboard(arguments.empty() ? "" : arguments[0].As<std::string>());
            return Value();
        });
        set(plugin, "GetTextFromClipboard", [](auto) { return Value(Desktop::Clipboard()); });
    }

    set("android.media.AudioManager", "getProperty", [](std::span<const Value> arguments) {
        // Only the end of the property's name is compared, so
        // "android.media.property.OUTPUT_SAMPLE_RATE" gives "48000". Any other name, or no
        // argument, gives "1024". Both are text, as Android's getProperty returns a string.
        const bool rate = !arguments.empty() && arguments[0].As<std::string>().ends_with("OUTPUT_SAMPLE_RATE");
        return Value(rate ? "48000" : "1024");  // The other property is the number of frames in a buffer.
    });

    // Screen and system brightness share the one value in Device, read anew in each call, so the
    // getters return what setScreenBrightness stored last.
    const auto brightness = [](auto) { return Value(Device::Current().brightness); };
    set(kBrightness, "getScreenBrightness", brightness);
    set(kBrightness, "getSystemBrightness", brightness);
    set(kBrightness, "setScreenBrightness", [](std::span<const Value> arguments) {
        // Without an argument the brightness becomes 1.0.
        Device::Current().brightness = arguments.empty() ? 1.0f : arguments[0].As<float>();
        return Value();
    });
}

}  // namespace runtime
