// Reads the light-map records of scene objects. Writing them must produce the same bytes.

#include <algorithm>

#include "data/light/LightmapInfo.h"
#include "data/stream/RuvoStream.h"
#include "fuzz/Driver.h"

using namespace LightQz;

// Reads records until the stream is used up, saves each one, and traps if the saved bytes differ
// from the input's complete records.
static const FuzzTarget fuzzLightMaps("LightMaps", [](std::span<const uint8_t> bytes) {
    RuvoStream stream(std::vector<uint8_t>(bytes.begin(), bytes.end()), true);
    RuvoStream written({}, false);
    while (stream.GetRest() > 0) {
        LightmapInfo info;
        info.Read(stream);
        info.Save(written);
    }
    const std::span<const uint8_t> copy = written.GetByteBuffer();
    // Rounds down to complete records, so a cut-off last one is not compared: with a length of 10,
    // 25 bytes give 20.
    const std::size_t whole = bytes.size() / LightmapInfo::Length() * LightmapInfo::Length();
    if (!std::equal(bytes.begin(), bytes.begin() + static_cast<std::ptrdiff_t>(whole), copy.begin())) {
        __builtin_trap();
    }
});
