#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <vector>

namespace LightQz {

/// A byte buffer with a position that reads and writes advance. It is the storage of a `RuvoStream`, and raw resources
/// are passed around in this form. It holds at most `kMaxSize` bytes.
class MemoryBuffer {
public:
    static constexpr std::size_t kMaxSize = 0x7FFFFFFF;

    MemoryBuffer() = default;
    /// Takes ownership of the bytes, with the position at their start.
    MemoryBuffer(std::vector<uint8_t> bytes);
    /// Returns a buffer of these bytes padded with zeros up to `length`, for files that declare more bytes than they
    /// contain. The padding takes no memory; materialising more than 64 KB of it throws OutOfRanceError.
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
    /// Truncates the buffer or extends it with zeros. The position is clamped to the new length.
    void SetLength(uint32_t length);
    /// After this call, a write past the current length throws NotSupportedError.
    void FixCapacity() { limit_ = Length(); }

    /// Copies at most `size` bytes, advances the position and returns the number copied.
    uint32_t Read(void* to, std::size_t size);
    /// Fast path for reading one value. Returns false without reading near the end of the data or while fast reads are
    /// disabled; the caller then uses `Read`.
    template <class T>
    bool TryReadFast(T& value) {
        // Compared as integers, because forming a pointer past the end is undefined behaviour.
        const uintptr_t end = reinterpret_cast<uintptr_t>(next_) + sizeof(T);
        if (end > reinterpret_cast<uintptr_t>(fastEnd_)) [[unlikely]] {
            return false;
        }
        std::memcpy(&value, next_, sizeof(T));
        next_ += sizeof(T);
        return true;
    }
    /// An owner that must check every read disables fast reads.
    void EnableFastReads(bool allow);
    /// Returns a view of the next `size` bytes, which must exist, and advances past them. It is valid until the next
    /// write.
    std::span<const uint8_t> Next(uint32_t size);
    /// Like `Next`, for all remaining bytes before the padding.
    std::span<const uint8_t> NextAll();
    /// Overwrites from the current position and grows the buffer if necessary.
    void Write(const void* from, std::size_t size);

    /// Returns all bytes, regardless of the position. The view is valid until the next write.
    std::span<uint8_t> Bytes();
    /// Moves the bytes out and leaves the buffer empty.
    std::vector<uint8_t> Take();

private:
    void MoveTo(std::size_t position);
    void Fill(std::size_t end);

    std::vector<uint8_t> bytes_;
    const uint8_t* next_ = nullptr;     // the position within `bytes_`
    const uint8_t* fastEnd_ = nullptr;  // the end of `bytes_`, or `next_` while fast reads are disabled
    std::size_t padding_ = 0;           // the number of padding zeros, which are not in `bytes_`
    std::size_t paddingRead_ = 0;
    std::size_t limit_ = kMaxSize;
    bool fastReads_ = true;
};

}  // namespace LightQz
