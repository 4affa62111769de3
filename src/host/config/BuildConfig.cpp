#include "host/config/BuildConfig.h"

#include <algorithm>

#include "data/files/FileHelper.h"
#include "host/config/SettingBridge.h"
#include "host/platform/PhoneInterface.h"
#include "host/platform/SefraSDKInterface.h"
#include "host/util/CLog.h"
#include "host/util/CommonUtil.h"
#include "host/util/FileUtils.h"
#include "host/util/Global.h"
#include "kernel/data/StringProxy.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Device.h"
#include "runtime/platform/Files.h"

namespace ZUroz {

using luaBridge::SettingBridge;
using runtime::ToText;

namespace {

constexpr int kChinese = 6, kThai = 36, kChineseSimplified = 40, kChineseTraditional = 41, kOtherLanguage = 0;

std::string LoggedAreaUrl(const char* label, const std::string& first, const std::string& second) {
    const std::string url = BuildConfig::ByArea(first, second);
    CLog::InfoU(label + url);
    return url;
}

/// Returns a function that gives the fields their present values again.
template <class... Fields>
std::function<void()> Snapshot(Fields&... fields) {
    return [&fields..., ... saved = fields] { ((fields = saved), ...); };
}

}  // namespace

const std::function<void()> BuildConfig::restoreDefaults_ = Snapshot(
    isInnerNet, showLog, downLoadResA, hotload, is_split_res, is_gm, isShowCommunityIcon, Korea_IsAlpha, is3rdParty,
    uploadLogUrl, appVersion, appVersionStr, oriResVersion, NACdnIpAddressList, WECdnIpAddressList, cdnIpPortList,
    cdnIpResCatalog, NAResZLUrl, WEResZLUrl, NAimportServerUrl, WEimportServerUrl, NAserversUrl, WEserversUrl,
    NAloginCheckUrl, WEloginCheckUrl, NAnoticeUrl, WEnoticeUrl, NArolesUrl, WErolesUrl, splitePackKey, hw_packageName,
    partnerPackageName, partnerOpenEvent, appOpenEvent, partnerUpdateEvent, appUpdateEvent, hw_serviceCode,
    Korea_PayTidReq, Korea_PayOrder, Korea_Push, splite_packreskey, publicKey, codePublicKey, NAclickStreamHost,
    WEclickStreamHost, NAerrorReportHost, WEerrorReportHost, koreaBillingHost, globalBillingHost, crashReportAppId,
    speechHost, speechTokenHost, speechApiKey, speechSecretKey, sdkType, packageLuaVersion, packageNlibVersion,
    DOWNLOAD_NO_ALERT_SIZE, areaType, StartConfigCeshiIndex, clickStreamType, isFirstLoad, backToGameLogin, isChangeLan,
    ios_unpack, ClearLuaChacheCase, isShowCommunityQuestionnaire, DoneB, isCheckedDownB, StartConfigShenHe,
    StartConfigCeshi, downLoadResAKey, loginData, messageVersion, verConfigContent, CdnUrl, ZLUrl, Pid, Gid, versionStr,
    OnLoadComplete, ShowLoading, _codeVersion, _nlibVersion, _luaVersion, _resVersion, _csv, _oriCsv);

void BuildConfig::Reset() {
    restoreDefaults_();
}

std::array<int, 3> BuildConfig::ReadVersionConf() {
    const std::array<int, 3> versions = LightQz::FileHelper::ReadVersionConf();
    CLog::InfoU("resVersion cache = " + ToText(versions[0]) + "_" + ToText(versions[1]) + "_" + ToText(versions[2]));
    DoneB = versions[2] == 1;
    return versions;
}

void BuildConfig::CheckLuabindLocalIntegrity() {
    if (IsLuaCodeUnpack() && Global::isLoadLuaByDiscreteFile &&
        !runtime::Files::Exists(GetWritePath() + (Is64() ? "/64" : "/32") + "/Luabind/luabind.lua")) {
        SetLuaCodeUnPackStatus("0");
        constexpr std::string_view kMessage = "CheckLuabindLocalIntegrity SetLuaCodeUnPackStatus 0";
        runtime::Log::Error(kMessage);
        CLog::InfoU(kMessage);
    }
}

std::optional<int> BuildConfig::CachedVersion(std::string_view key) {
    const std::string text = SettingBridge::ReadValue(key);
    return text.empty() ? std::nullopt : std::optional(LightQz::StringProxy::String2Int(text));
}

int BuildConfig::codeVersion() {
    return CachedVersion(codeVersionPrefsKey).value_or(_codeVersion);
}

int BuildConfig::nlibVersion() {
    return CachedVersion(nlibVersionPrefsKey).value_or(_nlibVersion);
}

int BuildConfig::luaVersion() {
    return CachedVersion(luacodeVersionPrefsKey).value_or(_luaVersion);
}

int BuildConfig::csv() {
    const std::optional<int> cached = CachedVersion(csvVersionPrefsKey);
    if (cached && *cached < _oriCsv) {
        CacheNewCSVViersion(_oriCsv);
        return _oriCsv;
    }
    return cached.value_or(_csv);
}

int BuildConfig::resVersion() {
    return _resVersion;
}

void BuildConfig::CacheNewCodeViersion(int version) {
    _codeVersion = version;
    SettingBridge::SetValue(codeVersionPrefsKey, ToText(version));
}

void BuildConfig::CacheNewNlibViersion(int version) {
    _nlibVersion = version;
    SettingBridge::SetValue(nlibVersionPrefsKey, ToText(version));
}

void BuildConfig::CacheNewCSVViersion(int version) {
    _csv = version;
    SettingBridge::SetValue(csvVersionPrefsKey, ToText(version));
}

void BuildConfig::CacheNewLuaCodeViersion(int version) {
    const int previous = std::exchange(_luaVersion, version);
    CLog::InfoU("CacheNewLuaCodeViersion " + ToText(version));
    SettingBridge::SetValue(luacodeVersionPrefsKey, ToText(version));
    if (previous != version && version != 0) {
        FileUtils::DeleteFile(GetLuaFileListPath(version));
    }
}

void BuildConfig::CacheNewResVersion(int version) {
    _resVersion = version;
}

void BuildConfig::UpdateVersionStr() {
    const int code = codeVersion() != 0 ? codeVersion() : nlibVersion();
    versionStr = appVersionStr + "_" + ToText(code) + "_" + ToText(luaVersion()) + "_" + ToText(resVersion());
}

void BuildConfig::SetLuaCodeUnPackStatus(std::string_view status) {
    CLog::InfoU("SetLuaCodeUnPackStatus " + std::string(status));
    SettingBridge::SetValue(luacodeVersionUnpackPrefsKey, status);
}

bool BuildConfig::IsLuaCodeUnpack() {
    const std::string status = SettingBridge::ReadValue(luacodeVersionUnpackPrefsKey);
    CLog::InfoU("IsLuaCodeUnpack " + status);
    return status == "1";
}

void BuildConfig::SetLuaZipCopyStatus(std::string_view status) {
    SettingBridge::SetValue(LuaZipCopyPrefsKey, status);
}

std::string BuildConfig::GetLuaZipCopyStatus() {
    return SettingBridge::ReadValue(LuaZipCopyPrefsKey);
}

bool BuildConfig::HasLuaZipCopy() {
    return GetLuaZipCopyStatus() == "1";
}

std::string BuildConfig::GetFirstVal() {
    std::string id = SettingBridge::ReadValue(FIRST_ID_PREFS_KEYS);
    if (id.empty()) {
        id = CommonUtil::GetTimeStamp();
        SettingBridge::SetValue(FIRST_ID_PREFS_KEYS, id);
    }
    return id;
}

std::string BuildConfig::ByArea(const std::string& first, const std::string& second) {
    return areaType == 1 ? first : areaType == 2 ? second : "";
}

BuildConfig::List BuildConfig::GetCDNUrlByAreaType() {
    return areaType == 1 ? NACdnIpAddressList : areaType == 2 ? WECdnIpAddressList : List();
}

std::string BuildConfig::GetResZLUrlByAreaType() {
    return LoggedAreaUrl("直连资源源站 ResZLUrl:", NAResZLUrl, WEResZLUrl);
}

std::string BuildConfig::GetImportServerUrlByAreaType() {
    return LoggedAreaUrl("导服url:", NAimportServerUrl, WEimportServerUrl);
}

std::string BuildConfig::GetServersUrlByAreaType() {
    return LoggedAreaUrl("服务器url:", NAserversUrl, WEserversUrl);
}

std::string BuildConfig::GetRolesUrlByAreaType() {
    return LoggedAreaUrl("角色url:", NArolesUrl, WErolesUrl);
}

std::string BuildConfig::GetLoginCheckUrlByAreaType() {
    return LoggedAreaUrl("区服登录验证接口url:", NAloginCheckUrl, WEloginCheckUrl);
}

std::string BuildConfig::GetNoticeUrlByAreaType() {
    return LoggedAreaUrl("公告url:", NAnoticeUrl, WEnoticeUrl);
}

std::string BuildConfig::GetSourceAddressByAreaType(std::string_view addresses) {
    CLog::InfoU("总源站地址 sourceAddress:" + std::string(addresses));
    List parts = runtime::text::Split(addresses, "_");
    parts.resize(2);
    return LoggedAreaUrl("地区源站地址 sourceAddress:", parts[0], parts[1]);
}

std::string BuildConfig::ServiceUrl(const std::string& host, const std::string& path) {
    if (host.empty()) {
        return "";
    }
    return (host.find("://") == std::string::npos ? "https://" : "") + host + path;
}

std::string BuildConfig::ReplaceNextResUrl(std::string_view address) {
    List hosts = GetCDNUrlByAreaType();
    std::erase(hosts, "");  // the direct origin is empty unless it is configured
    for (std::size_t i = 0; i < hosts.size(); ++i) {
        if (address.find(hosts[i]) != std::string_view::npos) {
            return runtime::text::Replace(address, hosts[i], hosts[(i + 1) % hosts.size()]);
        }
    }
    return std::string(address);
}

std::string BuildConfig::GetWritePath() {
    return runtime::Files::PersistentFolder();
}

std::string BuildConfig::GetStreamingAssetsPath() {
    return runtime::Files::StreamingFolder();
}

std::string BuildConfig::cachePath() {
    return GetWritePath() + "/buildconfig.txt";
}

std::string BuildConfig::steramAssetPath() {
    return GetStreamingAssetsPath() + "/buildconfig.txt";
}

std::string BuildConfig::GetMSGFileName() {
    return std::string(MESSAGE_DATA);
}

std::string BuildConfig::GetOriginLuaZipName() {
    return "origin_lua.zip";
}

std::string BuildConfig::GetOriginLuaZipPath() {
    return GetWritePath() + "/" + GetOriginLuaZipName();
}

std::string BuildConfig::GetCopyLuaZipName() {
    return "copy_lua.zip";
}

std::string BuildConfig::GetCopyLuaZipPath() {
    return GetWritePath() + "/" + GetCopyLuaZipName();
}

std::string BuildConfig::GetLuaFileListPath(int version) {
    return GetWritePath() + "/allfile_" + ToText(version) + ".txt";
}

std::string BuildConfig::GetDllPath() {
    return GetWritePath() + "/GameCode.dll";
}

std::string BuildConfig::GetDllPath2() {
    return GetWritePath() + "/data/data/" + PhoneInterface::GetPackageName() + "/files/GameCode.dll";
}

int BuildConfig::platform() {
    return static_cast<int>(PhoneInterface::platform());
}

bool BuildConfig::IsAndroid() {
    return PhoneInterface::isAndroid();
}

bool BuildConfig::IsIos() {
    return PhoneInterface::isIos();
}

bool BuildConfig::IsEditor() {
    return PhoneInterface::isEditor();
}

bool BuildConfig::IsWifi() {
    return PhoneInterface::GetCurNetType() == cEM_NetType::WIFI;
}

bool BuildConfig::IsAlertHotfix(int64_t size) {
    return size > DOWNLOAD_NO_ALERT_SIZE && !IsWifi();
}

std::string BuildConfig::GetCurIp() {
    return SefraSDKInterface::GetClientIP();
}

int BuildConfig::GetCurPhoneLanguageCode() {
    const std::string& language = runtime::Device::Current().language;
    return language == "Chinese"              ? kChinese
           : language == "ChineseSimplified"  ? kChineseSimplified
           : language == "ChineseTraditional" ? kChineseTraditional
           : language == "Thai"               ? kThai
                                              : kOtherLanguage;
}

std::string BuildConfig::GetCurPhoneLanguage() {
    CLog::InfoU("当前系统语言API, systemLanguage=" + runtime::Device::Current().language);
    switch (GetCurPhoneLanguageCode()) {
        case kChinese:
        case kChineseSimplified:
        case kChineseTraditional: return "chinese";
        case kThai: return "thailand";
        default: return "english";
    }
}

}  // namespace ZUroz
