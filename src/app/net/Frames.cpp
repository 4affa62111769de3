/*
 * Builds outgoing frames and cuts received bytes back into frames. `Append` collects bytes, `Next`
 * takes complete frames through `TakeFrame`, and `consumed` marks how far they have been used up.
 */
#include "app/net/Frames.h"

#include <algorithm>

#include "app/net/RuvoStreamQuick.h"
#include "runtime/core/Errors.h"

namespace ZUroz {
namespace {

/// The most bytes that the length of a frame may take.
constexpr std::size_t RPC_HEADER_LENGTH = 4;

bool EndsVarint(uint8_t byte) {
    return byte < 0x80;
}

}  // namespace

RuvoStreamQuick MakeFrame(int32_t id, std::span<const uint8_t> body, bool compressed) {
    RuvoStreamQuick frame(body.size() + 10, false, compressed);
    // The length leaves itself out: the reserved 0 and the id take 1 + 2 bytes compressed and 4 +
    // 2 otherwise, so a body of 10 bytes gives 13 or 16.
    frame.WriteInt(static_cast<int32_t>(body.size()) + (compressed ? 3 : 6));
    frame.WriteInt(0);
    frame.WriteUShort(static_cast<uint16_t>(id));
    frame.WriteBytes(body);
    return frame;
}

void FrameReader::Append(std::span<const uint8_t> bytes) {
    // Used bytes are dropped only here, because the spans from `TakeFrame` point into `received`
    // and end with the next `Append`.
    received.erase(received.begin(), received.begin() + static_cast<std::ptrdiff_t>(consumed));
    consumed = 0;
    received.insert(received.end(), bytes.begin(), bytes.end());
}

std::optional<std::span<const uint8_t>> FrameReader::TakeFrame() {
    const std::span<const uint8_t> rest = std::span(received).subspan(consumed);
    const std::span<const uint8_t> head = rest.first(std::min(rest.size(), RPC_HEADER_LENGTH));
    // A compressed length can be read once one of its bytes is below 0x80. Until then, fewer than
    // four bytes mean waiting for more, and four mean an error.
    if (!compressed || std::ranges::none_of(head, EndsVarint)) {
        if (head.size() < RPC_HEADER_LENGTH) {
            return std::nullopt;
        }
        if (compressed) {
            throw runtime::ParseError("The length of a frame takes more than four bytes!");
        }
    }
    std::size_t start = 0;
    const int32_t length = compressed ? ByteUtil::ReadIntCompress(head, start) : ByteUtil::ReadInt(head, start, false);
    if (length < 0) {
        throw runtime::ParseError("A frame has the negative length " + std::to_string(length) + "!");
    }
    // Nothing is consumed for an incomplete frame, so the next call reads its length again.
    if (rest.size() - start < static_cast<std::size_t>(length)) {
        return std::nullopt;
    }
    consumed += start + length;
    return rest.subspan(start, length);
}

std::optional<int16_t> FrameReader::Next(RuvoStreamQuick& frame) {
    while (const std::optional<std::span<const uint8_t>> bytes = TakeFrame()) {
        // The reserved field is ignored, but its size decides where the id is.
        const auto varintSize = static_cast<std::size_t>(std::ranges::find_if(*bytes, EndsVarint) - bytes->begin() + 1);
        // If no byte ends the varint, `varintSize` is one more than the frame's size, so a short
        // frame fails the check below. The compressed bytes 00 12 34 give a reserved size of 1 and
        // just enough room for the id.
        const std::size_t reservedSize = compressed ? std::min<std::size_t>(varintSize, 5) : 4;
        if (bytes->size() >= reservedSize + sizeof(int16_t)) {
            frame.Reset();
            frame.WriteBytes(bytes->subspan(reservedSize));
            return frame.ReadShort();
        }
    }
    return std::nullopt;
}

}  // namespace ZUroz
