#pragma once

#include <lua.hpp>
#include <memory>

#include "runtime/core/Types.h"
#include "runtime/math/Shapes.h"

namespace runtime::lua {

/// Base of plain classes whose objects are owned jointly by Lua and C++, such as a pick result or an open accessor. Lua
/// can read and write the described fields, and call the functions of the class's module as methods.
class Shared {
public:
    virtual ~Shared() = default;
    /// Returns TypeOf of the most derived class.
    virtual const Type& ExactType() const = 0;
};

/// The structs of floats that Lua holds as userdata with named fields.
enum class FloatStruct : char { Vec2, Vec3, Vec4, Quat, Color, Rect, None };
template <class T>
inline constexpr FloatStruct kFloatStruct = FloatStruct::None;
template <>
inline constexpr FloatStruct kFloatStruct<Vec2> = FloatStruct::Vec2;
template <>
inline constexpr FloatStruct kFloatStruct<Vec3> = FloatStruct::Vec3;
template <>
inline constexpr FloatStruct kFloatStruct<Vec4> = FloatStruct::Vec4;
template <>
inline constexpr FloatStruct kFloatStruct<Quat> = FloatStruct::Quat;
template <>
inline constexpr FloatStruct kFloatStruct<Color> = FloatStruct::Color;
template <>
inline constexpr FloatStruct kFloatStruct<Rect> = FloatStruct::Rect;

namespace detail {

[[noreturn]] void ThrowWrongType(lua_State* state, int index, const char* expected);
[[noreturn]] void ThrowNoObject(lua_State* state, int index);

void AddFloatStructMetatables(lua_State* state);
bool IsFloatStruct(lua_State* state, int index);
/// Pushes a new userdata and returns its floats for the caller to fill.
float* PushFloatStruct(lua_State* state, FloatStruct kind);
/// Returns the floats inside the userdata at `index`, which may be modified in place.
float* FloatStructAt(lua_State* state, int index, FloatStruct kind);
void ReadFloatStruct(lua_State* state, int index, FloatStruct kind, float* to);

/// Pushing the same object again gives the same Lua value, as long as Lua still refers to it.
void PushObject(lua_State* state, Object* object);
Object* ReadObject(lua_State* state, int index, const Type& wanted);
void PushShared(lua_State* state, std::shared_ptr<Shared> object);
/// Returns null for nil.
const std::shared_ptr<Shared>* ReadShared(lua_State* state, int index);

/// Pushes a packed value as a read-only reference.
void PushPacked(lua_State* state, const Value& value);
const Value* PackedAt(lua_State* state, int index);
/// Returns the object or float struct at `index`, or none for any other value.
Value ReadUserdata(lua_State* state, int index);

}  // namespace detail

}  // namespace runtime::lua
