// Pack descriptions, behind their header.

#include "resources/download/PackDescription.h"

#include "data/stream/RuvoStream.h"
#include "fuzz/Driver.h"

// Writes the header itself, so that the input need not spell it, then parses the whole; the result
// is dropped, as only surviving counts.
static const FuzzTarget packDescriptionTarget("PackDescription", [](std::span<const uint8_t> bytes) {
    using namespace LightQz;
    RuvoStream file({}, false);
    file.WriteString(PackDescription::PACK_DESC_HEADER);
    file.Write(bytes);
    RuvoStream stream(file.PopBuffer().Take(), true);
    PackDescription::Read(stream);
});
