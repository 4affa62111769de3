#include "runtime/lua/Function.h"

#include "runtime/lua/Reference.h"

namespace runtime::lua::detail {

namespace {

// As deep as Lua itself lets C functions nest; the program's stack has room for more.
constexpr int kDeepest = 200;

[[gnu::cold, gnu::noinline]] void PushError(const Frame& frame, const std::exception& error) {
    lua_State* state = frame.state;
    lua_settop(state, 0);
    if (dynamic_cast<const LuaError*>(&error) != nullptr) {  // already has its position and traceback
        lua_pushstring(state, error.what());
        return;
    }
    luaL_where(state, 1);
    if (frame.argument != 0) {
        lua_pushfstring(state, "bad argument #%d to '%s.%s' (%s)", frame.argument, frame.function->module->c_str(),
                        frame.function->name.c_str(), error.what());
    } else {
        lua_pushstring(state, error.what());
    }
    lua_concat(state, 2);
}

/// Returns the cost of converting the value at `index` to the given type; 0 is an exact match.
int Distance(lua_State* state, int index, LuaType luaType) {
    const int type = lua_type(state, index);
    const auto when = [](bool matches) { return matches ? 0 : 4; };
    if (type == LUA_TNONE) {
        return 2;
    }
    if (type == LUA_TNIL) {
        return 1;
    }
    switch (luaType) {
        case LuaType::Bool: return when(type == LUA_TBOOLEAN);
        case LuaType::Number: return when(type == LUA_TNUMBER);
        case LuaType::String: return when(type == LUA_TSTRING);
        case LuaType::Table: return when(type == LUA_TTABLE);
        case LuaType::Function: return when(type == LUA_TFUNCTION);
        case LuaType::FloatStruct: return type == LUA_TTABLE ? 1 : when(IsFloatStruct(state, index));
        case LuaType::Object: return when(type == LUA_TUSERDATA && !IsFloatStruct(state, index));
        case LuaType::Any:
        case LuaType::None: break;
    }
    return 1;
}

[[gnu::noinline]] const Function& BestMatch(lua_State* state, const Function& first) {
    const int count = lua_gettop(state);
    const Function* best = nullptr;
    int bestDistance = 0;
    for (const Function* function = &first; function != nullptr; function = function->next.get()) {
        int distance = 0;
        int index = 0;
        while (function->argumentTypes[index] != LuaType::None) {
            distance += Distance(state, index + 1, function->argumentTypes[index]);
            ++index;
        }
        distance += count > index ? 4 * (count - index) : 0;
        if (best == nullptr || distance < bestDistance) {
            best = function;
            bestDistance = distance;
        }
    }
    return *best;
}

}  // namespace

Frame* Frame::last = nullptr;

/// Forced inline, because every call from Lua passes through it.
template <class Body>
[[gnu::always_inline]] inline int Guard(lua_State* state, const Function* function, Body body) {
    {
        Frame frame(state, function);
        try {
            if (frame.depth > kDeepest) [[unlikely]] {
                throw Error("Lua and C++ call each other too deeply");
            }
            return body(frame);
        } catch (const std::exception& error) {
            PushError(frame, error);
        }
    }
    return lua_error(state);
}

int Protected(lua_State* state, const Function* function, int (*body)(Frame& frame)) {
    return Guard(state, function, body);
}

int Call(lua_State* state, const Function& function) {
    const Function* chosen = function.next == nullptr ? &function : &BestMatch(state, function);
    return Guard(state, chosen, chosen->invoke);
}

int CallUpvalue(lua_State* state) {
    return Call(state, *static_cast<const Function*>(lua_touserdata(state, lua_upvalueindex(1))));
}

}  // namespace runtime::lua::detail
