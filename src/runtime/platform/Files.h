#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Errors.h"

namespace runtime {

/// A file could not be written because its file system has no room for it. Dialogs show the message to the player.
class DiskFullError : public IoError {
public:
    /// What every message ends with.
    static constexpr std::string_view kReason = "There is not enough free storage space.";

    explicit DiskFullError(const std::string& what) : IoError(what + ": " + std::string(kReason)) {}
};

/// File system access by UTF-8 path; "\" is also accepted as a separator. Unless stated otherwise, a failure throws
/// IoError with the path, and a full disk throws DiskFullError.
class Files {
public:
    // The client's two folders, without a trailing "/". Set them before other threads read them. An empty argument
    // leaves that folder unchanged.
    static const std::string& PersistentFolder();  // writable, kept between starts
    static const std::string& StreamingFolder();   // shipped with the client, read only
    static void SetFolders(std::string_view persistent, std::string_view streaming);

    static bool Exists(std::string_view path);  // true only for files
    /// Unlike `!Exists`, false if an error hides whether something is there. Ask this before a missing file counts as
    /// an empty one, because the next write would replace its content.
    static bool IsMissing(std::string_view path);
    static bool FolderExists(std::string_view path);
    static std::vector<uint8_t> Read(std::string_view path);
    /// Reads a text file and strips a leading byte-order mark.
    static std::string ReadText(std::string_view path);
    /// Passes the file to `onBlock` piece by piece, in memory that does not grow with the file.
    static void ReadBlocks(std::string_view path, const std::function<void(std::span<const uint8_t>)>& onBlock);
    static int64_t Size(std::string_view path);
    /// Nanoseconds since 1970. On a file system that records no creation time, the time of the last change.
    static int64_t CreationTime(std::string_view path);
    /// The bytes that this user may still write to the file system that holds the path.
    static int64_t FreeBytes(std::string_view path);

    /// Writes atomically: the data goes to a temporary file, which is flushed and renamed, so a kill at any moment
    /// leaves either the old or the new content. Creates missing folders.
    static void Write(std::string_view path, std::span<const uint8_t> bytes);
    /// Like `Write`, but does not wait for the disk, so a power failure may lose the new content. Use it for large
    /// numbers of files that can be recreated.
    static void WriteWithoutSync(std::string_view path, std::span<const uint8_t> bytes);
    static void WriteText(std::string_view path, std::string_view text);
    /// Like `WriteWithoutSync`, for content that arrives piece by piece. `fill` writes into the block and returns the
    /// number of bytes, or 0 at the end. If it throws, the old content stays.
    static void WriteBlocks(std::string_view path, const std::function<std::size_t(std::span<uint8_t>)>& fill);
    static void Append(std::string_view path, std::string_view text);
    /// Appends the text with a space at `commitIndex`, and writes the true byte there last. A reader that finds this
    /// byte knows that neither a kill nor a full disk cut the text short.
    static void AppendWithCommit(std::string_view path, std::string text, std::size_t commitIndex);

    /// Calls `work` when no other process or thread is inside such a call for the same lock file, which is created if
    /// it is missing, and which stays. One that this account may not write is replaced.
    static void WhileLocked(std::string_view path, const std::function<void()>& work);

    /// Waits until the file, or the names in the folder, are on the disk.
    static void Sync(std::string_view path);
    /// Like `Move`, but a power failure afterwards loses neither the content nor the new name.
    static void MoveAndSync(std::string_view from, std::string_view to);

    static bool Delete(std::string_view path);  // returns false if the file did not exist
    static void DeleteFolder(std::string_view path);
    static void Move(std::string_view from, std::string_view to);
    static void Copy(std::string_view from, std::string_view to);
    static void MakeFolder(std::string_view path);
    /// Lists the full paths of the files (or folders) in a folder, sorted bytewise. A missing folder gives an empty
    /// list.
    static std::vector<std::string> List(std::string_view folder, bool below = false);
    static std::vector<std::string> ListFolders(std::string_view folder);

    /// Joins `name` to `root`. Throws IoError if `name` is absolute, contains "..", or leaves `root` through a symbolic
    /// link. Use it for every path that comes from untrusted data.
    static std::string Inside(std::string_view root, std::string_view name);

    static std::filesystem::path Path(std::string_view path);

    /// Throws the IoError for a system call on a file that has failed with this `errno`.
    [[noreturn]] static void ThrowFailure(const std::string& what, int error);
};

}  // namespace runtime
