/*
 * Stores strings as a byte count followed by the text, and decodes them on reading. Writers go
 * through `PutCount` and `PutText`; readers get their bytes from `Next`, which checks direction
 * and range for nested streams too. Valid text is copied as it stands, and only the rest takes the
 * slower way through UTF-16.
 */
#include <algorithm>
#include <string>

#include "data/stream/RuvoStream.h"
#include "kernel/core/EngineErrors.h"
#include "runtime/core/Text.h"

// The string operations of RuvoStream.

namespace LightQz {

namespace {

/// True for valid UTF-8 without four-byte sequences. Nearly all stored strings are such, and need no decoding.
bool IsPlain(std::span<const uint8_t> bytes) {
    const auto follows = [&](std::size_t i) { return i < bytes.size() && (bytes[i] & 0xC0) == 0x80; };
    // Besides four-byte sequences, this turns down overlong forms (leads C0 and C1, or E0 with a
    // second byte below A0), surrogates (ED with a second byte from A0) and sequences cut off by
    // the end.
    for (std::size_t i = 0; i < bytes.size();) {
        const uint8_t lead = bytes[i];
        if (lead < 0x80) {
            ++i;
        } else if (lead >= 0xC2 && lead < 0xE0 && follows(i + 1)) {
            i += 2;
        } else if (lead >= 0xE0 && lead < 0xF0 && follows(i + 1) && follows(i + 2) &&
                   (lead != 0xE0 || bytes[i + 1] >= 0xA0) && (lead != 0xED || bytes[i + 1] < 0xA0)) {
            i += 3;
        } else {
            return false;
        }
    }
    return true;
}

/// Decodes the sequence at `i` into one UTF-16 unit and advances `i`.
char16_t NextUnit(std::span<const uint8_t> bytes, std::size_t& i) {
    // Indexed by the number of continuation bytes that follow the lead.
    constexpr uint8_t kPrefix[] = {0x00, 0xC0, 0xE0, 0xF0, 0xF8, 0xFC};
    const uint8_t lead = bytes[i++];
    if (lead < 0xC0) {
        return lead;  // an unexpected continuation byte is returned unchanged
    }
    // For the lead E2 this steps down from 5 to 2, the first prefix (E0) that is not above it.
    std::size_t more = 5;
    while (lead < kPrefix[more]) {
        --more;
    }
    if (more > bytes.size() - i) {
        i = bytes.size();
        return 0xFFFD;
    }
    uint32_t value = lead - kPrefix[more];
    for (; more > 0; --more) {
        // Continuation bytes are not verified, so C3 41 gives 0xC1 and swallows the 41. The valid
        // E2 82 AC runs through 0x2, 0x82 and 0x20AC.
        value = value << 6 | (bytes[i++] & 0x3F);
    }
    return static_cast<char16_t>(value);
}

}  // namespace

std::string RuvoStream::TestGetString(std::span<const uint8_t> bytes) {
    if (IsPlain(bytes)) {
        return std::string(bytes.begin(), bytes.end());
    }
    std::u16string units;
    // Each unit uses up at least one byte, so the units never outgrow this.
    units.reserve(bytes.size());
    for (std::size_t i = 0; i < bytes.size();) {
        units.push_back(NextUnit(bytes, i));
    }
    return runtime::text::ToUtf8(units);
}

/// Returns an empty span if the stream has no buffer.
std::span<const uint8_t> RuvoStream::Next(uint32_t size) {
    // Comes before the shortcut for size 0, so that even an empty read throws on a writing stream.
    // The span returned owns nothing, so copy it before the buffer changes.
    CheckRead();
    if (size == 0 || !hasBuffer_) {
        return {};
    }
    CheckRest(size);
    return m_byte.Next(size);
}

std::string RuvoStream::ReadNumString(uint32_t iLen) {
    return TestGetString(Next(iLen));
}

std::string RuvoStream::ReadNumASCIIString(uint32_t iLen) {
    const std::span<const uint8_t> bytes = Next(iLen);
    std::string text(bytes.begin(), bytes.end());
    // Replaces byte by byte, so a two-byte UTF-8 character becomes two question marks, whereas
    // `WriteASCIIString` stores one.
    std::replace_if(
        text.begin(), text.end(), [](char c) { return (c & 0x80) != 0; }, '?');
    return text;
}

// A negative length becomes a huge unsigned one, which fails the range check.
std::string RuvoStream::ReadString() {
    CheckRead();
    return hasBuffer_ ? ReadNumString(static_cast<uint32_t>(ReadShort())) : "";
}

std::string RuvoStream::ReadBigString() {
    return ReadNumString(ReadUInt());
}

std::string RuvoStream::ReadASCIIString() {
    CheckRead();
    return hasBuffer_ ? ReadNumASCIIString(static_cast<uint32_t>(ReadShort())) : "";
}

std::optional<std::string> RuvoStream::ReadLine() {
    CheckRead();
    // Only a missing buffer gives no value. At the end of the data the length reads as 0 and the
    // line is empty, so a loop must watch `GetRest`.
    if (!hasBuffer_) {
        return std::nullopt;
    }
    std::string line = ReadString();
    if (line.ends_with('\n')) {
        line.pop_back();
    }
    return line;
}

void RuvoStream::PutText(std::string_view text) {
    Write({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
}

void RuvoStream::PutCount(std::size_t count) {
    CheckWrite();
    // A count of 32768 would wrap to -32768, which `ReadList` takes for an empty list.
    if (hasBuffer_ && count > 32767) {
        throw OutOfRanceError("A string or list has " + std::to_string(count) + " elements");
    }
    WriteShort(static_cast<int16_t>(count));
}

void RuvoStream::WriteString(std::string_view data) {
    PutCount(data.size());
    PutText(data);
}

void RuvoStream::WriteBigString(std::string_view strOut) {
    WriteInt(static_cast<int32_t>(strOut.size()));
    PutText(strOut);
}

void RuvoStream::WriteASCIIString(std::string_view data) {
    std::string text;
    for (const char16_t unit : runtime::text::ToUtf16(data)) {
        text.push_back(unit < 0x80 ? static_cast<char>(unit) : '?');
    }
    WriteString(text);
}

void RuvoStream::WriteMultiBytes(std::string_view data) {
    PutText(data);
}

void RuvoStream::WriteLine(std::string_view strData) {
    // The line feed counts towards the limit, which leaves 32766 bytes for the text.
    WriteString(std::string(strData) + '\n');
}

uint32_t RuvoStream::StringInFileSize(std::optional<std::string_view> str) {
    // The 2 is the short length prefix, so "abc" takes 5 bytes.
    return str ? static_cast<uint32_t>(2 + str->size()) : 0;
}

}  // namespace LightQz
