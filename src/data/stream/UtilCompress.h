#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "data/stream/MemoryBuffer.h"
#include "data/stream/ZlibBaseStreamNew.h"

namespace LightQz {

/// Compresses and decompresses whole buffers with zlib. Data in another format throws ZlibError, trailing bytes are
/// ignored, and truncated data gives a partial result. Decompression writes directly into the result, without an
/// intermediate buffer.
class UtilCompress {
public:
    /// Returns a zlib stream at the highest compression level.
    static std::vector<uint8_t> CompressInZlib(std::span<const uint8_t> bytesToCompress);
    static std::vector<uint8_t> Compress(std::span<const uint8_t> bytes, ZlibStreamFlavor flavor, int32_t level);

    static std::vector<uint8_t> DecompressFromZlib(std::vector<uint8_t> bytesToDecompress);
    /// Inflates all of `compressed`, regardless of its position, and leaves its bytes unchanged. A result of more than
    /// `maxSize` bytes throws ZlibError. `isTruncated` receives whether the data ends early.
    static MemoryBuffer GetUncomprocessStreamFromZlib(MemoryBuffer& compressed,
                                                      ZlibStreamFlavor flavor = ZlibStreamFlavor::ZLIB,
                                                      std::size_t maxSize = MemoryBuffer::kMaxSize,
                                                      bool* isTruncated = nullptr);
};

}  // namespace LightQz
