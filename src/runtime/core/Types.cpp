/*
 * Implements the parts of run-time types that need no template: conversion between Value and raw
 * memory, access to fields, lookups by name and the registry of types. Type::Read and Type::Write
 * switch on the kind, handle numbers, text and enumerations here and pass the rest to functions
 * stored by Type::Initialize. Field finds the memory of a member, or goes through a getter or
 * setter, and then uses those two or Copy. Descriptions run lazily, so code here must go through
 * Described, or a method that calls it, before it reads names, bases, fields, messages or
 * enumeration values.
 */
#include "runtime/core/Types.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <unordered_map>

#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"

namespace runtime {
namespace {

// State of the registry. `registered` collects functions that return a type, `taken` counts those
// already entered in `byName`, and `byName` also holds the aliases.
struct Names {
    std::vector<const Type& (*)()> registered;
    std::size_t taken = 0;
    std::unordered_map<std::string, const Type*> byName;

    static Names& Get() {
        // Created on first use, so static constructors in other source files can register types in
        // any order. It is never deleted and so remains usable while other statics are destroyed.
        static Names& names = *new Names;
        return names;
    }
    /// Runs `Describe` for the types registered since the last lookup.
    void TakeNew() {
        // `taken` survives between calls, so a lookup with nothing new registered skips the loop,
        // and types registered later are picked up by the next lookup.
        for (; taken < registered.size(); ++taken) {
            const Type& type = registered[taken]();
            // Types without a name are skipped. If a name is already present, even as an alias,
            // the earlier entry stays and the new type cannot be found by that name.
            if (!type.Name().empty() && !byName.emplace(type.Name(), &type).second) {
                Log::Error("Two types are named " + type.Name());
            }
        }
    }
};

template <class T>
Value ReadAs(const void* address) {
    return Value(static_cast<T>(*static_cast<const T*>(address)));
}

/// An integer of `size` bytes.
int64_t LoadInteger(const void* address, int size, bool isSigned) {
    // The parameter serves only to select T. Copying the bytes avoids reading an enumeration
    // through a pointer to an unrelated integer type. Widening then extends the sign: the byte
    // 0xFF gives -1 as int8_t and 255 as uint8_t.
    const auto load = [address]<class T>(T) {
        T value;
        std::memcpy(&value, address, sizeof(value));
        return static_cast<int64_t>(value);
    };
    switch (size) {
        case 1: return isSigned ? load(int8_t()) : load(uint8_t());
        case 2: return isSigned ? load(int16_t()) : load(uint16_t());
        case 4: return isSigned ? load(int32_t()) : load(uint32_t());
        // Eight bytes keep their bits whatever the sign, so the largest unsigned value comes back
        // as -1.
        default: return load(int64_t());
    }
}

void StoreInteger(void* address, int size, int64_t value) {
    // Copies the lowest bytes: 300 in two bytes is stored as 2C 01. Higher bytes are dropped
    // without notice, so a value that did not come from the type itself must pass Fits first.
    std::memcpy(address, &value, size);  // little-endian, like every machine this client runs on
}

bool Fits(int64_t value, int size, bool isSigned) {
    // All int64 values fit, and the shifts below would not be valid for 64 bits.
    if (size == 8) {
        return true;
    }
    const int bits = size * 8;
    // One signed byte takes -128 to 127, and one unsigned byte takes 0 to 255.
    return isSigned ? value >= -(int64_t{1} << (bits - 1)) && value < int64_t{1} << (bits - 1)
                    : value >= 0 && value < int64_t{1} << bits;
}

bool ToInteger(const Value& value, int64_t& result) {
    // Taken directly, because a double cannot hold all integers above 2^53 exactly.
    if (const int64_t* l = value.If<int64_t>()) {
        result = *l;
        return true;
    }
    double real;
    // Accepts 3.0 and refuses 3.5. NaN fails because it differs from its own floor, and infinities
    // fail the range test. The upper bound is exclusive since 2^63 is one more than the largest
    // int64, and casting it would be undefined.
    if (!value.ToNumber(real) || real != std::floor(real) || real < -0x1p63 || real >= 0x1p63) {
        return false;
    }
    result = static_cast<int64_t>(real);
    return true;
}

}  // namespace

namespace detail {

// Single bytes have names of their own; other sizes are given in bits, so four signed bytes give
// Int32.
std::string IntegerName(bool isSigned, std::size_t size) {
    if (size == 1) {
        return isSigned ? "SByte" : "Byte";
    }
    return (isSigned ? "Int" : "UInt") + std::to_string(size * 8);
}

void ThrowConversion(const Value& value, const Type& wanted) {
    throw ArgumentError("Cannot convert " + value.Kind().Name() + " to " + wanted.Name());
}

}  // namespace detail

// These definitions pair with the `extern template` declarations in TypeInfo.h. Keep the two lists
// the same, or code that uses a type declared only there will not link.
template const Type& TypeOf<bool>();
template const Type& TypeOf<int32_t>();
template const Type& TypeOf<uint32_t>();
template const Type& TypeOf<int64_t>();
template const Type& TypeOf<float>();
template const Type& TypeOf<double>();
template const Type& TypeOf<std::string>();

// Field ---------------------------------------------------------------------------------------------------------

void* Field::Address(void* object) const {
    // `offset_` first moves from the object to the class that declared the field, because
    // `address_` expects a pointer to that class.
    return address_ != nullptr ? address_(static_cast<std::byte*>(object) + offset_, member_) : nullptr;
}

Value Field::Get(const void* object) const {
    Value value;
    // The value must be read inside the callback, because what a getter returns may be gone once
    // VisitValue ends.
    VisitValue(object, [&](const void* from) { value = ValueType().Read(from); });
    return value;
}

void Field::Set(void* object, const Value& value) const {
    Fill(object, [&](void* to) {
        // For a data member, Write leaves the old value in place when it refuses. For a property,
        // the exception leaves before the setter is called.
        if (!ValueType().Write(to, value)) {
            detail::ThrowConversion(value, ValueType());
        }
    });
}

void Field::Load(const void* object, void* address) const {
    // Copy assigns, so `address` must already hold a constructed value of the field's type, such
    // as one from MakeValue.
    VisitValue(object, [&](const void* from) { ValueType().Copy(address, from); });
}

void Field::Store(void* object, const void* address) const {
    Fill(object, [&](void* to) { ValueType().Copy(to, address); });
}

template <class Take>
void Field::VisitValue(const void* object, const Take& take) const {
    if (address_ != nullptr) {
        // The cast is needed only because `address_` takes a non-const pointer; the callers only
        // read through the result.
        take(Address(const_cast<void*>(object)));
    } else {
        // std::cref lets std::function refer to the callback instead of copying it, which is
        // enough because the getter uses it only during this call.
        get_(static_cast<const std::byte*>(object) + offset_, std::cref(take));
    }
}

template <class Put>
void Field::Fill(void* object, const Put& put) const {
    if (address_ != nullptr) {
        put(Address(object));
    } else if (set_ != nullptr) {
        set_(static_cast<std::byte*>(object) + offset_, std::cref(put));
    } else {
        throw ArgumentError(name_ + " cannot be written");
    }
}

// Type ----------------------------------------------------------------------------------------------------------

Type::Type() = default;
Type::~Type() = default;

void Type::AddBase(const Type& base, std::ptrdiff_t offset) {
    // The loops below read the base's members directly, so its description must have run by now.
    base.Described();
    bases_.push_back(&base);
    for (const Field& field : base.fields_) {
        if (OwnField(field.name_) == nullptr) {  // if two bases have the field, the first one wins
            fields_.push_back(field);
            // Offsets add up over several levels: a field whose class lies at 8 in the base, with
            // the base at 16 in this type, ends up at 24.
            fields_.back().offset_ += offset;
        }
    }
    for (const auto& [name, message] : base.messages_) {
        // The base's handler expects a pointer to the base, so the wrapper shifts the object
        // first. `emplace` keeps an entry that is already there, so the first base wins for
        // messages too.
        messages_.emplace(name, [message = message, offset](void* object, const Value& argument) {
            message(static_cast<std::byte*>(object) + offset, argument);
        });
    }
}

Field& Type::AddField(std::string_view name) {
    Field* inherited = OwnField(name);  // replaced by the new field
    Field& field = inherited != nullptr ? *inherited : fields_.emplace_back();
    // A redescribed field keeps its inherited position in the list, but everything else is reset.
    // Otherwise an old offset or `address_` would remain, and a property replacing a data member
    // would still access that member.
    field = Field();
    field.name_ = name;
    return field;
}

void Type::AddMessage(std::string_view name, Message message) {
    // Assignment replaces an inherited handler of the same name, unlike the `emplace` in AddBase.
    messages_[std::string(name)] = std::move(message);
}

void Type::AddValue(std::string_view name, int64_t value) {
    values_.emplace_back(name, value);
}

Field* Type::OwnField(std::string_view name) {
    const auto found = std::ranges::find(fields_, name, &Field::name_);
    return found == fields_.end() ? nullptr : &*found;
}

int32_t Type::NextIndex() {
    // Atomic because types can be created on several threads at once. The index selects the type's
    // entry in the `matched_` cache of other types, so it must be unique.
    static std::atomic<int32_t> next = 0;
    return next++;
}

void Type::RunDescribe() const {
    const auto describe = std::exchange(describe_, nullptr);  // a description may ask for its own type
    // The cast is valid because TypeOf creates the Type as a non-const static and only hands it
    // out as const.
    describe(const_cast<Type&>(*this));
}

std::string_view Type::ShortName() const {
    const std::string_view name = Name();
    // Without a dot, rfind returns npos, and adding 1 wraps to 0, so the whole name is returned.
    // "A.B.Button" gives "Button". The view points into the type's own name.
    return name.substr(name.rfind('.') + 1);
}

bool Type::Is(const Type& other) const {
    // Follows only bases registered with TypeInfo::Base. Matches, in contrast, uses dynamic_cast
    // and also sees bases that were not described.
    return this == &other || std::ranges::any_of(Described().bases_, [&](const Type* base) { return base->Is(other); });
}

bool Type::Matches(const Object* object) const {
    // `object` must not be null.
    const Type& exact = object->ExactType();
    if (&exact == this) {
        return true;
    }
    if (matches_ == nullptr) {
        return false;
    }
    // The cache has one entry per exact type and grows on demand. An object whose type has index 9
    // needs 10 entries, and the new ones start at 0, meaning unknown.
    if (static_cast<std::size_t>(exact.index_) >= matched_.size()) {
        matched_.resize(exact.index_ + 1);
    }
    int8_t& known = matched_[exact.index_];
    if (known == 0) {
        // While a base constructor runs, dynamic_cast sees only the part built so far. Storing
        // that answer would make it permanent for all objects of the type.
        if (!Object::LifeOf(object).constructed) {
            return matches_(object);  // not cached, because the object is only partly constructed
        }
        known = matches_(object) ? 1 : -1;
    }
    return known > 0;
}

const Field* Type::FindField(std::string_view name) const {
    const std::vector<Field>& fields = Fields();
    const auto found = std::ranges::find(fields, name, &Field::Name);
    return found == fields.end() ? nullptr : &*found;
}

const Type::Message* Type::FindMessage(std::string_view name) const {
    const auto& messages = Described().messages_;
    const auto found = messages.find(name);
    return found == messages.end() ? nullptr : &found->second;
}

const int64_t* Type::FindValue(std::string_view name) const {
    const auto& values = Described().values_;
    const auto found = std::ranges::find(values, name, &std::pair<std::string, int64_t>::first);
    return found == values.end() ? nullptr : &found->second;
}

const std::string* Type::FindValueName(int64_t value) const {
    const auto& values = Described().values_;
    // If two names share a number, the one registered first is returned.
    const auto found = std::ranges::find(values, value, &std::pair<std::string, int64_t>::second);
    return found == values.end() ? nullptr : &found->first;
}

Object* Type::MakeObject() const {
    if (makeObject_ == nullptr) {
        throw ArgumentError(Name() + " cannot be made without arguments");
    }
    return makeObject_();
}

std::shared_ptr<void> Type::MakeValue() const {
    if (makeValue_ == nullptr) {
        throw ArgumentError(Name() + " cannot be made without arguments");
    }
    return makeValue_();
}

Value Type::MakeList(std::span<const Value> elements) const {
    if (kind_ != Kind::List) {
        throw ArgumentError(Name() + " is no list");
    }
    const std::shared_ptr<void> list = makeValue_();
    // All elements exist before the first is written, because Write needs constructed targets. If
    // an element cannot be converted, the exception releases the unfinished list.
    resize_(list.get(), elements.size());
    for (std::size_t i = 0; i < elements.size(); ++i) {
        if (!Element().Write(at_(list.get(), i), elements[i])) {
            detail::ThrowConversion(elements[i], Element());
        }
    }
    return read_(list.get());
}

Value Type::Read(const void* address) const {
    switch (kind_) {
        case Kind::Bool: return *static_cast<const bool*>(address);
        case Kind::Integer:
        case Kind::Enum: {
            const int64_t value = LoadInteger(address, size_, signed_);
            if (size_ == 8) {
                return value;
            }
            // Narrow integers of either sign fit in an int32, so a byte of 200 reads as 200. Only
            // unsigned four-byte values need uint32, since 4000000000 would turn negative as an
            // int32.
            return size_ == 4 && !signed_ ? Value(static_cast<uint32_t>(value)) : Value(static_cast<int32_t>(value));
        }
        case Kind::Float: return size_ == 4 ? ReadAs<float>(address) : ReadAs<double>(address);
        case Kind::Text: return *static_cast<const std::string*>(address);
        default: return read_ != nullptr ? read_(address) : Value();
    }
}

bool Type::Write(void* address, const Value& value) const {
    switch (kind_) {
        case Kind::Bool: {
            // Only a real bool is accepted; numbers are not taken as true or false.
            const bool* flag = value.If<bool>();
            if (flag != nullptr) {
                *static_cast<bool*>(address) = *flag;
            }
            return flag != nullptr;
        }
        case Kind::Enum:
            if (const std::string* name = value.If<std::string>()) {
                const int64_t* named = FindValue(*name);
                if (named != nullptr) {
                    StoreInteger(address, size_, *named);
                }
                return named != nullptr;
            } else {
                int64_t number;
                if (!ToInteger(value, number) || !Fits(number, size_, signed_)) {
                    return false;
                }
                // FindValueName must come first, because it runs the description that fills
                // `values_`. With 0, 1 and 2 registered in that order, 7 is stored as 0. An
                // enumeration without registered values keeps the number as it is.
                if (FindValueName(number) == nullptr && !values_.empty()) {
                    number = values_.front().second;  // unknown integers mean the default
                }
                StoreInteger(address, size_, number);
                return true;
            }
        case Kind::Integer: {
            int64_t number;
            // Out-of-range numbers are refused, not wrapped: an unsigned byte takes 255 but not
            // 256.
            if (!ToInteger(value, number) || !Fits(number, size_, signed_)) {
                return false;
            }
            StoreInteger(address, size_, number);
            return true;
        }
        case Kind::Float: {
            double number;
            if (!value.ToNumber(number)) {
                return false;
            }
            if (size_ == 4) {
                *static_cast<float*>(address) = static_cast<float>(number);
            } else {
                *static_cast<double*>(address) = number;
            }
            return true;
        }
        case Kind::Text: {
            const std::string* text = value.If<std::string>();
            if (text != nullptr) {
                *static_cast<std::string*>(address) = *text;
            }
            return text != nullptr;
        }
        default: return write_ != nullptr && write_(address, value);
    }
}

bool Type::Equal(const void* a, const void* b) const {
    if (kind_ == Kind::List) {
        // Comparing the counts first keeps the index within both lists, and the loop stops at the
        // first difference.
        bool equal = Count(a) == Count(b);
        for (std::size_t i = 0; equal && i < Count(a); ++i) {
            equal = Element().Equal(At(const_cast<void*>(a), i), At(const_cast<void*>(b), i));
        }
        return equal;
    }
    if (kind_ == Kind::Record || kind_ == Kind::Object) {
        // The address test comes first, so a value equals itself even if its type has no
        // comparison.
        return a == b || (equal_ != nullptr && equal_(a, b));
    }
    return Read(a) == Read(b);
}

std::string Type::ToText(const void* address) const {
    if (kind_ == Kind::Enum) {
        const int64_t value = LoadInteger(address, size_, signed_);
        const std::string* name = FindValueName(value);
        // A number without a registered name is written as digits.
        return name != nullptr ? *name : runtime::ToText(value);
    }
    if (kind_ == Kind::Record) {
        return text_(address);
    }
    return kind_ == Kind::List || kind_ == Kind::Object ? Name() : Read(address).ToText();
}

// Types ---------------------------------------------------------------------------------------------------------

const Type* Types::Find(std::string_view name) {
    Names& names = Names::Get();
    names.TakeNew();
    const auto found = names.byName.find(std::string(name));
    return found == names.byName.end() ? nullptr : found->second;
}

const Type* Types::FindNoCase(std::string_view name) {
    Names& names = Names::Get();
    names.TakeNew();
    // Scans all names, aliases included. If several differ only in case, the hash order decides
    // which one is returned.
    for (const auto& [known, type] : names.byName) {
        if (text::EqualNoCase(known, name)) {
            return type;
        }
    }
    return nullptr;
}

void Types::Alias(std::string_view name, const Type& type) {
    // Does not replace an existing name. Registered types are not taken in first, so an alias
    // added before the next lookup wins over a new type of the same name.
    Names::Get().byName.emplace(name, &type);
}

void Types::Register(const Type& (*type)()) {
    // Only stores the function, since this runs from static constructors. The description waits
    // until a lookup or another use of the type needs it.
    Names::Get().registered.push_back(type);
}

}  // namespace runtime
