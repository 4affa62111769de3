// The parts of the extra pack, behind their tag.

#include "fuzz/Driver.h"
#include "fuzz/resources/UnpackedFolder.h"
#include "resources/update/ChannelHelper.h"

static const FuzzTarget extraPackTarget("ExtraPack", [](std::span<const uint8_t> bytes) {
    CheckUnpackedFolder(bytes, &LightQz::ChannelHelper::UnZipFromFileParallel);
});
