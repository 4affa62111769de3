// Compares reading numbers from a stream with copying them from memory, and inflating a file with calling zlib
// directly.

#include <zlib.h>

#include <cstring>
#include <vector>

#include "bench/Ratio.h"
#include "data/stream/RuvoStream.h"
#include "data/stream/UtilCompress.h"

using LightQz::RuvoStream;

namespace {

constexpr int kCount = 16384;

std::vector<uint8_t> Content() {
    std::vector<uint8_t> bytes(kCount * 4);
    for (uint32_t i = 0, state = 1; i < bytes.size(); ++i) {
        state = state * 1664525 + 1013904223;
        bytes[i] = static_cast<uint8_t>(state >> 28);
    }
    return bytes;
}

/// Keeps the compiler from replacing the loop by one copy of the whole array.
template <class T>
void Use(T value) {
    asm volatile("" : : "r"(value));
}

}  // namespace

int main() {
    const std::vector<uint8_t> bytes = Content();
    RuvoStream stream(bytes, true);
    bool met = WithinRatio(
        "Reading ints from a stream", 1.5,
        [&] {
            stream.Seek(0);
            for (int i = 0; i < kCount; ++i) {
                Use(stream.ReadInt());
            }
        },
        [&] {
            const uint8_t* from = bytes.data();
            for (int i = 0; i < kCount; ++i) {
                int32_t value;
                std::memcpy(&value, from, sizeof(value));
                from += sizeof(value);
                Use(value);
            }
        });

    const std::vector<uint8_t> packed = LightQz::UtilCompress::CompressInZlib(bytes);
    met &= WithinRatio(
        "Inflating a stream", 1.1,
        [&] {
            RuvoStream compressed(packed, true);
            compressed.UncompressFromZip();
        },
        [&] {
            std::vector<uint8_t> plain(bytes.size());
            uLongf size = plain.size();
            uncompress(plain.data(), &size, packed.data(), packed.size());
        });
    return met ? 0 : 1;
}
