#include "runtime/platform/RandomAccessFile.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <utility>

#include "runtime/platform/Files.h"

namespace runtime {

RandomAccessFile::RandomAccessFile(std::string_view path, Access access)
    : path_(Files::Path(path).string()),
      descriptor_(::open(path_.c_str(), O_CLOEXEC | (access == Access::Read ? O_RDONLY : O_RDWR | O_CREAT), 0644)) {
    if (descriptor_ < 0) {
        Fail("Cannot open ", errno);
    }
    length_ = std::max<int64_t>(::lseek(descriptor_, 0, SEEK_END), 0);
}

void RandomAccessFile::Read(std::span<uint8_t> bytes) {
    while (!bytes.empty()) {
        const ssize_t count = ::pread(descriptor_, bytes.data(), bytes.size(), position_);
        if (count > 0) {
            bytes = bytes.subspan(static_cast<std::size_t>(count));
            position_ += count;
        } else if (count == 0 || errno != EINTR) {
            Fail("Cannot read ", count == 0 ? ENODATA : errno);
        }
    }
}

void RandomAccessFile::Write(std::span<const uint8_t> bytes) {
    while (!bytes.empty()) {
        const ssize_t count = ::pwrite(descriptor_, bytes.data(), bytes.size(), position_);
        if (count >= 0) {
            bytes = bytes.subspan(static_cast<std::size_t>(count));
            position_ += count;
            length_ = std::max(length_, position_);
        } else if (errno != EINTR) {
            Fail("Cannot write ", errno);
        }
    }
}

void RandomAccessFile::Truncate() {
    if (::ftruncate(descriptor_, 0) != 0) {
        Fail("Cannot write ", errno);
    }
    length_ = position_ = 0;
}

void RandomAccessFile::BeginSync() const {
    ::sync_file_range(descriptor_, 0, 0, SYNC_FILE_RANGE_WRITE);  // The sync that follows reports any failure.
}

void RandomAccessFile::Close() {
    if (descriptor_ >= 0) {
        ::close(std::exchange(descriptor_, -1));
    }
}

void RandomAccessFile::Fail(std::string_view what, int error) const {
    Files::ThrowFailure(std::string(what) + path_, error);
}

}  // namespace runtime
