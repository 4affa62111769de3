#include "render/camera/CameraFrustum.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "runtime/graphics/Camera.h"
#include "runtime/scene/Node.h"

namespace LightQz {

using runtime::Camera;
using runtime::Vec2;
using runtime::Vec3;

namespace {

/// The unit normal points into the frustum.
struct FrustumPlane {
    Vec3 normal;
    float offset = 0;

    float Distance(Vec3 point) const { return Dot(normal, point) + offset; }
};

runtime::Ref<Camera> s_frustumCamera;
std::array<FrustumPlane, 6> s_frustumPlanes;  // left, right, bottom, top, near, far

/// The rectangle that an orthographic camera sees.
struct VisibleRect {
    explicit VisibleRect(const Camera& camera) {
        const Vec3 position = camera.Transform().Position();
        const Vec3 toCorner = camera.ViewportToWorld({1, 1, 0}) - position;
        center = {position.x, position.y};
        half = {toCorner.x, toCorner.y};
        min = center - half;
        max = center + half;
    }

    Vec2 center, half, min, max;
};

}  // namespace

eIntersection IntersectionType::ToType(int32_t value) {
    return value == 1 || value == 2 ? static_cast<eIntersection>(value) : eIntersection::None;
}

void CameraFrustumCuller::Initialization(Camera* camera) {
    SetCamera(camera);
    s_frustumPlanes = {};
}

void CameraFrustumCuller::SetCamera(Camera* camera) {
    s_frustumCamera = camera;
}

void CameraFrustumCuller::Update() {
    const Camera* camera = s_frustumCamera.Get();
    if (camera == nullptr) {
        return;
    }
    const runtime::Transform& transform = camera->Transform();
    const Vec3 position = transform.Position();
    const Vec3 forward = transform.Forward();
    const float cotangent = 1 / std::tan(camera->fieldOfView / 2 * runtime::kDegToRad);
    const Vec3 right = transform.Right() * (cotangent / camera->Aspect());
    const Vec3 up = transform.Up() * cotangent;

    const auto through = [position](Vec3 direction) {
        const Vec3 normal = Normalize(direction);
        return FrustumPlane{normal, -Dot(normal, position)};
    };
    const float depth = Dot(forward, position);
    s_frustumPlanes = {through(forward + right),
                       through(forward - right),
                       through(forward + up),
                       through(forward - up),
                       FrustumPlane{forward, -depth - camera->nearClip},
                       FrustumPlane{-forward, depth + camera->farClip}};
}

bool CameraFrustumCuller::IsInFrustumAABB(Vec3 center, Vec3 extents) {
    const Vec3 min = center - extents;
    const Vec3 max = center + extents;
    return std::ranges::none_of(s_frustumPlanes, [&](const FrustumPlane& plane) {
        const Vec3 deepest = Max(Scale(min, plane.normal), Scale(max, plane.normal));
        return deepest.x + deepest.y + deepest.z + plane.offset < 0;
    });
}

bool CameraFrustumCuller::IsInFrustumSphere(Vec3 center, Vec3 extents) {
    const float radius = std::max({extents.x, extents.y, extents.z});
    return std::ranges::none_of(s_frustumPlanes,
                                [&](const FrustumPlane& plane) { return plane.Distance(center) <= radius; });
}

eIntersection CameraFrustumHandler::Is2DPointInFrustum(const Camera& camera, float x, float y) {
    const VisibleRect view(camera);
    const bool inside = view.min.x < x && x < view.max.x && view.min.y < y && y < view.max.y;
    return inside ? eIntersection::Full : eIntersection::None;
}

eIntersection CameraFrustumHandler::Is2DRectInFrustum(const Camera& camera, float x, float y, float halfWidth,
                                                      float halfHeight) {
    const VisibleRect view(camera);
    const Vec2 min{x - halfWidth, y - halfHeight};
    const Vec2 max{x + halfWidth, y + halfHeight};
    if (view.max.y <= min.y || view.min.x >= max.x || view.max.x <= min.x || view.min.y >= max.y) {
        return eIntersection::None;
    }
    const bool sticksOut = view.min.x > min.x || view.max.x < max.x || view.min.y > min.y || view.max.y < max.y;
    return sticksOut ? eIntersection::Intersect : eIntersection::Full;
}

eIntersection CameraFrustumHandler::Is2DCycleInFrustum(const Camera& camera, float x, float y, float radius) {
    const VisibleRect view(camera);
    const Vec2 away{std::abs(x - view.center.x), std::abs(y - view.center.y)};
    if (away.x < view.half.x - radius && away.y < view.half.y - radius) {
        return eIntersection::Full;
    }
    const Vec2 outside{std::max(away.x - view.half.x, 0.0f), std::max(away.y - view.half.y, 0.0f)};
    return Dot(outside, outside) < radius * radius ? eIntersection::Intersect : eIntersection::None;
}

}  // namespace LightQz
