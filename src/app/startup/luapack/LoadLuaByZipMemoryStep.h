#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "app/startup/InitProcessStep.h"
#include "app/startup/luapack/LuaPackagePatch.h"
#include "host/util/NativeWebRequestDecorator.h"

namespace ZUroz {

/// The start-up step that brings the Lua package to the target version and hands it to the Lua loader. It passes at
/// once and works in the background, on three files:
///  - the built-in package is unscrambled, once, into the working package;
///  - the working package is patched with a diff from the resource origin or replaced by a whole package, and is
///    checked against the MD5 in the version list at every start;
///  - the flat file that the loader reads is rebuilt from the working package at every start.
/// With `BuildConfig::hotload` off, the built-in package is used at every start and the origin is never contacted.
class LoadLuaByZipMemoryStep : public InitProcessStep {
public:
    explicit LoadLuaByZipMemoryStep(bool isReload = false);

    void Start() override;

private:
    // The built-in package.
    void CopyOriginLuaZip();
    void DownloadOriginLuaZipCallback(runtime::WebRequest& request);
    void DecryptOriginLuaZip(std::optional<std::vector<uint8_t>> bytes);
    void UnpackInEditor();

    // The version list.
    void CheckIntegrity();
    void DownloadVersionListFile();
    void DownloadVersionListFileCallback(runtime::WebRequest& request);
    /// Returns false if the list does not describe the whole package.
    bool ParseVersionListFile(const std::string& text);
    bool IsSameMd5(const std::string& md5) const;
    void TryLoadLuaByZipMemory();

    // The update.
    void DownloadAllLuaFile();
    void DownloadAllLuaFileCallback(runtime::WebRequest& request);
    void DownloadDiffLuaFile();
    void DownloadDiffLuaFileCallback(runtime::WebRequest& request);
    void InstallWholePackage(std::span<const uint8_t> bytes, const std::string& md5);
    void ParseDiffLuaFile(std::span<const uint8_t> bytes);

    void ExecuteLoadLuaByZipMemory(int version);
    void Download(const std::string& fileName, const char* tip, int32_t timeout, OnFirstLoaderHandler handler,
                  ListedFile listed = {});

    const std::string versionListLocalPath;
    const std::string originLuaZipPath;
    std::string assetLuaZipPath;
    std::string remotePath;  // The address of the current download.
    /// Whether the version list is only needed to verify the working package. Otherwise an update follows.
    bool isCompareMd5 = false;
    std::vector<uint8_t> versionList;  // The downloaded file, which is stored once its package is in use.
    LuaPackagePatch::VersionList versionInfoDict;
    std::vector<std::string> allLuaList;
    int32_t startVersion = 0;  // The version that the diff starts from; 0 for the whole package.
};

}  // namespace ZUroz
