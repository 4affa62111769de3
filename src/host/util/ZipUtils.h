#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>

namespace ZUroz {

/// Writes and extracts zip archives and decompresses gzip data, for the data-centre step, the message schema and zipped
/// HTTP answers. Entry names are UTF-8. An unreadable archive or file throws IoError. Any thread.
class ZipUtils {
public:
    using EntryCallback = std::function<void(const std::string& entryName)>;
    using ProgressCallback = std::function<void(float progress)>;

    static constexpr std::string_view DirectorySeparatorChar = "/";

    /// Replaces `zipedFile` by an archive of one file. Level 0 stores the file, level 9 compresses most.
    static void ZipFile(std::string_view fileToZip, std::string_view zipedFile, int32_t compressionLevel = 5);
    /// Replaces `zipedFile` by an archive of the files in and below the folder, except those with one of the
    /// extensions (".meta"). Folders get no entries of their own.
    static void ZipFileDirectory(std::string_view strDirectory, std::string_view zipedFile,
                                 const EntryCallback& callback = {},
                                 std::span<const std::string> excludeExtension = {});

    /// Extracts into the folder; the empty string means the current folder. An entry whose name leads out of the folder
    /// is logged and skipped.
    static void UnZip(std::string_view zipedFile, std::string_view strDirectory, bool overWrite);
    /// The same for an archive in memory. The progress runs from 0 to 1, and its last value is always 1.
    static void UnZip(std::span<const uint8_t> archive, std::string_view strDirectory, bool overWrite,
                      const ProgressCallback& progress);

    /// Empty input gives the empty string. Throws ParseError for data that is not gzip, is corrupt or is cut short,
    /// or that inflates to more than `maxSize` bytes.
    static std::string UnCompressByGZip(std::span<const uint8_t> bytes, std::size_t maxSize = std::size_t{256} << 20);
};

}  // namespace ZUroz
