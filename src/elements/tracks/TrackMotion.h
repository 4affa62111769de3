#pragma once

#include "elements/records/ElementGlobalData.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/math/MathEx.h"

// The steps that flights, charges, knock-backs and drops have in common.

namespace LightQz::TrackMotion {

/// Whether tracks move along z. In the other game types they stay in the x-y plane.
inline bool MovesInDepth() {
    return GlobalConfig::Is3DGame();
}

/// The distance that a speed covers in one frame, within the limits of a step.
inline float StepLength(float speed, float fDTime) {
    return MathEx::ClampNumber(speed * fDTime, ELEMENT_GLOBAL_DATA::s_vMinOffset, ELEMENT_GLOBAL_DATA::s_vMaxOffset);
}

/// Moves `from` by `length` along the unit vector `direction`. No coordinate passes that of `to`.
inline runtime::Vec3 Advance(runtime::Vec3 from, runtime::Vec3 to, runtime::Vec3 direction, float length) {
    const auto axis = [length](float start, float end, float component) {
        const float moved = start + length * component;
        return component > 0 ? MathEx::Min(moved, end) : MathEx::Max(moved, end);
    };
    return {axis(from.x, to.x, direction.x), axis(from.y, to.y, direction.y), axis(from.z, to.z, direction.z)};
}

/// One frame's step from `from` straight towards `to`.
inline runtime::Vec3 StepTowards(runtime::Vec3 from, runtime::Vec3 to, float speed, float fDTime) {
    return Advance(from, to, runtime::Normalize(to - from), StepLength(speed, fDTime));
}

inline float SquaredDistanceXZ(runtime::Vec3 a, runtime::Vec3 b) {
    return MathEx::FastDistance(a.x, a.z, b.x, b.z);
}

inline float SquaredDistanceXY(runtime::Vec3 a, runtime::Vec3 b) {
    return MathEx::FastDistance(a.x, a.y, b.x, b.y);
}

/// The facing in degrees from one point to another on the ground plane.
inline float YawTowards(runtime::Vec3 from, runtime::Vec3 to) {
    return MathEx::CalYRotateDirectionByVector3DXZ(to, from) * runtime::kRadToDeg;
}

/// A random point in the box between two corners.
inline runtime::Vec3 RandomBetween(runtime::Vec3 a, runtime::Vec3 b) {
    return {MathEx::RandomMinMax(a.x, b.x), MathEx::RandomMinMax(a.y, b.y), MathEx::RandomMinMax(a.z, b.z)};
}

}  // namespace LightQz::TrackMotion
