/*
 * Turns a C++ type into a filled-in Type. TypeOf makes one static Type per C++ type and runs
 * Type::Initialize, which picks the kind at compile time and stores small functions that cast a
 * raw address back to the real type. The name, bases, fields and messages from a Describe function
 * come later: Initialize keeps only a callback, and the first lookup through Type::Described runs
 * it with a TypeInfo that writes into the same Type. Code that runs during Initialize or Describe
 * stores the address of TypeOf for fields and elements instead of calling it, so types may refer
 * to themselves or to each other.
 */
#pragma once

#include "runtime/core/Types.h"

// The templates that build a Type from a C++ type. Include Types.h instead of this file.

namespace runtime {
namespace detail {

/// Whether a type can be copied and compared. Standard containers claim both regardless of their elements, so the
/// element type is checked instead.
template <class T>
struct Supports {
    static constexpr bool kCopy = std::is_copy_constructible_v<T> && std::is_copy_assignable_v<T>;
    static constexpr bool kCompare = std::equality_comparable<T>;
};
template <class T>
requires requires {
    typename T::value_type;
}
// Recurses through nested containers down to the innermost element. A vector of vectors of
// unique_ptr claims to be copyable, but ends at unique_ptr here and gives false.
struct Supports<T> : Supports<typename T::value_type> {};
// The elements of a map are pairs with a const key, which cannot be assigned. Testing the pair
// itself would reject every map, so key and value are tested separately.
template <class A, class B>
struct Supports<std::pair<const A, B>> {
    static constexpr bool kCopy = Supports<A>::kCopy && Supports<B>::kCopy;
    static constexpr bool kCompare = Supports<A>::kCompare && Supports<B>::kCompare;
};

}  // namespace detail

/// Builder that a class uses in `Describe` to register its name, base classes, fields and messages.
template <class T>
class TypeInfo {
public:
    explicit TypeInfo(Type& type) : type_(type) {}

    TypeInfo& Name(std::string_view fullName) {
        type_.name_ = fullName;
        return *this;
    }

    /// Registers a described base class and inherits its fields and messages. Call it before adding the class's own.
    template <class B>
    requires std::is_base_of_v<B, T> TypeInfo& Base() {
        // Raw storage with the size and alignment of T; no T is constructed in it. Casting its
        // address to B* makes the compiler apply the base offset, which the subtraction recovers.
        // If B follows a 16-byte first base, the result is 16.
        alignas(T) static std::byte address[sizeof(T)];
        T* derived = reinterpret_cast<T*>(address);
        type_.AddBase(TypeOf<B>(), reinterpret_cast<std::byte*>(static_cast<B*>(derived)) - address);
        return *this;
    }

    template <class F, class C>
    requires(std::is_base_of_v<C, T> && !std::is_function_v<F>) TypeInfo& Field(std::string_view name, F C::*member) {
        static_assert(detail::Supports<F>::kCopy, "Cloning a node copies every described field");
        // This reference points into the type's field vector, so it is good only until the next
        // AddField, which may move the fields.
        runtime::Field& field = type_.AddField(name);
        field.valueType_ = &TypeOf<F>;
        static_assert(sizeof(member) == sizeof(field.member_));
        // The member pointer is kept as plain bits so that `address_` can be a function pointer
        // without a capture. The assertion above stops the build where a member pointer does not
        // have the size of `member_`.
        std::memcpy(&field.member_, &member, sizeof(member));
        field.address_ = [](void* object, std::int64_t bits) -> void* {
            F C::*at;
            std::memcpy(&at, &bits, sizeof(at));
            // `object` points to a T, so it must be cast to T before C. C can be a base of T at
            // another address, because a pointer to an inherited member has the base in its type.
            return &(static_cast<C*>(static_cast<T*>(object))->*at);
        };
        return *this;
    }

    /// Registers a property that is read with `get` and, unless `set` is null, written with `set`.
    template <class Get, class Set>
    TypeInfo& Property(std::string_view name, Get get, Set set) {
        AddProperty(name, get, set);
        return *this;
    }
    /// Registers a property whose value follows from other fields, such as the width of a widget. It can be read and
    /// written by name, but cloning does not call its setter.
    template <class Get, class Set = std::nullptr_t>
    TypeInfo& Computed(std::string_view name, Get get, Set set = nullptr) {
        AddProperty(name, get, set).computed_ = true;
        return *this;
    }

    /// Registers a member function that `Node::Send` calls by name. A function without a parameter ignores the
    /// argument.
    template <class C, class... P>
    requires(std::is_base_of_v<C, T> && sizeof...(P) <= 1) TypeInfo& Message(std::string_view name,
                                                                             void (C::*operation)(P...)) {
        // The pack holds no or one parameter, so the call converts the argument once or not at
        // all. Conversion happens before the call, and if it throws, the member function does not
        // run.
        type_.AddMessage(name, [operation](void* object, [[maybe_unused]] const runtime::Value& argument) {
            (static_cast<T*>(object)->*operation)(Argument<P>(argument)...);
        });
        return *this;
    }

    /// Registers a value of an enumeration. The first one registered is the default.
    TypeInfo& Value(std::string_view name, T value) requires std::is_enum_v<T> {
        type_.AddValue(name, static_cast<int64_t>(value));
        return *this;
    }

private:
    template <class Get, class Set>
    runtime::Field& AddProperty(std::string_view name, Get get, Set set) {
        using F = std::remove_cvref_t<std::invoke_result_t<Get, const T&>>;
        runtime::Field& field = type_.AddField(name);
        field.valueType_ = &TypeOf<F>;
        field.get_ = [get](const void* object, const std::function<void(const void*)>& take) {
            // The getter may return a reference or a new value. Binding to a const reference
            // covers both and keeps a temporary alive, but only until `take` returns, so `take`
            // must not keep the pointer.
            const F& value = std::invoke(get, *static_cast<const T*>(object));
            take(&value);
        };
        // The type of `set` decides, not its value: only a literal nullptr leaves `set_` empty and
        // makes the property read-only.
        if constexpr (!std::is_same_v<Set, std::nullptr_t>) {
            field.set_ = [set](void* object, const std::function<void(void*)>& fill) {
                // `fill` writes to a fresh value, not to the object. If it throws because the
                // conversion failed, the setter is not called and the object stays as it was.
                F value{};
                fill(&value);
                std::invoke(set, *static_cast<T*>(object), std::move(value));
            };
        }
        return field;
    }

    // Converts a message argument to the parameter type. For an int32_t parameter, 3.0 arrives as
    // 3, while 3.5 throws ArgumentError.
    template <class P>
    static std::remove_cvref_t<P> Argument(const runtime::Value& value) {
        using Plain = std::remove_cvref_t<P>;
        if constexpr (std::is_same_v<Plain, runtime::Value>) {
            return value;
        } else if constexpr (std::is_pointer_v<Plain>) {
            // An object of another class arrives as null instead of raising an error, so a
            // function that takes a pointer must expect null.
            return dynamic_cast<Plain>(value.AsObject());
        } else {
            Plain converted{};
            if (!TypeOf<Plain>().Write(&converted, value)) {
                detail::ThrowConversion(value, TypeOf<Plain>());
            }
            return converted;
        }
    }

    // The Type being described. A TypeInfo lives only while Describe runs, so the reference need
    // not outlast that call.
    Type& type_;
};

namespace detail {

// Has no member `Type`, which is what makes IsRef false for everything but Ref.
template <class T>
struct RefTarget {};
template <class T>
struct RefTarget<Ref<T>> {
    using Type = T;
};
template <class T>
concept IsRef = requires {
    typename RefTarget<T>::Type;
};
// Requiring `resize` keeps out sets and maps. Requiring a real reference from `list[0]` keeps out
// std::vector<bool>, whose elements have no address for `at_` to return. A string meets both
// conditions but is handled as text, so it is excluded by name.
template <class T>
concept IsList = requires(T& list) {
    typename T::value_type;
    list.resize(0);
    { list[0] } -> std::convertible_to<typename T::value_type&>;
}
&&!std::same_as<T, std::string>;

// Uses a ToText overload for T if there is one, and otherwise falls back to the name of the type.
template <class T>
std::string RecordText(const void* address) {
    if constexpr (requires(const T& value) {
                      { ToText(value) } -> std::convertible_to<std::string>;
                  }) {
        return ToText(*static_cast<const T*>(address));
    } else {
        return TypeOf<T>().Name();
    }
}

}  // namespace detail

// Runs while the static in TypeOf<T> is still being initialized, so it must not call TypeOf<T>
// itself. The stored functions may do so, because they run later.
template <class T>
void Type::Initialize() {
    if constexpr (std::is_void_v<T>) {
        name_ = "Void";
    } else {
        // A static member Describe comes first, then a free function, which also serves
        // enumerations because they cannot have members. A class that merely inherits a Describe
        // taking TypeInfo of its base does not match, since TypeInfo<T> does not convert to it.
        if constexpr (requires(TypeInfo<T> & info) { T::Describe(info); }) {
            describe_ = [](Type& type) {
                TypeInfo<T> info(type);
                T::Describe(info);
            };
        } else if constexpr (requires(TypeInfo<T> & info) { Describe(info); }) {
            describe_ = [](Type& type) {
                TypeInfo<T> info(type);
                Describe(info);
            };
        }
        if constexpr (std::is_class_v<T> && std::is_polymorphic_v<T>) {
            matches_ = [](const Object* object) { return dynamic_cast<const T*>(object) != nullptr; };
        }
        if constexpr (std::is_base_of_v<Object, T>) {
            kind_ = Kind::Object;
            // For an abstract class, or one without a default constructor, `makeObject_` stays
            // null and MakeObject throws.
            if constexpr (std::is_default_constructible_v<T> && !std::is_abstract_v<T>) {
                makeObject_ = []() -> Object* { return Make<T>(); };
            }
            if constexpr (requires { T::template HooksOf<T>(); }) {
                hooks_ = T::template HooksOf<T>();
            }
        } else {
            if constexpr (std::is_default_constructible_v<T>) {
                makeValue_ = []() -> std::shared_ptr<void> { return std::make_shared<T>(); };
            }
            // Otherwise `copy_` stays null. TypeInfo::Field rejects such a type at compile time,
            // because cloning relies on it.
            if constexpr (detail::Supports<T>::kCopy) {
                copy_ = [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); };
            }
            if constexpr (std::is_same_v<T, bool>) {
                kind_ = Kind::Bool;
                name_ = "Boolean";
            } else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) {
                kind_ = std::is_enum_v<T> ? Kind::Enum : Kind::Integer;
                // Size and signedness are all that the shared integer code in Types.cpp needs, so
                // no read or write function is stored for integers and enumerations.
                size_ = sizeof(T);
                if constexpr (std::is_enum_v<T>) {
                    signed_ = std::is_signed_v<std::underlying_type_t<T>>;
                } else {
                    signed_ = std::is_signed_v<T>;
                    name_ = detail::IntegerName(signed_, sizeof(T));
                }
            } else if constexpr (std::is_floating_point_v<T>) {
                kind_ = Kind::Float;
                size_ = sizeof(T);
                name_ = sizeof(T) == 4 ? "Single" : "Double";
            } else if constexpr (std::is_same_v<T, std::string>) {
                kind_ = Kind::Text;
                name_ = "String";
            } else if constexpr (detail::IsRef<T>) {
                using Target = typename detail::RefTarget<T>::Type;
                kind_ = Kind::Reference;
                name_ = "Reference";
                element_ = &TypeOf<Target>;
                read_ = [](const void* address) { return runtime::Value(*static_cast<const T*>(address)); };
                write_ = [](void* address, const Value& value) {
                    Object* object = value.AsObject();
                    // A null object is accepted only if the value is None, which clears the
                    // reference; other values without an object are refused. The Matches test must
                    // come before the static_cast below, which checks nothing.
                    if (object == nullptr ? !value.IsNone() : !TypeOf<Target>().Matches(object)) {
                        return false;
                    }
                    *static_cast<T*>(address) = static_cast<Target*>(object);
                    return true;
                };
            } else if constexpr (detail::IsList<T>) {
                kind_ = Kind::List;
                name_ = "List";
                element_ = &TypeOf<typename T::value_type>;
                count_ = [](const void* list) { return static_cast<std::size_t>(static_cast<const T*>(list)->size()); };
                // Resizing can move the elements, so addresses obtained from `at_` before it no
                // longer hold.
                resize_ = [](void* list, std::size_t count) { static_cast<T*>(list)->resize(count); };
                at_ = [](void* list, std::size_t index) -> void* { return &(*static_cast<T*>(list))[index]; };
            } else {
                kind_ = Kind::Record;
                text_ = &detail::RecordText<T>;
                if constexpr (detail::Supports<T>::kCompare) {
                    // Without a comparison, `equal_` stays null and Type::Equal treats two records
                    // as equal only if they are at the same address.
                    equal_ = [](const void* a, const void* b) {
                        return *static_cast<const T*>(a) == *static_cast<const T*>(b);
                    };
                }
            }
            // A field of type Value yields the value it holds instead of being packed into another
            // one, and accepts whatever it is given.
            if constexpr (std::is_same_v<T, Value>) {
                read_ = [](const void* address) { return *static_cast<const Value*>(address); };
                write_ = [](void* address, const Value& value) {
                    *static_cast<Value*>(address) = value;
                    return true;
                };
            } else if constexpr (WrapsNumber<T>) {
                read_ = [](const void* address) -> Value {
                    return static_cast<typename T::Number>(*static_cast<const T*>(address));
                };
                // Converts by way of the wrapped number's own type, so its range checks apply. If
                // that refuses the value, the target is not touched.
                write_ = [](void* address, const Value& value) {
                    typename T::Number number{};
                    const bool converts = TypeOf<typename T::Number>().Write(&number, value);
                    if (converts) {
                        *static_cast<T*>(address) = T(number);
                    }
                    return converts;
                };
            } else if constexpr ((detail::IsList<T> || std::is_class_v<T>)&&!detail::IsRef<T> &&
                                 detail::Supports<T>::kCopy) {
                read_ = [](const void* address) { return runtime::Value::Pack(*static_cast<const T*>(address)); };
                write_ = [](void* address, const Value& value) {
                    // Accepts only a value that holds exactly a T. A list with another element
                    // type is refused, not converted element by element.
                    const T* packed = value.If<T>();
                    if (packed != nullptr) {
                        *static_cast<T*>(address) = *packed;
                    }
                    return packed != nullptr;
                };
            }
        }
    }
}

/// Returns the unique Type object for `T`.
template <class T>
const Type& TypeOf() {
    // The outer static runs the lambda once, and other threads that arrive meanwhile wait until
    // Initialize is done. The Type is itself static, so its address stays valid and can serve as
    // its identity, which Type::Is compares.
    static const Type& type = []() -> const Type& {
        static Type made;
        made.Initialize<T>();
        return made;
    }();
    return type;
}

// The most common field types are instantiated once, in Types.cpp, to save build time.
extern template const Type& TypeOf<bool>();
extern template const Type& TypeOf<int32_t>();
extern template const Type& TypeOf<uint32_t>();
extern template const Type& TypeOf<int64_t>();
extern template const Type& TypeOf<float>();
extern template const Type& TypeOf<double>();
extern template const Type& TypeOf<std::string>();

}  // namespace runtime
