/*
 * Packs a folder into a package and unpacks a package into a flat file, the loader's memory or
 * separate files. Each unpack reads the entries one after another from a LuaPackageReader. The
 * flat file and the memory cache are filled on the calling thread and registered under the module
 * path from GetSearchPath, while separate files go as jobs to LuaUnPackThreadMgr. Exceptions are
 * turned into a log line and false at the outer methods, apart from a full disk where files are
 * written.
 */
#include "app/startup/luapack/LuaLZ4Helper.h"

#include <algorithm>
#include <ostream>

#include "app/startup/luapack/LuaPackage.h"
#include "app/startup/luapack/LuaUnPackThreadMgr.h"
#include "app/startup/luapack/QuickStreamHelper.h"
#include "host/util/CLog.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Files.h"
#include "script/loader/LuaFileUtils.h"

namespace ZUroz {
namespace {

using LightQz::LuaFileUtils;

/// A block that does not decompress is taken to be the file itself, and `report` receives a log line.
void DecompressOrCopy(const LuaPackageEntry& entry, std::vector<uint8_t>& content, void (*report)(std::string_view)) {
    if (!entry.Decompress(content)) {
        report("文件解压失败，用原始数据：" + entry.dirPath + "/" + entry.fileName);
        // Replaces whatever the failed attempt left in the buffer.
        content.assign(entry.block.begin(), entry.block.end());
    }
}

// Turns "ui/main.lua" into "ui/main", but removes the last four characters whatever they are. If
// they are all ASCII, bytes and characters are the same and a resize is enough. Otherwise the text
// functions count characters, so that a multi-byte one is not cut in half. A text shorter than
// four characters becomes empty.
void RemoveLastFourCharacters(std::string& path) {
    constexpr int32_t kCount = 4;
    const auto isAscii = [](unsigned char byte) { return byte < 0x80; };
    if (path.size() >= kCount && std::all_of(path.end() - kCount, path.end(), isAscii)) {
        path.resize(path.size() - kCount);
    } else {
        path = runtime::text::Cut(path, 0, std::max(0, runtime::text::Length(path) - kCount));
    }
}

}  // namespace

bool LuaLZ4Helper::LZ4Directory(std::string_view strDirectory, std::string_view lz4File, int level) {
    try {
        std::string root = runtime::text::Replace(strDirectory, "\\", "/");
        // Without a final slash, the rest of each path starts with one. For the root "/lua", the
        // file "/lua/Scripts/ui/main.lua" is stored as directory "/Scripts/ui" and name
        // "main.lua", and a file directly in the root gets an empty directory. GetSearchPath
        // expects this form.
        root.erase(root.find_last_not_of('/') + 1);
        if (!runtime::Files::FolderExists(root)) {
            throw runtime::IoError("There is no folder " + root);
        }
        std::vector<std::string> paths = runtime::Files::List(root, true);
        // The order is that of the UTF-16 code units, so it does not depend on how the file system
        // lists the folder.
        std::ranges::sort(paths, {}, [](const std::string& path) { return runtime::text::ToUtf16(path); });

        // Created after the folder has been listed, so a new output file inside that folder is not
        // packed into itself.
        const auto file = QuickStreamHelper::CreateFile(lz4File);
        LuaPackageWriter writer(*file, static_cast<uint32_t>(paths.size()));
        for (const std::string& path : paths) {
            const std::size_t slash = path.rfind('/');
            writer.Add(path.substr(root.size(), slash - root.size()), path.substr(slash + 1),
                       runtime::Files::Read(path), level);
        }
        QuickStreamHelper::Flush(*file);
        return true;
    } catch (...) {
        runtime::Log::Error("LZ4Directory error " + runtime::Log::CaughtText() + "  \nLuaLZ4Helper::LZ4Directory");
        return false;
    }
}

bool LuaLZ4Helper::UnpackToZipFile(std::string_view srcZipFullPath, std::string_view destZipFullPath) {
    try {
        // Opened before anything is cleared: if this throws, the old locations and the old flat
        // file are still intact.
        LuaPackageReader package(srcZipFullPath);
        // The old offsets are dropped before the file they refer to is overwritten.
        LuaFileUtils::ClearLuaLocation(destZipFullPath);
        const auto flatFile = QuickStreamHelper::CreateFile(destZipFullPath);
        QuickStreamHelper::WriteUInt(*flatFile, package.Count());

        // The contents start after the 4-byte count. Two files of 100 and 50 bytes get the
        // locations "4_100" and "104_50", which are offset and decompressed size.
        uint64_t offset = sizeof(uint32_t);
        std::vector<uint8_t> content;
        while (const LuaPackageEntry* entry = package.Next()) {
            DecompressOrCopy(*entry, content, &CLog::Error);
            LuaFileUtils::AddLuaLocation(GetSearchPath(entry->dirPath, entry->fileName),
                                         std::to_string(offset) + "_" + std::to_string(content.size()));
            QuickStreamHelper::WriteBytes(*flatFile, content);
            offset += content.size();
        }
        QuickStreamHelper::Flush(*flatFile);
        CLog::Info("UnpackToZipFile完成且" + package.DescribeSize(srcZipFullPath));
        return true;
    } catch (const runtime::DiskFullError&) {
        throw;
    } catch (...) {
        CLog::Error("UnpackToZipFile异常信息为：" + runtime::Log::CaughtText() +
                    "\n异常堆栈为：LuaLZ4Helper::UnpackToZipFile");
        return false;
    }
}

// No files are written here, so every exception, without a special case for a full disk, gives
// false. Entries added before the failure stay with the loader.
bool LuaLZ4Helper::UnpackToZipCache(std::string_view bundleName, std::string_view zipedFile) {
    try {
        LuaPackageReader package(zipedFile);
        AddToZipCache(package);
        CLog::InfoU(package.DescribeSize(zipedFile));
        CLog::InfoU("UnpackToZipCache finish bundleName:" + std::string(bundleName) +
                    ", zipedFile:" + std::string(zipedFile));
        return true;
    } catch (...) {
        LogUnpackError("UnpackToZipCache error ", "LuaLZ4Helper::UnpackToZipCache");
        return false;
    }
}

void LuaLZ4Helper::AddToZipCache(LuaPackageReader& package) {
    while (const LuaPackageEntry* entry = package.Next()) {
        // A new buffer for each entry, because its content is moved into the loader below.
        std::vector<uint8_t> content;
        DecompressOrCopy(*entry, content, &runtime::Log::Warning);
        LuaFileUtils::AddLuaFile(GetSearchPath(entry->dirPath, entry->fileName), std::move(content));
    }
}

bool LuaLZ4Helper::UnpackToDiscreteFile(std::string_view zipedFile, std::string_view strDirectory) {
    // Checked outside the try block, because the handlers below call End and would otherwise
    // interfere with the unpack that is already running.
    if (LuaUnPackThreadMgr::IsRunning()) {
        runtime::Log::Error(LuaUnPackThreadMgr::kBusyMessage);
        return false;
    }
    try {
        LuaPackageReader package(zipedFile);
        LuaUnPackThreadMgr::Begin(package.Count());
        while (const LuaPackageEntry* entry = package.Next()) {
            LuaUnPackThreadMgr::RunThread(LuaFileUnpackJobData::From(*entry, strDirectory));
        }
        CLog::Info(package.DescribeSize(zipedFile));
        // Waits for the jobs, so the result covers the written files and not just the reading of
        // the package.
        return LuaUnPackThreadMgr::Complete();
    } catch (const runtime::DiskFullError&) {
        LuaUnPackThreadMgr::End();
        throw;
    } catch (...) {
        // Jobs may already have been started when the exception arrives, so the manager is ended
        // on this path too.
        LuaUnPackThreadMgr::End();
        LogUnpackError("UnLz4File error ", "LuaLZ4Helper::UnpackToDiscreteFile");
        return false;
    }
}

// A non-empty directory has to start with "/", since its first character is dropped. Only a
// leading "Luabind" or "Scripts" folder is removed: "/Scripts/ui" gives the prefix "ui/",
// "/Data/ui" gives "Data/ui/", and "/Scripts" alone gives none. The same file below both script
// roots therefore gets the same module path.
std::string LuaLZ4Helper::GetSearchPath(std::string_view filePath, std::string_view fileName) {
    constexpr std::string_view kLuabind = "/Luabind", kScripts = "/Scripts";
    std::string path;
    if (!filePath.empty() && filePath != kLuabind && filePath != kScripts) {
        const bool inScriptRoot = filePath.starts_with("/Luabind/") || filePath.starts_with("/Scripts/");
        path.reserve(filePath.size() + fileName.size());
        path.append(filePath.substr(inScriptRoot ? filePath.find('/', 1) + 1 : 1)).push_back('/');
    }
    RemoveLastFourCharacters(path.append(fileName));
    return path;
}

void LuaLZ4Helper::LogUnpackError(std::string_view prefix, std::string_view where) {
    const std::string line = std::string(prefix) + runtime::Log::CaughtText() + "  \n" + std::string(where);
    runtime::Log::Error(line);
    CLog::Error(line);
}

}  // namespace ZUroz
