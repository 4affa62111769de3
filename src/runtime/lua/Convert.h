#pragma once

#include <lua.hpp>

#include "runtime/core/Types.h"
#include "runtime/math/Shapes.h"

namespace runtime::lua {

/// How a C++ type passes to and from Lua. `Read` throws ArgumentError for what does not convert; `index` is never
/// relative. Numbers and strings convert into each other as Lua does it; strings carry any bytes; a runtime object
/// travels as a reference that reads as nil once it is destroyed; vectors, colours and rectangles are one value each,
/// shared with C++ when passed by reference; lists become new tables from 1.
template <class T>
struct Convert;

template <class T>
void Push(lua_State* state, const T& value) {
    Convert<std::remove_cvref_t<T>>::Push(state, value);
}
template <class T>
decltype(auto) Read(lua_State* state, int index) {
    return Convert<T>::Read(state, index);
}

}  // namespace runtime::lua
