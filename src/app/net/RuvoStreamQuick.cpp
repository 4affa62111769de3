/*
 * Implements the parts of the stream that are too long for the header: growing the storage,
 * varints, strings, byte runs and counted lists. Writers obtain room from `Extend`, which calls
 * `AllocateMore` when the storage is full, and readers go through `ReadView` or the fixed-width
 * reads, which move the position. The list functions share two templates that handle the 16-bit
 * count and call a given member for each element. A reader must mirror its writer in order, byte
 * order and compression, since the bytes carry no marks of these.
 */
#include "app/net/RuvoStreamQuick.h"

#include <algorithm>
#include <functional>

#include "runtime/core/Errors.h"
#include "runtime/core/Text.h"

namespace ZUroz {
namespace {

// Callers convert the count before they write it, so a count above 65535 throws while the stream
// is still untouched.
uint16_t ShortCount(std::size_t count) {
    if (count > UINT16_MAX) {
        throw runtime::ArgumentError("The length " + std::to_string(count) + " does not fit into 16 bits!");
    }
    return static_cast<uint16_t>(count);
}

}  // namespace

RuvoStreamQuick::RuvoStreamQuick(Bytes bytes, bool pIsLittleEndian, bool isMsgCompress)
    : mTempByteArray(std::move(bytes)),
      mCurrentLength(mTempByteArray.size()),
      isCompress(isMsgCompress),
      IsLittleEndian(pIsLittleEndian) {}

RuvoStreamQuick::Bytes RuvoStreamQuick::GetCloneBuffer(std::size_t bufSize) const {
    // The limit is the capacity and not the length, so the copy can include storage behind the
    // last valid byte.
    return {mTempByteArray.data(), mTempByteArray.data() + std::min(bufSize, GetCapaticy())};
}

// The new stream also starts with its position and its count of short reads at zero, whereas
// `Reset` keeps that count.
void RuvoStreamQuick::ResetBuffer(Bytes bytes) {
    *this = RuvoStreamQuick(std::move(bytes), IsLittleEndian, isCompress);
}

void RuvoStreamQuick::AllocateMore(std::size_t futureLen) {
    // Rounding up to a power of two keeps repeated small appends cheap: a full stream of 1024
    // bytes that needs 1025 grows to 2048. A need of 5 bytes gives the minimum of 32. The storage
    // may move, which ends all views into it.
    mTempByteArray.resize(std::bit_ceil(std::max(futureLen, kMinCapacity)));
}

// Puts out seven bits per byte, lowest first, with the top bit set while more follow. For 300, the
// cast keeps 0xAC of the first step, the shift leaves 2, and the bytes are AC 02. Zero still takes
// one byte.
void RuvoStreamQuick::WriteRawVarint64(uint64_t value) {
    for (; value >= 0x80; value >>= 7) {
        WriteByte(static_cast<uint8_t>(value | 0x80));
    }
    WriteByte(static_cast<uint8_t>(value));
}

void RuvoStreamQuick::WriteRuvoLong(LightQz::RuvoLong value) {
    if (isCompress) {
        WriteLongCompress(value.ToLong());
    } else {
        // The high word comes first in either byte order, as `ReadRuvoLong` expects. In a
        // little-endian stream this differs from the layout of `WriteULong`.
        WriteUInt(value.high());
        WriteUInt(value._low);
    }
}

void RuvoStreamQuick::WriteText(std::string_view text) {
    WriteBytes({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
}

void RuvoStreamQuick::WriteBigString(std::string_view value) {
    WriteInt(static_cast<int32_t>(value.size()));
    WriteText(value);
}

void RuvoStreamQuick::WriteBigStringAsc(std::string_view value) {
    const std::u16string units = runtime::text::ToUtf16(value);
    WriteInt(static_cast<int32_t>(units.size()));
    for (const char16_t unit : units) {
        WriteByte(unit < 0x80 ? static_cast<uint8_t>(unit) : '?');
    }
}

void RuvoStreamQuick::WriteString(std::string_view value) {
    WriteUShort(ShortCount(value.size()));
    WriteText(value);
}

void RuvoStreamQuick::WriteBytes(std::span<const uint8_t> bytes) {
    // `Extend` may move the storage before the copy starts, so the bytes must not lie in this
    // stream itself.
    std::ranges::copy(bytes, Extend(bytes.size()));
}

void RuvoStreamQuick::WriteBytes(std::span<const uint8_t> bytes, std::size_t startIndex, std::size_t endIndex) {
    // An empty or reversed range is accepted before the bounds check, even if its indexes lie past
    // the end.
    if (endIndex <= startIndex) {
        return;
    }
    if (endIndex > bytes.size()) {
        throw runtime::IndexError();
    }
    WriteBytes(bytes.subspan(startIndex, endIndex - startIndex));
}

std::string RuvoStreamQuick::ReadBigStringAsc() {
    std::string text = ReadBigString();
    std::ranges::replace_if(
        text, [](unsigned char byte) { return byte >= 0x80; }, '?');
    return text;
}

RuvoStreamQuick::Bytes RuvoStreamQuick::ReadBytes(int32_t length) {
    Bytes bytes = ReadBytesNoReverse(length);
    // The bytes 1 2 3 4 of a big-endian stream come back as 4 3 2 1, so a number in them has its
    // lowest byte first in both kinds of stream.
    if (!IsLittleEndian) {
        std::ranges::reverse(bytes);
    }
    return bytes;
}

RuvoStreamQuick::Bytes RuvoStreamQuick::ReadBytesNoReverse(int32_t length) {
    // If too few bytes remain, the view is empty, and so is the result; the position stays where
    // it was.
    const std::string_view view = ReadView(length);
    return {view.begin(), view.end()};
}

void RuvoStreamQuick::Read(std::span<uint8_t> destination) const {
    if (destination.size() > Remaining()) {
        ByteUtil::ThrowPastEnd();
    }
    // The last `Remaining()` valid bytes are the unread ones, and the copy takes its share from
    // their front.
    std::ranges::copy(GetBuffer().last(Remaining()).first(destination.size()), destination.begin());
}

void RuvoStreamQuick::ThrowNegativeLength(int32_t length) {
    throw runtime::ParseError("The message holds the negative length " + std::to_string(length) + "!");
}

template <class T, class Write>
void RuvoStreamQuick::WriteLoop(const std::vector<T>& list, Write write) {
    WriteUShort(ShortCount(list.size()));
    for (const auto& element : list) {
        (this->*write)(element);
    }
}

template <class T, class ReadOne>
void RuvoStreamQuick::ReadLoop(std::vector<T>& list, ReadOne read) {
    // The count is read once and trusted for the loop. Past the end, fixed-width elements arrive
    // as 0 and strings as empty, so the list still grows by the full count, while byte and bool
    // elements throw.
    for (int count = ReadUShort(); count > 0; --count) {
        list.push_back(std::invoke(read, *this));
    }
}

void RuvoStreamQuick::WriteLoopBool(const std::vector<bool>& list) {
    WriteLoop(list, &RuvoStreamQuick::WriteBool);
}

void RuvoStreamQuick::WriteLoopByte(const std::vector<uint8_t>& list) {
    WriteLoop(list, &RuvoStreamQuick::WriteByte);
}

void RuvoStreamQuick::WriteLoopUShort(const std::vector<uint16_t>& list) {
    WriteLoop(list, &RuvoStreamQuick::WriteUShort);
}

void RuvoStreamQuick::WriteLoopShort(const std::vector<int16_t>& list) {
    WriteLoop(list, &RuvoStreamQuick::WriteShort);
}

void RuvoStreamQuick::WriteLoopUInt(const std::vector<uint32_t>& list) {
    WriteLoop(list, &RuvoStreamQuick::WriteUInt);
}

void RuvoStreamQuick::WriteLoopInt(const std::vector<int32_t>& list) {
    // `WriteInt` follows the compression mode, so these elements are varints in a compressed
    // stream, unlike those of `WriteLoopUInt`, which keep four bytes each.
    WriteLoop(list, &RuvoStreamQuick::WriteInt);
}

void RuvoStreamQuick::WriteLoopULong(const std::vector<int64_t>& list) {
    WriteLoop(list, &RuvoStreamQuick::WriteLong);
}

void RuvoStreamQuick::WriteLoopString(const std::vector<std::string>& list) {
    for (const std::string& element : list) {
        ShortCount(element.size());  // fails before anything is written
    }
    WriteLoop(list, &RuvoStreamQuick::WriteString);
}

void RuvoStreamQuick::ReadLoopBool(std::vector<bool>& list) {
    ReadLoop(list, &RuvoStreamQuick::ReadBool);
}

void RuvoStreamQuick::ReadLoopByte(std::vector<uint8_t>& list) {
    ReadLoop(list, &RuvoStreamQuick::ReadByte);
}

void RuvoStreamQuick::ReadLoopUShort(std::vector<uint16_t>& list) {
    ReadLoop(list, &RuvoStreamQuick::ReadUShort);
}

void RuvoStreamQuick::ReadLoopShort(std::vector<int16_t>& list) {
    ReadLoop(list, &RuvoStreamQuick::ReadShort);
}

void RuvoStreamQuick::ReadLoopUInt(std::vector<uint32_t>& list) {
    ReadLoop(list, &RuvoStreamQuick::ReadUInt);
}

void RuvoStreamQuick::ReadLoopInt(std::vector<int32_t>& list) {
    // A member pointer cannot supply the default argument of `ReadInt`, hence the lambda.
    ReadLoop(list, [](RuvoStreamQuick& stream) { return stream.ReadInt(); });
}

void RuvoStreamQuick::ReadLoopULong(std::vector<int64_t>& list) {
    ReadLoop(list, &RuvoStreamQuick::ReadLong);
}

void RuvoStreamQuick::ReadLoopString(std::vector<std::string>& list) {
    ReadLoop(list, &RuvoStreamQuick::ReadString);
}

}  // namespace ZUroz
