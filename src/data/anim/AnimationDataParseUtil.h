#pragma once

#include <memory>

#include "runtime/animation/ClipPlayer.h"

namespace LightQz {

class AnimationClipData;
class AnimationCurveData;
class AnimationData;
class AnimationStateData;
class RuvoStream;

/// Converts stored animation records to runtime objects. Main thread only.
class AnimationDataParseUtil {
public:
    /// Reads one stored clip and converts it.
    static runtime::AnimationClip* LoadAnimationToClipByStream(RuvoStream& stream, int32_t version);
    /// Returns null for null. A curve of an unknown component type is logged and left out.
    static runtime::AnimationClip* TransToAnimationClip(const AnimationClipData* clipData);
    static runtime::AnimationCurve TransToAnimationCurve(const AnimationCurveData& curveData);

    /// Returns a state that has no clip, or null for null.
    static std::unique_ptr<runtime::ClipPlayer::State> TransToAnimationState(const AnimationStateData* stateData);
    /// Applies the stored settings to the player and adds the first clip of each state.
    static runtime::ClipPlayer& TransToAnimation(runtime::ClipPlayer& anim, const AnimationData& anmData);
};

}  // namespace LightQz
