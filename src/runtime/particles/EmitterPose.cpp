/*
 * Resolves a transform and the main module's settings into one finite pose and the matrices that
 * go with it. The scaling mode is settled first, because the matrices are built from the resulting
 * `scale`. World simulation scales on the way in, through `fromEmitter`, and local simulation on
 * the way out, through `toWorld`.
 */
#include "runtime/particles/EmitterPose.h"

#include "runtime/particles/ParticleMath.h"
#include "runtime/scene/Transform.h"

namespace runtime::particles {

EmitterPose::EmitterPose(const Transform& transform, const MainModule& main)
    : simulatesInWorld(main.simulationSpace == ParticleSpace::World), position(Bounded(transform.Position())) {
    const Quat turn = transform.Rotation();
    rotation = Normalize(Quat{Bounded(turn.x), Bounded(turn.y), Bounded(turn.z), Bounded(turn.w)});
    switch (main.scalingMode) {
        case MainModule::Scaling::Local: scale = Bounded(transform.LocalScale()); break;
        case MainModule::Scaling::Shape: shapeScale = Bounded(transform.Scale()); break;
        default: scale = Bounded(transform.Scale()); break;
    }

    // A mirroring scale must not reverse gravity, so `fromWorld` cancels the signs of the scale.
    const Mat4 unrotate = Trs({}, Inverse(rotation), {1, 1, 1});
    const Vec3 size = Abs(scale);
    if (simulatesInWorld) {
        fromEmitter = Trs(position, rotation, scale);
        fromWorld = Trs({}, rotation, size) * unrotate;
        speedScale = (size.x + size.y + size.z) / 3;
    } else {
        const Vec3 signs{std::copysign(1.0f, scale.x), std::copysign(1.0f, scale.y), std::copysign(1.0f, scale.z)};
        // With a y scale of -2 and no rotation, a gravity of -10 becomes +10 here, and `toWorld`
        // turns it into -20, still downwards.
        fromWorld = Trs({}, kNoRotation, signs) * unrotate;
        toWorld = Trs(position, rotation, scale);
    }
}

}  // namespace runtime::particles
