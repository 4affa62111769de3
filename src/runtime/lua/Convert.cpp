#include "runtime/lua/Convert.h"

#include <algorithm>

#include "runtime/core/Numbers.h"
#include "runtime/lua/Reference.h"

namespace runtime::lua::detail {

void ThrowWrongType(lua_State* state, int index, const char* expected) {
    throw ArgumentError(std::string(expected) + " expected, got " +
                        (lua_isnone(state, index) ? "no value" : luaL_typename(state, index)));
}

void ThrowTooShort(std::size_t wanted, std::size_t found) {
    throw ArgumentError(std::to_string(wanted) + " elements expected, got " + std::to_string(found));
}

void CheckNumber(lua_State* state, int index) {
    if (lua_type(state, index) != LUA_TNUMBER && lua_isnumber(state, index) == 0) {
        ThrowWrongType(state, index, "number");
    }
}

int32_t ReadAnyInt(lua_State* state, int index) {
    const double number = ReadNumber(state, index);
    if (number > -2147483649.0 && number < 2147483648.0) [[likely]] {
        return static_cast<int32_t>(number);
    }
    return number > 0 && number < 4294967296.0 ? static_cast<int32_t>(ToUInt(number)) : ToInt(number);
}

uint32_t ReadUInt(lua_State* state, int index) {
    const double number = ReadNumber(state, index);
    if (number > -1.0 && number < 4294967296.0) [[likely]] {
        return static_cast<uint32_t>(number);
    }
    return number < 0 && number >= -2147483648.0 ? static_cast<uint32_t>(ToInt(number)) : ToUInt(number);
}

int64_t ReadInt64(lua_State* state, int index) {
    return ToInt64(ReadNumber(state, index));
}

uint64_t ReadUInt64(lua_State* state, int index) {
    constexpr double kHalf = 9223372036854775808.0;
    const double number = ReadNumber(state, index);
    if (number < kHalf) {
        return static_cast<uint64_t>(ToInt64(number));
    }
    return number < 2 * kHalf ? static_cast<uint64_t>(number) : number > 0 ? UINT64_MAX : 0;
}

std::string_view ReadText(lua_State* state, int index) {
    std::size_t length = 0;
    const char* text = lua_tolstring(state, index, &length);
    if (text == nullptr) [[unlikely]] {
        ThrowWrongType(state, index, "string");
    }
    return {text, length};
}

std::string ReadString(lua_State* state, int index) {
    return std::string(ReadText(state, index));
}

Value ReadValue(lua_State* state, int index) {
    switch (lua_type(state, index)) {
        case LUA_TNONE:
        case LUA_TNIL: return Value();
        case LUA_TBOOLEAN: return Value(lua_toboolean(state, index) != 0);
        case LUA_TNUMBER: return Value(static_cast<double>(lua_tonumber(state, index)));
        case LUA_TSTRING: return Value(ReadText(state, index));
        case LUA_TUSERDATA: return ReadUserdata(state, index);
        default: return Value::Pack(Convert<Reference>::Read(state, index));
    }
}

void PushValue(lua_State* state, const Value& value) {
    const auto pushAs = [&]<class T>(const T* content) {
        if (content != nullptr) {
            lua::Push(state, *content);
        }
        return content != nullptr;
    };
    if (value.IsNone()) {
        lua_pushnil(state);
    } else if (Object* object = value.AsObject()) {
        PushObject(state, object);
    } else if (!pushAs(value.If<bool>()) && !pushAs(value.If<int32_t>()) && !pushAs(value.If<double>()) &&
               !pushAs(value.If<std::string>()) && !pushAs(value.If<float>()) && !pushAs(value.If<uint32_t>()) &&
               !pushAs(value.If<int64_t>()) && !pushAs(value.If<Vec3>()) && !pushAs(value.If<Vec2>()) &&
               !pushAs(value.If<Vec4>()) && !pushAs(value.If<Color>()) && !pushAs(value.If<Quat>()) &&
               !pushAs(value.If<Rect>()) && !pushAs(value.If<Reference>())) {
        PushPacked(state, value);
    }
}

std::size_t BeginTable(lua_State* state, int index) {
    if (lua_checkstack(state, LUA_MINSTACK) == 0) {
        throw ArgumentError("too deep a table");
    }
    if (lua_istable(state, index)) [[likely]] {
        return std::min<std::size_t>(lua_objlen(state, index), 256);  // a table with holes may claim any length
    }
    const Value* list = PackedAt(state, index);
    if (list == nullptr || list->Kind().GetKind() != Type::Kind::List) {
        ThrowWrongType(state, index, "table");
    }
    const Type& type = list->Kind();
    void* address = const_cast<void*>(list->PackedAddress());
    const std::size_t count = type.Count(address);
    lua_createtable(state, static_cast<int>(count), 0);
    for (std::size_t i = 0; i < count; ++i) {
        PushValue(state, type.Element().Read(type.At(address, i)));
        lua_rawseti(state, -2, static_cast<int>(i) + 1);
    }
    lua_replace(state, index);
    return count;
}

int PushElement(lua_State* state, int list, int element) {
    lua_rawgeti(state, list, element);
    if (lua_isnil(state, -1)) {
        lua_pop(state, 1);
        return 0;
    }
    return lua_gettop(state);
}

}  // namespace runtime::lua::detail
