#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "data/stream/MemoryBuffer.h"
#include "data/stream/ZlibBaseStreamNew.h"

namespace LightQz {

/// Whole buffers through zlib. Data in another format throws ZlibError; what follows its end is ignored, and data that
/// is cut short gives what there is. Inflating goes from the compressed buffer straight into the result and needs no
/// memory besides.
class UtilCompress {
public:
    /// A zlib stream, as small as zlib can make it.
    static std::vector<uint8_t> CompressInZlib(std::span<const uint8_t> bytesToCompress);
    static std::vector<uint8_t> Compress(std::span<const uint8_t> bytes, ZlibStreamFlavor flavor, int32_t level);

    static std::vector<uint8_t> DecompressFromZlib(std::vector<uint8_t> bytesToDecompress);
    /// Inflates the whole of `compressed`, whatever its position, and leaves its bytes as they are.
    static MemoryBuffer GetUncomprocessStreamFromZlib(MemoryBuffer& compressed,
                                                      ZlibStreamFlavor flavor = ZlibStreamFlavor::ZLIB);
};

}  // namespace LightQz
