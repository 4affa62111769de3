#pragma once

#include <memory>

namespace luaBridge {

class LuaArrAccess;

/// Creates the objects that access the array part of a table. Only scripts use it:
///     stable.LuaArrAccessAPI.Init(true)
///     local access = stable.LuaArrAccessAPI.CreateLuaShareAccess()
///     stable.LuaArrAccessAPI.PinFunction(numbers, access)
///     access:SetInt(1, 42)
/// A script passes the table itself in place of an address, and the table then lives as long as it is pinned.
class LuaArrAccessAPI {
public:
    static inline bool IsLuajit = false;

    static void Init(bool isJit) { IsLuajit = isJit; }
    /// A LuaJitArrAccess or a Lua51ArrAccess, as `IsLuajit` says, with no table pinned.
    static std::shared_ptr<LuaArrAccess> CreateLuaShareAccess();
    static void PinFunction(const void* table, LuaArrAccess& access);
};

}  // namespace luaBridge
