#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "runtime/lua/Reference.h"

namespace runtime::lua {

/// One Lua world. The modules bound in the program are there from the start.
class State {
public:
    State();
    /// Closes it.
    ~State();
    State(const State&) = delete;
    State& operator=(const State&) = delete;

    lua_State* Raw() const { return state_; }

    /// Compiles and runs; throws LuaError. `name` stands in error texts.
    void Run(std::string_view code, std::string_view name);
    /// `require` asks it for the text of a module; none lets the next way try.
    void SetLoader(std::function<std::optional<std::string>(std::string_view module)> loader);
    /// Lets `require` find "cjson" and "cjson.safe".
    void OpenJson();

    /// A missing global is logged as a warning and gives an absent reference.
    Reference Global(std::string_view name);
    /// The table of all globals; `Set` on it makes or changes one.
    Reference Globals();

    /// Once per frame: frees what references have let go, and logs a warning when calls left something on the stack.
    void Update();
    int64_t MemoryBytes() const;
    void Collect();
    /// References into the state read as absent from now on. Throws while Lua waits for C++ that it has called.
    void Close();

private:
    detail::World& Open() const;  // throws once the state is closed

    lua_State* state_ = nullptr;
    std::unique_ptr<detail::World> world_;
};

}  // namespace runtime::lua
