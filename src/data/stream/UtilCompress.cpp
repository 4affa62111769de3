/*
 * Runs whole buffers through `ZlibBaseStreamNew`, in one write when compressing and in repeated
 * reads into a growing vector when inflating.
 */
#include "data/stream/UtilCompress.h"

#include <algorithm>

namespace LightQz {

std::vector<uint8_t> UtilCompress::CompressInZlib(std::span<const uint8_t> bytesToCompress) {
    return Compress(bytesToCompress, ZlibStreamFlavor::ZLIB, Z_BEST_COMPRESSION);
}

std::vector<uint8_t> UtilCompress::Compress(std::span<const uint8_t> bytes, ZlibStreamFlavor flavor, int32_t level) {
    MemoryBuffer compressed;
    ZlibBaseStreamNew compressor(compressed, CompressionMode::Compress, flavor, level);
    compressor.Write(bytes);
    // Must precede `Take`, since deflate holds back output until it is finished.
    compressor.Finish();
    return compressed.Take();
}

std::vector<uint8_t> UtilCompress::DecompressFromZlib(std::vector<uint8_t> bytesToDecompress) {
    MemoryBuffer compressed(std::move(bytesToDecompress));
    return GetUncomprocessStreamFromZlib(compressed).Take();
}

MemoryBuffer UtilCompress::GetUncomprocessStreamFromZlib(MemoryBuffer& compressed, ZlibStreamFlavor flavor,
                                                         std::size_t maxSize, bool* isTruncated) {
    compressed.SetPosition(0);
    ZlibBaseStreamNew decompressor(compressed, CompressionMode::Decompress, flavor);
    // Most files are compressed to between a quarter and a half of their size. For others the buffer is doubled.
    std::vector<uint8_t> result(std::min<std::size_t>(compressed.StoredLength() * 4 + 64, maxSize + 1));
    std::size_t size = 0;
    // A read of 0 bytes ends the loop, so the vector must always have room left; the growth below
    // sees to that.
    while (const uint32_t read = decompressor.Read(std::span(result).subspan(size))) {
        size += read;
        if (size > maxSize) {
            throw ZlibError("The data inflates to more than " + std::to_string(maxSize) + " bytes.");
        }
        if (size == result.size()) {
            // The extra byte above `maxSize` is what reveals an oversized result. With 100 stored
            // bytes and a limit of 1000, the vector grows from 464 to 928 to 1001, and filling the
            // last byte throws.
            const std::size_t capacity = size * 2 < maxSize ? size * 2 : maxSize + 1;
            result.reserve(capacity);  // `resize` alone could allocate twice as much
            result.resize(capacity);
        }
    }
    result.resize(size);
    if (isTruncated != nullptr) {
        *isTruncated = !decompressor.HasReachedEnd();
    }
    return MemoryBuffer(std::move(result));
}

}  // namespace LightQz
