#pragma once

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
    /// Returns a zero box, since the engine registers no pool for this type.
    static std::unique_ptr<BoundsEx> Empty() { return GetBounds({}, {}); }
    static std::unique_ptr<BoundsEx> GetBounds(runtime::Vec3 center, runtime::Vec3 size);
    /// Copies the box and the base box.
    static std::unique_ptr<BoundsEx> Clone(const BoundsEx& bounds);
    using PoolObject::Clone;
    std::unique_ptr<LeakTracker> NewEmpty() const override { return Empty(); }
    /// Copies the box but not the base box. A shallow copy copies nothing.
    void CloneTo(LeakTracker* other, bool bShallowCopy) const override;
    void Initialize() override {}

    /// Sets the box and the base box.
    void SetBaseData(runtime::Vec3 unitCenter, runtime::Vec3 unitSize);

    runtime::Vec3 center() const { return m_Center; }
    void Setcenter(runtime::Vec3 value) { m_Center = value; }
    runtime::Vec3 extents() const { return m_Extents; }
    void Setextents(runtime::Vec3 value) { m_Extents = value; }
    runtime::Vec3 size() const { return m_Extents * 2; }
    void Setsize(runtime::Vec3 value) { m_Extents = value * 0.5f; }
    runtime::Vec3 min() const { return m_Center - m_Extents; }
    void Setmin(runtime::Vec3 value) { SetMinMax(value, max()); }
    runtime::Vec3 max() const { return m_Center + m_Extents; }
    void Setmax(runtime::Vec3 value) { SetMinMax(min(), value); }
    void SetMinMax(runtime::Vec3 min, runtime::Vec3 max);

    void EncapsulateVector3D(runtime::Vec3 point);
    void EncapsulateBounds(const BoundsEx& bounds);
    /// Adds the amount to the size.
    void Expand(float amount) { ExpandVector({amount, amount, amount}); }
    void ExpandVector(runtime::Vec3 amount) { m_Extents += amount * 0.5f; }

    /// Compares the boxes exactly and ignores the base boxes.
    static bool Equals(const BoundsEx& lhs, const BoundsEx& rhs) { return lhs.Box() == rhs.Box(); }
    static bool NotEqualsTo(const BoundsEx& lhs, const BoundsEx& rhs) { return !Equals(lhs, rhs); }
    bool Intersects(const BoundsEx& bounds) const { return Box().Intersects(bounds.Box()); }
    bool Contains(runtime::Vec3 point) const;
    runtime::Vec3 ClosestPoint(runtime::Vec3 point) const;
    float SqrDistance(runtime::Vec3 point) const;
    // These load the ray into the shared buffer. A ray that starts inside misses, and a miss gives the distance 0.
    bool IntersectRayFast(const RayEx& ray) const;
    bool IntersectRay(const RayEx& ray, float& distance) const;

    // These fit the box to points. An empty list changes nothing, and floats are read as x, y, z triples.
    /// `unitCenter` receives the new centre minus the translation of the matrix.
    static void ReBound(BoundsEx& bounds, const runtime::Mat4& matrix, std::span<const float> vertex,
                        runtime::Vec3& unitCenter);
    /// Uses the corners of the base box.
    static void ReBoundApproximate(BoundsEx& bounds, const runtime::Mat4& matrix);
    static void ReBoundMesh(BoundsEx& bounds, std::span<const float> vertex);
    static void CalculateNewBounds(BoundsEx& target, const runtime::Mat4& transform,
                                   std::span<const runtime::Vec3> points);
    /// Returns null for an empty list.
    static std::unique_ptr<BoundsEx> CalculateBounds(const runtime::Mat4& transform,
                                                     std::span<const runtime::Vec3> points);

private:
    runtime::Bounds Box() const { return {m_Center, m_Extents}; }

    runtime::Vec3 m_Center, m_Extents;
    runtime::Vec3 m_unit_center, m_unit_extents;
};

/// The ray test against an axis-aligned box, for the terrain's collider tree.
struct BoundProxy {
    /// Returns the distance at which the ray enters the box, or -1 if it does not within `distance`.
    static float IntersectRay(const runtime::Ray& ray, runtime::Vec3 center, runtime::Vec3 extend, float distance);
    static float IntersectRayArray(const runtime::Ray& ray, std::span<const float, 3> center,
                                   std::span<const float, 3> ext, float distance) {
        return IntersectRay(ray, {center[0], center[1], center[2]}, {ext[0], ext[1], ext[2]}, distance);
    }
};

}  // namespace LightQz
