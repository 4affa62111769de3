#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <variant>

#include "runtime/core/Object.h"

namespace runtime {

/// A value whose type is known only at run time: message arguments, field values, timer arguments, settings.
/// None is not 0, not false and not "": each kind is kept apart. Vectors, lists and other described types
/// travel in it too, packed by `Pack`; such a value is shared by its copies and never changed.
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
        packed.data_ = Packed{std::make_shared<const T>(std::move(value)), &TypeOf<T>()};
        return packed;
    }

    /// True for none and for an object that no longer lives.
    bool IsNone() const;

    /// The value, when it is exactly a `T`; null otherwise. `T` is one of the kinds above or a packed type.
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
    /// The same, but another kind throws ArgumentError.
    template <class T>
    const T& As() const {
        const T* value = If<T>();
        if (value == nullptr) {
            ThrowKind(TypeOf<T>());
        }
        return *value;
    }
    /// The object, or null when there is none, it is gone, or the value is something else.
    Object* AsObject() const;
    /// Where a packed value lies, for reading it through its type; null for the other kinds.
    const void* Place() const {
        const Packed* packed = std::get_if<Packed>(&data_);
        return packed != nullptr ? packed->data.get() : nullptr;
    }

    /// The value as a number, if its kind is one; otherwise false, and `number` stays as it was.
    bool ToNumber(double& number) const;

    /// What the value is: "Int32", "String", ... ; the exact type of an object.
    const Type& Kind() const;
    /// The text of the value as it appears in messages: "" for none, "True", numbers in their general form.
    std::string ToText() const;
    /// False for none, false, 0 and ""; true for the rest.
    bool Truth() const;

    /// Equal kinds with equal content; a 1 is not a 1.0.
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
