/*
 * Adapts the shared planar display to a sprite body by directing bones and attachments to the
 * sprite's foot node and by spreading outlines to whatever is attached. The body's type is tested
 * at each call, so another kind of body falls back to ordinary nodes.
 */
#include "objects/sprites/DisplayObject2D.h"

#include "objects/display/attach/AttachFeature.h"
#include "objects/sprites/SpriteObject2D.h"

namespace LightQz {

SpriteObject2D* DisplayObject2D::GetSprite() const {
    return dynamic_cast<SpriteObject2D*>(m_object.Get());
}

void DisplayObject2D::SetCastOutline(bool outline, runtime::Color color1, runtime::Color color2, float size) {
    PlanarDisplay::SetCastOutline(outline, color1, color2, size);
    const AttachFeature* attachments = GetAttachFeature();
    if (attachments == nullptr) {
        return;
    }
    // The call is virtual, so a child of this class outlines its own attachments in turn.
    attachments->ForeachDisplay([&](DisplayObjectQz& child) { child.SetCastOutline(outline, color1, color2, size); });
    attachments->ForeachObject([&](const AttachInfo& part) {
        if (part.m_obj) {
            part.m_obj->SetCastOutline(outline, {runtime::Vec4(color1), runtime::Vec4(color2), size});
        }
    });
}

runtime::Node* DisplayObject2D::_GetBoneObject(eBoneName /*bone*/) const {
    const SpriteObject2D* sprite = GetSprite();
    return sprite != nullptr ? sprite->GetFootTransform() : GetNode();
}

runtime::Node* DisplayObject2D::_GetAttachTransform(runtime::Node* bone) const {
    const SpriteObject2D* sprite = GetSprite();
    // Unlike `_GetBoneObject`, this falls back to the given bone if the sprite has no foot node.
    return sprite != nullptr && sprite->GetFootTransform() != nullptr ? sprite->GetFootTransform() : bone;
}

}  // namespace LightQz
