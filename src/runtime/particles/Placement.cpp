#include "runtime/particles/Placement.h"

#include <algorithm>

#include "runtime/graphics/Camera.h"
#include "runtime/particles/ParticleMath.h"

namespace runtime::particles {
namespace {

using Axes = Placement::Axes;

Axes AxesOf(Quat rotation) {
    const Axes world;
    return {rotation * world.right, rotation * world.up, rotation * world.forward};
}

/// Axes with the given unit `forward` that are otherwise as close to `reference` as possible.
Axes LookingAlong(Vec3 forward, const Axes& reference) {
    const Vec3 right = DirectionOr(Cross(reference.up, forward), reference.right);
    return {right, Cross(forward, right), forward};
}

/// Turns `from` towards `to`, and `to` with it.
void TurnPair(Vec3& from, Vec3& to, float radians) {
    if (radians != 0) {
        const float sine = std::sin(radians), cosine = std::cos(radians);
        const Vec3 turned = from * cosine + to * sine;
        to = to * cosine - from * sine;
        from = turned;
    }
}

/// Applies Euler angles in radians within the axes, and then scales each axis.
inline Axes TurnedAndScaled(Axes axes, Vec3 rotation, Vec3 size) {
    if (rotation != Vec3()) {
        TurnPair(axes.forward, axes.right, rotation.y);
        TurnPair(axes.up, axes.forward, rotation.x);
        TurnPair(axes.right, axes.up, rotation.z);
    }
    return {axes.right * size.x, axes.up * size.y, axes.forward * size.z};
}

}  // namespace

Placement::Placement(const ParticleRenderer& renderer, const ParticleSettings& settings, const Camera& camera)
    : pose_(renderer.Transform(), settings.main),
      stretched_(renderer.renderMode == ParticleRenderer::Mode::Stretch),
      pivot_(Bounded(renderer.pivot)),
      hasPivot_(pivot_ != Vec3()),
      eye_(Bounded(camera.Transform().Position())),
      orthographic_(camera.orthographic),
      cameraVelocity_(Bounded(camera.Velocity() * renderer.cameraVelocityScale)),
      lengthScale_(Bounded(renderer.lengthScale)),
      velocityScale_(Bounded(renderer.velocityScale)) {
    using Mode = ParticleRenderer::Mode;
    using Alignment = ParticleRenderer::Alignment;

    const Axes view = AxesOf(camera.Transform().Rotation());
    view_ = {Bounded(view.right), Bounded(view.up), Bounded(view.forward)};
    const float viewportWidth = Bounded(2 / std::abs(camera.Projection().At(0, 0)));
    largest_ = Within(renderer.maxParticleSize, 0, kLargestValue) * viewportWidth;
    smallest_ = std::min(Within(renderer.minParticleSize, 0, 1) * viewportWidth, largest_);

    if (renderer.renderMode == Mode::HorizontalBillboard) {
        shared_ = {{1, 0, 0}, {0, 0, 1}, {0, -1, 0}};
    } else if (renderer.renderMode == Mode::VerticalBillboard) {
        const Vec3 level{view_.forward.x, 0, view_.forward.z};
        shared_ = LookingAlong(DirectionOr(level, {0, 0, 1}), {});
    } else if (settings.shape.enabled && settings.shape.alignToDirection) {
        // The particles' rotations already point them along their start directions in the simulation space.
        shared_ = pose_.simulatesInWorld ? Axes() : AxesOf(pose_.rotation);
    } else {
        alignment_ = renderer.alignment;
        if (alignment_ != Alignment::World) {
            shared_ = alignment_ == Alignment::Local ? AxesOf(pose_.rotation) : view_;
        }
    }
    if (renderer.renderMode == Mode::Mesh && renderer.mesh) {
        pivot_ = Scale(pivot_, Bounded(renderer.mesh->Bounds().Size()));
    }
}

inline Axes Placement::AxesAt(Vec3 center, Vec3 velocity) const {
    switch (alignment_) {
        case ParticleRenderer::Alignment::Facing: return LookingAlong(DirectionOr(center - eye_, view_.forward), view_);
        case ParticleRenderer::Alignment::Velocity:
            return LookingAlong(DirectionOr(pose_.toWorld.Direction(velocity), {0, 0, 1}), {});
        default: return shared_;
    }
}

inline Vec3 Placement::Limited(Vec3 size, Vec3 center) const {
    const float depth = orthographic_ ? 1 : std::max(Dot(center - eye_, view_.forward), 0.0f);
    const float extent = std::max(std::abs(size.x), std::abs(size.y));
    const float allowed = Within(extent, smallest_ * depth, largest_ * depth);
    if (allowed == extent || extent == 0) {
        return size;
    }
    return Vec3{size.x / extent, size.y / extent, Bounded(size.z / extent)} * allowed;
}

Placement::Frame Placement::Stretched(Vec3 head, Vec3 velocity, Vec3 size) const {
    const Vec3 apparent = pose_.toWorld.Direction(velocity) - cameraVelocity_;
    const Vec3 backwards = -DirectionOr(apparent, view_.up);
    const float length = std::abs(size.y) * lengthScale_ + Bounded(-Dot(apparent, backwards)) * velocityScale_;
    const Vec3 sight = orthographic_ ? view_.forward : DirectionOr(head - eye_, view_.forward);
    const Vec3 across = DirectionOr(Cross(sight, backwards), view_.up);
    const Axes axes{backwards * length, across * size.x, Cross(backwards, across) * size.z};
    // The pivot's y runs along the velocity and its x across it.
    return {head + axes.Apply({0.5f - pivot_.y, pivot_.x, pivot_.z}), axes};
}

Placement::Frame Placement::OfQuad(Vec3 position, Vec3 velocity, Vec3 size, Vec3 rotation) const {
    const Vec3 center = pose_.toWorld.AffinePoint(position);
    size = Limited(Scale(size, pose_.scale), center);
    if (stretched_) {
        return Stretched(center, velocity, size);
    }
    // A positive angle turns a billboard clockwise.
    const Axes axes = TurnedAndScaled(AxesAt(center, velocity), {rotation.x, rotation.y, -rotation.z}, size);
    return {hasPivot_ ? center + axes.Apply(pivot_) : center, axes};
}

Placement::Frame Placement::OfMesh(Vec3 position, Vec3 velocity, Vec3 size, Vec3 rotation) const {
    const Vec3 center = pose_.toWorld.AffinePoint(position);
    // The node's scale applies after the particle's rotation, so that a flattened effect stays flat while it spins.
    const Axes outer = TurnedAndScaled(AxesAt(center, velocity), {}, pose_.scale);
    const Axes axes = TurnedAndScaled(outer, rotation, Bounded(size));
    return {center + axes.Apply(pivot_), axes};
}

}  // namespace runtime::particles
