/*
 * Builds script paths from the platform's streaming and persistent folders. `luaDir` ends in a
 * slash, the other two do not.
 */
#include "script/loader/LuaConst.h"

#include "runtime/platform/Files.h"

namespace LightQz {
namespace {

std::string DownloadedScriptsRoot() {
    // Four-byte pointers select `/32`, others `/64`.
    return runtime::Files::PersistentFolder() + (sizeof(void*) == 4 ? "/32" : "/64");
}

}  // namespace

std::string LuaConst::luaDir() {
    return runtime::Files::StreamingFolder() + "/Scripts/sourcelua/";
}

std::string LuaConst::luaResDir() {
    return DownloadedScriptsRoot() + "/Scripts";
}

std::string LuaConst::luaResLuabindDir() {
    return DownloadedScriptsRoot() + "/Luabind";
}

}  // namespace LightQz
