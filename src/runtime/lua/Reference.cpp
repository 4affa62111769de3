#include "runtime/lua/Reference.h"

#include "runtime/lua/Function.h"
#include "runtime/lua/World.h"

namespace runtime::lua {

namespace detail {

namespace {

/// Calls in protected mode, with the handler that adds the traceback at that index.
void CallProtected(lua_State* state, int arguments, int results, int handler) {
    Frame* const caller = Frame::last;
    const int status = lua_pcall(state, arguments, results, handler);
    Frame::last = caller;
    if (status == LUA_ERRERR) {
        throw LuaError("stack overflow, or an error in __tostring");  // There is no traceback in either case.
    }
    if (status != 0) {
        const char* text = lua_tostring(state, -1);
        throw LuaError(text != nullptr ? text : "unknown error");
    }
}

/// Replaces the top of the stack with the value of one of its fields, honouring metatables.
void GetField(lua_State* state, std::string_view key) {
    if (lua_istable(state, -1)) {
        lua_pushlstring(state, key.data(), key.size());
        lua_rawget(state, -2);
        if (!lua_isnil(state, -1) || lua_getmetatable(state, -2) == 0) {
            lua_remove(state, -2);
            return;
        }
        lua_pop(state, 2);
    }
    // A metamethod may raise an error, so it is called in protected mode.
    const int handler = lua_gettop(state);
    lua_rawgeti(state, LUA_REGISTRYINDEX, kTracebackKey);
    lua_insert(state, handler);
    lua_rawgeti(state, LUA_REGISTRYINDEX, kGetFieldKey);
    lua_insert(state, handler + 1);
    lua_pushlstring(state, key.data(), key.size());
    CallProtected(state, 2, 1, handler);
    lua_remove(state, handler);
}

}  // namespace

Slot::~Slot() {
    if (world != nullptr) {
        world->released.push_back(index);
    }
}

std::shared_ptr<Slot> SlotOf(lua_State* state, int index) {
    const int type = lua_type(state, index);
    if (type == LUA_TNONE || type == LUA_TNIL) {
        return nullptr;
    }
    if (lua_checkstack(state, 8) == 0) {
        throw LuaError("stack overflow");
    }
    World& world = World::Of(state);
    world.FreeSlots();
    const StackGuard guard(state);
    lua_rawgeti(state, LUA_REGISTRYINDEX, kSlotsKey);
    const int slots = lua_gettop(state);
    const bool isShared = type >= LUA_TTABLE;  // numbers and strings have no identity
    if (isShared) {
        lua_pushvalue(state, index);
        lua_rawget(state, slots);
        if (!lua_isnil(state, -1)) {
            return world.slots[static_cast<std::size_t>(lua_tointeger(state, -1))].lock();
        }
    }
    if (world.unused.empty()) {
        world.unused.push_back(static_cast<int>(world.slots.size()));
        world.slots.emplace_back();
    }
    const int slotIndex = world.unused.back();
    auto slot = std::make_shared<Slot>(&world, slotIndex, type);
    world.unused.pop_back();
    world.slots[static_cast<std::size_t>(slotIndex)] = slot;
    if (isShared) {
        lua_pushvalue(state, index);
        lua_pushinteger(state, slotIndex);
        lua_rawset(state, slots);
    }
    lua_rawgeti(state, LUA_REGISTRYINDEX, kSlotValuesKey);
    lua_pushvalue(state, index);
    lua_rawseti(state, -2, slotIndex);
    return slot;
}

Ref<Object> LifeOf(lua_State* state) {
    return World::Of(state).life;
}

namespace {

/// Returns the Lua thread on which the slot's value can be used now, after making room on its stack.
lua_State* StateOf(const Slot* slot) {
    if (slot == nullptr || slot->world == nullptr) {
        throw NullReferenceError("A Lua table or function that does not exist was used!");
    }
    lua_State* state = slot->world->Running();
    if (lua_checkstack(state, LUA_MINSTACK) == 0) {
        throw LuaError("stack overflow");
    }
    return state;
}

void PushSlot(lua_State* state, const Slot& slot) {
    lua_rawgeti(state, LUA_REGISTRYINDEX, kSlotValuesKey);
    lua_rawgeti(state, -1, slot.index);
    lua_remove(state, -2);
}

}  // namespace

Invocation::Invocation(const Slot* function) : state_(StateOf(function)), guard_(state_) {
    if (function->type != LUA_TFUNCTION) {
        throw NullReferenceError("A Lua value that is no function was called!");
    }
    lua_rawgeti(state_, LUA_REGISTRYINDEX, kTracebackKey);
    PushSlot(state_, *function);
}

Invocation::Invocation(const Slot* table, std::string_view name) : state_(StateOf(table)), guard_(state_) {
    lua_rawgeti(state_, LUA_REGISTRYINDEX, kTracebackKey);
    PushSlot(state_, *table);
    GetField(state_, name);
    if (!lua_isfunction(state_, -1)) {
        throw NullReferenceError("The Lua function " + std::string(name) + " does not exist!");
    }
}

void Invocation::Run(int arguments, int results) {
    CallProtected(state_, arguments, results, guard_.Top() + 1);
}

void Invocation::ThrowBadResult(const std::exception& error) {
    throw LuaError(std::string("The answer of a Lua function: ") + error.what());
}

}  // namespace detail

Reference Reference::Pop(lua_State* state) {
    const Reference value(state, lua_gettop(state));
    lua_pop(state, 1);
    return value;
}

void Reference::Push(lua_State* state) const {
    if (!*this) {
        lua_pushnil(state);
        return;
    }
    if (&detail::World::Of(state) != slot_->world) {
        throw ArgumentError("A value of one Lua state was passed to another");
    }
    detail::PushSlot(state, *slot_);
}

Reference::Raw::Raw(const Reference& table)
    : state(detail::StateOf(table.slot_.get())), guard(state), index(guard.Top() + 1) {
    if (!table.IsTable()) {
        throw NullReferenceError("A Lua value that is no table was used as one!");
    }
    table.Push(state);
}

Reference::Lookup::Lookup(const Reference& table, std::string_view key) : Raw(table) {
    lua_pushvalue(state, index);
    detail::GetField(state, key);
}

Reference Reference::Child(std::string_view key) const {
    const Lookup found(*this, key);
    return Reference(found.state, lua_gettop(found.state));
}

Reference Reference::FindFunction(std::string_view key) const {
    Reference found = Child(key);
    if (found && found.slot_->type != LUA_TFUNCTION) {
        throw ArgumentError("The Lua field " + std::string(key) + " is not a function!");
    }
    return found;
}

}  // namespace runtime::lua
