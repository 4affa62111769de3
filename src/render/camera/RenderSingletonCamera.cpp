/*
 * Turns a look-at point and three biases into a focus point, and places the game camera at a
 * distance and angle from it. Distance and pitch live in `RenderConfig`, so an animated move
 * writes there and into `m_vCameraBias`. A new distance or pitch shows at the next
 * `UpdateMainCameraPos`, but a new camera bias needs a `SetLookAtPos` before that.
 */
#include <cmath>
#include <limits>

#include "kernel/config/GlobalConfig.h"
#include "kernel/config/RenderConfig.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/core/Clock.h"
#include "runtime/graphics/Camera.h"
#include "runtime/scene/Node.h"

// The focus point, the placement of the main camera and its animated moves.

namespace LightQz {

using runtime::Vec3;

void RenderSingleton::SetLookAtPos(Vec3 point) {
    m_vLookAtPos = point;
    m_vFocusPos = point + m_vFocusPosBias + m_vCameraBias + m_vCameraShakeBias;
}

void RenderSingleton::SetLookAtPosBias(Vec3 bias) {
    m_vFocusPosBias = bias;
    // The raw look-at point is kept apart, so recomputing does not add the biases twice. It
    // discards a focus set by `SetLookAtPosXZ`.
    SetLookAtPos(m_vLookAtPos);
}

void RenderSingleton::SetCameraShakeBias(Vec3 bias) {
    m_vCameraShakeBias = bias;
    SetLookAtPos(m_vLookAtPos);
}

void RenderSingleton::UpdateMainCameraPos() {
    const runtime::Camera& camera = GameCamera();
    const float yaw = RenderConfig::CameraRotateAngle * runtime::kDegToRad;
    Vec3 position = m_vFocusPos;
    if (GlobalConfig::Is2DGame()) {
        // Only the depth changes here. With yaw 0, a far clip of 100 and the focus at z 0, the
        // camera stands at z -51, so the focus lies near the middle of the depth range.
        position.z = position.z - std::cos(yaw) - camera.farClip / 2;
    } else {
        const float pitch = RenderConfig::CameraLookAngle * runtime::kDegToRad;
        // `CameraHeight` is the horizontal distance, and the tangent derives the height from it.
        // With yaw 0, pitch 45 and a value of 10 the offset is (0, 10, -10).
        position += Vec3{std::sin(yaw), std::tan(pitch), -std::cos(yaw)} * RenderConfig::CameraHeight;
    }
    camera.Transform().SetLocalPosition(position);
    m_vFocusPosOffset = m_vFocusPos + m_vCameraEffectPosOffset + Vec3{0, RenderConfig::LookPosHeightOffset, 0};
    camera.Transform().LookAt(m_vFocusPosOffset);

    RenderConfig::s_vTimes = {runtime::Time::ForShaders(GlobalConfig::Time()), GlobalConfig::DTime(),
                              GlobalConfig::SinTime(), GlobalConfig::CosTime()};
    if (m_OnCameraUpdateed) {
        m_OnCameraUpdateed();
    }
}

void RenderSingleton::SetCameraBiasAndDis(const DISPLAYCAMERADATA& setting) {
    const DISPLAYCAMERADATA current{m_vCameraBias, RenderConfig::CameraHeight, RenderConfig::CameraLookAngle};
    const float speed = setting._speed > 0 ? setting._speed : 0.001f;
    // A bias that changes by (3, 4, 0) at speed 2 takes 5 / 2 = 2.5 seconds. If the bias stays the
    // same the duration is 0, and a new distance or angle applies at once.
    const float duration = Length(setting._bias - current._bias) / speed;
    m_settingMove = {.from = current, .to = setting, .duration = duration, .running = duration > 0};
    if (!m_settingMove.running) {
        _UseCameraSetting(setting);
    }
}

void RenderSingleton::RestoreCamera() {
    const float distance =
        RenderConfig::s_fDefaultCameraDis > 0 ? RenderConfig::s_fDefaultCameraDis : RenderConfig::CameraHeight;
    SetCameraBiasAndDis({{}, distance, RenderConfig::s_fDefaultCameraLookAngle, m_settingMove.to._speed});
}

void RenderSingleton::SetCameraDistance(float distance, float seconds) {
    m_distanceMove = {.from = RenderConfig::CameraHeight, .to = distance, .duration = seconds};
    m_settingMove.from._dis = m_settingMove.to._dis = distance;  // A setting move that ends later must keep it.
}

void RenderSingleton::FinishCameraMoves() {
    UpdateCameraMoves(std::numeric_limits<float>::infinity());
}

void RenderSingleton::_UseCameraSetting(const DISPLAYCAMERADATA& setting) {
    m_vCameraBias = setting._bias;
    RenderConfig::CameraHeight = setting._dis;
    RenderConfig::CameraLookAngle = setting._angle;
}

void RenderSingleton::UpdateCameraMoves(float seconds) {
    if (m_settingMove.running) {
        DISPLAYCAMERADATA setting;
        DISPLAYCAMERADATA::SimpleLerp(m_settingMove.from, m_settingMove.to, setting, m_settingMove.Step(seconds));
        _UseCameraSetting(setting);
    }
    // This runs after the setting move, so its height wins while both are running.
    if (m_distanceMove.running) {
        const float t = m_distanceMove.Step(seconds);
        // From 10 to 20 with t = 0.25 this gives 12.5, and t = 1 gives exactly the target.
        RenderConfig::CameraHeight = m_distanceMove.from * (1 - t) + t * m_distanceMove.to;
        GameCamera().orthographicSize = RenderConfig::CameraHeight;
    }
}

}  // namespace LightQz
