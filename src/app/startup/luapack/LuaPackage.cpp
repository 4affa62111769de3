/*
 * Moves files between package streams and memory as LZ4 blocks. `LuaPackageReader` loads one entry
 * per `Next` into a reused buffer and checks the declared sizes against the bytes left;
 * decompression waits until the caller asks the entry for it. `LuaPackageWriter` puts out the
 * count first and then one entry per `Add`, either compressing content or passing on a finished
 * block.
 */
#include "app/startup/luapack/LuaPackage.h"

#include <lz4.h>
#include <lz4hc.h>

#include <algorithm>
#include <bit>
#include <istream>

#include "app/startup/luapack/QuickStreamHelper.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Numbers.h"

namespace ZUroz {
namespace {

constexpr std::size_t kBlockHeaderSize = 4;
// The two name lengths and the two sizes of an entry, 12 bytes in all, which `Next` deducts along
// with the names and the block.
constexpr int64_t kEntryIntegersSize = 2 + 2 + 4 + 4;
/// LZ4 cannot expand its input more than this, so a block that declares more is corrupt.
constexpr uint64_t kMaxExpansion = 255;

std::vector<uint8_t> CompressBlock(std::span<const uint8_t> content, int level) {
    if (content.empty()) {
        return {};
    }
    if (content.size() > LZ4_MAX_INPUT_SIZE) {
        throw runtime::ArgumentError("The file is too large for a package");
    }
    const int size = static_cast<int>(content.size());
    const int capacity = LZ4_compressBound(size);
    // `LZ4_compressBound` gives the worst case, so the output fits even if the content does not
    // shrink. The final resize cuts off the unused tail.
    std::vector<uint8_t> block(kBlockHeaderSize + capacity);
    for (std::size_t i = 0; i < kBlockHeaderSize; ++i) {
        // Big-endian: a size of 300 is stored as 0, 0, 1, 44.
        block[i] = static_cast<uint8_t>(size >> (24 - 8 * i));
    }
    const char* from = reinterpret_cast<const char*>(content.data());
    char* to = reinterpret_cast<char*>(block.data() + kBlockHeaderSize);
    const int written =
        level > 0 ? LZ4_compress_HC(from, to, size, capacity, level) : LZ4_compress_default(from, to, size, capacity);
    if (written <= 0) {
        throw runtime::IoError("The file cannot be compressed");
    }
    block.resize(kBlockHeaderSize + written);
    return block;
}

}  // namespace

std::string LuaPackageEntry::RelativePath() const {
    // "/a/b" and "c.lua" give "a/b/c.lua".
    return dirPath.empty() ? fileName : dirPath.substr(1) + "/" + fileName;
}

bool LuaPackageEntry::Decompress(std::vector<uint8_t>& content) const {
    // Such a block has no room for LZ4 data. It is valid only when it is absent altogether and the
    // entry declares an empty file.
    if (block.size() <= kBlockHeaderSize) {
        content.clear();
        return block.empty() && sourceSize == 0;
    }
    const uint32_t size = uint32_t{block[0]} << 24 | block[1] << 16 | block[2] << 8 | block[3];
    // Checked before the resize, so a corrupt header cannot demand a huge allocation: a block of
    // 100 bytes may declare at most 25500. The last test keeps the cast to int below in range.
    if (size == 0 || size > kMaxExpansion * block.size() || size > LZ4_MAX_INPUT_SIZE || block.size() > INT32_MAX) {
        return false;
    }
    content.resize(size);
    const std::span<const uint8_t> data = block.subspan(kBlockHeaderSize);
    // A result shorter than declared counts as corrupt too. After a failure `content` may hold
    // partial data and must not be used.
    return LZ4_decompress_safe(reinterpret_cast<const char*>(data.data()), reinterpret_cast<char*>(content.data()),
                               static_cast<int>(data.size()), static_cast<int>(size)) == static_cast<int>(size);
}

LuaPackageReader::LuaPackageReader(std::string_view path) : LuaPackageReader(QuickStreamHelper::OpenFile(path)) {}

LuaPackageReader::LuaPackageReader(std::unique_ptr<std::istream> stream) : m_stream(std::move(stream)) {
    const int64_t size = m_stream->seekg(0, std::ios::end).tellg();
    m_count = QuickStreamHelper::ReadUInt(m_stream->seekg(0));
    m_bytesLeft = size - static_cast<int64_t>(sizeof(m_count));
}

LuaPackageReader::~LuaPackageReader() = default;

const LuaPackageEntry* LuaPackageReader::Next() {
    if (m_entriesRead == m_count) {
        return nullptr;
    }
    QuickStreamHelper::ReadUTF8(*m_stream, m_entry.dirPath);
    QuickStreamHelper::ReadUTF8(*m_stream, m_entry.fileName);
    m_entry.sourceSize = QuickStreamHelper::ReadUInt(*m_stream);
    const uint32_t compressSize = QuickStreamHelper::ReadUInt(*m_stream);

    // Deducted before the buffer grows, so a corrupt block size ends in an exception instead of a
    // large allocation.
    m_bytesLeft -= kEntryIntegersSize + std::ssize(m_entry.dirPath) + std::ssize(m_entry.fileName) + compressSize;
    if (m_bytesLeft < 0) {
        throw runtime::IoError("The package ends early");
    }
    if (compressSize > m_buffer.size()) {
        m_buffer.resize(FixLength(compressSize));
    }
    const std::span<uint8_t> block(m_buffer.data(), compressSize);
    QuickStreamHelper::ReadBytes(*m_stream, block);
    // Assigned after any growth, because a resize can move the buffer and leave an older span
    // dangling.
    m_entry.block = block;
    m_sourceTotal += m_entry.sourceSize;
    ++m_entriesRead;
    return &m_entry;
}

std::string LuaPackageReader::DescribeSize(std::string_view packageName) const {
    // The total adds up the sizes that the entries declare, so 1572864 bytes are shown as 1.5
    // whether or not anything was decompressed.
    const float mebibytes = static_cast<float>(m_sourceTotal) / 1024 / 1024;
    return std::string(packageName) + "占据内存" + runtime::ToText(mebibytes) + "MB";
}

int64_t LuaPackageReader::FixLength(int64_t length) {
    if (length < 3) {
        return 2;
    }
    // Rounding up to a power of two spares reallocations when blocks get slightly larger: 3 gives
    // 8, and 100 gives 128. Above 2^30 the exact length is used.
    return length > 1 << 30 ? length : std::max<int64_t>(8, std::bit_ceil(static_cast<uint32_t>(length)));
}

LuaPackageWriter::LuaPackageWriter(std::ostream& stream, uint32_t count) : m_stream(stream) {
    QuickStreamHelper::WriteUInt(m_stream, count);
}

void LuaPackageWriter::Add(std::string dirPath, std::string fileName, std::span<const uint8_t> content, int level) {
    const std::vector<uint8_t> block = CompressBlock(content, level);
    // The cast cannot truncate, because `CompressBlock` has already refused content above the LZ4
    // limit.
    Add({std::move(dirPath), std::move(fileName), static_cast<uint32_t>(content.size()), block});
}

// The order of the fields must match the reads in `LuaPackageReader::Next`.
void LuaPackageWriter::Add(const LuaPackageEntry& entry) {
    QuickStreamHelper::WriteUTF8(m_stream, entry.dirPath);
    QuickStreamHelper::WriteUTF8(m_stream, entry.fileName);
    QuickStreamHelper::WriteUInt(m_stream, entry.sourceSize);
    QuickStreamHelper::WriteUInt(m_stream, static_cast<uint32_t>(entry.block.size()));
    QuickStreamHelper::WriteBytes(m_stream, entry.block);
}

}  // namespace ZUroz
