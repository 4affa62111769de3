#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "host/platform/PhoneInterface.h"

namespace ZUroz {

/// The gateway to the phone plugin's older class, for builds that still ship it; the client itself uses
/// `PhoneInterface`. No operation tests the platform, and a failed plugin call throws, except for the clipboard.
class PhoneHelperOld {
public:
    static constexpr std::string_view PLUGINPATH = "com.corvel.tav.plugin.NativePlugin";

    /// The application's name. The first answer that is not empty is cached.
    static std::string F_GetGameName();
    static std::string F_GetPackageName();
    static void F_RestartApplication();
    static void F_InstallApk(std::string_view path);
    static void F_OpenKeyBoard(std::string_view info);
    static void F_ShowNotification(std::string_view message);
    static void F_CopyTextToClipboard(std::string_view text);
    /// Returns nothing after a failure.
    static std::optional<std::string> F_GetTextFromClipboard();

    // The state of the device.
    static std::string GetPhoneMsg();
    static std::string F_GetPhoneVersion();
    /// Every network counts as 4G.
    static cEM_NetType F_GetCurNetType();
    static int32_t F_GetSignalIntendity();
    static int32_t F_GetBatteryLevel();
    static std::string F_GetTransmission();
    static int64_t F_GetSubMemory();
    static int64_t F_GetCurUseMemorySize();
    static void LowBrightness();
    static void RecoverBrightness();

    // The maker SDK.
    static void F_SDKInit();
    static void F_SDKLogin();
    static void F_SDKLogout();
    static void F_SDKChangeAccount();
    static void F_OpenPersonalDialog();
    /// Starts a purchase. The plugin does not receive the product id.
    static void F_Charge(std::string_view productId, std::string_view productName, float price,
                         std::string_view serverId, std::string_view orderId, std::string_view uid,
                         std::string_view payId);

    // The radio.
    static void F_PlayRadio();
    static void F_StopRadio();
    static void F_SetRadioVolume(int32_t volume);

    // The older plugin cannot answer these, so they have fixed results.
    static bool F_GetHasCamera() { return true; }
    static bool F_GetOpenCamera() { return true; }
    static bool F_HasSomePermission(std::string_view /*type*/) { return true; }
    static bool F_IsPhoneX() { return false; }
    static bool F_CheckStreamingExistFile(std::string_view /*path*/) { return false; }
    static bool F_ISHaveAR() { return false; }
    static int32_t F_GetGid() { return 0; }
    static std::string F_GetOSType() { return "Android"; }
    static std::string F_GetDeviceId() { return "android_test_device"; }
    static std::string F_GetIpv6Ip(std::string_view /*dns*/) { return ""; }

    // The older plugin does not offer these. The first three log a line.
    static void F_ShowWebView(std::string_view /*url*/, bool /*flag*/) { LogNotOffered(); }
    static void F_ShowEvaluate() { LogNotOffered(); }
    static void F_InitRadio(std::string_view /*serverId*/, std::string_view /*serverName*/, std::string_view /*roleId*/,
                            std::string_view /*roleName*/, int32_t /*roleLevel*/) {
        LogNotOffered();
    }
    static void F_ShareToWX(std::string_view /*title*/, std::string_view /*description*/, std::string_view /*webUrl*/,
                            std::string_view /*imageUrl*/, int32_t /*shareType*/) {}
    static void F_OpenSDKQQVip() {}
    static void F_OpenIosBrowser(std::string_view /*url*/) {}
    static void F_InitIosSDK() {}
    static void F_OpenRadioVolume(bool /*open*/) {}
    static void F_OpenScanQRCode() {}

    /// Forgets the cached name. For tests.
    static void Reset() { appname.clear(); }

private:
    static void LogNotOffered();

    static inline std::string appname;
};

}  // namespace ZUroz
