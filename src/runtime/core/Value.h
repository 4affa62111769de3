#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <variant>

#include "runtime/core/Object.h"

namespace runtime {

/// A dynamically typed value, used for message arguments, field values, timer arguments and settings. Each kind is
/// distinct: none is not 0, false or "". Vectors, lists and other described types are stored with `Pack`; a packed
/// value is immutable and shared between copies.
class Value {
public:
    Value() = default;
    Value(std::nullptr_t) {}
    template <std::same_as<bool> B>
    Value(B value) : data_(value) {}
    Value(int32_t value) : data_(value) {}
    Value(uint32_t value) : data_(value) {}
    Value(int64_t value) : data_(value) {}
    Value(float value) : data_(value) {}
    Value(double value) : data_(value) {}
    Value(std::string value) : data_(std::move(value)) {}
    Value(std::string_view value) : data_(std::string(value)) {}
    Value(const char* value) : data_(std::string(value)) {}
    template <std::derived_from<Object> T>
    Value(T* object) : data_(Ref<Object>(object)) {}
    template <class T>
    Value(const Ref<T>& object) : data_(Ref<Object>(object)) {}

    template <class T>
    static Value Pack(T value) {
        Value packed;
        packed.data_ = Packed{std::make_shared<T>(std::move(value)), &TypeOf<T>()};
        return packed;
    }
    /// Like assigning `Pack(value)`, but reuses the memory if this already holds a `T` that no copy shares.
    template <class T>
    Value& Repack(T value) {
        const T* held = If<T>();
        if (held == nullptr || std::get<Packed>(data_).data.use_count() > 1) {
            return *this = Pack(std::move(value));
        }
        *const_cast<T*>(held) = std::move(value);
        return *this;
    }

    /// True for none and for a destroyed object.
    bool IsNone() const;

    /// Returns the value if it is exactly a `T`, otherwise null. `T` is one of the built-in kinds or a packed type.
    template <class T>
    const T* If() const {
        if constexpr (std::constructible_from<Data, std::in_place_type_t<T>> && !std::same_as<T, Packed>) {
            return std::get_if<T>(&data_);
        } else {
            const Packed* packed = std::get_if<Packed>(&data_);
            return packed != nullptr && packed->type == &TypeOf<T>() ? static_cast<const T*>(packed->data.get())
                                                                     : nullptr;
        }
    }
    /// Like `If`, but throws ArgumentError if the value is not a `T`.
    template <class T>
    const T& As() const {
        const T* value = If<T>();
        if (value == nullptr) {
            ThrowKind(TypeOf<T>());
        }
        return *value;
    }
    /// Returns the object, or null if the value is not an object or the object has been destroyed.
    Object* AsObject() const;
    /// The address of a packed value, for reading it through its Type. Null for all other kinds.
    const void* PackedAddress() const {
        const Packed* packed = std::get_if<Packed>(&data_);
        return packed != nullptr ? packed->data.get() : nullptr;
    }

    /// Stores a numeric value in `number`. For other kinds it returns false and leaves `number` unchanged.
    bool ToNumber(double& number) const;

    /// The type of the value ("Int32", "String", ...). For an object this is its exact type.
    const Type& Kind() const;
    /// Formats the value for messages: "" for none, "True" or "False", numbers in general notation.
    std::string ToText() const;
    /// False for none, false, 0 and ""; true for the rest.
    bool IsTruthy() const;

    /// Values are equal if both kind and content are equal, so 1 does not equal 1.0.
    friend bool operator==(const Value& a, const Value& b);

private:
    friend class Type;

    struct Packed {
        std::shared_ptr<const void> data;
        const Type* type = nullptr;
    };
    using Data =
        std::variant<std::monostate, bool, int32_t, uint32_t, int64_t, float, double, std::string, Ref<Object>, Packed>;

    [[noreturn]] void ThrowKind(const Type& wanted) const;

    Data data_;
};

}  // namespace runtime
