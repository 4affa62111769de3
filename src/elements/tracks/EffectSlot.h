#pragma once

#include "objects/engine/ObjectWrapper.h"
#include "runtime/core/Required.h"

namespace LightQz {

/// Owns an effect object of a track, and deletes it into the cache of its factory.
class EffectSlot {
public:
    EffectSlot() = default;
    EffectSlot(EffectSlot&&) noexcept = default;
    ~EffectSlot() { Delete(); }

    /// Returns false if the registry refuses it.
    bool Create(Pooled<ObjectBaseInfo> info, OnCreated notify, float updateScale);
    /// The creation notification is not raised afterwards.
    void Delete();

    /// Null also if the object has deleted itself, as a sound does at its end, and now serves another user.
    ObjectWrapper* Get() const {
        ObjectWrapper* object = m_object.Get();
        return object != nullptr && object->GetObjectHandle() == m_handle ? object : nullptr;
    }
    explicit operator bool() const { return Get() != nullptr; }
    ObjectWrapper* operator->() const { return &runtime::Required(Get()); }
    bool IsReady() const { return Get() != nullptr && Get()->IsInited(); }
    bool HasFailed() const { return Get() != nullptr && Get()->HasLoadFailed(); }
    /// Null until the object is ready.
    runtime::Node* Node() const { return IsReady() ? m_object->GetObject() : nullptr; }

private:
    runtime::Ref<ObjectWrapper> m_object;
    uint32_t m_handle = 0;
};

}  // namespace LightQz
