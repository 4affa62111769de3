#pragma once

#include "runtime/particles/EmitterPose.h"
#include "runtime/particles/ParticleRenderer.h"

namespace runtime::particles {

/// Computes for the mesh builder where each particle lies in world space and how it is turned and scaled, according to
/// the renderer's mode and alignment. An instance serves one render by one camera.
class Placement {
public:
    /// Three axes in world space. Seen from the front, `right` points right, `up` up and `forward` away.
    struct Axes {
        Vec3 right{1, 0, 0}, up{0, 1, 0}, forward{0, 0, 1};
        Vec3 Apply(Vec3 v) const { return right * v.x + up * v.y + forward * v.z; }
    };
    /// The space of one particle. The lengths of the axes are its size.
    struct Frame {
        Vec3 center;
        Axes axes;
    };

    Placement(const ParticleRenderer& renderer, const ParticleSettings& settings, const Camera& camera);

    /// If false, the `velocity` arguments below are not read.
    bool NeedsVelocity() const { return stretched_ || alignment_ == ParticleRenderer::Alignment::Velocity; }
    // The arguments of these three are in the simulation space.
    /// The distance along the camera's axis.
    float DepthOf(Vec3 position) const { return Dot(pose_.toWorld.AffinePoint(position) - eye_, view_.forward); }
    /// The frame of a quad that extends from -0.5 to 0.5 in x and y.
    Frame OfQuad(Vec3 position, Vec3 velocity, Vec3 size, Vec3 rotation) const;
    Frame OfMesh(Vec3 position, Vec3 velocity, Vec3 size, Vec3 rotation) const;

private:
    Axes AxesAt(Vec3 center, Vec3 velocity) const;
    Frame Stretched(Vec3 head, Vec3 velocity, Vec3 size) const;
    /// Scales a size in world units so that it lies within the renderer's limits on the screen.
    Vec3 Limited(Vec3 size, Vec3 center) const;

    const EmitterPose pose_;
    bool stretched_ = false;
    ParticleRenderer::Alignment alignment_ = ParticleRenderer::Alignment::World;
    Axes shared_;  // The axes of all particles, unless they face the camera's position or follow their velocity.
    Vec3 pivot_;
    bool hasPivot_ = false;

    Vec3 eye_;
    Axes view_;
    bool orthographic_ = false;
    float smallest_ = 0, largest_ = 0;  // The size limits in world units, at a depth of 1.

    Vec3 cameraVelocity_;
    float lengthScale_ = 0, velocityScale_ = 0;
};

}  // namespace runtime::particles
