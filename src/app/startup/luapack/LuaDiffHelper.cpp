/*
 * Unpacks Lua packages through the LZ4 helpers and records in BuildConfig which version is
 * installed. UnPackDiff does the whole job before it returns, while FirstUnPackLua hands it to one
 * shared unpacker and finishes in a callback. In both, the version is stored after the files are
 * written, so a failed unpack does not change it. The name functions combine the pointer size with
 * the target version in StartConfig, which has to be set before they are called.
 */
#include "app/startup/luapack/LuaDiffHelper.h"

#include <algorithm>

#include "app/startup/FirstMeet.h"
#include "app/startup/luapack/LuaLZ4Helper.h"
#include "app/startup/luapack/LuaLZ4MultiStepHelper.h"
#include "host/config/BuildConfig.h"
#include "host/platform/PhoneInterface.h"
#include "host/util/CLog.h"
#include "host/util/FileUtils.h"
#include "host/util/Global.h"
#include "host/util/StartConfig.h"
#include "resources/download/EncryptResInfo.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Numbers.h"
#include "runtime/platform/Device.h"
#include "runtime/scene/Routine.h"

namespace ZUroz {
namespace {

/// Never destroyed: a pending callback may refer to runtime objects, which are gone when statics are destroyed.
LuaLZ4MultiStepHelper& FirstUnpacker() {
    static LuaLZ4MultiStepHelper& helper = *new LuaLZ4MultiStepHelper;
    return helper;
}

// The clock counts in seconds: a start at 12.0 and an end at 12.35 are logged as about 350 ms.
void LogUnpacked(const std::string& path, double beginTime) {
    const auto milliseconds = static_cast<float>((runtime::Time::Real() - beginTime) * 1000);
    CLog::InfoU("unpackLuaFile = " + path);
    CLog::InfoU("多线程解压耗时:" + runtime::ToText(milliseconds) +
                "ms, cpu:" + std::to_string(runtime::Device::Current().processorCount));
}

}  // namespace

bool LuaDiffHelper::UnPackDiff(std::string_view name, int version) {
    const double beginTime = runtime::Time::Real();
    const std::string path = BuildConfig::GetWritePath() + "/" + std::string(name);
    const bool unpacked = Global::isLoadLuaByDiscreteFile
                              ? LuaLZ4Helper::UnpackToDiscreteFile(path, SeparateFilesFolder())
                              : LuaLZ4Helper::UnpackToZipFile(path, BuildConfig::GetCopyLuaZipPath());
    // The stored version stays as it was, although the output may be incomplete. A DiskFullError
    // from the helper passes through without reaching this line.
    if (!unpacked) {
        CLog::InfoU("UnPackDiff is failed！origin_lua");
        return false;
    }
    BuildConfig::CacheNewLuaCodeViersion(version);
    LogUnpacked(path, beginTime);
    return true;
}

// The start time is captured at the call, so the logged duration includes the frames spent
// waiting. The version and the unpack mark are stored before `complete` runs, so the caller can
// rely on them. An empty `complete` is allowed.
void LuaDiffHelper::FirstUnPackLua(UnPackCallBack complete) {
    FirstUnpacker().UnLz4File(BuildConfig::GetOriginLuaZipPath(), SeparateFilesFolder(),
                              [complete = std::move(complete), beginTime = runtime::Time::Real()](bool result) {
                                  FirstUnPackComplete(result, beginTime);
                                  if (complete) {
                                      complete(result);
                                  }
                              });
}

// The lower version wins: with update 9 installed and built-in version 7, 7 is stored. A version
// of -1, which marks the files as unusable, stays -1.
void LuaDiffHelper::FirstUnPackComplete(bool result, double beginTime) {
    if (!result) {
        CLog::InfoU("FirstUnPackLua is failed！origin_lua");
        return;
    }
    // The built-in scripts may have replaced those of an update, which then has to be installed again.
    BuildConfig::CacheNewLuaCodeViersion(std::min(BuildConfig::luaVersion(), BuildConfig::packageLuaVersion));
    // Set after the version has been lowered. A kill between the two leaves the unpack to be
    // repeated, not a version that is too high.
    BuildConfig::SetLuaCodeUnPackStatus("1");
    LogUnpacked(BuildConfig::GetOriginLuaZipPath(), beginTime);
}

void LuaDiffHelper::ClearLuaCache() {
    if (Global::isLoadLuaByDiscreteFile) {
        // The version goes first, so that a kill in between does not leave it claiming files that are gone.
        BuildConfig::CacheNewLuaCodeViersion(-1);
        FileUtils::CreateEmptyPath(SeparateFilesFolder());
    }
    // The dialog appears in both modes, and the restart routine starts once it is confirmed.
    FirstAlert::Show("Restoration complete. Please run the game again. (Upon confirmation, the game will be closed.)",
                     [] { runtime::StartRoutine(&FirstMeet::Instance(), ReAcvity()); });
}

// The wait is yielded to the scheduler and does not block the thread, so the routine has to be run
// with StartRoutine.
runtime::Steps LuaDiffHelper::ReAcvity() {
    co_yield runtime::Seconds(1);
    PhoneInterface::RestartApplication();
}

void LuaDiffHelper::Reset() {
    FirstUnpacker().Destory();
}

std::string LuaDiffHelper::AbiTag() {
    return BuildConfig::Is64() ? "64" : "32";
}

// For a 64-bit build and target version 8, this is "version_list_64_8.txt".
std::string LuaDiffHelper::VersionListName() {
    return "version_list_" + AbiTag() + "_" + std::to_string(StartConfig::luaVersion) + ".txt";
}

// The extension includes its dot: start 5, target 8 and ".zip" give "LuaDiff64_5to8.zip".
std::string LuaDiffHelper::DiffName(int startVersion, std::string_view extension) {
    return "LuaDiff" + AbiTag() + "_" + std::to_string(startVersion) + "to" + std::to_string(StartConfig::luaVersion) +
           std::string(extension);
}

std::string LuaDiffHelper::BuiltInPackagePath(const std::string& folder) {
    // Only the base name, such as "/origin_lua64", is passed to GetEncodeUrl; the folder and
    // ".zip" are added unchanged.
    return folder + LightQz::EncryptResInfo::GetEncodeUrl("/origin_lua" + AbiTag()) + ".zip";
}

std::string LuaDiffHelper::SeparateFilesFolder() {
    // Scripts for the two pointer sizes get separate folders, so they cannot overwrite each other.
    return BuildConfig::GetWritePath() + "/" + AbiTag() + "/";
}

}  // namespace ZUroz
