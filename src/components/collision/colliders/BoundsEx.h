#pragma once

#include <array>
#include <memory>
#include <span>

#include "kernel/pool/PoolBase.h"
#include "runtime/math/Matrix.h"
#include "runtime/math/Shapes.h"

namespace LightQz {

class RayEx;

/// An axis-aligned box, in which the engine's own colliders keep their world bounds. It also remembers a base box for
/// `ReBoundApproximate`. Faces count as inside, and nothing keeps the extents from becoming negative.
class BoundsEx : public PoolObject {
public:
    static constexpr ePoolObjectType kPoolType = ePoolObjectType::eBounds;

    explicit BoundsEx(runtime::Vec3 center = {}, runtime::Vec3 size = {});
    /// Sets the box and the base box.
    void SetBaseData(runtime::Vec3 unitCenter, runtime::Vec3 unitSize);

    runtime::Vec3 center() const { return m_Center; }
    runtime::Vec3 extents() const { return m_Extents; }
    runtime::Vec3 min() const { return m_Center - m_Extents; }
    runtime::Vec3 max() const { return m_Center + m_Extents; }
    void SetMinMax(runtime::Vec3 min, runtime::Vec3 max);
    void EncapsulateVector3D(runtime::Vec3 point);
    void EncapsulateBounds(const BoundsEx& bounds);
    void Expand(float amount);
    void ExpandVector(runtime::Vec3 amount);

    bool Intersects(const BoundsEx& bounds) const;
    bool Contains(runtime::Vec3 point) const;
    runtime::Vec3 ClosestPoint(runtime::Vec3 point) const;
    float SqrDistance(runtime::Vec3 point) const;
    // A ray that starts inside misses.
    bool IntersectRayFast(const RayEx& ray) const;
    bool IntersectRay(const RayEx& ray, float& distance) const;

    // These fit the box to points. An empty list changes nothing.
    static void ReBound(BoundsEx& bounds, const runtime::Mat4& matrix, std::span<const float> vertex,
                        runtime::Vec3& unitCenter);
    static void ReBoundApproximate(BoundsEx& bounds, const runtime::Mat4& matrix);
    static void ReBoundMesh(BoundsEx& bounds, std::span<const float> vertex);
    static void CalculateNewBounds(BoundsEx& target, const runtime::Mat4& transform,
                                   std::span<const runtime::Vec3> points);
    /// Returns null for an empty list.
    static std::unique_ptr<BoundsEx> CalculateBounds(const runtime::Mat4& transform,
                                                     std::span<const runtime::Vec3> points);

private:
    runtime::Vec3 m_Center, m_Extents;
    runtime::Vec3 m_unit_center, m_unit_extents;
};

/// The ray test against an axis-aligned box, for the terrain's collider tree.
struct BoundProxy {
    /// Returns the distance at which the ray enters the box, or -1 if it does not within `distance`.
    static float IntersectRay(const runtime::Ray& ray, runtime::Vec3 center, runtime::Vec3 extend, float distance);
};

}  // namespace LightQz
