#pragma once

#include "runtime/graphics/Camera.h"

namespace LightQz {

/// The display editor's orbit camera. The wheel zooms, a drag orbits around `Target`, and the middle button moves the
/// camera back to its start. It drives the render service's main camera, which must exist when it starts.
class DisplayCameraController final : public runtime::Behaviour {
public:
    void Start() override;
    void Update() override;

    /// Centres the orbit on the box around the model's skinned meshes and the world's origin.
    void InitTarget(const runtime::Node& model);

    /// The axis (-1, 0, 0.1) stands for none, and returns the point unchanged. The angle is in degrees.
    static runtime::Vec3 RotateRoundPoint(runtime::Vec3 point, runtime::Vec3 center, runtime::Vec3 axis, float angle);
    /// True on and outside the unit circle.
    static bool IsPointInCycle(float x, float z) { return x * x + z * z >= 1; }

    static void Describe(runtime::TypeInfo<DisplayCameraController>& type);

    runtime::Vec3 Target{0, 1, 0};
    runtime::Vec3 m_ResetCameraPos{0, 4, 4};

private:
    void Zoom();
    void Orbit();

    runtime::Ref<runtime::Camera> m_GameCamera;
    runtime::Vec2 m_LeftClickPositon;  // the pointer at the last step of the drag
    bool isMove = false;
    runtime::Vec3 m_CarmeraPos;  // x is the yaw and y the negated pitch, in degrees.
    float fDis = 0;
};

}  // namespace LightQz
