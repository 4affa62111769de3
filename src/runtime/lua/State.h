#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

#include "runtime/lua/Convert.h"

namespace runtime::lua {

/// Lua raised an error; the text is Lua's own, with its place.
class LuaError : public Error {
public:
    using Error::Error;
};

/// A Lua table or function that C++ keeps. Once its state is closed, it reads as absent.
class Reference {
public:
    Reference() = default;
    /// Takes the value on top of the stack off it.
    static Reference Pop(lua_State* state);

    explicit operator bool() const;  // there is something, and its state lives
    bool IsTable() const;
    bool IsFunction() const;
    /// Puts the value (nil when absent) on the stack.
    void Push(lua_State* state) const;
    /// The live state, or null.
    lua_State* State() const;

    // Tables. Lookups honour metatables.
    template <class T>
    std::optional<T> Get(std::string_view key) const;
    Reference Child(std::string_view key) const;
    template <class T>
    void Set(std::string_view key, const T& value) const;

    /// Calls a function; what Lua raises is thrown as LuaError. An absent function throws NullReferenceError.
    template <class Result = void, class... Arguments>
    Result Call(const Arguments&... arguments) const;

    friend bool operator==(const Reference& a, const Reference& b) { return a.slot_ == b.slot_; }

private:
    friend class State;
    struct Slot;
    std::shared_ptr<Slot> slot_;
};

/// One Lua world. Modules bound in the program are there from the start.
class State {
public:
    State();
    ~State();
    State(const State&) = delete;
    State& operator=(const State&) = delete;

    lua_State* Raw() const { return state_; }

    /// Compiles and runs; throws LuaError. `name` stands in error texts.
    void Run(std::string_view code, std::string_view name);
    /// `require` asks it for the text of a module; none lets the next way try.
    void SetLoader(std::function<std::optional<std::string>(std::string_view module)> loader);

    /// A missing global is logged as a warning and gives an absent reference.
    Reference Global(std::string_view name);
    template <class T>
    void SetGlobal(std::string_view name, const T& value);
    int64_t MemoryBytes() const;
    void Collect();
    void Close();

private:
    lua_State* state_ = nullptr;
};

/// Checks the stack's height when it goes: what was pushed since is taken off.
class StackGuard {
public:
    explicit StackGuard(lua_State* state) : state_(state), top_(lua_gettop(state)) {}
    ~StackGuard() { lua_settop(state_, top_); }
    StackGuard(const StackGuard&) = delete;
    StackGuard& operator=(const StackGuard&) = delete;

private:
    lua_State* state_;
    int top_;
};

}  // namespace runtime::lua
