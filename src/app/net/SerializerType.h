#pragma once

#include <cstdint>

namespace ZUroz {

/// The 16-bit type codes that precede collections and their elements on the wire. Other codes are message ids.
namespace SerializerType {
enum : int16_t {
    NONE = -1,  // a null collection or element
    BOOL = -2,
    BYTE = -3,
    CHAR = -4,
    SHORT = -5,
    INT = -6,
    LONG = -7,
    FLOAT = -8,
    DOUBLE = -9,
    BOOL_JAVA = -10,
    BYTE_JAVA = -11,
    CHAR_JAVA = -12,
    SHORT_JAVA = -13,
    INT_JAVA = -14,
    LONG_JAVA = -15,
    FLOAT_JAVA = -16,
    DOUBLE_JAVA = -17,
    STRING_JAVA = -18,
    AbstractCollection_JAVA = -21,
    AbstractList_JAVA = -22,
    ArrayList_JAVA = -24,
    LinkedList_JAVA = -27,
    Vector_JAVA = -29,
    List_JAVA = -30,
    AbstractMap_JAVA = -31,
    Attributes_JAVA = -32,
    HashMap_JAVA = -33,
    Map_JAVA = -39,
    BEAN = -1000,
    BEAN_NULL = -1611,  // a null value in a map
};
}  // namespace SerializerType

/// The header of a map on the wire. It says whether the keys and the values share one type code each.
struct MessageDicContentType {
    static constexpr uint8_t kSharedKeyType = 1, kSharedValueType = 2;

    /// Reads the flag byte and the shared codes with the source's `readByte` and `readShort`.
    template <class Source>
    static MessageDicContentType Read(Source&& source) {
        const uint8_t flags = source.readByte();
        MessageDicContentType header;
        header.multiKeys = (flags & kSharedKeyType) == 0;
        header.multiVals = (flags & kSharedValueType) == 0;
        header.keyId = header.multiKeys ? int16_t{0} : source.readShort();
        header.proId = header.multiVals ? int16_t{0} : source.readShort();
        return header;
    }
    static bool IsNullValue(int16_t code) { return code == SerializerType::NONE || code == SerializerType::BEAN_NULL; }

    int16_t keyId = 0;
    int16_t proId = 0;       // the shared value code
    bool multiVals = false;  // every value is preceded by its own code
    bool multiKeys = false;  // every key is preceded by its own code
};

/// How deep messages may be nested in each other. Each level uses stack space.
constexpr int kMaxMessageDepth = 500;

}  // namespace ZUroz
