#pragma once

#include <cstdint>
#include <iosfwd>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// The package stream is the format of the Lua packages, their diffs and the native-library diff. Despite the ".zip" in
// their names, they are not zip archives. All integers are big-endian.
//
//     uint32  number of entries; then for each entry:
//     uint16  length, and the bytes of the directory: "" or "/a/b"
//     uint16  length, and the bytes of the file name
//     uint32  size of the file, used only for statistics
//     uint32  size of the block; 0 for an empty file
//     block   uint32 size of the file, followed by one raw LZ4 block

namespace ZUroz {

/// One file of a package stream, still compressed.
struct LuaPackageEntry {
    /// The path without a leading "/".
    std::string RelativePath() const;
    /// Replaces `content` with the file. Returns false if the block is not valid.
    bool Decompress(std::vector<uint8_t>& content) const;

    std::string dirPath;
    std::string fileName;
    uint32_t sourceSize = 0;
    std::span<const uint8_t> block;
};

/// Reads a package stream entry by entry, for the unpackers and the diff merge. A package that cannot be opened or ends
/// early throws IoError.
class LuaPackageReader {
public:
    explicit LuaPackageReader(std::string_view path);
    /// The stream must be seekable.
    explicit LuaPackageReader(std::unique_ptr<std::istream> stream);
    ~LuaPackageReader();

    /// The number of entries that the package declares. It is not verified, so do not allocate by it.
    uint32_t Count() const { return m_count; }
    /// Returns the next entry, which is valid until the next call, or null after the last one.
    const LuaPackageEntry* Next();
    /// The line for the client log with the size of the files read so far, in MiB.
    std::string DescribeSize(std::string_view packageName) const;

    /// The size to which the block buffer grows for a block of `length` bytes.
    static int64_t FixLength(int64_t length);

private:
    std::unique_ptr<std::istream> m_stream;
    int64_t m_bytesLeft = 0;
    uint32_t m_count = 0;
    uint32_t m_entriesRead = 0;
    uint64_t m_sourceTotal = 0;
    LuaPackageEntry m_entry;
    std::vector<uint8_t> m_buffer;  // Holds the block of the current entry, and never shrinks.
};

/// Writes a package stream, for the packer and the diff merge. The caller adds `count` entries and flushes the stream.
class LuaPackageWriter {
public:
    LuaPackageWriter(std::ostream& stream, uint32_t count);

    /// Compresses the file. Level 0 is the fastest, and 12 gives the smallest block.
    void Add(std::string dirPath, std::string fileName, std::span<const uint8_t> content, int level = 0);
    /// Writes the entry unchanged.
    void Add(const LuaPackageEntry& entry);

private:
    std::ostream& m_stream;
};

}  // namespace ZUroz
