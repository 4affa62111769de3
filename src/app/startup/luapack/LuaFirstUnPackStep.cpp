/*
 * Gets the built-in package to the path of the working package, by a file copy or a download, and
 * starts the first unpack into separate files. Start finishes at once if separate files are not in
 * use or are already unpacked. Both ways of fetching meet in StartUnpack, which lets start-up
 * continue until UnpackFinish reports the result. A failed fetch ends in GiveUp, which finishes
 * the step, so that start-up is not held up.
 */
#include "app/startup/luapack/LuaFirstUnPackStep.h"

#include "app/startup/FirstMeet.h"
#include "app/startup/luapack/LuaDiffHelper.h"
#include "host/config/BuildConfig.h"
#include "host/config/ClickStreamMgr.h"
#include "host/util/CLog.h"
#include "host/util/Global.h"
#include "host/util/HttpUtils.h"
#include "runtime/core/Log.h"
#include "runtime/platform/Files.h"

namespace ZUroz {

void LuaFirstUnPackStep::Start() {
    if (!Global::isLoadLuaByDiscreteFile) {
        Finish();
        return;
    }
    FirstMeet::Instance().ShowLoading("Unpacking the game for its first start.", false, 12);
    ClickStreamMgr::SendClickData(170100);
    FirstUnPack();
}

void LuaFirstUnPackStep::FirstMovePath() {
    BuildConfig::SetLuaCodeUnPackStatus("1");
    Finish();
}

void LuaFirstUnPackStep::FirstUnPack() {
    if (BuildConfig::IsLuaCodeUnpack()) {
        Finish();
        return;
    }
    const std::string source = LuaDiffHelper::BuiltInPackagePath(BuildConfig::GetStreamingAssetsPath());
    const std::string target = BuildConfig::GetOriginLuaZipPath();
    // A built-in package that is not visible as a plain file is downloaded straight to the target
    // path, and LoadComplete continues from there.
    if (!runtime::Files::Exists(source)) {
        CLog::InfoU("FirstUnPack DownloadFile " + target);
        HttpUtils::Inst().DownloadFile(source, target, Callback<&LuaFirstUnPackStep::LoadComplete>(), false, true);
        return;
    }
    try {
        runtime::Files::Copy(source, target);
    } catch (const runtime::IoError& error) {
        GiveUp(error.what(), source);
        return;
    }
    CLog::InfoU("FirstUnPack FileCopy " + target);
    StartUnpack();
}

void LuaFirstUnPackStep::LoadComplete(runtime::WebRequest& request) {
    if (request.Failed()) {
        GiveUp(request.Error(), request.Url());
    } else {
        StartUnpack();
    }
}

void LuaFirstUnPackStep::StartUnpack() {
    // Start-up goes on while the files are written. The result arrives in UnpackFinish, which
    // therefore uses PassFinish and not Finish.
    LuaDiffHelper::FirstUnPackLua(Callback<&LuaFirstUnPackStep::UnpackFinish>());
    Pass();
}

// The unpack mark is not set here, so the next start tries again.
void LuaFirstUnPackStep::GiveUp(const std::string& error, const std::string& url) {
    const std::string line = "lua firstUnPack error: = " + error + "  url = " + url;
    runtime::Log::Error(line);
    CLog::Error(line);
    BuildConfig::CacheNewLuaCodeViersion(-1);  // The Lua update then downloads the whole package.
    Finish();
}

// On success, LuaDiffHelper has already stored the version and the unpack mark. On failure the
// step does not finish, and the alert is shown instead.
void LuaFirstUnPackStep::UnpackFinish(bool success) {
    if (success) {
        PassFinish();
    } else {
        FirstMeet::UnPackErrorAlert();
    }
}

}  // namespace ZUroz
