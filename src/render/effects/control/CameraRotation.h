#pragma once

#include "runtime/math/Rotation.h"
#include "runtime/scene/Component.h"

namespace runtime {
class Camera;
}

namespace LightQz {

/// Sits on a camera's node and computes, once per frame, the rotation that all `FaceCamera` components take.
class CameraRotation final : public runtime::Behaviour {
public:
    /// The direction from the scene back to the viewer.
    runtime::Vec3 V_LookDir() const { return m_LookDir; }
    /// The rotation whose z axis is `V_LookDir` and whose y axis is the camera's.
    runtime::Quat V_LookRot() const { return m_LookRot; }

    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<CameraRotation>& type);

private:
    runtime::Vec3 m_LookDir;
    runtime::Quat m_LookRot = runtime::kNoRotation;
    runtime::Ref<runtime::Camera> m_Camera;
};

}  // namespace LightQz
