/*
 * Finds the world point over which an overlay hangs and takes a snapshot of the camera for
 * projecting it.
 */
#include "objects/overlays/floating/OverlayAnchor.h"

#include "objects/display/DisplayObjectQz.h"
#include "objects/engine/DynamicObject.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/graphics/Camera.h"

namespace LightQz {

OverlayAnchor OverlayAnchor::Of(const DisplayObjectQz* target, eBoneName bone) {
    const DynamicObject* body = target != nullptr ? target->_GetInnerObject() : nullptr;
    if (body == nullptr) {
        return {};
    }
    // An empty bone slot gives null here and falls through to the body's own position and node.
    if (runtime::Node* node = bone != eBoneName::eMax_Bone ? body->GetBone(bone) : nullptr) {
        return {node->Transform().Position(), node};
    }
    return {body->GetPosInWorld(), body->GetObject()};
}

OverlayView OverlayView::Current() {
    OverlayView view;
    view.m_shakeBias = RenderSingleton::Inst->GetCameraShakeBias();
    if (const runtime::Camera* camera = RenderSingleton::Inst->GetMainCamera()) {
        // The view matrix is applied to a world point first and the projection second, so the
        // order matters.
        view.m_viewProjection = camera->Projection() * camera->View();
        view.m_pixels = camera->PixelViewport();
    }
    return view;
}

}  // namespace LightQz
