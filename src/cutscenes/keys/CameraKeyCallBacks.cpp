#include "cutscenes/keys/CameraKeyCallBacks.h"

#include <utility>

#include "cutscenes/data/CutSceneLog.h"
#include "cutscenes/items/CameraSceneItem.h"
#include "resources/core/AnimationResource.h"
#include "runtime/core/Log.h"

namespace LightQz {

CamPosKeyCallBack::CamPosKeyCallBack(CameraSceneItem& item) : PosKeyCallBack(item, &item.CamWorld()) {}

void CamPosKeyCallBack::KeyEnter(const CutSceneKeyBase& key) {
    _curPosKey = &static_cast<const CutSceneCamPosKey&>(key);
    if (_curPosKey->GetNextClip() == nullptr) {
        PosKeyCallBack::KeyEnter(key);
    }
}

void CamPosKeyCallBack::Interpolate(float time, float coe) {
    const CutSceneCamAnimClipKey* clip = _curPosKey->GetNextClip();
    const eCutSceneTransitionMode mode = _curPosKey->mTransitionType;
    if (clip == nullptr) {
        PosKeyCallBack::Interpolate(time, coe);
    } else if (time < clip->KeyTime() && mode != eCutSceneTransitionMode::eLazy && !_curPosKey->mData.empty()) {
        Target().SetPosition(CutSceneBlend(mode, _curPosKey->mData[0], clip->ClipBeginPos(), coe));
    }
}

CamRotKeyCallBack::CamRotKeyCallBack(CameraSceneItem& item) : RotKeyCallBack(item, &item.CamWorld()) {}

void CamRotKeyCallBack::KeyEnter(const CutSceneKeyBase& key) {
    _curRotKey = &static_cast<const CutSceneCamRotKey&>(key);
    if (_curRotKey->GetNextClip() == nullptr) {
        RotKeyCallBack::KeyEnter(key);
    }
}

void CamRotKeyCallBack::Interpolate(float time, float coe) {
    const CutSceneCamAnimClipKey* clip = _curRotKey->GetNextClip();
    if (clip == nullptr) {
        RotKeyCallBack::Interpolate(time, coe);
        return;
    }
    if (time >= clip->KeyTime()) {
        return;
    }
    const eCutSceneTransitionMode mode = _curRotKey->mTransitionType;
    if (mode == eCutSceneTransitionMode::eImmediately) {
        Target().SetRotation(runtime::FromEuler(clip->ClipBeginAngle()));
    } else if (mode == eCutSceneTransitionMode::eSmooth || _curRotKey->DirType() == eCutSceneDirectionType::eEulerKey) {
        SetRotation(CutSceneBlend(mode, _curRotKey->mEuler, clip->ClipBeginAngle(), coe));
    } else if (_curRotKey->DirType() == eCutSceneDirectionType::eTargetObject) {
        LookAtRole(*_curRotKey);
    }
}

CamAnimClipKeyCallBack::CamAnimClipKeyCallBack(CameraSceneItem& item)
    : AimingKeyCallBack(item, &item.CamWorld()), _camItem(item) {}

void CamAnimClipKeyCallBack::KeyEnter(const CutSceneKeyBase& key) {
    bAnimClipEnd = false;
    _curClip = &static_cast<const CutSceneCamAnimClipKey&>(key);
    InitTransFunction();
    if (_curClip->AnimClipID() != 0) {
        SetCameraAnimClip();
    } else {
        CutSceneWarning("CamAnimClipKeyCallBack.KeyEnter clip resID = 0, 没有设置clip 或者没有打包csv。 clipName = " +
                        _curClip->AnimClipName());
    }
}

void CamAnimClipKeyCallBack::InitTransFunction() {
    mTargetPos = mTargetRot = std::nullopt;
    if (const CutSceneCamAnimClipKey* nextClip = _curClip->NextKey()) {
        mTargetPos = {nextClip->KeyTime(), nextClip->ClipBeginPos()};
        mTargetRot = {nextClip->KeyTime(), nextClip->ClipBeginAngle()};
    }
    const auto* position = static_cast<const CutSceneCamPosKey*>(_curClip->GetNextPRKey(eCutSceneKeyType::ePosition));
    if (position != nullptr && !position->mData.empty()) {
        mTargetPos = {position->KeyTime(), position->mData[0]};
    }
    if (const CutSceneKeyBase* rotation = _curClip->GetNextPRKey(eCutSceneKeyType::eRotation)) {
        mTargetRot = {rotation->KeyTime(), static_cast<const CutSceneCamRotKey*>(rotation)->mEuler};
    }
}

void CamAnimClipKeyCallBack::SetCameraAnimClip() {
    const CutSceneCtrlData* ctrlData = _camItem.CtrlData();
    if (ctrlData != nullptr || _curClip->bUseCtrlData()) {
        runtime::Vec3 position;
        float angle = 0;
        if (_curClip->bUseCtrlData()) {
            position = _curClip->Offset();
            angle = _curClip->YRotAngle();
        }
        if (ctrlData != nullptr) {
            ctrlData->ModifyPos(position);
            angle += ctrlData->YRotAngle();
        }
        _camItem.EnterCameraBase(position, angle);
    }

    mClipResource.Request(_curClip->AnimClipID(), runtime::Bind<&CamAnimClipKeyCallBack::OnClipEnded>(this));
    if (!mClipResource.HasEnded()) {
        LogClip("CamAnimClipKeyCallBack.SetCameraAnimClip 摄像机动画使用的 AnimationRes 需要预先加载！ id = ");
    }
}

void CamAnimClipKeyCallBack::OnClipEnded(bool /*loaded*/) {
    if (auto* clip = mClipResource.Content<runtime::AnimationClip>()) {
        clip->legacy = true;
        PlayAnimation(*clip);
    } else if (dynamic_cast<const AnimationResource*>(mClipResource.Get().get()) != nullptr) {
        LDebug::Error("CamraSceneItem.OnResLoaded AnimationClip==null!");
    } else {
        LogClip("CamAnimClipKeyCallBack.SetCameraAnimClip Load Animation Resource Error ， id = ");
    }
}

void CamAnimClipKeyCallBack::LogClip(const char* text) const {
    LDebug::Error(text, std::to_string(_curClip->AnimClipID()) + ",AnimClip Name = " + _curClip->AnimClipName());
}

void CamAnimClipKeyCallBack::PlayAnimation(runtime::AnimationClip& clip) {
    mAnimation = Target().GetNode().GetOrAdd<runtime::ClipPlayer>();
    curPlayingAnimClip = clip.Name();
    if (const runtime::ClipPlayer::State* state = PlayingState(); state == nullptr || state->clip != &clip) {
        mAnimation->AddClip(&clip, clip.Name());
    }
    mAnimation->Play(clip.Name(), runtime::ClipPlayer::Stop::All);
    SetPaused(false);  // An earlier cut may have been stopped while this clip was paused.
}

void CamAnimClipKeyCallBack::Interpolate(float time, float /*coe*/) {
    const float sinceEnd = time - _curClip->ClipTimeEnd();
    if (sinceEnd < 0) {
        return;
    }
    if (!std::exchange(bAnimClipEnd, true)) {
        CloseClip();
    }
    if (mTargetPos && time < mTargetPos->time && _curClip->mPosOutType != eCutSceneTransitionMode::eLazy) {
        Target().SetPosition(CutSceneBlend(_curClip->mPosOutType, _curClip->ClipEndPos(), mTargetPos->value,
                                           sinceEnd * _curClip->interpolationCoePos()));
    }
    if (mTargetRot && time < mTargetRot->time && _curClip->mRotOutType != eCutSceneTransitionMode::eLazy) {
        SetRotation(CutSceneBlend(_curClip->mRotOutType, _curClip->ClipEndAngle(), mTargetRot->value,
                                  sinceEnd * _curClip->interpolationCoeRot()));
    }
}

void CamAnimClipKeyCallBack::CloseClip() {
    if (mAnimation && curPlayingAnimClip) {  // Another camera item may be playing a clip by now.
        mAnimation->StopClip(*curPlayingAnimClip);
    }
    curPlayingAnimClip.reset();
    _camItem.LeaveCameraBase();
    mClipResource.Release();
}

void CamAnimClipKeyCallBack::OnKeyPause() {
    SetPaused(true);
}

void CamAnimClipKeyCallBack::OnKeyResume() {
    SetPaused(false);
}

void CamAnimClipKeyCallBack::SetPaused(bool paused) {
    if (!mAnimation) {
        runtime::Log::Error("mAnimation==null on CamAnimClipKeyCallBack.");
    } else if (runtime::ClipPlayer::State* state = PlayingState()) {
        state->speed = paused ? 0 : 1;
    } else if (curPlayingAnimClip) {
        runtime::Log::Error(*curPlayingAnimClip + " is null.");
    }
}

void CamAnimClipKeyCallBack::SetAnimPos(float targetTime) {
    if (runtime::ClipPlayer::State* state = PlayingState()) {
        state->time = targetTime;
        state->speed = 1;
    }
}

runtime::ClipPlayer::State* CamAnimClipKeyCallBack::PlayingState() const {
    return mAnimation && curPlayingAnimClip ? mAnimation->Find(*curPlayingAnimClip) : nullptr;
}

}  // namespace LightQz
