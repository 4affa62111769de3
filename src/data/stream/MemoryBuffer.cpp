/*
 * Stores real bytes in a vector and treats the padding behind them as a mere number of zeros. The
 * position is a pointer into the vector plus the count of padding zeros already passed. Resizing
 * the vector can move its storage, so functions that do so take the position first and call
 * `MoveTo` afterwards to rebuild the pointers. `Fill` turns padding into real bytes where a caller
 * needs a view or overwrites it.
 */
#include "data/stream/MemoryBuffer.h"

#include <algorithm>
#include <string>
#include <utility>

#include "kernel/core/EngineErrors.h"

namespace LightQz {

MemoryBuffer::MemoryBuffer(std::vector<uint8_t> bytes) : bytes_(std::move(bytes)) {
    if (bytes_.size() > kMaxSize) {
        throw runtime::NotSupportedError("A memory buffer holds less than 2 GB");
    }
    MoveTo(0);
}

MemoryBuffer MemoryBuffer::Padded(std::vector<uint8_t> bytes, uint32_t length) {
    if (length > kMaxSize) {
        throw runtime::NotSupportedError("A memory buffer holds less than 2 GB");
    }
    MemoryBuffer buffer(std::move(bytes));
    // With 10 bytes, a length of 16 gives 6 padding zeros, while a length of 4 gives none and
    // keeps all 10 bytes.
    buffer.padding_ = length - std::min<std::size_t>(length, buffer.bytes_.size());
    return buffer;
}

MemoryBuffer::MemoryBuffer(MemoryBuffer&& other) noexcept {
    *this = std::move(other);
}

MemoryBuffer& MemoryBuffer::operator=(MemoryBuffer&& other) noexcept {
    // The position is relative to the other buffer's storage, so it must be taken before the bytes
    // move.
    const std::size_t position = other.Position();
    bytes_ = std::exchange(other.bytes_, {});
    padding_ = std::exchange(other.padding_, 0);
    limit_ = std::exchange(other.limit_, kMaxSize);
    fastReads_ = other.fastReads_;
    MoveTo(position);
    other.MoveTo(0);
    return *this;
}

/// Apart from fast reads, this is the only function that moves the position.
void MemoryBuffer::MoveTo(std::size_t position) {
    // With 10 stored bytes, position 12 puts `next_` at their end and sets `paddingRead_` to 2.
    // The range is not checked here.
    const std::size_t stored = std::min(position, bytes_.size());
    next_ = bytes_.data() + stored;
    paddingRead_ = position - stored;
    fastEnd_ = fastReads_ ? bytes_.data() + bytes_.size() : next_;
}

void MemoryBuffer::EnableFastReads(bool allow) {
    fastReads_ = allow;
    MoveTo(Position());
}

void MemoryBuffer::SetPosition(int64_t position) {
    if (position < 0 || position > Length()) {
        throw runtime::ArgumentError("A buffer of " + std::to_string(Length()) + " bytes has no position " +
                                     std::to_string(position));
    }
    MoveTo(static_cast<std::size_t>(position));
}

void MemoryBuffer::SetLength(uint32_t length) {
    if (length > limit_) {
        throw runtime::NotSupportedError("The memory buffer cannot grow to " + std::to_string(length) + " bytes");
    }
    // Resizing writes the former padding as real zeros, so no padding remains, and the 64 KB limit
    // of `Fill` does not apply.
    const std::size_t position = std::min(Position(), length);
    padding_ = 0;
    bytes_.resize(length);
    MoveTo(position);
}

uint32_t MemoryBuffer::Read(void* to, std::size_t size) {
    size = std::min<std::size_t>(size, Rest());
    const std::size_t position = Position();
    // The inner minimum prevents an underflow when the position is inside the padding. With 10 of
    // 16 bytes stored, reading 20 from position 8 copies 2, adds 6 zeros and returns 8.
    const std::size_t stored = std::min(size, bytes_.size() - std::min(position, bytes_.size()));
    if (stored > 0) {
        std::memcpy(to, next_, stored);
    }
    if (size > stored) {
        std::memset(static_cast<uint8_t*>(to) + stored, 0, size - stored);
    }
    MoveTo(position + size);
    return static_cast<uint32_t>(size);
}

std::span<const uint8_t> MemoryBuffer::Next(uint32_t size) {
    const std::size_t start = Position();
    // The 64-bit sum cannot wrap, so a size beyond the end is rejected before anything is
    // allocated.
    SetPosition(static_cast<int64_t>(start) + size);
    Fill(start + size);
    return std::span(bytes_).subspan(start, size);
}

std::span<const uint8_t> MemoryBuffer::NextAll() {
    // From inside the padding, the view is empty. The padding is passed without being allocated.
    const std::size_t start = std::min<std::size_t>(Position(), bytes_.size());
    MoveTo(Length());
    return std::span(bytes_).subspan(start);
}

void MemoryBuffer::Write(const void* from, std::size_t size) {
    const std::size_t position = Position();
    // The position never exceeds the limit, so the subtraction cannot wrap, whereas adding a huge
    // size to the position could.
    if (size > limit_ - position) {
        throw runtime::NotSupportedError("The memory buffer cannot grow by " + std::to_string(size) + " bytes");
    }
    if (size == 0) {
        return;
    }
    // Writing 5 bytes at position 8 of 10 overwrites 2 and appends 3. Bytes are appended only once
    // `Fill` has stored all the padding, so they land at the right offset.
    const std::size_t over = std::min<std::size_t>(size, Rest());
    Fill(position + over);
    const auto* bytes = static_cast<const uint8_t*>(from);
    std::copy_n(bytes, over, bytes_.begin() + static_cast<std::ptrdiff_t>(position));
    bytes_.insert(bytes_.end(), bytes + over, bytes + size);
    MoveTo(position + size);
}

std::span<uint8_t> MemoryBuffer::Bytes() {
    Fill(Length());
    return bytes_;
}

std::vector<uint8_t> MemoryBuffer::Take() {
    Fill(Length());
    // The temporary's move constructor also resets this buffer's position, padding and limit.
    return MemoryBuffer(std::move(*this)).bytes_;
}

/// Allocates the padding up to `end`.
void MemoryBuffer::Fill(std::size_t end) {
    if (end <= bytes_.size()) {
        return;
    }
    const std::size_t missing = end - bytes_.size();
    // The limit applies to each call, not to the total.
    if (missing > 0x10000) {
        throw OutOfRanceError(std::to_string(missing) + " bytes are missing, ");
    }
    const std::size_t position = Position();
    // Moving the same amount from padding to storage keeps the length unchanged. `end` must not
    // exceed the length.
    padding_ -= missing;
    bytes_.resize(end);
    MoveTo(position);
}

}  // namespace LightQz
