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
    compressor.Finish();
    return compressed.Take();
}

std::vector<uint8_t> UtilCompress::DecompressFromZlib(std::vector<uint8_t> bytesToDecompress) {
    MemoryBuffer compressed(std::move(bytesToDecompress));
    return GetUncomprocessStreamFromZlib(compressed).Take();
}

MemoryBuffer UtilCompress::GetUncomprocessStreamFromZlib(MemoryBuffer& compressed, ZlibStreamFlavor flavor) {
    compressed.SetPosition(0);
    ZlibBaseStreamNew decompressor(compressed, CompressionMode::Decompress, flavor);
    // Most files shrink to a quarter or a half; beyond that the room doubles.
    std::vector<uint8_t> result(std::min(compressed.StoredLength() * 4 + 64, MemoryBuffer::kMaxSize));
    std::size_t size = 0;
    while (const uint32_t read = decompressor.Read(std::span(result).subspan(size))) {
        size += read;
        if (size == result.size()) {
            result.resize(std::min<std::size_t>(size * 2, MemoryBuffer::kMaxSize + 1));
        }
    }
    result.resize(size);
    return MemoryBuffer(std::move(result));
}

}  // namespace LightQz
