/*
 * Holds the creation record and the handle of an engine object and tells listeners of its end.
 * OnDestroy raises the first listener list and keeps it, so a cached object can raise it again.
 * Destroy drops that list unheard and raises the second, so OnDestroy has to come first if the
 * first list is to hear of the removal.
 */
#include "objects/engine/EngineObject.h"

#include "runtime/core/Required.h"

namespace LightQz {
namespace {

void Subscribe(runtime::DelegateList<void(EngineObject&)>& listeners, OnDestroy listener) {
    if (listener) {
        listeners.Add(std::move(listener));
    }
}

void Unsubscribe(runtime::DelegateList<void(EngineObject&)>& listeners, const OnDestroy& listener) {
    if (listener == OnDestroy()) {
        listeners.Clear();
    } else {
        listeners.Remove(listener);
    }
}

}  // namespace

EngineObject::EngineObject(uint32_t handle, Pooled<ObjectBaseInfo> info, OnCreated notify)
    : LeakTracker(runtime::Required(info.get()).m_strName),
      m_ObjectInfo(std::move(info)),
      m_uHandle(handle),
      m_world(m_ObjectInfo->m_worldType),
      m_InitNotify(std::move(notify)) {}

void EngineObject::Destroy() {
    m_evtDestroy.Clear();
    m_InitNotify = nullptr;
    // The list is moved out before the call, so a listener that subscribes or unsubscribes changes
    // the emptied member and not the list being walked.
    std::exchange(m_evtRealDestroy, {})(*this);
    runtime::Destroy(this);
}

void EngineObject::OnDestroy() {
    m_evtDestroy(*this);
}

void EngineObject::SetHeightOffset(float offset) {
    m_fHeightOffset = offset;
    __InnerSetPos();
}

void EngineObject::AddDestroyNotify(LightQz::OnDestroy listener) {
    Subscribe(m_evtDestroy, std::move(listener));
}

void EngineObject::RemoveDestroyNotify(const LightQz::OnDestroy& listener) {
    Unsubscribe(m_evtDestroy, listener);
}

void EngineObject::AddRealDestroyNotify(LightQz::OnDestroy listener) {
    Subscribe(m_evtRealDestroy, std::move(listener));
}

void EngineObject::RemoveRealDestroyNotify(const LightQz::OnDestroy& listener) {
    Unsubscribe(m_evtRealDestroy, listener);
}

}  // namespace LightQz
