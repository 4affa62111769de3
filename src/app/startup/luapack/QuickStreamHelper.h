#pragma once

#include <cstdint>
#include <iosfwd>
#include <memory>
#include <span>
#include <string>
#include <string_view>

namespace ZUroz {

/// Reads and writes the integers and strings of a package stream (`LuaPackageReader`, `LuaPackageWriter`). A stream
/// that ends early or cannot be written throws IoError.
class QuickStreamHelper {
public:
    static std::unique_ptr<std::istream> OpenFile(std::string_view path);
    /// Creates the file, or empties it. Call `Flush` before dropping the stream, or a failed write goes unnoticed.
    static std::unique_ptr<std::ostream> CreateFile(std::string_view path);
    static void Flush(std::ostream& stream);

    static void ReadBytes(std::istream& stream, std::span<uint8_t> bytes);
    static uint32_t ReadUInt(std::istream& stream, bool isLittleEndian = false);
    static uint16_t ReadUShort(std::istream& stream, bool isLittleEndian = false);
    /// Reads a big-endian 16-bit byte count and that many bytes, reusing the memory of `text`.
    static void ReadUTF8(std::istream& stream, std::string& text);

    static void WriteBytes(std::ostream& stream, std::span<const uint8_t> bytes);
    static void WriteUInt(std::ostream& stream, uint32_t value, bool isLittleEndian = false);
    static void WriteUShort(std::ostream& stream, uint16_t value, bool isLittleEndian = false);
    /// Throws ArgumentError for more than 65535 bytes.
    static void WriteUTF8(std::ostream& stream, std::string_view text);
};

}  // namespace ZUroz
