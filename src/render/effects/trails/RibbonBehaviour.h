#pragma once

#include <vector>

#include "render/effects/trails/EffectMaterilBehaviour.h"
#include "runtime/animation/Curve.h"
#include "runtime/animation/Gradient.h"

namespace LightQz {

/// One recorded point of a trail.
struct TronTrailSection {
    runtime::Vec3 point;
    runtime::Vec3 drawWidthDir;  // The unit direction across the ribbon.
    runtime::Vec3 moveWidthDir;  // The shake direction, for smoke trails.
    float time = 0;
};

/// What `TrailBehaviour` and `SmokeTrailBehaviour` share: it records the positions of its node and lays them out as a
/// strip, oldest first. A vertex's normal is its world point, and its tangent the width direction and the half width.
class RibbonBehaviour : public EffectMaterilBehaviour {
public:
    void CloneTo(RuvoBehaviour* other) const override;
    void Start() override;
    static void Describe(runtime::TypeInfo<RibbonBehaviour>& type);

    bool billBoard = false;
    float minVertexDistance = 0.1f;
    float Time = 0.5f;  // The life of a point in seconds.
    int32_t segementNum = 10;
    // These run from 0 at the newest point to 1 at the oldest.
    runtime::AnimationCurve width = runtime::AnimationCurve::Linear(0, 1, 1, 1);
    runtime::Gradient colors;
    bool AutoDestruct = false;
    bool UVForceExpand = true;
    float AutoResetDistance = 2;  // A jump of this length restarts the trail.

protected:
    /// Adds a point if the node has moved far enough. Returns false if it reset the trail instead.
    bool Itterate(float time);
    /// Drops old points and rewrites the strip. Returns false if nothing changed.
    bool UpdateTrail(float time);
    virtual void UpdateUVColor() = 0;
    virtual void Reset();

    std::vector<TronTrailSection> sections;
};

}  // namespace LightQz
