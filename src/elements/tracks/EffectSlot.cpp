#include "elements/tracks/EffectSlot.h"

#include <utility>

#include "objects/registry/ObjectSingleton.h"

namespace LightQz {

bool EffectSlot::Create(Pooled<ObjectBaseInfo> info, OnCreated notify, float updateScale) {
    Delete();
    info->m_bAutoStart = true;
    m_handle = ObjectSingleton::Inst->_CreateBaseObject(std::move(notify), std::move(info));
    if (m_handle == 0) {
        return false;
    }
    m_object = ObjectSingleton::Inst->_GetObject(m_handle, false);
    if (m_object) {
        m_object->SetUpdateScale(updateScale);
    }
    return static_cast<bool>(m_object);
}

void EffectSlot::Delete() {
    ObjectWrapper* object = Get();
    m_object = nullptr;
    if (object != nullptr) {
        object->RemoveNotify();
        ObjectSingleton::Inst->_DeleteObject(m_handle, false, true);
    }
}

}  // namespace LightQz
