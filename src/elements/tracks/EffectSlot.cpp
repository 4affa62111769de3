#include "elements/tracks/EffectSlot.h"

#include <utility>

#include "kernel/pool/PoolManager.h"
#include "objects/registry/ObjectSingleton.h"

namespace LightQz {

bool EffectSlot::Create(ObjectBaseInfo& info, OnCreated notify, float updateScale) {
    Delete();
    info.m_bAutoStart = true;
    const uint32_t handle = ObjectSingleton::Inst->_CreateBaseObject(std::move(notify), &info);
    if (handle == 0) {
        GiveBack(&info);
        return false;
    }
    m_object = ObjectSingleton::Inst->_GetObject(handle, false);
    if (m_object) {
        m_object->SetUpdateScale(updateScale);
    }
    return static_cast<bool>(m_object);
}

void EffectSlot::Delete() {
    if (ObjectWrapper* object = std::exchange(m_object, nullptr).Get()) {
        object->RemoveNotify();
        ObjectSingleton::Inst->_DeleteObject(object->GetObjectHandle(), false, true);
    }
}

}  // namespace LightQz
