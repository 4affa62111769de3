#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "app/net/ByteUtil.h"
#include "kernel/data/RuvoLong.h"

namespace ZUroz {

/// The byte buffer through which every game-server message is written and read. Writes append, and reads advance the
/// position. In compressed mode, 32-bit integers, 64-bit ids and the lengths of long strings are zigzag varints.
///
/// When too few bytes remain, byte and varint reads throw IndexError. Fixed-width reads give 0 and string reads give
/// the empty string instead; these leave the position unchanged and are counted by `ShortReads`.
class RuvoStreamQuick {
public:
    using Bytes = std::vector<uint8_t>;

    RuvoStreamQuick(bool pIsLittleEndian, bool isMsgCompress)
        : RuvoStreamQuick(kMinCapacity, pIsLittleEndian, isMsgCompress) {}
    RuvoStreamQuick(std::size_t capacity, bool pIsLittleEndian, bool isMsgCompress)
        : mTempByteArray(capacity), isCompress(isMsgCompress), IsLittleEndian(pIsLittleEndian) {}
    /// Takes the bytes over for reading.
    RuvoStreamQuick(Bytes bytes, bool pIsLittleEndian, bool isMsgCompress);

    std::size_t Length() const { return mCurrentLength; }
    std::size_t Position() const { return mCurrentPosition; }
    void SetPosition(uint32_t position) { mCurrentPosition = position; }
    std::size_t Remaining() const { return mCurrentPosition < mCurrentLength ? mCurrentLength - mCurrentPosition : 0; }
    std::size_t ShortReads() const { return mShortReads; }
    std::size_t GetCapaticy() const { return mTempByteArray.size(); }
    /// The valid bytes. The view lasts until the next write.
    std::span<const uint8_t> GetBuffer() const { return {mTempByteArray.data(), mCurrentLength}; }
    Bytes ToByteArray() const { return GetCloneBuffer(mCurrentLength); }
    /// Copies the first `bufSize` bytes of the storage, or all of it if it is smaller.
    Bytes GetCloneBuffer(std::size_t bufSize) const;

    /// Empties the stream and keeps its storage.
    void Reset() { mCurrentLength = mCurrentPosition = 0; }
    /// Takes the bytes over for reading.
    void ResetBuffer(Bytes bytes);
    /// Empties the stream and frees its storage.
    void Close() { ResetBuffer({}); }

    void WriteByte(uint8_t value) { *Extend(1) = value; }
    void WriteBool(bool value) { WriteByte(value ? 1 : 0); }
    void WriteShort(int16_t value) { WriteUShort(static_cast<uint16_t>(value)); }
    void WriteUShort(uint16_t value) { WriteFixed(value); }
    void WriteInt(int32_t value) { isCompress ? WriteIntCompress(value) : WriteUInt(static_cast<uint32_t>(value)); }
    void WriteIntCompress(int32_t value) { WriteRawVarint64(ByteUtil::shiftSign32(value)); }
    void WriteUInt(uint32_t value) { WriteFixed(value); }
    void WriteLong(int64_t value) { WriteULong(static_cast<uint64_t>(value)); }
    void WriteULong(uint64_t value) { WriteFixed(value); }
    void WriteLongCompress(int64_t value) { WriteRawVarint64(ByteUtil::encodeZigZag64(value)); }
    void WriteRuvoLong(LightQz::RuvoLong value);
    void WriteFloat(float value) { WriteFixed(std::bit_cast<uint32_t>(value)); }
    void WriteDouble(double value) { WriteFixed(std::bit_cast<uint64_t>(value)); }
    /// Writes the length as an int, then the bytes.
    void WriteBigString(std::string_view value);
    /// Like `WriteBigString`, with "?" for each UTF-16 code unit outside ASCII.
    void WriteBigStringAsc(std::string_view value);
    /// Writes the length in 16 bits, then the bytes. A longer string throws ArgumentError and writes nothing.
    void WriteString(std::string_view value);
    void WriteBytes(std::span<const uint8_t> bytes);
    /// Writes the bytes from `startIndex` up to, but not including, `endIndex`.
    void WriteBytes(std::span<const uint8_t> bytes, std::size_t startIndex, std::size_t endIndex);
    void WriteStream(const RuvoStreamQuick& other) { WriteBytes(other.GetBuffer()); }

    uint8_t ReadByte() { return ByteUtil::ReadByte(GetBuffer(), mCurrentPosition); }
    bool ReadBool() { return ReadByte() == 1; }
    int16_t ReadShort() { return static_cast<int16_t>(ReadUShort()); }
    uint16_t ReadUShort() { return ReadFixed<uint16_t>(); }
    int32_t ReadInt(bool isIntForceNotCompress = false) {
        return isCompress && !isIntForceNotCompress ? ReadIntCompress() : static_cast<int32_t>(ReadUInt());
    }
    int32_t ReadIntCompress() { return ByteUtil::ReadIntCompress(GetBuffer(), mCurrentPosition); }
    uint32_t ReadUInt() { return ReadFixed<uint32_t>(); }
    int64_t ReadLong() { return static_cast<int64_t>(ReadULong()); }
    uint64_t ReadULong() { return ReadFixed<uint64_t>(); }
    LightQz::RuvoLong ReadRuvoLong() {
        if (isCompress) {
            const int64_t value = ByteUtil::revertSign64(ByteUtil::readRawVarint64(GetBuffer(), mCurrentPosition));
            return {static_cast<uint32_t>(value), static_cast<uint32_t>(value >> 32)};
        }
        const uint32_t high = ReadUInt();
        return {ReadUInt(), high};
    }
    float ReadFloat() { return std::bit_cast<float>(ReadUInt()); }
    double ReadDouble() { return std::bit_cast<double>(ReadULong()); }

    // The readers of strings and byte runs throw ParseError for a negative length.
    /// Returns a long string as a view into the stream, which lasts until the next write.
    std::string_view ReadBigStringByte() { return ReadView(ReadInt()); }
    std::string ReadBigString() { return std::string(ReadBigStringByte()); }
    /// Each byte outside ASCII becomes "?".
    std::string ReadBigStringAsc();
    Bytes ReadByteArr() { return ReadBytesNoReverse(ReadInt()); }
    std::string ReadString() { return std::string(ReadView(ReadUShort())); }
    /// A big-endian stream returns the bytes in reverse order.
    Bytes ReadBytes(int32_t length);
    Bytes ReadBytesNoReverse(int32_t length);
    /// Copies bytes without advancing the position. Throws IndexError when too few remain.
    void Read(std::span<uint8_t> destination) const;

    // Lists: the count in 16 bits, then the elements. A longer list throws ArgumentError and writes nothing. The
    // readers append to the list.
    void WriteLoopBool(const std::vector<bool>& list);
    void WriteLoopByte(const std::vector<uint8_t>& list);
    void WriteLoopUShort(const std::vector<uint16_t>& list);
    void WriteLoopShort(const std::vector<int16_t>& list);
    void WriteLoopUInt(const std::vector<uint32_t>& list);
    void WriteLoopInt(const std::vector<int32_t>& list);
    void WriteLoopULong(const std::vector<int64_t>& list);
    void WriteLoopString(const std::vector<std::string>& list);
    void ReadLoopBool(std::vector<bool>& list);
    void ReadLoopByte(std::vector<uint8_t>& list);
    void ReadLoopUShort(std::vector<uint16_t>& list);
    void ReadLoopShort(std::vector<int16_t>& list);
    void ReadLoopUInt(std::vector<uint32_t>& list);
    void ReadLoopInt(std::vector<int32_t>& list);
    void ReadLoopULong(std::vector<int64_t>& list);
    void ReadLoopString(std::vector<std::string>& list);

private:
    static constexpr std::size_t kMinCapacity = 32;

    /// Lengthens the stream and returns the address of the new bytes.
    uint8_t* Extend(std::size_t count) {
        if (count > mTempByteArray.size() - mCurrentLength) {
            AllocateMore(mCurrentLength + count);
        }
        mCurrentLength += count;
        return mTempByteArray.data() + mCurrentLength - count;
    }
    void AllocateMore(std::size_t futureLen);
    void WriteRawVarint64(uint64_t value);
    void WriteText(std::string_view text);

    /// Converts between the byte order of this machine and that of the stream.
    template <class T>
    T Flip(T value) const {
        if (IsLittleEndian == (std::endian::native == std::endian::little)) {
            return value;
        }
        return static_cast<T>(__builtin_bswap64(value) >> (64 - 8 * sizeof(T)));
    }
    template <class T>
    void WriteFixed(T value) {
        value = Flip(value);
        std::memcpy(Extend(sizeof(T)), &value, sizeof(T));
    }
    /// Returns the address of the next bytes and advances past them, or null when too few remain.
    const uint8_t* Take(std::size_t count) {
        if (mCurrentPosition + count > mCurrentLength) [[unlikely]] {
            ++mShortReads;
            return nullptr;
        }
        mCurrentPosition += count;
        return mTempByteArray.data() + mCurrentPosition - count;
    }
    template <class T>
    T ReadFixed() {
        T value = 0;
        if (const uint8_t* bytes = Take(sizeof(T))) {
            std::memcpy(&value, bytes, sizeof(T));
        }
        return Flip(value);
    }
    std::string_view ReadView(int32_t length) {
        if (length < 0) [[unlikely]] {
            ThrowNegativeLength(length);
        }
        const auto* text = reinterpret_cast<const char*>(Take(length));
        return text != nullptr ? std::string_view(text, length) : "";
    }
    [[noreturn]] static void ThrowNegativeLength(int32_t length);

    template <class T, class Write>
    void WriteLoop(const std::vector<T>& list, Write write);
    template <class T, class ReadOne>
    void ReadLoop(std::vector<T>& list, ReadOne read);

    Bytes mTempByteArray;  // its size is the capacity of the stream
    std::size_t mCurrentLength = 0;
    std::size_t mCurrentPosition = 0;
    std::size_t mShortReads = 0;
    bool isCompress;
    bool IsLittleEndian;
};

}  // namespace ZUroz
