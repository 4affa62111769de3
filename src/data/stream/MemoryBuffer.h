#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <vector>

namespace LightQz {

/// Bytes in memory with a position that reads and writes move on. What streams stand on, and the form in which raw
/// resources are handed around. It holds at most `kMaxSize` bytes.
class MemoryBuffer {
public:
    static constexpr std::size_t kMaxSize = 0x7FFFFFFF;

    MemoryBuffer() = default;
    /// Over these bytes, positioned at their start.
    MemoryBuffer(std::vector<uint8_t> bytes);
    /// These bytes followed by zeros up to `length`, for files that promise more than they hold. The zeros take no
    /// memory; where more than 64 KB of them are asked for as bytes, OutOfRanceError is thrown.
    static MemoryBuffer Padded(std::vector<uint8_t> bytes, uint32_t length);
    MemoryBuffer(MemoryBuffer&& other) noexcept;
    MemoryBuffer& operator=(MemoryBuffer&& other) noexcept;

    uint32_t Length() const { return static_cast<uint32_t>(bytes_.size() + padding_); }
    /// The length without the padding.
    std::size_t StoredLength() const { return bytes_.size(); }
    uint32_t Position() const { return static_cast<uint32_t>(next_ - bytes_.data() + paddingRead_); }
    uint32_t Rest() const { return Length() - Position(); }
    /// Throws ArgumentError outside the length.
    void SetPosition(int64_t position);
    /// Cuts the bytes or adds zeros; the position stays within them.
    void SetLength(uint32_t length);
    /// From now on, writes that would make it longer than it is now throw NotSupportedError.
    void FixCapacity() { limit_ = Length(); }

    /// Copies what is there, at most `size` bytes, and moves past it.
    uint32_t Read(void* to, std::size_t size);
    /// The same for a single value. False, with nothing done, where `Read` has to be called: at the end, and while
    /// quick reads are off.
    template <class T>
    bool TryReadFast(T& value) {
        // As numbers: a pointer may not pass the end, not even to be compared.
        const uintptr_t end = reinterpret_cast<uintptr_t>(next_) + sizeof(T);
        if (end > reinterpret_cast<uintptr_t>(fastEnd_)) [[unlikely]] {
            return false;
        }
        std::memcpy(&value, next_, sizeof(T));
        next_ += sizeof(T);
        return true;
    }
    /// For an owner that has to look at every read.
    void EnableFastReads(bool allow);
    /// The next bytes themselves, of which there must be as many, and moves past them. Valid until the next write.
    std::span<const uint8_t> Next(uint32_t size);
    /// The same for all bytes up to the padding.
    std::span<const uint8_t> NextAll();
    /// Overwrites from the position on and grows where the end is passed.
    void Write(const void* from, std::size_t size);

    /// All bytes, whatever the position. Valid until the next write.
    std::span<uint8_t> Bytes();
    /// The bytes themselves; the buffer is empty afterwards.
    std::vector<uint8_t> Take();

private:
    void MoveTo(std::size_t position);
    void Fill(std::size_t end);

    std::vector<uint8_t> bytes_;
    const uint8_t* next_ = nullptr;     // the position within `bytes_`
    const uint8_t* fastEnd_ = nullptr;  // the end of `bytes_`, or `next_` while quick reads are off
    std::size_t padding_ = 0;           // the padding, which is not in `bytes_`
    std::size_t paddingRead_ = 0;
    std::size_t limit_ = kMaxSize;
    bool fastReads_ = true;
};

}  // namespace LightQz
