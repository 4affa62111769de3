// Reads stored animations, writes them, and converts them to clips.

#include "data/anim/AnimationData.h"
#include "data/anim/AnimationDataParseUtil.h"
#include "data/stream/RuvoStream.h"
#include "fuzz/Driver.h"

using namespace LightQz;

// Parses the input into animation data, saves it to a second stream, then converts each clip of
// each state and evaluates its curves. The saved bytes are compared with nothing; saving only has
// to finish.
static const FuzzTarget fuzzClips("Clips", [](std::span<const uint8_t> bytes) {
    runtime::UnloadUnusedAssets();  // removes the assets of the previous input
    runtime::ObjectTable::Collect();
    RuvoStream stream(std::vector<uint8_t>(bytes.begin(), bytes.end()), true);
    AnimationData data;
    data.Read(stream, 0, 0);
    RuvoStream written(MemoryBuffer(), false);
    data.Save(written, 0, 0);
    for (const auto& state : data._states) {
        for (const auto& clip : state->_clip) {
            const runtime::Ref<runtime::AnimationClip> made = AnimationDataParseUtil::TransToAnimationClip(clip.get());
            for (const auto& binding : made->Bindings()) {
                // The huge negative time makes At handle a point far before a curve's keys,
                // besides two ordinary times.
                for (const float time : {-1e30f, 0.5f, 3.0f}) {
                    binding.curve.At(time);
                }
            }
        }
    }
});
