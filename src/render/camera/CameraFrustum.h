#pragma once

#include <cstdint>

#include "runtime/math/Vectors.h"

namespace runtime {
class Camera;
}

namespace LightQz {

enum class eIntersection : int32_t { None, Intersect, Full };

struct IntersectionType {
    static eIntersection ToType(int32_t value);
    static int32_t ToInt(eIntersection value) { return static_cast<int32_t>(value); }
};

/// The view frustum of the active scene camera, always taken as a perspective one. The render service updates it once
/// a frame. If the camera is destroyed, the planes stay as they were.
class CameraFrustumCuller {
public:
    static void Initialization(runtime::Camera* camera);
    static void SetCamera(runtime::Camera* camera);
    static void Update();

    /// True unless the box lies completely outside one plane.
    static bool IsInFrustumAABB(runtime::Vec3 center, runtime::Vec3 extents);
    /// True only if the whole sphere is inside. Its radius is the largest extent.
    static bool IsInFrustumSphere(runtime::Vec3 center, runtime::Vec3 extents);
};

/// Tests 2D shapes against the rectangle that an orthographic camera sees along the z axis.
struct CameraFrustumHandler {
    static eIntersection Is2DPointInFrustum(const runtime::Camera& camera, float x, float y);
    static eIntersection Is2DRectInFrustum(const runtime::Camera& camera, float x, float y, float halfWidth,
                                           float halfHeight);
    static eIntersection Is2DCycleInFrustum(const runtime::Camera& camera, float x, float y, float radius);
};

}  // namespace LightQz
