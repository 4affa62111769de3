#include "render/effects/control/PlatCamera.h"

#include "runtime/graphics/Camera.h"

namespace LightQz {
namespace {

const runtime::Transform* SharedCameraTransform() {
    static auto& transform = *new runtime::Ref<runtime::Transform>;
    if (!transform) {
        if (const runtime::Camera* camera = runtime::Camera::Main()) {
            transform = &camera->Transform();
        }
    }
    return transform.Get();
}

}  // namespace

static const runtime::Described<PlatCamera> describedPlatCamera;

void PlatCamera::Describe(runtime::TypeInfo<PlatCamera>& type) {
    type.Name("Talo.EffectMake.PlatCamera").Base<Behaviour>();
}

void PlatCamera::Update() {
    const runtime::Transform* camera = SharedCameraTransform();
    if (camera == nullptr) {
        return;
    }
    runtime::Vec3 toCamera = camera->Position() - Transform().Position();
    toCamera.y = 0;
    // Both axes are set in one step. Setting the right axis on its own can turn the node upside down in a half turn.
    if (Length(toCamera) > runtime::kNoLength) {
        Transform().SetRotation(runtime::LookRotation(toCamera));
    } else {
        Transform().SetUp({0, 1, 0});
    }
}

}  // namespace LightQz
