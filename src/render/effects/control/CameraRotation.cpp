#include "render/effects/control/CameraRotation.h"

#include "runtime/graphics/Camera.h"

namespace LightQz {

static const runtime::Described<CameraRotation> describedCameraRotation;

void CameraRotation::Describe(runtime::TypeInfo<CameraRotation>& type) {
    type.Name("Talo.EffectMake.CameraRotation").Base<Behaviour>();
}

void CameraRotation::Start() {
    m_Camera = GetNode().Get<runtime::Camera>();
}

void CameraRotation::Update() {
    if (m_Camera) {
        const runtime::Mat4 cameraToWorld = m_Camera->CameraToWorld();
        m_LookDir = cameraToWorld.Direction({0, 0, 1});
        m_LookRot = runtime::LookRotation(m_LookDir, cameraToWorld.Direction({0, 1, 0}));
    }
}

}  // namespace LightQz
