// The clips of the floating texts: read, written again and played. The sample's "bytes/floatstring.bytes",
// inflated, is a valid input.

#include "data/stream/RuvoStream.h"
#include "fuzz/Driver.h"
#include "objects/overlays/floating/FloatStringResource.h"
#include "objects/overlays/floating/Image3DFloatStringEffect.h"

static const FuzzTarget fuzzFloatStringClips("FloatStringClips", [](std::span<const uint8_t> bytes) {
    using namespace LightQz;
    RuvoStream stream(std::vector<uint8_t>(bytes.begin(), bytes.end()), true);
    FloatStringClipData file;
    file.Read(stream, 1, 0);
    RuvoStream written(MemoryBuffer(), false);
    file.Save(written, 1, 0);
    for (const auto& clip : file.GetAnimationClipsData()) {
        Image3DFloatStringEffect effect;
        effect.SetFlowEffect({}, nullptr, eBoneName::eMax_Bone, {}, clip, eImage3DAlign::eAlign_Center);
        for (const float time : {0.0f, 0.5f, 4.9f}) {
            effect.UpdateProperty(time);
        }
    }
});
