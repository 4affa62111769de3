/*
 * Wraps a live 3D sound as an engine object, so that the registry can park, revive and delete it.
 * Once the resource is there, `_GetSceneNodeByRes` creates the sound, ties it to the object's
 * handle and adopts its node; `DestroySound` undoes this for deletion and revival alike. The
 * subclasses differ only in the kind of event they accept, and the factory picks the middleware or
 * the native one by the global setting.
 */
#include "objects/sound/SoundObject.h"

#include <utility>

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/pool/PoolManager.h"
#include "objects/registry/ObjectSingleton.h"
#include "objects/sound/EngineSound.h"
#include "objects/sound/SoundSingleton.h"
#include "objects/sound/backends/FlashSoundCollection.h"
#include "objects/sound/backends/MiddlewareEvent.h"
#include "resources/core/Resource.h"
#include "runtime/core/Numbers.h"
#include "runtime/scene/Node.h"

namespace LightQz {

bool SoundObject::Update(double fTime, float fDTime) {
    const bool awake = DynamicObject::Update(fTime, fDTime);
    if (HasLoadFailed()) {
        // This can end the object's life, so only the local `awake` is used afterwards.
        ObjectSingleton::Inst->_DeleteObject(m_uHandle, false, false);
    }
    return awake;
}

void SoundObject::_GetSceneNodeByRes(Resource& resource) {
    const Pooled<SoundParam> param = Take<SoundParam>();
    param->bAutoPlay = true;
    param->useID = {};
    param->autoDestroy = true;
    param->fVolumeOrigin = 1;
    m_snd = SoundSingleton::Inst->Create3DSound(*param);
    // The sound needs this handle to have the object deleted when it ends.
    m_snd->SetObjectHandle(m_uHandle);
    m_snd->SetSoundVector(m_ObjectInfo->m_vPos);

    std::shared_ptr<SoundEvent> event;
    if (const auto* eventName = m_ObjectInfo->m_UserObject1.If<std::string>()) {
        event = SoundSingleton::Inst->GetEvent(*eventName);
    } else {
        LDebug::Error("无法加载声音数据");
    }
    // A missing event, or one of another back end, is bound as null. The object still gets the
    // sound's node and becomes ready.
    m_snd->BindSound(event != nullptr && Accepts(*event) ? event : nullptr, resource.ResID());
    m_Object = m_snd->sceneNode();
    // Loading counts as 0.7 of the progress; `_UpdateObjectInfo` raises it to 1.
    m_fObjectInitProcess = 0.7f;
    m_strOrigName = resource.GetOrgName();
    m_nObjectState = eObjectState::eReady;
}

void SoundObject::_UpdateObjectInfo() {
    m_fObjectInitProcess = 1;
    _SetActive();
}

void SoundObject::_SetSleep() {
    SetNodeActive(false);
    SetParent(nullptr);  // The parent may be reused or destroyed while this object is parked.
}

void SoundObject::SetNodeActive(bool active) {
    m_ObjectInfo->m_bActive = active;
    if (m_Object) {
        m_Object->SetActive(active);
    }
}

void SoundObject::Revive(uint32_t handle, Pooled<ObjectBaseInfo> info, OnCreated notify) {
    if (!AdoptRecord(handle, std::move(info), std::move(notify))) {
        return;
    }
    // The old sound has to go first, because the next call overwrites `m_snd` and `m_Object`, and
    // the old node would then be left behind.
    DestroySound();
    _GetSceneNodeByRes(*m_res.Get());
    SetDeepSleep(false);
    if (m_Object) {
        m_Object->SetLayer(static_cast<int32_t>(m_ObjectInfo->m_eCulllayer));
    }
    // Set last, since `_GetSceneNodeByRes` has just set the state to `eReady`.
    m_nObjectState = eObjectState::eRevived;
}

/// The sound asks the registry to delete this object, which the registry has already removed at this point.
void SoundObject::DestroySound() {
    m_Object = nullptr;
    // The member is emptied before the service is called, so a nested call finds no sound to
    // destroy. The local pointer keeps the sound alive until its node has been destroyed.
    if (const std::shared_ptr<EngineSound> sound = std::exchange(m_snd, nullptr)) {
        // The service may already be gone. The node is destroyed even then.
        if (SoundSingleton::Inst != nullptr) {
            SoundSingleton::Inst->DestorySound(sound->Handle());
        }
        runtime::Destroy(sound->sceneNode());
    }
}

void SoundObject::Destroy() {
    // The base class then finds `m_Object` already null.
    DestroySound();
    DynamicObject::Destroy();
}

void SoundObject::SetParent(runtime::Node* parent) {
    if (m_Object) {
        m_Object->SetParent(parent, runtime::Keep::Local);
    }
}

void SoundObject::Start() {
    if (m_snd != nullptr) {
        m_snd->Start(0);
    }
}

void SoundObject::SetVolumeScale(float scale) {
    if (m_snd != nullptr) {
        m_snd->SetVolumeScale(scale);
    }
}

void SoundObject::SetAnimTime(double seconds) {
    if (m_snd != nullptr) {
        // The sound's timeline is in milliseconds: 1.5 seconds become 1500.
        m_snd->SetSoundTimeLine(runtime::ToInt(seconds * 1000));
    }
}

void SoundObject::PlaySound() {
    m_bPlay = true;
    // The object's own `m_snd` is affected only if its handle is in this list.
    for (const int32_t handle : m_vHandles) {
        SoundSingleton::Inst->Resume(handle);
    }
}

void SoundObject::StopSound() {
    m_bPlay = false;
    for (const int32_t handle : m_vHandles) {
        SoundSingleton::Inst->Stop(handle, 0, false);
    }
}

void SoundObject::PauseSound() {
    m_bPlay = false;
    for (const int32_t handle : m_vHandles) {
        SoundSingleton::Inst->Pause(handle);
    }
}

bool MiddlewareSoundObject::Accepts(const SoundEvent& event) const {
    return dynamic_cast<const MiddlewareEvent*>(&event) != nullptr;
}

bool NativeSoundObject::Accepts(const SoundEvent& event) const {
    return dynamic_cast<const NativeSoundEvent*>(&event) != nullptr;
}

bool FlashSoundObject::Accepts(const SoundEvent& event) const {
    return dynamic_cast<const FlashEvent*>(&event) != nullptr;
}

SoundObjectFactory::SoundObjectFactory() : ObjectFactory(eObjectType::eSoundObject, "sndobj") {
    SetcacheMax(32);
}

ObjectWrapper* SoundObjectFactory::CreateObject(Pooled<ObjectBaseInfo>& info, OnCreated notify, uint32_t handle) {
    // A refusal leaves the record with the caller. Past this check it is moved into the new
    // object.
    if (info == nullptr || handle == 0) {
        return nullptr;
    }
    if (GlobalConfig::s_UseMiddleware) {
        return runtime::Make<MiddlewareSoundObject>(handle, std::move(info), std::move(notify));
    }
    return runtime::Make<NativeSoundObject>(handle, std::move(info), std::move(notify));
}

}  // namespace LightQz
