/*
 * Plays one accompanying effect on a single clock, m_fCurTime. The constructor works out when the
 * parts close, UpdateState moves the clock and lets the effect object, sound, material and shake
 * start or stop by it, and the effect is over once the clock passes m_fMaxTime. The owner has to
 * be bound through SetDependObject before the parts that need it can work: the shake, the facing
 * and the following. Destroy ends the parts and drops the record, which UpdateState takes as the
 * sign to do nothing more.
 */
#include "objects/animevent/ConcomitantEffect.h"

#include <algorithm>
#include <utility>

#include "kernel/core/LDebug.h"
#include "kernel/pool/PoolManager.h"
#include "objects/registry/ObjectSingleton.h"
#include "objects/sound/SoundParam.h"
#include "objects/sound/SoundSingleton.h"
#include "render/camera/RenderSingleton.h"

namespace LightQz {
namespace {

// The camera is looked up again at each use, so no pointer to it is kept between frames, and a
// missing render singleton only means that nothing shakes.
CameraWorld* CameraWorldToShake(eWorldType world) {
    return RenderSingleton::Inst != nullptr ? RenderSingleton::Inst->GetCameraWorld(world).get() : nullptr;
}

}  // namespace

ConcomitantEffect::ConcomitantEffect(int32_t nCurAnim, std::shared_ptr<const ConcomitantEffectData> data,
                                     std::shared_ptr<const ConDataExt> dataExt)
    : m_plusdata(std::move(data)), m_plusdataExt(std::move(dataExt)), m_nCurAnim(nCurAnim) {
    // The record is read here without a test, so data must not be null. A part that is not used
    // counts as 0: an effect object with delay 0.5 and life 2 closes at 2.5, a sound with delay 0
    // and life 2 at 2, and without material and shake m_fMaxTime is 2.5.
    const ConcomitantEffectData& record = *m_plusdata;
    m_fCloseEffectTime = record.m_uEffectID != 0 ? record.m_fEffectDelayTime + record.m_fEDestroyTime : 0;
    m_fCloseAudioTime = record.m_AudioID != 0 ? record.m_fAudioDelayTime + record.m_fADestroyTime : 0;
    m_fMaxTime =
        std::max({m_fCloseEffectTime, m_fCloseAudioTime, record.m_uMatID != 0 ? record.m_fMaterialDelayDestroyTime : 0,
                  record.m_uShake == 1 ? record.m_fShakeEndTime : 0});
}

ConcomitantEffect::~ConcomitantEffect() {
    // The notification is bound to this object's address, so it has to be removed before the
    // memory goes. The sound, the effect object and the shake are not ended here; Destroy does
    // that.
    ReleaseOwner();
}

void ConcomitantEffect::SetDependObject(DynamicObject* skeobj) {
    if (m_skeobj) {
        LDebug::Error("ccevent has binded");
        ReleaseOwner();
    }
    m_skeobj = skeobj;
    if (skeobj != nullptr && m_plusdata != nullptr && m_plusdata->m_bDependObject) {
        skeobj->AddDestroyNotify(runtime::Bind<&ConcomitantEffect::OnDependObjectDestroy>(this));
    }
}

void ConcomitantEffect::ReleaseOwner() {
    if (m_skeobj) {
        m_skeobj->RemoveDestroyNotify(runtime::Bind<&ConcomitantEffect::OnDependObjectDestroy>(this));
    }
    m_skeobj = nullptr;
}

void ConcomitantEffect::OnDependObjectDestroy(EngineObject& /*owner*/) {
    // Puts the clock past the end, 1.1 against 1, so that the next UpdateState returns false.
    // Nothing is released inside the notification itself.
    m_fCurTime = 1.1f;
    m_fMaxTime = 1;
}

bool ConcomitantEffect::UpdateState(float fDTime) {
    // The test comes first because the update steps below read the record without checking it.
    if (m_plusdata == nullptr) {
        return false;
    }
    m_fCurTime += fDTime;
    UpdateEffectObject();
    UpdateSound();
    UpdateMaterial();
    UpdateShake();
    return m_fCurTime <= m_fMaxTime;
}

void ConcomitantEffect::Destroy() {
    ReleaseOwner();
    StopSound();
    DeleteEffectObject();
    StopShake();
    m_material.Release();
    m_plusdata = nullptr;
    m_plusdataExt = nullptr;
}

void ConcomitantEffect::UpdateEffectObject() {
    // The flag stays set after the object is deleted, so an effect object is created once in the
    // life of the effect.
    if (!m_bCreatedEffect) {
        if (m_fCurTime >= m_plusdata->m_fEffectDelayTime && m_plusdata->m_uEffectID != 0) {
            CreateEffectObject();
        }
    } else if (m_fCurTime >= m_fCloseEffectTime) {
        DeleteEffectObject();
    } else if (m_plusdata->m_bFollower && m_skeobj) {
        if (ObjectWrapper* effect = ObjectSingleton::Inst->_GetObject(m_EffHandle, false)) {
            effect->SetPos(m_skeobj->GetPosInWorld());
        }
    }
}

void ConcomitantEffect::CreateEffectObject() {
    Pooled<ObjectBaseInfo> info = Take<ObjectBaseInfo>();
    info->m_bStatic = false;
    info->m_bCanPick = false;
    info->m_elayer = eLayerDefine::eTransparent;
    info->m_bAutoStart = true;
    info->m_bIsSwitchMesh = false;
    info->m_eCulllayer = eCullLayerDefine::eCL_Default;
    // The start position is the table's entry for this animation, not the owner's position. A
    // follower is moved onto its owner from the next update on.
    info->m_vPos = m_plusdataExt->PositionOf(m_nCurAnim);
    info->m_vRotate.y = m_skeobj ? m_skeobj->GetRotate() : 0;
    info->m_bNeedShow = true;
    info->m_eObjectType = eObjectType::eEffectObject;
    info->m_uResID = m_plusdata->m_uEffectID;
    m_EffHandle = ObjectSingleton::Inst->_CreateBaseObject({}, std::move(info));
    m_bCreatedEffect = true;
}

void ConcomitantEffect::DeleteEffectObject() {
    // The handle is cleared before it is used, so repeated calls, which come with each update
    // after the closing time, delete nothing twice.
    if (const uint32_t handle = std::exchange(m_EffHandle, 0); handle != 0 && ObjectSingleton::Inst != nullptr) {
        ObjectSingleton::Inst->_DeleteObject(handle, false, true);
    }
}

void ConcomitantEffect::UpdateSound() {
    if (m_bCreatedAudio) {
        if (m_fCurTime >= m_fCloseAudioTime) {
            StopSound();
        }
        return;
    }
    // While the sound singleton is missing the flag stays unset, so the start is tried again at
    // the next update.
    if (m_fCurTime < m_plusdata->m_fAudioDelayTime || m_plusdata->AudioName().empty() ||
        SoundSingleton::Inst == nullptr) {
        return;
    }
    const Pooled<SoundParam> param = Take<SoundParam>();
    param->uResId = m_plusdata->m_AudioID;
    param->soundName = m_plusdata->AudioName();
    param->uResName = m_plusdata->AudioName();
    param->autoDestroy = true;
    param->onPlayEnd = {};
    param->fFadeIn = 0;
    param->bAutoPlay = true;
    param->loop = false;
    param->useID = {};
    param->fVolumeOrigin = 1;
    m_AudioHandle = SoundSingleton::Inst->Play2DSound(*param);
    m_bCreatedAudio = true;
}

void ConcomitantEffect::StopSound() {
    if (const int32_t handle = std::exchange(m_AudioHandle, 0); handle > 0 && SoundSingleton::Inst != nullptr) {
        SoundSingleton::Inst->DestorySound(handle);
    }
}

void ConcomitantEffect::UpdateMaterial() {
    // The material has no closing step of its own. Its time only lengthens m_fMaxTime, and Destroy
    // releases it.
    if (!m_bReplaceMaterial && m_fCurTime > 0 && m_plusdata->m_uMatID != 0) {
        m_bReplaceMaterial = true;
        m_material.Request(m_plusdata->m_uMatID);
    }
}

void ConcomitantEffect::UpdateShake() {
    // The end is tested before the start. StopShake empties m_shakingWorld, so with the order
    // reversed the shake would start again after its end.
    if (m_fCurTime >= m_plusdata->m_fShakeEndTime) {
        StopShake();
    } else if (!m_shakingWorld && m_plusdata->m_uShake == 1 && m_skeobj) {
        // The world is remembered so that the stop reaches the same camera even if the owner has
        // changed worlds or is gone by then.
        m_shakingWorld = m_skeobj->GetWorldType();
        if (CameraWorld* world = CameraWorldToShake(*m_shakingWorld)) {
            world->StartShakeDuration(1.5f, 0.5f, 0);
            // The count is read right after the start, so it stands for this shake when StopShake
            // hands it back.
            m_shakeNumber = world->ShakeCount();
        }
    }
}

void ConcomitantEffect::StopShake() {
    if (CameraWorld* world = m_shakingWorld ? CameraWorldToShake(*m_shakingWorld) : nullptr) {
        world->StopShake(m_shakeNumber);
    }
    m_shakingWorld.reset();
}

}  // namespace LightQz
