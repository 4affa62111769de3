#pragma once

#include "components/collision/PickBox.h"
#include "runtime/core/Object.h"

namespace runtime {
class Transform;
}

namespace LightQz {

/// Base of the pick volumes that engine objects carry in their option component; the object registry tests rays against
/// them. A volume caches its world placement, and refreshes it when the changed flag of its transform is set.
class ECCollider {
public:
    explicit ECCollider(runtime::Transform* transform);
    virtual ~ECCollider() = default;

    /// The offset from the node. It is rotated with the node but not scaled.
    runtime::Vec3 unitCenter() const { return m_unit_center; }
    void SetunitCenter(runtime::Vec3 value);

    virtual bool IsRayCast(runtime::Vec3 /*origin*/, runtime::Vec3 /*direction*/) { return false; }

protected:
    /// Returns the changed flag of the transform and clears it.
    bool TakeChanged();

    runtime::Ref<runtime::Transform> m_transform;
    runtime::Vec3 m_unit_center;
};

/// A box that rotates and scales with its node.
class ECBoxCollider final : public ECCollider {
public:
    using ECCollider::ECCollider;

    runtime::Vec3 unitExtends() const { return m_unit_extends; }
    void SetunitExtends(runtime::Vec3 value);
    void Reset(runtime::Vec3 center, runtime::Vec3 ext);
    void ResetMinMax(runtime::Vec3 min, runtime::Vec3 max);

    bool IsRayCast(runtime::Vec3 origin, runtime::Vec3 direction) override;

private:
    void Refresh();

    runtime::Vec3 m_unit_extends;
    PickBox m_box;
};

/// A sphere that grows with the largest axis of its node's scale.
class ECSphereCollider final : public ECCollider {
public:
    using ECCollider::ECCollider;

    float unitRadius() const { return m_unit_radius; }
    void SetunitRadius(float value);
    void Reset(runtime::Vec3 center, float radius);
    /// The radius is the largest half extent of the box.
    void ResetMinMax(runtime::Vec3 min, runtime::Vec3 max);

    /// Tests the whole line, so a sphere behind the origin is hit too. The direction must have unit length.
    bool IsRayCast(runtime::Vec3 origin, runtime::Vec3 direction) override;

private:
    void Refresh();

    float m_unit_radius = 0;
    runtime::Vec3 m_worldCenter;
    float m_wRds = 0;
};

/// The pick box of an interactive item of the 3D world, which never moves and has no node.
class StaticECBoxCollider {
public:
    StaticECBoxCollider(runtime::Vec3 position, runtime::Vec3 scale, runtime::Quat rotation);

    /// The rotation applies at once; position and scale apply at the next `ResetBox` or `Frush`.
    void ResetTRS(runtime::Vec3 position, runtime::Vec3 scale, runtime::Quat rotation);
    /// The centre is divided by the scale, and the extents are multiplied by it.
    void ResetBox(runtime::Vec3 unitCenter, runtime::Vec3 unitExtends);
    void Frush() { ResetBox(m_unit_center, m_unit_extends); }

    bool IsRayCast(runtime::Vec3 origin, runtime::Vec3 direction) const { return m_box.IsRayCast(origin, direction); }

private:
    runtime::Vec3 m_position;
    runtime::Vec3 m_scale;
    runtime::Vec3 m_unit_center;
    runtime::Vec3 m_unit_extends{0.5f, 0.5f, 0.5f};
    PickBox m_box;
};

}  // namespace LightQz
