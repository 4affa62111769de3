#pragma once

#include "objects/engine/ObjectWrapper.h"

namespace LightQz {

/// Owns an effect object of a track, and deletes it into the cache of its factory.
class EffectSlot {
public:
    EffectSlot() = default;
    EffectSlot(EffectSlot&&) noexcept = default;
    ~EffectSlot() { Delete(); }

    /// Creates the object from a pooled record, which it takes over. Returns false if the registry refuses it.
    bool Create(ObjectBaseInfo& info, OnCreated notify, float updateScale);
    /// The creation notification is not raised afterwards.
    void Delete();

    explicit operator bool() const { return static_cast<bool>(m_object); }
    ObjectWrapper* operator->() const { return &*m_object; }
    ObjectWrapper* Get() const { return m_object.Get(); }
    bool IsReady() const { return m_object && m_object->IsInited(); }
    /// Null until the object is ready.
    runtime::Node* Node() const { return IsReady() ? m_object->GetObject() : nullptr; }

private:
    runtime::Ref<ObjectWrapper> m_object;
};

}  // namespace LightQz
