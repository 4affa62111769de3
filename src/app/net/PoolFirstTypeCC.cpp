/*
 * Turns the schema text into a table that leads from a message id to its list of fields. `Parse`
 * wraps the text into a JSON object, reads it into descriptions and passes them to the
 * constructor, which compiles each field and files the lists by id.
 */
#include "app/net/PoolFirstTypeCC.h"

#include <algorithm>

#include "runtime/core/Errors.h"
#include "runtime/core/Json.h"
#include "runtime/core/Text.h"

namespace ZUroz {
namespace {

/// The JSON object into which the schema text is wrapped.
struct SchemaDocument {
    std::vector<PoolFirstTypeCCAttr> poolFirstTypeCCAttrs;

    static void Describe(runtime::TypeInfo<SchemaDocument>& type) {
        // The field name must equal the member name that `Parse` passes to
        // `parseJsonObjectWithFix`.
        type.Name("PoolFirstTypeCC").Field("poolFirstTypeCCAttrs", &SchemaDocument::poolFirstTypeCCAttrs);
    }
};

PoolFirstTypeCC::Kind KindOf(int32_t type) {
    using enum PoolFirstTypeCC::Kind;
    switch (type) {
        case PoolType::CHAR: return Nothing;
        case PoolType::BOOL:
        case PoolType::BYTE: return Byte;
        case PoolType::SHORT: return Short;
        case PoolType::INT: return Int;
        case PoolType::LONG:
        case PoolType::DOUBLE: return Long;
        case PoolType::FLOAT: return Float;
        case PoolType::STRING: return String;
        case PoolType::ARRAY: return Array;
        case PoolType::LIST: return List;
        case PoolType::MAP: return Map;
        // Any number not listed above counts as a nested message.
        default: return Message;
    }
}

/// The protocol has no collections of collections, and no messages as keys. Such a value takes no bytes.
PoolFirstTypeCC::Field CompileField(const PoolFirstTypeCCAttrEx& field) {
    using enum PoolFirstTypeCC::Kind;
    // The comparisons rely on the order of `Kind`, in which the collections come after `Message`.
    // A key must come before `Message`, while an element may also be one.
    const PoolFirstTypeCC::Kind key = KindOf(field.kt), element = KindOf(field.vt);
    return {KindOf(field.type), key < Message ? key : Nothing, element <= Message ? element : Nothing};
}

}  // namespace

void PoolFirstTypeCCAttrEx::Describe(runtime::TypeInfo<PoolFirstTypeCCAttrEx>& type) {
    type.Name("PoolFirstTypeCCAttrEx")
        .Field("name", &PoolFirstTypeCCAttrEx::name)
        .Field("type", &PoolFirstTypeCCAttrEx::type)
        .Field("kt", &PoolFirstTypeCCAttrEx::kt)
        .Field("vt", &PoolFirstTypeCCAttrEx::vt);
}

void PoolFirstTypeCCAttr::Describe(runtime::TypeInfo<PoolFirstTypeCCAttr>& type) {
    type.Name("PoolFirstTypeCCAttr").Field("mid", &PoolFirstTypeCCAttr::mid).Field("attr", &PoolFirstTypeCCAttr::attr);
}

// `messages` starts with one empty field list. Gaps in `dataDic` are filled with 0 and so lead to
// that list, which is why real messages start at index 1.
PoolFirstTypeCC::PoolFirstTypeCC(const std::vector<PoolFirstTypeCCAttr>& poolFirstTypeCCAttrs) : messages(1) {
    for (const PoolFirstTypeCCAttr& description : poolFirstTypeCCAttrs) {
        // The lowest id must be final before the second loop, since each slot is counted from it.
        // The clamp keeps ids below the 16-bit range from stretching the table.
        lowestId = std::clamp(description.mid, INT16_MIN, lowestId);
    }
    for (const PoolFirstTypeCCAttr& description : poolFirstTypeCCAttrs) {
        if (description.mid != static_cast<int16_t>(description.mid)) {
            continue;  // no frame can carry this id
        }
        const auto slot = static_cast<std::size_t>(description.mid - lowestId);
        dataDic.resize(std::max(dataDic.size(), slot + 1));
        // With the ids -5 and 3, the lowest id is -5, so they take slots 0 and 8, which hold 1 and
        // 2; slots 1 to 7 stay 0. If an id occurs twice, the later description wins.
        dataDic[slot] = static_cast<uint32_t>(messages.size());
        std::vector<Field>& fields = messages.emplace_back();
        for (const PoolFirstTypeCCAttrEx& attr : description.attr) {
            // Fields of kind `Nothing` are left out, so the decoder never meets them as fields of
            // a message.
            if (const Field field = CompileField(attr); field.kind != Kind::Nothing) {
                fields.push_back(field);
            }
        }
    }
}

std::shared_ptr<const PoolFirstTypeCC> PoolFirstTypeCC::Parse(std::string_view text) {
    const std::string json = JsonHelper::parseJsonObjectWithFix(text, "poolFirstTypeCCAttrs");
    return std::make_shared<PoolFirstTypeCC>(runtime::FromJson<SchemaDocument>(json).poolFirstTypeCCAttrs);
}

std::string JsonHelper::parseJsonObjectWithFix(std::string_view json, std::string_view member) {
    // Doubled quotes become single ones: with the member `a`, the text [{""mid"":1}] turns into
    // {"a":[{"mid":1}]}.
    return "{\"" + std::string(member) + "\":" + runtime::text::Replace(json, "\"\"", "\"") + "}";
}

std::string JsonHelper::parseJsonObjectWithFix2(std::string_view json, std::string_view member) {
    // Adds the brackets for text that lists its objects without them, such as
    // {""mid"":1},{""mid"":2}.
    return parseJsonObjectWithFix(std::string("[").append(json).append("]"), member);
}

}  // namespace ZUroz
