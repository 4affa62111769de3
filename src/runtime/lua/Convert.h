#pragma once

#include <array>
#include <concepts>
#include <cstdint>
#include <lua.hpp>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "runtime/core/Types.h"
#include "runtime/lua/Userdata.h"

namespace runtime {
template <class Key, class Mapped, class Hash>
class OrderedMap;
}

namespace runtime::lua {

/// The Lua type that a parameter expects. It is used to choose among overloads.
enum class LuaType : char { None, Any, Bool, Number, String, Table, Function, FloatStruct, Object };

/// Converts a C++ type to and from Lua. `Read` throws ArgumentError if the value does not convert, and `index` must be
/// an absolute stack index. Numbers and strings convert into each other as in Lua, and strings may hold any bytes. A
/// runtime object is passed as a reference that reads as null once the object is destroyed. Vectors, quaternions,
/// colours and rectangles are userdata, which C++ modifies in place when it takes them by reference. Lists become new
/// 1-based tables.
template <class T>
struct Convert;

template <class T>
void Push(lua_State* state, const T& value) {
    Convert<T>::Push(state, value);
}
template <class T>
decltype(auto) Read(lua_State* state, int index) {
    return Convert<T>::Read(state, index);
}

namespace detail {

// Integers wrap between signed and unsigned: 4294967295 is -1 for an int32_t, and -1 is 4294967295 for a uint32_t.
// Values outside both ranges saturate.
int32_t ReadAnyInt(lua_State* state, int index);
inline int32_t ReadInt(lua_State* state, int index) {
    const lua_Integer whole = lua_tointeger(state, index);  // 0 also for a value that is not a number
    const auto result = static_cast<int32_t>(whole);
    const bool isValid = whole == result && (whole != 0 || lua_type(state, index) == LUA_TNUMBER);
    return isValid ? result : ReadAnyInt(state, index);
}
uint32_t ReadUInt(lua_State* state, int index);
int64_t ReadInt64(lua_State* state, int index);
uint64_t ReadUInt64(lua_State* state, int index);
void CheckNumber(lua_State* state, int index);  // throws if the value does not convert to a number
inline double ReadNumber(lua_State* state, int index) {
    const double number = lua_tonumber(state, index);  // 0 also for a value that is not a number
    if (number == 0) {
        CheckNumber(state, index);
    }
    return number;
}
inline bool ReadBool(lua_State* state, int index) {
    if (!lua_isboolean(state, index)) [[unlikely]] {
        ThrowWrongType(state, index, "boolean");
    }
    return lua_toboolean(state, index) != 0;
}
std::string_view ReadText(lua_State* state, int index);
std::string ReadString(lua_State* state, int index);
Value ReadValue(lua_State* state, int index);
void PushValue(lua_State* state, const Value& value);

/// Checks that there is a table at `index` and returns an estimate of its length. A list that C++ passed by reference
/// is first replaced by a table.
std::size_t BeginTable(lua_State* state, int index);
/// Pushes an element of the list and returns its stack index. Past the last element it pushes nothing and returns 0.
int PushElement(lua_State* state, int list, int element);
[[noreturn]] void ThrowTooShort(std::size_t wanted, std::size_t found);

template <class T>
concept IsMap = requires {
    typename T::key_type;
    typename T::mapped_type;
};

}  // namespace detail

template <>
struct Convert<bool> {
    static constexpr LuaType kLuaType = LuaType::Bool;
    static void Push(lua_State* state, bool value) { lua_pushboolean(state, value); }
    static bool Read(lua_State* state, int index) { return detail::ReadBool(state, index); }
};

template <class T>
requires(std::integral<T> || std::is_enum_v<T>) struct Convert<T> {
    static constexpr LuaType kLuaType = LuaType::Number;
    static void Push(lua_State* state, T value) { lua_pushnumber(state, static_cast<double>(value)); }
    static T Read(lua_State* state, int index) {
        constexpr bool isSigned = static_cast<T>(-1) < static_cast<T>(0);
        if constexpr (sizeof(T) == 8) {
            if constexpr (isSigned) {
                return static_cast<T>(detail::ReadInt64(state, index));
            } else {
                return static_cast<T>(detail::ReadUInt64(state, index));
            }
        } else if constexpr (isSigned) {
            return static_cast<T>(detail::ReadInt(state, index));
        } else {
            return static_cast<T>(detail::ReadUInt(state, index));
        }
    }
};

template <WrapsNumber T>
struct Convert<T> : Convert<typename T::Number> {
    static T Read(lua_State* state, int index) { return T(Convert<typename T::Number>::Read(state, index)); }
};

template <std::floating_point T>
struct Convert<T> {
    static constexpr LuaType kLuaType = LuaType::Number;
    static void Push(lua_State* state, T value) { lua_pushnumber(state, value); }
    static T Read(lua_State* state, int index) { return static_cast<T>(detail::ReadNumber(state, index)); }
};

template <>
struct Convert<std::string_view> {
    static constexpr LuaType kLuaType = LuaType::String;
    static void Push(lua_State* state, std::string_view value) { lua_pushlstring(state, value.data(), value.size()); }
    /// The view is valid while the Lua string is on the stack.
    static std::string_view Read(lua_State* state, int index) { return detail::ReadText(state, index); }
};
template <>
struct Convert<std::string> : Convert<std::string_view> {
    static std::string Read(lua_State* state, int index) { return detail::ReadString(state, index); }
};
template <std::size_t N>
struct Convert<char[N]> {  // a literal
    static void Push(lua_State* state, const char* text) { lua_pushstring(state, text); }
};
template <>
struct Convert<const char*> : Convert<char[1]> {};
/// Bytes are a string in Lua.
template <>
struct Convert<std::vector<uint8_t>> {
    static constexpr LuaType kLuaType = LuaType::String;
    static void Push(lua_State* state, const std::vector<uint8_t>& bytes) {
        lua_pushlstring(state, reinterpret_cast<const char*>(bytes.data()), bytes.size());
    }
    static std::vector<uint8_t> Read(lua_State* state, int index) {
        const std::string_view text = detail::ReadText(state, index);
        return {text.begin(), text.end()};
    }
};

/// Nil or a missing argument converts to an empty optional.
template <class T>
struct Convert<std::optional<T>> {
    static constexpr LuaType kLuaType = Convert<T>::kLuaType;
    static void Push(lua_State* state, const std::optional<T>& value) {
        if (value) {
            Convert<T>::Push(state, *value);
        } else {
            lua_pushnil(state);
        }
    }
    static std::optional<T> Read(lua_State* state, int index) {
        return lua_isnoneornil(state, index) ? std::optional<T>() : Convert<T>::Read(state, index);
    }
};

/// A value of any kind. A packed list or record is passed as a reference: Lua reads a list with `Count` and 0-based
/// indexes, reads a record by field name, and can pass either back to C++.
template <>
struct Convert<Value> {
    static constexpr LuaType kLuaType = LuaType::Any;
    static void Push(lua_State* state, const Value& value) { detail::PushValue(state, value); }
    static Value Read(lua_State* state, int index) { return detail::ReadValue(state, index); }
};

/// An argument that is not converted, for a function that uses Lua's C interface on it. Valid during the call.
struct StackValue {
    lua_State* state;
    int index;
};
template <>
struct Convert<StackValue> {
    static constexpr LuaType kLuaType = LuaType::Any;
    static StackValue Read(lua_State* state, int index) { return {state, index}; }
};

/// Vectors and other float structs. Unless the parameter is a reference, Lua may also pass an array of numbers.
template <class T>
requires(kFloatStruct<T> != FloatStruct::None) struct Convert<T> {
    static constexpr LuaType kLuaType = LuaType::FloatStruct;
    static void Push(lua_State* state, const T& value) {
        *reinterpret_cast<T*>(detail::PushFloatStruct(state, kFloatStruct<T>)) = value;
    }
    static T Read(lua_State* state, int index) {
        T value;
        detail::ReadFloatStruct(state, index, kFloatStruct<T>, reinterpret_cast<float*>(&value));
        return value;
    }
    static T& ReadInPlace(lua_State* state, int index) {
        return *reinterpret_cast<T*>(detail::FloatStructAt(state, index, kFloatStruct<T>));
    }
};

// Runtime objects, and objects that Lua and C++ share. Null converts to and from nil.
template <class T>
requires std::derived_from<std::remove_const_t<T>, Object>
struct Convert<T*> {
    static constexpr LuaType kLuaType = LuaType::Object;
    static void Push(lua_State* state, T* object) {
        detail::PushObject(state, const_cast<std::remove_const_t<T>*>(object));
    }
    static T* Read(lua_State* state, int index) {
        return static_cast<T*>(detail::ReadObject(state, index, TypeOf<std::remove_const_t<T>>()));
    }
};
template <class T>
struct Convert<Ref<T>> {
    static constexpr LuaType kLuaType = LuaType::Object;
    static void Push(lua_State* state, const Ref<T>& object) { detail::PushObject(state, object.Get()); }
    static Ref<T> Read(lua_State* state, int index) { return Convert<T*>::Read(state, index); }
};
template <std::derived_from<Shared> T>
struct Convert<std::shared_ptr<T>> {
    static constexpr LuaType kLuaType = LuaType::Object;
    static void Push(lua_State* state, const std::shared_ptr<T>& object) { detail::PushShared(state, object); }
    static std::shared_ptr<T> Read(lua_State* state, int index) {
        const std::shared_ptr<Shared>* shared = detail::ReadShared(state, index);
        std::shared_ptr<T> object = shared != nullptr ? std::dynamic_pointer_cast<T>(*shared) : nullptr;
        if (shared != nullptr && object == nullptr) {
            detail::ThrowWrongType(state, index, TypeOf<T>().Name().c_str());
        }
        return object;
    }
};
/// An object passed by reference, or used as the target of a method call. Nil is an error.
template <class T>
requires(std::derived_from<T, Object> || std::derived_from<T, Shared>) struct Convert<T> {
    static constexpr LuaType kLuaType = LuaType::Object;
    static T& Read(lua_State* state, int index) {
        T* object;
        if constexpr (std::derived_from<T, Object>) {
            object = Convert<T*>::Read(state, index);
        } else {
            object = Convert<std::shared_ptr<T>>::Read(state, index).get();
        }
        if (object == nullptr) {
            detail::ThrowNoObject(state, index);
        }
        return *object;
    }
    static T& ReadInPlace(lua_State* state, int index) { return Read(state, index); }
};

namespace detail {

template <class T, class List>
void PushList(lua_State* state, const List& list) {
    lua_createtable(state, static_cast<int>(list.size()), 0);
    int index = 0;
    for (const T& element : list) {
        Convert<T>::Push(state, element);
        lua_rawseti(state, -2, ++index);
    }
}

}  // namespace detail

// Lists become new 1-based tables. A list from Lua ends before its first nil.
template <class T>
struct Convert<std::span<const T>> {
    static constexpr LuaType kLuaType = LuaType::Table;
    static void Push(lua_State* state, std::span<const T> list) { detail::PushList<T>(state, list); }
};
template <class T>
struct Convert<std::vector<T>> {
    static_assert(!std::same_as<T, std::string_view>, "The texts would not outlive their reading.");
    static constexpr LuaType kLuaType = LuaType::Table;
    static void Push(lua_State* state, const std::vector<T>& list) { detail::PushList<T>(state, list); }
    static std::vector<T> Read(lua_State* state, int index) {
        std::vector<T> list;
        list.reserve(detail::BeginTable(state, index));
        for (int i = 1; const int top = detail::PushElement(state, index, i); ++i) {
            list.push_back(Convert<T>::Read(state, top));
            lua_settop(state, top - 1);
        }
        return list;
    }
};
/// Extra elements are ignored; too few elements are an error.
template <class T, std::size_t N>
struct Convert<std::array<T, N>> {
    static constexpr LuaType kLuaType = LuaType::Table;
    static void Push(lua_State* state, const std::array<T, N>& list) { Convert<std::span<const T>>::Push(state, list); }
    static std::array<T, N> Read(lua_State* state, int index) {
        std::array<T, N> list;
        detail::BeginTable(state, index);
        for (std::size_t i = 0; i < N; ++i) {
            const int top = detail::PushElement(state, index, static_cast<int>(i) + 1);
            if (top == 0) {
                detail::ThrowTooShort(N, i);
            }
            list[i] = Convert<T>::Read(state, top);
            lua_settop(state, top - 1);
        }
        return list;
    }
};

namespace detail {

/// The conversion that standard maps and OrderedMap share.
template <class Map, class Key, class Mapped>
struct ConvertMap {
    static constexpr LuaType kLuaType = LuaType::Table;
    static void Push(lua_State* state, const Map& map) {
        lua_newtable(state);
        for (const auto& [key, mapped] : map) {
            Convert<Key>::Push(state, key);
            Convert<Mapped>::Push(state, mapped);
            lua_rawset(state, -3);
        }
    }
    static Map Read(lua_State* state, int index) {
        Map map;
        BeginTable(state, index);
        lua_pushnil(state);
        const int top = lua_gettop(state);
        while (lua_next(state, index) != 0) {
            lua_pushvalue(state, top);  // read a copy: converting a number key to a string would break lua_next
            Key key = Convert<Key>::Read(state, top + 2);
            if constexpr (IsMap<Map>) {
                map.insert_or_assign(std::move(key), Convert<Mapped>::Read(state, top + 1));
            } else {
                map.Set(std::move(key), Convert<Mapped>::Read(state, top + 1));
            }
            lua_settop(state, top);
        }
        return map;
    }
};

}  // namespace detail

template <detail::IsMap T>
struct Convert<T> : detail::ConvertMap<T, typename T::key_type, typename T::mapped_type> {};
template <class Key, class Mapped, class Hash>
struct Convert<OrderedMap<Key, Mapped, Hash>> : detail::ConvertMap<OrderedMap<Key, Mapped, Hash>, Key, Mapped> {};

}  // namespace runtime::lua
