#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/OrderedMap.h"

namespace LightQz {

/// The versions of the installed resources. The file "res_version.Qz" stores them, and `GlobalConfig` has those in use.
struct InstalledVersions {
    int32_t base = 1;       // pack A
    int32_t extraPack = 1;  // pack B
    bool isExtraPackDownloaded = false;
    /// The versions of individually updated resources by id. The file tells none from an empty list.
    std::optional<runtime::OrderedMap<int32_t, int32_t>> single{};

    static InstalledVersions InUse();
    /// Stores them in `GlobalConfig`.
    void Use() const;
};

/// File operations of start-up and the updater in the writable folder: unpacking the Lua scripts, storing the versions
/// of the installed resources, and deleting old downloads.
class FileHelper {
public:
    // Unpack the Lua script pack. A failure is logged and returns false; files already written remain, and the failing
    // file is unchanged. An entry whose path leaves the output folder is a failure.
    static bool UnpackLuaFile(std::string_view luaZipPath, std::string_view outputDir);
    static bool UnpackLuaStream(std::vector<uint8_t> bytes, std::string_view outputDir);
    /// Creates the parent folder of the path.
    static void CheckCreateDir(std::string_view filePath);

    /// Returns the versions of A and B, and 1 if B is downloaded. Returns -1, -1, 0 if there is no usable file.
    static std::array<int32_t, 3> ReadVersionConf();
    /// Replaces these three values in an existing file. Returns 1 on success, 0 if there is no file, -1 on failure.
    static int32_t WriteVersionConf(int32_t va, int32_t vb, bool bDownloadedB);

    /// Puts the versions of a file in use and returns that of A. Without a usable file, both versions become 1. Throws
    /// IoError if the file cannot be read.
    static int32_t LoadVersion(std::string_view loadPath);
    /// On failure, logs an error, leaves the file unchanged and returns false.
    static bool SaveVersion(std::string_view savePath, const InstalledVersions& versions);

    /// Deletes the files directly in the folder whose names have this prefix and suffix. Does nothing if any argument
    /// is empty.
    static void ClearFilesByPreSuffix(std::string_view dirPath, std::string_view prefix, std::string_view suffix);
};

}  // namespace LightQz
