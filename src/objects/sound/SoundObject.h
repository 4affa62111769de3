#pragma once

#include <memory>
#include <string>
#include <vector>

#include "objects/engine/DynamicObject.h"
#include "objects/registry/ObjectFactory.h"

namespace LightQz {

class EngineSound;
class SoundEvent;

/// A positional sound as an engine object. Its record comes from `SoundSingleton::GetSoundObjectInfo`. When its
/// resource has loaded, it plays the event as a 3D sound and takes that sound's node as its own. When the sound ends,
/// the object is deleted.
class SoundObject : public DynamicObject {
public:
    using DynamicObject::DynamicObject;

    void Destroy() override;
    /// Deletes the object if its resource cannot be loaded, as at the end of its sound.
    bool Update(double fTime, float fDTime) override;
    /// A revived object creates a new node.
    bool CanRevive() const override { return true; }
    /// Replaces the sound, because the new record may name another event of the same bank.
    void Revive(uint32_t handle, Pooled<ObjectBaseInfo> info, OnCreated notify) override;
    void SetParent(runtime::Node* parent) override;

    // These do nothing until the resource has loaded.
    /// Plays from the beginning.
    virtual void Start();
    virtual void SetVolumeScale(float scale);
    void SetAnimTime(double seconds) override;

    // These resume, stop and pause the sounds in `m_vHandles`.
    virtual void PlaySound();
    virtual void StopSound();
    virtual void PauseSound();

    std::vector<int32_t> m_vHandles;
    bool m_bPlay = false;

protected:
    /// Whether the event belongs to the back end of this class.
    virtual bool Accepts(const SoundEvent& event) const = 0;

    void _GetSceneNodeByRes(Resource& resource) override;
    /// The record's scale, rotation, visibility, collider and shader do not apply to a sound.
    void _UpdateObjectInfo() override;
    void _SetActive() override { SetNodeActive(true); }
    void _SetSleep() override;

private:
    void SetNodeActive(bool active);
    void DestroySound();

    std::shared_ptr<EngineSound> m_snd;
};

class MiddlewareSoundObject final : public SoundObject {
public:
    using SoundObject::SoundObject;

protected:
    bool Accepts(const SoundEvent& event) const override;
};

class NativeSoundObject final : public SoundObject {
public:
    using SoundObject::SoundObject;

protected:
    bool Accepts(const SoundEvent& event) const override;
};

class FlashSoundObject final : public SoundObject {
public:
    using SoundObject::SoundObject;

protected:
    bool Accepts(const SoundEvent& event) const override;
};

/// Creates the sound objects of the active back end.
class SoundObjectFactory : public ObjectFactory {
public:
    SoundObjectFactory();

protected:
    ObjectWrapper* CreateObject(Pooled<ObjectBaseInfo>& info, OnCreated notify, uint32_t handle) override;
};

}  // namespace LightQz
