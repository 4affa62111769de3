#pragma once

#include "objects/display/features/Feature.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

/// Stretches a body of the ball game against its direction of movement. It blends direction and speed towards their
/// targets and passes them to the body every frame.
class WarpFeature final : public Feature {
public:
    using Feature::Feature;

    void Update(double fTime, float fDTime) override;
    void CloneTo(LeakTracker* other, bool bShallowCopy) const override;

    /// Starts a blend over `accTime` seconds. It does not switch the warp on.
    void SetWarpParams(runtime::Vec2 dir, float speed, float accTime);
    /// After false, the warp stays on until it has slowed down.
    void ChangeWarpState(bool on);

    bool Enabled() const { return m_state.enabled; }
    /// What the body received last: the direction in x and y, the speed, and 1.
    runtime::Vec4 Params() const { return m_state.params; }

private:
    struct State {
        bool enabled = false;
        runtime::Vec4 params;
        float customSpeed = 0;  // the target while the warp is switched on
        float srcSpeed = 0, currentSpeed = 0, dstSpeed = 0;
        runtime::Vec3 srcDir, currentDir, dstDir;
        float accTime = 0.5f, currentTime = 0;
    };

    void BlendSpeedTo(float speed);

    State m_state;
};

}  // namespace LightQz
