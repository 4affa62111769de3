/*
 * Gives callers handle-based access to display objects, and to the camera, picking, visibility
 * masks and animation timing that go with them. Objects are created and looked up through
 * ObjectSingleton, which hands out the handle that the other calls take. The mask and timing calls
 * go to static settings instead, so they are not tied to one handle. A handle may no longer
 * resolve, so the methods that look one up here check for null before using the object.
 */
#include "bridge/EngineBridge.h"
#include "components/collision/RayCastProxy.h"
#include "data/render/RenderObjectVisiableMask.h"
#include "kernel/config/EngineQualitySet.h"
#include "kernel/core/LDebug.h"
#include "objects/animevent/AnimationEventNode.h"
#include "objects/animevent/LQzAnimationEvent.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/engine/SceneNodeHelper.h"
#include "objects/registry/ObjectSingleton.h"
#include "resources/core/AnimationCsv.h"

namespace LightQz {

// Ownership of the request, the user data and the three callbacks moves to the registry; the
// returned handle is what GetDisplayObject and DeleteDisplayObject expect.
uint32_t EngineBridge::CreateDisplayObject(Pooled<DisplayObjectInfo> request, int32_t useID, runtime::Value userData,
                                           OnInitedDisplayObject created, OnDestroyDisplayObject destroyed,
                                           OnMoveEnd moveEnd) {
    return ObjectSingleton::Inst->CreateDisplayObject(std::move(request), useID, std::move(userData),
                                                      std::move(created), std::move(destroyed), std::move(moveEnd));
}

DisplayObjectQz* EngineBridge::GetDisplayObject(uint32_t handle) const {
    return ObjectSingleton::Inst->GetDisplayObject(handle);
}

void EngineBridge::DeleteDisplayObject(uint32_t handle) {
    ObjectSingleton::Inst->DeleteDisplayObject(handle);
}

// The span is a view and not a copy, so do not hold on to it while objects are created or deleted.
std::span<DisplayObjectQz* const> EngineBridge::GetAllDisplayObjectQz() const {
    return ObjectSingleton::Inst->GetAllDisplayObject();
}

void EngineBridge::SetVIPObject(uint32_t handle) {
    ObjectSingleton::Inst->SetMVPObject(handle);
}

void EngineBridge::CameraIsFollow(bool follow) {
    ObjectSingleton::Inst->SetCameraFollow(follow);
}

void EngineBridge::CameraLookAt(runtime::Vec3 position) {
    ObjectSingleton::Inst->SetCameraLookAt(position);
}

// Picking -----------------------------------------------------------------------------------------------------------

void EngineBridge::SetMousePos(runtime::Vec3 position) {
    ObjectSingleton::Inst->SetMousePos(position);
}

runtime::Value EngineBridge::GetPickResult() const {
    return ObjectSingleton::Inst->GetRayObjectResult();
}

// The registry takes the world first and the point second, the reverse of the order here.
runtime::Value EngineBridge::RayCastPick(runtime::Vec3 screenPoint, eWorldType world) {
    return ObjectSingleton::Inst->RayCastPick(world, screenPoint);
}

// The screen point is first turned into a ray for the given world, and the ray is then cast
// against the given height. No display object takes part, unlike in RayCastPick.
runtime::Vec3 EngineBridge::RayCastGround(float height, runtime::Vec3 screenPoint, eWorldType world) const {
    return GoundRayCastProxy::Raycast(height, SceneNodeHelper::CameraRayDirty(screenPoint, world));
}

// Visibility --------------------------------------------------------------------------------------------------------

void EngineBridge::ForceShowDisplay(uint32_t handle) {
    DisplayObjectQz* display = GetDisplayObject(handle);
    if (display == nullptr) {
        LDebug::Error("EngineBridge.ForceDisplayShow Invalid display handle = " + std::to_string(handle));
        return;
    }
    // Three separate states can hide an object: the show flag, the visible flag and the shield.
    // All are reset, because any one left as it was could keep the object hidden.
    display->SetShow(true);
    display->SetVisible(true);
    display->ForceUnShield();
}

// An unknown handle counts as not shown and is not logged, unlike in ForceShowDisplay.
bool EngineBridge::IsDisplayReallyShow(uint32_t handle, bool ignoreVisible) const {
    const DisplayObjectQz* display = GetDisplayObject(handle);
    return display != nullptr && display->IsDisplayReallyShow(ignoreVisible);
}

int32_t EngineBridge::MaxShowComplexObjectNums() const {
    return EngineQualitySet::s_MaxShowComplexObjectNums;
}

// Opening the mask hides and closing it shows, so hide = true leads to OpenMask.
void EngineBridge::OpenOrCloseObjectMask(bool hide, uint32_t bits) {
    if (hide) {
        RenderObjectVisiableMask::OpenMask(bits);
    } else {
        RenderObjectVisiableMask::CloseMask(bits);
    }
}

void EngineBridge::SetROVCount(uint32_t mask, uint32_t count) {
    RenderObjectVisiableMask::SetROVCount(mask, count);
}

void EngineBridge::DelROVCount(uint32_t mask) {
    RenderObjectVisiableMask::DelROVCount(mask);
}

// Animation timing --------------------------------------------------------------------------------------------------

void EngineBridge::SetMinAnimationTime(int32_t animID, float seconds) {
    AnimationCsv::SetMinAnimationTime(animID, seconds);
}

// One event can refer to several animations, and each gets the same minimum. With ids 3 and 5 and
// 0.2 seconds, SetMinAnimationTime runs once for 3 and once for 5. An unknown event changes
// nothing.
void EngineBridge::SetMinAnimationTimeByEvent(int32_t eventID, float seconds) {
    if (const AnimationEventNode* node = AnimationEventNode::Find(eventID)) {
        for (const int32_t animID : node->m_uAnimationID) {
            SetMinAnimationTime(animID, seconds);
        }
    }
}

void EngineBridge::SetStartAnimationPercentage(int32_t animID, float startTime) {
    AnimationCsv::SetAnimationStartTime(animID, startTime);
}

void EngineBridge::SetAnimationEndFadeRatio(float ratio) {
    LQzAnimationEvent::SetEndFadeRatio(ratio);
}

}  // namespace LightQz
