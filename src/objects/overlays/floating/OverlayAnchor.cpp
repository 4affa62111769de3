#include "objects/overlays/floating/OverlayAnchor.h"

#include "objects/display/DisplayObjectQz.h"
#include "objects/engine/DynamicObject.h"
#include "render/camera/RenderSingleton.h"

namespace LightQz {

OverlayAnchor OverlayAnchor::Of(const DisplayObjectQz* target, eBoneName bone) {
    const DynamicObject* body = target != nullptr ? target->_GetInnerObject() : nullptr;
    if (body == nullptr) {
        return {};
    }
    if (runtime::Node* node = bone != eBoneName::eMax_Bone ? body->GetBone(bone) : nullptr) {
        return {node->Transform().Position(), node};
    }
    return {body->GetPos(), body->GetObject()};
}

runtime::Vec2 OverlayScreenPoint(runtime::Vec3 point) {
    runtime::Vec3 screen;
    if (const CameraWorld* world = RenderSingleton::Inst->GetCameraWorld(eWorldType::eTrueWorld).get()) {
        world->GetScreenPosByWorldPos(point, screen);
    }
    return {screen.x, screen.y};
}

}  // namespace LightQz
