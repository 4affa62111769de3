// Reads and plays merged effects, and reads the records that describe merged resources.

#include "data/anim/EffectCombineDataBeta.h"
#include "data/anim/MergerResourceData.h"
#include "fuzz/Driver.h"

using namespace LightQz;

// Reads an effect from the input, prepares it with shared materials, updates it at three times,
// then reads the same bytes as a MergerResourceData.
static const FuzzTarget fuzzMergedEffects("MergedEffects", [](std::span<const uint8_t> bytes) {
    static std::vector<runtime::Ref<runtime::Material>> materials;
    RuvoStream stream(std::vector<uint8_t>(bytes.begin(), bytes.end()), true);
    EffectCombineDataBeta effect;
    effect.Read(stream, 0);
    // The list is static, so later inputs reuse its materials and only a shortened list is
    // refilled to eight.
    while (materials.size() < 8) {
        materials.push_back(runtime::Make<runtime::Material>());
    }
    effect.InitCombineMat(materials);
    for (const float time : {-5.0f, 0.7f, 1e30f}) {
        effect.UpdateCombinedObject(time, materials);
    }
    stream.Seek(0);
    MergerResourceData().Read(stream, 0);
});
