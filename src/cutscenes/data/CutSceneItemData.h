#pragma once

#include <string>

#include "cutscenes/data/CutSceneItemBaseData.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/CameraShakeData.h"
#include "scene/core/SceneEnums.h"

// The item records other than the camera's. Setters that only log an error are reserved for an authoring tool.

namespace runtime {
class Node;
}

namespace LightQz {

/// A role: a display object that the cut puts on stage. It registers itself in its owner's role table.
class ObjectCutSceneData : public CutSceneItemBaseData {
public:
    explicit ObjectCutSceneData(CutSceneData& owner);

    void GetResList(CutSceneResList& list, CutSceneResCount* count) const override;
    void Load(RuvoStream& lf, eCutSceneVersion version) override;
    void CloneTo(CutSceneItemBaseData& other) const override;

    /// The id by which the other items of the cut refer to this role.
    int32_t RoleEditID() const { return mRoleEditId; }
    int32_t DisplayID() const { return mDisplayId; }
    void SetDisplayID(int32_t id) { mDisplayId = id; }
    const std::string& DisplayName() const { return mDisplayName; }
    void SetDisplayName(std::string name) { mDisplayName = std::move(name); }
    /// Whether the main player plays this role.
    bool IsMVP() const;
    /// Whether a copy of the main player is shown instead of the player's own display object.
    bool IsUseClone() const { return m_useClone; }
    void SetIsUseClone(bool value) { m_useClone = value; }

private:
    int32_t mRoleEditId = 0;
    int32_t mDisplayId = 0;
    std::string mDisplayName;
    bool m_useClone = false;
};

/// An element combine that plays from a source to a target. Each is a role, or a fixed position if its role id is 0.
class ElementCutSceneData : public CutSceneItemBaseData {
public:
    explicit ElementCutSceneData(CutSceneData& owner) : CutSceneItemBaseData(owner, eCutSceneItemsType::eCSI_Element) {}

    void GetResList(CutSceneResList& list, CutSceneResCount* count) const override;
    void Load(RuvoStream& lf, eCutSceneVersion version) override;
    void CloneTo(CutSceneItemBaseData& other) const override { dynamic_cast<ElementCutSceneData&>(other) = *this; }
    void Modify(const CutSceneCtrlData& ctrlData) override;

    int32_t SrcRoleID() const { return mSrcRoleID; }
    int32_t DestRoleID() const { return mDestRoleID; }
    // These warn about an unknown role and store it anyway.
    void SetSrcRoleID(int32_t id) { mSrcRoleID = CheckedRole(id); }
    void SetDestRoleID(int32_t id) { mDestRoleID = CheckedRole(id); }

    int32_t mElementCombineID = 0;
    std::string mElementName;
    runtime::Vec3 mSrcPos, mDestPos;

private:
    int32_t CheckedRole(int32_t id) const;

    int32_t mSrcRoleID = 0, mDestRoleID = 0;
};

/// A UI template that is shown during the item's time window.
class UICutSceneData : public CutSceneItemBaseData {
public:
    explicit UICutSceneData(CutSceneData& owner);

    void GetResList(CutSceneResList& list, CutSceneResCount* count) const override;
    void Load(RuvoStream& lf, eCutSceneVersion version) override;
    void CloneTo(CutSceneItemBaseData& other) const override { dynamic_cast<UICutSceneData&>(other) = *this; }

    int32_t UIResID() const { return mUIResID; }
    const std::string& UIName() const { return mUIName; }
    /// The id that identifies the panel to the UI callbacks of the play context.
    int32_t UserDefID() const { return mUserDefID; }

    void SetUIName(const std::string&) { LDebug::Error("UICutSceneData.UIName.set Should Not Happen！"); }
    void SetUserDefID(int32_t) { LDebug::Error("UICutSceneData.UserDefID.set Should Not Happen！"); }
    void SetGoLabel1(runtime::Node*) { LDebug::Error("UICutSceneData.PathLabel1.set 编辑器才能调用！"); }
    void SetGoLabel2(runtime::Node* label) { SetGoLabel1(label); }

private:
    int32_t mUIResID = 0;
    std::string mUIName;
    int32_t mUserDefID = 0;
};

/// The weather of a cut. It is not applied at play time.
class EnvCutSceneData : public CutSceneItemBaseData {
public:
    explicit EnvCutSceneData(CutSceneData& owner) : CutSceneItemBaseData(owner, eCutSceneItemsType::eCSI_Env) {}

    /// Throws OutOfRanceError for an unknown weather.
    void Load(RuvoStream& lf, eCutSceneVersion version) override;
    void CloneTo(CutSceneItemBaseData& other) const override { dynamic_cast<EnvCutSceneData&>(other) = *this; }

    eWeatherType mWeatherType = eWeatherType::eW_Rain;
};

class SoundCutSceneData : public CutSceneItemBaseData {
public:
    explicit SoundCutSceneData(CutSceneData& owner) : CutSceneItemBaseData(owner, eCutSceneItemsType::eCSI_Sound) {}

    void GetResList(CutSceneResList& list, CutSceneResCount* count) const override;
    void Load(RuvoStream& lf, eCutSceneVersion version) override;
    void CloneTo(CutSceneItemBaseData& other) const override { dynamic_cast<SoundCutSceneData&>(other) = *this; }

    const std::string& SoundName() const { return _mSoundName; }
    float SoundVolume() const { return _mSoundVolume; }
    bool bLoop() const { return _mbLoop; }
    float FadeInTime() const { return _mFadeInTime; }
    float FadeOutTime() const { return _mFadeOutTime; }
    /// Whether the sound plays to its own end, whatever the item's end time.
    bool bForcePlayOnceIgnoreEndTime() const { return mb2D && !_mbLoop; }

    void SetSoundName(const std::string&) {
        LDebug::Error("SoundCutSceneData.SoundName.set 只有编辑器才可以调用这个函数！");
    }
    void SetSoundVolume(float) { LDebug::Error("SoundCutSceneData.SoundVolume.set 只有编辑器才可以调用这个函数!"); }
    void SetbLoop(bool) { SetSoundVolume(0); }
    void SetFadeInTime(float) { LDebug::Error("SoundCutSceneData.FadeInTime.set 只有编辑器才可以调用这个函数!"); }
    void SetFadeOutTime(float) { LDebug::Error("SoundCutSceneData._mFadeOutTime.set 只有编辑器才可以调用这个函数!"); }

    bool mb2D = true;

private:
    std::string _mSoundName;
    float _mSoundVolume = 0.3f;
    bool _mbLoop = false;
    float _mFadeInTime = 0, _mFadeOutTime = 0;
};

class ShakeCutSceneData : public CutSceneItemBaseData {
public:
    explicit ShakeCutSceneData(CutSceneData& owner) : CutSceneItemBaseData(owner, eCutSceneItemsType::eCSI_Shake) {}

    void Load(RuvoStream& lf, eCutSceneVersion version) override;
    /// The copy's update scale factor is 1.
    void CloneTo(CutSceneItemBaseData& other) const override;

    CameraShakeData& ShakeData() { return mShakeData; }
    float xSpeed() const { return mShakeData._fXSpeed; }
    float ySpeed() const { return mShakeData._fYSpeed; }
    float zSpeed() const { return mShakeData._fZSpeed; }
    float xDecay() const { return mShakeData._fXDecay; }
    float yDecay() const { return mShakeData._fYDecay; }
    float zDecay() const { return mShakeData._fZDecay; }
    void SetxSpeed(float value) { mShakeData._fXSpeed = value; }
    void SetySpeed(float value) { mShakeData._fYSpeed = value; }
    void SetzSpeed(float value) { mShakeData._fZSpeed = value; }
    void SetxDecay(float value) { mShakeData._fXDecay = value; }
    void SetyDecay(float value) { mShakeData._fYDecay = value; }
    void SetzDecay(float value) { mShakeData._fZDecay = value; }
    float updateScaleFactor() const { return mfElementUpdateScaleFactor; }
    /// A value below 0.1 is logged and stored as 0.1.
    void SetupdateScaleFactor(float value);

private:
    CameraShakeData mShakeData{._bIsShakeFocus = true};
    float mfElementUpdateScaleFactor = 1;
};

}  // namespace LightQz
