/*
 * Parses a bundle's directory in one forward pass and reads contents later on request. The
 * constructor that takes bytes wraps them in a memory stream and delegates to the other, so both
 * run the same checks. Each length goes through `Skip` before anything is read or allocated for
 * it, and an entry keeps only the position and size that `Content` needs.
 */
#include "runtime/core/BundleFile.h"

#include <algorithm>
#include <unordered_set>

#include "runtime/core/Errors.h"
#include "runtime/core/Text.h"

namespace runtime {
namespace {

class MemoryBundleStream final : public BundleStream {
public:
    explicit MemoryBundleStream(std::vector<uint8_t> bytes) : bytes_(std::move(bytes)) {}
    int64_t Size() override { return std::ssize(bytes_); }
    void ReadAt(int64_t offset, std::span<uint8_t> bytes) override {
        std::copy_n(bytes_.begin() + offset, bytes.size(), bytes.begin());
    }

private:
    std::vector<uint8_t> bytes_;
};

/// Reads a stream from its start and checks every length against the bytes that are left.
class DirectoryReader {
public:
    explicit DirectoryReader(BundleStream& stream) : stream_(stream), size_(stream.Size()) {}

    bool AtEnd() const { return position_ == size_; }

    /// Returns the position before the skipped bytes.
    int64_t Skip(uint32_t count) {
        // The subtraction is done in 64 bits and `position_` never passes `size_`, so even the
        // largest count cannot wrap around the check.
        if (count > size_ - position_) {
            throw ParseError("The bundle is cut short");
        }
        position_ += count;
        return position_ - count;
    }

    std::string String(uint32_t length) {
        const int64_t start = Skip(length);
        std::string bytes(length, '\0');
        stream_.ReadAt(start, {reinterpret_cast<uint8_t*>(bytes.data()), bytes.size()});
        return bytes;
    }

    uint32_t Integer(uint32_t byteCount) {
        const std::string bytes = String(byteCount);
        uint32_t value = 0;
        for (uint32_t i = 0; i < byteCount; ++i) {
            // Without the cast to uint8_t, a signed char of 0x80 or more would be sign-extended
            // into the higher bytes. Example: the bytes 2C 01 give 0x2C + (0x01 << 8) = 300.
            value |= uint32_t{static_cast<uint8_t>(bytes[i])} << (8 * i);
        }
        return value;
    }

private:
    BundleStream& stream_;
    int64_t size_;
    int64_t position_ = 0;
};

}  // namespace

BundleFile::BundleFile(std::vector<uint8_t> bytes)
    : BundleFile(std::make_shared<MemoryBundleStream>(std::move(bytes))) {}

BundleFile::BundleFile(std::shared_ptr<BundleStream> stream) : stream_(std::move(stream)) {
    if (stream_ == nullptr) {
        throw NullReferenceError("There is no stream to read the bundle from");
    }
    DirectoryReader reader(*stream_);
    if (reader.String(4) != "BNDL") {
        throw ParseError("The data is not a bundle");
    }
    if (const uint32_t version = reader.Integer(1); version != 1) {
        throw ParseError("The bundle has the unknown version " + std::to_string(version));
    }
    std::unordered_set<std::string> names;
    // No space is reserved for the count, so an excessive one ends in the ParseError of `Skip`
    // once the data runs out.
    for (uint32_t count = reader.Integer(4); count > 0; --count) {
        Entry& entry = entries_.emplace_back();
        entry.name = reader.String(reader.Integer(2));
        if (entry.name.empty() || !names.insert(text::ToLower(entry.name)).second) {
            throw ParseError("The asset name \"" + entry.name + "\" is empty or used twice");
        }
        entry.kind = static_cast<AssetKind>(reader.Integer(1));
        // The range test relies on the kinds being contiguous; a kind added after Timeline must
        // move the upper bound.
        if (entry.kind < AssetKind::Image || entry.kind > AssetKind::Timeline) {
            throw ParseError("The asset " + entry.name + " is of an unknown kind");
        }
        entry.size = reader.Integer(4);
        entry.offset = reader.Skip(entry.size);
    }
    if (!reader.AtEnd()) {
        throw ParseError("The bundle has bytes after its last asset");
    }
}

std::vector<uint8_t> BundleFile::Content(const Entry& entry) const {
    // The offset and size are not checked again, so the entry must come from this bundle's own
    // `Entries`.
    std::vector<uint8_t> bytes(entry.size);
    stream_->ReadAt(entry.offset, bytes);
    return bytes;
}

}  // namespace runtime
