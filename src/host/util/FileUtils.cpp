/*
 * Wraps the runtime's file calls with path joining, wildcard search and recursive copying. The
 * search and the folder copy walk the tree through the recursive helpers CollectMatches and
 * CopyFolder. The delete operations build on DeletePath, which empties a folder but keeps it,
 * while DeletePathFiles leaves subfolders alone. No state is kept between calls.
 */
#include "host/util/FileUtils.h"

#include <algorithm>

#include "host/util/CommonUtil.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Files.h"

namespace ZUroz {
namespace {

using runtime::Files;

std::string FileNameOf(std::string_view path) {
    return Files::Path(path).filename().string();
}

void RequireFolder(std::string_view path) {
    if (!Files::FolderExists(path)) {
        throw runtime::IoError("There is no folder " + std::string(path));
    }
}

// Compares 16-bit units, with case. Only the latest star is ever retried. For "abab" and "*ab",
// the star first takes nothing and "ab" matches too early; it then grows to "a" and to "ab", after
// which the rest matches up to the end.
bool MatchesWildcard(std::u16string_view name, std::u16string_view pattern) {
    std::size_t n = 0, p = 0;
    // After a mismatch, the last star takes one more character and the match continues behind it.
    std::size_t afterStar = 0, starEnd = 0;
    while (n < name.size()) {
        if (p < pattern.size() && pattern[p] == u'*') {
            afterStar = ++p;
            starEnd = n;
        } else if (p < pattern.size() && (pattern[p] == u'?' || pattern[p] == name[n])) {
            ++p;
            // `afterStar` is the index behind a star and so at least 1, which lets 0 mean that no
            // star has been seen.
            ++n;
        } else if (afterStar > 0) {
            p = afterStar;
            n = ++starEnd;
        } else {
            return false;
        }
    }
    // The name is used up, so what is left of the pattern may consist of stars only. An empty name
    // therefore matches "*" but not "?".
    return pattern.find_first_not_of(u'*', p) == std::u16string_view::npos;
}

void CollectMatches(std::string_view folder, std::u16string_view pattern, std::vector<std::string>& found) {
    for (const std::string& subfolder : Files::ListFolders(folder)) {
        CollectMatches(subfolder, pattern, found);
    }
    for (std::string& file : Files::List(folder)) {
        // In UTF-16, "?" stands for one 16-bit unit, so one Chinese character usually matches it.
        // In UTF-8 it would match only a single byte.
        if (MatchesWildcard(runtime::text::ToUtf16(FileNameOf(file)), pattern)) {
            found.push_back(std::move(file));
        }
    }
}

/// Skips the folder `destination`: when it lies inside the source, the copy would otherwise be copied without end.
void CopyFolder(std::string_view from, const std::string& to, const std::filesystem::path& destination) {
    Files::MakeFolder(to);
    for (const std::string& file : Files::List(from)) {
        Files::Copy(file, to + "/" + FileNameOf(file));
    }
    for (const std::string& subfolder : Files::ListFolders(from)) {
        std::error_code ignored;
        // If the two cannot be compared, the result is false and the subfolder is copied.
        // `destination` stays the same through the whole recursion, while `to` grows with each
        // level.
        if (!std::filesystem::equivalent(subfolder, destination, ignored)) {
            CopyFolder(subfolder, to + "/" + FileNameOf(subfolder), destination);
        }
    }
}

}  // namespace

std::vector<std::string> FileUtils::FindFile(std::string_view folder, std::string_view filter) {
    std::vector<std::string> found;
    CollectMatches(folder, runtime::text::ToUtf16(filter), found);
    return found;
}

// Only an IoError becomes false; other exceptions reach the caller.
bool FileUtils::AppendFile(std::string_view path, std::string_view fileName, std::span<const uint8_t> bytes) {
    try {
        Files::Append(std::string(path).append(fileName), {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
        return true;
    } catch (const runtime::IoError& error) {
        runtime::Log::Error(error.what());
        return false;
    }
}

bool FileUtils::CreateFile(std::string_view path, std::string_view fileName, std::span<const uint8_t> bytes) {
    const std::string target = std::string(path).append(fileName);
    // This check stands outside the try block, so a bad target is thrown to the caller and not
    // reported as false. HttpUtils catches it for downloads.
    if (target.find('/') == std::string::npos) {
        throw runtime::ArgumentError("The path " + target + " names no folder.");
    }
    try {
        Files::Write(target, bytes);
        return true;
    } catch (const runtime::IoError& error) {
        runtime::Log::Error(std::string("写入数据错误，info：") + error.what());
        return false;
    }
}

std::optional<std::vector<uint8_t>> FileUtils::ReadFile(std::string_view filePath) {
    if (!Files::Exists(filePath)) {
        return std::nullopt;
    }
    // The size is checked before anything is read, so an oversized file costs no memory. Exactly
    // INT32_MAX bytes are still accepted.
    if (Files::Size(filePath) > INT32_MAX) {
        throw runtime::IoError("The file " + std::string(filePath) + " is too large to be read whole.");
    }
    return Files::Read(filePath);
}

std::string FileUtils::CombinePath(std::string_view path1, std::string_view path2) {
    const std::string first = runtime::text::Replace(path1, "\\", "/");
    const std::string second = runtime::text::Replace(path2, "\\", "/");
    // "a\b" and "/c" give "a/b/c". Only one leading "/" of the second part is dropped, and an
    // empty first part gives a path that starts with "/".
    return first + (first.ends_with('/') ? "" : "/") + second.substr(second.starts_with('/') ? 1 : 0);
}

void FileUtils::CreateEmptyPath(std::string_view path) {
    if (Files::FolderExists(path)) {
        DeletePath(path);
    } else {
        Files::MakeFolder(path);
    }
}

// Files go before subfolders, and nothing is rolled back: if a deletion throws, what was deleted
// before it stays deleted.
void FileUtils::DeletePath(std::string_view path) {
    runtime::Log::Information("DeletePath = " + std::string(path));
    RequireFolder(path);
    for (const std::string& file : Files::List(path)) {
        Files::Delete(file);
    }
    for (const std::string& subfolder : Files::ListFolders(path)) {
        Files::DeleteFolder(subfolder);
    }
}

void FileUtils::DeletePathFiles(std::string_view path) {
    runtime::Log::Information("DeletePathFiles = " + std::string(path));
    RequireFolder(path);
    for (const std::string& file : Files::List(path)) {
        Files::Delete(file);
    }
    runtime::Log::Information("DeletePathFiles finish");
}

void FileUtils::DeletePathAndCurr(std::string_view path) {
    // DeletePath throws for a missing folder, so this test is what makes the call harmless when
    // there is nothing to delete.
    if (Files::FolderExists(path)) {
        DeletePath(path);
        Files::DeleteFolder(path);
    }
}

void FileUtils::DeleteFile(std::string_view file) {
    if (Files::Exists(file)) {
        Files::Delete(file);
    }
}

void FileUtils::CopyFileOrDirectory(std::string_view srcPath, std::string_view dstPath) {
    // The destination is made before the source is checked, so it remains even when a missing
    // source makes RequireFolder throw. CopyFolder also needs it to exist, to recognise it among
    // the subfolders of the source.
    Files::MakeFolder(dstPath);
    if (Files::Exists(srcPath)) {
        Files::Copy(srcPath, CombinePath(dstPath, FileNameOf(srcPath)));
    } else {
        RequireFolder(srcPath);
        CopyFolder(srcPath, std::string(dstPath), Files::Path(dstPath));
    }
}

std::string FileUtils::GetTimeUrl(std::string_view url) {
    // The second piece is the query. "a?b=1" gets "&time=" and the time stamp, "a" gets "?time=",
    // and an empty address stays empty.
    const std::vector<std::string> pieces = runtime::text::Split(url, "?");
    const bool hasQuery = pieces.size() > 1;
    if (url.empty() || (hasQuery && pieces[1].find("time=") != std::string::npos)) {
        return std::string(url);
    }
    return std::string(url) + (hasQuery ? "&time=" : "?time=") + CommonUtil::GetTimeStamp();
}

}  // namespace ZUroz
