#pragma once

#include <string>
#include <string_view>

#include "runtime/core/Types.h"

namespace runtime {

// Described types as JSON: an object of their fields by name, lists as arrays, enumerations as numbers. References
// to runtime objects and fields of undescribed types stay out of it.

/// Fills the value from the text. Fields that the text lacks or gives as null stay as they are, names that the type
/// lacks are passed over, enumerations may also stand by name. Throws ParseError with the place of the fault; what
/// was read before it then stays written.
void FromJson(std::string_view text, const Type& type, void* place);
std::string ToJson(const Type& type, const void* place, bool indented = false);

template <class T>
void FromJson(std::string_view text, T& value) {
    FromJson(text, TypeOf<T>(), &value);
}
template <class T>
T FromJson(std::string_view text) {
    T value{};
    FromJson(text, value);
    return value;
}
template <class T>
std::string ToJson(const T& value, bool indented = false) {
    return ToJson(TypeOf<T>(), &value, indented);
}

}  // namespace runtime
