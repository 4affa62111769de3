#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace runtime {

/// An open file with a position, for files that are too large to read whole. It does not buffer. Every failure,
/// including any use after `Close`, throws IoError. One thread at a time.
class RandomAccessFile {
public:
    /// `ReadWrite` creates a missing file and keeps the content of an existing one.
    enum class Access { Read, ReadWrite };

    RandomAccessFile(std::string_view path, Access access);
    ~RandomAccessFile() { Close(); }
    RandomAccessFile(const RandomAccessFile&) = delete;
    RandomAccessFile& operator=(const RandomAccessFile&) = delete;

    /// Fills the whole span; the end of the file before that is a failure.
    void Read(std::span<uint8_t> bytes);
    void Write(std::span<const uint8_t> bytes);
    /// Cuts the file to length 0.
    void Truncate();
    /// Lets the system begin to write the content to the disk, without waiting. Syncing many files is far faster if all
    /// of them have begun.
    void BeginSync() const;
    void Close();

    int64_t Length() const { return length_; }
    int64_t Position() const { return position_; }
    void Seek(int64_t position) { position_ = position; }

private:
    [[noreturn]] void Fail(std::string_view what, int error) const;

    std::string path_;
    int descriptor_;
    int64_t length_ = 0;
    int64_t position_ = 0;
};

}  // namespace runtime
