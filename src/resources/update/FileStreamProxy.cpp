/*
 * Reads and writes encoded values at the current position of an open file. Numbers pass through
 * ReadNumber and Read to ReadWithLen, strings through ReadBlock. Both paths compare the size with
 * the rest of the file first, so a short file throws before any byte is consumed.
 */
#include "resources/update/FileStreamProxy.h"

#include <utility>

#include "kernel/core/EngineErrors.h"
#include "runtime/platform/RandomAccessFile.h"

namespace LightQz {

void FileStreamProxy::Close() {
    if (!IsInvalild()) {
        std::exchange(m_byte, nullptr)->Close();
    }
}

void FileStreamProxy::Seek(int64_t iOff) {
    if (!IsInvalild() && iOff >= 0 && iOff <= Length()) {
        m_byte->Seek(iOff);
    }
}

int64_t FileStreamProxy::Length() const {
    return IsInvalild() ? 0 : m_byte->Length();
}

int64_t FileStreamProxy::GetOffset() const {
    return IsInvalild() ? 0 : m_byte->Position();
}

void FileStreamProxy::CheckRest(int64_t size) const {
    if (size < 0 || size > GetRest()) {
        throw OutOfRanceError("读取字节超出流限制");
    }
}

void FileStreamProxy::Reset() {
    if (!IsInvalild()) {
        m_byte->Truncate();
    }
}

int32_t FileStreamProxy::Read(std::span<uint8_t> uDate, int32_t iLen) {
    // The special lengths are resolved here, since ReadWithLen would take 0 as a valid size.
    return iLen == 0 ? -1 : ReadWithLen(uDate, iLen == -2 ? static_cast<int32_t>(uDate.size()) : iLen);
}

int32_t FileStreamProxy::ReadWithLen(std::span<uint8_t> uDate, int32_t len) {
    if (IsInvalild() || std::ssize(uDate) < len) {
        return -1;
    }
    CheckRest(len);
    m_byte->Read(uDate.first(static_cast<std::size_t>(len)));
    return len;
}

void FileStreamProxy::Write(std::span<const uint8_t> uDate) {
    if (!IsInvalild()) {
        m_byte->Write(uDate);
    }
}

std::string FileStreamProxy::ReadNumASCIIString(int64_t iLen) {
    // The block is decoded by a RuvoStream in memory, so the file position moves past the whole
    // text whatever it contains.
    RuvoStream text(ReadBlock(iLen), true);
    return text.ReadNumASCIIString(text.Length());
}

void FileStreamProxy::ReadNumber(std::span<uint8_t> value) {
    // Reverses only bytes that were really read. Otherwise the caller's default value would be
    // reversed.
    if (Read(value, static_cast<int32_t>(value.size())) > 0 && m_bIsUseBigCode) {
        CustomByteReverse(value);
    }
}

std::vector<uint8_t> FileStreamProxy::ReadBlock(int64_t size) {
    if (IsInvalild()) {
        return {};
    }
    CheckRest(size);
    std::vector<uint8_t> bytes(static_cast<std::size_t>(size));
    m_byte->Read(bytes);
    return bytes;
}

}  // namespace LightQz
