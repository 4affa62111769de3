/*
 * Holds the four-byte read in either byte order and the throw shared by reads past the end.
 */
#include "app/net/ByteUtil.h"

#include "runtime/core/Errors.h"

namespace ZUroz {

int32_t ByteUtil::ReadInt(std::span<const uint8_t> bytes, std::size_t& pos, bool IsLittleEndian) {
    uint32_t value = 0;
    for (int i = 0; i < 4; ++i) {
        // The bytes 00 00 01 02 give 258 in big-endian order, and 02 01 00 00 give it in
        // little-endian order.
        value |= uint32_t{ReadByte(bytes, pos)} << 8 * (IsLittleEndian ? i : 3 - i);
    }
    return static_cast<int32_t>(value);
}

void ByteUtil::ThrowPastEnd() {
    throw runtime::IndexError("A read went past the end of the message!");
}

}  // namespace ZUroz
