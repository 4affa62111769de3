/*
 * Converts between JSON text and memory that a Type describes. Writing builds a tree of ordered
 * JSON recursively and then dumps it as text. Reading checks the nesting, parses the whole text,
 * and only then walks the tree and the type together, with ReadValue and ReadFields calling each
 * other. Fields without an address of their own go through a temporary value in both directions. A
 * JsonReader with a resolver also fills references and refuses members it does not know, while one
 * without a resolver passes over both.
 */
#include "runtime/core/Json.h"

#include <charconv>
#include <cmath>
#include <nlohmann/json.hpp>

#include "runtime/core/JsonReader.h"

namespace runtime {
namespace {

using nlohmann::json;
using nlohmann::ordered_json;

/// Deeper nesting is rejected, because each level uses stack space. Real data stays far below this limit.
constexpr int kDepthLimit = 100;

// Decides what takes part in plain JSON. A list counts only if its elements do, so a field with a
// list of references is left out entirely instead of appearing as an empty array.
bool HasJson(const Type& type) {
    switch (type.GetKind()) {
        case Type::Kind::None:
        case Type::Kind::Reference: return false;
        case Type::Kind::List: return HasJson(type.Element());
        case Type::Kind::Record: return !type.Fields().empty();
        default: return true;
    }
}

// Only carries the JSON value over; whether it fits is decided by the result of Type::Write. For a
// uint64 the number 18446744073709551615 travels as the int64 -1, which has the same bits, while
// for other types it becomes a double.
Value ToValue(const json& node, const Type& type) {
    switch (node.type()) {
        case json::value_t::boolean: return node.get<bool>();
        case json::value_t::string: return node.get<std::string>();
        case json::value_t::number_float: return node.get<double>();
        case json::value_t::number_integer: return node.get<int64_t>();
        case json::value_t::number_unsigned:
            // A number above the int64 range only fits an unsigned field, which receives its bits.
            return node.get<uint64_t>() <= INT64_MAX || &type == &TypeOf<uint64_t>() ? Value(node.get<int64_t>())
                                                                                     : Value(node.get<double>());
        default: return nullptr;
    }
}

[[noreturn]] void Refuse(const std::string& path, const json& node, const Type& type) {
    const std::string where = path.empty() ? "The JSON text" : path;
    // An unknown enumeration name is quoted, since the type name of the node would only say
    // "string".
    if (type.GetKind() == Type::Kind::Enum && node.is_string()) {
        throw ParseError(where + " should be a value of " + type.Name() + ", but is \"" + node.get<std::string>() +
                         "\"");
    }
    throw ParseError(where + " should be of type " + type.Name() + ", but is " + node.type_name());
}

/// The shortest text that reads back as the same float: 0.1, not 0.10000000149011612.
double Shortest(float value) {
    // JSON has no form for infinity and NaN. The library dumps them as null, which ReadValue
    // skips, so they do not survive a round trip.
    if (!std::isfinite(value)) {
        return value;
    }
    char text[32];
    const auto end = std::to_chars(text, text + sizeof(text), value).ptr;
    double wide = value;
    // Reading the digits as a double gives the value that the library prints as 0.1. Widening the
    // float directly would keep its long tail.
    std::from_chars(text, end, wide);
    return wide;
}

ordered_json Write(const Type& type, const void* address, int depth) {
    if (depth > kDepthLimit) {
        throw ArgumentError(type.Name() + " is nested too deep for JSON");
    }
    switch (type.GetKind()) {
        case Type::Kind::Bool: return *static_cast<const bool*>(address);
        case Type::Kind::Text: return *static_cast<const std::string*>(address);
        case Type::Kind::Float:
            return &type == &TypeOf<float>() ? Shortest(*static_cast<const float*>(address))
                                             : *static_cast<const double*>(address);
        case Type::Kind::Integer:
        case Type::Kind::Enum: {
            // Comes before the general path, whose branches only know int32, uint32 and int64.
            if (&type == &TypeOf<uint64_t>()) {
                return *static_cast<const uint64_t*>(address);
            }
            const Value value = type.Read(address);
            if (const int32_t* small = value.If<int32_t>()) {
                return *small;
            }
            const uint32_t* plain = value.If<uint32_t>();
            return plain != nullptr ? ordered_json(*plain) : ordered_json(value.As<int64_t>());
        }
        case Type::Kind::List: {
            ordered_json list = ordered_json::array();
            for (std::size_t i = 0; i < type.Count(address); ++i) {
                list.push_back(Write(type.Element(), type.At(const_cast<void*>(address), i), depth + 1));
            }
            return list;
        }
        case Type::Kind::Record:
        case Type::Kind::Object: {
            ordered_json object = ordered_json::object();
            for (const Field& field : type.Fields()) {
                const Type& valueType = field.ValueType();
                // Computed fields are left out here, although ReadFields still accepts them if
                // they can be written.
                if (!field.CanWrite() || field.IsComputed() || !HasJson(valueType)) {
                    continue;
                }
                if (const void* own = field.Address(const_cast<void*>(address))) {
                    object[field.Name()] = Write(valueType, own, depth + 1);
                } else {
                    // The field has no memory to point at, so its current value is copied into a
                    // temporary of the same type, which lives until its JSON is built.
                    const std::shared_ptr<void> value = valueType.MakeValue();
                    valueType.Write(value.get(), field.Get(address));
                    object[field.Name()] = Write(valueType, value.get(), depth + 1);
                }
            }
            return object;
        }
        default: return nullptr;
    }
}

}  // namespace

/// The library's own callback for this takes quadratic time, since after each object it searches the list around it.
static void CheckDepth(std::string_view text) {
    int depth = 0;
    bool inString = false;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char character = text[i];
        if (character == '"') {
            inString = !inString;
        } else if (inString) {
            // Skips the character after a backslash, so the escaped quote in "a\"[" does not end
            // the string and the bracket is not counted.
            i += character == '\\' ? 1 : 0;
        } else if (character == '{' || character == '[') {
            if (++depth > kDepthLimit) {
                throw ParseError("The JSON text is nested too deep");
            }
        } else if (character == '}' || character == ']') {
            // A stray closing bracket can make the count negative. The brackets after it do not
            // matter, because the parser fails at the stray one.
            --depth;
        }
    }
}

template <class Json>
static Json ParseJsonAs(std::string_view text) {
    CheckDepth(text);
    Json root;
    try {
        root = Json::parse(text);
    } catch (const json::exception& error) {
        const std::string_view what = error.what();  // "[json.exception. ...] parse error at line 1, column 2: ..."
        // Only the beginning, because it quotes the last token, which may be a string of megabytes.
        throw ParseError("Broken JSON text: " + std::string(what.substr(what.find("] ") + 2, 500)));
    }
    // ReadValue ignores null, so without this check the text null would count as a successful read
    // that changed nothing.
    if (root.is_null()) {
        throw ParseError("The JSON text holds nothing");
    }
    return root;
}

json ParseJson(std::string_view text) {
    return ParseJsonAs<json>(text);
}

ordered_json ParseOrderedJson(std::string_view text) {
    return ParseJsonAs<ordered_json>(text);
}

void JsonReader::Read(const json& source, const Type& type, void* address, std::string where) const {
    ReadValue(source, type, address, where);
}

/// `path` is the location reported in errors. It is extended before each recursive call and restored afterwards.
void JsonReader::ReadValue(const json& source, const Type& type, void* address, std::string& path) const {
    // Null keeps the current value in both modes. Without a resolver this also stops references
    // here, before they could reach the call of the empty `resolve_`.
    if (source.is_null() || (!ReadsTree() && !HasJson(type))) {
        return;
    }
    switch (type.GetKind()) {
        case Type::Kind::List:
            // With a resolver, an empty object also stands for an empty list.
            if (!source.is_array() && !(ReadsTree() && source == json::object())) {
                Refuse(path, source, type);
            }
            // Emptying the list first drops the old elements. Otherwise an element with missing
            // members would keep those of the element that was there before.
            type.Resize(address, 0);
            type.Resize(address, source.size());
            for (std::size_t i = 0, length = path.size(); i < source.size(); ++i) {
                // All levels share one string: "items" grows to "items[2]" and then to
                // "items[2].name", and each level cuts it back to its own length. After an
                // exception it stays extended, which is harmless because the read ends there.
                path += "[" + std::to_string(i) + "]";
                ReadValue(source[i], type.Element(), type.At(address, i), path);
                path.resize(length);
            }
            return;
        case Type::Kind::Record:
        case Type::Kind::Object: ReadFields(source, type, address, path); return;
        case Type::Kind::Reference:
            if (!type.Write(address, resolve_(source, type.Element(), path))) {
                throw ParseError(path + " should refer to an object of type " + type.Element().Name());
            }
            return;
        default:
            // Arrays and objects are refused before ToValue, which would turn them into an empty
            // value.
            if (source.is_structured() || !type.Write(address, ToValue(source, type))) {
                Refuse(path, source, type);
            }
    }
}

void JsonReader::ReadFields(const json& source, const Type& type, void* address, std::string& path) const {
    const std::vector<Field>& fields = type.Fields();
    // With a resolver, an array may give the fields by position. It may be shorter than the list
    // of fields, but not longer.
    if (!source.is_object() && !(ReadsTree() && source.is_array() && source.size() <= fields.size())) {
        Refuse(path, source, type);
    }
    if (ReadsTree() && source.is_object()) {
        // Runs before the loop that stores, so an unknown member is reported before any field of
        // this value changes.
        for (auto member = source.begin(); member != source.end(); ++member) {
            if (const Field* field = type.FindField(member.key()); field == nullptr || !field->CanWrite()) {
                throw ParseError(path + " has no writable field " + member.key());
            }
        }
    }
    for (std::size_t i = 0, length = path.size(); i < fields.size(); ++i) {
        const Field& field = fields[i];
        // For an array shorter than the fields, the index stops at the end: with three fields and
        // [1, 2], the third field gets end() and is skipped. Read-only fields still take up a
        // position.
        const auto member = source.is_array() ? source.begin() + std::min(i, source.size()) : source.find(field.Name());
        if (member == source.end() || member->is_null() || !field.CanWrite()) {
            continue;
        }
        path += (path.empty() ? "" : ".") + field.Name();
        const Type& valueType = field.ValueType();
        if (void* own = field.Address(address)) {
            // Without a resolver, a field that has no JSON form is not even loaded and stored
            // again.
            ReadValue(*member, valueType, own, path);
        } else if (ReadsTree() || HasJson(valueType)) {
            const std::shared_ptr<void> value = valueType.MakeValue();
            // The temporary starts with the current value, so members missing from the JSON
            // survive when the whole value is stored back.
            field.Load(address, value.get());
            ReadValue(*member, valueType, value.get(), path);
            field.Store(address, value.get());
        }
        path.resize(length);
    }
}

void FromJson(std::string_view text, const Type& type, void* address) {
    // Parsing is complete before the first field is written, so a broken text leaves the value as
    // it was.
    JsonReader().Read(ParseJson(text), type, address, "");
}

std::string ToJson(const Type& type, const void* address, bool indented) {
    // An indent of -1 puts everything on one line. Invalid UTF-8 is replaced, where the default
    // handler of the library would throw.
    return Write(type, address, 0).dump(indented ? 4 : -1, ' ', false, ordered_json::error_handler_t::replace);
}

}  // namespace runtime
