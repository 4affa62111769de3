/*
 * Creates the sound object of an attachment, and turns both a failed creation and the later
 * destruction of that object into a request to detach.
 */
#include "objects/sound/AttachSoundInfo.h"

#include "objects/engine/DynamicObject.h"
#include "objects/engine/SceneNodeHelper.h"
#include "objects/sound/SoundSingleton.h"
#include "runtime/scene/Node.h"

namespace LightQz {

void AttachSoundInfo::CreateAttach() {
    Pooled<ObjectBaseInfo> info = SoundSingleton::Inst->GetSoundObjectInfo(m_strResName);
    if (info == nullptr || !CreateObject(std::move(info))) {
        m_bNeedDettach = true;
        return;
    }
    // Registered only after creation has succeeded; the failure path above sets the flag itself.
    m_obj->AddDestroyNotify(runtime::Bind<&AttachSoundInfo::OnObjectDestroyed>(this));
    m_bJustLoaded = true;
}

void AttachSoundInfo::UpdateAttachVisible() {
    if (m_ent && IsAttached()) {
        m_ent->SetActive(IsVisible());
    }
}

void AttachSoundInfo::SetWorldType(eWorldType world) {
    if (m_ent) {
        SceneNodeHelper::SetSceneNodeToLayer(*m_ent, CullLayerDefine::World2Layer(world));
    }
}

}  // namespace LightQz
