#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "runtime/lua/Reference.h"

namespace runtime::lua {

/// Owns one Lua state. All modules declared with `lua::Module` are bound when it is created.
class State {
public:
    State();
    /// Closes the state.
    ~State();
    State(const State&) = delete;
    State& operator=(const State&) = delete;

    lua_State* Raw() const { return state_; }

    /// Compiles and runs a chunk, and throws LuaError on failure. `name` appears in error messages.
    void Run(std::string_view code, std::string_view name);
    /// Sets the function that `require` asks for a module's source. If it returns nothing, Lua's other loaders are
    /// tried, and `searched` gives the lines that the error for a missing module shows for this loader.
    void SetLoader(std::function<std::optional<std::string>(std::string_view module)> loader,
                   std::function<std::string(std::string_view module)> searched = nullptr);
    /// Loads a module as a script's `require` does, and throws LuaError on failure.
    void Require(std::string_view module);
    /// Binds all modules again, which restores the functions that scripts have replaced.
    void BindModules();
    /// Lets `require` find "cjson" and "cjson.safe".
    void OpenJson();

    /// A missing global is logged as a warning and gives an absent reference.
    Reference Global(std::string_view name);
    /// The table of globals. Use `Set` on it to create or change a global.
    Reference Globals();

    /// Call once per frame. Frees values that C++ no longer refers to, and logs a warning if the stack is not empty.
    void Update();
    int64_t MemoryBytes() const;
    void Collect();
    /// Closes the state, which makes all references into it absent. Throws if Lua is currently calling into C++.
    void Close();
    /// Whether Lua is currently calling into C++.
    bool IsCalling() const;
    /// Makes all references into the state absent now, for a state that cannot be closed yet.
    void ReleaseReferences();

    /// Whether the linked LuaJIT stores 64-bit addresses in its objects.
    static bool Has64BitReferences();

private:
    detail::World& Open() const;  // throws once the state is closed

    lua_State* state_ = nullptr;
    std::unique_ptr<detail::World> world_;
};

}  // namespace runtime::lua
