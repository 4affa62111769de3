#include "runtime/core/Value.h"

#include "runtime/core/Numbers.h"
#include "runtime/core/Types.h"

namespace runtime {

bool Value::IsNone() const {
    const Ref<Object>* object = std::get_if<Ref<Object>>(&data_);
    return object != nullptr ? !*object : std::holds_alternative<std::monostate>(data_);
}

Object* Value::AsObject() const {
    const Ref<Object>* object = std::get_if<Ref<Object>>(&data_);
    return object != nullptr ? object->Get() : nullptr;
}

bool Value::ToNumber(double& number) const {
    return std::visit(
        [&number]<class T>(const T& value) {
            if constexpr (std::is_arithmetic_v<T> && !std::is_same_v<T, bool>) {
                number = static_cast<double>(value);
                return true;
            } else {
                return false;
            }
        },
        data_);
}

const Type& Value::Kind() const {
    return std::visit(
        []<class T>(const T& value) -> const Type& {
            if constexpr (std::is_same_v<T, std::monostate>) {
                return TypeOf<void>();
            } else if constexpr (std::is_same_v<T, Ref<Object>>) {
                return value ? value->ExactType() : TypeOf<void>();
            } else if constexpr (std::is_same_v<T, Packed>) {
                return *value.type;
            } else {
                return TypeOf<T>();
            }
        },
        data_);
}

std::string Value::ToText() const {
    return std::visit(
        []<class T>(const T& value) -> std::string {
            if constexpr (std::is_same_v<T, std::monostate>) {
                return "";
            } else if constexpr (std::is_same_v<T, std::string>) {
                return value;
            } else if constexpr (std::is_same_v<T, Ref<Object>>) {
                return value ? value->Name() : "";
            } else if constexpr (std::is_same_v<T, Packed>) {
                return value.type->ToText(value.data.get());
            } else {
                return runtime::ToText(value);
            }
        },
        data_);
}

bool Value::IsTruthy() const {
    return std::visit(
        []<class T>(const T& value) -> bool {
            if constexpr (std::is_same_v<T, std::monostate>) {
                return false;
            } else if constexpr (std::is_same_v<T, std::string>) {
                return !value.empty();
            } else if constexpr (std::is_same_v<T, Packed>) {
                return true;
            } else {
                return static_cast<bool>(value);
            }
        },
        data_);
}

bool operator==(const Value& a, const Value& b) {
    if (a.data_.index() != b.data_.index()) {
        return a.IsNone() && b.IsNone();
    }
    return std::visit(
        [&b]<class T>(const T& value) -> bool {
            const T& other = std::get<T>(b.data_);
            if constexpr (std::is_same_v<T, Value::Packed>) {
                return value.type == other.type &&
                       (value.data == other.data || value.type->Equal(value.data.get(), other.data.get()));
            } else {
                return value == other;
            }
        },
        a.data_);
}

void Value::ThrowKind(const Type& wanted) const {
    throw ArgumentError("A value of type " + Kind().Name() + " is no " + wanted.Name());
}

}  // namespace runtime
