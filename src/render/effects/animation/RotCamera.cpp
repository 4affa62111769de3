#include "render/effects/animation/RotCamera.h"

#include "render/effects/animation/DescribedAnimation.h"
#include "runtime/graphics/Camera.h"

namespace LightQz {

static const DescribedAnimation<RotCamera> describedRotCamera("RotCamera");

void RotCamera::Describe(runtime::TypeInfo<RotCamera>& type) {
    type.Name("Talo.EffectMake.RotCamera").Base<Behaviour>();
}

void RotCamera::Wake() {
    if (const runtime::Camera* camera = runtime::Camera::Main()) {
        m_CameraTrans = &camera->Transform();
        Update();
    }
}

void RotCamera::Update() {
    if (m_CameraTrans) {
        // LookRotation keeps the part of the given up direction that lies across the forward axis.
        runtime::Transform& own = Transform();
        own.SetRotation(runtime::LookRotation(own.Forward(), own.Position() - m_CameraTrans->Position(), own.Right()));
    }
}

}  // namespace LightQz
