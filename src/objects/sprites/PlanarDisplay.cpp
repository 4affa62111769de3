#include "objects/sprites/PlanarDisplay.h"

#include "objects/display/attach/AttachFeature2D.h"
#include "objects/display/features/FindPathFeature2D.h"
#include "objects/sprites/AnimationObject2D.h"
#include "runtime/core/TypeInfo.h"

namespace LightQz {

void PlanarDisplay::_InitFeatures() {
    AddCommonFeatures();
    AddFeature<AttachFeature2D>(eFeatureType::eFT_Attach);
    AddFeature<FindPathFeature2D>(eFeatureType::eFT_FindPath);
    DisplayObjectQz::_InitFeatures();
}

void PlanarDisplay::SetPos(float x, float y) {
    if (m_object) {
        m_object->SetPosXY(x, y);
    }
}

void PlanarDisplay::MoveTo(runtime::Vec3 position, float speed) {
    if (m_object) {
        m_object->MoveTo(position.x, position.y, speed);
    }
}

void PlanarDisplay::SetCastOutline(bool outline, runtime::Color color1, runtime::Color color2, float size) {
    if (m_object) {
        m_object->SetCastOutline(outline, {runtime::Vec4(color1), runtime::Vec4(color2), size});
    }
}

bool PlanarDisplay::DetachFrom(uint32_t /*parentHandle*/) {
    AttachFeature2D::DettachSpriteObj(dynamic_cast<AnimationObject2D*>(m_object.Get()));
    // The node would otherwise stay on the parent, which would also delete this display with itself.
    if (const AttachFeature* link = GetAttachFeature(); link != nullptr && link->ParentHandle() != 0) {
        DisplayObjectQz::DetachFrom(link->ParentHandle());
    }
    return true;
}

}  // namespace LightQz
