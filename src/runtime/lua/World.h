#pragma once

#include <functional>
#include <lua.hpp>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Object.h"

namespace runtime::lua::detail {

struct Slot;

/// The keys under which the binding stores its data in the Lua registry.
enum RegistryKey : int {
    kWorldKey = -100,
    kTracebackKey,          // the function that adds a traceback to an error
    kGetFieldKey,           // a function that indexes a table, for protected calls
    kObjectsKey,            // weak table of the objects that Lua holds, by id or address
    kSlotValuesKey,         // the values that C++ refers to, by slot index
    kSlotsKey,              // the slot indexes, by value
    kFloatStructsKey = -50  // the metatables of Vec2 and so on
};

/// The data that the binding keeps for one Lua state. Only the binding itself uses it.
struct World {
    explicit World(lua_State* state);
    ~World();
    World(const World&) = delete;
    World& operator=(const World&) = delete;

    /// Detaches all references from the state, which makes them absent.
    void End();
    /// Returns the World of a state or of one of its coroutines.
    static World& Of(lua_State* state);
    /// The coroutine that called C++ last, or the main one.
    lua_State* Running() const;
    /// Whether a call from this state into C++ is in progress.
    bool IsCalling() const;
    /// Releases the Lua values that no Reference holds any more.
    void FreeSlots();

    lua_State* main;
    Ref<Object> life;                        // destroyed on closing, which disables delegates into the state
    std::vector<std::weak_ptr<Slot>> slots;  // index 0 is never used
    std::vector<int> released;               // slots whose last reference has gone
    std::vector<int> unused;
    std::function<std::optional<std::string>(std::string_view)> loader;
    std::function<std::string(std::string_view)> searched;  // where the loader looks for a module
};

}  // namespace runtime::lua::detail
