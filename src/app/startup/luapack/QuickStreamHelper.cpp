/*
 * Converts integers, byte runs and length-prefixed strings to stream bytes and back. Integers are
 * assembled byte by byte in two templates, so the byte order of the machine does not matter. Reads
 * and writes go through `ReadBytes` and `WriteBytes`, which turn a failed stream into an
 * exception, so callers need not test it. File streams are buffered, which is why written ones
 * need a final `Flush`.
 */
#include "app/startup/luapack/QuickStreamHelper.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <fstream>

#include "runtime/core/Errors.h"
#include "runtime/platform/Files.h"

namespace ZUroz {
namespace {

struct FileBuffer {
    std::array<char, 256 * 1024> storage;
};

/// A file stream with a larger buffer than the default, which would cost a system call for every entry. The buffer is
/// the first base class so that it outlives the stream.
template <class Stream>
struct BufferedFile : FileBuffer, Stream {
    explicit BufferedFile(std::string_view path) {
        // Set before opening, because a standard library may ignore a buffer supplied later.
        this->rdbuf()->pubsetbuf(storage.data(), storage.size());
        // Binary mode prevents newline translation, which would corrupt the blocks on Windows.
        this->open(runtime::Files::Path(path), std::ios::binary);
        if (!this->is_open()) {
            throw runtime::IoError("Cannot open " + std::string(path));
        }
    }
};

void CheckWritten(const std::ostream& stream) {
    // The error state of a stream persists, so a failure in an earlier write is caught here as
    // well.
    if (!stream) {
        runtime::Files::ThrowFailure("The file cannot be written", errno);  // from the stream's last system call
    }
}

template <class Integer>
Integer ReadInteger(std::istream& stream, bool isLittleEndian) {
    std::array<uint8_t, sizeof(Integer)> bytes;
    QuickStreamHelper::ReadBytes(stream, bytes);
    // The loop below expects the highest byte first.
    if (isLittleEndian) {
        std::reverse(bytes.begin(), bytes.end());
    }
    Integer value = 0;
    for (const uint8_t byte : bytes) {
        // The bytes 0, 0, 1, 44 build up 0, 0, 1 and then 1 * 256 + 44 = 300.
        value = static_cast<Integer>(value << 8 | byte);
    }
    return value;
}

template <class Integer>
void WriteInteger(std::ostream& stream, Integer value, bool isLittleEndian) {
    std::array<uint8_t, sizeof(Integer)> bytes;
    for (uint8_t& byte : bytes) {
        // Takes the lowest byte first, so 300 yields 44, 1, 0, 0. The reversal below makes that
        // big-endian.
        byte = static_cast<uint8_t>(value);
        value >>= 8;
    }
    if (!isLittleEndian) {
        std::reverse(bytes.begin(), bytes.end());
    }
    QuickStreamHelper::WriteBytes(stream, bytes);
}

}  // namespace

std::unique_ptr<std::istream> QuickStreamHelper::OpenFile(std::string_view path) {
    return std::make_unique<BufferedFile<std::ifstream>>(path);
}

std::unique_ptr<std::ostream> QuickStreamHelper::CreateFile(std::string_view path) {
    return std::make_unique<BufferedFile<std::ofstream>>(path);
}

void QuickStreamHelper::Flush(std::ostream& stream) {
    CheckWritten(stream.flush());
}

void QuickStreamHelper::ReadBytes(std::istream& stream, std::span<uint8_t> bytes) {
    // `read` fails if fewer bytes arrive than requested, so a partly filled span is never returned
    // as a success.
    if (!stream.read(reinterpret_cast<char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()))) {
        throw runtime::IoError("The package ends early");
    }
}

uint32_t QuickStreamHelper::ReadUInt(std::istream& stream, bool isLittleEndian) {
    return ReadInteger<uint32_t>(stream, isLittleEndian);
}

uint16_t QuickStreamHelper::ReadUShort(std::istream& stream, bool isLittleEndian) {
    return ReadInteger<uint16_t>(stream, isLittleEndian);
}

void QuickStreamHelper::ReadUTF8(std::istream& stream, std::string& text) {
    // The 16-bit length limits the allocation to 65535 bytes even in a corrupt stream.
    text.resize(ReadUShort(stream));
    ReadBytes(stream, {reinterpret_cast<uint8_t*>(text.data()), text.size()});
}

void QuickStreamHelper::WriteBytes(std::ostream& stream, std::span<const uint8_t> bytes) {
    CheckWritten(stream.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size())));
}

void QuickStreamHelper::WriteUInt(std::ostream& stream, uint32_t value, bool isLittleEndian) {
    WriteInteger(stream, value, isLittleEndian);
}

void QuickStreamHelper::WriteUShort(std::ostream& stream, uint16_t value, bool isLittleEndian) {
    WriteInteger(stream, value, isLittleEndian);
}

void QuickStreamHelper::WriteUTF8(std::ostream& stream, std::string_view text) {
    // Checked before anything is written. The cast below would turn a length of 65536 into 0 and
    // put the reader out of step.
    if (text.size() > UINT16_MAX) {
        throw runtime::ArgumentError("A name in a package cannot be longer than 65535 bytes");
    }
    WriteUShort(stream, static_cast<uint16_t>(text.size()));
    WriteBytes(stream, {reinterpret_cast<const uint8_t*>(text.data()), text.size()});
}

}  // namespace ZUroz
