#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/OrderedMap.h"

namespace LightQz {

/// File operations of start-up and the updater in the writable folder: unpacking the Lua scripts, storing the versions
/// of the installed resources, and deleting old downloads.
///
/// The file "res_version.Qz" holds the versions of the base resources (pack A) and the extra pack (pack B), whether
/// pack B is downloaded, and optionally the versions of individually updated resources.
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

    // Load and save the versions in `GlobalConfig`, using the given path.
    /// Returns the version of A. Without a usable file, both versions become 1.
    static int32_t LoadVersion(std::string_view loadPath);
    /// On failure, logs an error, leaves the file unchanged and returns false.
    static bool SaveVersion(std::string_view savePath,
                            const std::optional<runtime::OrderedMap<int32_t, int32_t>>& mapResID2Version);

    /// Deletes the files directly in the folder whose names have this prefix and suffix. Does nothing if any argument
    /// is empty.
    static void ClearFilesByPreSuffix(std::string_view dirPath, std::string_view prefix, std::string_view suffix);
};

}  // namespace LightQz
