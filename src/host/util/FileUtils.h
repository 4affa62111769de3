#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace ZUroz {

/// File and folder operations for Lua and the start-up steps. A `path` and a `fileName` are joined without a separator.
/// Failures throw IoError, except in the two operations that return a bool.
class FileUtils {
public:
    /// Returns the full paths of the files in and below the folder whose names match the pattern ("*" for any run of
    /// characters, "?" for one). The files of subfolders come before the folder's own.
    static std::vector<std::string> FindFile(std::string_view folder, std::string_view filter);

    // Both create missing folders. They log a failure and return false.
    static bool AppendFile(std::string_view path, std::string_view fileName, std::span<const uint8_t> bytes);
    /// Replaces the file atomically. Throws ArgumentError for a target without any "/".
    static bool CreateFile(std::string_view path, std::string_view fileName, std::span<const uint8_t> bytes);

    /// Returns nothing for a missing file. A file of 2 GiB or more is an error.
    static std::optional<std::vector<uint8_t>> ReadFile(std::string_view filePath);

    /// Joins the two with one "/" and turns every backslash into "/".
    static std::string CombinePath(std::string_view path1, std::string_view path2);

    /// Empties the folder, or creates it.
    static void CreateEmptyPath(std::string_view path);
    /// Deletes everything in the folder, which must exist and stays.
    static void DeletePath(std::string_view path);
    /// Deletes only the files directly in the folder, which must exist.
    static void DeletePathFiles(std::string_view path);
    /// Deletes the folder with everything in it, if it exists.
    static void DeletePathAndCurr(std::string_view path);
    static void DeleteFile(std::string_view file);

    /// Copies a file, or the content of a folder, into the folder `dstPath`.
    static void CopyFileOrDirectory(std::string_view srcPath, std::string_view dstPath);

    /// Adds the current time as the query parameter "time", so that no cache answers the request. An address that
    /// already has the parameter is returned unchanged.
    static std::string GetTimeUrl(std::string_view url);
};

}  // namespace ZUroz
