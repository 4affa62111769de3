// The file of accompanying effects. The records that were read are written again.

#include "data/stream/RuvoStream.h"
#include "fuzz/Driver.h"
#include "objects/animevent/ConcomitantEffectData.h"
#include "objects/animevent/ConcomitantResource.h"

using namespace LightQz;

namespace {

// Loads the records into a static map, saves each one to an output stream that is not inspected,
// and clears the loaded data.
void ReadConcomitantFile(std::span<const uint8_t> bytes) {
    RuvoStream in(MemoryBuffer({bytes.begin(), bytes.end()}), true), out(MemoryBuffer(), false);
    try {
        ConcomitantResource::_LoadStream(in);
        for (const auto& [id, record] : ConcomitantEffectData::s_AlldicConcomitant()) {
            record->SaveData(out);
        }
    } catch (const runtime::Error&) {
    }
    // Stands outside the try block, so records loaded before a runtime::Error are cleared as well.
    ConcomitantResource::Clear();
}

const FuzzTarget kConcomitantFile("ConcomitantFile", ReadConcomitantFile);

}  // namespace
