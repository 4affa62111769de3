#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace runtime {
template <class T>
class TypeInfo;
}

namespace ZUroz {

/// The field types of the message schema. Every other code means a nested message.
namespace PoolType {
enum : int32_t {
    BEAN = 0,
    BOOL = -2,
    BYTE = -3,
    CHAR = -4,
    SHORT = -5,
    INT = -6,
    LONG = -7,
    FLOAT = -8,
    DOUBLE = -9,
    ARRAY = -10,
    LIST = -11,
    MAP = -12,
    STRING = -18,
};
}  // namespace PoolType

/// A field of a message, as the schema text describes it.
struct PoolFirstTypeCCAttrEx {
    std::string name;
    int32_t type = PoolType::BEAN;
    int32_t kt = PoolType::BEAN;  // the key type of a map
    int32_t vt = PoolType::BEAN;  // the element type of an array or list, or the value type of a map

    static void Describe(runtime::TypeInfo<PoolFirstTypeCCAttrEx>& type);
};

/// A message, as the schema text describes it.
struct PoolFirstTypeCCAttr {
    int32_t mid = 0;  // the id as a signed 16-bit value
    std::vector<PoolFirstTypeCCAttrEx> attr;

    static void Describe(runtime::TypeInfo<PoolFirstTypeCCAttr>& type);
};

/// The message schema that the server sends, compiled for `MessageDecoder`. It never changes once it is built, so
/// several threads may read it.
class PoolFirstTypeCC {
public:
    /// How a value is read. Field types that look the same on the wire share one kind. Up to `Message`, each has
    /// a bit of its own; the collections come after it.
    enum class Kind : uint8_t {
        Nothing = 0,
        Byte = 1,
        Short = 2,
        Int = 4,
        Long = 8,
        Float = 16,
        String = 32,
        Message = 64,
        Array = 128,
        List,
        Map,
    };
    struct Field {
        Kind kind;
        Kind key;      // of a map: a scalar or `Nothing`
        Kind element;  // of an array, list or map: a scalar, `Message` or `Nothing`
    };

    /// Of two descriptions with the same id, the later one is used.
    explicit PoolFirstTypeCC(const std::vector<PoolFirstTypeCCAttr>& poolFirstTypeCCAttrs);
    /// Compiles the schema text, a JSON array of message descriptions. Throws ParseError.
    static std::shared_ptr<const PoolFirstTypeCC> Parse(std::string_view text);

    /// The fields that take bytes on the wire, in order. An unknown message has none.
    std::span<const Field> FieldsOf(int16_t id) const {
        const auto slot = static_cast<std::size_t>(id - lowestId);
        return messages[slot < dataDic.size() ? dataDic[slot] : 0];
    }

private:
    std::vector<std::vector<Field>> messages;  // the first entry is empty
    std::vector<uint32_t> dataDic;             // the index into `messages` for every id from the lowest to the highest
    int32_t lowestId = 0;
};

/// Repairs JSON text whose quotation marks were doubled, and wraps it as the only member of an object.
class JsonHelper {
public:
    static std::string parseJsonObjectWithFix(std::string_view json, std::string_view member);
    /// Also encloses the text in square brackets.
    static std::string parseJsonObjectWithFix2(std::string_view json, std::string_view member);
};

}  // namespace ZUroz
