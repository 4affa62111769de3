/*
 * Chooses the search by game type. The ordinary 2D games try the grid for near targets and fall
 * back on the roads, while the ball game makes one search that takes the collider's radius into
 * account.
 */
#include "objects/display/features/FindPathFeature2D.h"

#include "components/collision/world/PhysicsWorld.h"
#include "kernel/config/EngineQualitySet.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/math/MathEx.h"
#include "objects/display/DisplayObjectQz.h"

namespace LightQz {

bool FindPathFeature2D::FindPath(runtime::Vec3 target, Path& path) {
    return GlobalConfig::GameType() == GlobalConfig::s_GameBolobo ? _Internal_FindPath_Bolobo(target, path)
                                                                  : _Internal_FindPath_2D(target, path);
}

bool FindPathFeature2D::_Internal_FindPath_2D(runtime::Vec3 target, Path& path) {
    const runtime::Vec3 start = m_object->GetPos();
    const bool isNear = MathEx::FastDistance(start.x, start.y, target.x, target.y) <= EngineQualitySet::s_MaxAStarDis;
    // A far target skips the grid search altogether, and a near one reaches the roads only after
    // the grid search has failed.
    if (isNear && PhysicsWorld::FindPath(start.x, start.y, target.x, target.y, path)) {
        return true;
    }
    // A failed search may still have found a part of the way.
    return PhysicsWorld::FindRoadPath(start.x, start.y, target.x, target.y, path) || path.Count > 0;
}

// Starts at the collider's position, not the body's, to go with the collider's radius that is
// passed on.
bool FindPathFeature2D::_Internal_FindPath_Bolobo(runtime::Vec3 target, Path& path) {
    runtime::Vec3 start;
    displayObject()->GetColliderPos(start);
    return PhysicsWorld::FindPathExtended(start.x, start.y, target.x, target.y, path,
                                          displayObject()->GetColliderRadius());
}

}  // namespace LightQz
