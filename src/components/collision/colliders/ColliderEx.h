#pragma once

#include <span>

#include "components/collision/RayEx.h"
#include "components/collision/colliders/BoundsEx.h"
#include "kernel/core/RuvoComponent.h"

namespace LightQz {

/// Base of the engine's own 3D colliders. They cache their world placement and refresh a part of it only when its
/// change flag is set, so they do not follow a moving node by themselves.
class ColliderBase : public RuvoComponent {
public:
    static void Describe(runtime::TypeInfo<ColliderBase>& type);

    runtime::Ref<runtime::Transform> m_transform;
    int32_t m_id = -1;
    bool m_posChg = false, m_sclChg = false, m_rotChg = false;
};

/// A collider with world bounds and ray tests. `BoxColliderEx` and `SphereColliderEx` give it a shape.
class ColliderEx : public ColliderBase {
public:
    /// Makes the collider follow its own node.
    void SetSceneNode(runtime::Node* value, int eType, const std::string& name, const runtime::Value& exr) override;
    void CloneTo(runtime::Component* other) const override;
    void Destroy() override;

    virtual BoundsEx* bounds();
    /// Tests the ray in the shared buffer of `RayEx`. A miss leaves `hitInfo` unchanged.
    virtual bool _RaycastNonAlloc(RaycastHitEx& hitInfo, float maxDistance);
    /// After a miss, `hitInfo` is an empty record, or null if the collider has no shape.
    virtual bool Raycast(const RayEx& ray, std::unique_ptr<RaycastHitEx>& hitInfo, float maxDistance);
    // These fit the shape to vertices in the node's space.
    virtual void AutoCalculateVector3D(std::span<const runtime::Vec3> vertex);
    virtual void AutoCalculate(std::span<const float> vertex);
    virtual void GetDisplayCollider(runtime::Vec3 min, runtime::Vec3 max);
    virtual void DebugDrawOut(runtime::Color color);

    static void Describe(runtime::TypeInfo<ColliderEx>& type);

protected:
    runtime::Vec3 m_wPos;
    std::unique_ptr<BoundsEx> m_bounds;
    float m_contactOffset = 0.01f;
    bool m_isTrigger = false;
};

}  // namespace LightQz
