/*
 * Switches the body's own node option and those of its bones, except pure nodes, when the body
 * becomes ready and a change was requested.
 */
#include "objects/display/features/RTFeature.h"

#include "components/option/SceneNodeOption.h"
#include "objects/engine/DynamicObject.h"

namespace LightQz {

void RTFeature::OnDisplayBaseInited() {
    if (!bNeedChange || !m_object->m_voz) {
        return;
    }
    m_object->m_voz->ChangeToRTShader();
    for (const runtime::Ref<SceneNodeOption>& option : m_object->GetBoneMapVOZ()) {
        if (option && !option->_bPureNode) {
            option->ChangeToRTShader();
        }
    }
}

}  // namespace LightQz
