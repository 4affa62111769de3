/*
 * Works out where each particle's quad or mesh lies in world space, as a centre and three scaled
 * axes. The constructor gathers what all particles share: the emitter's pose, the camera, the size
 * limits and, where possible, the axes. OfQuad, OfPlainQuad and OfMesh then combine this with the
 * position, size and rotation of one particle. The fourth component of a centre carries its depth
 * along the view direction, which Limited uses to turn viewport fractions into world sizes.
 */
#include "runtime/particles/Placement.h"

#include <algorithm>

#include "runtime/graphics/Camera.h"

namespace runtime::particles {
namespace {

using Axes = Placement::Axes;

Axes AxesOf(Quat rotation) {
    return {Wide(rotation * Vec3{1, 0, 0}), Wide(rotation * Vec3{0, 1, 0}), Wide(rotation * Vec3{0, 0, 1})};
}

/// Axes with the given unit `forward` whose second axis is as close to `up` as possible.
Axes LookingAlong(Vec3 forward, Vec3 up = {0, 1, 0}) {
    // If up and forward are parallel, their cross product vanishes and the x axis steps in. With
    // up along y and forward along z, right is x.
    const Vec3 right = DirectionOr(Cross(up, forward), {1, 0, 0});
    return {Wide(right), Wide(Cross(forward, right)), Wide(forward)};
}

/// Turns `from` towards `to`, and `to` with it.
void TurnPair(Float4& from, Float4& to, float radians) {
    // A NaN angle fails this comparison too, and leaves the axes as they are.
    if (std::abs(radians) > 0) {
        const float sine = std::sin(radians), cosine = std::cos(radians);
        // Both results need the old vectors, so the first is held back until the second is
        // computed. A quarter turn puts from where to was, and to at the opposite of from.
        const Float4 turned = from * cosine + to * sine;
        to = to * cosine - from * sine;
        from = turned;
    }
}

/// Applies Euler angles in radians within the axes, and then scales each axis.
Axes TurnedAndScaled(Axes axes, Vec3 rotation, Float4 size) {
    // The order matters: each turn works on the axes that the previous one left, y first, then x,
    // then z. The size comes last, so it stretches along the turned axes.
    TurnPair(axes.forward, axes.right, rotation.y);
    TurnPair(axes.up, axes.forward, rotation.x);
    TurnPair(axes.right, axes.up, rotation.z);
    return {axes.right * size[0], axes.up * size[1], axes.forward * size[2]};
}

}  // namespace

Placement::Placement(const ParticleRenderer& renderer, const ParticleSettings& settings, const Camera& camera)
    : pose_(renderer.Transform(), settings.main),
      scale_(Wide(pose_.scale)),
      stretched_(renderer.renderMode == ParticleRenderer::Mode::Stretch),
      pivot_(Wide(Bounded(renderer.pivot))),
      eye_(Bounded(camera.Transform().Position())),
      viewUp_(Bounded(camera.Transform().Up())),
      viewForward_(Bounded(camera.Transform().Forward())),
      orthographic_(camera.orthographic),
      cameraVelocity_(Bounded(camera.Velocity() * renderer.cameraVelocityScale)),
      lengthScale_(Bounded(renderer.lengthScale)),
      velocityScale_(Bounded(renderer.velocityScale)) {
    using Mode = ParticleRenderer::Mode;
    using Alignment = ParticleRenderer::Alignment;

    // Stores the component along the view direction as the fourth one, measured from the eye for
    // the origin. A particle's depth thus comes out of the same sum as its position: an origin at
    // depth 10 and an offset of 2 along the view give 12.
    const auto withDepth = [this](Vec3 v, Vec3 from = {}) { return Wide(v, Dot(v - from, viewForward_)); };
    const Mat4& toWorld = pose_.toWorld;
    toWorld_ = {withDepth(toWorld.AffinePoint({}), eye_),
                {withDepth(toWorld.Direction({1, 0, 0})), withDepth(toWorld.Direction({0, 1, 0})),
                 withDepth(toWorld.Direction({0, 0, 1}))}};

    // This is the visible width at distance 1 in perspective, or the whole width in an
    // orthographic view. A matrix entry of 2 gives 1, so a maximum of 0.5 allows a size of 5 at
    // distance 10.
    const float viewportWidth = Bounded(2 / std::abs(camera.Projection().At(0, 0)));
    largest_ = Within(renderer.maxParticleSize, 0, kLargestValue) * viewportWidth;
    // Capped by the maximum, so that the range in Limited is never reversed.
    smallest_ = std::min(Within(renderer.minParticleSize, 0, 1) * viewportWidth, largest_);

    const bool alignedAtBirth = settings.shape.enabled && settings.shape.alignToDirection;
    if (renderer.renderMode == Mode::HorizontalBillboard) {
        shared_ = LookingAlong({0, -1, 0}, {0, 0, 1});
    } else if (renderer.renderMode == Mode::VerticalBillboard) {
        // Dropping the height of the view direction lets the billboard turn about the vertical
        // only. A camera looking straight up or down leaves no direction, so z is used.
        shared_ = LookingAlong(DirectionOr({viewForward_.x, 0, viewForward_.z}, {0, 0, 1}));
    } else if (alignedAtBirth) {
        // The particles' rotations already point them along their start directions in the simulation space.
        shared_ = pose_.simulatesInWorld ? Axes() : AxesOf(pose_.rotation);
    } else {
        // The fixed billboard modes and alignment at birth take precedence, so the renderer's
        // alignment is adopted only here. For Facing and Velocity, AxesAt works out the axes for
        // each particle instead of using shared_.
        alignment_ = renderer.alignment;
        if (alignment_ != Alignment::World) {
            shared_ = alignment_ == Alignment::Local ? AxesOf(pose_.rotation) : LookingAlong(viewForward_, viewUp_);
        }
    }
    if (renderer.renderMode == Mode::Mesh && renderer.ParticleMesh()) {
        // Makes the pivot count in multiples of the mesh's own size: 0.5 on a mesh 2 wide moves it
        // by 1 before the particle's size applies.
        pivot_ *= Wide(Bounded(renderer.ParticleMesh()->Bounds().Size()));
    }
    const bool tilts = alignedAtBirth || settings.main.startRotation.separateAxes ||
                       (settings.rotationOverLifetime.enabled && settings.rotationOverLifetime.values.separateAxes);
    // These conditions match what OfPlainQuad leaves out: stretching, turns about x and y, a pivot
    // and axes that differ between particles. A new feature of OfQuad may need a condition here.
    plain_ = !stretched_ && !tilts && renderer.pivot == Vec3() && alignment_ != Alignment::Facing &&
             alignment_ != Alignment::Velocity;
}

Axes Placement::AxesAt(Float4 center, Vec3 velocity) const {
    if (alignment_ == ParticleRenderer::Alignment::Facing) {
        return LookingAlong(DirectionOr(Xyz(center) - eye_, viewForward_), viewUp_);
    }
    if (alignment_ == ParticleRenderer::Alignment::Velocity) {
        return LookingAlong(DirectionOr(pose_.toWorld.Direction(velocity), {0, 0, 1}));
    }
    return shared_;
}

Float4 Placement::Limited(Float4 size, float depth) const {
    const float distance = orthographic_ ? 1 : std::abs(depth);
    const float extent = std::max(std::abs(size[0]), std::abs(size[1]));
    // The test for zero also keeps the division below from dividing by zero.
    if ((extent >= smallest_ * distance && extent <= largest_ * distance) || extent == 0) [[likely]] {
        return size;
    }
    // Scales all axes alike, so proportions survive. With a limit of 0.5 at depth 4, a size of (4,
    // 2, 1) has extent 4 and becomes (2, 1, 0.5).
    return Wide(Bounded(Xyz(size) / extent)) * Within(extent, smallest_ * distance, largest_ * distance);
}

Placement::Frame Placement::Stretched(Float4 head, Vec3 velocity, Float4 size) const {
    const Vec3 apparent = pose_.toWorld.Direction(velocity) - cameraVelocity_;
    const Vec3 backwards = -DirectionOr(apparent, viewUp_);
    // The dot product is the apparent speed. Size 1, length scale 2, speed 3 and velocity scale
    // 0.5 give 2 + 1.5 = 3.5.
    const float length = std::abs(size[1]) * lengthScale_ + Bounded(-Dot(apparent, backwards)) * velocityScale_;
    const Vec3 sight = orthographic_ ? viewForward_ : DirectionOr(Xyz(head) - eye_, viewForward_);
    // Perpendicular to both the line of sight and the motion, so the streak turns its broad side
    // to the viewer. Motion straight along the sight falls back to the view's up.
    const Vec3 across = DirectionOr(Cross(sight, backwards), viewUp_);
    const Axes axes{Wide(backwards * length), Wide(across * size[0]), Wide(Cross(backwards, across) * size[2])};
    // The pivot's y runs along the velocity and its x across it.
    return {head + axes.Apply(Float4{0.5f - pivot_[1], pivot_[0], pivot_[2], 0}), axes};
}

Placement::Frame Placement::OfQuad(Float4 position, Vec3 velocity, Float4 size, Vec3 rotation) const {
    const Float4 center = CenterOf(position);
    // The limits are world sizes, so the node's scale has to be applied first.
    size = Limited(size * scale_, center[3]);
    if (stretched_) {
        return Stretched(center, velocity, size);
    }
    // A positive angle turns a billboard clockwise.
    const Axes axes = TurnedAndScaled(AxesAt(center, velocity), {rotation.x, rotation.y, -rotation.z}, size);
    return {center + axes.Apply(pivot_), axes};
}

Placement::Frame Placement::OfPlainQuad(Float4 position, Float4 size, float angle) const {
    const Float4 center = CenterOf(position);
    size = Limited(size * scale_, center[3]);
    Float4 right = shared_.right, up = shared_.up;
    // The sign is reversed as in OfQuad, so that a particle turns the same way on either path.
    TurnPair(right, up, -angle);
    return {center, {right * size[0], up * size[1]}};
}

Placement::Frame Placement::OfMesh(Float4 position, Vec3 velocity, Float4 size, Vec3 rotation) const {
    const Float4 center = CenterOf(position);
    // The node's scale applies after the particle's rotation, so that a flattened effect stays flat while it spins.
    const Axes outer = TurnedAndScaled(AxesAt(center, velocity), {}, scale_);
    // The pivot is applied through these final axes, so it turns and grows with the particle.
    const Axes axes = TurnedAndScaled(outer, rotation, size);
    return {center + axes.Apply(pivot_), axes};
}

}  // namespace runtime::particles
