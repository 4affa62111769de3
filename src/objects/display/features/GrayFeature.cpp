/*
 * Keeps the wanted grey state apart from the body's own, so that a new body can be given it once
 * it is ready.
 */
#include "objects/display/features/GrayFeature.h"

#include "objects/engine/DynamicObject.h"

namespace LightQz {

bool GrayFeature::ResetFeatureBegin(int32_t /*nNewDisplayID*/) {
    ClearBody();
    return true;
}

void GrayFeature::Destroy() {
    ClearBody();
    Feature::Destroy();
}

bool GrayFeature::CastGray() const {
    return m_object && m_object->GetCastGray();
}

void GrayFeature::SetCastGray(bool gray) {
    m_bIsGray = gray;
    if (m_object) {
        m_object->SetCastGray(gray);
    }
}

// Leaves m_bIsGray alone, which is what lets OnDisplayBaseInited mark the next body.
void GrayFeature::ClearBody() {
    if (CastGray()) {
        m_object->SetCastGray(false);
    }
}

}  // namespace LightQz
