#pragma once

#include <cstdint>
#include <iosfwd>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace LightQz {

/// Finds the bytes of Lua modules for `require`. The start-up steps that unpack the Lua package record here where each
/// module is; those records are static and outlive loaders and Lua states. A module path is a file name without ".lua",
/// with "/" between folders: "Core/Main/LuaGlobal". Nothing is locked: do not add records while Lua reads modules.
class LuaFileUtils {
public:
    using Bytes = std::vector<uint8_t>;

    virtual ~LuaFileUtils() = default;

    /// The current loader. Each boot of Lua installs a new LuaResLoader; before that it is a plain one.
    static LuaFileUtils& Instance();
    /// Destroys the current loader. Null leaves none until `Instance` is called again.
    static void SetInstance(std::unique_ptr<LuaFileUtils> loader);

    /// Records where a module is in the flat package file, as "offset_length" in decimal. The first record wins.
    static void AddLuaLocation(std::string path, std::string location);
    static std::optional<std::string> GetLuaLocation(std::string_view path);
    /// Closes the flat package file, deletes the file at `filePath` and forgets all locations.
    static void ClearLuaLocation(std::string_view filePath);

    /// Keeps a module in memory, as it is stored in the package. The first record wins.
    static void AddLuaFile(std::string path, Bytes bytes);
    /// The name may end in ".lua".
    static std::optional<Bytes> GetLuaFile(std::string_view name);
    /// Forgets the modules in memory. The locations stay.
    static void ClearCacheData();

    /// Adds a path template in which "?" stands for the module path. False if it is already there.
    bool AddSearchPath(std::string_view pathTemplate, bool front = false);
    bool RemoveSearchPath(std::string_view pathTemplate);
    /// The first existing file that a search template gives for the name. An absolute name is returned unchecked.
    std::optional<std::string> FindFile(std::string_view name) const;

    /// The module from memory, else from the search paths. None if it cannot be found or read.
    virtual std::optional<Bytes> ReadFile(std::string_view name);
    /// The lines that tell, in Lua's error for a missing module, where the loader looked.
    virtual std::string FindFileError(std::string_view name) const;

protected:
    /// What all loaders share.
    struct Package {
        Package();
        ~Package();

        std::unordered_map<std::string, Bytes> allLuaFile;
        std::unordered_set<std::string> decryptDict;  // the entries of allLuaFile that are already unscrambled
        std::unordered_map<std::string, std::string> luaLocationDict;
        std::unique_ptr<std::ifstream> fs;  // the flat package file, opened by the first read
        int64_t fsSize = 0;
    };
    static Package& SharedPackage();

    static bool IsRooted(std::string_view name) { return name.starts_with('/'); }
    static std::string WithEnding(std::string_view name);
    static std::string WithoutEnding(std::string_view name);
    /// None if the file is missing; also, with a log line, if it cannot be read.
    static std::optional<Bytes> ReadIfExists(std::string_view path);

private:
    std::vector<std::string> searchPaths;
};

}  // namespace LightQz
