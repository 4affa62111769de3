#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <vector>

namespace LightQz {

/// Bytes in memory with a position that reads and writes move on. What streams stand on, and the form in which raw
/// resources are handed around. It holds at most `kMost` bytes.
class MemoryBuffer {
public:
    static constexpr std::size_t kMost = 0x7FFFFFFF;

    MemoryBuffer() = default;
    /// Over these bytes, positioned at their start.
    MemoryBuffer(std::vector<uint8_t> bytes);
    /// These bytes followed by zeros up to `length`. The zeros take no memory until the bytes are asked for as a whole,
    /// so that a wrong length costs nothing.
    static MemoryBuffer Padded(std::vector<uint8_t> bytes, uint32_t length);
    MemoryBuffer(MemoryBuffer&& other) noexcept;
    MemoryBuffer& operator=(MemoryBuffer&& other) noexcept;

    uint32_t Length() const { return static_cast<uint32_t>(bytes_.size() + zeros_); }
    uint32_t Position() const { return static_cast<uint32_t>(position_); }
    uint32_t Rest() const { return Length() - Position(); }
    /// Throws ArgumentError outside the length.
    void SetPosition(int64_t position);
    /// Cuts the bytes or adds zeros; the position stays within them.
    void SetLength(uint32_t length);
    /// Writes past the length throw NotSupportedError from now on, but for what was cut off before.
    void Fix() { limit_ = Length(); }

    /// Copies what is there, at most `size` bytes, and moves past it.
    uint32_t Read(void* to, std::size_t size);
    /// The same for few bytes that are all there; false, with nothing done, where they are not.
    bool ReadWhole(void* to, std::size_t size) {
        if (bytes_.size() < position_ + size) [[unlikely]] {
            return false;
        }
        std::memcpy(to, bytes_.data() + position_, size);
        position_ += size;
        return true;
    }
    /// The next bytes themselves, of which there must be as many, and moves past them. Valid until the next write.
    std::span<const uint8_t> Next(uint32_t size);
    /// Overwrites from the position on and grows where the end is passed.
    void Write(const void* from, std::size_t size);

    /// All bytes, whatever the position. Valid until the next write.
    std::span<uint8_t> Bytes();
    /// The bytes themselves; the buffer is empty afterwards.
    std::vector<uint8_t> Take();

private:
    void Fill(std::size_t end);

    std::vector<uint8_t> bytes_;
    std::size_t zeros_ = 0;  // further bytes that are zero and not yet in `bytes_`
    std::size_t position_ = 0;
    std::size_t limit_ = kMost;
};

}  // namespace LightQz
