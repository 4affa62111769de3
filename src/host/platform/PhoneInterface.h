#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Value.h"

namespace runtime {
enum class RunningPlatform : int32_t;
}

namespace ZUroz {

enum class cEM_NetType : int32_t { NONE, WIFI, _2G, _3G, _4G };
std::string NetTypeName(cEM_NetType type);

/// The gateway to the phone plugin: device facts, permissions, the clipboard, brightness, the restart and the maker
/// SDK's login. Lua, the start-up steps and the publisher SDK facade call it. Only Android reaches the plugin; the
/// other platforms get fixed answers. Answers that take time arrive as messages to the phone receiver. Main thread
/// only.
class PhoneInterface {
public:
    using Arguments = std::vector<runtime::Value>;

    static constexpr std::string_view PLUGINPATH = "com.corvel.tav.newplugin.NativeInterface";
    static constexpr std::string_view androidRecordPermission = "android.permission.RECORD_AUDIO";
    static constexpr std::string_view androidCameraPermission = "android.permission.CAMERA";

    /// A login was requested before the maker SDK had finished initialising.
    static inline bool IsWaitSdkInitSuccLogin = false;
    /// The Lua callback id of the pending store-details request, or -1. The phone receiver clears it.
    static inline int32_t s_getSkusDetailCallbackId = -1;
    /// 1 once the maker SDK has reported a successful initialisation. The phone receiver sets it.
    static inline int32_t sdkInitStatus = 0;

    static runtime::RunningPlatform platform();
    static bool isEditor();
    static bool isAndroid();
    static bool isIos();

    // Calls by method name.
    /// Does nothing off Android. A failure is only logged.
    static void CallStatic(std::string_view methodName, const Arguments& arguments = {});
    static void CallStaticParm(std::string_view methodName, runtime::Value argument);
    /// The typed call, on any platform. `T` is bool, int32_t, int64_t or std::string. Throws when the call fails or
    /// returns another type.
    template <class T>
    static T CallStatic(std::string_view methodName, const Arguments& arguments = {}) {
        return CallPlugin(methodName, arguments).As<T>();
    }
    // The typed call with a failure logged and answered by 0, the empty string or false.
    static int32_t CallStaticRetInt(std::string_view methodName, const Arguments& arguments = {});
    static std::string CallStaticRetString(std::string_view methodName, const Arguments& arguments = {});
    static bool CallStaticRetBool(std::string_view methodName, const Arguments& arguments = {});

    // The maker SDK.
    static void InitQzSDK();
    static bool GetQzSDKInitStatus();
    /// Initialises the SDK first when it is not ready; the phone receiver then calls this again.
    static void Login();
    static void SDKLogout();
    /// The login data that the build configuration has kept.
    static std::string fakeLogin();
    /// Sends an analytics event, at most once per name and installation.
    static void DotEvent(std::string_view evType, std::string_view name, std::string_view value);
    /// Refused while an earlier request is unanswered.
    static void GetSkusDetail(std::string_view ids, int32_t callbackId);

    // Identities.
    static std::string GetGid();
    static std::string GetPid();
    static std::string GetDeviceId();
    /// Empty until the maker SDK is initialised. A device without an id gets a random one, which is stored.
    static std::string GetIMEI();
    static std::string GetAndroidID();
    static std::string GetAppsFlyerUID();
    static std::string GetPackageName();
    static std::string GetPackageVersion();
    static std::string GetVersion();
    static std::string GetPhoneBrandVersion();

    // The state of the device.
    static int32_t GetBattery();
    /// An unknown answer of the plugin counts as `_4G`.
    static cEM_NetType GetCurNetType();
    static int32_t GetSignalIntendity();
    static int32_t GetScreenAdapationHeight();
    // A failure of these five reaches the caller.
    static int64_t GetSubMemoryLine();
    static int64_t GetCurUseMemorySize();
    static int64_t GetFreeDiskSpace();
    static int64_t GetToltalDiskSpace() { return 512; }
    /// The free megabytes of the file system that holds the writable folder.
    static int64_t GetFreeDiskSpaceCommon();

    // The application and other programs.
    static void RestartApplication();
    static void InstallApk(std::string_view path);
    static void OpenUrl(std::string_view url);
    static void CopyTextToClipboard(std::string_view text);
    static std::string GetTextFromClipboard();
    static void StartTraceroute(std::string_view url, int32_t maxTtl);

    // The camera and permissions.
    static bool HasCamera();
    static bool IsCameraCanUse();
    static void RequestWritePermission();
    static void RequestRecordPermission();
    static bool IsHasSomePermission(std::string_view type);
    static bool IsHasRecordPermission();
    static bool IsHasWriteSettingsPermission();
    /// Requests the microphone permission if it is missing. Returns 0 when it was not requested, 1 when it has been
    /// granted now, and 2 when it is still missing.
    static int32_t JudgeCanRequestRecord();

    // Screen brightness.
    static bool isAutoBrightness();
    static int32_t getScreenBrightness();
    static void setBrightness(int32_t brightness);
    static void LowBrightness();
    static void stopAutoBrightness();
    static void startAutoBrightness();
    static void saveBrightness(int32_t brightness);

    // The maker SDK's dialogs and push client.
    static void showVyxWebDialog(std::string_view url);
    static void ShowVyxWebDialogByUrl(std::string_view url) { showVyxWebDialog(url); }
    static void showUserCenter();
    static void ShowPresentFAQView();
    static void vyxSDKOpenLink(std::string_view url);
    static void FBInGameFriend(std::string_view url);
    static void GetAgeAppropriateIcon();
    static void ShowAgeAppropriateIcon();
    static void GetUIInit();
    static std::string GetUICid();
    static std::string GetUICurCid();

    // Lua scripts call these, but no platform offers them.
    static void RequestCameraPermission() {}
    static std::string GetSDKAttributeStrValue(std::string_view /*attrName*/) { return ""; }
    static std::string CallWinSDKInfoValue(std::string_view /*typeName*/, std::string_view /*par*/,
                                           bool /*callQQRoomInterface*/, std::string_view /*argExt*/) {
        return "Fail";
    }
    static void ShowCommon(std::string_view /*url*/) {}
    static void ShowInterim() {}
    static void Abort() {}
    static void OpenLive() {}
    static void CloseLive() {}
    static void RequestReviewWithAppId(std::string_view /*appid*/) {}

    /// Splits the text at every match of the POSIX extended regular expression. Throws ArgumentError for a malformed
    /// one.
    static std::vector<std::string> SplitText(const std::string& text, const std::string& pattern);

    /// Forgets the cached ids and the state of the SDK. For tests.
    static void Reset();

private:
    static runtime::Value CallPlugin(std::string_view methodName, const Arguments& arguments);
    static void FetchGidAndPid();

    static inline std::string imeiStr;
    static inline std::string gid = "-1", pid = "-1";
};

}  // namespace ZUroz
