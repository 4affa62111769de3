#pragma once

#include <optional>
#include <string>
#include <vector>

#include "cutscenes/data/CutSceneKeyBase.h"
#include "kernel/core/LDebug.h"
#include "objects/engine/BoneName.h"
#include "runtime/math/Vectors.h"

// The keys of objects and UI panels. Their setters are reserved for an authoring tool; in the client they log an error
// and change nothing.

namespace LightQz {

/// The value of a segment from `from` to `to` at the unclamped progress `coe`.
runtime::Vec3 CutSceneBlend(eCutSceneTransitionMode mode, runtime::Vec3 from, runtime::Vec3 to, float coe);

/// A pause in the motion of a position key, in seconds of the cut.
struct CutSceneStopNode {
    float BeginTime() const { return mStopBeginTime; }
    float Duration() const { return mStopDuration; }
    float EndTime() const { return mStopBeginTime + mStopDuration; }
    void SetBeginTime(float) { LDebug::Error("CutSceneStopNode.StopBeginTime.set 只有在编辑器可以调用！"); }
    void SetDuration(float) { LDebug::Error("CutSceneStopNode.Duration.set 只有在编辑器可以调用！"); }

    float mStopBeginTime = 0;
    float mStopDuration = 0;
};

/// The start of a path segment that ends at the next key's first point. One point gives a straight line; a second and
/// a third are the control points of a quadratic or cubic Bézier curve.
class CutScenePositionKey : public CutSceneKeyOf<CutScenePositionKey> {
public:
    static constexpr int32_t MaxPoint = 3;

    struct PathPoint {
        runtime::Vec3 position;
        runtime::Vec3 tangent;
    };

    void Load(RuvoStream& lf, eCutSceneVersion version) override;
    void Modify(const CutSceneCtrlData& ctrlData) override;
    /// Returns 0 for a key with stops; `CalculateInterpolateCoe` takes those into account.
    float GetInterpolateCoe(float time) const override;

    int32_t StopNodeCount() const { return static_cast<int32_t>(mStopList.size()); }
    float TotalStopTime() const { return mTotalStopTime; }
    /// An invalid index is logged and gives null.
    const CutSceneStopNode* GetStopNodeByIndex(int32_t index) const;

    /// The progress along the segment at this time of the cut. It stands still during each stop.
    float CalculateInterpolateCoe(float time) const;
    /// Evaluates the path through the first `pointCount` points, which must exist. Curves ignore the transition mode.
    PathPoint Evaluate(int32_t pointCount, float coe) const;

    std::vector<runtime::Vec3> mData;
    eCutSceneTransitionMode mTransitionType = eCutSceneTransitionMode::eSmooth;
    std::vector<CutSceneStopNode> mStopList;
    float mTotalStopTime = 0;
};

class CutSceneRotateKey : public CutSceneKeyOf<CutSceneRotateKey> {
public:
    void Load(RuvoStream& lf, eCutSceneVersion version) override;
    void Modify(const CutSceneCtrlData& ctrlData) override;

    eCutSceneDirectionType DirType() const { return mDirType; }
    void SetDirType(eCutSceneDirectionType type) { mDirType = type; }
    int32_t LookRoleID() const { return mLookRoleID; }
    void SetLookRoleID(int32_t) { LDebug::Error("CutSceneRotateKey.LookRoleID.set 只有编辑器中可以调用！"); }

    /// The Euler angles on the way to the next key. Each component is blended alone, so 350 to 10 turns through 340.
    runtime::Vec3 EulerAt(float coe) const;

    eCutSceneDirectionType mDirType = eCutSceneDirectionType::eEulerKey;
    runtime::Vec3 mEuler;
    int32_t mLookRoleID = 0;
    runtime::Vec3 mLookRoleOffset;
    eCutSceneTransitionMode mTransitionType = eCutSceneTransitionMode::eSmooth;
};

class CutSceneScaleKey : public CutSceneKeyOf<CutSceneScaleKey> {
public:
    void Load(RuvoStream& lf, eCutSceneVersion version) override;
    /// The scale on the way to the next key.
    runtime::Vec3 ScaleAt(float coe) const;

    runtime::Vec3 mScale{1, 1, 1};
    eCutSceneTransitionMode mTransitionType = eCutSceneTransitionMode::eSmooth;
};

class CutSceneColorKey : public CutSceneKeyOf<CutSceneColorKey> {
public:
    void Load(RuvoStream& lf, eCutSceneVersion version) override;

    runtime::Color mData{1, 1, 1, 1};
};

/// Starts an animation of a role, and says which mount ("house") the role rides.
class CutSceneAnimKey : public CutSceneKeyOf<CutSceneAnimKey> {
public:
    void Load(RuvoStream& lf, eCutSceneVersion version) override;

    int32_t mAnim = 0;
    std::string mAnimName;
    float mCrossTime = 0;
    int32_t mHouseID = 0;  // a display id
    int32_t mHouseAnim = 0;
    std::string mHouseName, mHouseAnimName;
    float mPlayLength = 0;  // Seconds after which a rider stops and dismounts; 0 means never.
};

/// One equipment change.
struct CutSceneEquipKeyData {
    eCutSceneEquipType Type() const { return mType; }
    const std::string& Name() const { return mName; }
    int32_t ID() const { return mID; }
    void SetType(eCutSceneEquipType) { LDebug::Error("CutSceneEquipKeyData.Type.set 只有编辑器需要使用！"); }
    void SetName(const std::string&) { LDebug::Error("CutSceneEquipKey.Name.set 只能在编辑器中使用！"); }
    void SetID(int32_t) { LDebug::Error("CutSceneEquipKey.ID.set 只能在编辑器中使用！"); }

    eCutSceneEquipType mType = eCutSceneEquipType::eNone;
    eBoneName mBoneName = eBoneName::eWeapon_l;
    std::string mName;
    int32_t mID = 0;  // A display id for the display actions, otherwise a resource id.
};

class CutSceneEquipKey : public CutSceneKeyOf<CutSceneEquipKey> {
public:
    void Load(RuvoStream& lf, eCutSceneVersion version) override;

    std::vector<CutSceneEquipKeyData> mEquipKeyDatas;
};

/// The settings with which a UI text is typed out. The delays are in seconds.
class CutSceneTypewriterInfo {
public:
    void Load(RuvoStream& lf);

    float CharsPerSecond() const { return mCharsPerSecond; }
    float FadeInTime() const { return mFadeInTime; }
    float DelayOnPeriod() const { return mDelayOnPeriod; }
    float DelayOnComma() const { return mDelayOnComma; }
    float DelayOnNewLine() const { return mDelayOnNewLine; }
    void SetCharsPerSecond(float) { Refuse("CharsPerSecond"); }
    void SetFadeInTime(float) { Refuse("FadeInTime"); }
    void SetDelayOnPeriod(float) { Refuse("DelayOnPeriod"); }
    void SetDelayOnComma(float) { Refuse("DelayOnComma"); }
    void SetDelayOnNewLine(float) { Refuse("DelayOnNewLine"); }

private:
    static void Refuse(const std::string& property);

    float mCharsPerSecond = 0, mFadeInTime = 0, mDelayOnPeriod = 0, mDelayOnComma = 0, mDelayOnNewLine = 0;
};

/// A text for a UI panel. It has no effect at play time; the scripts set the texts of a cut's panels.
class CutSceneUITextKey : public CutSceneKeyOf<CutSceneUITextKey> {
public:
    void Load(RuvoStream& lf, eCutSceneVersion version) override;

    const std::string& Text() const { return mText; }
    bool AddMode() const { return mbAdd; }
    bool IsUseTypewriter() const { return mTypeWriterInfo.has_value(); }
    const std::optional<CutSceneTypewriterInfo>& TypeWriterInfo() const { return mTypeWriterInfo; }
    void SetText(const std::string&) { LDebug::Error("CutSceneUITextKey.Text.set 编辑器下才可以用。"); }
    void SetAddMode(bool) { LDebug::Error("CutSceneUITextKey.AddMode.set 编辑器下才可以使用！"); }
    void SetIsUseTypewriter(bool) { LDebug::Error("CutSceneUITextKey.IsUseTypewriter.set 编辑器下才可以使用！"); }

private:
    std::string mText;
    bool mbAdd = false;
    std::optional<CutSceneTypewriterInfo> mTypeWriterInfo;
};

}  // namespace LightQz
