#pragma once

#include "kernel/core/LeakTracker.h"
#include "runtime/core/Object.h"
#include "runtime/math/Vectors.h"

namespace runtime {
class Transform;
}

namespace LightQz {

class ColliderEx;

/// A ray with a unit direction, for the engine's own 3D colliders and bounds. It also owns the shared ray buffer, from
/// which their ray tests read the ray. Main thread only.
class RayEx : public LeakTracker {
public:
    RayEx(runtime::Vec3 origin, runtime::Vec3 direction) : m_Origin(origin), m_Direction(Normalize(direction)) {}
    static RayEx Empty() { return RayEx({}, {}); }

    runtime::Vec3 origin() const { return m_Origin; }
    void Setorigin(runtime::Vec3 value) { m_Origin = value; }
    runtime::Vec3 direction() const { return m_Direction; }
    /// A direction that is too short to be normalised becomes zero.
    void Setdirection(runtime::Vec3 value) { m_Direction = Normalize(value); }

    runtime::Vec3 GetPoint(float distance) const { return m_Origin + m_Direction * distance; }

    /// Loads this ray into the shared buffer.
    void CallBuffer() const {
        m_ori = m_Origin;
        m_dir = m_Direction;
    }

    /// The shared ray buffer.
    static inline runtime::Vec3 m_ori, m_dir;

private:
    runtime::Vec3 m_Origin;
    runtime::Vec3 m_Direction;
};

/// A hit on one of the engine's own 3D colliders, which fill it through `Initialization`.
class RaycastHitEx : public LeakTracker {
public:
    /// Places the hit at that distance on the ray in the shared buffer. The other fields keep their values.
    void Initialization(float distance, const runtime::Ref<ColliderEx>& collider);
    void Clear();

    runtime::Vec3 point() const { return m_Point; }
    void Setpoint(runtime::Vec3 value) { m_Point = value; }
    runtime::Vec3 normal() const { return m_Normal; }
    void Setnormal(runtime::Vec3 value) { m_Normal = value; }
    float distance() const { return m_Distance; }
    void Setdistance(float value) { m_Distance = value; }
    runtime::Vec3 barycentricCoordinate() const { return {1 - (m_UV.x + m_UV.y), m_UV.x, m_UV.y}; }
    /// Stores x and y, which read back as y and z.
    void SetbarycentricCoordinate(runtime::Vec3 value) { m_UV = {value.x, value.y}; }
    int32_t triangleIndex() const { return m_FaceID; }
    const runtime::Ref<ColliderEx>& collider() const { return m_Collider; }
    /// The transform that the collider follows, or null without a living collider.
    runtime::Transform* transform() const;

    // These colliders have neither texture coordinates nor bodies.
    runtime::Vec2 textureCoord() const { return {}; }
    runtime::Vec2 textureCoord1() const { return {}; }
    runtime::Vec2 textureCoord2() const { return {}; }
    runtime::Vec2 lightmapCoord() const { return {}; }
    std::nullptr_t rigidbody() const { return nullptr; }
    static void CalculateRaycastTexCoord(runtime::Vec2& output, auto&&...) { output = {}; }

private:
    int32_t m_FaceID = 0;
    float m_Distance = 0;
    runtime::Vec2 m_UV;
    runtime::Vec3 m_Point;
    runtime::Vec3 m_Normal;
    runtime::Ref<ColliderEx> m_Collider;
};

}  // namespace LightQz
