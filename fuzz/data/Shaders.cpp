// Reads the properties of stored shaders, and the table of property numbers that stored materials use.

#include "data/shader/SHADERPROPERTY.h"
#include "data/shader/ShaderManager.h"
#include "data/stream/RuvoStream.h"
#include "fuzz/Driver.h"

static const FuzzTarget fuzzShaders("Shaders", [](std::span<const uint8_t> bytes) {
    LightQz::RuvoStream stream(std::vector<uint8_t>(bytes.begin(), bytes.end()), true);
    if (stream.ReadBool()) {
        LightQz::SHADERPROPERTY().Load(stream);
    } else {
        LightQz::ShaderManager().ReadPropertyData(stream);
    }
});
