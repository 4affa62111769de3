#pragma once

#include "runtime/math/Matrix.h"
#include "runtime/particles/ParticleModules.h"

namespace runtime {
class Transform;
}

namespace runtime::particles {

/// The placement of a particle system under its scaling mode, and the conversions into and out of the simulation space
/// that follow from it. All values are finite. The scale applies to sizes, velocities and gravity alike, so that a
/// scaled effect keeps its look.
struct EmitterPose {
    EmitterPose() = default;
    EmitterPose(const Transform& transform, const MainModule& main);

    bool simulatesInWorld = false;
    Vec3 position;
    Quat rotation = kNoRotation;
    Vec3 scale{1, 1, 1};
    Vec3 shapeScale{1, 1, 1};  // A further factor for start positions.

    Mat4 fromEmitter = kIdentity;  // From the emitter's space into the simulation space.
    Mat4 fromWorld = kIdentity;    // For velocities and accelerations that are given along the world's axes.
    Mat4 toWorld = kIdentity;      // From the simulation space.
    float speedScale = 1;          // The factor that `fromEmitter` applies to speeds, on average.
};

}  // namespace runtime::particles
