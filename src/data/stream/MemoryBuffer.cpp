#include "data/stream/MemoryBuffer.h"

#include <algorithm>
#include <string>
#include <utility>

#include "runtime/core/Errors.h"

namespace LightQz {

MemoryBuffer::MemoryBuffer(std::vector<uint8_t> bytes) : bytes_(std::move(bytes)) {
    if (bytes_.size() > kMost) {
        throw runtime::NotSupportedError("A memory buffer holds less than 2 GB");
    }
}

MemoryBuffer MemoryBuffer::Padded(std::vector<uint8_t> bytes, uint32_t length) {
    if (length > kMost) {
        throw runtime::NotSupportedError("A memory buffer holds less than 2 GB");
    }
    MemoryBuffer buffer(std::move(bytes));
    buffer.zeros_ = length - std::min<std::size_t>(length, buffer.bytes_.size());
    return buffer;
}

MemoryBuffer::MemoryBuffer(MemoryBuffer&& other) noexcept {
    *this = std::move(other);
}

MemoryBuffer& MemoryBuffer::operator=(MemoryBuffer&& other) noexcept {
    bytes_ = std::exchange(other.bytes_, {});
    zeros_ = std::exchange(other.zeros_, 0);
    position_ = std::exchange(other.position_, 0);
    limit_ = std::exchange(other.limit_, kMost);
    return *this;
}

void MemoryBuffer::SetPosition(int64_t position) {
    if (position < 0 || position > Length()) {
        throw runtime::ArgumentError("A buffer of " + std::to_string(Length()) + " bytes has no position " +
                                     std::to_string(position));
    }
    position_ = static_cast<std::size_t>(position);
}

void MemoryBuffer::SetLength(uint32_t length) {
    if (length > limit_) {
        throw runtime::NotSupportedError("The memory buffer cannot grow to " + std::to_string(length) + " bytes");
    }
    zeros_ = 0;
    bytes_.resize(length);
    position_ = std::min<std::size_t>(position_, length);
}

uint32_t MemoryBuffer::Read(void* to, std::size_t size) {
    size = std::min<std::size_t>(size, Rest());
    const std::size_t stored = position_ < bytes_.size() ? std::min(size, bytes_.size() - position_) : 0;
    if (stored > 0) {
        std::memcpy(to, bytes_.data() + position_, stored);
    }
    if (size > stored) {
        std::memset(static_cast<uint8_t*>(to) + stored, 0, size - stored);
    }
    position_ += size;
    return static_cast<uint32_t>(size);
}

std::span<const uint8_t> MemoryBuffer::Next(uint32_t size) {
    const std::size_t start = position_;
    SetPosition(static_cast<int64_t>(start) + size);
    Fill(position_);
    return std::span(bytes_).subspan(start, size);
}

void MemoryBuffer::Write(const void* from, std::size_t size) {
    if (size == 0) {
        return;
    }
    if (size > limit_ - position_) {
        throw runtime::NotSupportedError("The memory buffer cannot grow by " + std::to_string(size) + " bytes");
    }
    const std::size_t over = std::min<std::size_t>(size, Rest());
    Fill(position_ + over);
    const auto* bytes = static_cast<const uint8_t*>(from);
    std::copy_n(bytes, over, bytes_.begin() + static_cast<std::ptrdiff_t>(position_));
    bytes_.insert(bytes_.end(), bytes + over, bytes + size);
    position_ += size;
}

std::span<uint8_t> MemoryBuffer::Bytes() {
    Fill(Length());
    return bytes_;
}

std::vector<uint8_t> MemoryBuffer::Take() {
    Fill(Length());
    return MemoryBuffer(std::move(*this)).bytes_;
}

/// Makes the bytes up to `end` real.
void MemoryBuffer::Fill(std::size_t end) {
    if (end > bytes_.size()) {
        zeros_ -= end - bytes_.size();
        bytes_.resize(end);
    }
}

}  // namespace LightQz
