/*
 * Parses the text lists of an update and builds a new package from an old one and a diff. Both
 * list parsers split their text with `SplitListLines`. `Merge` loads the entries of both packages
 * into one map keyed by relative path, then follows the file list and writes the matching entries
 * in that order, with their blocks still compressed.
 */
#include "app/startup/luapack/LuaPackagePatch.h"

#include <unordered_map>

#include "app/startup/luapack/LuaPackage.h"
#include "app/startup/luapack/QuickStreamHelper.h"
#include "host/util/CLog.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"

namespace ZUroz {
namespace {

/// A package entry that owns its block.
struct LuaFileInfo {
    std::string dirPath;
    std::string fileName;
    uint32_t sourceSize = 0;
    // The LZ4 block with its size header, not the plain file.
    std::vector<uint8_t> content;
};
using LuaFileInfoMap = std::unordered_map<std::string, LuaFileInfo>;

void ParseLuaFileInfo(LuaPackageReader& package, LuaFileInfoMap& files) {
    while (const LuaPackageEntry* entry = package.Next()) {
        // The block is copied because the entry is valid only until the next `Next`. An entry with
        // the same path replaces the earlier one.
        files[entry->RelativePath()] = {
            entry->dirPath, entry->fileName, entry->sourceSize, {entry->block.begin(), entry->block.end()}};
    }
}

void WriteLuaFileInfo(LuaPackageWriter& writer, const LuaFileInfo& file) {
    writer.Add({file.dirPath, file.fileName, file.sourceSize, file.content});
}

std::vector<std::string> SplitListLines(std::string_view text) {
    constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
    // A byte order mark left in place would become part of the first number or path.
    text.remove_prefix(text.starts_with(kByteOrderMark) ? kByteOrderMark.size() : 0);
    return runtime::text::Split(runtime::text::Replace(text, "\r", ""), "\n");
}

}  // namespace

bool LuaPackagePatch::AddVersionLine(const std::string& line, VersionList& versions) {
    const std::vector<std::string> fields = runtime::text::Split(line, " ");
    if (fields.size() != 4) {
        return false;
    }
    const std::optional<int32_t> start = runtime::ParseInt(fields[0]), size = runtime::ParseInt(fields[2]);
    // For "3 x 2048 abc" this stores size 2048 and "abc" under 3. On a repeated start version
    // `try_emplace` keeps the first line and yields false.
    return start && size && versions.try_emplace(*start, ListedFile{*size, fields[3]}).second;
}

LuaPackagePatch::VersionList LuaPackagePatch::ParseVersionList(std::string_view text) {
    VersionList versions;
    const std::vector<std::string> lines = SplitListLines(text);
    for (std::size_t i = 0; i < lines.size(); ++i) {
        if (!lines[i].empty() && !AddVersionLine(lines[i], versions)) {
            // The logged line index starts at 0 and counts empty lines.
            CLog::Error("版本列表文件存在格式错误,行=" + std::to_string(i) + ",内容=" + lines[i]);
        }
    }
    return versions;
}

std::vector<std::string> LuaPackagePatch::ParseAllLuaFile(std::string_view text) {
    std::vector<std::string> files = SplitListLines(runtime::text::Replace(text, "\\", "/"));
    std::erase(files, "");
    return files;
}

void LuaPackagePatch::Merge(LuaPackageReader& base, LuaPackageReader& diff, const std::vector<std::string>& files,
                            std::ostream& output) {
    LuaFileInfoMap available;
    ParseLuaFileInfo(base, available);
    // Loaded second so that its files override those of the base.
    ParseLuaFileInfo(diff, available);

    // The count goes out before any lookup, so it is the length of the list. A name listed twice
    // is written twice.
    LuaPackageWriter writer(output, static_cast<uint32_t>(files.size()));
    for (const std::string& name : files) {
        if (const auto found = available.find(name); found != available.end()) {
            WriteLuaFileInfo(writer, found->second);
        } else {
            CLog::Error(name + "文件在合并的字节流中不存在");
        }
    }
    QuickStreamHelper::Flush(output);
}

}  // namespace ZUroz
