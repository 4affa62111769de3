/*
 * Finds what lies under a screen point and keeps the camera on its focus. `_Pick` casts a ray at
 * the displays of one world, lets the registered functions add results, and stores the winner.
 * `_LookAndPick` first moves the camera to the point from `UpdateFocus` and then picks at the
 * stored pointer position.
 */
#include "components/collision/world/PhysicsWorld.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/config/RenderConfig.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/engine/SceneNodeHelper.h"
#include "objects/registry/ObjectSingleton.h"
#include "render/camera/RenderSingleton.h"

namespace LightQz {

void ObjectSingleton::_Pick(eWorldType world, runtime::Vec3 position) {
    const runtime::Ray ray = SceneNodeHelper::CameraRayDirty(position, world);
    PickResultCollection results;
    results.Reset(world, ray);
    ForEachDisplay([&](DisplayObjectQz& display) {
        DynamicObject* body = display._GetInnerObject();
        if (display.worldType() == world && body != nullptr && body->Ray(ray)) {
            results.Add(body->GetPickResult());
        }
    });
    m_extendPickResult(results);

    // The winner is read while `results` still exists; a miss resets both members, so no earlier
    // hit lingers.
    const PickResult* winner = results.m_result;
    m_uLastPickObject = winner != nullptr ? winner->_Ext1 : 0;
    m_LastPickResult = winner != nullptr ? winner->_oCustom : runtime::Value();
}

runtime::Value ObjectSingleton::RayCastPick(eWorldType world, runtime::Vec3 position) {
    // `_Pick` overwrites the member, so the old value is saved first and put back as the new one
    // is returned.
    runtime::Value previous = m_LastPickResult;
    _Pick(world, position);
    return std::exchange(m_LastPickResult, std::move(previous));
}

runtime::Value ObjectSingleton::ForceRepick(eWorldType world, runtime::Vec3 position) {
    m_vMousePos = position;
    _Pick(world, position);
    return m_LastPickResult;
}

void ObjectSingleton::_LookAndPick() {
    if (!m_bEnableLookAndPick) {
        return;
    }
    if (UpdateFocus()) {
        // This converts `m_vFocus` in place, which works because `UpdateFocus` has just written it
        // in map units.
        RenderConfig::Pos2TrueWorld(m_vFocus);
        RenderSingleton::Inst->SetLookAtPos(m_vFocus);
        RenderSingleton::Inst->UpdateMainCameraPos();
    }
    if (GlobalConfig::s_bAutoPick) {
        _Pick(eWorldType::eTrueWorld, m_vMousePos);
    }
}

/// Computes the focus in map units. Returns false if a 3D camera has nobody to follow.
bool ObjectSingleton::UpdateFocus() {
    auto* followed = m_bIsFallow ? GetDynamicObject<DynamicObject>(m_uMVPOWHandle) : nullptr;
    if (followed != nullptr) {
        m_vLookPos = followed->GetPosInWorld();
    }
    if (GlobalConfig::Is2DGame()) {
        PhysicsWorld::SetFocus2D(m_vLookPos.x, m_vLookPos.y);
        PhysicsWorld::GetFocusLimit(m_vLookPos.x, m_vLookPos.y, m_vFocus);
        return true;
    }
    if (followed == nullptr) {
        return false;
    }
    m_vLookPos.y = PhysicsWorld::TryGetHeight(eWorldType::eTrueWorld, m_vLookPos.x, m_vLookPos.z);
    // The body is set onto the ground height found above, unless it hangs on a parent.
    if (!followed->HasParent()) {
        followed->SetPos(m_vLookPos);
    }
    PhysicsWorld::SetFocus2D(m_vLookPos.x, m_vLookPos.z);
    PhysicsWorld::GetFocusLimit(m_vLookPos.x, m_vLookPos.z, m_vFocus);
    m_vFocus.y = m_vLookPos.y;
    return true;
}

}  // namespace LightQz
