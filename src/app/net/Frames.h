#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

// A frame of the game-server protocol is an int that counts the bytes after it, a reserved int 0, the 16-bit message id
// and the body. The two ints are varints in compressed mode.

namespace ZUroz {

class RuvoStreamQuick;

/// Returns the frame around the body.
RuvoStreamQuick MakeFrame(int32_t id, std::span<const uint8_t> body, bool compressed);

/// Cuts the bytes that a connection receives into frames, however they are split. Its memory grows only with the bytes
/// that have arrived, not with the length that a frame announces.
class FrameReader {
public:
    explicit FrameReader(bool compressed) : compressed(compressed) {}

    void Append(std::span<const uint8_t> bytes);
    /// Copies the next complete frame into `frame`, positioned at the body, and returns its id. A frame that is too
    /// short for its own header is skipped. An impossible length throws ParseError: no later frame can then be found.
    std::optional<int16_t> Next(RuvoStreamQuick& frame);

private:
    /// Removes the next complete frame and returns the bytes after its length.
    std::optional<std::span<const uint8_t>> TakeFrame();

    const bool compressed;
    std::vector<uint8_t> received;
    std::size_t consumed = 0;
};

}  // namespace ZUroz
