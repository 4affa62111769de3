#pragma once

#include "runtime/particles/EmitterPose.h"
#include "runtime/particles/ParticleMath.h"
#include "runtime/particles/ParticleRenderer.h"

namespace runtime::particles {

/// Computes for the mesh builder where each particle lies in world space and how it is turned and scaled, according to
/// the renderer's mode and alignment. An instance serves one render by one camera.
class Placement {
public:
    /// Three axes in world space. Seen from the front, `right` points right, `up` up and `forward` away.
    struct Axes {
        Float4 right{1, 0, 0, 0}, up{0, 1, 0, 0}, forward{0, 0, 1, 0};
        Float4 Apply(Float4 v) const { return right * v[0] + up * v[1] + forward * v[2]; }
    };
    /// The space of one particle. The lengths of the axes are its size.
    struct Frame {
        Float4 center;
        Axes axes;
    };

    Placement(const ParticleRenderer& renderer, const ParticleSettings& settings, const Camera& camera);

    /// True for the most common effects: all quads share their axes, turn only about z and have no pivot.
    bool IsPlain() const { return plain_; }

    // The arguments of the following functions are in the simulation space.
    /// The distance along the camera's axis.
    float DepthOf(Float4 position) const { return CenterOf(position)[3]; }
    /// The frame of a quad that extends from -0.5 to 0.5 in x and y.
    Frame OfQuad(Float4 position, Vec3 velocity, Float4 size, Vec3 rotation) const;
    /// A faster `OfQuad` for a plain placement. It does not set the third axis.
    Frame OfPlainQuad(Float4 position, Float4 size, float angle) const;
    Frame OfMesh(Float4 position, Vec3 velocity, Float4 size, Vec3 rotation) const;

private:
    /// The position in world space, with the depth as its fourth value.
    Float4 CenterOf(Float4 position) const { return toWorld_.axes.Apply(position) + toWorld_.center; }
    Axes AxesAt(Float4 center, Vec3 velocity) const;
    Frame Stretched(Float4 head, Vec3 velocity, Float4 size) const;
    /// Scales a size in world units so that it lies within the renderer's limits on the screen.
    Float4 Limited(Float4 size, float depth) const;

    const EmitterPose pose_;
    Frame toWorld_;
    Float4 scale_;
    bool stretched_ = false;
    ParticleRenderer::Alignment alignment_ = ParticleRenderer::Alignment::World;
    Axes shared_;  // The axes of all particles, unless they face the camera's position or follow their velocity.
    Float4 pivot_;
    bool plain_ = false;

    Vec3 eye_;
    Vec3 viewUp_, viewForward_;
    bool orthographic_ = false;
    float smallest_ = 0, largest_ = 0;  // The size limits in world units, at a depth of 1.

    Vec3 cameraVelocity_;
    float lengthScale_ = 0, velocityScale_ = 0;
};

}  // namespace runtime::particles
