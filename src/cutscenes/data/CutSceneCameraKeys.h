#pragma once

#include <string>

#include "cutscenes/data/CutSceneKeys.h"

// The keys of the camera. The camera record links them after loading: the last position and rotation key before a clip
// lead into that clip, and the clip hands over to the first ones after it.

namespace LightQz {

/// Hands the camera to an authored animation clip for the clip's length.
class CutSceneCamAnimClipKey : public CutSceneKeyOf<CutSceneCamAnimClipKey> {
public:
    bool HasNext() const override { return _Next != nullptr || _NextPos != nullptr || _NextRot != nullptr; }
    void Load(RuvoStream& lf, eCutSceneVersion version) override;
    void Modify(const CutSceneCtrlData& ctrlData) override;
    /// The transition out of a clip has its own coefficients for the position and the rotation.
    float GetInterpolateCoe(float /*time*/) const override { return 0; }

    int32_t AnimClipID() const { return mAnimationID; }
    const std::string& AnimClipName() const { return mAnimationName; }
    float ClipTimeLen() const { return mAnimClipTimeLen; }
    float ClipTimeEnd() const { return mKeyTime + mAnimClipTimeLen; }
    // The camera's pose at the start and the end of the clip.
    runtime::Vec3 ClipBeginPos() const { return mBeginPos; }
    runtime::Vec3 ClipEndPos() const { return mEndPos; }
    runtime::Vec3 ClipBeginAngle() const { return mBeginAngle; }
    runtime::Vec3 ClipEndAngle() const { return mEndAngle; }
    float interpolationCoePos() const { return _inner_coe_pos; }
    float interpolationCoeRot() const { return _inner_coe_rot; }
    /// Whether the clip is moved by `Offset` and turned by `YRotAngle`.
    bool bUseCtrlData() const { return mbUseCtrlData; }
    runtime::Vec3 Offset() const { return mOffset; }
    float YRotAngle() const { return mYRotAngle; }

    /// The position or rotation key that the clip hands over to, or null.
    CutSceneKeyBase* GetNextPRKey(eCutSceneKeyType type) const {
        return type == eCutSceneKeyType::ePosition ? _NextPos : _NextRot;
    }
    void SetNextPRKey(eCutSceneKeyType type, CutSceneKeyBase* key) {
        (type == eCutSceneKeyType::ePosition ? _NextPos : _NextRot) = key;
    }

    // These are reserved for an authoring tool; in the client they log an error and change nothing.
    void SetbUseCtrlData(bool) { LDebug::Error("CutSceneCamAnimClipKey.bUseCtrlData.set 只有编辑器可以调用！"); }
    void SetOffset(runtime::Vec3) { LDebug::Error("CutSceneCamAnimClipKey.Offset.set 只有编辑器可以调用！"); }
    void SetYRotAngle(float) { LDebug::Error("CutSceneCamAnimClipKey.YRotAngle.set 只有编辑器可以调用！"); }

    eCutSceneTransitionMode mPosOutType = eCutSceneTransitionMode::eSmooth;
    eCutSceneTransitionMode mRotOutType = eCutSceneTransitionMode::eSmooth;

private:
    void LogMissingClip() const;

    std::string mAnimClipDataPath, mAnimationName;
    int32_t mAnimationID = 0;  // a resource id
    float mAnimClipTimeLen = 0;
    float _inner_coe_pos = 0, _inner_coe_rot = 0;
    runtime::Vec3 mBeginPos, mEndPos, mBeginAngle, mEndAngle;
    bool mbUseCtrlData = false;
    runtime::Vec3 mOffset;
    float mYRotAngle = 0;
    CutSceneKeyBase* _NextPos = nullptr;
    CutSceneKeyBase* _NextRot = nullptr;
};

/// Adds the link to a following camera clip to the key class `Base`.
template <class Key, class Base>
class CutSceneKeyBeforeClip : public CutSceneKeyOf<Key, Base> {
public:
    bool HasNext() const override { return _NextClip != nullptr || Base::HasNext(); }
    CutSceneCamAnimClipKey* GetNextClip() const override { return _NextClip; }
    /// Null clears the link. A key that is not a clip key is logged and ignored.
    void SetNextClip(CutSceneKeyBase* key) override {
        auto* clip = dynamic_cast<CutSceneCamAnimClipKey*>(key);
        if (key != nullptr && clip == nullptr) {
            LDebug::Error(Key::kClassName, ".SetNextClip clip 必须是CutSceneCamAnimClipKey类型！");
            return;
        }
        _NextClip = clip;
    }

private:
    CutSceneCamAnimClipKey* _NextClip = nullptr;
};

class CutSceneCamPosKey : public CutSceneKeyBeforeClip<CutSceneCamPosKey, CutScenePositionKey> {
public:
    static constexpr const char* kClassName = "CutSceneCamPosKey";
};

class CutSceneCamRotKey : public CutSceneKeyBeforeClip<CutSceneCamRotKey, CutSceneRotateKey> {
public:
    static constexpr const char* kClassName = "CutSceneCamRotKey";
};

}  // namespace LightQz
