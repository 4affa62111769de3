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

/// One described member of a class: a field, or a pair of operations that read and write. Found once by name,
/// then kept as a handle.
class Field {
public:
    const std::string& Name() const { return name_; }
    const Type& ValueType() const { return valueType_(); }
    bool CanWrite() const { return address_ != nullptr || set_ != nullptr; }

    /// `object` points to an object of the type that the field was found on. A 64-bit field without sign gives its
    /// bits as an int64.
    Value Get(const void* object) const;
    /// Converts between number kinds where nothing is lost; throws ArgumentError for what does not fit.
    void Set(void* object, const Value& value) const;
    // The same with a value of `ValueType()` at `place`. Records need no `Value` here, and so no memory.
    void Load(const void* object, void* place) const;
    void Store(void* object, const void* place) const;
    /// The field itself, or null for a pair of operations.
    void* Place(void* object) const;

private:
    friend class Type;
    template <class T>
    friend class TypeInfo;

    template <class Take>
    void Lend(const void* object, const Take& take) const;
    template <class Put>
    void Fill(void* object, const Put& put) const;

    std::string name_;
    const Type& (*valueType_)() = nullptr;
    std::ptrdiff_t shift_ = 0;  // from the found type's address to that of the declaring class
    void* (*address_)(void* object, std::int64_t member) = nullptr;
    std::int64_t member_ = 0;
    // A pair of operations: what is read is lent to `take`, what shall be written is put in place by `fill`.
    std::function<void(const void* object, const std::function<void(const void*)>& take)> get_;
    std::function<void(void* object, const std::function<void(void*)>& fill)> set_;
};

/// What the program knows of one of its types: its full name, how to make one, its fields, messages or
/// enumeration values by name. A class describes itself once, in a static `Describe`; that one description serves
/// creation by name, fields set from data, cloning and named messages.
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

    /// The name that data files use, namespace included; empty for a class that describes nothing.
    const std::string& Name() const { return Described().name_; }
    std::string_view ShortName() const;
    Kind GetKind() const { return kind_; }
    /// The first described base class, or null.
    const Type* Base() const { return Described().bases_.empty() ? nullptr : bases_.front(); }
    /// What a list holds or a reference refers to.
    const Type& Element() const { return element_(); }
    /// This type or one derived from it.
    bool Is(const Type& other) const;
    /// Whether the living object is of this type or a derived one.
    bool Matches(const Object* object) const;

    /// Inherited fields come first, in the order of their description.
    const std::vector<Field>& Fields() const { return Described().fields_; }
    const Field* FindField(std::string_view name) const;
    const Message* FindMessage(std::string_view name) const;

    /// Enumerations: the value of an exact name, and back; an unknown integer has no name.
    const int64_t* FindValue(std::string_view name) const;
    const std::string* FindValueName(int64_t value) const;

    /// A new runtime object. Only for Kind::Object; a component is added to its node by `Node::Add`.
    Object* MakeObject() const;
    /// A new value without arguments, of any other kind.
    std::shared_ptr<void> MakeValue() const;
    /// A list of this type from its elements.
    Value MakeList(std::span<const Value> elements) const;

    // One value of this type at an address.
    Value Read(const void* place) const;
    /// False when the value cannot become one of this type; the place then stays as it was.
    bool Write(void* place, const Value& value) const;
    void Copy(void* to, const void* from) const { copy_(to, from); }
    bool Equal(const void* a, const void* b) const;
    std::string ToText(const void* place) const;

    // A list's elements.
    std::size_t Count(const void* list) const { return count_(list); }
    void Resize(void* list, std::size_t count) const { resize_(list, count); }
    void* At(void* list, std::size_t index) const { return at_(list, index); }

    /// Which frame hooks a behaviour of this type has; see Behaviour.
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
    void Learn();

    // What TypeInfo writes; here, so that the sources of described classes need not compile it.
    void AddBase(const Type& base, std::ptrdiff_t shift);  // from the derived object's address to the base's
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
    mutable std::vector<int8_t> matched_;  // by the exact type's index: 0 not yet asked, 1 yes, -1 no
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

/// The program's types by name.
class Types {
public:
    /// The type of this exact full name, or null.
    static const Type* Find(std::string_view name);
    static const Type* FindNoCase(std::string_view name);
    /// Makes a further name, as found in older data, mean the same type.
    static void Alias(std::string_view name, const Type& type);

    static void Register(const Type& (*type)());
};

/// `static const runtime::Described<UIButton> describedUIButton;` in UIButton.cpp makes the type known by its name.
/// A type that many sources ask for also has `extern template const Type& TypeOf<...>();` below its class and the same
/// without `extern` in its source file: that one alone then compiles what the type knows of itself.
template <class T>
struct Described {
    Described() { Types::Register(&TypeOf<T>); }
};

}  // namespace runtime

#include "runtime/core/TypeInfo.h"
