// The part of BuildConfig that reads "buildconfig.txt", compares the package's versions with the cached ones and
// derives the addresses of the resource servers.

#include <algorithm>
#include <variant>

#include "data/files/FileHelper.h"
#include "host/config/BuildConfig.h"
#include "host/config/ClickStreamMgr.h"
#include "host/config/ClickStreamType.h"
#include "host/config/SettingBridge.h"
#include "host/platform/NativeLoader.h"
#include "host/platform/PhoneInterface.h"
#include "host/util/CLog.h"
#include "host/util/FileUtils.h"
#include "host/util/HttpUtils.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/config/GlobalConfigIP.h"
#include "kernel/data/StringProxy.h"
#include "runtime/bundle/BuiltIn.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Files.h"
#include "runtime/platform/Window.h"

namespace ZUroz {

using LightQz::GlobalConfig;
using LightQz::GlobalConfigIP;
using LightQz::StringProxy;
using runtime::Files;
using runtime::ToText;

namespace {

/// The game id of the edition whose first start discards the files of an earlier installation.
constexpr std::string_view kBeginnerEditionGid = "1000999";

/// A key of the file, with the field that receives its value or the function that applies it.
struct ConfigKey {
    std::string_view name;
    std::variant<bool*, std::string*, BuildConfig::List*, void (*)(const std::string&)> target;
};

/// Returns the file's text as it may be logged: without the values of the keys.
std::string WithoutKeys(std::string_view text) {
    std::string result;
    for (const std::string& line : runtime::text::Split(text, "\n")) {
        const std::size_t equals = line.find('=');
        // The comparison is loose, because a misspelled or commented-out line holds the secret as well.
        const std::string key = runtime::text::ToLower(line.substr(0, equals));
        const bool secret =
            std::ranges::any_of(std::array{"packreskey", "publickey", "apikey", "secretkey"},
                                [&key](const char* name) { return key.find(name) != std::string::npos; });
        result += (secret && equals != std::string::npos ? line.substr(0, equals) + "=***" : line) + "\n";
    }
    result.pop_back();
    return result;
}

std::optional<std::string> ReadWorkingCopy() {
    try {
        return Files::ReadText(BuildConfig::cachePath());
    } catch (const runtime::IoError&) {
        return std::nullopt;
    }
}

/// Logs a value that is not an integer and returns the fallback for it.
int ConfigInteger(const char* key, const std::string& value, int fallback) {
    const std::optional<int> number = runtime::ParseInt(value);
    if (!number) {
        runtime::Log::Error(std::string("buildconfig: the value of ") + key + " is not an integer: " + value);
    }
    return number.value_or(fallback);
}

void ApplyGameType(const std::string& value) {
    const int type = ConfigInteger("gameType", value, GlobalConfig::s_GameType);
    if (type >= 0 && type <= GlobalConfig::s_GameBolobo) {
        GlobalConfig::s_GameType = type;
    } else {
        runtime::Log::Error("buildconfig: the value of gameType is not between 0 and 4: " + value);
    }
}

void ApplySourceAddress(const std::string& value) {
    const std::string hosts = value.empty() ? "" : BuildConfig::GetSourceAddressByAreaType(value);
    if (!hosts.empty()) {
        GlobalConfigIP::s_sourceAddress = runtime::text::Split(hosts, "|");
    }
}

void DeleteAndLog(const char* label, const std::string& path) {
    if (Files::Exists(path)) {
        CLog::InfoU(label + path);
        Files::Delete(path);
    }
}

std::string StandardPort(const std::string& host) {
    return ToText(GlobalConfigIP::IsIP(host) ? GlobalConfigIP::GetHttpPort() : GlobalConfigIP::GetHttpsPort());
}

/// Servers of the development network listen on the first configured port, all others on the port of their scheme.
std::string ServerPort(const std::string& host) {
    return BuildConfig::isInnerNet && !BuildConfig::cdnIpPortList.empty() ? BuildConfig::cdnIpPortList.front()
                                                                          : StandardPort(host);
}

std::string ServerUrl(const std::string& host) {
    const std::string& catalog = BuildConfig::cdnIpResCatalog;
    return (GlobalConfigIP::IsIP(host) ? "http://" : "https://") + host + ":" + ServerPort(host) +
           (catalog.empty() ? "" : "/" + catalog);
}

}  // namespace

void BuildConfig::LoadConfig(std::function<void()> onComplete) {
    OnLoadComplete = std::move(onComplete);
    CLog::Info("steramAssetPath " + steramAssetPath());
    CLog::Info("cachePath " + cachePath());
    if (Files::Exists(steramAssetPath())) {
        runtime::Log::Information("BuildConfig File.Copy");
        // An equal copy stays, so that the installed game also starts on a full disk.
        if (!Files::Exists(cachePath()) || Files::Read(cachePath()) != Files::Read(steramAssetPath())) {
            Files::Copy(steramAssetPath(), cachePath());
        }
        LoadComplete(nullptr);
    } else {
        runtime::Log::Information("BuildConfig DownloadFile");
        HttpUtils::Inst().DownloadFile(
            steramAssetPath(), cachePath(), [](runtime::WebRequest& request) { LoadComplete(&request); }, false, true);
    }
}

void BuildConfig::LoadComplete(const runtime::WebRequest* request) {
    ClickStreamMgr::SendClickData(ClickStreamType::Step_120200);
    std::optional<std::string> text = request != nullptr && request->Failed() ? std::nullopt : ReadWorkingCopy();
    if (text) {
        ClickStreamMgr::SendClickData(ClickStreamType::Step_120300);
    } else {
        const auto builtIn = runtime::BuiltIn::LoadText("buildconfig.txt").value_or(std::vector<uint8_t>());
        text.emplace(builtIn.begin(), builtIn.end());
    }
    CLog::InfoU("buildconfig:\n" + WithoutKeys(*text));

    Parse(*text);
    if (ResetBeginnerEdition()) {
        return;
    }
    CheckLuabindLocalIntegrity();
    DeriveAddresses();
    if (const std::function<void()> onComplete = OnLoadComplete) {  // a copy, because it may replace itself
        onComplete();
    }
}

void BuildConfig::Parse(std::string_view text) {
    std::vector<std::pair<std::string, std::string>> settings;
    const List lines = runtime::text::Split(text, "\n");
    for (std::size_t number = 0; number < lines.size(); ++number) {
        List pieces = runtime::text::Split(lines[number], "=");
        if (pieces.size() >= 2) {
            std::erase(pieces[1], '\r');
            settings.emplace_back(pieces[0], pieces[1]);
        } else if (!lines[number].empty()) {
            runtime::Log::Error("buildconfig格式不正确 行：" + std::to_string(number));
        }
    }
    // The version keys depend on this one, wherever it stands in the file.
    std::stable_partition(settings.begin(), settings.end(),
                          [](const auto& setting) { return setting.first == "downloadARes"; });

    GlobalConfigIP::s_sourceAddress.clear();
    for (const auto& [key, value] : settings) {
        ApplyKey(key, value);
    }
}

void BuildConfig::ApplyKey(const std::string& key, const std::string& value) {
    using Text = const std::string&;
    constexpr auto kIgnored = +[](Text) {};
    static const ConfigKey keys[] = {
        {"isInnerNet", &isInnerNet},
        {"showLog", &showLog},
        {"downloadARes", &downLoadResA},
        {"hotload", &hotload},
        {"is_split_res", &is_split_res},
        {"is_gm", &is_gm},
        {"isShowCommunityIcon", &isShowCommunityIcon},
        {"is3rdParty", &is3rdParty},
        {"sdkType", +[](Text text) { sdkType = IsEditor() ? 0 : ConfigInteger("sdkType", text, sdkType); }},
        {"gameType", &ApplyGameType},
        {"gameName", +[](Text text) { runtime::Window::SetTitle(text); }},
        // Versions.
        {"appVersion", &appVersion},
        {"app_str_v", &appVersionStr},
        {"resVersion", &ApplyResVersion},
        {"codeVersion", &ApplyCodeVersion},
        {"nlib_code_v", &ApplyNlibVersion},
        {"luaVersion", &ApplyLuaVersion},
        {"csv", +[](Text text) { _csv = _oriCsv = ConfigInteger("csv", text, _oriCsv); }},
        // Resource servers.
        {"NACdnIpAddress", &NACdnIpAddressList},
        {"WECdnIpAddress", &WECdnIpAddressList},
        {"NAResZLUrl", &NAResZLUrl},
        {"WEResZLUrl", &WEResZLUrl},
        {"cdnIpPort", &cdnIpPortList},
        {"cdnIpResCatalog", &cdnIpResCatalog},
        {"sourceAddress", &ApplySourceAddress},
        // Services.
        {"NAimportServerUrl", &NAimportServerUrl},
        {"WEimportServerUrl", &WEimportServerUrl},
        {"NAserversUrl", &NAserversUrl},
        {"WEserversUrl", &WEserversUrl},
        {"NAloginCheckUrl", &NAloginCheckUrl},
        {"WEloginCheckUrl", &WEloginCheckUrl},
        {"NAnoticeUrl", &NAnoticeUrl},
        {"WEnoticeUrl", &WEnoticeUrl},
        {"NArolesUrl", &NArolesUrl},
        {"WErolesUrl", &WErolesUrl},
        // Telemetry.
        {"uploadLogUrl", &uploadLogUrl},
        {"NAclickStreamHost", &NAclickStreamHost},
        {"WEclickStreamHost", &WEclickStreamHost},
        {"NAerrorReportHost", &NAerrorReportHost},
        {"WEerrorReportHost", &WEerrorReportHost},
        {"koreaBillingHost", &koreaBillingHost},
        {"globalBillingHost", &globalBillingHost},
        {"crashReportAppId", &crashReportAppId},
        {"speechHost", &speechHost},
        {"speechTokenHost", &speechTokenHost},
        // Keys, which WithoutKeys hides from the log.
        {"speechApiKey", &speechApiKey},
        {"speechSecretKey", &speechSecretKey},
        {"splite_packreskey", +[](Text text) { splite_packreskey = text; }},
        {"publicKey", &publicKey},
        {"codePublicKey", &codePublicKey},
        // Editions and stores.
        {"splite_packKey", &splitePackKey},
        {"hw_packageName", &hw_packageName},
        {"partnerPackageName", &partnerPackageName},
        {"partnerOpenEvent", &partnerOpenEvent},
        {"appOpenEvent", &appOpenEvent},
        {"partnerUpdateEvent", &partnerUpdateEvent},
        {"appUpdateEvent", &appUpdateEvent},
        {"hw_serviceCode", &hw_serviceCode},
        {"Korea_PayTidReq", &Korea_PayTidReq},
        {"Korea_PayOrder", &Korea_PayOrder},
        {"Korea_Push", &Korea_Push},
        {"Korea_IsAlpha", &Korea_IsAlpha},
        {"lua_bundle_paths", kIgnored},
        {"lua_bundle_names", kIgnored},
        {"lua_bundle_versions", kIgnored},
        {"lua_bundle_sizes", kIgnored},
    };
    struct Assign {
        void operator()(bool* flag) const { *flag = runtime::text::ToLower(value) == "true"; }
        void operator()(std::string* text) const { *text = value; }
        void operator()(List* list) const { *list = runtime::text::Split(value, "|"); }
        void operator()(void (*apply)(Text)) const { apply(value); }

        Text value;
    };

    const ConfigKey* found = std::ranges::find(keys, std::string_view(key), &ConfigKey::name);
    if (found != std::end(keys)) {
        std::visit(Assign{value}, found->target);
    } else {
        runtime::Log::Error("buildconfig配置中存在，但未处理到的字段：" + key);
    }
}

void BuildConfig::ApplyResVersion(const std::string& value) {
    oriResVersion = value;
    const int package = StringProxy::String2Int(value);
    const auto [cached, extraPack, downloaded] = ReadVersionConf();
    if (cached == -1 || extraPack == -1) {
        _resVersion = package;
        return;
    }
    _resVersion = cached;
    if (package <= cached) {
        return;
    }
    CLog::InfoU("app > cache | " + ToText(package) + ">" + ToText(cached));
    if (downLoadResA) {
        runtime::Log::Information("100m package, don't WriteVersionConf");
        return;
    }
    runtime::Log::Information("WriteVersionConf " + ToText(package) + "," + ToText(extraPack) + " , " + ToText(DoneB));
    const int result = LightQz::FileHelper::WriteVersionConf(package, extraPack, DoneB);
    runtime::Log::Information("writeResult " + ToText(result));
    if (result == 1) {
        CLog::InfoU("WriteVersionConf 写入成功");
    } else if (result == 0) {
        runtime::Log::Error("WriteVersionConf 文件不存在");
    } else {
        runtime::Log::Error("WriteVersionConf 写入异常");
        CLog::Error("WriteVersionConf 写入异常");
    }
    CacheNewResVersion(package);
}

// When the package is newer than an installed update, the next three functions discard the update. They store the
// package's version last, so that the next start finishes the work if the process is killed in between.

void BuildConfig::ApplyCodeVersion(const std::string& value) {
    const int package = StringProxy::String2Int(value);
    const int cached = CachedVersion(codeVersionPrefsKey).value_or(package);
    if (package > cached) {
        CLog::InfoU("originCodeVersion>cacheCodeVersion" + ToText(package) + " > " + ToText(cached));
        DeleteAndLog("delete dllFile:", GetDllPath());
        DeleteAndLog("delete dllFile2:", GetDllPath2());
        CacheNewCodeViersion(package);
        PhoneInterface::RestartApplication();
    } else if (package < cached && !Files::Exists(GetDllPath())) {
        CLog::InfoU("the cache dll is can not found");
        DeleteAndLog("delete dllFile2:", GetDllPath2());
        CacheNewCodeViersion(package);
    }
    _codeVersion = package;
}

void BuildConfig::ApplyNlibVersion(const std::string& value) {
    const int package = StringProxy::String2Int(value);
    const int cached = CachedVersion(nlibVersionPrefsKey).value_or(package);
    if (package > cached) {
        CLog::InfoU("originNlibVersion>cacheNlibVersion" + ToText(package) + " > " + ToText(cached));
        Files::DeleteFolder(NativeLoader::PatchFolder());
        NativeLoader::UsePatchFolder("");
        CacheNewNlibViersion(package);
        PhoneInterface::RestartApplication();
    }
    _nlibVersion = packageNlibVersion = package;
}

void BuildConfig::ApplyLuaVersion(const std::string& value) {
    const int package = StringProxy::String2Int(value);
    const std::string cachedText = luaBridge::SettingBridge::ReadValue(luacodeVersionPrefsKey);
    const int cached = StringProxy::String2Int(cachedText);
    CLog::InfoU("luacacheCodeVer = " + cachedText + "  pack_luaversion = " + ToText(package));
    _luaVersion = packageLuaVersion = package;
    if (package > cached && cached != -1 && !downLoadResA) {
        SetLuaCodeUnPackStatus("0");
        CLog::InfoU("originLuaVersion > cacheLuaversion" + ToText(package) + " > " + cachedText);
        DeleteAndLog("delete lua file:", GetOriginLuaZipPath());
        CacheNewLuaCodeViersion(package);
    }
}

/// Returns true when the writable folder has been cleared and the application restarts.
bool BuildConfig::ResetBeginnerEdition() {
    if (Gid != kBeginnerEditionGid || Pid != "1") {
        return false;
    }
    const std::string marker = GetWritePath() + "/gid" + Gid + ".txt";
    const bool needClear = !Files::Exists(marker);
    CLog::InfoU("检测到新手版调整包, needClear=" + ToText(needClear) + " path=" + GetWritePath());
    if (!needClear) {
        return false;
    }
    if (ShowLoading) {
        ShowLoading("Organizing Cache files. Please wait a moment...", true, 6);
    }
    FileUtils::DeletePath(GetWritePath());
    CLog::InfoU("The writable folder has been cleared.");
    Files::WriteText(marker, ToText(_codeVersion));
    PhoneInterface::RestartApplication();
    return true;
}

void BuildConfig::DeriveAddresses() {
    List& hosts = areaType == 1 ? NACdnIpAddressList : WECdnIpAddressList;
    if ((areaType != 1 && areaType != 2) || hosts.empty()) {
        throw runtime::ApplicationError("The build configuration has no resource server for the service area " +
                                        ToText(areaType) + ".");
    }
    if (!isInnerNet) {
        for (std::size_t i = 0; i < cdnIpPortList.size(); ++i) {
            cdnIpPortList[i] = i < hosts.size() ? StandardPort(hosts[i]) : ToText(GlobalConfigIP::GetHttpPort());
        }
        runtime::Log::Information("port change to 443");
    }
    const std::string origin = GetResZLUrlByAreaType();
    CdnUrl = ServerUrl(hosts.front());
    ZLUrl = ServerUrl(origin);
    hosts.push_back(origin);
    cdnIpPortList.push_back(ServerPort(origin));

    for (std::string& source : GlobalConfigIP::s_sourceAddress) {
        source = ServerUrl(source);
        runtime::Log::Information("s_sourceAddress = " + source);
    }
    if (GlobalConfigIP::s_sourceAddress.empty()) {
        GlobalConfigIP::s_sourceAddress = {ZLUrl};
    }

    GlobalConfig::s_bSplitABRes = is_split_res;
    runtime::Log::Information("GlobalConfig.s_bSplitABRes = " + ToText(is_split_res));
    GlobalConfig::s_bElementCheckResLogError = isInnerNet;
    GlobalConfigIP::s_vIPAddress = hosts;
    GlobalConfigIP::s_vIPPort = cdnIpPortList;
    GlobalConfigIP::s_IPAddress = hosts.front();
    GlobalConfigIP::s_IPPort = cdnIpPortList.front();
    GlobalConfigIP::s_ResCatalog = cdnIpResCatalog;
}

}  // namespace ZUroz
