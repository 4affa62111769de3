#pragma once

#include <memory>

#include "runtime/animation/ClipPlayer.h"

namespace LightQz {

class AnimationClipData;
class AnimationCurveData;
class AnimationData;
class AnimationStateData;
class RuvoStream;

/// Turns stored animations into the runtime's. Main thread only.
class AnimationDataParseUtil {
public:
    /// Reads one stored clip and converts it. Throws ArgumentError for a curve of a component type that is not known.
    static runtime::AnimationClip* LoadAnimationToClipByStream(RuvoStream& stream, int32_t version);
    /// Null for null. Throws as above.
    static runtime::AnimationClip* TransToAnimationClip(const AnimationClipData* clipData);
    static runtime::AnimationCurve TransToAnimationCurve(const AnimationCurveData& curveData);

    /// A state without a clip; null for null.
    static std::unique_ptr<runtime::ClipPlayer::State> TransToAnimationState(const AnimationStateData* stateData);
    /// Gives the player the settings and the first clip of each state. The runtime's players animate whether anybody
    /// sees it or not, and in step with the frame.
    static runtime::ClipPlayer& TransToAnimation(runtime::ClipPlayer& anim, const AnimationData& anmData);
};

}  // namespace LightQz
