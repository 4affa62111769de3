/*
 * Forwards the control of photo stages to PhotoSingleton. Each call names its stage by id, and a
 * place selects one position on that stage for an object. The output is read back as a render
 * target with its width and height. The singleton must exist before any of these calls.
 */
#include "bridge/EngineBridge.h"
#include "objects/photo/PhotoSingleton.h"

namespace LightQz {

void EngineBridge::ActivePhotoStage(int32_t id) {
    PhotoSingleton::Inst->ActiveStage(id);
}

void EngineBridge::DeactivePhotoStage(int32_t id) {
    PhotoSingleton::Inst->DeactiveStage(id);
}

void EngineBridge::PhotoUseBackground(int32_t id, int32_t background) {
    PhotoSingleton::Inst->UseBackground(id, background);
}

// The angle is a change in radians and not an absolute direction.
void EngineBridge::PhotoSetObjectDirection(int32_t id, int32_t place, float deltaRadians) {
    PhotoSingleton::Inst->SetDirection(id, place, deltaRadians);
}

// The display object is passed as a raw pointer, so this call transfers no ownership.
void EngineBridge::PhotoSetDisplayObject(int32_t id, DisplayObjectQz* display, int32_t place) {
    PhotoSingleton::Inst->SetDisplayObject(id, display, place);
}

void EngineBridge::PhotoResetDisplay(int32_t id, int32_t place) {
    PhotoSingleton::Inst->ResetDisplay(id, place);
}

void EngineBridge::PhotoSetLayer(int32_t id, int32_t layer) {
    PhotoSingleton::Inst->SetLayer(id, layer);
}

void EngineBridge::PhotoSetStagePosition(int32_t id, float right, float bottom) {
    PhotoSingleton::Inst->SetStagePosition(id, right, bottom);
}

// Position and rotation are set by two separate calls, the position first.
void EngineBridge::SetPhotoStageCameraTransform(int32_t id, runtime::Vec3 position, runtime::Vec3 euler) {
    PhotoSingleton::Inst->SetStageCameraPosition(id, position);
    PhotoSingleton::Inst->SetStageCameraRotate(id, euler);
}

// Both references are overwritten, so the values passed in do not matter. The results match the
// arguments of SetPhotoStageCameraTransform.
void EngineBridge::GetPhotoStageCameraTransform(int32_t id, runtime::Vec3& position, runtime::Vec3& euler) {
    position = PhotoSingleton::Inst->GetStageCameraPosition(id);
    euler = PhotoSingleton::Inst->GetStageCameraRotate(id);
}

eWorldType EngineBridge::GetPhotoStageWorldType(int32_t id) {
    return PhotoSingleton::Inst->GetStageWorldType(id);
}

runtime::RenderTexture* EngineBridge::GetPhotoTarget(int32_t id) {
    return PhotoSingleton::Inst->GetTarget(id);
}

int32_t EngineBridge::GetPhotoHeight(int32_t id) {
    return PhotoSingleton::Inst->GetHeight(id);
}

int32_t EngineBridge::GetPhotoWidth(int32_t id) {
    return PhotoSingleton::Inst->GetWidth(id);
}

}  // namespace LightQz
