// A Lua package: its entries, their blocks, and the module paths and file paths that their names give.

#include <sstream>

#include "app/startup/luapack/LuaLZ4Helper.h"
#include "app/startup/luapack/LuaPackage.h"
#include "app/startup/luapack/LuaUnPackThreadMgr.h"
#include "fuzz/Driver.h"

static const FuzzTarget fuzzLuaPackageStream("LuaPackageStream", [](std::span<const uint8_t> bytes) {
    const std::string folder = "/no-such-folder/";
    ZUroz::LuaPackageReader package(std::make_unique<std::istringstream>(std::string(bytes.begin(), bytes.end())));
    while (const ZUroz::LuaPackageEntry* entry = package.Next()) {
        ZUroz::LuaLZ4Helper::GetSearchPath(entry->dirPath, entry->fileName);
        const std::string path = ZUroz::LuaFileUnpackJobData::From(*entry, folder).path;
        if (!path.starts_with(folder) || (path + "/").find("/../") != std::string::npos) {
            __builtin_trap();
        }
    }
});
