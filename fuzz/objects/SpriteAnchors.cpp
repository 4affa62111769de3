// The anchor and foot lists of sprite animations, such as "32_-64_0.5|0_0_0.5|". Each bar ends one record.

#include <algorithm>
#include <cstdlib>

#include "fuzz/Driver.h"
#include "objects/sprites/SpriteResource.h"

// Reads the input as both kinds of list and aborts unless the records match the bars in number.
// Anchors are counted directly, feet after they have been written back to text. Text behind the
// last bar must therefore yield no record.
static const FuzzTarget spriteAnchorsTarget("SpriteAnchors", [](std::span<const uint8_t> bytes) {
    using namespace LightQz;
    const std::string text(bytes.begin(), bytes.end());
    std::vector<SPRITEFOOTINFO> feet;
    SPRITEFOOTINFO::StringToDataList(text, feet);
    const std::string written = SPRITEFOOTINFO::DataListToString(feet);
    std::vector<SPRITEEXDATA> anchors;
    SPRITEEXDATA::StringToDataList(text, anchors);
    const auto records = std::count(text.begin(), text.end(), '|');
    if (std::ssize(anchors) != records || std::count(written.begin(), written.end(), '|') != records) {
        std::abort();
    }
});
