// The phone plugin as Lua sees it, and the callback ids under which Lua receives two of its messages.

#include "app/platform/PhoneMsgReceiver.h"
#include "host/platform/PhoneInterface.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/lua/Module.h"
#include "runtime/platform/Device.h"

namespace luaBridge {

using ZUroz::PhoneInterface;
using ZUroz::PhoneMsgReceiver;

namespace {

/// Returns 0 for no network, 1 for Wi-Fi and 2 for any other.
int32_t GetCurNetType() {
    const ZUroz::cEM_NetType type = PhoneInterface::GetCurNetType();
    return type == ZUroz::cEM_NetType::NONE ? 0 : type == ZUroz::cEM_NetType::WIFI ? 1 : 2;
}

int32_t LogDiskSpace(const std::string& prefix, int64_t megabytes) {
    const auto narrowed = static_cast<int32_t>(megabytes);
    runtime::Log::Information(prefix + runtime::ToText(narrowed));
    return narrowed;
}

int32_t GetFreeDiskSpaceCommon() {
    return LogDiskSpace("剩余空间freeSpace: ", PhoneInterface::GetFreeDiskSpaceCommon());
}

int32_t GetToltalDiskSpace() {
    return LogDiskSpace("ios总空间Space: ", PhoneInterface::GetToltalDiskSpace());
}

void GetSkusDetail(std::string_view ids, CallbackId callbackId) {
    if (PhoneInterface::s_getSkusDetailCallbackId == -1) {  // Otherwise the call is refused.
        PhoneMsgReceiver::cbidSkusDetail = callbackId;
    }
    PhoneInterface::GetSkusDetail(ids, callbackId);
}

/// Takes the product id, the product name, the price, the server id, the order id, the user id and the payment id.
/// Purchases go through the publisher SDK, so this has no effect.
void SDKPay(runtime::Value, runtime::Value, float, runtime::Value, runtime::Value, runtime::Value, runtime::Value) {}

}  // namespace

const runtime::lua::Module kPhoneHelperBridgeModule =
    runtime::lua::Module("luaBridge.phonebridge.PhoneHelperBridge")
        // The platform, and calls by method name.
        .Function("isIos", &PhoneInterface::isIos)
        .Function("isAndroid", &PhoneInterface::isAndroid)
        .Function("IsEditor", &PhoneInterface::isEditor)
        .Function("isWindows", [] { return false; })
        // These call a method of the phone's plugin by its name.
        .Function("CallStatic", [](std::string_view methodName) { PhoneInterface::CallStatic(methodName); })
        // (method, argument)
        .Function("CallStaticParm", &PhoneInterface::CallStaticParm)
        // Identities.
        .Function("GetDeviceId", &PhoneInterface::GetDeviceId)
        .Function("GetPhoneBrandVersion", &PhoneInterface::GetPhoneBrandVersion)
        .Function("GetVersion", &PhoneInterface::GetVersion)
        .Function("GetPackageName", &PhoneInterface::GetPackageName)
        .Function("GetPackageVersion", &PhoneInterface::GetPackageVersion)
        .Function("GetIMEI", &PhoneInterface::GetIMEI)
        .Function("GetAndroidID", &PhoneInterface::GetAndroidID)
        .Function("GetPhoneName", [] { return runtime::Device::Current().name; })
        // The state of the device.
        // In percent.
        .Function("GetBattery", &PhoneInterface::GetBattery)
        // 0 for no network, 1 for Wi-Fi and 2 for any other.
        .Function("GetCurNetType", &GetCurNetType)
        .Function("GetSignalStr", &PhoneInterface::GetSignalIntendity)
        // Memory and disk space are in megabytes.
        .Function("GetSubMemoryLine", [] { return runtime::ToText(PhoneInterface::GetSubMemoryLine()); })
        .Function("GetCurUseMemorySize", [] { return runtime::ToText(PhoneInterface::GetCurUseMemorySize()); })
        .Function("GetFreeDiskSpace", &PhoneInterface::GetFreeDiskSpace)
        .Function("GetFreeDiskSpaceCommon", &GetFreeDiskSpaceCommon)
        .Function("GetToltalDiskSpace", &GetToltalDiskSpace)
        // The application and other programs.
        .Function("RestartApplication", &PhoneInterface::RestartApplication)
        // (path)
        .Function("InstallApk", &PhoneInterface::InstallApk)
        .Function("OpenUrl", &PhoneInterface::OpenUrl)
        .Function("CopyTextToClipboard", &PhoneInterface::CopyTextToClipboard)
        .Function("GetTextFromClipboard", &PhoneInterface::GetTextFromClipboard)
        // The camera and permissions.
        .Function("HasCamera", &PhoneInterface::HasCamera)
        .Function("IsCameraCanUse", &PhoneInterface::IsCameraCanUse)
        // (name): the name that the phone's system gives the permission.
        .Function("IsHasSomePermission", &PhoneInterface::IsHasSomePermission)
        .Function("IsHasWriteSettingsPermission", &PhoneInterface::IsHasWriteSettingsPermission)
        .Function("IsHasRecordPermission", &PhoneInterface::IsHasRecordPermission)
        .Function("RequestRecordPermission", &PhoneInterface::RequestRecordPermission)
        .Function("RequestWritePermission", &PhoneInterface::RequestWritePermission)
        // Screen brightness.
        .Function("isAutoBrightness", &PhoneInterface::isAutoBrightness)
        .Function("getScreenBrightness", &PhoneInterface::getScreenBrightness)
        .Function("setBrightness", &PhoneInterface::setBrightness)
        .Function("saveBrightness", &PhoneInterface::saveBrightness)
        .Function("stopAutoBrightness", &PhoneInterface::stopAutoBrightness)
        .Function("startAutoBrightness", &PhoneInterface::startAutoBrightness)
        // The maker SDK.
        .Function("Login", &PhoneInterface::Login)
        .Function("SDKLogout", &PhoneInterface::SDKLogout)
        .Function("fakeLogin", &PhoneInterface::fakeLogin)
        // (productIds, callbackId)
        .Function("GetSkusDetail", &GetSkusDetail)
        .Function("showVyxWebDialog", &PhoneInterface::showVyxWebDialog)
        .Function("ShowVyxWebDialogByUrl", &PhoneInterface::ShowVyxWebDialogByUrl)
        .Function("showUserCenter", &PhoneInterface::showUserCenter)
        .Function("ShowPresentFAQView", &PhoneInterface::ShowPresentFAQView)
        .Function("vyxSDKOpenLink", &PhoneInterface::vyxSDKOpenLink)
        .Function("FBInGameFriend", &PhoneInterface::FBInGameFriend)
        .Function("GetAgeAppropriateIcon", &PhoneInterface::GetAgeAppropriateIcon)
        .Function("ShowAgeAppropriateIcon", &PhoneInterface::ShowAgeAppropriateIcon)
        .Function("GetUIInit", &PhoneInterface::GetUIInit)
        .Function("GetGetUICid", &PhoneInterface::GetUICid)
        .Function("GetGetUICurCid", &PhoneInterface::GetUICurCid)
        // Scripts call these, but no platform offers them.
        .Function("ShowCommon", &PhoneInterface::ShowCommon)
        .Function("ShowInterim", &PhoneInterface::ShowInterim)
        .Function("RequestCameraPermission", &PhoneInterface::RequestCameraPermission)
        .Function("GetSDKAttributeStrValue", &PhoneInterface::GetSDKAttributeStrValue)
        .Function("CallWinSDKInfoValue", &PhoneInterface::CallWinSDKInfoValue)
        .Function("OpenLive", &PhoneInterface::OpenLive)
        .Function("CloseLive", &PhoneInterface::CloseLive)
        .Function("RequestReviewWithAppId", &PhoneInterface::RequestReviewWithAppId)
        .Function("SDKPay", &SDKPay);

const runtime::lua::Module kPhoneReceiverBridgeModule =
    runtime::lua::Module("luaBridge.phonebridge.PhoneReceiverBridge")
        // These two set the callback that receives the text of the message.
        .Function("setOnReceiveGeTuiCid", [](CallbackId id) { PhoneMsgReceiver::cbidReceiveGeTuiCid = id; })
        .Function("setOnReceiveLoginData", [](CallbackId id) { PhoneMsgReceiver::cbidReceiveLoginData = id; });

}  // namespace luaBridge
