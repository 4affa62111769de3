#pragma once

#include "runtime/core/Clock.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

/// The UI's clock, which ignores the time scale. Tweens, input timing and sprite animations read it. It is a component
/// only because UI data may name it as one.
class RealTime : public StreamDataBehaviour {
public:
    /// Seconds since the start, at the beginning of this frame.
    static double time() { return runtime::Time::UnscaledNow(); }
    /// The duration of the last frame in seconds.
    static float deltaTime() { return runtime::Time::UnscaledDelta(); }

    static void Describe(runtime::TypeInfo<RealTime>& type);
};

}  // namespace LightQz
