#include "render/camera/CameraWorld.h"

#include <algorithm>
#include <string>

#include "components/collision/world/PhysicsWorld.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/EngineErrors.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/core/Required.h"
#include "runtime/graphics/Camera.h"
#include "runtime/platform/Device.h"
#include "runtime/scene/Node.h"

namespace LightQz {

using runtime::Camera;
using runtime::RenderTexture;
using runtime::Vec3;

CameraWorld::CameraWorld(eWorldType world, RenderTexture* target) : m_world(world), m_target(target) {}

CameraWorld::~CameraWorld() = default;

void CameraWorld::Init() {
    if (!InitCameraNode()) {
        throw runtime::ApplicationError("相机创建失败了！ 类型：" + std::string(WorldType::TypeToString(m_world)));
    }
}

bool CameraWorld::InitCameraNode() {
    // The mask is looked up first, so that a world without one leaves no camera behind.
    const auto mask = static_cast<uint32_t>(WorldMask::GetWorldCullMask(m_world));
    m_root = runtime::Node::Create(WorldType::TypeToString(m_world));
    m_root->SetTag("MainCamera");
    m_cam = m_root->Add<Camera>();
    m_cam->cullingMask = mask;
    m_cam->background = {};
    m_cam->depth = GetDepth();
    m_cam->clearFlags = runtime::ClearFlags::Color;
    return m_cam.Get() != nullptr;
}

void CameraWorld::Destroy() {
    LeakTracker::Destroy();
    runtime::Destroy(m_cam.Get());
    m_cam = nullptr;
    m_target = nullptr;
}

runtime::Node* CameraWorld::GetRoot() const {
    return m_root.Get();
}

Camera* CameraWorld::GetCamera() const {
    return m_cam.Get();
}

RenderTexture* CameraWorld::GetTarget() const {
    return m_target.Get();
}

void CameraWorld::SetTarget(RenderTexture* target) {
    m_target = target;
    m_cam->SetTarget(target);
}

void CameraWorld::SetActive(bool active) {
    m_bActive = active;
    m_cam->SetEnabled(active);
}

float CameraWorld::GetFar() const {
    return m_cam->farClip;
}

void CameraWorld::SetFar(float distance) {
    m_cam->farClip = std::max(m_cam->nearClip + 1, distance);
}

bool CameraWorld::GetWorldPosByScreenPos(Vec3 screen, Vec3& world) const {
    if (!m_cam) {
        return false;
    }
    world = m_cam->ScreenToWorld(screen);
    return true;
}

bool CameraWorld::GetScreenPosByWorldPos(Vec3 world, Vec3& screen) const {
    if (!m_cam) {
        return false;
    }
    screen = m_cam->WorldToScreen(world);
    return true;
}

RenderTexture* CameraWorld::GetRenderTexture(Camera& camera) {
    auto* texture = runtime::Make<RenderTexture>(runtime::Screen::Width(), runtime::Screen::Height());
    // The camera of a photo stage must keep its own target, or it would draw to the screen from now on.
    RenderTexture* previous = camera.Target();
    camera.SetTarget(texture);
    camera.Render();
    camera.SetTarget(previous);
    return texture;
}

void CameraWorld::AddOutterRenderObject(eLayerDefine, runtime::Node*) {
    throw AbstractMethodError();
}

void CameraWorld::Render() {
    if (m_bActive && !m_isPauseShake) {
        UpdateShake(GlobalConfig::DTime());
    }
}

void CameraWorld::StartShake(const CameraShakeData& data, float updateScaleFactor) {
    StopShake();
    m_shake.emplace(data, updateScaleFactor);
    ++m_shakeCount;
}

void CameraWorld::StartShakeDuration(float duration, float speed, float decay) {
    StartShake({false, duration, speed, speed, speed, decay, decay, decay}, 1);
}

void CameraWorld::StopShake() {
    if (m_shake) {
        ApplyShake({});
        m_shake.reset();
    }
    m_isPauseShake = false;
}

void CameraWorld::SetShakeTime(float time) {
    if (m_shake) {
        UpdateShake(time - m_shake->Elapsed());
    }
}

void CameraWorld::UpdateShake(float seconds) {
    if (!m_shake) {
        return;
    }
    if (const std::optional<Vec3> offset = m_shake->Step(seconds)) {
        ApplyShake(*offset);
    } else if (m_shake->IsPastDuration() || !m_isPauseShake) {  // A paused shake that has decayed can be rewound.
        StopShake();
    }
}

void CameraWorld::ApplyShake(Vec3 offset) {
    RenderSingleton& service = runtime::Required(RenderSingleton::Inst);
    if (m_shake->ShakesFocus()) {
        service.SetCameraEffectPosOffset(offset);
        PhysicsWorld::SetWorldFocusOffset(offset.x, offset.y, offset.z);
        return;
    }
    if (m_root) {
        runtime::Transform& transform = m_root->Transform();
        offset = transform.Rotation() * offset;
        transform.SetPosition(transform.Position() + offset);
    }
    service.SetCameraShakeBias(offset);
}

}  // namespace LightQz
