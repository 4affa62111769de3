#pragma once

#include <optional>
#include <string>

#include "cutscenes/data/CutSceneCameraKeys.h"
#include "cutscenes/keys/NodeKeyCallBacks.h"
#include "resources/core/ResourceUse.h"
#include "runtime/animation/ClipPlayer.h"

// The callbacks of the camera item. The position and rotation keys before a clip lead the camera into the clip's first
// pose, the clip then animates it, and the clip key leads it from the clip's last pose to whatever follows.

namespace LightQz {

class CameraSceneItem;

class CamPosKeyCallBack final : public PosKeyCallBack {
public:
    explicit CamPosKeyCallBack(CameraSceneItem& item);

    void KeyEnter(const CutSceneKeyBase& key) override;
    void Interpolate(float time, float coe) override;

private:
    const CutSceneCamPosKey* _curPosKey = nullptr;
};

class CamRotKeyCallBack final : public RotKeyCallBack {
public:
    explicit CamRotKeyCallBack(CameraSceneItem& item);

    void KeyEnter(const CutSceneKeyBase& key) override;
    void Interpolate(float time, float coe) override;

private:
    const CutSceneCamRotKey* _curRotKey = nullptr;
};

class CamAnimClipKeyCallBack final : public AimingKeyCallBack {
public:
    explicit CamAnimClipKeyCallBack(CameraSceneItem& item);

    void KeyEnter(const CutSceneKeyBase& key) override;
    void Interpolate(float time, float coe) override;
    void OnKeyEnd() override { CloseClip(); }
    void OnKeyPause() override;
    void OnKeyResume() override;
    void Destroy() override { CloseClip(); }

    /// Lets the playing clip continue from this many seconds after its start.
    void SetAnimPos(float targetTime);

private:
    struct HandOver {
        float time;
        runtime::Vec3 value;
    };

    void InitTransFunction();
    void SetCameraAnimClip();
    void OnClipEnded(bool loaded);
    void LogClip(const char* text) const;
    void PlayAnimation(runtime::AnimationClip& clip);
    /// Stops the clip, which leaves its last pose, and releases it.
    void CloseClip();
    void SetPaused(bool paused);
    runtime::ClipPlayer::State* PlayingState() const;

    CameraSceneItem& _camItem;
    const CutSceneCamAnimClipKey* _curClip = nullptr;
    // Where the following keys take over the camera. Without a target it holds the clip's last pose.
    std::optional<HandOver> mTargetPos, mTargetRot;
    bool bAnimClipEnd = false;
    ResourceUse mClipResource;
    runtime::Ref<runtime::ClipPlayer> mAnimation;
    std::optional<std::string> curPlayingAnimClip;
};

}  // namespace LightQz
