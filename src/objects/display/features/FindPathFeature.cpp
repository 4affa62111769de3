/*
 * Fills one reused list, either by a search or from given points, and sends the body along it.
 * Both ways clear the list first, so a reference from an earlier call shows the new path.
 */
#include "objects/display/features/FindPathFeature.h"

#include "components/collision/world/PhysicsWorld.h"
#include "objects/engine/DynamicObject.h"

namespace LightQz {

void FindPathFeature::CloneTo(LeakTracker* other, bool bShallowCopy) const {
    Feature::CloneTo(other, bShallowCopy);
    if (auto* copy = dynamic_cast<FindPathFeature*>(other)) {
        copy->m_vLastMovePath = m_vLastMovePath;
    }
}

const FindPathFeature::Path& FindPathFeature::Go(runtime::Vec3 target, float speed, float turnTime) {
    m_vLastMovePath.Clear();
    // The search may ask the scripts about cells, and they may delete the body.
    if (m_object && FindPath(target, m_vLastMovePath) && m_object) {
        m_object->Go(m_vLastMovePath, speed, turnTime);
    }
    return m_vLastMovePath;
}

const FindPathFeature::Path& FindPathFeature::GotoPath(std::span<const runtime::Vec3> points, float speed,
                                                       float turnTime) {
    m_vLastMovePath.Clear();
    for (const runtime::Vec3 point : points) {
        m_vLastMovePath.Add(point);
    }
    // Without a body the points are still stored and returned, but nothing walks.
    if (m_object) {
        m_object->Go(m_vLastMovePath, speed, turnTime);
    }
    return m_vLastMovePath;
}

// Uses x and z only, so the height of the target plays no part. The body is not tested here; Go
// does that before the call.
bool FindPathFeature::FindPath(runtime::Vec3 target, Path& path) {
    const runtime::Vec3 start = m_object->GetPos();
    return PhysicsWorld::FindPath(start.x, start.z, target.x, target.z, path);
}

}  // namespace LightQz
