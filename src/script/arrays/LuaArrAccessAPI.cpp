/*
 * Creates the access object for the chosen runtime and offers it to Lua scripts. A script sets the
 * runtime with Init, creates an object and pins a table, which stores the table's address in the
 * object and ties the table to it. Unpinning undoes both.
 */
#include "script/arrays/LuaArrAccessAPI.h"

#include "runtime/lua/Module.h"
#include "script/arrays/Lua51ArrAccess.h"
#include "script/arrays/LuaJitArrAccess.h"

namespace luaBridge {

// The flag counts at creation: an object keeps its kind when Init is called later.
std::shared_ptr<LuaArrAccess> LuaArrAccessAPI::CreateLuaShareAccess() {
    if (IsLuajit) {
        return std::make_shared<LuaJitArrAccess>();
    }
    return std::make_shared<Lua51ArrAccess>();
}

void LuaArrAccessAPI::PinFunction(const void* table, LuaArrAccess& access) {
    access.OnPin(table);
}

namespace {

using runtime::lua::StackValue;

// The pinned table is the environment of the access object's userdata. The collector therefore keeps the table while
// the object can reach its memory, and still frees the two together when the table refers to the object.

void PinFromScript(StackValue table, StackValue access) {
    LuaArrAccess& object = runtime::lua::Read<LuaArrAccess>(access.state, access.index);
    if (!lua_istable(table.state, table.index)) {
        throw runtime::ArgumentError("Only a table can be pinned");
    }
    // An object created before Init(true) is a Lua51ArrAccess, whose offsets do not fit a LuaJIT
    // table, so it is turned away before any table memory is read.
    if (dynamic_cast<LuaJitArrAccess*>(&object) == nullptr) {
        throw LuaAdapterException("This runtime is LuaJIT: call LuaArrAccessAPI.Init(true) before creating the object");
    }
    // The push shifts the stack, so access.index must count from the bottom. lua_setfenv pops the
    // copy.
    lua_pushvalue(table.state, table.index);
    lua_setfenv(access.state, access.index);
    LuaArrAccessAPI::PinFunction(lua_topointer(table.state, table.index), object);
}

void UnpinFromScript(StackValue access) {
    runtime::lua::Read<LuaArrAccess>(access.state, access.index).OnGC();
    // A userdata in Lua 5.1 needs some table as its environment, so the globals take the place of
    // the pinned one.
    lua_pushvalue(access.state, LUA_GLOBALSINDEX);
    lua_setfenv(access.state, access.index);
}

const runtime::lua::Module kLuaArrAccessModules[] = {
    runtime::lua::Module("stable.LuaArrAccessAPI")
        .Property("IsLuajit", &LuaArrAccessAPI::IsLuajit)
        .Function("Init", &LuaArrAccessAPI::Init)
        .Function("CreateLuaShareAccess", &LuaArrAccessAPI::CreateLuaShareAccess)
        .Function("PinFunction", &PinFromScript),
    runtime::lua::Module("stable.LuaArrAccess")
        .Class<LuaArrAccess>()
        .Function("ToString", &LuaArrAccess::ToString)
        .Function("OnPin", [](StackValue access, StackValue table) { PinFromScript(table, access); })
        .Function("OnGC", &UnpinFromScript)
        .Function("AutoDetectArch", &LuaArrAccess::AutoDetectArch)
        .Function("IsValid", &LuaArrAccess::IsValid)
        .Function("GetArrayCapacity", &LuaArrAccess::GetArrayCapacity)
        .Function("GetInt", &LuaArrAccess::GetInt)
        .Function("SetInt", &LuaArrAccess::SetInt)
        .Function("GetDouble", &LuaArrAccess::GetDouble)
        .Function("SetDouble", &LuaArrAccess::SetDouble),
};

}  // namespace
}  // namespace luaBridge
