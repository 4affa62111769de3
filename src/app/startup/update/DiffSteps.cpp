#include "app/startup/update/DiffSteps.h"

#include "app/startup/FirstMeet.h"
#include "app/startup/luapack/LuaDiffHelper.h"
#include "app/startup/luapack/LuaLZ4Helper.h"
#include "app/startup/screen/UpdateAlerts.h"
#include "host/config/BuildConfig.h"
#include "host/platform/NativeLoader.h"
#include "host/util/CLog.h"
#include "host/util/FileUtils.h"
#include "host/util/StartConfig.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/net/WebRequest.h"
#include "runtime/platform/Files.h"
#include "script/loader/LuaFileUtils.h"

namespace ZUroz {

using runtime::Files;
using runtime::Log;
using runtime::ToText;

namespace {

constexpr int32_t kDiffListError = 4001, kDiffPackageError = 4002, kDiffStorageError = 4003;

void LogFailedDiffDownload(const runtime::WebRequest& request, const std::string& error) {
    Log::Error("下载" + request.Url() + "失败！！" + error);
}

}  // namespace

// The download ---------------------------------------------------------------------------------------------------

void DiffDownloadStep::DownloadVersionList() {
    FirstMeet::Instance().ShowLoading("Checking the version of the " + std::string(m_texts.subject) + ".", false, 2);
    FirstMeet::Instance().StartLoader(BuildConfig::CdnUrl + "/" + ListName(),
                                      Callback<&DiffDownloadStep::OnVersionListDownloadComplete>(), 3, false);
}

void DiffDownloadStep::OnVersionListDownloadComplete(runtime::WebRequest& request) {
    if (request.Failed()) {
        LogFailedDiffDownload(request, request.Error());
        UpdateAlerts::ShowNetworkError(kDiffListError, Callback<&DiffDownloadStep::DownloadVersionList>());
        return;
    }
    CLog::InfoU(m_texts.listLoaded + ToText(TargetVersion()));
    ParseConfig(request.Text());
    FirstMeet::Instance().ClearLoader();
    DownloadPackage();
}

void DiffDownloadStep::ParseConfig(const std::string& text) {
    Log::Information(m_texts.listHead + text);
    const std::vector<std::string> lines = runtime::text::Split(text, "\n");
    for (std::size_t i = 0; i < lines.size(); ++i) {
        if (!lines[i].empty() && !LuaPackagePatch::AddVersionLine(lines[i], _versionConfigDic)) {
            Log::Error("lua version list bad format, line = " + std::to_string(i) + " text=" + lines[i]);
        }
    }
}

void DiffDownloadStep::DownloadPackage() {
    const int32_t installed = InstalledVersion();
    _startVersion = _versionConfigDic.contains(installed) ? installed : 0;
    FirstMeet::Instance().ShowLoading("Updating the " + std::string(m_texts.subject) + ".", false, 2);
    FirstMeet::Instance().StartLoader(BuildConfig::CdnUrl + "/" + PackageName(),
                                      Callback<&DiffDownloadStep::OnPackageDownloadComplete>(), 0, false,
                                      ListedPackage());
}

void DiffDownloadStep::OnPackageDownloadComplete(runtime::WebRequest& request) {
    if (request.Failed() || !ListedPackage().Matches(FirstMeet::Instance().webRequest->Digest())) {
        LogFailedDiffDownload(request, request.Failed() ? request.Error() : "The MD5 is not in the version list.");
        UpdateAlerts::ShowNetworkError(kDiffPackageError, Callback<&DiffDownloadStep::DownloadPackage>());
        return;
    }
    CLog::InfoU(m_texts.packageLoaded + ToText(TargetVersion()));
    if (!FileUtils::CreateFile(PackagePath(), "", request.Bytes())) {
        Log::Error(m_texts.notSaved + PackageName() + " persistentDataPath = " + BuildConfig::GetWritePath());
        UpdateAlerts::ShowStorageError(kDiffStorageError);
        FirstMeet::Instance().ClearLoader();
        return;
    }
    CLog::InfoU(m_texts.saved + PackageName() + " Path = " + BuildConfig::GetWritePath());
    FirstMeet::Instance().ClearLoader();  // The steps that follow may use the loader.
    Install();
}

ListedFile DiffDownloadStep::ListedPackage() const {
    const auto found = _versionConfigDic.find(_startVersion);
    return found != _versionConfigDic.end() ? found->second : ListedFile();
}

std::string DiffDownloadStep::PackagePath() const {
    return BuildConfig::GetWritePath() + "/" + PackageName();
}

// The native library ---------------------------------------------------------------------------------------------

NlibDiffHotLoaderStep::NlibDiffHotLoaderStep()
    : DiffDownloadStep(eInitStep::NlibDiffHotLoaderStep, {eInitStep::StartConfigStep},
                       {.listLoaded = "OnNlibVersionListDownloadComplete",
                        .listHead = "version_list_nlib \n",
                        .packageLoaded = "OnDownloadNlibComplete",
                        .saved = "save succ _nlibDiffFileName = ",
                        .notSaved = "save failed _nlibDiffFileName = ",
                        .subject = "game library"}) {}

void NlibDiffHotLoaderStep::Start() {
    // The next start would discard a version below the installed package's, and the application would restart for ever.
    const int32_t target = TargetVersion();
    if (BuildConfig::hotload && target > 0 && target != BuildConfig::nlibVersion() &&
        target >= BuildConfig::packageNlibVersion) {
        DownloadVersionList();
    } else {
        Finish();
    }
}

int32_t NlibDiffHotLoaderStep::TargetVersion() const {
    return StartConfig::nlibVersion;
}

int32_t NlibDiffHotLoaderStep::InstalledVersion() const {
    return Files::FolderExists(NativeLoader::PatchFolder()) ? BuildConfig::nlibVersion() : 0;
}

std::string NlibDiffHotLoaderStep::ListName() const {
    return "version_list_" + ToText(TargetVersion()) + "_" + std::string(NativeLoader::AbiName) + ".txt";
}

std::string NlibDiffHotLoaderStep::PackageName() const {
    return "nlibDiff_" + ToText(_startVersion) + "to" + ToText(TargetVersion()) + "_" +
           std::string(NativeLoader::AbiName) + ".zip";
}

void NlibDiffHotLoaderStep::Install() {
    if (!UnpackIntoPatchFolder()) {
        FirstMeet::UnPackErrorAlert();
        return;
    }
    if (const std::string error = NativeLoader::UsePatchFolder(NativeLoader::PatchFolder()); !error.empty()) {
        CLog::InfoU(error);
        FirstAlert::Show("patch failed. Game must be restarted!" + error, Callback<&NlibDiffHotLoaderStep::ReAcvity>());
        return;
    }
    // The version is stored last, so that a kill cannot leave files behind that no later start deletes.
    DeleteDirectory(BuildConfig::GetWritePath() + "/nlib");
    Files::Delete(PackagePath());
    BuildConfig::CacheNewNlibViersion(TargetVersion());
    ReAcvity();
    Finish();
}

bool NlibDiffHotLoaderStep::UnpackIntoPatchFolder() const {
    // The patch folder changes only after the whole package has been unpacked, and only by renames, because the running
    // library may be mapped from it.
    const std::string staging = BuildConfig::GetWritePath() + "/nlib_unpack";
    bool unpacked = false;
    try {
        Files::DeleteFolder(staging);
        if (LuaLZ4Helper::UnpackToDiscreteFile(PackagePath(), staging + "/")) {
            for (const std::string& file : Files::List(staging, true)) {
                Files::MoveAndSync(file, NativeLoader::PatchFolder() + file.substr(staging.size() + 1));
            }
            unpacked = true;
        }
    } catch (const runtime::DiskFullError&) {
        DeleteDirectory(staging);
        throw;
    } catch (const runtime::IoError&) {
        Log::Caught();
    }
    DeleteDirectory(staging);
    return unpacked;
}

void NlibDiffHotLoaderStep::DeleteDirectory(const std::string& path) {
    try {
        Files::DeleteFolder(path);
    } catch (const runtime::IoError&) {
        Log::Caught();
    }
}

// Separate Lua files ---------------------------------------------------------------------------------------------

LuaDiffHotLoaderStep::LuaDiffHotLoaderStep(bool isReload)
    : DiffDownloadStep(eInitStep::LuaDiffHotLoaderStep,
                       {eInitStep::LuaFirstUnPackStep, eInitStep::StartConfigStep, eInitStep::VerConfigStep},
                       {.listLoaded = "OnVersionListDownloadComplete",
                        .listHead = "version_list_lua \n",
                        .packageLoaded = "OnDownloadLuaComplete",
                        .saved = "save lua succ _luaFileName = ",
                        .notSaved = "save lua failed _luaFileName = ",
                        .subject = "game scripts"}) {
    if (isReload) {
        prestage = {eInitStep::CsvAndResCheckStep};
        LightQz::LuaFileUtils::ClearCacheData();
    }
}

void LuaDiffHotLoaderStep::Start() {
    if (BuildConfig::hotload && InstalledVersion() < TargetVersion()) {
        DownloadVersionList();
        Pass();
    } else {
        Finish();
    }
}

int32_t LuaDiffHotLoaderStep::TargetVersion() const {
    return StartConfig::luaVersion;
}

int32_t LuaDiffHotLoaderStep::InstalledVersion() const {
    return BuildConfig::luaVersion();
}

std::string LuaDiffHotLoaderStep::ListName() const {
    return LuaDiffHelper::VersionListName();
}

std::string LuaDiffHotLoaderStep::PackageName() const {
    return LuaDiffHelper::DiffName(_startVersion, ".zip");
}

void LuaDiffHotLoaderStep::Install() {
    if (!LuaDiffHelper::UnPackDiff(PackageName(), TargetVersion())) {
        FirstMeet::UnPackErrorAlert();
        return;
    }
    if (_startVersion == 0) {
        BuildConfig::SetLuaCodeUnPackStatus("1");
    }
    Files::Delete(PackagePath());
    PassFinish();
}

}  // namespace ZUroz
