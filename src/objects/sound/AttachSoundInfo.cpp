#include "objects/sound/AttachSoundInfo.h"

#include <utility>

#include "objects/engine/DynamicObject.h"
#include "objects/engine/SceneNodeHelper.h"
#include "objects/sound/SoundSingleton.h"
#include "runtime/scene/Node.h"

namespace LightQz {

void AttachSoundInfo::CreateAttach() {
    m_bNeedCreat = false;
    ObjectBaseInfo* info = SoundSingleton::Inst->GetSoundObjectInfo(m_strResName);
    if (info == nullptr || !CreateObject(info)) {
        m_bNeedDettach = true;
        return;
    }
    m_obj->AddDestroyNotify(runtime::Bind<&AttachSoundInfo::OnObjectDestroyed>(this));
    m_bJustLoaded = true;
}

void AttachSoundInfo::SetAttachVisible(bool visible) {
    if (std::exchange(m_visible, visible) != visible && m_ent) {
        m_ent->SetActive(visible);
    }
}

void AttachSoundInfo::SetWorldType(eWorldType world) {
    if (m_ent) {
        SceneNodeHelper::SetSceneNodeToLayer(*m_ent, CullLayerDefine::World2Layer(world));
    }
}

}  // namespace LightQz
