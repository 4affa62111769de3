/*
 * Brings the working Lua package to the target version through a chain of callbacks, then has it
 * unpacked for the loader. Outside the editor, the built-in package is first copied and decrypted
 * if there is no copy yet or hotload is off. With hotload on, a package with the right version and
 * MD5 is unpacked as it is; otherwise the version list, the file list and a zip are downloaded, in
 * that order. The stages share versionInfoDict, allLuaList, startVersion and remotePath, so they
 * must run one at a time.
 */
#include "app/startup/luapack/LoadLuaByZipMemoryStep.h"

#include <ostream>

#include "app/startup/FirstMeet.h"
#include "app/startup/luapack/LuaDiffHelper.h"
#include "app/startup/luapack/LuaPackage.h"
#include "app/startup/luapack/QuickStreamHelper.h"
#include "app/startup/screen/UpdateAlerts.h"
#include "host/config/BuildConfig.h"
#include "host/util/CLog.h"
#include "host/util/CryptoUtils.h"
#include "host/util/FileUtils.h"
#include "host/util/HttpUtils.h"
#include "host/util/StartConfig.h"
#include "resources/download/MD5Checker.h"
#include "runtime/core/Log.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Files.h"
#include "script/loader/LuaFileUtils.h"

namespace ZUroz {
namespace {

using runtime::Files;

// The version list and the file list get the short limit. The zip gets kNoTimeout, since a whole
// package can take far longer than three seconds.
constexpr int32_t kListTimeoutSeconds = 3, kNoTimeout = 0;
constexpr float kTipSeconds = 2;
constexpr int32_t kWholePackage = 0;  // The start version of the whole package.

/// Returns nothing, with a log line, for a file that cannot be read. A missing file is not logged.
std::optional<std::vector<uint8_t>> TryReadLuaFile(const std::string& path) {
    try {
        return FileUtils::ReadFile(path);
    } catch (const runtime::IoError& error) {
        CLog::Error(error.what());
        return std::nullopt;
    }
}

bool SaveLuaPackage(const std::string& path, std::span<const uint8_t> bytes) {
    if (!FileUtils::CreateFile(path, "", bytes)) {
        CLog::Error("保存" + path + "文件失败");
        return false;
    }
    CLog::Info("保存" + path + "文件成功");
    return true;
}

/// Replaces the working package only if the merge succeeds. Throws DiskFullError.
void MergeLuaDiff(const std::string& packagePath, const std::string& diffPath, const std::vector<std::string>& files) {
    const std::string patchPath = BuildConfig::GetWritePath() + "/patch_lua.zip";
    try {
        LuaPackageReader package(packagePath), diff(diffPath);
        // The output stream is a temporary that ends with this statement, so this function no
        // longer holds it when the patch file is moved.
        LuaPackagePatch::Merge(package, diff, files, *QuickStreamHelper::CreateFile(patchPath));
        Files::MoveAndSync(patchPath, packagePath);
    } catch (const runtime::DiskFullError&) {
        // Both temporary files go before the error travels on, which gives their space back. This
        // handler stands before the one for IoError, so a full disk is rethrown and not taken for
        // a diff that does not fit.
        Files::Delete(patchPath);
        Files::Delete(diffPath);
        throw;
    } catch (const runtime::IoError& error) {
        CLog::Error(std::string("The Lua diff cannot be merged: ") + error.what());
        Files::Delete(patchPath);
    }
    // Reached after a successful merge and after a logged IoError alike. The caller gets no result
    // and has to check the MD5 of the package to tell them apart.
    Files::Delete(diffPath);
}

std::string LuaDownloadFailure(const std::string& url, const std::string& error) {
    return "下载" + url + "失败，错误信息为：" + error;
}

}  // namespace

LoadLuaByZipMemoryStep::LoadLuaByZipMemoryStep(bool isReload)
    : InitProcessStep(eInitStep::LoadLuaByZipMemoryStep,
                      {isReload ? eInitStep::CsvAndResCheckStep : eInitStep::StartConfigStep}),
      versionListLocalPath(BuildConfig::GetWritePath() + "/version_list_lua.txt"),
      originLuaZipPath(BuildConfig::GetOriginLuaZipPath()) {
    // A reload also hands the base class a different step, CsvAndResCheckStep in place of
    // StartConfigStep.
    if (isReload) {
        LightQz::LuaFileUtils::ClearCacheData();
    }
}

void LoadLuaByZipMemoryStep::Start() {
    if (BuildConfig::IsEditor()) {
        UnpackInEditor();
        return;
    }
    // Passing comes before any work, so the paths below end with PassFinish. The editor path
    // returns above without passing and therefore ends with Finish.
    Pass();
    // With hotload off, the copy is made again even if one exists, so an updated package from an
    // earlier run is not used.
    if (BuildConfig::hotload && BuildConfig::HasLuaZipCopy()) {
        CheckIntegrity();
    } else {
        CopyOriginLuaZip();
    }
}

// The built-in package.

void LoadLuaByZipMemoryStep::CopyOriginLuaZip() {
    FirstMeet::Instance().ShowLoading("Unpacking the game scripts.", false, kTipSeconds);
    assetLuaZipPath = LuaDiffHelper::BuiltInPackagePath(BuildConfig::GetStreamingAssetsPath());
    // The old package is removed before the new one is read. If the copy then fails, no file is
    // left that could be mistaken for the built-in version.
    Files::Delete(originLuaZipPath);
    if (auto bytes = TryReadLuaFile(assetLuaZipPath)) {
        CLog::Info("文件读取" + assetLuaZipPath + "成功");
        DecryptOriginLuaZip(std::move(bytes));
    } else {
        // A package that cannot be read as a plain file is requested by the same path instead, and
        // the callback takes the bytes from the request.
        HttpUtils::Inst().DownloadFile(assetLuaZipPath, "",
                                       Callback<&LoadLuaByZipMemoryStep::DownloadOriginLuaZipCallback>(), false, false);
    }
}

void LoadLuaByZipMemoryStep::DownloadOriginLuaZipCallback(runtime::WebRequest& request) {
    if (request.Failed()) {
        CLog::Error("本地" + LuaDownloadFailure(assetLuaZipPath, request.Error()));
        // A failure goes on with no bytes instead of stopping, so the chain still reaches the
        // update or the unpack.
        DecryptOriginLuaZip(std::nullopt);
    } else {
        CLog::Info("本地下载" + assetLuaZipPath + "成功");
        DecryptOriginLuaZip(request.Bytes());
    }
}

// Continues both ways of reading the built-in package; an empty optional means that neither gave
// any bytes. The version is stored before decryption, which does no harm if that fails: the old
// file is already deleted, and the checks under hotload look for the file as well as the version.
void LoadLuaByZipMemoryStep::DecryptOriginLuaZip(std::optional<std::vector<uint8_t>> bytes) {
    if (bytes) {
        BuildConfig::CacheNewLuaCodeViersion(BuildConfig::packageLuaVersion);
        if (const auto package = CryptoUtils::DecryptByPrivateKey(std::move(*bytes))) {
            Files::Write(originLuaZipPath, *package);
        }
    }
    // Set after the write, so a start that is cut off earlier has not marked the copy as done. It
    // is also set without a package; with hotload on, recovery is then left to the download.
    BuildConfig::SetLuaZipCopyStatus("1");
    // If there is no working package now, the update downloads a whole one, or else the unpack reports the failure.
    if (BuildConfig::hotload) {
        CheckIntegrity();
    } else {
        ExecuteLoadLuaByZipMemory(BuildConfig::packageLuaVersion);
    }
}

void LoadLuaByZipMemoryStep::UnpackInEditor() {
    // The editor takes the package from the writable folder, not from the streaming assets, and
    // neither compares an MD5 nor downloads anything.
    assetLuaZipPath = LuaDiffHelper::BuiltInPackagePath(BuildConfig::GetWritePath());
    auto bytes = TryReadLuaFile(assetLuaZipPath);
    if (!bytes) {
        CLog::Error("文件读取" + assetLuaZipPath + "失败");
        return;
    }
    CLog::Info("文件读取" + assetLuaZipPath + "成功");
    const auto package = CryptoUtils::DecryptByPrivateKey(std::move(*bytes));
    if (package && FileUtils::CreateFile(originLuaZipPath, "", *package) &&
        LuaDiffHelper::UnPackDiff(BuildConfig::GetOriginLuaZipName(), StartConfig::luaVersion)) {
        Finish();
    } else {
        FirstMeet::UnPackErrorAlert();
    }
}

// The version list.

void LoadLuaByZipMemoryStep::CheckIntegrity() {
    // With version 8 as the target and 7 installed, this is false: the stored list is not read,
    // and a new one is downloaded. A missing package has the same effect even if the versions are
    // equal.
    isCompareMd5 = Files::Exists(originLuaZipPath) && BuildConfig::luaVersion() == StartConfig::luaVersion;
    const auto localList = isCompareMd5 ? TryReadLuaFile(versionListLocalPath) : std::nullopt;
    // Parsing also fills versionInfoDict, which the MD5 check in TryLoadLuaByZipMemory reads.
    if (localList && ParseVersionListFile({localList->begin(), localList->end()})) {
        TryLoadLuaByZipMemory();
    } else {
        DownloadVersionListFile();
    }
}

void LoadLuaByZipMemoryStep::DownloadVersionListFile() {
    Download(LuaDiffHelper::VersionListName(), "Checking the version of the game scripts.", kListTimeoutSeconds,
             Callback<&LoadLuaByZipMemoryStep::DownloadVersionListFileCallback>());
}

void LoadLuaByZipMemoryStep::DownloadVersionListFileCallback(runtime::WebRequest& request) {
    // An answer that is no version list, such as the login page of a public network, must not cost the player the
    // working package, so it counts as a failed download.
    if (request.Failed() || !ParseVersionListFile({request.Bytes().begin(), request.Bytes().end()})) {
        CLog::Error(LuaDownloadFailure(remotePath, request.Failed() ? request.Error() : "no start version 0"));
        UpdateAlerts::ShowNetworkError(5001, Callback<&LoadLuaByZipMemoryStep::DownloadVersionListFile>());
        return;
    }
    CLog::Info("下载" + remotePath + "成功");
    // The stored list must be that of the stored version. Otherwise, if the update is cut off and the origin returns to
    // the old version, the new package would pass for it at every start.
    Files::Delete(versionListLocalPath);
    // Copied before ClearLoader, because the request does not outlive it.
    versionList = request.Bytes();
    FirstMeet::Instance().ClearLoader();
    // True if the installed version is already the target and just the list was missing or
    // unusable. The package is then verified without downloading the file list or a zip.
    if (isCompareMd5) {
        TryLoadLuaByZipMemory();
    } else {
        DownloadAllLuaFile();
    }
}

// The dictionary is replaced even if the result is false. A result of true guarantees an entry for
// version 0, on which the later calls of at(kWholePackage) rely.
bool LoadLuaByZipMemoryStep::ParseVersionListFile(const std::string& text) {
    versionInfoDict = LuaPackagePatch::ParseVersionList(text);
    return versionInfoDict.contains(kWholePackage);
}

// Needs a version list that ParseVersionListFile has accepted, or at() throws. The lower-case
// conversion is for the log line alone; Matches receives the digest unchanged.
bool LoadLuaByZipMemoryStep::IsSameMd5(const std::string& md5) const {
    const ListedFile& listed = versionInfoDict.at(kWholePackage);
    CLog::Info("完整包校验 本地MD5:" + runtime::text::ToLower(md5) + " 远程MD5:" + listed.md5);
    return listed.Matches(md5);
}

// A mismatch cannot repeat forever. The package is deleted and isCompareMd5 cleared, so the next
// version list leads to the update, which finds no file and selects the whole package. That one is
// checked in InstallWholePackage, which does not return here.
void LoadLuaByZipMemoryStep::TryLoadLuaByZipMemory() {
    if (IsSameMd5(LightQz::MD5Checker::CountMD5ByFile(originLuaZipPath))) {
        CLog::Info("MD5相同，开始将压缩包加载到内存");
        ExecuteLoadLuaByZipMemory(StartConfig::luaVersion);
        return;
    }
    CLog::Info("MD5不同，重头开始");
    Files::Delete(originLuaZipPath);
    isCompareMd5 = false;
    DownloadVersionListFile();
}

// The update.

void LoadLuaByZipMemoryStep::DownloadAllLuaFile() {
    // The file list is named by start version 0 whatever is installed, for example
    // "LuaDiff64_0to8.txt" for target 8. It is fetched before the zip because MergeLuaDiff needs
    // it.
    Download(LuaDiffHelper::DiffName(kWholePackage, ".txt"), "Looking for new game scripts.", kListTimeoutSeconds,
             Callback<&LoadLuaByZipMemoryStep::DownloadAllLuaFileCallback>());
}

void LoadLuaByZipMemoryStep::DownloadAllLuaFileCallback(runtime::WebRequest& request) {
    if (request.Failed()) {
        CLog::Error(LuaDownloadFailure(remotePath, request.Error()));
        UpdateAlerts::ShowNetworkError(5002, Callback<&LoadLuaByZipMemoryStep::DownloadAllLuaFile>());
        return;
    }
    CLog::Info("下载" + remotePath + "成功");
    allLuaList = LuaPackagePatch::ParseAllLuaFile(request.Text());
    FirstMeet::Instance().ClearLoader();
    DownloadDiffLuaFile();
}

void LoadLuaByZipMemoryStep::DownloadDiffLuaFile() {
    // If version 5 is installed, listed and present on disk, target 8 gives "LuaDiff64_5to8.zip";
    // otherwise start version 0 gives "LuaDiff64_0to8.zip". The lookup with at() below cannot
    // fail, since either the installed version was found in the list or entry 0 is used. A retry
    // makes the choice again.
    const int32_t installed = BuildConfig::luaVersion();
    startVersion = versionInfoDict.contains(installed) && Files::Exists(originLuaZipPath) ? installed : kWholePackage;
    Download(LuaDiffHelper::DiffName(startVersion, ".zip"), "Downloading new game scripts.", kNoTimeout,
             Callback<&LoadLuaByZipMemoryStep::DownloadDiffLuaFileCallback>(), versionInfoDict.at(startVersion));
}

void LoadLuaByZipMemoryStep::DownloadDiffLuaFileCallback(runtime::WebRequest& request) {
    if (request.Failed()) {
        runtime::Log::Error(LuaDownloadFailure(remotePath, request.Error()));
        UpdateAlerts::ShowNetworkError(5002, Callback<&LoadLuaByZipMemoryStep::DownloadDiffLuaFile>());
        return;
    }
    CLog::Info("下载" + remotePath + "成功");
    const std::vector<uint8_t> bytes = request.Bytes();  // Clearing the loader releases the request.
    // The digest is read from the loader's request, so this also has to precede ClearLoader. It
    // serves the whole package only; a diff is judged by the MD5 of the merged result.
    const std::string md5 = FirstMeet::Instance().webRequest->Digest();
    FirstMeet::Instance().ClearLoader();
    if (startVersion == kWholePackage) {
        InstallWholePackage(bytes, md5);
    } else {
        ParseDiffLuaFile(bytes);
    }
}

// The MD5 is that of the downloaded bytes, so the stored file is not hashed again before it is
// unpacked.
void LoadLuaByZipMemoryStep::InstallWholePackage(std::span<const uint8_t> bytes, const std::string& md5) {
    // It is verified before it is stored, so that a bad download leaves the installed version in place.
    if (IsSameMd5(md5) && SaveLuaPackage(originLuaZipPath, bytes)) {
        ExecuteLoadLuaByZipMemory(StartConfig::luaVersion);
    } else {
        UpdateAlerts::ShowStorageError(5004);
    }
}

void LoadLuaByZipMemoryStep::ParseDiffLuaFile(std::span<const uint8_t> bytes) {
    const std::string diffPath = BuildConfig::GetWritePath() + "/diff_lua.zip";
    if (!SaveLuaPackage(diffPath, bytes)) {
        // A failed write may leave part of the diff behind, which is removed before the alert.
        if (Files::Exists(diffPath)) {
            Files::Delete(diffPath);
        }
        UpdateAlerts::ShowStorageError(5005);
        return;
    }
    // A DiskFullError leaves this method here, before the MD5 check, so it does not set off a
    // download of the whole package.
    MergeLuaDiff(originLuaZipPath, diffPath, allLuaList);
    TryLoadLuaByZipMemory();  // After a failed merge the MD5 differs, and the whole package is downloaded.
}

void LoadLuaByZipMemoryStep::ExecuteLoadLuaByZipMemory(int version) {
    if (LuaDiffHelper::UnPackDiff(BuildConfig::GetOriginLuaZipName(), version)) {
        // The list is empty if the stored one was used or hotload is off, and then there is
        // nothing to write. UnPackDiff has stored the version by now, so a kill in between leaves
        // a version without a list, and the next start downloads the list again.
        if (!versionList.empty()) {
            FileUtils::CreateFile(versionListLocalPath, "", versionList);
        }
        PassFinish();
    } else {
        const std::string builtIn = LuaDiffHelper::BuiltInPackagePath(BuildConfig::GetStreamingAssetsPath());
        runtime::Log::Error("The Lua package cannot be unpacked. " +
                            (Files::Exists(builtIn)
                                 ? "Most likely, " + builtIn + " is not a Lua package; an ordinary zip archive is not."
                                 : builtIn + " is missing."));
        FirstMeet::UnPackErrorAlert();
    }
}

void LoadLuaByZipMemoryStep::Download(const std::string& fileName, const char* tip, int32_t timeout,
                                      OnFirstLoaderHandler handler, ListedFile listed) {
    // Kept in a member because the callbacks name the address in their log lines after this method
    // has returned.
    remotePath = BuildConfig::CdnUrl + "/" + fileName;
    FirstMeet::Instance().ShowLoading(tip, false, kTipSeconds);
    FirstMeet::Instance().StartLoader(remotePath, std::move(handler), timeout, false, std::move(listed));
}

}  // namespace ZUroz
