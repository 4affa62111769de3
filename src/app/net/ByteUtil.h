#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

namespace ZUroz {

/// The integer codes of the game-server protocol, on bare bytes. `RuvoStreamQuick` and the frame reader use them. Each
/// reader advances `pos`, and throws IndexError when the bytes end inside the value.
class ByteUtil {
public:
    // The zigzag mapping, which gives small values of either sign short varints.
    static constexpr uint32_t shiftSign32(int32_t n) { return static_cast<uint32_t>(n) << 1 ^ (n >> 31); }
    static constexpr uint64_t encodeZigZag64(int64_t n) { return static_cast<uint64_t>(n) << 1 ^ (n >> 63); }
    static constexpr int32_t revertSign32(uint32_t n) { return static_cast<int32_t>(n >> 1 ^ -(n & 1)); }
    static constexpr int64_t revertSign64(uint64_t n) { return static_cast<int64_t>(n >> 1 ^ -(n & 1)); }

    static uint8_t ReadByte(std::span<const uint8_t> bytes, std::size_t& pos) {
        if (pos >= bytes.size()) [[unlikely]] {
            ThrowPastEnd();
        }
        return bytes[pos++];
    }
    /// Reads four bytes.
    static int32_t ReadInt(std::span<const uint8_t> bytes, std::size_t& pos, bool IsLittleEndian);
    /// Reads a zigzag varint of at most five bytes.
    static int32_t ReadIntCompress(std::span<const uint8_t> bytes, std::size_t& pos) {
        return revertSign32(ReadVarint<uint32_t>(bytes, pos));
    }
    /// Reads an unsigned varint of at most ten bytes.
    static uint64_t readRawVarint64(std::span<const uint8_t> bytes, std::size_t& pos) {
        return ReadVarint<uint64_t>(bytes, pos);
    }

    [[noreturn]] static void ThrowPastEnd();

private:
    template <class T>
    static T ReadVarint(std::span<const uint8_t> bytes, std::size_t& pos) {
        std::size_t next = pos;
        T value = 0;
#pragma GCC unroll 10
        for (unsigned shift = 0; shift < 8 * sizeof(T); shift += 7) {
            const uint8_t byte = ReadByte(bytes, next);
            value |= static_cast<T>(byte & 0x7F) << shift;
            if (byte < 0x80) {
                break;
            }
        }
        pos = next;
        return value;
    }
};

}  // namespace ZUroz
