/*
 * Connects callers to the scene, its pathfinding and the camera. Map changes run through
 * SceneSingleton and share m_mapLoadProcess, which GoToMap also hands back for tracking the load.
 * Paths are computed by the scene. Camera values are either written to RenderConfig, where this
 * code triggers no update, or sent to RenderSingleton, which acts on them itself.
 */
#include <utility>

#include "bridge/EngineBridge.h"
#include "kernel/config/EngineQualitySet.h"
#include "kernel/config/RenderConfig.h"
#include "kernel/core/LDebug.h"
#include "objects/registry/ObjectSingleton.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/graphics/Camera.h"
#include "scene/world3d/SceneSingleton3D.h"

namespace LightQz {

// Maps ----------------------------------------------------------------------------------------------------------------

const std::shared_ptr<LoadProcess>& EngineBridge::GoToMap(int32_t mapId, runtime::Vec3 position) {
    // The scene change comes first; then the camera is aimed at the target position and the
    // display objects are told that their positions are out of date.
    SceneSingleton::Inst->Go(mapId, m_mapLoadProcess, position);
    RenderSingleton::Inst->SetLookAtPos(position);
    ObjectSingleton::Inst->DisplayObjectPosDirty();
    // This is a reference to the bridge's own member. ShutDown clears that process, even if a
    // caller has kept a copy of the pointer.
    return m_mapLoadProcess;
}

// Passes a default position and leaves the camera and the display objects alone, unlike GoToMap,
// but reports whether the scene accepted the change.
bool EngineBridge::Go(int32_t mapId) {
    return SceneSingleton::Inst->Go(mapId, m_mapLoadProcess, {});
}

bool EngineBridge::UnloadCurrentScene() {
    return SceneSingleton::Inst->UnloadCurrentScene();
}

bool EngineBridge::IsLoaded(int32_t mapId) const {
    return SceneSingleton::Inst->IsLoaded(mapId);
}

float EngineBridge::GetLoadProgress(bool withEntities) {
    return SceneSingleton::Inst->LoadPercentage(withEntities);
}

float EngineBridge::GetMapResourcePercent() {
    return SceneSingleton::Inst->GetMapResourcePercent();
}

void EngineBridge::AddOnSceneInitCallback(runtime::Delegate<void()> callback) {
    SceneSingleton::Inst->m_onSceneInit.Add(std::move(callback));
}

// Removal works by comparison, so pass a delegate equal to the one that was added.
void EngineBridge::RemoveOnSceneInitCallback(const runtime::Delegate<void()>& callback) {
    SceneSingleton::Inst->m_onSceneInit.Remove(callback);
}

float EngineBridge::GetTerrainHeight(eWorldType world, float x, float z) const {
    return SceneSingleton::Inst->GetHeight(world, x, z);
}

// Both references are outputs; use them only if the call returns true.
bool EngineBridge::RayMap(float x, float y, runtime::Vec3& worldPos, runtime::Rect& worldRect) const {
    return SceneSingleton::Inst->RayMap(x, y, worldPos, worldRect);
}

void EngineBridge::SetHeadLight(uint32_t handle, bool on) {
    // The pointer is null when no 3D scene is in use. The request is then logged and dropped.
    if (const SceneSingleton3D* scenes = SceneSingleton3D::Inst3D()) {
        scenes->Maps3D().SetDisplayObjectHeadLight(handle, on);
    } else {
        LDebug::Error("头顶灯光只支持3D场景");
    }
}

// Paths ---------------------------------------------------------------------------------------------------------------

const BetterList<runtime::Vec3>& EngineBridge::GetPath(float x0, float y0, float x1, float y1) {
    // The list is returned by reference and not copied, so a caller that wants to keep the path
    // should copy it.
    return SceneSingleton::Inst->GetPath(x0, y0, x1, y1);
}

const BetterList<runtime::Vec3>& EngineBridge::GetLimitedAStarPath(float x0, float y0, float x1, float y1,
                                                                   int32_t stepLimit) {
    return SceneSingleton::Inst->GetLimitedAStarPath(x0, y0, x1, y1, stepLimit);
}

void EngineBridge::UseLogicCheck(bool on) {
    SceneSingleton::Inst->SetuseLogicCheck(on);
}

void EngineBridge::UseDynamicBlock(int32_t blockId) {
    SceneSingleton::Inst->SetDynamicBlock(blockId);
}

void EngineBridge::ClearDynamicBlock() {
    SceneSingleton::Inst->ClearDynamicBlock();
}

void EngineBridge::SetMaxAStarDis(float squaredDistance) {
    // The value is stored as given and is already squared: for a limit of 30 units, pass 900.
    EngineQualitySet::s_MaxAStarDis = squaredDistance;
}

// The camera ----------------------------------------------------------------------------------------------------------

void EngineBridge::SetCameraRotateAngle(float degrees) {
    RenderConfig::CameraRotateAngle = degrees;
}

float EngineBridge::GetCameraLookAtAngle() const {
    return RenderConfig::CameraLookAngle;
}

void EngineBridge::SetCameraLookAtAngle(float degrees) {
    RenderConfig::CameraLookAngle = degrees;
}

float EngineBridge::GetCameraLookAtDistance() const {
    // The look-at distance is kept in CameraHeight, which the setter below writes too.
    return RenderConfig::CameraHeight;
}

void EngineBridge::SetCameraLookAtDistance(float distance) {
    RenderConfig::CameraHeight = distance;
}

// Goes through the renderer and takes a duration, whereas SetCameraLookAtDistance only stores a
// value in RenderConfig.
void EngineBridge::SetCameraDistance(float distance, float seconds) {
    RenderSingleton::Inst->SetCameraDistance(distance, seconds);
}

runtime::Vec3 EngineBridge::GetCameraBias() const {
    return RenderSingleton::Inst->GetCameraBias();
}

void EngineBridge::SetCameraBias(runtime::Vec3 bias) {
    RenderSingleton::Inst->SetCameraBias(bias);
}

void EngineBridge::RestoreCamera() {
    RenderSingleton::Inst->RestoreCamera();
}

float EngineBridge::GetCameraFar(eWorldType world) const {
    const runtime::Camera* camera = RenderSingleton::Inst->GetCamera(world);
    // Without a camera for this world, 20 is returned, so the result alone does not prove that one
    // exists.
    return camera != nullptr ? camera->farClip : 20;
}

void EngineBridge::SetCameraFar(eWorldType world, float distance) {
    // A world without a camera is skipped silently, and the distance is not remembered for later.
    if (const auto& cameraWorld = RenderSingleton::Inst->GetCameraWorld(world)) {
        cameraWorld->SetFar(distance);
    }
}

runtime::Vec3 EngineBridge::GetCameraRotation(eWorldType world) const {
    return RenderSingleton::Inst->GetCameraRotationByType(world);
}

runtime::Mat4 EngineBridge::GetCameraWorldMatByWorldType(eWorldType world) const {
    return RenderSingleton::Inst->_GetCameraWorldMatByWorldType(world);
}

}  // namespace LightQz
