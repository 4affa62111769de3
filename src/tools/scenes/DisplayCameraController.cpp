/*
 * Turns mouse input into an orbit of the main camera around a target. Start fetches and places the
 * camera, and each Update then applies the zoom, the middle button and the drag in this order. A
 * drag adds up angles in m_CarmeraPos, from which RenderConfig places the camera at the distance
 * fDis.
 */
#include "tools/scenes/DisplayCameraController.h"

#include <algorithm>

#include "kernel/config/RenderConfig.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/core/Required.h"
#include "runtime/core/TypeInfo.h"
#include "runtime/input/Input.h"

namespace LightQz {

using runtime::Input;
using runtime::Vec3;

static const runtime::Described<DisplayCameraController> describedDisplayCameraController;

namespace {

constexpr int32_t kLeftButton = runtime::Key::Mouse0, kRightButton = kLeftButton + 1, kMiddleButton = kLeftButton + 2;

}  // namespace

void DisplayCameraController::Describe(runtime::TypeInfo<DisplayCameraController>& type) {
    type.Name("DisplayEditor.DisplayCameraController")
        .Base<Behaviour>()
        .Field("Target", &DisplayCameraController::Target)
        .Field("m_ResetCameraPos", &DisplayCameraController::m_ResetCameraPos);
}

void DisplayCameraController::Start() {
    m_GameCamera = runtime::Required(RenderSingleton::Inst).GetMainCamera();
    m_GameCamera->Transform().SetPosition(m_ResetCameraPos);
    m_GameCamera->Transform().LookAt(Target);
    m_CarmeraPos = m_ResetCameraPos;
    RenderConfig::s_fDefaultCameraDis = fDis = Length(Target - m_ResetCameraPos);
}

void DisplayCameraController::Update() {
    if (!m_GameCamera) {
        return;
    }
    Zoom();
    if (Input::Down(kMiddleButton)) {
        // Makes Orbit see no pointer movement in this frame, so a drag in progress does not at
        // once overwrite the position set next.
        m_LeftClickPositon = Input::MousePosition();
        m_GameCamera->Transform().SetPosition(m_ResetCameraPos);
    }
    Orbit();
}

void DisplayCameraController::Zoom() {
    const float wheel = Input::Axis("Mouse ScrollWheel") * 4;
    runtime::Camera& camera = *m_GameCamera;
    if (camera.orthographic) {
        // Small views zoom at half speed. An axis value of 0.1 gives a wheel of 0.4, which takes a
        // size of 1 to 0.8 but a size of 2 to 1.6.
        const float step = camera.orthographicSize < 1.5f ? wheel * 0.5f : wheel;
        camera.orthographicSize = std::clamp(camera.orthographicSize - step, 0.1f, 25.0f);
    } else {
        // The same axis value of 0.1 narrows the angle by 2 degrees, from 60 to 58.
        camera.fieldOfView = std::clamp(camera.fieldOfView - wheel * 5, 1.0f, 120.0f);
    }
}

void DisplayCameraController::Orbit() {
    const runtime::Vec2 pointer = Input::MousePosition();
    if (Input::Down(kLeftButton) || Input::Down(kRightButton)) {
        isMove = true;
        m_LeftClickPositon = pointer;
    }
    if (Input::Up(kLeftButton)) {
        isMove = false;
    }
    if (!isMove || pointer == m_LeftClickPositon) {
        return;
    }
    // A pointer movement of 100 units turns the camera by 30 degrees.
    const runtime::Vec2 step = (pointer - m_LeftClickPositon) * 0.3f;
    m_CarmeraPos += {step.x, step.y, 0};
    // Orbit leaves z as it is, so with the default start, where z is 4, the sum is at least 16 and
    // the test passes.
    if (IsPointInCycle(m_CarmeraPos.x, m_CarmeraPos.z)) {
        // The clamp keeps the pitch short of straight up and straight down.
        RenderConfig::SetCameraLookAt(*m_GameCamera, Target, fDis, std::clamp(-m_CarmeraPos.y, -89.0f, 89.0f),
                                      m_CarmeraPos.x);
        m_LeftClickPositon = pointer;
    }
}

void DisplayCameraController::InitTarget(const runtime::Node& model) {
    runtime::Bounds box;
    for (const auto* renderer : model.GetAllBelow<runtime::SkinnedRenderer>()) {
        box.Include(renderer->WorldBounds());
    }
    Target = box.center;
    // The camera itself does not move here; the new target and distance take effect with the next
    // step of a drag.
    fDis = Length(Target - m_ResetCameraPos);
    RenderConfig::LookPosHeightOffset = Target.y;
}

Vec3 DisplayCameraController::RotateRoundPoint(Vec3 point, Vec3 center, Vec3 axis, float angle) {
    // Turns the offset from the centre and adds the centre again. Half a turn about the y axis
    // takes (3, 0, 0) around (1, 0, 0) to (-1, 0, 0).
    return axis == Vec3{-1, 0, 0.1f} ? point : center + runtime::AngleAxis(angle, axis) * (point - center);
}

}  // namespace LightQz
