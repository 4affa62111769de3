// The version lists of the resource origin.

#include "resources/update/VersionList.h"

#include "fuzz/Driver.h"

// Views the input as text without copying it and chooses an item for 1. No item is a valid
// outcome, but an item with a negative size traps.
static const FuzzTarget versionListTarget("VersionList", [](std::span<const uint8_t> bytes) {
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    if (const auto item = LightQz::VersionList::ChooseDiff(text, 1)) {
        if (item->size_kb < 0 || item->CheckMD5(0, "")) {
            __builtin_trap();
        }
    }
});
