#pragma once

#include <string>
#include <string_view>

namespace ZUroz {

class LuaPackageReader;

/// Packs a folder into a package stream (LuaPackage.h) and unpacks one in three ways. The start-up steps unpack; the
/// tools that build a package pack. Those that return a bool log their failures, except that a full disk throws
/// DiskFullError from the two that write the files of a package. Main thread only.
class LuaLZ4Helper {
public:
    /// Packs every file below the folder, sorted by path. Returns false, and leaves the partial file, after a failure.
    static bool LZ4Directory(std::string_view strDirectory, std::string_view lz4File, int level);

    /// Decompresses all files into one flat file and tells the Lua loader where each module is in it. Both are
    /// incomplete after a failure. The locations live only in memory, so a later start never reads an old flat file.
    static bool UnpackToZipFile(std::string_view srcZipFullPath, std::string_view destZipFullPath);
    /// Keeps the files in the Lua loader's memory instead. `bundleName` appears only in the log.
    static bool UnpackToZipCache(std::string_view bundleName, std::string_view zipedFile);
    /// The work of `UnpackToZipCache` for a package that is already open. Throws IoError if it ends early.
    static void AddToZipCache(LuaPackageReader& package);
    /// Writes separate files below the folder on worker threads and waits for them. Each file is replaced atomically.
    /// A name that leads out of the folder fails the unpack.
    static bool UnpackToDiscreteFile(std::string_view zipedFile, std::string_view strDirectory);

    /// The module path under which the Lua loader finds an entry: "/Scripts/ui" and "main.lua" give "ui/main".
    static std::string GetSearchPath(std::string_view filePath, std::string_view fileName);

    /// Writes the current exception to the error log and the client log. Call it from a catch block.
    static void LogUnpackError(std::string_view prefix, std::string_view where);
};

}  // namespace ZUroz
