#include "runtime/platform/Files.h"

#include <fcntl.h>
#include <pwd.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstdlib>
#include <system_error>
#include <utility>

namespace runtime {

namespace fs = std::filesystem;

namespace {

// Suffix of the temporary file that is written next to its target. A leftover from a killed process is reused by the
// next write of the same file.
constexpr std::string_view kUnfinished = ".unfinished~";

constexpr std::size_t kFileBlockSize = 64 * 1024;

[[noreturn]] void Fail(std::string_view what, const fs::path& path, int error = errno) {
    Files::ThrowFailure(std::string(what) + " " + path.string(), error);
}
void Check(const std::error_code& error, std::string_view what, const fs::path& path) {
    if (error) {
        Fail(what, path, error.value());
    }
}

/// A file descriptor that closes itself.
class Handle {
public:
    Handle(const fs::path& path, int flags, std::string_view what)
        : descriptor_(::open(path.c_str(), flags | O_CLOEXEC, 0644)) {
        if (descriptor_ < 0) {
            Fail(what, path);
        }
    }
    ~Handle() { ::close(descriptor_); }
    Handle(const Handle&) = delete;
    Handle& operator=(const Handle&) = delete;
    operator int() const { return descriptor_; }

private:
    int descriptor_;
};

/// Reads up to `size` bytes; fewer only at the end of the file.
std::size_t ReadSome(int file, uint8_t* bytes, std::size_t size, const fs::path& path) {
    std::size_t done = 0;
    while (done < size) {
        const ssize_t count = ::read(file, bytes + done, size - done);
        if (count == 0) {
            break;
        }
        if (count > 0) {
            done += static_cast<std::size_t>(count);
        } else if (errno != EINTR) {
            Fail("Cannot read", path);
        }
    }
    return done;
}

void WriteAll(int file, std::span<const uint8_t> bytes, const fs::path& path) {
    while (!bytes.empty()) {
        const ssize_t count = ::write(file, bytes.data(), bytes.size());
        if (count >= 0) {
            bytes = bytes.subspan(static_cast<std::size_t>(count));
        } else if (errno != EINTR) {
            Fail("Cannot write", path);
        }
    }
}

template <class Content>
Content ReadWhole(const fs::path& path) {
    const Handle file(path, O_RDONLY, "Cannot open");
    struct stat facts;
    if (::fstat(file, &facts) != 0) {
        Fail("Cannot read", path);
    }
    // Reading one byte more than the size detects the end in the first read. System files report size 0 but have
    // content.
    Content content(facts.st_size > 0 ? static_cast<std::size_t>(facts.st_size) + 1 : 4096, 0);
    std::size_t size = 0;
    for (;;) {
        size += ReadSome(file, reinterpret_cast<uint8_t*>(content.data()) + size, content.size() - size, path);
        if (size < content.size()) {
            break;
        }
        content.resize(content.size() * 2);
    }
    content.resize(size);
    return content;
}

void MakeParent(const fs::path& path) {
    const fs::path parent = path.parent_path();
    if (!parent.empty()) {
        std::error_code error;
        fs::create_directories(parent, error);
        Check(error, "Cannot make the folder", parent);
    }
}

void SyncToDisk(const fs::path& path) {
    const Handle file(path, O_RDONLY, "Cannot open");
    if (::fsync(file) != 0 && errno != EINVAL) {  // some file systems cannot sync a folder
        Fail("Cannot write", path);
    }
}

void SyncFolderOf(const fs::path& path) {
    SyncToDisk(path.has_parent_path() ? path.parent_path() : fs::path("."));
}

/// Waits until no other process or thread has locked the file.
void Lock(int file, const fs::path& path) {
    while (::flock(file, LOCK_EX) != 0) {
        if (errno == ENOLCK || errno == ENOSYS) {
            return;  // A network file system without locks can still be used, if only by one client at a time.
        }
        if (errno != EINTR) {
            Fail("Cannot lock", path);
        }
    }
}

/// Writes a temporary file next to `path` and renames it. Concurrent writers of one file, in any process, are
/// serialised by a lock. With `durable`, the data is on disk when this returns.
template <class Fill>
void Replace(const fs::path& path, bool durable, const Fill& fill) {
    MakeParent(path);
    fs::path aside = path;
    aside += kUnfinished;
    for (;;) {
        const Handle file(aside, O_WRONLY | O_CREAT, "Cannot write");
        Lock(file, aside);
        // The previous holder of the lock has renamed this file to the target, so open a new one.
        struct stat mine, there;
        if (::fstat(file, &mine) != 0 || ::stat(aside.c_str(), &there) != 0 || mine.st_ino != there.st_ino) {
            continue;
        }
        try {
            if (::ftruncate(file, 0) != 0) {
                Fail("Cannot write", aside);
            }
            fill(file);
            if (durable && ::fsync(file) != 0) {
                Fail("Cannot write", path);
            }
            if (::rename(aside.c_str(), path.c_str()) != 0) {
                Fail("Cannot write", path);
            }
        } catch (...) {
            ::unlink(aside.c_str());
            throw;
        }
        break;
    }
    if (!durable) {
        return;
    }
    // The rename is durable only after the folder has been synced.
    SyncFolderOf(path);
}

bool IsUnfinished(const fs::path& path) {
    return path.native().ends_with(kUnfinished);
}

template <class Walk>
void Collect(const fs::path& folder, bool wantFolders, std::vector<std::string>& found) {
    std::error_code error;
    Walk entry(folder, error);
    if (error == std::errc::no_such_file_or_directory || error == std::errc::not_a_directory) {
        return;
    }
    Check(error, "Cannot list", folder);
    for (; entry != Walk(); entry.increment(error), Check(error, "Cannot list", folder)) {
        std::error_code gone;  // an entry may be deleted during the listing
        const bool wanted = wantFolders ? entry->is_directory(gone) : entry->is_regular_file(gone);
        if (wanted && !gone && !IsUnfinished(entry->path())) {
            found.push_back(entry->path().string());
        }
    }
}

std::string WithoutSlash(std::string_view folder) {
    std::string text = Files::Path(folder).string();
    while (text.size() > 1 && text.back() == '/') {
        text.pop_back();
    }
    return text;
}

std::string DefaultPersistentFolder() {
    const char* data = std::getenv("XDG_DATA_HOME");
    if (data != nullptr && data[0] == '/') {
        return WithoutSlash(data) + "/client";
    }
    const char* home = std::getenv("HOME");
    if (home == nullptr || home[0] != '/') {
        const passwd* user = ::getpwuid(::getuid());
        home = user != nullptr ? user->pw_dir : "/tmp";
    }
    return WithoutSlash(home) + "/.local/share/client";
}

struct Folders {
    std::string persistent = DefaultPersistentFolder();
    std::string streaming = ProgramFolder() + "/content";

    static std::string ProgramFolder() {
        std::error_code error;
        const fs::path program = fs::read_symlink("/proc/self/exe", error);
        return error ? "." : program.parent_path().string();
    }
    static Folders& Get() {
        static Folders folders;
        return folders;
    }
};

}  // namespace

const std::string& Files::PersistentFolder() {
    return Folders::Get().persistent;
}
const std::string& Files::StreamingFolder() {
    return Folders::Get().streaming;
}

void Files::SetFolders(std::string_view persistent, std::string_view streaming) {
    Folders& folders = Folders::Get();
    if (!persistent.empty()) {
        folders.persistent = WithoutSlash(persistent);
    }
    if (!streaming.empty()) {
        folders.streaming = WithoutSlash(streaming);
    }
}

void Files::ThrowFailure(const std::string& what, int error) {
    if (error == ENOSPC || error == EDQUOT || error == EFBIG) {
        throw DiskFullError(what);
    }
    throw IoError(what + ": " + std::generic_category().message(error));
}

fs::path Files::Path(std::string_view path) {
    std::string text(path);
    std::replace(text.begin(), text.end(), '\\', '/');
    if (text.find('\0') != std::string::npos) {
        throw IoError("A path holds a zero byte: " + text);
    }
    return fs::path(std::move(text));
}

bool Files::Exists(std::string_view path) {
    std::error_code error;
    return fs::is_regular_file(Path(path), error);
}

bool Files::IsMissing(std::string_view path) {
    std::error_code error;
    return fs::status(Path(path), error).type() == fs::file_type::not_found;
}

bool Files::FolderExists(std::string_view path) {
    std::error_code error;
    return fs::is_directory(Path(path), error);
}

std::vector<uint8_t> Files::Read(std::string_view path) {
    return ReadWhole<std::vector<uint8_t>>(Path(path));
}

std::string Files::ReadText(std::string_view path) {
    std::string text = ReadWhole<std::string>(Path(path));
    if (text.starts_with("\xEF\xBB\xBF")) {
        text.erase(0, 3);
    }
    return text;
}

void Files::ReadBlocks(std::string_view path, const std::function<void(std::span<const uint8_t>)>& onBlock) {
    const fs::path source = Path(path);
    const Handle file(source, O_RDONLY, "Cannot open");
    std::array<uint8_t, kFileBlockSize> block;
    while (const std::size_t size = ReadSome(file, block.data(), block.size(), source)) {
        onBlock({block.data(), size});
    }
}

int64_t Files::CreationTime(std::string_view path) {
    const fs::path file = Path(path);
    struct statx facts;
    if (::statx(AT_FDCWD, file.c_str(), 0, STATX_BTIME | STATX_MTIME, &facts) != 0) {
        Fail("Cannot read", file);
    }
    const statx_timestamp& time = (facts.stx_mask & STATX_BTIME) != 0 ? facts.stx_btime : facts.stx_mtime;
    return time.tv_sec * 1'000'000'000 + time.tv_nsec;
}

int64_t Files::FreeBytes(std::string_view path) {
    std::error_code error;
    const fs::path file = Path(path);
    const fs::space_info space = fs::space(file, error);
    Check(error, "Cannot read the free space of", file);
    return static_cast<int64_t>(space.available);
}

int64_t Files::Size(std::string_view path) {
    std::error_code error;
    const fs::path file = Path(path);
    const std::uintmax_t size = fs::file_size(file, error);
    Check(error, "Cannot read", file);
    return static_cast<int64_t>(size);
}

void Files::Write(std::string_view path, std::span<const uint8_t> bytes) {
    const fs::path target = Path(path);
    Replace(target, true, [&](int file) { WriteAll(file, bytes, target); });
}

void Files::WriteWithoutSync(std::string_view path, std::span<const uint8_t> bytes) {
    const fs::path target = Path(path);
    Replace(target, false, [&](int file) { WriteAll(file, bytes, target); });
}

void Files::WriteText(std::string_view path, std::string_view text) {
    Write(path, {reinterpret_cast<const uint8_t*>(text.data()), text.size()});
}

void Files::WriteBlocks(std::string_view path, const std::function<std::size_t(std::span<uint8_t>)>& fill) {
    const fs::path target = Path(path);
    Replace(target, false, [&](int file) {
        std::array<uint8_t, kFileBlockSize> block;
        while (const std::size_t size = fill(block)) {
            WriteAll(file, {block.data(), size}, target);
        }
    });
}

void Files::Append(std::string_view path, std::string_view text) {
    const fs::path target = Path(path);
    MakeParent(target);
    const Handle file(target, O_WRONLY | O_CREAT | O_APPEND, "Cannot write");
    WriteAll(file, {reinterpret_cast<const uint8_t*>(text.data()), text.size()}, target);
}

void Files::AppendWithCommit(std::string_view path, std::string text, std::size_t commitIndex) {
    const fs::path target = Path(path);
    const char commit = std::exchange(text.at(commitIndex), ' ');
    MakeParent(target);
    const Handle file(target, O_WRONLY | O_CREAT | O_APPEND, "Cannot write");
    WriteAll(file, {reinterpret_cast<const uint8_t*>(text.data()), text.size()}, target);
    const off_t position = ::lseek(file, 0, SEEK_CUR) - static_cast<off_t>(text.size() - commitIndex);
    // While O_APPEND is set, pwrite ignores the position.
    if (::fcntl(file, F_SETFL, 0) != 0 || ::pwrite(file, &commit, 1, position) != 1) {
        Fail("Cannot write", target);
    }
}

void Files::WhileLocked(std::string_view path, const std::function<void()>& work) {
    const fs::path target = Path(path);
    MakeParent(target);
    // A client that ran as root may have left a lock file that this account cannot open.
    if (::access(target.c_str(), W_OK) != 0 && errno == EACCES) {
        ::unlink(target.c_str());
    }
    const Handle file(target, O_WRONLY | O_CREAT, "Cannot write");
    Lock(file, target);
    work();
}

bool Files::Delete(std::string_view path) {
    const fs::path file = Path(path);
    if (::unlink(file.c_str()) == 0) {
        return true;
    }
    if (errno != ENOENT && errno != ENOTDIR) {
        Fail("Cannot delete", file);
    }
    return false;
}

void Files::DeleteFolder(std::string_view path) {
    std::error_code error;
    const fs::path folder = Path(path);
    fs::remove_all(folder, error);
    Check(error, "Cannot delete", folder);
}

void Files::Sync(std::string_view path) {
    SyncToDisk(Path(path));
}

void Files::MoveAndSync(std::string_view from, std::string_view to) {
    Sync(from);
    Move(from, to);
    SyncFolderOf(Path(to));
}

void Files::Move(std::string_view from, std::string_view to) {
    const fs::path source = Path(from), target = Path(to);
    MakeParent(target);
    std::error_code error;
    fs::rename(source, target, error);
    if (error == std::errc::cross_device_link && !fs::is_directory(source)) {
        Copy(from, to);
        Delete(from);
        return;
    }
    Check(error, "Cannot move", source);
}

void Files::Copy(std::string_view from, std::string_view to) {
    const fs::path source = Path(from), target = Path(to);
    const Handle original(source, O_RDONLY, "Cannot open");
    Replace(target, true, [&](int file) {
        std::vector<uint8_t> block(256 * 1024);
        while (const std::size_t size = ReadSome(original, block.data(), block.size(), source)) {
            WriteAll(file, {block.data(), size}, target);
        }
    });
}

void Files::MakeFolder(std::string_view path) {
    std::error_code error;
    const fs::path folder = Path(path);
    fs::create_directories(folder, error);
    Check(error, "Cannot make the folder", folder);
}

std::vector<std::string> Files::List(std::string_view folder, bool below) {
    std::vector<std::string> found;
    if (below) {
        Collect<fs::recursive_directory_iterator>(WithoutSlash(folder), false, found);
    } else {
        Collect<fs::directory_iterator>(WithoutSlash(folder), false, found);
    }
    std::sort(found.begin(), found.end());
    return found;
}

std::vector<std::string> Files::ListFolders(std::string_view folder) {
    std::vector<std::string> found;
    Collect<fs::directory_iterator>(WithoutSlash(folder), true, found);
    std::sort(found.begin(), found.end());
    return found;
}

std::string Files::Inside(std::string_view root, std::string_view name) {
    const auto refuse = [&](const char* why) {
        throw IoError("The path " + std::string(name) + " is refused: it " + why);
    };
    const fs::path relative = Path(name);
    if (relative.is_absolute()) {
        refuse("is absolute");
    }
    const std::string base = WithoutSlash(root);
    fs::path path = base;
    fs::path real;  // of the root, found only when there is a link
    for (const fs::path& part : relative) {
        if (part.empty() || part == ".") {
            continue;
        }
        if (part == "..") {
            refuse("leads upwards");
        }
        path /= part;
        std::error_code error;
        if (fs::is_symlink(fs::symlink_status(path, error))) {
            if (real.empty()) {
                real = fs::canonical(base, error);
            }
            const fs::path target = fs::canonical(path, error);  // fails for a link to nothing
            if (error || std::mismatch(real.begin(), real.end(), target.begin(), target.end()).first != real.end()) {
                refuse("follows a link out of its folder");
            }
        }
    }
    if (path == base) {
        refuse("names nothing");
    }
    return path.string();
}

}  // namespace runtime
