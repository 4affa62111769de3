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

/// Where the binding keeps its own things in a state's registry.
enum RegistryKey : int {
    kWorldKey = -100,
    kTracebackKey,     // the function that adds a traceback to an error
    kGetFieldKey,      // a function that indexes, for protected calls
    kObjectsKey,       // the objects that Lua holds, by id or address; forgets what Lua forgets
    kSlotValuesKey,    // what C++ refers to, by slot
    kSlotsKey,         // and back
    kNumbersKey = -50  // the metatables of Vec2 and so on
};

/// What C++ keeps for one Lua state.
struct World {
    explicit World(lua_State* state);
    ~World();
    World(const World&) = delete;
    World& operator=(const World&) = delete;

    /// From now on no reference reaches the state.
    void End();
    /// The one of a state or of any of its coroutines.
    static World& Of(lua_State* state);
    /// The coroutine that called C++ last, or the main one.
    lua_State* Running() const;
    /// Whether C++ that this state has called has not returned yet.
    bool IsCalling() const;
    /// Lets Lua forget what no reference holds any more.
    void FreeSlots();

    lua_State* main;
    Ref<Object> life;                        // callbacks into the state end with it
    std::vector<std::weak_ptr<Slot>> slots;  // the first is never used
    std::vector<int> released;               // slots whose last reference has gone
    std::vector<int> unused;
    std::function<std::optional<std::string>(std::string_view)> loader;
};

}  // namespace runtime::lua::detail
