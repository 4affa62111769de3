#pragma once

#include <string>

namespace LightQz {

/// The folders in which LuaResLoader and LuaRuntimeFixBridge look for loose Lua files.
class LuaConst {
public:
    /// The script sources in the shipped content, with a final "/".
    static std::string luaDir();
    /// The downloaded game scripts in the writable folder.
    static std::string luaResDir();
    /// The downloaded binding scripts in the writable folder.
    static std::string luaResLuabindDir();
};

}  // namespace LightQz
