#include "host/platform/PhoneInterface.h"

#include <regex.h>

#include <cstdio>
#include <memory>
#include <random>

#include "host/config/BuildConfig.h"
#include "host/config/ClickStreamMgr.h"
#include "host/config/ClickStreamType.h"
#include "host/config/SettingBridge.h"
#include "host/util/CLog.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/frame/FrameLoop.h"
#include "runtime/platform/Desktop.h"
#include "runtime/platform/Device.h"
#include "runtime/platform/Files.h"
#include "runtime/plugin/Plugin.h"

namespace ZUroz {

using luaBridge::SettingBridge;
using runtime::ToText;

namespace {

constexpr std::string_view kNetTypeNames[] = {"NONE", "WIFI", "_2G", "_3G", "_4G"};

/// Unknown text counts as a mobile network. Newer phones report "5G", and a failed call gives none.
cEM_NetType ParseNetType(std::string_view text) {
    for (std::size_t i = 0; i < std::size(kNetTypeNames); ++i) {
        if (runtime::text::EqualNoCase(runtime::text::Trim(text), kNetTypeNames[i]) ||
            runtime::ParseInt(text) == static_cast<int32_t>(i)) {
            return static_cast<cEM_NetType>(i);
        }
    }
    return cEM_NetType::_4G;
}

template <class T>
T CallPhoneOrDefault(std::string_view methodName, const PhoneInterface::Arguments& arguments) {
    try {
        return PhoneInterface::CallStatic<T>(methodName, arguments);
    } catch (const std::exception& error) {
        runtime::Log::Information("phonehelper " + std::string(methodName) + ":" + error.what());
        return T();
    }
}

/// Returns the plugin's answer on Android and the empty string elsewhere.
std::string AndroidString(std::string_view methodName) {
    return PhoneInterface::isAndroid() ? PhoneInterface::CallStaticRetString(methodName) : "";
}

/// Returns a random GUID of version 4.
std::string NewGuid() {
    std::random_device random;
    const unsigned a = random(), b = random(), c = random(), d = random();
    char text[37];
    std::snprintf(text, sizeof text, "%08x-%04x-4%03x-%04x-%04x%08x", a, b >> 16, b & 0xFFF,
                  0x8000 | (c >> 16 & 0x3FFF), c & 0xFFFF, d);
    return text;
}

}  // namespace

std::string NetTypeName(cEM_NetType type) {
    return std::string(kNetTypeNames[static_cast<std::size_t>(type)]);
}

runtime::RunningPlatform PhoneInterface::platform() {
    return runtime::Device::Current().platform;
}

bool PhoneInterface::isEditor() {
    return platform() == runtime::RunningPlatform::Editor;
}

bool PhoneInterface::isAndroid() {
    return platform() == runtime::RunningPlatform::Android;
}

bool PhoneInterface::isIos() {
    return platform() == runtime::RunningPlatform::IPhone;
}

runtime::Value PhoneInterface::CallPlugin(std::string_view methodName, const Arguments& arguments) {
    return runtime::Plugin::Call(PLUGINPATH, methodName, arguments);
}

void PhoneInterface::CallStatic(std::string_view methodName, const Arguments& arguments) {
    if (!isAndroid()) {
        return;
    }
    runtime::Log::Information("Call Android Func :" + std::string(methodName));
    try {
        CallPlugin(methodName, arguments);
    } catch (const std::exception& error) {
        runtime::Log::Information("android phonehelper " + std::string(methodName) + ":" + error.what());
    }
}

void PhoneInterface::CallStaticParm(std::string_view methodName, runtime::Value argument) {
    CallStatic(methodName, {std::move(argument)});
}

int32_t PhoneInterface::CallStaticRetInt(std::string_view methodName, const Arguments& arguments) {
    return CallPhoneOrDefault<int32_t>(methodName, arguments);
}

std::string PhoneInterface::CallStaticRetString(std::string_view methodName, const Arguments& arguments) {
    return CallPhoneOrDefault<std::string>(methodName, arguments);
}

bool PhoneInterface::CallStaticRetBool(std::string_view methodName, const Arguments& arguments) {
    return CallPhoneOrDefault<bool>(methodName, arguments);
}

void PhoneInterface::InitQzSDK() {
    CallStatic("initQzSDK");
}

bool PhoneInterface::GetQzSDKInitStatus() {
    return !isAndroid() || CallStaticRetInt("GetQzSDKInitStatus") == 1;
}

void PhoneInterface::Login() {
    const char* platformName = isAndroid() ? "Android" : isIos() ? "IPhone" : "Editor";
    CLog::Info("winsdk-send Login isAndroid:" + ToText(isAndroid()) + " isWindows:False platform:" + platformName);
    if (isAndroid()) {
        IsWaitSdkInitSuccLogin = !GetQzSDKInitStatus();
        if (IsWaitSdkInitSuccLogin) {
            InitQzSDK();
        } else {
            ClickStreamMgr::SendClickData(ClickStreamType::Step_260050);
            CallStatic("SDKLogin");
        }
    }
    DotEvent("custom_loss", "call_sdk_login", "1");
}

void PhoneInterface::SDKLogout() {
    CallStatic("SDKLogout");
}

std::string PhoneInterface::fakeLogin() {
    return BuildConfig::GetLoginData();
}

void PhoneInterface::DotEvent(std::string_view evType, std::string_view name, std::string_view value) {
    if (SettingBridge::ReadValue(name).empty()) {
        SettingBridge::SetValue(name, value);
        CallStaticParm("eventDot", std::string(evType).append("__").append(name).append("__").append(value));
    }
}

void PhoneInterface::GetSkusDetail(std::string_view ids, int32_t callbackId) {
    if (s_getSkusDetailCallbackId != -1) {
        runtime::Log::Error("已经调用过GetSkusDetail，未返回前请勿重复请求！");
        return;
    }
    s_getSkusDetailCallbackId = callbackId;
    CallStaticParm("GetSkusDetail", ids);
}

void PhoneInterface::FetchGidAndPid() {
    if (gid != "-1") {
        return;
    }
    const std::string ids = CallStaticRetString("getGid");
    runtime::Log::Information("GetAndroidGid_Pid " + ids);
    const std::size_t separator = ids.find("__");
    gid = ids.substr(0, separator);
    if (separator != std::string::npos) {
        const std::string rest = ids.substr(separator + 2);
        pid = rest.substr(0, rest.find("__"));
    }
}

std::string PhoneInterface::GetGid() {
    if (!isAndroid()) {
        return "0";
    }
    FetchGidAndPid();
    return gid;
}

std::string PhoneInterface::GetPid() {
    if (!isAndroid()) {
        return "0";
    }
    FetchGidAndPid();
    return pid;
}

std::string PhoneInterface::GetDeviceId() {
    return isAndroid() ? GetIMEI() : isEditor() ? "editor" : "device";
}

std::string PhoneInterface::GetIMEI() {
    constexpr std::string_view kGuidKey = "GUID_IMEI";
    if (!isAndroid() || sdkInitStatus != 1) {
        return "";
    }
    if (imeiStr.empty()) {
        imeiStr = CallStaticRetString("GetIMEI");
    }
    if (imeiStr.empty()) {
        imeiStr = SettingBridge::ReadValue(kGuidKey);
    }
    if (imeiStr.empty()) {
        imeiStr = NewGuid();
        SettingBridge::SetValue(kGuidKey, imeiStr);
    }
    return imeiStr;
}

std::string PhoneInterface::GetAndroidID() {
    return AndroidString("GetAndroidID");
}

std::string PhoneInterface::GetAppsFlyerUID() {
    return AndroidString("GetAppsFlyerUID");
}

std::string PhoneInterface::GetPackageName() {
    const std::string& name = runtime::Device::Current().applicationId;
    runtime::Log::Information("getpackagename" + name);
    return name;
}

std::string PhoneInterface::GetPackageVersion() {
    runtime::Log::Information("getpackageversion");
    return runtime::Device::Current().applicationVersion;
}

std::string PhoneInterface::GetVersion() {
    return isAndroid() ? CallStaticRetString("GetVersion") : isEditor() ? "" : "1.0.1";
}

std::string PhoneInterface::GetPhoneBrandVersion() {
    return AndroidString("GetPhoneMsg");
}

int32_t PhoneInterface::GetBattery() {
    return isAndroid() ? CallStaticRetInt("GetCurBattery") : isEditor() ? 80 : 0;
}

cEM_NetType PhoneInterface::GetCurNetType() {
    if (runtime::Device::Current().reachability == 0) {
        return cEM_NetType::NONE;
    }
    if (isAndroid()) {
        return ParseNetType(CallStaticRetString("GetCurrentNetType"));
    }
    return isEditor() ? cEM_NetType::_4G : cEM_NetType::WIFI;
}

int32_t PhoneInterface::GetSignalIntendity() {
    return isAndroid() ? CallStaticRetInt("GetSignalStr") : 3;
}

int32_t PhoneInterface::GetScreenAdapationHeight() {
    return isAndroid() ? CallStaticRetInt("GetScreenAdapationHeight") : 0;
}

int64_t PhoneInterface::GetSubMemoryLine() {
    return isAndroid() ? CallStatic<int64_t>("GetSubMemoryLine") / 1024 : isEditor() ? 2048 : 0;
}

int64_t PhoneInterface::GetCurUseMemorySize() {
    return isAndroid() ? CallStatic<int64_t>("GetCurUseMemorySize") / 1024 : 512;
}

int64_t PhoneInterface::GetFreeDiskSpace() {
    return isAndroid() ? CallStatic<int64_t>("GetFreeDiskSpace") : 512;
}

int64_t PhoneInterface::GetFreeDiskSpaceCommon() {
    if (isEditor()) {
        return 512;
    }
    const std::string& folder = runtime::Files::PersistentFolder();
    runtime::Files::MakeFolder(folder);
    const int64_t megabytes = runtime::Files::FreeBytes(folder) >> 20;
    runtime::Log::Information(isAndroid() ? "android剩余空间freeSpace: " + ToText(megabytes)
                                          : folder + ":" + ToText(megabytes) + " MB");
    return megabytes;
}

void PhoneInterface::RestartApplication() {
    if (isIos()) {
        CLog::Info("RestartApplication IOS");
        runtime::FrameLoop::Quit();
    } else {
        CallStatic("RestartApplication");
    }
}

void PhoneInterface::InstallApk(std::string_view path) {
    CallStaticParm("InstallApk", path);
}

void PhoneInterface::OpenUrl(std::string_view url) {
    runtime::Desktop::OpenUrl(url);
}

void PhoneInterface::CopyTextToClipboard(std::string_view text) {
    if (isEditor()) {
        runtime::Desktop::SetClipboard(text);
    } else {
        CallStaticParm("CopyTextToClipboard", text);
    }
}

std::string PhoneInterface::GetTextFromClipboard() {
    return isEditor() ? runtime::Desktop::Clipboard() : AndroidString("GetTextFromClipboard");
}

void PhoneInterface::StartTraceroute(std::string_view url, int32_t maxTtl) {
    CallStatic("StartTraceroute", {url, maxTtl});
}

bool PhoneInterface::HasCamera() {
    return isAndroid() && CallStaticRetInt("GetCameraNum") > 0;
}

bool PhoneInterface::IsCameraCanUse() {
    return isAndroid() && CallStaticRetBool("IsCameraCanUse");
}

void PhoneInterface::RequestWritePermission() {
    CallStatic("RequestWritePermission");
}

void PhoneInterface::RequestRecordPermission() {
    CallStatic("RequestRecordPermission");
}

bool PhoneInterface::IsHasSomePermission(std::string_view type) {
    return isAndroid() && CallStaticRetBool("IsHasSomePermission", {type});
}

bool PhoneInterface::IsHasRecordPermission() {
    return IsHasSomePermission(androidRecordPermission);
}

bool PhoneInterface::IsHasWriteSettingsPermission() {
    return isAndroid();
}

int32_t PhoneInterface::JudgeCanRequestRecord() {
    const auto isGranted = [] { return CallStatic<bool>("IsHasSomePermission", {androidRecordPermission}); };
    try {
        if (!isAndroid() || isGranted()) {
            return 0;
        }
        CallPlugin("RequestRecordPermission", {});
        runtime::Log::Information("JudgeCanRequestRecord RequestRecordPermission");
        const bool granted = isGranted();
        runtime::Log::Information("JudgeCanRequestRecord ret = " + ToText(granted));
        return granted ? 1 : 2;
    } catch (const std::exception& error) {
        runtime::Log::Information(std::string("phonehelper IsHasSomePermission or RequestRecordPermission:") +
                                  error.what());
        return 0;
    }
}

bool PhoneInterface::isAutoBrightness() {
    return isAndroid() && CallStaticRetBool("isAutoBrightness");
}

int32_t PhoneInterface::getScreenBrightness() {
    return isAndroid() ? CallStaticRetInt("getScreenBrightness") : 0;
}

void PhoneInterface::setBrightness(int32_t brightness) {
    CallStaticParm("setBrightness", brightness);
}

void PhoneInterface::LowBrightness() {
    setBrightness(-2);
}

void PhoneInterface::stopAutoBrightness() {
    CallStatic("stopAutoBrightness");
}

void PhoneInterface::startAutoBrightness() {
    CallStatic("startAutoBrightness");
}

void PhoneInterface::saveBrightness(int32_t brightness) {
    CallStaticParm("saveBrightness", brightness);
}

void PhoneInterface::showVyxWebDialog(std::string_view url) {
    CallStaticParm("showVyxWebDialog", url);
}

void PhoneInterface::showUserCenter() {
    CallStatic("SDKPresentUserCenterView");
}

void PhoneInterface::ShowPresentFAQView() {
    CallStatic("SDKPresentFAQView");
}

void PhoneInterface::vyxSDKOpenLink(std::string_view url) {
    CallStaticParm("vyxSDKOpenLink", url);
}

void PhoneInterface::FBInGameFriend(std::string_view url) {
    CallStaticParm("SDKFBInGameFriendInfo", url);
}

void PhoneInterface::GetAgeAppropriateIcon() {
    CallStatic("GetAgeAppropriateIcon");
}

void PhoneInterface::ShowAgeAppropriateIcon() {
    CallStatic("ShowAgeAppropriateIcon");
}

void PhoneInterface::GetUIInit() {
    CallStatic("SDKGetUIInit");
}

std::string PhoneInterface::GetUICid() {
    const std::string id = AndroidString("SDKGetUICid");
    if (!id.empty()) {
        runtime::Log::Information("phoneinterface getuicid " + id);
    }
    return id;
}

std::string PhoneInterface::GetUICurCid() {
    return isEditor() ? "sqsjbducpayhloobfizvjrblaw" : "";
}

std::vector<std::string> PhoneInterface::SplitText(const std::string& text, const std::string& pattern) {
    regex_t compiled;
    if (regcomp(&compiled, pattern.c_str(), REG_EXTENDED) != 0) {
        throw runtime::ArgumentError("This is no regular expression: " + pattern);
    }
    const std::unique_ptr<regex_t, decltype(&regfree)> cleanUp(&compiled, &regfree);
    std::vector<std::string> pieces;
    std::size_t pieceBegin = 0;
    for (std::size_t from = 0; from < text.size();) {
        regmatch_t match;
        if (regexec(&compiled, text.c_str() + from, 1, &match, from > 0 ? REG_NOTBOL : 0) != 0) {
            break;
        }
        pieces.push_back(text.substr(pieceBegin, from + match.rm_so - pieceBegin));
        from = pieceBegin = from + match.rm_eo;
        if (match.rm_so == match.rm_eo && from < text.size()) {
            runtime::text::Next(text, from);  // an empty match would otherwise be found again
        }
    }
    pieces.push_back(text.substr(pieceBegin));
    return pieces;
}

void PhoneInterface::Reset() {
    IsWaitSdkInitSuccLogin = false;
    s_getSkusDetailCallbackId = -1;
    sdkInitStatus = 0;
    imeiStr.clear();
    gid = pid = "-1";
}

}  // namespace ZUroz
