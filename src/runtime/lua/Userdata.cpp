/*
 * Turns C++ values into Lua userdata and back: structs of floats, engine objects, jointly owned
 * objects and packed values. A push function allocates a Box header with the value right behind
 * it, constructs or fills the value there, and attaches a metatable whose callbacks serve field
 * access and text. Readers and callbacks go through BoxAt, which rejects userdata of other
 * libraries, and check the header's content before touching the value. Metatables live in the Lua
 * registry, made in advance for float structs and on first use for the rest.
 */
#include "runtime/lua/Userdata.h"

#include <algorithm>
#include <new>

#include "runtime/lua/Function.h"
#include "runtime/lua/Module.h"
#include "runtime/lua/Reference.h"
#include "runtime/lua/World.h"

namespace runtime::lua::detail {

namespace {

constexpr char kMark = 0;  // its address distinguishes our userdata from those of other libraries

// Tells which C++ value follows the header, and so which destructor Release must run. Nothing
// marks a value already destroyed.
enum class Content : char { FloatStruct, Object, Shared, Packed, Nothing };

/// The header at the start of each of our userdata.
struct Box {
    const char* mark;
    Content content;
    FloatStruct numbers;

    template <class T>
    T& As() {
        // The value starts right behind the header, so T must match `content`, and NewBox must
        // have been given room for it.
        return *reinterpret_cast<T*>(this + 1);
    }
};

struct NumbersKind {
    const char* name;
    int count;
    // The order gives the offset: field i names float i of the struct, so `width` of a Rect is
    // float 2.
    std::string_view fields[4];
    std::string (*text)(const float* values);
};

template <class T>
std::string TextOf(const float* values) {
    return ToText(*reinterpret_cast<const T*>(values));
}

// Indexed by FloatStruct, so the rows must keep the enumerators' order. FloatStruct::None has no
// row and must not reach KindOf.
constexpr NumbersKind kKinds[] = {
    {"Vec2", 2, {"x", "y"}, &TextOf<Vec2>},
    {"Vec3", 3, {"x", "y", "z"}, &TextOf<Vec3>},
    {"Vec4", 4, {"x", "y", "z", "w"}, &TextOf<Vec4>},
    {"Quat", 4, {"x", "y", "z", "w"}, &TextOf<Quat>},
    {"Color", 4, {"r", "g", "b", "a"}, &TextOf<Color>},
    {"Rect", 4, {"x", "y", "width", "height"}, &TextOf<Rect>},
};

const NumbersKind& KindOf(FloatStruct numbers) {
    return kKinds[static_cast<int>(numbers)];
}

// The value behind the header is still raw memory here. Callers with a destructor to run construct
// it before SetMetatable adds __gc, because from then on the collector may call Release.
Box* NewBox(lua_State* state, Content content, std::size_t size) {
    Box* box = static_cast<Box*>(lua_newuserdata(state, sizeof(Box) + size));
    *box = {&kMark, content, FloatStruct::None};
    return box;
}

Box* BoxAt(lua_State* state, int index) {
    // The length is tested before the mark is read, so that a smaller userdata of another library
    // is not read past its end.
    if (lua_type(state, index) != LUA_TUSERDATA || lua_objlen(state, index) < sizeof(Box)) {
        return nullptr;
    }
    Box* box = static_cast<Box*>(lua_touserdata(state, index));
    return box->mark == &kMark ? box : nullptr;
}

int Release(lua_State* state) {
    Box* box = BoxAt(state, 1);
    if (box != nullptr) {
        // Marking the box as empty first makes a second call do nothing, and lets later reads see
        // that the value is gone.
        switch (std::exchange(box->content, Content::Nothing)) {
            case Content::Object: std::destroy_at(&box->As<Ref<Object>>()); break;
            case Content::Shared: std::destroy_at(&box->As<std::shared_ptr<Shared>>()); break;
            case Content::Packed: std::destroy_at(&box->As<Value>()); break;
            case Content::FloatStruct:
            case Content::Nothing: break;
        }
    }
    return 0;
}

std::string NameOf(const Type& type) {
    return type.Name().empty() ? "object" : std::string(type.ShortName());
}

// Structures of floats.

/// The float that the key at index 2 names; raises a Lua error when there is none.
float* FieldOf(lua_State* state) {
    Box* box = BoxAt(state, 1);
    std::size_t length = 0;
    const char* key = lua_tolstring(state, 2, &length);
    if (box != nullptr && box->content == Content::FloatStruct && key != nullptr) {
        const NumbersKind& kind = KindOf(box->numbers);
        for (int i = 0; i < kind.count; ++i) {
            if (kind.fields[i] == std::string_view(key, length)) {
                return &box->As<float>() + i;
            }
        }
        // luaL_error does not return and may jump past C++ destructors, so this function keeps
        // only plain locals.
        luaL_error(state, "a %s has no field '%s'", kind.name, key);
    }
    luaL_error(state, "a field name expected");
    return nullptr;
}

int ReadNumbersField(lua_State* state) {
    lua_pushnumber(state, *FieldOf(state));
    return 1;
}

// Changes the floats in place, so every Lua variable that holds this userdata sees the new value.
// Lua's double is narrowed to float: 0.1 reads back as about 0.100000001.
int WriteNumbersField(lua_State* state) {
    *FieldOf(state) = static_cast<float>(luaL_checknumber(state, 3));
    return 0;
}

int NumbersEqual(lua_State* state) {
    Box* a = BoxAt(state, 1);
    Box* b = BoxAt(state, 2);
    // Only `a` needs the content check: other boxes carry FloatStruct::None, so equal `numbers`
    // mean that `b` holds floats as well. The check must also precede KindOf.
    lua_pushboolean(state,
                    a != nullptr && b != nullptr && a->numbers == b->numbers && a->content == Content::FloatStruct &&
                        std::equal(&a->As<float>(), &a->As<float>() + KindOf(a->numbers).count, &b->As<float>()));
    return 1;
}

int NumbersText(lua_State* state) {
    return Protected(state, nullptr, [](Frame& frame) {
        Box* box = BoxAt(frame.state, 1);
        Push(frame.state, box != nullptr && box->content == Content::FloatStruct
                              ? KindOf(box->numbers).text(&box->As<float>())
                              : std::string());
        return 1;
    });
}

// Objects, and packed lists and records.

/// Returns the address of the described object. Throws if the object has been destroyed.
void* AddressOf(Box* box, const Type& type) {
    void* address = nullptr;
    if (box != nullptr && box->content == Content::Object) {
        Object* object = box->As<Ref<Object>>().Get();
        // The cast to void* finds the start of the most derived object. The metatable was chosen
        // by ExactType, so the field accessors expect that address, not the one of the base class.
        address = object != nullptr ? dynamic_cast<void*>(object) : nullptr;
    } else if (box != nullptr && box->content == Content::Shared) {
        address = dynamic_cast<void*>(box->As<std::shared_ptr<Shared>>().get());
    } else if (box != nullptr && box->content == Content::Packed) {
        address = const_cast<void*>(box->As<Value>().PackedAddress());
    }
    if (address == nullptr) {
        throw NullReferenceError("This " + NameOf(type) + " was destroyed");
    }
    return address;
}

const Type& UpvalueType(lua_State* state) {
    // SetMetatable stored the type's address as the first upvalue, so the Type must outlive the
    // Lua state.
    return *static_cast<const Type*>(lua_touserdata(state, lua_upvalueindex(1)));
}

const Field& FindField(const Type& type, std::string_view name) {
    const Field* field = type.FindField(name);
    if (field == nullptr) {
        throw KeyError("A " + NameOf(type) + " has no field '" + std::string(name) + "'");
    }
    return *field;
}

// Methods are found by a raw lookup outside Protected, and hide fields of the same name. On a miss
// the nil stays on the stack, which does no harm because the arguments are read at indexes 1 and
// 2.
int ReadField(lua_State* state) {
    lua_pushvalue(state, 2);
    lua_rawget(state, lua_upvalueindex(2));  // methods first
    if (!lua_isnil(state, -1)) {
        return 1;
    }
    return Protected(state, nullptr, [](Frame& frame) {
        const Type& type = UpvalueType(frame.state);
        const Field& field = FindField(type, ReadText(frame.state, 2));
        PushValue(frame.state, field.Get(AddressOf(BoxAt(frame.state, 1), type)));
        return 1;
    });
}

int WriteField(lua_State* state) {
    return Protected(state, nullptr, [](Frame& frame) {
        const Type& type = UpvalueType(frame.state);
        const Field& field = FindField(type, ReadText(frame.state, 2));
        Box* box = BoxAt(frame.state, 1);
        // Throws for a null box, so `box` can be dereferenced below.
        void* address = AddressOf(box, type);
        // AddressOf casts away the const of a packed value; this test keeps scripts from writing
        // through it.
        if (!field.CanWrite() || box->content == Content::Packed) {
            throw NotSupportedError("The field '" + field.Name() + "' is read-only");
        }
        field.Set(address, ReadValue(frame.state, 3));
        return 0;
    });
}

// Elements count from 0, unlike in Lua's own tables: a list of 3 accepts 0 to 2, and 3 raises an
// IndexError. SetMetatable gives lists no __newindex, so assigning to an element is a Lua error.
int ReadElement(lua_State* state) {
    return Protected(state, nullptr, [](Frame& frame) {
        const Type& type = UpvalueType(frame.state);
        void* list = AddressOf(BoxAt(frame.state, 1), type);
        const std::size_t count = type.Count(list);
        if (lua_type(frame.state, 2) != LUA_TNUMBER) {
            if (ReadText(frame.state, 2) != "Count") {
                throw KeyError("A list has 'Count' and elements from 0");
            }
            lua_pushnumber(frame.state, static_cast<double>(count));
            return 1;
        }
        const int64_t index = ReadInt64(frame.state, 2);
        // The sign is tested before the cast, which would turn -1 into a huge unsigned number.
        if (index < 0 || static_cast<std::size_t>(index) >= count) {
            throw IndexError("Index " + std::to_string(index) + " in a list of " + std::to_string(count));
        }
        PushValue(frame.state, type.Element().Read(type.At(list, static_cast<std::size_t>(index))));
        return 1;
    });
}

int ObjectText(lua_State* state) {
    return Protected(state, nullptr, [](Frame& frame) {
        const Type& type = UpvalueType(frame.state);
        Box* box = BoxAt(frame.state, 1);
        std::string text = NameOf(type);
        // Does not use AddressOf, which throws for a destroyed object, so that printing one still
        // works.
        if (box != nullptr && box->content == Content::Object) {
            Object* object = box->As<Ref<Object>>().Get();
            text += object != nullptr ? " " + object->Name() : " (destroyed)";
        }
        Push(frame.state, text);
        return 1;
    });
}

/// Sets one metamethod of the table on top of the stack.
void SetMeta(lua_State* state, const char* name, lua_CFunction function, int upvalues = 0) {
    // Lua pops the upvalues to make the closure, so callers push exactly that many values just
    // before, on top of the table.
    lua_pushcclosure(state, function, upvalues);
    lua_setfield(state, -2, name);
}

/// Gives the userdata on top of the stack the metatable of its type, made on first use.
void SetMetatable(lua_State* state, const Type& type) {
    // The type's address is both the registry key and the first upvalue. As light userdata it
    // cannot clash with the integer RegistryKey entries.
    void* key = const_cast<Type*>(&type);
    lua_pushlightuserdata(state, key);
    lua_rawget(state, LUA_REGISTRYINDEX);
    if (lua_isnil(state, -1)) {
        lua_pop(state, 1);
        lua_newtable(state);
        SetMeta(state, "__gc", &Release);
        lua_pushlightuserdata(state, key);
        SetMeta(state, "__tostring", &ObjectText, 1);
        if (type.GetKind() == Type::Kind::List) {
            lua_pushlightuserdata(state, key);
            SetMeta(state, "__index", &ReadElement, 1);
        } else {
            // The order matters: ReadField expects the type as upvalue 1 and the methods as
            // upvalue 2. A type without methods gets an empty table, because the raw lookup needs
            // one.
            lua_pushlightuserdata(state, key);
            Module::PushMethods(state, type);
            if (lua_isnil(state, -1)) {
                lua_pop(state, 1);
                lua_newtable(state);
            }
            SetMeta(state, "__index", &ReadField, 2);
            lua_pushlightuserdata(state, key);
            SetMeta(state, "__newindex", &WriteField, 1);
        }
        lua_pushboolean(state, 0);
        lua_setfield(state, -2, "__metatable");  // scripts must not reach __gc
        // Stores a second reference to the metatable, so the first stays on top for
        // lua_setmetatable.
        lua_pushlightuserdata(state, key);
        lua_pushvalue(state, -2);
        lua_rawset(state, LUA_REGISTRYINDEX);
    }
    lua_setmetatable(state, -2);
}

template <class T, class... Components>
T New(Components... numbers) {
    return {numbers...};
}

const Module kConstructors[] = {
    Module("NativeEngine.Vec2").Function("New", &New<Vec2, float, float>),
    Module("NativeEngine.Vec3").Function("New", &New<Vec3, float, float, float>),
    Module("NativeEngine.Vec4").Function("New", &New<Vec4, float, float, float, float>),
    Module("NativeEngine.Quat").Function("New", &New<Quat, float, float, float, float>),
    Module("NativeEngine.Color").Function("New", &New<Color, float, float, float, float>),
    Module("NativeEngine.Rect").Function("New", &New<Rect, float, float, float, float>),
};

}  // namespace

// Any userdata is reported as destroyed without a look inside, so call this only after a read has
// yielded no object.
void ThrowNoObject(lua_State* state, int index) {
    if (lua_type(state, index) == LUA_TUSERDATA) {
        throw NullReferenceError("the object was destroyed");
    }
    ThrowWrongType(state, index, "object");
}

// Must run before the first PushFloatStruct, which fetches these tables without creating them.
// Kind i goes to registry key -50 + i, so Rect is at -45. There is no __gc, since floats need no
// destructor.
void AddFloatStructMetatables(lua_State* state) {
    for (int i = 0; i < static_cast<int>(std::size(kKinds)); ++i) {
        lua_newtable(state);
        SetMeta(state, "__index", &ReadNumbersField);
        SetMeta(state, "__newindex", &WriteNumbersField);
        SetMeta(state, "__eq", &NumbersEqual);
        SetMeta(state, "__tostring", &NumbersText);
        lua_pushboolean(state, 0);
        lua_setfield(state, -2, "__metatable");
        lua_rawseti(state, LUA_REGISTRYINDEX, kFloatStructsKey + i);
    }
}

float* PushFloatStruct(lua_State* state, FloatStruct kind) {
    // Each kind gets room for four floats, even Vec2. They are not initialised, so the caller must
    // fill them before Lua reads them.
    Box* box = NewBox(state, Content::FloatStruct, 4 * sizeof(float));
    box->numbers = kind;
    lua_rawgeti(state, LUA_REGISTRYINDEX, kFloatStructsKey + static_cast<int>(kind));
    lua_setmetatable(state, -2);
    return &box->As<float>();
}

bool IsFloatStruct(lua_State* state, int index) {
    const Box* box = BoxAt(state, index);
    return box != nullptr && box->content == Content::FloatStruct;
}

float* FloatStructAt(lua_State* state, int index, FloatStruct kind) {
    Box* box = BoxAt(state, index);
    // The kind must match exactly: a Vec4 is refused where a Quat is wanted, although both hold
    // four floats.
    if (box == nullptr || box->content != Content::FloatStruct || box->numbers != kind) {
        ThrowWrongType(state, index, KindOf(kind).name);
    }
    return &box->As<float>();
}

void ReadFloatStruct(lua_State* state, int index, FloatStruct kind, float* to) {
    const int count = KindOf(kind).count;
    if (!lua_istable(state, index)) {
        std::copy_n(FloatStructAt(state, index, kind), count, to);
        return;
    }
    for (int i = 0; i < count; ++i) {
        // Lua tables count from 1. For a Vec3, the table {1, 2} fills to[0] and to[1], then fails
        // at i = 2 with 3 wanted and 2 found. Elements beyond `count` are ignored.
        const int top = PushElement(state, index, i + 1);
        if (top == 0) {
            ThrowTooShort(static_cast<std::size_t>(count), static_cast<std::size_t>(i));
        }
        to[i] = static_cast<float>(ReadNumber(state, top));
        lua_pop(state, 1);
    }
}

void PushObject(lua_State* state, Object* object) {
    // Tested before the lookup, so that a destroyed object becomes nil even if its userdata is
    // still in the table.
    if (object == nullptr || !Object::LifeOf(object).alive) {
        lua_pushnil(state);
        return;
    }
    lua_rawgeti(state, LUA_REGISTRYINDEX, kObjectsKey);
    lua_rawgeti(state, -1, object->Id());
    if (lua_isnil(state, -1)) {
        lua_pop(state, 1);
        new (&NewBox(state, Content::Object, sizeof(Ref<Object>))->As<Ref<Object>>()) Ref<Object>(object);
        SetMetatable(state, object->ExactType());
        lua_pushvalue(state, -1);
        lua_rawseti(state, -3, object->Id());
    }
    lua_remove(state, -2);
}

Object* ReadObject(lua_State* state, int index, const Type& wanted) {
    if (lua_isnil(state, index)) {
        return nullptr;
    }
    Box* box = BoxAt(state, index);
    if (box == nullptr || box->content != Content::Object) {
        ThrowWrongType(state, index, NameOf(wanted).c_str());
    }
    Object* object = box->As<Ref<Object>>().Get();
    // A destroyed object gives null as nil does, and skips the type check, since ExactType needs a
    // live object. ThrowNoObject can tell the two apart afterwards.
    if (object != nullptr && !wanted.Matches(object)) {
        throw ArgumentError(NameOf(wanted) + " expected, got " + NameOf(object->ExactType()));
    }
    return object;
}

void PushShared(lua_State* state, std::shared_ptr<Shared> object) {
    if (object == nullptr) {
        lua_pushnil(state);
        return;
    }
    // The key and the type are taken before the move below empties `object`. The userdata shares
    // ownership, so no other object can get this address while the userdata holds it.
    void* key = object.get();
    lua_rawgeti(state, LUA_REGISTRYINDEX, kObjectsKey);
    lua_pushlightuserdata(state, key);
    lua_rawget(state, -2);
    if (lua_isnil(state, -1)) {
        lua_pop(state, 1);
        const Type& type = object->ExactType();
        new (&NewBox(state, Content::Shared, sizeof(object))->As<std::shared_ptr<Shared>>())
            std::shared_ptr<Shared>(std::move(object));
        SetMetatable(state, type);
        lua_pushlightuserdata(state, key);
        lua_pushvalue(state, -2);
        lua_rawset(state, -4);
    }
    lua_remove(state, -2);
}

// The result points into the userdata, so copy the shared_ptr to keep it once Lua may drop the
// value. The derived class is not checked here.
const std::shared_ptr<Shared>* ReadShared(lua_State* state, int index) {
    if (lua_isnil(state, index)) {
        return nullptr;
    }
    Box* box = BoxAt(state, index);
    if (box == nullptr || box->content != Content::Shared) {
        ThrowWrongType(state, index, "object");
    }
    return &box->As<std::shared_ptr<Shared>>();
}

// Makes a new userdata each time, without the table of known objects, so two pushes of one value
// are not equal in Lua.
void PushPacked(lua_State* state, const Value& value) {
    new (&NewBox(state, Content::Packed, sizeof(Value))->As<Value>()) Value(value);
    SetMetatable(state, value.Kind());
}

const Value* PackedAt(lua_State* state, int index) {
    Box* box = BoxAt(state, index);
    return box != nullptr && box->content == Content::Packed ? &box->As<Value>() : nullptr;
}

Value ReadUserdata(lua_State* state, int index) {
    Box* box = BoxAt(state, index);
    if (box == nullptr) {
        // Userdata of another library has no known C++ type, so a Reference to the Lua value is
        // packed instead.
        return Value::Pack(Reference(state, index));
    }
    switch (box->content) {
        case Content::Object: return Value(box->As<Ref<Object>>());
        case Content::Packed: return box->As<Value>();
        case Content::Shared: return Value::Pack(box->As<std::shared_ptr<Shared>>());
        case Content::FloatStruct: break;
        case Content::Nothing: return Value();
    }
    const float* values = &box->As<float>();
    // Only float structs get here. Each case restores the C++ type, so the Value holds a Vec3,
    // say, and not bare floats.
    switch (box->numbers) {
        case FloatStruct::Vec2: return Value::Pack(*reinterpret_cast<const Vec2*>(values));
        case FloatStruct::Vec3: return Value::Pack(*reinterpret_cast<const Vec3*>(values));
        case FloatStruct::Vec4: return Value::Pack(*reinterpret_cast<const Vec4*>(values));
        case FloatStruct::Quat: return Value::Pack(*reinterpret_cast<const Quat*>(values));
        case FloatStruct::Color: return Value::Pack(*reinterpret_cast<const Color*>(values));
        case FloatStruct::Rect: return Value::Pack(*reinterpret_cast<const Rect*>(values));
        case FloatStruct::None: break;
    }
    return Value();
}

}  // namespace runtime::lua::detail
