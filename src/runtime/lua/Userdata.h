#pragma once

#include <lua.hpp>
#include <memory>

#include "runtime/core/Types.h"
#include "runtime/math/Shapes.h"

namespace runtime::lua {

/// Base of plain classes whose objects Lua and C++ hold together: a pick result, an open accessor. The described
/// fields are readable and writable in Lua, and the functions of the module that names the class are its methods.
class Shared {
public:
    virtual ~Shared() = default;
    /// TypeOf of the exact class.
    virtual const Type& ExactType() const = 0;
};

/// The structures of floats that are one value each in Lua, with their fields by name.
enum class Numbers : char { Vec2, Vec3, Vec4, Quat, Color, Rect, None };
template <class T>
inline constexpr Numbers kNumbers = Numbers::None;
template <>
inline constexpr Numbers kNumbers<Vec2> = Numbers::Vec2;
template <>
inline constexpr Numbers kNumbers<Vec3> = Numbers::Vec3;
template <>
inline constexpr Numbers kNumbers<Vec4> = Numbers::Vec4;
template <>
inline constexpr Numbers kNumbers<Quat> = Numbers::Quat;
template <>
inline constexpr Numbers kNumbers<Color> = Numbers::Color;
template <>
inline constexpr Numbers kNumbers<Rect> = Numbers::Rect;

namespace detail {

[[noreturn]] void ThrowWrongType(lua_State* state, int index, const char* expected);
[[noreturn]] void ThrowNoObject(lua_State* state, int index);

void AddNumbersMetatables(lua_State* state);
bool IsNumbers(lua_State* state, int index);
/// A new value on the stack, for the caller to fill.
float* PushNumbers(lua_State* state, Numbers kind);
/// The value itself, to be read or changed in place.
float* NumbersAt(lua_State* state, int index, Numbers kind);
void ReadNumbers(lua_State* state, int index, Numbers kind, float* to);

/// The same object is the same value in Lua for as long as Lua holds it.
void PushObject(lua_State* state, Object* object);
Object* ReadObject(lua_State* state, int index, const Type& wanted);
void PushShared(lua_State* state, std::shared_ptr<Shared> object);
/// Null for nil.
const std::shared_ptr<Shared>* ReadShared(lua_State* state, int index);

/// A packed value, as a reference that Lua can read but not change.
void PushPacked(lua_State* state, const Value& value);
const Value* PackedAt(lua_State* state, int index);
/// An object or a structure of floats at `index`; none for every other kind.
Value ReadUserdata(lua_State* state, int index);

}  // namespace detail

}  // namespace runtime::lua
