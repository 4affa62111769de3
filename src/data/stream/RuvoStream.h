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

/// The engine's binary encoding: reads or writes values over a memory buffer, which every data file and every resource
/// that the engine parses itself goes through. Whether it reads or writes is fixed at its construction; the wrong
/// direction throws IOErrorUnAllowRead or IOErrorUnAllowWrite. Without a buffer (after `Close` or `PopBuffer`) it reads
/// neutral values and ignores writes. One thread at a time.
///
/// Numbers read past the end are no error, so whoever reads a count from a file compares it with `GetRest` before
/// making room for it. And C++ gives the reads in one argument list no order: use braces or named locals.
class RuvoStream {
public:
    static constexpr int32_t s_IntSize = 4, s_UIntSize = 4, s_FloatSize = 4, s_LongSize = 8, s_DoubleSize = 8;
    static constexpr int32_t s_Float2Size = 8, s_Float3Size = 12, s_Float4Size = 16;
    static constexpr int32_t s_ShortSize = 2, s_CharSize = 1, s_ByteSize = 1, s_BoolSize = 1;
    static constexpr std::string_view s_littleEndian = "littleEndian", s_bigEndian = "bigEndian",
                                      s_ZipCompress = "zlib";

    /// Starts where the buffer stands. Any order but "bigEndian" is little-endian.
    RuvoStream(MemoryBuffer buffer, bool bRead, std::string_view strEndian = s_littleEndian);
    RuvoStream(RuvoStream&&) noexcept = default;
    RuvoStream& operator=(RuvoStream&&) noexcept = default;

    bool IsInvalild() const { return !hasBuffer_; }
    uint32_t Length() const { return m_byte.Length(); }
    int32_t GetOffset() const { return static_cast<int32_t>(m_byte.Position()); }
    uint32_t GetRest() const { return m_byte.Rest(); }
    uint32_t BytesAvailable() const { return GetRest(); }
    /// An offset past the end is ignored; a negative one throws ArgumentError.
    void Seek(int64_t iOff);
    /// Passes over the next bytes. Throws as `CheckRest`.
    void Skip(int64_t size);
    /// Throws OutOfRanceError unless so many bytes are left; a size below zero throws, too.
    void CheckRest(int64_t size) const;
    void Reset();
    /// The buffer, or null without one.
    MemoryBuffer* GetBuffer() { return hasBuffer_ ? &m_byte : nullptr; }
    /// All bytes, whatever the position.
    std::span<uint8_t> GetByteBuffer() { return m_byte.Bytes(); }
    /// Hands the buffer over; the stream has none afterwards.
    MemoryBuffer PopBuffer();
    void Close();
    /// For the log.
    std::string ToFormatString() const;

    // Blocks of bytes. `Read` and `ReadWithLen` throw OutOfRanceError where fewer bytes are left than asked for.
    /// `iLen` -2 reads as much as there is, up to the array's length. Answers the number read, -1 for none.
    int32_t Read(std::span<uint8_t> uDate, int32_t iLen);
    /// -1 for an array shorter than `len`.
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

    // Texts. Reading throws OutOfRanceError where the stored count passes the end.
    /// At most 32767 bytes of UTF-8; more throw OutOfRanceError, as lists of more elements do.
    void WriteString(std::string_view data);
    std::string ReadString();
    void WriteBigString(std::string_view strOut);
    std::string ReadBigString();
    void WriteASCIIString(std::string_view data);
    std::string ReadASCIIString();
    std::string ReadNumASCIIString(uint32_t iLen);
    /// Without a count: the reader knows how many bytes there are.
    void WriteMultiBytes(std::string_view data);
    std::string ReadMultiBytes(uint32_t len) { return ReadNumString(len); }
    std::string ReadNumString(uint32_t iLen);
    /// A string that ends with a line feed, which reading takes off again.
    void WriteLine(std::string_view strData);
    std::optional<std::string> ReadLine();
    /// The bytes that `WriteString` stores; 0 for an absent text.
    static uint32_t StringInFileSize(std::optional<std::string_view> str);
    /// The decoder of all texts but the ASCII ones. It takes any bytes: each sequence gives one 16-bit character, the
    /// low bits of a longer one.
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

    // Arrays: the same bytes, but a count below zero throws, and without a buffer there is no array.
    Array<int32_t> ReadArrayInt();
    Array<float> ReadArrayFloat();
    Array<runtime::Vec2> ReadArrayVec2();
    void WriteArrayInt(const Array<int32_t>& array);
    void WriteArrayFloat(const Array<float>& array);
    void WriteArrayVec2(const Array<runtime::Vec2>& array);

    // Streams within the stream: an int length and the bytes. What is read is a little-endian reader of its own.
    /// Throws OutOfRanceError where the length passes the end.
    RuvoStream ReadStream();
    /// Has the stored length whatever is left; what is missing reads as zeros. Invalid if this stream has no buffer.
    RuvoStream ReadBytes();
    /// Leaves `stream` at its end.
    void WriteStream(RuvoStream& stream);
    void WriteBytes(RuvoStream& other);
    /// Appends the bytes of `other` to this stream, without a length.
    void CopyTo(RuvoStream& other);
    runtime::Value ReadObject();

    // Files. Both write the whole buffer, whatever the position.
    /// False after a failure, which is logged; the file is then as it was. Does nothing for asset bundles.
    bool SaveTo(std::string_view strFile, bool bAssetsBundle = false);
    /// Compresses the contents first, and leaves them so. Throws IoError; the folder must exist.
    void SaveToCompressed(std::string_view strToPath);

    // Compression of the whole contents, in place. An empty name or "zlib" means zlib, any other raw deflate.
    void CompressToZip();
    void CompressFromFunctionNameNew(std::string_view strFunc);
    // Bytes that are not compressed so throw ZlibError and stay as they are.
    void UncompressFromZip();
    void UncompressFromFunctionNameNew(std::string_view strFunc);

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
    /// Apart, so that quick reads need not put `none` into memory.
    template <class T>
    [[gnu::noinline, gnu::cold]] T GetSlow(T none) {
        GetSlow(reinterpret_cast<uint8_t*>(&none), sizeof(T));
        return none;
    }
    /// Wrong direction, no buffer, big-endian, at the end. Leaves `value` as it is without a buffer.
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
};

}  // namespace LightQz
