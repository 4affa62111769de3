/*
 * Records an outline request and applies it later, once the body is ready. Until then
 * DoCastOutline returns early and the request stays pending, so it can be called repeatedly.
 */
#include "objects/display/features/OutlineFeature.h"

#include "components/option/SceneNodeOption.h"
#include "kernel/config/GlobalConfig.h"
#include "objects/engine/DynamicObject.h"
#include "objects/equipment/EquipmentCombineManager.h"

namespace LightQz {

void OutlineFeature::SetCastOutline(bool outline, runtime::Color color1, runtime::Color color2, float size) {
    if (outline != m_bIsOutline) {
        m_bIsOutline = outline;
        m_style = {color1, color2, size};
        // Switching on and off again before it is applied leaves a single request, which carries
        // the last state.
        m_preDo = true;
    }
}

void OutlineFeature::DoCastOutline() {
    if (!m_preDo || !IsInited()) {
        return;
    }
    m_preDo = false;
    if (m_bIsOutline && m_object->m_voz) {
        m_object->m_voz->_bOutline = false;  // It is also requested again for new parts of an outlined body.
    }
    m_object->SetCastOutline(m_bIsOutline, m_style);
    // The merged material is reset only after the body has received its new outline state.
    if (GlobalConfig::s_UseCombineEquipment && EquipmentCombineManager::Inst != nullptr) {
        EquipmentCombineManager::Inst->ResetMaterialByID(m_object->GetObjectHandle());
    }
}

}  // namespace LightQz
