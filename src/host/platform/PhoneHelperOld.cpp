#include "host/platform/PhoneHelperOld.h"

#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/platform/Device.h"
#include "runtime/plugin/Plugin.h"

namespace ZUroz {
namespace {

runtime::Value CallOldPlugin(std::string_view methodName, const PhoneInterface::Arguments& arguments = {}) {
    return runtime::Plugin::Call(PhoneHelperOld::PLUGINPATH, methodName, arguments);
}

int64_t AskOldPluginForMemory(std::string_view methodName) {
    const int64_t size = CallOldPlugin(methodName).As<int64_t>();
    runtime::Log::Information("get Memory size:" + runtime::ToText(size));
    return size;
}

}  // namespace

std::string PhoneHelperOld::F_GetGameName() {
    if (appname.empty()) {
        const runtime::Value activity = runtime::Plugin::Call("NativeEngine.Player", "currentActivity");
        appname = CallOldPlugin("GetAppname", {activity}).As<std::string>();
    }
    return appname;
}

std::string PhoneHelperOld::F_GetPackageName() {
    return CallOldPlugin("GetPackageName").As<std::string>();
}

void PhoneHelperOld::F_RestartApplication() {
    CallOldPlugin("RestartApplication");
}

void PhoneHelperOld::F_InstallApk(std::string_view path) {
    CallOldPlugin("InstallApk", {path});
}

void PhoneHelperOld::F_OpenKeyBoard(std::string_view info) {
    CallOldPlugin("StartInput", {info});
}

void PhoneHelperOld::F_ShowNotification(std::string_view message) {
    CallOldPlugin("ShowNotification", {message});
}

void PhoneHelperOld::F_CopyTextToClipboard(std::string_view text) {
    try {
        CallOldPlugin("CopyTextToClipboard", {text});
    } catch (const std::exception&) {
        // A device without a clipboard is not an error for the caller.
    }
}

std::optional<std::string> PhoneHelperOld::F_GetTextFromClipboard() {
    try {
        return CallOldPlugin("GetTextFromClipboard").As<std::string>();
    } catch (const std::exception&) {
        return std::nullopt;
    }
}

std::string PhoneHelperOld::GetPhoneMsg() {
    return CallOldPlugin("GetPhoneMsg").As<std::string>();
}

std::string PhoneHelperOld::F_GetPhoneVersion() {
    return CallOldPlugin("GetVersion").As<std::string>();
}

cEM_NetType PhoneHelperOld::F_GetCurNetType() {
    if (runtime::Device::Current().reachability == 0) {
        return cEM_NetType::NONE;
    }
    CallOldPlugin("GetCurrentNetType");
    return cEM_NetType::_4G;
}

int32_t PhoneHelperOld::F_GetSignalIntendity() {
    return CallOldPlugin("GetSignalStr").As<int32_t>();
}

int32_t PhoneHelperOld::F_GetBatteryLevel() {
    return CallOldPlugin("GetCurBattery").As<int32_t>();
}

std::string PhoneHelperOld::F_GetTransmission() {
    return CallOldPlugin("GetTransmission").As<std::string>();
}

int64_t PhoneHelperOld::F_GetSubMemory() {
    return AskOldPluginForMemory("GetSubMemoryLine");
}

int64_t PhoneHelperOld::F_GetCurUseMemorySize() {
    return AskOldPluginForMemory("GetCurUseMemorySize");
}

void PhoneHelperOld::LowBrightness() {
    CallOldPlugin("setBrightness", {5});
}

void PhoneHelperOld::RecoverBrightness() {
    CallOldPlugin("setBrightness", {140});
}

void PhoneHelperOld::F_SDKInit() {
    CallOldPlugin("SDKInit");
}

void PhoneHelperOld::F_SDKLogin() {
    CallOldPlugin("SDKLogin");
}

void PhoneHelperOld::F_SDKLogout() {
    CallOldPlugin("SDKLogout");
}

void PhoneHelperOld::F_SDKChangeAccount() {
    CallOldPlugin("SDKChagneAccound");
}

void PhoneHelperOld::F_OpenPersonalDialog() {
    CallOldPlugin("SDKOpenPersonal");
}

void PhoneHelperOld::F_Charge(std::string_view /*productId*/, std::string_view productName, float price,
                              std::string_view serverId, std::string_view orderId, std::string_view uid,
                              std::string_view payId) {
    const std::string payment = std::string(payId) + ";2", priceText = runtime::ToText(price);
    const std::string_view fields[] = {productName, "钻石", serverId, "", payment, uid, "", "", priceText, "10"};
    std::string text(orderId);
    for (const std::string_view field : fields) {
        text.append("____").append(field);
    }
    CallOldPlugin("SDKCharge", {text});
}

void PhoneHelperOld::F_PlayRadio() {
    CallOldPlugin("PlayRadio");
}

void PhoneHelperOld::F_StopRadio() {
    CallOldPlugin("StopRadio");
}

void PhoneHelperOld::F_SetRadioVolume(int32_t volume) {
    CallOldPlugin("SetRadioVolume", {volume});
}

void PhoneHelperOld::LogNotOffered() {
    runtime::Log::Information("TODO");
}

}  // namespace ZUroz
