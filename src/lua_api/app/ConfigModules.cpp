// The Lua modules of the build configuration, the start configuration and the stored settings.

#include "host/config/BuildConfig.h"
#include "host/config/SettingBridge.h"
#include "host/util/LoginBridge.h"
#include "host/util/StartConfig.h"
#include "runtime/lua/Module.h"
#include "runtime/lua/Reference.h"

namespace ZUroz {
namespace {

// Puts a wrapper between a script's completion function and `BuildConfig::LoadConfig`. The unnamed
// namespace keeps it inside this file, where `kBuildConfigModule` registers it under the Lua name
// "LoadConfig" in place of the C++ function. `BuildConfig::LoadConfig` therefore receives a
// callable object on every call from Lua, even when `onComplete` is empty. The function returns
// nothing, and the callback carries no arguments, so a script cannot tell a good load from a bad
// one by either. Code that needs the loaded values belongs in the callback, not after the call,
// because nothing here waits for the load to finish.
void LoadConfigForLua(runtime::Delegate<void()> onComplete) {
    // The lambda keeps its own copy of `onComplete`. The parameter ends when this function
    // returns, so a capture by reference would dangle if the loader kept the lambda and ran it
    // later. The copy lives as long as the lambda does and makes the wrapper independent of when
    // the loader reports back. The lambda is not `mutable`, so the copy is const inside it: it can
    // be tested and called there, but not cleared after use.
    BuildConfig::LoadConfig([onComplete] {
        // The test runs when the loader reports completion, not when the script calls. It covers a
        // caller that wants the load but no notice: with an empty delegate the load still starts,
        // the lambda still runs at the end, and it then does nothing. Without the test, an empty
        // delegate would be invoked. Moving the test out in front of `LoadConfig` would be a
        // different rule, because an empty delegate would then skip the load itself.
        if (onComplete) {
            // The callback runs directly inside the loader's completion call, so the loader goes
            // on only after it has returned. Nothing is caught here, so an exception that leaves
            // the delegate passes on to whoever called the lambda. As no result is handed over, a
            // script reads what it needs afterwards from the properties of
            // "ZUroz.Config.BuildConfig".
            onComplete();
        }
    });
}

}  // namespace

// A list property reads as a copy; to change the list, a script assigns a whole table.
// BuildConfig.h explains the functions and the values, and docs/deployment.md those of the file.
const runtime::lua::Module kBuildConfigModule =
    runtime::lua::Module("ZUroz.Config.BuildConfig")
        // Constants.
        .Property("csvVersionPrefsKey", &BuildConfig::csvVersionPrefsKey)
        .Property("codeVersionPrefsKey", &BuildConfig::codeVersionPrefsKey)
        .Property("nlibVersionPrefsKey", &BuildConfig::nlibVersionPrefsKey)
        .Property("luacodeVersionPrefsKey", &BuildConfig::luacodeVersionPrefsKey)
        .Property("luacodeVersionUnpackPrefsKey", &BuildConfig::luacodeVersionUnpackPrefsKey)
        .Property("LuaZipCopyPrefsKey", &BuildConfig::LuaZipCopyPrefsKey)
        .Property("FIRST_ID_PREFS_KEYS", &BuildConfig::FIRST_ID_PREFS_KEYS)
        .Property("MESSAGE_VER", &BuildConfig::MESSAGE_VER)
        .Property("MESSAGE_DATA", &BuildConfig::MESSAGE_DATA)
        // Values from the file.
        .Property("isInnerNet", &BuildConfig::isInnerNet)
        .Property("showLog", &BuildConfig::showLog)
        .Property("downLoadResA", &BuildConfig::downLoadResA)
        .Property("downLoadResAKey", &BuildConfig::downLoadResAKey)
        .Property("uploadLogUrl", &BuildConfig::uploadLogUrl)
        .Property("appVersion", &BuildConfig::appVersion)
        .Property("appVersionStr", &BuildConfig::appVersionStr)
        .Property("oriResVersion", &BuildConfig::oriResVersion)
        .Property("packageLuaVersion", &BuildConfig::packageLuaVersion)
        .Property("NACdnIpAddressList", &BuildConfig::NACdnIpAddressList)
        .Property("WECdnIpAddressList", &BuildConfig::WECdnIpAddressList)
        .Property("NAResZLUrl", &BuildConfig::NAResZLUrl)
        .Property("WEResZLUrl", &BuildConfig::WEResZLUrl)
        .Property("cdnIpPortList", &BuildConfig::cdnIpPortList)
        .Property("cdnIpResCatalog", &BuildConfig::cdnIpResCatalog)
        .Property("hotload", &BuildConfig::hotload)
        .Property("NAimportServerUrl", &BuildConfig::NAimportServerUrl)
        .Property("WEimportServerUrl", &BuildConfig::WEimportServerUrl)
        .Property("NAserversUrl", &BuildConfig::NAserversUrl)
        .Property("WEserversUrl", &BuildConfig::WEserversUrl)
        .Property("NAloginCheckUrl", &BuildConfig::NAloginCheckUrl)
        .Property("WEloginCheckUrl", &BuildConfig::WEloginCheckUrl)
        .Property("NAnoticeUrl", &BuildConfig::NAnoticeUrl)
        .Property("WEnoticeUrl", &BuildConfig::WEnoticeUrl)
        .Property("NArolesUrl", &BuildConfig::NArolesUrl)
        .Property("WErolesUrl", &BuildConfig::WErolesUrl)
        .Property("sdkType", &BuildConfig::sdkType)
        .Property("is_split_res", &BuildConfig::is_split_res)
        .Property("is_gm", &BuildConfig::is_gm)
        .Property("splitePackKey", &BuildConfig::splitePackKey)
        .Property("splite_packreskey", &BuildConfig::splite_packreskey)
        .Property("isShowCommunityIcon", &BuildConfig::isShowCommunityIcon)
        .Property("hw_packageName", &BuildConfig::hw_packageName)
        .Property("hw_serviceCode", &BuildConfig::hw_serviceCode)
        .Property("Korea_PayTidReq", &BuildConfig::Korea_PayTidReq)
        .Property("Korea_PayOrder", &BuildConfig::Korea_PayOrder)
        .Property("Korea_Push", &BuildConfig::Korea_Push)
        .Property("Korea_IsAlpha", &BuildConfig::Korea_IsAlpha)
        .Property("is3rdParty", &BuildConfig::is3rdParty)
        // Values that the start-up steps and the scripts set.
        .Property("DOWNLOAD_NO_ALERT_SIZE", &BuildConfig::DOWNLOAD_NO_ALERT_SIZE)
        .Property("areaType", &BuildConfig::areaType)
        .Property("loginData", &BuildConfig::loginData)
        .Property("isFirstLoad", &BuildConfig::isFirstLoad)
        .Property("backToGameLogin", &BuildConfig::backToGameLogin)
        .Property("isChangeLan", &BuildConfig::isChangeLan)
        .Property("ios_unpack", &BuildConfig::ios_unpack)
        .Property("ClearLuaChacheCase", &BuildConfig::ClearLuaChacheCase)
        .Property("isShowCommunityQuestionnaire", &BuildConfig::isShowCommunityQuestionnaire)
        .Property("DoneB", &BuildConfig::DoneB)
        .Property("isCheckedDownB", &BuildConfig::isCheckedDownB)
        .Property("messageVersion", &BuildConfig::messageVersion)
        .Property("verConfigContent", &BuildConfig::verConfigContent)
        .Property("StartConfigShenHe", &BuildConfig::StartConfigShenHe)
        .Property("StartConfigCeshi", &BuildConfig::StartConfigCeshi)
        .Property("StartConfigCeshiIndex", &BuildConfig::StartConfigCeshiIndex)
        .Property("clickStreamType", &BuildConfig::clickStreamType)
        .Property("CdnUrl", &BuildConfig::CdnUrl)
        .Property("ZLUrl", &BuildConfig::ZLUrl)
        .Property("Pid", &BuildConfig::Pid)
        .Property("Gid", &BuildConfig::Gid)
        .Property("versionStr", &BuildConfig::versionStr)
        // Loading.
        .Function("LoadConfig", &LoadConfigForLua)
        .Function("ReadVersionConf", &BuildConfig::ReadVersionConf)
        .Function("CheckLuabindLocalIntegrity", &BuildConfig::CheckLuabindLocalIntegrity)
        // Versions.
        .Property("codeVersion", &BuildConfig::codeVersion, nullptr)
        .Property("nlibVersion", &BuildConfig::nlibVersion, nullptr)
        .Property("luaVersion", &BuildConfig::luaVersion, nullptr)
        .Property("csv", &BuildConfig::csv, nullptr)
        .Property("resVersion", &BuildConfig::resVersion, nullptr)
        .Function("CacheNewCodeViersion", &BuildConfig::CacheNewCodeViersion)
        .Function("CacheNewNlibViersion", &BuildConfig::CacheNewNlibViersion)
        .Function("CacheNewCSVViersion", &BuildConfig::CacheNewCSVViersion)
        .Function("CacheNewLuaCodeViersion", &BuildConfig::CacheNewLuaCodeViersion)
        .Function("CacheNewResVersion", &BuildConfig::CacheNewResVersion)
        .Function("SetLuaCodeUnPackStatus", &BuildConfig::SetLuaCodeUnPackStatus)
        .Function("IsLuaCodeUnpack", &BuildConfig::IsLuaCodeUnpack)
        .Function("SetLuaZipCopyStatus", &BuildConfig::SetLuaZipCopyStatus)
        .Function("GetLuaZipCopyStatus", &BuildConfig::GetLuaZipCopyStatus)
        .Function("HasLuaZipCopy", &BuildConfig::HasLuaZipCopy)
        .Function("UpdateVersionStr", &BuildConfig::UpdateVersionStr)
        .Function("IsRestartLuaEngine", &BuildConfig::IsRestartLuaEngine)
        .Function("IsCheckedDownB", &BuildConfig::IsCheckedDownB)
        .Function("SetIsCheckedDownB", &BuildConfig::SetIsCheckedDownB)
        .Function("GetFirstVal", &BuildConfig::GetFirstVal)
        // The service area and its addresses.
        .Property("cdnIpAddressList", &BuildConfig::GetCDNUrlByAreaType, nullptr)
        .Property("resZLUrl", &BuildConfig::GetResZLUrlByAreaType, nullptr)
        .Property("importServerUrl", &BuildConfig::GetImportServerUrlByAreaType, nullptr)
        .Property("serversUrl", &BuildConfig::GetServersUrlByAreaType, nullptr)
        .Property("rolesUrl", &BuildConfig::GetRolesUrlByAreaType, nullptr)
        .Property("loginCheckUrl", &BuildConfig::GetLoginCheckUrlByAreaType, nullptr)
        .Property("noticeUrl", &BuildConfig::GetNoticeUrlByAreaType, nullptr)
        .Function("SetAreaType", &BuildConfig::SetAreaType)
        .Function("GetAreaType", &BuildConfig::GetAreaType)
        .Function("SetLoginData", &BuildConfig::SetLoginData)
        .Function("GetLoginData", &BuildConfig::GetLoginData)
        .Function("GetCDNUrlByAreaType", &BuildConfig::GetCDNUrlByAreaType)
        .Function("GetResZLUrlByAreaType", &BuildConfig::GetResZLUrlByAreaType)
        .Function("GetImportServerUrlByAreaType", &BuildConfig::GetImportServerUrlByAreaType)
        .Function("GetServersUrlByAreaType", &BuildConfig::GetServersUrlByAreaType)
        .Function("GetRolesUrlByAreaType", &BuildConfig::GetRolesUrlByAreaType)
        .Function("GetLoginCheckUrlByAreaType", &BuildConfig::GetLoginCheckUrlByAreaType)
        .Function("GetNoticeUrlByAreaType", &BuildConfig::GetNoticeUrlByAreaType)
        .Function("GetSourceAddressByAreaType", &BuildConfig::GetSourceAddressByAreaType)
        .Function("ReplaceNextResUrl", &BuildConfig::ReplaceNextResUrl)
        // Paths.
        .Property("cachePath", &BuildConfig::cachePath, nullptr)
        .Property("steramAssetPath", &BuildConfig::steramAssetPath, nullptr)
        .Function("GetWritePath", &BuildConfig::GetWritePath)
        .Function("GetStreamingAssetsPath", &BuildConfig::GetStreamingAssetsPath)
        .Function("GetMSGFileName", &BuildConfig::GetMSGFileName)
        .Function("GetOriginLuaZipName", &BuildConfig::GetOriginLuaZipName)
        .Function("GetOriginLuaZipPath", &BuildConfig::GetOriginLuaZipPath)
        .Function("GetCopyLuaZipName", &BuildConfig::GetCopyLuaZipName)
        .Function("GetCopyLuaZipPath", &BuildConfig::GetCopyLuaZipPath)
        .Function("GetDllPath", &BuildConfig::GetDllPath)
        .Function("GetDllPath2", &BuildConfig::GetDllPath2)
        // The device.
        .Property("platform", &BuildConfig::platform, nullptr)
        .Function("IsAndroid", &BuildConfig::IsAndroid)
        .Function("IsIos", &BuildConfig::IsIos)
        .Function("IsEditor", &BuildConfig::IsEditor)
        .Function("Is64", &BuildConfig::Is64)
        .Function("IsMultLan", &BuildConfig::IsMultLan)
        .Function("IsWifi", &BuildConfig::IsWifi)
        .Function("IsAlertHotfix", &BuildConfig::IsAlertHotfix)
        .Function("GetCurIp", &BuildConfig::GetCurIp)
        .Function("GetCurPhoneLanguageCode", &BuildConfig::GetCurPhoneLanguageCode)
        .Function("GetCurPhoneLanguage", &BuildConfig::GetCurPhoneLanguage);

// Several names here also exist in "ZUroz.Config.BuildConfig", among them `codeVersion`,
// `nlibVersion`, `luaVersion` and `resVersion`, but they are bound to members of another class. A
// script that compares versions must therefore name the module it means: `codeVersion` of one is
// not `codeVersion` of the other. In that module these four are registered with `nullptr` as a
// third argument. Here they use the two-argument form, the same as `TesmorGlobalStr`, which Lua
// may replace. The chain receives addresses, not values. A value passed here would be fixed while
// the program initialises its globals, before any configuration is loaded.
const runtime::lua::Module kStartConfigModule =
    runtime::lua::Module("ZUroz.Config.StartConfig")
        .Property("codeVersion", &StartConfig::codeVersion)
        .Property("nlibVersion", &StartConfig::nlibVersion)
        .Property("csvVersion", &StartConfig::csvVersion)
        .Property("resVersion", &StartConfig::resVersion)
        .Property("luaVersion", &StartConfig::luaVersion)
        .Property("appVersionStr", &StartConfig::appVersionStr)
        .Property("minAppVersion", &StartConfig::minAppVersion)
        .Property("serverVersion", &StartConfig::serverVersion)
        .Property("content", &StartConfig::content)
        .Property("tag", &StartConfig::tag)
        .Property("language", &StartConfig::language)
        .Function("CompareServerVersion", &StartConfig::CompareServerVersion);

// The class lives in the namespace `luaBridge`, not in the surrounding `ZUroz`, hence the
// qualified names. The Lua name also has a part "utils" that the C++ name lacks, so it cannot be
// derived from the class. Scripts find the module by this text, and changing it breaks them at run
// time without any error from the compiler. A script has to remove tabs and line breaks from both
// the key and the value before it stores them. An empty result from `ReadValue` does not prove
// that a value was stored, since an unknown key gives the same.
const runtime::lua::Module kSettingBridgeModule = runtime::lua::Module("luaBridge.utils.SettingBridge")
                                                      // (key, value): stores two texts, without tabs and line breaks.
                                                      // They stay after an update.
                                                      .Function("SetValue", &luaBridge::SettingBridge::SetValue)
                                                      // (key): returns an empty text for an unknown key.
                                                      .Function("ReadValue", &luaBridge::SettingBridge::ReadValue);

// Two conventions meet in this module. `LoadSavedInfo`, `AppendInfo` and `SaveInfo` look in the
// settings folder, while `DeleteFile` wants a full path. A file saved as "a.txt" is read back as
// "a.txt", but the same short text is not what `DeleteFile` expects. The readers also report a
// missing entry differently: `LoadSavedInfo` gives nil, `GetStringSavedSettings` an empty text.
// Lua treats an empty string as true, so `if text then` detects a missing file but not an unknown
// key, which needs a comparison with "". The saved settings here use other functions than
// "luaBridge.utils.SettingBridge", so a key should be read through the module that wrote it.
const runtime::lua::Module kLoginBridgeModule =
    runtime::lua::Module("ZUroz.Login.LoginBridge")
        .Function("GetLocalIp", &LoginBridge::GetLocalIp)
        .Function("GetDirectoryPath", &LoginBridge::GetDirectoryPath)
        // (path): returns the text of a file in the settings folder, or nil.
        .Function("LoadSavedInfo", &LoginBridge::LoadSavedInfo)
        // (path, text): these two write such a file.
        .Function("AppendInfo", &LoginBridge::AppendInfo)
        .Function("SaveInfo", &LoginBridge::SaveInfo)
        // Takes a full path.
        .Function("DeleteFile", &LoginBridge::DeleteFile)
        // (key, value)
        .Function("SetStringSavedSettings", &LoginBridge::SetStringSavedSettings)
        // (key): returns an empty text for an unknown key.
        .Function("GetStringSavedSettings", &LoginBridge::GetStringSavedSettings)
        .Function("ClearAllPrefs", &LoginBridge::ClearAllPrefs);

}  // namespace ZUroz
