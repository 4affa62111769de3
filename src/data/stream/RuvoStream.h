#pragma once

#include <bit>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "data/stream/MemoryBuffer.h"
#include "kernel/containers/Array.h"
#include "runtime/core/Value.h"
#include "runtime/math/Shapes.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

class RuvoLong;

/// The engine's binary serialisation stream over a memory buffer. Every data file that the engine parses goes through
/// it. A stream either reads or writes, as chosen at construction; the wrong direction throws IOErrorUnAllowRead or
/// IOErrorUnAllowWrite. Without a buffer (after `Close` or `PopBuffer`), reads return default values and writes are
/// ignored. It is not thread-safe.
///
/// Reading a number past the end is not an error, so check a stored count against `GetRest` before allocating (see
/// ReadCount.h). C++ does not order the reads within one argument list; use braces or named locals.
class RuvoStream {
public:
    static constexpr int32_t s_IntSize = 4, s_UIntSize = 4, s_FloatSize = 4, s_LongSize = 8, s_DoubleSize = 8;
    static constexpr int32_t s_Float2Size = 8, s_Float3Size = 12, s_Float4Size = 16;
    static constexpr int32_t s_ShortSize = 2, s_CharSize = 1, s_ByteSize = 1, s_BoolSize = 1;
    static constexpr std::string_view s_littleEndian = "littleEndian", s_bigEndian = "bigEndian",
                                      s_ZipCompress = "zlib";

    /// Starts at the buffer's current position. Any byte order other than "bigEndian" means little-endian.
    RuvoStream(MemoryBuffer buffer, bool bRead, std::string_view strEndian = s_littleEndian);
    RuvoStream(RuvoStream&&) noexcept = default;
    RuvoStream& operator=(RuvoStream&&) noexcept = default;

    bool IsInvalild() const { return !hasBuffer_; }
    uint32_t Length() const { return m_byte.Length(); }
    int32_t GetOffset() const { return static_cast<int32_t>(m_byte.Position()); }
    uint32_t GetRest() const { return m_byte.Rest(); }
    uint32_t BytesAvailable() const { return GetRest(); }
    /// How many reads of a number have passed the end so far. A reader compares it before and after its work.
    uint32_t ShortReads() const { return shortReads_; }
    /// An offset past the end is ignored; a negative one throws ArgumentError.
    void Seek(int64_t iOff);
    /// Skips `size` bytes. Throws like `CheckRest`.
    void Skip(int64_t size);
    /// Throws OutOfRanceError if `size` is negative or fewer bytes are left.
    void CheckRest(int64_t size) const;
    void Reset();
    /// The buffer, or null without one.
    MemoryBuffer* GetBuffer() { return hasBuffer_ ? &m_byte : nullptr; }
    /// Returns all bytes, regardless of the position.
    std::span<uint8_t> GetByteBuffer() { return m_byte.Bytes(); }
    /// Moves the buffer out; the stream has none afterwards.
    MemoryBuffer PopBuffer();
    void Close();
    /// For the log.
    std::string ToFormatString() const;

    // Blocks of bytes. `Read` and `ReadWithLen` throw OutOfRanceError where fewer bytes are left than asked for.
    /// An `iLen` of -2 reads all remaining bytes, up to the array's length. Returns the number read, or -1 if none
    /// were.
    int32_t Read(std::span<uint8_t> uDate, int32_t iLen);
    /// Returns -1 if the array is shorter than `len`.
    int32_t ReadWithLen(std::span<uint8_t> uDate, int32_t len);
    void Write(std::span<const uint8_t> uDate);
    void WriteWithLen(std::span<const uint8_t> uDate, int32_t len);
    static void CustomByteReverse(std::span<uint8_t> arr);

    // Single values.
    uint8_t ReadOneByte() { return Get<uint8_t>(0); }
    bool ReadBool() { return Get<uint8_t>(0) != 0; }
    int16_t ReadShort() { return Get<int16_t>(-1); }
    uint16_t ReadUShort() { return Get<uint16_t>(0); }
    int32_t ReadInt() { return Get<int32_t>(-1); }
    uint32_t ReadUInt() { return Get<uint32_t>(0); }
    float ReadFloat() { return Get<float>(-1); }
    double ReadDouble() { return Get<double>(-1); }
    uint32_t ReadColor() { return ReadUInt(); }
    RuvoLong ReadRuvoLong();

    void WriteOneByte(uint8_t value) { Put(value); }
    void WriteOneByteByInt(int32_t value) { Put(static_cast<uint8_t>(value)); }
    void WriteOneByteByUInt(uint32_t value) { Put(static_cast<uint8_t>(value)); }
    void WriteBool(bool value) { Put(static_cast<uint8_t>(value)); }
    void WriteShort(int16_t value) { Put(value); }
    void WriteShortByInt(int32_t value) { Put(static_cast<int16_t>(value)); }
    void WriteUShort(uint16_t value) { Put(value); }
    void WriteInt(int32_t value) { Put(value); }
    void WriteUInt(uint32_t value) { Put(value); }
    void WriteFloat(float value) { Put(value); }
    void WriteDouble(double value) { Put(value); }
    void WriteColor(uint32_t value) { Put(value); }
    void WriteRuvoLong(const RuvoLong& value);

    // Strings. Reading throws OutOfRanceError if the stored length exceeds the remaining bytes.
    /// Writes at most 32767 bytes of UTF-8; a longer string throws OutOfRanceError.
    void WriteString(std::string_view data);
    std::string ReadString();
    void WriteBigString(std::string_view strOut);
    std::string ReadBigString();
    void WriteASCIIString(std::string_view data);
    std::string ReadASCIIString();
    std::string ReadNumASCIIString(uint32_t iLen);
    /// Writes no length prefix, so the reader must know the byte count.
    void WriteMultiBytes(std::string_view data);
    std::string ReadMultiBytes(uint32_t len) { return ReadNumString(len); }
    std::string ReadNumString(uint32_t iLen);
    /// Writes the string with a trailing line feed, which `ReadLine` removes.
    void WriteLine(std::string_view strData);
    std::optional<std::string> ReadLine();
    /// Returns the number of bytes that `WriteString` stores, or 0 for an absent string.
    static uint32_t StringInFileSize(std::optional<std::string_view> str);
    /// The UTF-8 decoder for all but the ASCII strings. It accepts any bytes: each sequence gives one UTF-16 code unit,
    /// and larger code points are truncated to their low 16 bits.
    static std::string TestGetString(std::span<const uint8_t> bytes);

    // Groups of floats, in the order of their members.
    runtime::Vec2 ReadPoint() { return ReadVector2(); }
    runtime::Vec2 ReadVector2() { return {ReadFloat(), ReadFloat()}; }
    runtime::Vec3 ReadVector3() { return {ReadFloat(), ReadFloat(), ReadFloat()}; }
    runtime::Vec4 ReadVector4() { return {ReadFloat(), ReadFloat(), ReadFloat(), ReadFloat()}; }
    void ReadRefVector2(runtime::Vec2& value) { value = ReadVector2(); }
    void ReadRefVector3(runtime::Vec3& value) { value = ReadVector3(); }
    void ReadRefVector4(runtime::Vec4& value) { value = ReadVector4(); }
    runtime::Quat ReadQuaternion() { return {ReadFloat(), ReadFloat(), ReadFloat(), ReadFloat()}; }
    runtime::Rect ReadRect() { return {ReadFloat(), ReadFloat(), ReadFloat(), ReadFloat()}; }
    runtime::Color ReadNativeColor() { return {ReadFloat(), ReadFloat(), ReadFloat(), ReadFloat()}; }
    void WritePoint(runtime::Vec2 value) { WriteVector2(value); }
    void WriteVector2(runtime::Vec2 value);
    void WriteVector3(runtime::Vec3 value);
    void WriteVector4(runtime::Vec4 value);
    void WriteQuaternion(runtime::Quat value);
    void WriteRect(runtime::Rect value);
    void WriteNativeColor(runtime::Color value);

    // Lists: a short count, then the elements. A count below zero is an empty list.
    std::vector<std::string> ReadVectorString();
    std::vector<float> ReadVectorfloat();
    std::vector<runtime::Vec3> ReadVectorVec3();
    std::vector<uint32_t> ReadVectorUint();
    std::vector<int32_t> ReadVectorInt();
    void WriteVectorString(std::span<const std::string> list);
    void WriteVectorFloat(std::span<const float> list);
    void WriteVectorVec3(std::span<const runtime::Vec3> list);
    void WriteVectorUint(std::span<const uint32_t> list);
    void WriteVectorInt(std::span<const int32_t> list);

    // Arrays use the same encoding as lists, but a negative count throws, and a stream without a buffer returns a null
    // array.
    Array<int32_t> ReadArrayInt();
    Array<float> ReadArrayFloat();
    Array<runtime::Vec2> ReadArrayVec2();
    void WriteArrayInt(const Array<int32_t>& array);
    void WriteArrayFloat(const Array<float>& array);
    void WriteArrayVec2(const Array<runtime::Vec2>& array);

    // Nested streams, stored as an int length followed by the bytes. Reading returns an independent little-endian
    // reader.
    /// Throws OutOfRanceError if the length exceeds the remaining bytes.
    RuvoStream ReadStream();
    /// Returns a stream of the stored length, in which missing bytes read as zeros. The result is invalid if this
    /// stream has no buffer.
    RuvoStream ReadBytes();
    /// Leaves `stream` at its end.
    void WriteStream(RuvoStream& stream);
    void WriteBytes(RuvoStream& other);
    /// Appends the bytes of `other` to this stream, without a length.
    void CopyTo(RuvoStream& other);
    runtime::Value ReadObject();

    // Files. Both write the whole buffer, regardless of the position.
    /// On failure, logs an error, leaves the file unchanged and returns false. Does nothing for asset bundles.
    bool SaveTo(std::string_view strFile, bool bAssetsBundle = false);
    /// Compresses the contents in place, then writes them. The folder must exist. Throws IoError on failure.
    void SaveToCompressed(std::string_view strToPath);

    // Compression of the whole contents, in place. An empty name or "zlib" means zlib, any other raw deflate.
    void CompressToZip();
    void CompressFromFunctionNameNew(std::string_view strFunc);
    // Data that is not in the given format throws ZlibError and is left unchanged.
    void UncompressFromZip();
    void UncompressFromFunctionNameNew(std::string_view strFunc, std::size_t maxSize = MemoryBuffer::kMaxSize);
    /// Whether the compressed data ended early, so that the stream holds only the beginning.
    bool IsTruncated() const { return m_isTruncated; }

private:
    static_assert(std::endian::native == std::endian::little, "Values are copied as they stand in the buffer");

    template <class T>
    T Get(T none) {
        T value;
        if (m_byte.TryReadFast(value)) [[likely]] {
            return value;
        }
        return GetSlow(none);
    }
    /// Kept out of line, so that the fast path need not spill `none` to memory.
    template <class T>
    [[gnu::noinline, gnu::cold]] T GetSlow(T none) {
        GetSlow(reinterpret_cast<uint8_t*>(&none), sizeof(T));
        return none;
    }
    /// Handles the wrong direction, a missing buffer, big-endian data and the end of the data. Without a buffer,
    /// `value` is left unchanged.
    void GetSlow(uint8_t* value, uint32_t size);
    template <class T>
    void Put(T value) {
        PutBytes(reinterpret_cast<uint8_t*>(&value), sizeof(T));
    }
    void PutBytes(uint8_t* value, uint32_t size);

    void CheckRead() const;
    void CheckWrite() const;
    void SetBuffer(MemoryBuffer buffer);
    MemoryBuffer& NeedBuffer();
    int32_t ReadBlock(std::span<uint8_t> to, int32_t size);
    std::span<const uint8_t> Next(uint32_t size);
    void PutText(std::string_view text);
    void PutCount(std::size_t count);
    template <class T>
    void ReadElements(std::span<T> elements, T (RuvoStream::*read)());
    template <class T>
    std::vector<T> ReadList(T (RuvoStream::*read)());
    template <class T>
    Array<T> ReadArray(T (RuvoStream::*read)());
    template <class T, class V>
    void WriteList(std::span<const T> list, void (RuvoStream::*write)(V));
    template <class T, class V>
    void WriteArray(const Array<T>& array, void (RuvoStream::*write)(V));

    MemoryBuffer m_byte;
    bool m_bCanRead;
    bool m_bIsUseBigCode;
    bool hasBuffer_ = true;
    bool m_isTruncated = false;
    uint32_t shortReads_ = 0;
};

}  // namespace LightQz
