#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "runtime/core/Object.h"
#include "runtime/core/Value.h"

namespace runtime {

template <class T>
class TypeInfo;

/// A class that wraps a number, of which data and Lua see only the number. It names the number's type as `Number`, is
/// constructed from it and converts to it.
template <class T>
concept WrapsNumber = requires {
    typename T::Number;
};

/// A described member of a class: a data member, or a property with a getter and a setter. Look it up by name once and
/// keep the pointer.
class Field {
public:
    const std::string& Name() const { return name_; }
    const Type& ValueType() const { return valueType_(); }
    bool CanWrite() const { return address_ != nullptr || set_ != nullptr; }
    /// Whether the value follows from other fields, so that cloning and writing JSON leave it out.
    bool IsComputed() const { return computed_; }

    /// `object` must point to an object of the type on which the field was found. An unsigned 64-bit field is returned
    /// as an int64 with the same bits.
    Value Get(const void* object) const;
    /// Converts between number types if no information is lost; otherwise throws ArgumentError.
    void Set(void* object, const Value& value) const;
    // Like Get and Set, but for a value of `ValueType()` at `address`. This avoids allocating a `Value` for records.
    void Load(const void* object, void* address) const;
    void Store(void* object, const void* address) const;
    /// The address of the data member, or null for a property.
    void* Address(void* object) const;

private:
    friend class Type;
    template <class T>
    friend class TypeInfo;

    template <class Take>
    void VisitValue(const void* object, const Take& take) const;
    template <class Put>
    void Fill(void* object, const Put& put) const;

    std::string name_;
    const Type& (*valueType_)() = nullptr;
    std::ptrdiff_t offset_ = 0;  // offset of the declaring class within the type
    void* (*address_)(void* object, std::int64_t member) = nullptr;
    std::int64_t member_ = 0;
    bool computed_ = false;
    // For a property, the getter passes the value to `take`, and the setter stores the value that `fill` writes.
    std::function<void(const void* object, const std::function<void(const void*)>& take)> get_;
    std::function<void(void* object, const std::function<void(void*)>& fill)> set_;
};

/// Run-time type information: the full name of a type, how to create an instance, and its fields, messages or
/// enumeration values by name. A class provides it once, in a static `Describe`. It is used for creation by name,
/// setting fields from data, cloning and named messages.
class Type {
public:
    enum class Kind : uint8_t {
        None,
        Bool,
        Integer,
        Float,
        Text,
        Enum,
        List,
        Reference,
        Record,
        Object,
    };
    using Message = std::function<void(void* object, const Value& argument)>;

    /// The name that data files use, including the namespace. It is empty for a class without `Describe`.
    const std::string& Name() const { return Described().name_; }
    std::string_view ShortName() const;
    Kind GetKind() const { return kind_; }
    /// The first described base class, or null.
    const Type* Base() const { return Described().bases_.empty() ? nullptr : bases_.front(); }
    /// The element type of a list, or the target type of a reference.
    const Type& Element() const { return element_(); }
    /// Whether this type is `other` or derives from it.
    bool Is(const Type& other) const;
    /// Whether the live object is an instance of this type or of a derived type.
    bool Matches(const Object* object) const;

    /// Inherited fields come first, in the order of their description.
    const std::vector<Field>& Fields() const { return Described().fields_; }
    const Field* FindField(std::string_view name) const;
    const Message* FindMessage(std::string_view name) const;

    /// Look up an enumeration value by its exact name, or the name by its value. Both return null if there is no match.
    const int64_t* FindValue(std::string_view name) const;
    const std::string* FindValueName(int64_t value) const;

    /// Creates a runtime object. Only valid for Kind::Object; use `Node::Add` to create a component on a node.
    Object* MakeObject() const;
    /// Creates a default-constructed value. Valid for all kinds except Kind::Object.
    std::shared_ptr<void> MakeValue() const;
    /// Creates a list of this type from the given elements.
    Value MakeList(std::span<const Value> elements) const;

    // Operations on a value of this type at a raw address.
    Value Read(const void* address) const;
    /// Returns false and leaves the target unchanged if the value cannot be converted to this type.
    bool Write(void* address, const Value& value) const;
    void Copy(void* to, const void* from) const { copy_(to, from); }
    bool Equal(const void* a, const void* b) const;
    std::string ToText(const void* address) const;

    // Access to the elements of a list of this type.
    std::size_t Count(const void* list) const { return count_(list); }
    void Resize(void* list, std::size_t count) const { resize_(list, count); }
    void* At(void* list, std::size_t index) const { return at_(list, index); }

    /// The frame hooks that a behaviour of this type overrides, as Behaviour::Hook bits.
    uint8_t Hooks() const { return hooks_; }

private:
    template <class T>
    friend const Type& TypeOf();
    template <class T>
    friend class TypeInfo;
    friend class Types;
    friend class Field;

    Type();
    ~Type();
    template <class T>
    void Initialize();

    // Called by TypeInfo. These are not templates, so the source files of described classes need not compile them.
    void AddBase(const Type& base, std::ptrdiff_t offset);  // offset of the base within the derived object
    Field& AddField(std::string_view name);
    void AddMessage(std::string_view name, Message message);
    void AddValue(std::string_view name, int64_t value);
    Field* OwnField(std::string_view name);

    const Type& Described() const {
        if (describe_ != nullptr) [[unlikely]] {
            RunDescribe();
        }
        return *this;
    }
    void RunDescribe() const;
    static int32_t NextIndex();

    Kind kind_ = Kind::None;
    uint8_t hooks_ = 0;
    bool signed_ = false;
    uint8_t size_ = 0;  // of an integer, enumeration value or float
    mutable void (*describe_)(Type&) = nullptr;

    const Type& (*element_)() = nullptr;
    Object* (*makeObject_)() = nullptr;
    std::shared_ptr<void> (*makeValue_)() = nullptr;
    Value (*read_)(const void*) = nullptr;
    bool (*write_)(void*, const Value&) = nullptr;
    void (*copy_)(void*, const void*) = nullptr;
    bool (*equal_)(const void*, const void*) = nullptr;  // of records
    std::string (*text_)(const void*) = nullptr;
    std::size_t (*count_)(const void*) = nullptr;
    void (*resize_)(void*, std::size_t) = nullptr;
    void* (*at_)(void*, std::size_t) = nullptr;
    bool (*matches_)(const Object*) = nullptr;
    mutable std::vector<int8_t> matched_;  // cache by exact type index: 0 unknown, 1 match, -1 no match
    const int32_t index_ = NextIndex();

    std::string name_;
    std::vector<const Type*> bases_;
    std::vector<Field> fields_;
    std::map<std::string, Message, std::less<>> messages_;
    std::vector<std::pair<std::string, int64_t>> values_;
};

namespace detail {

std::string IntegerName(bool isSigned, std::size_t size);
[[noreturn]] void ThrowConversion(const Value& value, const Type& wanted);

}  // namespace detail

/// Registry of the described types, used to find a type by the name that data files give.
class Types {
public:
    /// The type of this exact full name, or null.
    static const Type* Find(std::string_view name);
    static const Type* FindNoCase(std::string_view name);
    /// Registers another name for the type, such as one found in older data.
    static void Alias(std::string_view name, const Type& type);

    static void Register(const Type& (*type)());
};

/// Registers a type by name: write `static const runtime::Described<UIButton> describedUIButton;` in UIButton.cpp.
/// If many files use `TypeOf` for a type, also declare `extern template const Type& TypeOf<...>();` below the class and
/// instantiate it in the class's source file, so that it is compiled only once.
template <class T>
struct Described {
    Described() { Types::Register(&TypeOf<T>); }
};

}  // namespace runtime

#include "runtime/core/TypeInfo.h"
