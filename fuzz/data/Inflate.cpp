// Inflates data in both formats, at once and in small pieces. Both results must be equal.

#include <algorithm>
#include <cstdlib>

#include "data/stream/UtilCompress.h"
#include "fuzz/Driver.h"

using LightQz::MemoryBuffer;

// Decompresses the input twice, first with one call and then through a reader that fills a
// 100-byte buffer, and aborts if the two outputs differ.
static const FuzzTarget fuzzInflate("Inflate", [](std::span<const uint8_t> bytes) {
    using LightQz::ZlibStreamFlavor;
    // A zlib stream commonly starts with 0x78; other input, even empty, is taken as raw deflate.
    const auto flavor = !bytes.empty() && bytes[0] == 0x78 ? ZlibStreamFlavor::ZLIB : ZlibStreamFlavor::DEFLATE;
    MemoryBuffer compressed({bytes.begin(), bytes.end()});
    const std::vector<uint8_t> whole = LightQz::UtilCompress::GetUncomprocessStreamFromZlib(compressed, flavor).Take();

    // Both passes share this buffer, so the second must start again at its first byte.
    compressed.SetPosition(0);
    LightQz::ZlibBaseStreamNew reader(compressed, LightQz::CompressionMode::Decompress, flavor);
    std::vector<uint8_t> pieces, piece(100);
    while (const uint32_t read = reader.Read(piece)) {
        pieces.insert(pieces.end(), piece.begin(), piece.begin() + read);
    }
    if (pieces != whole) {
        std::abort();
    }
});
