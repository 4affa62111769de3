#include "elements/tracks/SoundElementTrack.h"

#include "kernel/pool/PoolManager.h"
#include "objects/display/DisplayAttachInfo.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/display/attach/AttachFeature.h"
#include "objects/registry/ObjectSingleton.h"
#include "objects/sound/SoundObject.h"
#include "objects/sound/SoundSingleton.h"
#include "runtime/scene/Node.h"

namespace LightQz {

SoundElementTrack::SoundElementTrack(const TrackContext& context)
    : ResourceTrack(context), _soundData(context.As<SOUND_ELEMENTDATA>()) {
    m_bNothingToPlay = _soundData._sResName.empty();
}

void SoundElementTrack::OnPrepareStart() {
    if (_soundData._eSoundType == eLinkTargetType::eLink2Obj) {
        AddDependSrcObjectDestory();
    }
}

bool SoundElementTrack::TryEffectLocation() {
    if (!m_location._bForcePlaySound && !InvolvesPlayer()) {
        return false;
    }
    if (!_soundData._bIs3DSound) {
        Play2D();
    } else if (!(_soundData._eSoundType == eLinkTargetType::eLink2Pos ? PlayAtPosition() : PlayAttached())) {
        return false;
    }
    if (m_playing.volume.Start(m_vKeys.offsetFrame)) {
        _SetVolumeValue(m_playing.volume.FirstValue().x);
    }
    return true;
}

bool SoundElementTrack::PlayAtPosition() {
    Pooled<ObjectBaseInfo> info = SoundSingleton::Inst->GetSoundObjectInfo(_soundData._sResName);
    if (info == nullptr) {
        return false;
    }
    const runtime::Vec3 position = info->m_vPos = SidePosition(_soundData._bPosBindSource) + _soundData._pos;
    runtime::Vec3 noOffset;
    TryCreatObject(std::move(info), noOffset, nullptr);
    if (runtime::Node* node = m_Obj.Node()) {
        node->Transform().SetPosition(position);
    }
    return true;
}

bool SoundElementTrack::PlayAttached() {
    DisplayObjectQz* display = Ready(m_bound);
    if (display == nullptr) {
        return false;
    }
    DisplayAttachInfo* request = NewAttachInfo(_soundData, _soundData._uResID);
    request->strResName = _soundData._sResName;  // The attachment looks the event up by it.
    request->bIsSound = true;
    request->eObject = eObjectType::eSoundObject;
    request->onCreated = runtime::Bind<&SoundElementTrack::OnAttachSuccess>(this);
    if (display->AttachByInfo(request)) {
        m_playing.attachment = display->GetAttachFeature()->GetBoneAttachInfo(_soundData._object1Bone)->back();
    }
    return true;
}

void SoundElementTrack::OnAttachSuccess(uint32_t handle) {
    if (auto* sound = ObjectSingleton::Inst->GetDynamicObject<SoundObject>(handle)) {
        sound->Start();
        OnObjectCreated();
    }
}

void SoundElementTrack::Play2D() {
    const Pooled<SoundParam> param = Take<SoundParam>();
    param->uResId = _soundData._uResID;
    param->uResName = _soundData._sResName;
    param->autoDestroy = true;
    param->group = eSoundGroup::eSG_Group0;
    m_playing.handle2D = SoundSingleton::Inst->Play2DSound(*param);
}

void SoundElementTrack::OnUpdateKeyframe(float fCurTime, float /*fDTime*/) {
    if (m_playing.volume.IsMoving()) {
        _SetVolumeValue(m_playing.volume.Advance(fCurTime).x);
    }
}

void SoundElementTrack::OnObjectCreated() {
    if (m_playing.lastVolume) {
        _SetVolumeValue(*m_playing.lastVolume);
    }
}

void SoundElementTrack::_SetVolumeValue(float volume) {
    m_playing.lastVolume = volume;
    if (m_playing.handle2D != 0) {
        SoundSingleton::Inst->SetVolume(m_playing.handle2D, volume);
        return;
    }
    ObjectWrapper* object = m_playing.attachment
                                ? ObjectSingleton::Inst->_GetObject(m_playing.attachment->m_uObjectHandle, false)
                                : m_Obj.Get();
    if (auto* sound = dynamic_cast<SoundObject*>(object); sound != nullptr && sound->IsInited()) {
        sound->SetVolumeScale(volume);
    }
}

void SoundElementTrack::OnDestroy(bool toTargetState) {
    const Playing ended = std::exchange(m_playing, {});
    if (const DisplayObjectQz* display = ended.attachment ? m_bound.Get() : nullptr) {
        display->GetAttachFeature()->Detach(*ended.attachment);
    }
    if (ended.handle2D != 0) {
        SoundSingleton::Inst->DestorySound(ended.handle2D);
    }
    ResourceTrack::OnDestroy(toTargetState);
}

}  // namespace LightQz
