#pragma once

#include <cstdint>
#include <iosfwd>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "host/util/NativeWebRequestDecorator.h"

namespace ZUroz {

class LuaPackageReader;

/// Reads the lists of a Lua update and applies its diff, for `LoadLuaByZipMemoryStep`.
class LuaPackagePatch {
public:
    /// The packages that lead to the target version, by start version. Version 0 stands for the whole package.
    using VersionList = std::map<int32_t, ListedFile>;

    /// A line holds the start version, an ignored field, the size and the MD5, separated by single spaces. A malformed
    /// line, or one that repeats a start version, is logged and skipped.
    static VersionList ParseVersionList(std::string_view text);
    /// Adds one line of that list. Returns false if it is malformed or repeats a start version.
    static bool AddVersionLine(const std::string& line, VersionList& versions);
    /// A line holds the relative path of one file of the target version, in package order.
    static std::vector<std::string> ParseAllLuaFile(std::string_view text);

    /// Writes a package with the listed files, each taken from `diff` or else from `base` without decompressing it. A
    /// file that is in neither is logged and left out, so the caller must verify the result by its MD5. Throws IoError.
    static void Merge(LuaPackageReader& base, LuaPackageReader& diff, const std::vector<std::string>& files,
                      std::ostream& output);
};

}  // namespace ZUroz
