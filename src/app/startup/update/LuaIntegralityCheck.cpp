#include "app/startup/update/LuaIntegralityCheck.h"

#include <utility>

#include "app/startup/FirstMeet.h"
#include "app/startup/luapack/LuaDiffHelper.h"
#include "app/startup/luapack/LuaLZ4Helper.h"
#include "host/config/BuildConfig.h"
#include "host/util/HttpUtils.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Files.h"
#include "runtime/scene/Routine.h"

namespace ZUroz {

using runtime::Files;
using runtime::Log;

namespace {

std::string LuaFileListName(int32_t version, const char* extension) {
    return "allfile_" + runtime::ToText(version) + extension;
}

/// Nothing verifies the archive, so it is unpacked into a folder of its own and only the list is taken from there.
bool UnpackLuaFileList(const std::string& archive, int32_t version) {
    const std::string staging = BuildConfig::GetWritePath() + "/allfile_unpack/";
    try {
        Files::DeleteFolder(staging);
        const bool unpacked = LuaLZ4Helper::UnpackToDiscreteFile(archive, staging);
        if (const std::string list = staging + LuaFileListName(version, ".txt"); unpacked && Files::Exists(list)) {
            Files::Move(list, BuildConfig::GetLuaFileListPath(version));
        }
        Files::DeleteFolder(staging);
        return unpacked;
    } catch (const runtime::IoError&) {
        Log::Caught();
        return false;
    }
}

}  // namespace

void LuaIntegralityCheck::StartCheck(LuaIntegralityCheckResult call) {
    callback = std::move(call);
    if (Files::Exists(BuildConfig::GetLuaFileListPath(BuildConfig::luaVersion()))) {
        StartCheckFiles();
    } else {
        DownloadFilesConfig();
    }
}

void LuaIntegralityCheck::DownloadFilesConfig() {
    const int32_t version = BuildConfig::luaVersion();
    const std::string name = "/" + LuaFileListName(version, ".zip");
    HttpUtils::Inst().DownloadFile(
        BuildConfig::CdnUrl + name, BuildConfig::GetWritePath() + name,
        [version](runtime::WebRequest& request) { DownloadHandle(request, version); }, true, true);
}

void LuaIntegralityCheck::DownloadHandle(const runtime::WebRequest& request, int32_t version) {
    const std::string name = LuaFileListName(version, ".zip"), archive = BuildConfig::GetWritePath() + "/" + name;
    if (request.Failed()) {
        Log::Error("download " + name + " failure:" + request.Error());
        DoCallback(STATE_DOWNLOAD_FAIL);
    } else if (!UnpackLuaFileList(archive, version)) {
        Log::Error("unzip " + name + " error");
        DoCallback(STATE_DOWNLOAD_FAIL);
    } else {
        Files::Delete(archive);
        StartCheckFiles();
    }
}

void LuaIntegralityCheck::StartCheckFiles() {
    const std::string list = BuildConfig::GetLuaFileListPath(BuildConfig::luaVersion());
    if (!Files::Exists(list)) {
        DoCallback(STATE_DOWNLOAD_FAIL);
        return;
    }
    const std::string folder = LuaDiffHelper::SeparateFilesFolder();
    for (const std::string& entry : runtime::text::Split(Files::ReadText(list), ";")) {
        if (!entry.empty() && !Files::Exists(folder + entry)) {
            Log::Error("LuaIntegralityCheck missing file:" + folder + entry);
            MissFileError();
            return;
        }
    }
    DoCallback(STATE_OK);
}

void LuaIntegralityCheck::MissFileError() {
    BuildConfig::CacheNewLuaCodeViersion(-1);
    BuildConfig::SetLuaCodeUnPackStatus("0");
    FirstMeet::AlertNeedHotFix([] { runtime::StartRoutine(&FirstMeet::Instance(), LuaDiffHelper::ReAcvity()); });
    DoCallback(STATE_NOT_OK);
}

void LuaIntegralityCheck::DoCallback(int32_t result) {
    if (const LuaIntegralityCheckResult call = std::exchange(callback, {})) {
        call(result);
    }
}

void LuaIntegralityCheckStep::CheckFinish(int32_t result) {
    if (result != LuaIntegralityCheck::STATE_NOT_OK) {
        Finish();
    }
}

}  // namespace ZUroz
