#include "elements/tracks/SoundElementTrack.h"

#include "kernel/pool/PoolManager.h"
#include "objects/display/DisplayAttachInfo.h"
#include "objects/display/DisplayObjectQz.h"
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
    if (m_volume.Start(m_vKeys.offsetFrame)) {
        _SetVolumeValue(m_volume.FirstValue().x);
    }
    return true;
}

bool SoundElementTrack::PlayAtPosition() {
    ObjectBaseInfo* info = SoundSingleton::Inst->GetSoundObjectInfo(_soundData._sResName);
    if (info == nullptr) {
        return false;
    }
    const runtime::Vec3 position = info->m_vPos = SidePosition(_soundData._bPosBindSource) + _soundData._pos;
    runtime::Vec3 noOffset;
    TryCreatObject(info, noOffset, nullptr);
    if (runtime::Node* node = m_Obj.Node()) {
        node->Transform().SetPosition(position);
    }
    return true;
}

bool SoundElementTrack::PlayAttached() {
    DisplayObjectQz* display = ReadyDisplay(BoundHandle());
    if (display == nullptr) {
        return false;
    }
    _attachHandle = std::make_shared<uint32_t>(0);
    DisplayAttachInfo* request = NewAttachInfo(_soundData, _soundData._uResID);
    request->strResName = _soundData._sResName;  // The attachment looks the event up by it.
    request->bIsSound = true;
    request->eObject = eObjectType::eSoundObject;
    request->onCreated = [this, weakHandle = std::weak_ptr(_attachHandle)](uint32_t handle) {
        if (const auto attachHandle = weakHandle.lock()) {
            *attachHandle = handle;
            if (auto* sound = ObjectSingleton::Inst->GetDynamicObject<SoundObject>(handle)) {
                sound->Start();
                OnObjectCreated();
            }
        }
    };
    if (!display->AttachByInfo(request)) {
        _attachHandle = nullptr;
    }
    return true;
}

void SoundElementTrack::Play2D() {
    auto* param = Take<SoundParam>();
    param->uResId = _soundData._uResID;
    param->uResName = _soundData._sResName;
    param->autoDestroy = true;
    param->group = eSoundGroup::eSG_Group0;
    _2dSoundHanlde = SoundSingleton::Inst->Play2DSound(*param);
    GiveBack(param);
}

void SoundElementTrack::OnUpdateKeyframe(float fCurTime, float /*fDTime*/) {
    if (m_volume.IsMoving()) {
        _SetVolumeValue(m_volume.Advance(fCurTime).x);
    }
}

void SoundElementTrack::OnObjectCreated() {
    if (m_lastVolume) {
        _SetVolumeValue(*m_lastVolume);
    }
}

void SoundElementTrack::_SetVolumeValue(float volume) {
    m_lastVolume = volume;
    if (_2dSoundHanlde != 0) {
        SoundSingleton::Inst->SetVolume(_2dSoundHanlde, volume);
        return;
    }
    ObjectWrapper* object =
        _attachHandle != nullptr ? ObjectSingleton::Inst->_GetObject(*_attachHandle, false) : m_Obj.Get();
    if (auto* sound = dynamic_cast<SoundObject*>(object); sound != nullptr && sound->IsInited()) {
        sound->SetVolumeScale(volume);
    }
}

void SoundElementTrack::OnDestroy(bool toTargetState) {
    if (std::exchange(_attachHandle, nullptr) != nullptr) {
        if (DisplayObjectQz* display = FindDisplay(BoundHandle())) {
            display->DetachObject_Engine(_soundData._object1Bone, _soundData._uResID, false);
        }
    }
    if (_2dSoundHanlde != 0) {
        SoundSingleton::Inst->DestorySound(std::exchange(_2dSoundHanlde, 0));
    }
    m_volume = {};
    m_lastVolume.reset();
    ResourceTrack::OnDestroy(toTargetState);
}

}  // namespace LightQz
