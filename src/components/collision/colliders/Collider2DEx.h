#pragma once

#include <span>

#include "components/collision/colliders/BoundsEx.h"
#include "kernel/core/RuvoBehaviour.h"

namespace LightQz {

/// Base of the 2D colliders that cache their node's world placement. When the node moves, scales or turns, the owner
/// sets the matching change flag, and the next test reads that part again. The base itself is never hit.
class Collider2DEx : public RuvoBehaviour {
public:
    void CloneTo(RuvoBehaviour* other) const override;

    virtual runtime::Vec2 offset() const { return {}; }
    virtual void Setoffset(runtime::Vec2) {}
    virtual bool OverlapPoint(runtime::Vec2 /*point*/) { return false; }
    /// The same, but only if the node's world z lies in the range.
    virtual bool _Physic2DOverlapPoint(runtime::Vec2 /*point*/, float /*minDepth*/, float /*maxDepth*/) {
        return false;
    }
    // These fit the shape to the x and y of vertices in the node's space.
    virtual void AutoCalculateVector3D(std::span<const runtime::Vec3> /*vertex*/) {}
    virtual void AutoCalculate(std::span<const float> /*vertex*/) {}

    static void Describe(runtime::TypeInfo<Collider2DEx>& type);

    runtime::Ref<runtime::Transform> m_transform;
    int32_t m_id = -1;
    bool m_posChg = false, m_sclChg = false, m_rotChg = false;

protected:
    std::unique_ptr<BoundsEx> m_bounds;
};

}  // namespace LightQz
