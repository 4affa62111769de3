#pragma once

#include <cstdint>
#include <filesystem>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace runtime {

/// Files by UTF-8 path; "\" separates too. What fails throws IoError with the path, unless said otherwise.
class Files {
public:
    // The two folders of the client, without a final "/". Set before other threads read them; an empty name keeps
    // the folder that is set.
    static const std::string& PersistentFolder();  // writable, kept between starts
    static const std::string& StreamingFolder();   // shipped with the client, read only
    static void SetFolders(std::string_view persistent, std::string_view streaming);

    static bool Exists(std::string_view path);  // a file
    static bool FolderExists(std::string_view path);
    static std::vector<uint8_t> Read(std::string_view path);
    /// Without the byte-order mark that some editors write.
    static std::string ReadText(std::string_view path);
    static int64_t Size(std::string_view path);

    /// The file holds either its old or the new content, whenever the process is killed: written aside, flushed,
    /// renamed. Makes missing folders.
    static void Write(std::string_view path, std::span<const uint8_t> bytes);
    /// The same without waiting for the disk: a power failure may lose the new content. For what comes in great numbers
    /// and can be made again.
    static void WriteQuickly(std::string_view path, std::span<const uint8_t> bytes);
    static void WriteText(std::string_view path, std::string_view text);
    static void Append(std::string_view path, std::string_view text);

    static bool Delete(std::string_view path);  // false when there was none
    static void DeleteFolder(std::string_view path);
    static void Move(std::string_view from, std::string_view to);
    static void Copy(std::string_view from, std::string_view to);
    static void MakeFolder(std::string_view path);
    /// Files (or folders) in the folder, by full path, sorted by bytes. A missing folder is empty.
    static std::vector<std::string> List(std::string_view folder, bool below = false);
    static std::vector<std::string> ListFolders(std::string_view folder);

    /// `name` below `root`, or IoError when it is absolute, holds "..", or follows a link out of it. For every path
    /// that comes from outside.
    static std::string Inside(std::string_view root, std::string_view name);

    static std::filesystem::path Path(std::string_view path);
};

}  // namespace runtime
