#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/OrderedMap.h"

namespace LightQz {

/// What the start-up and the updates do with files of the writable folder: unpack the scripts, keep the versions of the
/// installed resources, and sweep out old downloads.
///
/// The versions lie in "res_version.Qz": those of the base resources (pack A) and of the extra pack (B), whether the
/// latter is downloaded, and those of resources that were updated one by one, if there ever were any.
class FileHelper {
public:
    // Unpacking of the Lua script pack. False after a failure, which is logged: files that were written stay, and the
    // one at fault is as it was before. A path that leads out of the folder is such a failure.
    static bool UnpackLuaFile(std::string_view luaZipPath, std::string_view outputDir);
    static bool UnpackLuaStream(std::vector<uint8_t> bytes, std::string_view outputDir);
    /// Makes the folder that the path's file lies in.
    static void CheckCreateDir(std::string_view filePath);

    /// The versions of A and B, and 1 if B is downloaded; -1, -1 and 0 without a usable file.
    static std::array<int32_t, 3> ReadVersionConf();
    /// Replaces the three in an existing file. 1 when written, 0 without a file, -1 after a failure.
    static int32_t WriteVersionConf(int32_t va, int32_t vb, bool bDownloadedB);

    // The same for the versions in GlobalConfig, at any path.
    /// Answers the version of A; without a usable file it is 1, and that of B too.
    static int32_t LoadVersion(std::string_view loadPath);
    static void SaveVersion(std::string_view savePath,
                            const std::optional<runtime::OrderedMap<int32_t, int32_t>>& mapResID2Version);

    /// Deletes the files right in the folder whose names begin and end so. Does nothing if any of the three is empty.
    static void ClearFilesByPreSuffix(std::string_view dirPath, std::string_view prefix, std::string_view suffix);
};

}  // namespace LightQz
