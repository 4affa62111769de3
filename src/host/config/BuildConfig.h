#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace runtime {
class WebRequest;
}

namespace ZUroz {

/// The values of "buildconfig.txt", the addresses derived from them for the player's service area, the cached versions
/// and the standard file paths. The start-up queue loads it once; the later steps and Lua read it. Main thread only.
class BuildConfig {
public:
    using List = std::vector<std::string>;

    // Keys in the settings store.
    static constexpr std::string_view csvVersionPrefsKey = "_csvVersion_", codeVersionPrefsKey = "_codeVersion_",
                                      nlibVersionPrefsKey = "_nlibVersion_",
                                      luacodeVersionPrefsKey = "_luacodeVersion_",
                                      luacodeVersionUnpackPrefsKey = "_luacodeVersion_unpack_",
                                      LuaZipCopyPrefsKey = "_LuaZipCopyPrefsKey_", FIRST_ID_PREFS_KEYS = "_first_id_";
    // Files in which the server's message schema is cached.
    static constexpr std::string_view MESSAGE_VER = "messagever.txt", MESSAGE_DATA = "messageLua.json";

    /// Copies the shipped file into the writable folder, applies it and calls `onComplete`. The area must be known.
    static void LoadConfig(std::function<void()> onComplete);
    /// Applies the working copy, or the built-in text when the request that fetched the copy failed. Throws
    /// ApplicationError while the service area is unknown.
    static void LoadComplete(const runtime::WebRequest* request);
    /// Returns the base version, the extra-pack version and the downloaded flag; -1, -1, 0 without a version file.
    static std::array<int, 3> ReadVersionConf();
    /// Marks separate Lua files as not unpacked when their binding script is missing.
    static void CheckLuabindLocalIntegrity();
    /// Restores the defaults. For tests.
    static void Reset();

    // A version that is cached in the settings store takes precedence over the package's.
    static int codeVersion();
    static int nlibVersion();
    static int luaVersion();
    static int csv();
    static int resVersion();
    static void CacheNewCodeViersion(int version);
    static void CacheNewNlibViersion(int version);
    static void CacheNewCSVViersion(int version);
    static void CacheNewLuaCodeViersion(int version);
    static void CacheNewResVersion(int version);
    static void UpdateVersionStr();

    static void SetLuaCodeUnPackStatus(std::string_view status);
    static bool IsLuaCodeUnpack();
    static void SetLuaZipCopyStatus(std::string_view status);
    static std::string GetLuaZipCopyStatus();
    static bool HasLuaZipCopy();
    static bool IsRestartLuaEngine() { return true; }
    static bool IsCheckedDownB() { return isCheckedDownB; }
    static void SetIsCheckedDownB(bool value) { isCheckedDownB = value; }
    /// Returns the id of this installation: the time of the first call, in milliseconds since 1970.
    static std::string GetFirstVal();

    // The service area (0 unknown, 1 "NA", 2 "WE") and its addresses.
    static void SetAreaType(int area) { areaType = area; }
    static int GetAreaType() { return areaType; }
    static void SetLoginData(std::string data) { loginData = std::move(data); }
    static std::string GetLoginData() { return loginData; }
    /// The area's resource servers. After the load, the direct origin is the last of them.
    static List GetCDNUrlByAreaType();
    static std::string GetResZLUrlByAreaType();
    static std::string GetImportServerUrlByAreaType();
    static std::string GetServersUrlByAreaType();
    static std::string GetRolesUrlByAreaType();
    static std::string GetLoginCheckUrlByAreaType();
    static std::string GetNoticeUrlByAreaType();
    /// Returns the area's part of a "sourceAddress" value, whose two parts are joined by "_".
    static std::string GetSourceAddressByAreaType(std::string_view addresses);
    /// Returns the area's value of the two, or the empty string while the area is unknown.
    static std::string ByArea(const std::string& first, const std::string& second);
    /// Joins a configured host and a path, with "https://" unless the host has a scheme. Empty for an empty host.
    static std::string ServiceUrl(const std::string& host, const std::string& path);
    /// Returns the address with its resource server replaced by the next one of the area.
    static std::string ReplaceNextResUrl(std::string_view address);

    // Paths. Folders have no final "/".
    static std::string GetWritePath();
    static std::string GetStreamingAssetsPath();
    static std::string cachePath();
    static std::string steramAssetPath();
    static std::string GetMSGFileName();
    static std::string GetOriginLuaZipName();
    static std::string GetOriginLuaZipPath();
    static std::string GetCopyLuaZipName();
    static std::string GetCopyLuaZipPath();
    /// The list of the files that a Lua version requires.
    static std::string GetLuaFileListPath(int version);
    // The two copies of the managed-code module. The phone's "/data/data/" lies below the writable folder.
    static std::string GetDllPath();
    static std::string GetDllPath2();

    // The device.
    static int platform();
    static bool IsAndroid();
    static bool IsIos();
    static bool IsEditor();
    static bool Is64() { return sizeof(void*) == 8; }
    static bool IsMultLan() { return false; }
    static bool IsWifi();
    /// Whether a download of so many bytes needs the player's confirmation.
    static bool IsAlertHotfix(int64_t size);
    static std::string GetCurIp();
    static int GetCurPhoneLanguageCode();
    static std::string GetCurPhoneLanguage();

    // Values from the file.
    static inline bool isInnerNet = false, showLog = false, downLoadResA = false, hotload = false, is_split_res = false,
                       is_gm = false, isShowCommunityIcon = false, Korea_IsAlpha = false, is3rdParty = false;
    static inline std::string uploadLogUrl, appVersion = "1", appVersionStr = "1", oriResVersion = "0";
    static inline List NACdnIpAddressList = {"127.0.0.1"}, WECdnIpAddressList = {"127.0.0.1"}, cdnIpPortList = {"8039"};
    static inline std::string cdnIpResCatalog, NAResZLUrl, WEResZLUrl, NAimportServerUrl, WEimportServerUrl,
        NAserversUrl, WEserversUrl, NAloginCheckUrl, WEloginCheckUrl, NAnoticeUrl, WEnoticeUrl, NArolesUrl, WErolesUrl;
    static inline std::string splitePackKey, hw_packageName, hw_serviceCode, Korea_PayTidReq, Korea_PayOrder,
        Korea_Push;
    static inline std::optional<std::string> splite_packreskey;
    /// The key with which the Lua files are scrambled.
    static inline std::string publicKey;
    /// The Ed25519 key, in hexadecimal, with which downloaded code is verified.
    static inline std::string codePublicKey;
    /// The telemetry hosts, optionally with a scheme ("https://" by default) and a port. An empty one gets no requests.
    static inline std::string NAclickStreamHost, WEclickStreamHost, NAerrorReportHost, WEerrorReportHost;
    /// The publisher's billing hosts, in the same form.
    static inline std::string koreaBillingHost, globalBillingHost;
    /// The speech-to-text service: its two hosts in the same form, and its client id and secret.
    static inline std::string speechHost, speechTokenHost, speechApiKey, speechSecretKey;
    /// The id under which this build's crashes are reported.
    static inline std::string crashReportAppId;
    /// The attribution event codes for opening the application: one for the partner's package, one for all others.
    static inline std::string partnerPackageName, partnerOpenEvent, appOpenEvent;
    /// The same two codes for a completed resource update.
    static inline std::string partnerUpdateEvent, appUpdateEvent;
    static inline int sdkType = 1;
    /// The versions of the installed package. Updates do not change them.
    static inline int packageLuaVersion = 0, packageNlibVersion = 0;

    // Values that the start-up steps and Lua set.
    static inline int DOWNLOAD_NO_ALERT_SIZE = 20971520, areaType = 0, StartConfigCeshiIndex = 0, clickStreamType = 0;
    static inline bool isFirstLoad = true, backToGameLogin = false, isChangeLan = false, ios_unpack = false,
                       ClearLuaChacheCase = true, isShowCommunityQuestionnaire = true, DoneB = false,
                       isCheckedDownB = false, StartConfigShenHe = false, StartConfigCeshi = false;
    static inline std::string downLoadResAKey = "downloadaressuccess";
    static inline std::string loginData, messageVersion, verConfigContent, CdnUrl, ZLUrl, Pid, Gid, versionStr;
    static inline std::function<void()> OnLoadComplete;

    /// Shows the loading screen before a long operation. The loading screen's controller installs it.
    static inline std::function<void(std::string_view text, bool rateFull, float fakeTime)> ShowLoading;

private:
    // Reading the file, in BuildConfigLoad.cpp.
    static void Parse(std::string_view text);
    static void ApplyKey(const std::string& key, const std::string& value);
    static void ApplyResVersion(const std::string& value);
    static void ApplyCodeVersion(const std::string& value);
    static void ApplyNlibVersion(const std::string& value);
    static void ApplyLuaVersion(const std::string& value);
    static bool ResetBeginnerEdition();
    static void DeriveAddresses();

    /// The version that the settings store holds under the key, if any. One that is not an integer reads as 0.
    static std::optional<int> CachedVersion(std::string_view key);

    static inline int _codeVersion = 0, _nlibVersion = 0, _luaVersion = 0, _resVersion = 0, _csv = 0, _oriCsv = 0;
    /// Holds a copy of the initial value of every field. A new field must be added to its list.
    static const std::function<void()> restoreDefaults_;
};

}  // namespace ZUroz
