#pragma once

#include <memory>
#include <optional>
#include <string_view>

#include "runtime/core/Delegate.h"
#include "runtime/lua/Convert.h"

namespace runtime::lua {

/// An error raised by Lua. The message is Lua's own, including the source position and traceback.
class LuaError : public Error {
public:
    using Error::Error;
};

/// Restores the height of the Lua stack when it goes out of scope.
class StackGuard {
public:
    explicit StackGuard(lua_State* state) : state_(state), top_(lua_gettop(state)) {}
    ~StackGuard() { lua_settop(state_, top_); }
    StackGuard(const StackGuard&) = delete;
    StackGuard& operator=(const StackGuard&) = delete;

    int Top() const { return top_; }

private:
    lua_State* state_;
    int top_;
};

namespace detail {

struct World;
struct Slot;

/// A call from C++ into Lua.
class Invocation {
public:
    explicit Invocation(const Slot* function);
    /// Calls the function `name` of the table, which may be inherited through a metatable.
    Invocation(const Slot* table, std::string_view name);

    template <class Result, class... Arguments>
    Result With(const Arguments&... arguments) {
        static_assert(!std::is_same_v<Result, std::string_view>, "The text would not outlive the call.");
        (lua::Push(state_, arguments), ...);
        Run(sizeof...(Arguments), std::is_void_v<Result> ? 0 : 1);
        if constexpr (std::is_same_v<Result, bool>) {
            return lua_toboolean(state_, -1) != 0;  // a function that returns nothing counts as false
        } else if constexpr (!std::is_void_v<Result>) {
            return ReadResult<Result>();
        }
    }

private:
    template <class Result>
    Result ReadResult() {
        try {
            return Convert<Result>::Read(state_, lua_gettop(state_));
        } catch (const ArgumentError& error) {
            ThrowBadResult(error);
        }
    }
    void Run(int arguments, int results);
    [[noreturn]] static void ThrowBadResult(const std::exception& error);

    lua_State* state_;
    StackGuard guard_;
};

/// Keeps one Lua value alive for C++. Each value has only one slot, so references to the same value compare equal.
struct Slot {
    Slot(World* world, int index, int type) : world(world), index(index), type(type) {}
    ~Slot();
    Slot(const Slot&) = delete;
    Slot& operator=(const Slot&) = delete;

    /// The member function that a Delegate to a Lua function calls.
    template <class Result, class... Arguments>
    Result Call(Arguments... arguments) {
        return world != nullptr ? Invocation(this).With<Result>(arguments...) : Result();
    }

    World* world;  // null once the state is closed
    int index;
    int type;
};

/// The slot of the value at `index`; null for nil.
std::shared_ptr<Slot> SlotOf(lua_State* state, int index);
/// Returns an object that is destroyed when the state is closed.
Ref<Object> LifeOf(lua_State* state);

}  // namespace detail

/// A reference from C++ to a Lua table or function. References to the same value are equal. A reference becomes absent
/// (false) when its state is closed.
class Reference {
public:
    Reference() = default;
    /// Refers to the value at an absolute stack index.
    Reference(lua_State* state, int index) : slot_(detail::SlotOf(state, index)) {}
    /// Pops the top of the stack and returns a reference to it. Nil gives an absent reference.
    static Reference Pop(lua_State* state);

    explicit operator bool() const { return slot_ != nullptr && slot_->world != nullptr; }
    bool IsTable() const { return *this && slot_->type == LUA_TTABLE; }
    /// Pushes the value, or nil if the reference is absent.
    void Push(lua_State* state) const;

    /// Reads a field, honouring metatables, and returns nothing for nil. An absent table throws NullReferenceError.
    template <class T>
    std::optional<T> Get(std::string_view key) const {
        const Lookup found(*this, key);
        return Convert<std::optional<T>>::Read(found.state, lua_gettop(found.state));
    }
    Reference Child(std::string_view key) const;
    /// Like `Child`, but a value that is not a function throws ArgumentError.
    Reference FindFunction(std::string_view key) const;
    /// Writes a field without invoking metamethods.
    template <class T>
    void Set(std::string_view key, const T& value) const {
        const Raw table(*this);
        lua::Push(table.state, key);
        lua::Push(table.state, value);
        lua_rawset(table.state, table.index);
    }
    /// Writes the first `count` elements of the list at consecutive integer keys from `firstKey`, without invoking
    /// metamethods. Other entries are unchanged. With a count of 0 the table is not accessed and may be absent.
    template <class List>
    void Fill(const List& list, int count, int firstKey = 0) const {
        if (count > 0 && static_cast<std::size_t>(count) > list.size()) {
            throw IndexError();
        }
        const auto at = [&list](int i) -> decltype(auto) {
            if constexpr (std::is_same_v<typename List::value_type, bool>) {
                return static_cast<bool>(list[i]);  // std::vector<bool> returns a proxy
            } else {
                return list[i];
            }
        };
        FillWith(count, at, firstKey);
    }
    /// The same with the values that `valueAt` returns for 0 to `count` - 1.
    template <class ValueAt>
    void FillWith(int count, const ValueAt& valueAt, int firstKey = 0) const {
        if (count <= 0) {
            return;
        }
        const Raw table(*this);
        for (int i = 0; i < count; ++i) {
            lua::Push(table.state, valueAt(i));
            lua_rawseti(table.state, table.index, firstKey + i);
        }
    }

    /// Calls the function. A Lua error is thrown as LuaError. Calling anything but a function throws
    /// NullReferenceError.
    template <class Result = void, class... Arguments>
    Result Call(const Arguments&... arguments) const {
        return detail::Invocation(slot_.get()).With<Result>(arguments...);
    }
    /// Calls a function of this table by its name, without keeping a reference to it.
    template <class Result = void, class... Arguments>
    Result CallField(std::string_view name, const Arguments&... arguments) const {
        return detail::Invocation(slot_.get(), name).With<Result>(arguments...);
    }

    friend bool operator==(const Reference& a, const Reference& b) { return a.slot_ == b.slot_; }

private:
    /// Keeps the table on the Lua stack while it is in scope.
    struct Raw {
        explicit Raw(const Reference& table);
        lua_State* state;
        StackGuard guard;
        int index;
    };
    /// Also pushes one field of the table.
    struct Lookup : Raw {
        Lookup(const Reference& table, std::string_view key);
    };

    std::shared_ptr<detail::Slot> slot_;
};

template <>
struct Convert<Reference> {
    static constexpr LuaType kLuaType = LuaType::Table;
    static void Push(lua_State* state, const Reference& value) { value.Push(state); }
    static Reference Read(lua_State* state, int index) { return Reference(state, index); }
};

/// Converts a Lua function to a delegate. The same function gives equal delegates, and nil gives an empty one.
template <class Result, class... Arguments>
struct Convert<Delegate<Result(Arguments...)>> {
    static constexpr LuaType kLuaType = LuaType::Function;
    static Delegate<Result(Arguments...)> Read(lua_State* state, int index) {
        if (lua_isnil(state, index)) {
            return {};
        }
        if (!lua_isfunction(state, index)) {
            detail::ThrowWrongType(state, index, "function");
        }
        return SharedBound<&detail::Slot::Call<Result, Arguments...>>{detail::SlotOf(state, index),
                                                                      detail::LifeOf(state)};
    }
};

}  // namespace runtime::lua
