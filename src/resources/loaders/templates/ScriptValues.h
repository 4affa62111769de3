#pragma once

#include <cstdint>
#include <span>

#include "runtime/core/Value.h"

// The field values that script records and UI script records have in common. A token gives the kind of each value.

namespace runtime {
class Field;
}

namespace LightQz {

class RuvoStream;

/// A field of a described type, and the value that a template stores for it.
struct FieldValue {
    const runtime::Field* field = nullptr;
    runtime::Value value;
};

/// Whether the token is the kind of a number, bool, string, colour, vector, quaternion or rectangle.
bool IsBaseTypeToken(int32_t token);
/// Reads one value of such a kind. For any other token it reads nothing and returns none.
runtime::Value LoadBaseTypeObject(RuvoStream& stream, int32_t token);
/// Reads a count and that many values, and returns them as a `listType`. Throws ArgumentError if they do not fit it.
runtime::Value LoadBaseTypeList(RuvoStream& stream, int32_t elementToken, const runtime::Type& listType);

/// `object` must have the type on which the fields were found. Throws ArgumentError for a value that does not fit.
void SetFields(void* object, std::span<const FieldValue> values);

}  // namespace LightQz
