/*
 * Builds compound encodings out of the single-value calls, which supply the direction check and
 * the byte order. Lists and arrays share one layout and hand a pointer to the element's read or
 * write method to common templates. Nested streams are a length plus bytes taken with `Next`.
 * Compression works on the whole contents and swaps in the result through `SetBuffer`, so data
 * must be complete before it is compressed and inflated before it is parsed.
 */
#include <algorithm>
#include <string>
#include <utility>

#include "data/stream/RuvoStream.h"
#include "data/stream/UtilCompress.h"
#include "kernel/core/EngineErrors.h"
#include "runtime/core/Log.h"
#include "runtime/platform/Files.h"

// The compound operations of RuvoStream: float groups, lists, nested streams, files and compression.

namespace LightQz {

// The stored groups carry no tag or count, so each of these writers must keep to the member order
// of its reader in the header.
void RuvoStream::WriteVector2(runtime::Vec2 value) {
    WriteFloat(value.x);
    WriteFloat(value.y);
}

void RuvoStream::WriteVector3(runtime::Vec3 value) {
    WriteFloat(value.x);
    WriteFloat(value.y);
    WriteFloat(value.z);
}

void RuvoStream::WriteVector4(runtime::Vec4 value) {
    WriteFloat(value.x);
    WriteFloat(value.y);
    WriteFloat(value.z);
    WriteFloat(value.w);
}

void RuvoStream::WriteQuaternion(runtime::Quat value) {
    WriteVector4({value.x, value.y, value.z, value.w});
}

void RuvoStream::WriteRect(runtime::Rect value) {
    WriteVector4({value.x, value.y, value.width, value.height});
}

void RuvoStream::WriteNativeColor(runtime::Color value) {
    WriteVector4(value);
}

/// Elements beyond the end of the stream remain zero or empty.
template <class T>
void RuvoStream::ReadElements(std::span<T> elements, T (RuvoStream::*read)()) {
    // With a count of 5 and 8 bytes left, a list of ints gets two values and three zeros. Elements
    // skipped this way do not raise `ShortReads`; only an element that is cut in the middle does.
    for (T& element : elements) {
        if (GetRest() == 0) {
            return;
        }
        element = (this->*read)();
    }
}

template <class T>
std::vector<T> RuvoStream::ReadList(T (RuvoStream::*read)()) {
    // Without a buffer `ReadShort` gives -1, which the clamp turns into an empty list. As the
    // count is a short, a damaged one can ask for at most 32767 elements.
    std::vector<T> list(static_cast<std::size_t>(std::max<int16_t>(ReadShort(), 0)));
    ReadElements(std::span(list), read);
    return list;
}

std::vector<std::string> RuvoStream::ReadVectorString() {
    return ReadList(&RuvoStream::ReadString);
}
std::vector<float> RuvoStream::ReadVectorfloat() {
    return ReadList(&RuvoStream::ReadFloat);
}
std::vector<runtime::Vec3> RuvoStream::ReadVectorVec3() {
    return ReadList(&RuvoStream::ReadVector3);
}
std::vector<uint32_t> RuvoStream::ReadVectorUint() {
    return ReadList(&RuvoStream::ReadUInt);
}
std::vector<int32_t> RuvoStream::ReadVectorInt() {
    return ReadList(&RuvoStream::ReadInt);
}

template <class T>
Array<T> RuvoStream::ReadArray(T (RuvoStream::*read)()) {
    CheckRead();
    // Must come before the count is read, as the default of -1 from `ReadShort` would be taken for
    // a negative count.
    if (!hasBuffer_) {
        return {};
    }
    Array<T> array(ReadShort());
    ReadElements(std::span<T>(array), read);
    return array;
}

Array<int32_t> RuvoStream::ReadArrayInt() {
    return ReadArray(&RuvoStream::ReadInt);
}
Array<float> RuvoStream::ReadArrayFloat() {
    return ReadArray(&RuvoStream::ReadFloat);
}
Array<runtime::Vec2> RuvoStream::ReadArrayVec2() {
    return ReadArray(&RuvoStream::ReadVector2);
}

// `V` is separate from `T` because a write method may take another type than the element: strings
// are written through a `std::string_view` parameter. A list that is too long throws in
// `PutCount`, before any of it is written.
template <class T, class V>
void RuvoStream::WriteList(std::span<const T> list, void (RuvoStream::*write)(V)) {
    PutCount(list.size());
    for (const T& element : list) {
        (this->*write)(element);
    }
}

void RuvoStream::WriteVectorString(std::span<const std::string> list) {
    WriteList(list, &RuvoStream::WriteString);
}
void RuvoStream::WriteVectorFloat(std::span<const float> list) {
    WriteList(list, &RuvoStream::WriteFloat);
}
void RuvoStream::WriteVectorVec3(std::span<const runtime::Vec3> list) {
    WriteList(list, &RuvoStream::WriteVector3);
}
void RuvoStream::WriteVectorUint(std::span<const uint32_t> list) {
    WriteList(list, &RuvoStream::WriteUInt);
}
void RuvoStream::WriteVectorInt(std::span<const int32_t> list) {
    WriteList(list, &RuvoStream::WriteInt);
}

template <class T, class V>
void RuvoStream::WriteArray(const Array<T>& array, void (RuvoStream::*write)(V)) {
    CheckWrite();
    // The layout has no mark for null, and a count of 0 already means an empty array. The
    // direction is checked first, so a reader throws IOErrorUnAllowWrite even for a null array.
    if (hasBuffer_ && !array) {
        throw runtime::NullReferenceError();
    }
    WriteList(std::span<const T>(array), write);
}

void RuvoStream::WriteArrayInt(const Array<int32_t>& array) {
    WriteArray(array, &RuvoStream::WriteInt);
}
void RuvoStream::WriteArrayFloat(const Array<float>& array) {
    WriteArray(array, &RuvoStream::WriteFloat);
}
void RuvoStream::WriteArrayVec2(const Array<runtime::Vec2>& array) {
    WriteArray(array, &RuvoStream::WriteVector2);
}

RuvoStream RuvoStream::ReadStream() {
    CheckRead();
    if (!hasBuffer_) {
        // This result is empty but does have a buffer, unlike the one that `ReadBytes` returns in
        // the same case.
        return {{}, true};
    }
    const int32_t length = ReadInt();
    if (length < 0) {
        throw runtime::ArgumentError("A stream cannot have a length of " + std::to_string(length));
    }
    // `Next` checks the length against the remaining bytes, so the copy below is never larger than
    // the data at hand.
    const std::span<const uint8_t> bytes = Next(static_cast<uint32_t>(length));
    return {std::vector<uint8_t>(bytes.begin(), bytes.end()), true};
}

RuvoStream RuvoStream::ReadBytes() {
    CheckRead();
    if (!hasBuffer_) {
        RuvoStream none({}, true);
        // Drops the empty buffer, so that `IsInvalild` returns true for the result.
        none.Close();
        return none;
    }
    const int32_t length = ReadInt();
    if (length < 0) {
        throw runtime::ArgumentError("A stream cannot have a length of " + std::to_string(length));
    }
    // Taking the smaller size keeps `Next` from throwing. With a stored length of 10 and 4 bytes
    // left, 4 are taken and the result is padded to 10.
    const std::span<const uint8_t> bytes = Next(std::min(static_cast<uint32_t>(length), GetRest()));
    return {MemoryBuffer::Padded({bytes.begin(), bytes.end()}, static_cast<uint32_t>(length)), true};
}

void RuvoStream::WriteStream(RuvoStream& stream) {
    CheckWrite();
    // If either stream has no buffer, nothing is written, not even a length.
    if (hasBuffer_ && stream.hasBuffer_) {
        WriteBytes(stream);
        stream.Seek(stream.Length());
    }
}

void RuvoStream::WriteBytes(RuvoStream& other) {
    WriteInt(static_cast<int32_t>(other.Length()));
    CopyTo(other);
}

void RuvoStream::CopyTo(RuvoStream& other) {
    const std::span<const uint8_t> bytes = other.GetByteBuffer();
    if (&other == this) {  // the buffer may be reallocated while it grows
        Write(std::vector<uint8_t>(bytes.begin(), bytes.end()));
    } else {
        Write(bytes);
    }
}

runtime::Value RuvoStream::ReadObject() {
    CheckRead();
    return {};
}

bool RuvoStream::SaveTo(std::string_view strFile, bool bAssetsBundle) {
    // Reports success although no file is written.
    if (bAssetsBundle) {
        return true;
    }
    try {
        runtime::Files::Write(strFile, NeedBuffer().Bytes());
        return true;
    } catch (const std::exception& error) {
        runtime::Log::Error("RuvoStream write file error @ SaveTo()");
        runtime::Log::Error(error.what());
        return false;
    }
}

void RuvoStream::SaveToCompressed(std::string_view strToPath) {
    // The folder is checked before compressing, so a missing one leaves the contents as they were.
    // A bare file name has no folder part and skips the check. After a successful call the stream
    // holds the compressed bytes, and another call would compress those again.
    const std::string folder = runtime::Files::Path(strToPath).parent_path().string();
    if (!folder.empty() && !runtime::Files::FolderExists(folder)) {
        throw runtime::IoError("There is no folder " + folder);
    }
    CompressToZip();
    runtime::Files::Write(strToPath, m_byte.Bytes());
}

static bool IsZlib(std::string_view strFunc) {
    return strFunc.empty() || strFunc == RuvoStream::s_ZipCompress;
}

void RuvoStream::CompressToZip() {
    // The compressed bytes are complete before the old buffer is replaced, so an exception here
    // leaves the contents as they were. Unlike raw deflate below, this also works on a reading
    // stream.
    MemoryBuffer compressed(UtilCompress::CompressInZlib(NeedBuffer().Bytes()));
    compressed.FixCapacity();
    SetBuffer(std::move(compressed));
}

void RuvoStream::CompressFromFunctionNameNew(std::string_view strFunc) {
    if (IsZlib(strFunc)) {
        CompressToZip();
        return;
    }
    CheckWrite();
    SetBuffer(UtilCompress::Compress(NeedBuffer().Bytes(), ZlibStreamFlavor::DEFLATE, Z_DEFAULT_COMPRESSION));
    // Moves to the end, so that later writes follow the compressed data instead of overwriting it.
    Seek(Length());
}

void RuvoStream::UncompressFromZip() {
    UncompressFromFunctionNameNew(s_ZipCompress);
}

void RuvoStream::UncompressFromFunctionNameNew(std::string_view strFunc, std::size_t maxSize) {
    if (hasBuffer_) {
        const auto flavor = IsZlib(strFunc) ? ZlibStreamFlavor::ZLIB : ZlibStreamFlavor::DEFLATE;
        // `SetBuffer` runs only once inflating has succeeded. If it throws, the old bytes and the
        // old `m_isTruncated` stay, but the position may have moved.
        SetBuffer(UtilCompress::GetUncomprocessStreamFromZlib(m_byte, flavor, maxSize, &m_isTruncated));
    }
}

}  // namespace LightQz
