#include "render/effects/control/FaceCamera.h"

#include "render/effects/control/CameraRotation.h"
#include "runtime/graphics/Camera.h"

namespace LightQz {
namespace {

runtime::Ref<CameraRotation>& SharedCameraRotation() {
    static auto& rotation = *new runtime::Ref<CameraRotation>;
    return rotation;
}

void FollowMainCameraRotation() {
    if (const runtime::Camera* camera = runtime::Camera::Main()) {
        SharedCameraRotation() = camera->GetNode().Get<CameraRotation>();
    }
}

}  // namespace

static const runtime::Described<FaceCamera> describedFaceCamera;

void FaceCamera::Describe(runtime::TypeInfo<FaceCamera>& type) {
    type.Name("Talo.EffectMake.FaceCamera").Base<Behaviour>();
}

CameraRotation* FaceCamera::V_CameraRote() {
    return SharedCameraRotation().Get();
}

void FaceCamera::SetCameraRot(runtime::Node& node) {
    if (CameraRotation* found = FindCameraRot(node)) {
        SharedCameraRotation() = found;
    }
}

CameraRotation* FaceCamera::FindCameraRot(runtime::Node& node) {
    return node.GetBelow<CameraRotation>(true);
}

void FaceCamera::Wake() {
    if (V_CameraRote() == nullptr) {
        FollowMainCameraRotation();
    }
    Update();
}

void FaceCamera::Update() {
    if (const CameraRotation* rotation = V_CameraRote()) {
        Transform().SetRotation(rotation->V_LookRot());
    } else {
        FollowMainCameraRotation();
    }
}

}  // namespace LightQz
