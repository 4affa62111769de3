#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "data/stream/RuvoStream.h"

namespace runtime {
class RandomAccessFile;
}

namespace LightQz {

/// The encodings of `RuvoStream` directly on an open file, with which the update channels read large packets piece by
/// piece. Reads and writes may be mixed. Reading past the end, or a negative stored length, throws OutOfRanceError.
/// Without a file, reads return default values and writes are ignored. One thread at a time.
class FileStreamProxy {
public:
    /// The caller keeps ownership of the file, which may be null.
    FileStreamProxy(runtime::RandomAccessFile* by, bool bIsUseBigCode) : m_byte(by), m_bIsUseBigCode(bIsUseBigCode) {}

    bool IsInvalild() const { return m_byte == nullptr; }
    /// Closes the file and forgets it.
    void Close();
    /// An offset outside the file is ignored.
    void Seek(int64_t iOff);
    int64_t Length() const;
    int64_t GetOffset() const;
    int64_t GetRest() const { return Length() - GetOffset(); }
    int64_t BytesAvailable() const { return GetRest(); }
    /// Throws OutOfRanceError if `size` is negative or fewer bytes are left.
    void CheckRest(int64_t size) const;
    /// Cuts the file to length 0.
    void Reset();

    // Blocks of bytes. The readers return the number of bytes read, or -1 if the array is too short.
    /// An `iLen` of -2 fills the whole array, and 0 returns -1.
    int32_t Read(std::span<uint8_t> uDate, int32_t iLen);
    int32_t ReadWithLen(std::span<uint8_t> uDate, int32_t len);
    void Write(std::span<const uint8_t> uDate);
    void WriteWithLen(std::span<const uint8_t> uDate, int32_t len) { Encode(&RuvoStream::WriteWithLen, uDate, len); }
    static void CustomByteReverse(std::span<uint8_t> arr) { RuvoStream::CustomByteReverse(arr); }

    // Single values.
    uint8_t ReadOneByte() { return Get<uint8_t>(0); }
    bool ReadBool() { return ReadOneByte() != 0; }
    int16_t ReadShort() { return Get<int16_t>(-1); }
    uint16_t ReadUShort() { return Get<uint16_t>(0); }
    int32_t ReadInt() { return Get<int32_t>(-1); }
    uint32_t ReadUInt() { return Get<uint32_t>(0); }
    uint32_t ReadColor() { return ReadUInt(); }
    float ReadFloat() { return Get<float>(-1); }
    double ReadDouble() { return Get<double>(-1); }
    void WriteOneByte(uint8_t value) { Encode(&RuvoStream::WriteOneByte, value); }
    void WriteOneByteByInt(int32_t value) { Encode(&RuvoStream::WriteOneByteByInt, value); }
    void WriteOneByteByUInt(uint32_t value) { Encode(&RuvoStream::WriteOneByteByUInt, value); }
    void WriteBool(bool value) { Encode(&RuvoStream::WriteBool, value); }
    void WriteShort(int16_t value) { Encode(&RuvoStream::WriteShort, value); }
    void WriteShortByInt(int32_t value) { Encode(&RuvoStream::WriteShortByInt, value); }
    void WriteUShort(uint16_t value) { Encode(&RuvoStream::WriteUShort, value); }
    void WriteInt(int32_t value) { Encode(&RuvoStream::WriteInt, value); }
    void WriteUInt(uint32_t value) { Encode(&RuvoStream::WriteUInt, value); }
    void WriteColor(uint32_t value) { WriteUInt(value); }
    void WriteFloat(float value) { Encode(&RuvoStream::WriteFloat, value); }
    void WriteDouble(double value) { Encode(&RuvoStream::WriteDouble, value); }

    // Strings. One that is too long for its count throws OutOfRanceError before anything is written.
    std::string ReadString() { return ReadNumString(ReadShort()); }
    std::string ReadBigString() { return ReadNumString(ReadUInt()); }
    std::string ReadASCIIString() { return ReadNumASCIIString(ReadShort()); }
    std::string ReadNumString(int64_t iLen) { return RuvoStream::TestGetString(ReadBlock(iLen)); }
    std::string ReadNumASCIIString(int64_t iLen);
    std::string ReadMultiBytes(int32_t len) { return ReadNumString(len); }
    void WriteString(std::string_view text) { Encode(&RuvoStream::WriteString, text); }
    void WriteBigString(std::string_view text) { Encode(&RuvoStream::WriteBigString, text); }
    void WriteASCIIString(std::string_view text) { Encode(&RuvoStream::WriteASCIIString, text); }
    void WriteMultiBytes(std::string_view text) { Encode(&RuvoStream::WriteMultiBytes, text); }

    // Groups of floats, in the order of their members.
    runtime::Vec2 ReadPoint() { return ReadVector2(); }
    runtime::Vec2 ReadVector2() { return {ReadFloat(), ReadFloat()}; }
    runtime::Vec3 ReadVector3() { return {ReadFloat(), ReadFloat(), ReadFloat()}; }
    runtime::Vec4 ReadVector4() { return {ReadFloat(), ReadFloat(), ReadFloat(), ReadFloat()}; }
    runtime::Quat ReadQuaternion() { return ReadFourFloats<runtime::Quat>(); }
    runtime::Rect ReadRect() { return ReadFourFloats<runtime::Rect>(); }
    runtime::Color ReadNativeColor() { return ReadFourFloats<runtime::Color>(); }
    void ReadRefVector2(runtime::Vec2& value) { value = ReadVector2(); }
    void ReadRefVector3(runtime::Vec3& value) { value = ReadVector3(); }
    void ReadRefVector4(runtime::Vec4& value) { value = ReadVector4(); }
    void WritePoint(runtime::Vec2 value) { WriteVector2(value); }
    void WriteVector2(runtime::Vec2 value) { Encode(&RuvoStream::WriteVector2, value); }
    void WriteVector3(runtime::Vec3 value) { Encode(&RuvoStream::WriteVector3, value); }
    void WriteVector4(runtime::Vec4 value) { Encode(&RuvoStream::WriteVector4, value); }
    void WriteQuaternion(runtime::Quat value) { Encode(&RuvoStream::WriteQuaternion, value); }
    void WriteRect(runtime::Rect value) { Encode(&RuvoStream::WriteRect, value); }
    void WriteNativeColor(runtime::Color value) { Encode(&RuvoStream::WriteNativeColor, value); }

    // Lists: a short count, then the elements. A count below zero is an empty list.
    std::vector<std::string> ReadVectorString() { return ReadList(&FileStreamProxy::ReadString); }
    std::vector<float> ReadVectorfloat() { return ReadList(&FileStreamProxy::ReadFloat); }
    std::vector<runtime::Vec3> ReadVectorVec3() { return ReadList(&FileStreamProxy::ReadVector3); }
    std::vector<uint32_t> ReadVectorUint() { return ReadList(&FileStreamProxy::ReadUInt); }
    std::vector<int32_t> ReadVectorInt() { return ReadList(&FileStreamProxy::ReadInt); }
    void WriteVectorString(std::span<const std::string> list) { Encode(&RuvoStream::WriteVectorString, list); }
    void WriteVectorFloat(std::span<const float> list) { Encode(&RuvoStream::WriteVectorFloat, list); }
    void WriteVectorVec3(std::span<const runtime::Vec3> list) { Encode(&RuvoStream::WriteVectorVec3, list); }
    void WriteVectorUint(std::span<const uint32_t> list) { Encode(&RuvoStream::WriteVectorUint, list); }
    void WriteVectorInt(std::span<const int32_t> list) { Encode(&RuvoStream::WriteVectorInt, list); }

    // Arrays are stored like lists, but a negative count throws. Without a file the result is a null array.
    Array<int32_t> ReadArrayInt() { return ReadArray(&FileStreamProxy::ReadInt); }
    Array<float> ReadArrayFloat() { return ReadArray(&FileStreamProxy::ReadFloat); }
    Array<runtime::Vec2> ReadArrayVec2() { return ReadArray(&FileStreamProxy::ReadVector2); }
    void WriteArrayInt(const Array<int32_t>& array) { Encode(&RuvoStream::WriteArrayInt, array); }
    void WriteArrayFloat(const Array<float>& array) { Encode(&RuvoStream::WriteArrayFloat, array); }
    void WriteArrayVec2(const Array<runtime::Vec2>& array) { Encode(&RuvoStream::WriteArrayVec2, array); }

private:
    /// Without a file, the value is left unchanged.
    void ReadNumber(std::span<uint8_t> value);
    std::vector<uint8_t> ReadBlock(int64_t size);

    template <class T>
    T Get(T none) {
        ReadNumber({reinterpret_cast<uint8_t*>(&none), sizeof(T)});
        return none;
    }
    template <class T>
    T ReadFourFloats() {
        const runtime::Vec4 floats = ReadVector4();
        return {floats.x, floats.y, floats.z, floats.w};
    }
    template <class T>
    std::vector<T> ReadList(T (FileStreamProxy::*read)()) {
        std::vector<T> list;
        for (int32_t left = ReadShort(); left > 0; --left) {
            list.push_back((this->*read)());
        }
        return list;
    }
    template <class T>
    Array<T> ReadArray(T (FileStreamProxy::*read)()) {
        if (IsInvalild()) {
            return {};
        }
        const int32_t count = ReadShort();
        CheckRest(count * static_cast<int64_t>(sizeof(T)));
        Array<T> array(count);
        for (int32_t i = 0; i < count; ++i) {
            array[i] = (this->*read)();
        }
        return array;
    }
    /// Lets `RuvoStream` encode the value, so that both streams store the same bytes.
    template <class Writer, class... Values>
    void Encode(Writer write, const Values&... values) {
        if (!IsInvalild()) {
            RuvoStream encoded({}, false, m_bIsUseBigCode ? RuvoStream::s_bigEndian : RuvoStream::s_littleEndian);
            (encoded.*write)(values...);
            Write(encoded.GetByteBuffer());
        }
    }

    runtime::RandomAccessFile* m_byte;
    bool m_bIsUseBigCode;
};

}  // namespace LightQz
