/*
 * Checks every block and slow-path value against the stream's direction, then passes it to the
 * memory buffer. The inline readers in the header try the buffer's fast path first and end up in
 * `GetSlow` when that declines, while single-value writes go through `PutBytes`. `SetBuffer`
 * decides whether the fast path is open, so a new buffer must be installed through it.
 */
#include "data/stream/RuvoStream.h"

#include <algorithm>
#include <string>
#include <utility>

#include "kernel/core/EngineErrors.h"
#include "kernel/data/RuvoLong.h"
#include "runtime/core/Text.h"

namespace LightQz {

RuvoStream::RuvoStream(MemoryBuffer buffer, bool bRead, std::string_view strEndian)
    : m_bCanRead(bRead), m_bIsUseBigCode(strEndian == s_bigEndian) {
    // Runs after the direction and byte order are set, because `SetBuffer` reads both.
    SetBuffer(std::move(buffer));
}

void RuvoStream::SetBuffer(MemoryBuffer buffer) {
    m_byte = std::move(buffer);
    hasBuffer_ = true;
    // A fast read neither checks the direction nor swaps bytes, so it is open only to
    // little-endian readers.
    m_byte.EnableFastReads(m_bCanRead && !m_bIsUseBigCode);
}

MemoryBuffer RuvoStream::PopBuffer() {
    hasBuffer_ = false;
    // The restriction belongs to this stream, so it is lifted before the buffer leaves.
    m_byte.EnableFastReads(true);
    return std::move(m_byte);
}

void RuvoStream::Close() {
    PopBuffer();
}

MemoryBuffer& RuvoStream::NeedBuffer() {
    if (!hasBuffer_) {
        throw runtime::NullReferenceError("The stream has no buffer");
    }
    return m_byte;
}

void RuvoStream::Seek(int64_t iOff) {
    if (hasBuffer_ && iOff <= m_byte.Length()) {
        m_byte.SetPosition(iOff);
    }
}

void RuvoStream::Skip(int64_t size) {
    CheckRest(size);
    m_byte.SetPosition(GetOffset() + size);
}

void RuvoStream::CheckRest(int64_t size) const {
    if (size < 0 || size > GetRest()) {
        throw OutOfRanceError("读取字节超出流限制");
    }
}

// Empties the contents but keeps the direction, the byte order and the count of short reads.
void RuvoStream::Reset() {
    m_byte.SetLength(0);
}

std::string RuvoStream::ToFormatString() const {
    return hasBuffer_ ? "Buffer at " + std::to_string(GetOffset()) + " of " + std::to_string(Length()) : "";
}

void RuvoStream::CheckRead() const {
    if (!m_bCanRead) {
        throw IOErrorUnAllowRead();
    }
}

void RuvoStream::CheckWrite() const {
    if (m_bCanRead) {
        throw IOErrorUnAllowWrite();
    }
}

int32_t RuvoStream::Read(std::span<uint8_t> uDate, int32_t iLen) {
    if (uDate.data() == nullptr) {
        return -1;
    }
    CheckRead();
    if (iLen == 0) {
        return -1;
    }
    if (iLen == -2) {
        return hasBuffer_ ? static_cast<int32_t>(m_byte.Read(uDate.data(), uDate.size())) : -1;
    }
    return ReadBlock(uDate, iLen);
}

int32_t RuvoStream::ReadWithLen(std::span<uint8_t> uDate, int32_t len) {
    if (uDate.data() == nullptr) {
        return -1;
    }
    CheckRead();
    // The signed comparison lets a negative `len` through to `ReadBlock`, which throws
    // ArgumentError for it.
    if (static_cast<int64_t>(uDate.size()) < len) {
        return -1;
    }
    return ReadBlock(uDate, len);
}

int32_t RuvoStream::ReadBlock(std::span<uint8_t> to, int32_t size) {
    // Clamping to 0 gives a negative size the ArgumentError below instead of OutOfRanceError.
    CheckRest(std::max(size, 0));
    if (!hasBuffer_) {
        return -1;
    }
    if (size < 0 || static_cast<std::size_t>(size) > to.size()) {
        throw runtime::ArgumentError("Cannot read " + std::to_string(size) + " bytes into an array of " +
                                     std::to_string(to.size()));
    }
    return static_cast<int32_t>(m_byte.Read(to.data(), static_cast<std::size_t>(size)));
}

void RuvoStream::Write(std::span<const uint8_t> uDate) {
    CheckWrite();
    if (hasBuffer_) {
        m_byte.Write(uDate.data(), uDate.size());
    }
}

void RuvoStream::WriteWithLen(std::span<const uint8_t> uDate, int32_t len) {
    CheckWrite();
    if (uDate.data() == nullptr) {
        return;
    }
    if (len < 0 || static_cast<std::size_t>(len) > uDate.size()) {
        throw runtime::ArgumentError("Cannot write " + std::to_string(len) + " bytes of an array of " +
                                     std::to_string(uDate.size()));
    }
    Write(uDate.first(static_cast<std::size_t>(len)));
}

void RuvoStream::CustomByteReverse(std::span<uint8_t> arr) {
    std::reverse(arr.begin(), arr.end());
}

// The high word is stored first.
RuvoLong RuvoStream::ReadRuvoLong() {
    // Named locals fix the order of the two reads, since the result takes the low word first. The
    // value 1 is stored in little-endian as 00 00 00 00 01 00 00 00.
    const uint32_t high = ReadUInt();
    const uint32_t low = ReadUInt();
    return {low, high};
}

void RuvoStream::WriteRuvoLong(const RuvoLong& value) {
    WriteUInt(value.high());
    WriteUInt(value._low);
}

void RuvoStream::GetSlow(uint8_t* value, uint32_t size) {
    CheckRead();
    if (hasBuffer_) {
        // Zeroing first makes the missing bytes of a short read 0: if only 05 00 is left, a
        // little-endian int reads as 5.
        std::fill_n(value, size, uint8_t{0});
        if (m_byte.Read(value, size) < size) {
            ++shortReads_;
        }
        if (m_bIsUseBigCode) {
            CustomByteReverse({value, size});
        }
    }
}

void RuvoStream::PutBytes(uint8_t* value, uint32_t size) {
    CheckWrite();
    if (hasBuffer_) {
        if (m_bIsUseBigCode) {
            // Reverses in place, which is harmless to callers because `Put` passes the address of
            // its own copy.
            CustomByteReverse({value, size});
        }
        m_byte.Write(value, size);
    }
}

}  // namespace LightQz
