#pragma once

#include <string>
#include <string_view>

#include "runtime/core/Types.h"

namespace runtime {

// JSON serialization of described types. A record becomes an object with its fields by name, a list an array, and an
// enumeration a number. References to runtime objects and fields of undescribed types are skipped.

/// Reads JSON into the value at `address`. Fields that are missing or null keep their value, unknown names are ignored,
/// and enumerations may also be given by name. Throws ParseError with the location of the error; fields that were read
/// before the error keep their new values.
void FromJson(std::string_view text, const Type& type, void* address);
std::string ToJson(const Type& type, const void* address, bool indented = false);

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
