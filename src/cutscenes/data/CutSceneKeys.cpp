/*
 * Reads the keys of objects and UI panels and computes position, rotation and scale between a key
 * and its successor. Each key's Load starts with the base fields and then follows the file order,
 * with some fields present only from a certain version on. Progress comes from GetInterpolateCoe,
 * or CalculateInterpolateCoe for position keys, and goes into Evaluate, EulerAt or ScaleAt. These
 * read the next key, so the track has to be linked before they are used.
 */
#include "cutscenes/data/CutSceneKeys.h"

#include <algorithm>

#include "cutscenes/data/CutSceneCtrlData.h"
#include "data/stream/ReadCount.h"

namespace LightQz {

using runtime::Vec3;

namespace {

// Files from before the mode was stored are treated as smooth.
eCutSceneTransitionMode ReadKeyTransition(RuvoStream& lf, eCutSceneVersion version) {
    return version >= eCutSceneVersion::eCutVer6_TranstionMode ? CutSceneTransitionMode::ToType(lf.ReadShort())
                                                               : eCutSceneTransitionMode::eSmooth;
}

}  // namespace

// Smooth is linear and extrapolates: from 0 to 10, a progress of 1.5 gives 15. The immediate mode
// shows the target from the start of the segment, and any other mode holds the start value;
// neither looks at the progress.
Vec3 CutSceneBlend(eCutSceneTransitionMode mode, Vec3 from, Vec3 to, float coe) {
    if (mode == eCutSceneTransitionMode::eSmooth) {
        return from + (to - from) * coe;
    }
    return mode == eCutSceneTransitionMode::eImmediately ? to : from;
}

void CutScenePositionKey::Load(RuvoStream& lf, eCutSceneVersion version) {
    CutSceneKeyBase::Load(lf, version);
    const int32_t count = lf.ReadShort();
    // A bad count is logged but its points are still read, because the mode and the stops come
    // after them. A negative count is taken as 0.
    if (count < 1 || count > MaxPoint) {
        LDebug::Error("CutScenePositionKey.Load Invalid point num = " + std::to_string(count));
    }
    lf.CheckRest(std::max(count, 0) * RuvoStream::s_Float3Size);
    mData.resize(std::max(count, 0));
    for (Vec3& point : mData) {
        point = lf.ReadVector3();
    }
    mTransitionType = ReadKeyTransition(lf, version);
    mStopList.resize(ReadShortCountOrZero(lf, RuvoStream::s_Float2Size));
    for (CutSceneStopNode& stop : mStopList) {
        // Values in braces are evaluated from left to right, so the begin time is read before the
        // duration. The arguments of a function call would not guarantee that order.
        stop = {lf.ReadFloat(), lf.ReadFloat()};
    }
    if (version >= eCutSceneVersion::eCutVer5_StopTime) {
        mTotalStopTime = lf.ReadFloat();
    }
}

void CutScenePositionKey::Modify(const CutSceneCtrlData& ctrlData) {
    for (Vec3& point : mData) {
        ctrlData.ModifyPos(point);
    }
}

float CutScenePositionKey::GetInterpolateCoe(float time) const {
    return mStopList.empty() ? CutSceneKeyBase::GetInterpolateCoe(time) : 0;
}

const CutSceneStopNode* CutScenePositionKey::GetStopNodeByIndex(int32_t index) const {
    if (index < 0 || index >= StopNodeCount()) {
        LDebug::Error("CutScenePositionKey.GetStopNodeByIndex Invalid!");
        return nullptr;
    }
    return &mStopList[index];
}

// Stops must be in time order, and the total stop time must equal the sum of their durations for
// the progress to reach 1 at the next key. Take keys at 10 and 20 with a stop from 13 to 17: 6
// seconds of motion remain. At 15 the time is held at 13, giving 3 / 6 = 0.5; at 19 the 4 stopped
// seconds are taken off, giving 5 / 6.
float CutScenePositionKey::CalculateInterpolateCoe(float time) const {
    if (_Next == nullptr) {
        return 0;
    }
    // In the other modes a key with stops gets 0 here, which does not affect a straight segment
    // because CutSceneBlend ignores the progress.
    if (mStopList.empty() || mTransitionType != eCutSceneTransitionMode::eSmooth) {
        return GetInterpolateCoe(time);
    }
    float stoppedTime = 0;
    for (const CutSceneStopNode& stop : mStopList) {
        if (time <= stop.EndTime()) {
            time = std::min(time, stop.BeginTime());
            break;
        }
        stoppedTime += stop.Duration();
    }
    const float movingTime = _Next->KeyTime() - mKeyTime - mTotalStopTime;
    // Stops that fill the whole segment leave no time to move, so the progress stays 0 and nothing
    // is divided by zero.
    return movingTime > 0 ? (time - mKeyTime - stoppedTime) / movingTime : 0;
}

// The tangent is the derivative of the position by progress and is not normalised. With two points
// 0 and 10 and an end of 20, progress 0.5 gives position 10 and tangent 20.
CutScenePositionKey::PathPoint CutScenePositionKey::Evaluate(int32_t pointCount, float coe) const {
    const std::vector<Vec3>& p = mData;
    const CutScenePositionKey* next = NextKey();
    // The last key of a track, or one whose successor has no points, holds its first point.
    if (next == nullptr || next->mData.empty()) {
        return {p[0], {}};
    }
    const Vec3 end = next->mData[0];
    const float t = coe, u = 1 - coe;
    if (pointCount == 3) {
        return {u * u * u * p[0] + 3 * t * u * u * p[1] + 3 * t * t * u * p[2] + t * t * t * end,
                3 * u * u * (p[1] - p[0]) + 6 * t * u * (p[2] - p[1]) + 3 * t * t * (end - p[2])};
    }
    if (pointCount == 2) {
        return {u * u * p[0] + 2 * t * u * p[1] + t * t * end, 2 * u * (p[1] - p[0]) + 2 * t * (end - p[1])};
    }
    return {CutSceneBlend(mTransitionType, p[0], end, t), end - p[0]};
}

void CutSceneRotateKey::Load(RuvoStream& lf, eCutSceneVersion version) {
    CutSceneKeyBase::Load(lf, version);
    mDirType = CutSceneDirectionType::IntToType(lf.ReadShort());
    // The direction type decides which fields follow, so it is read first. Types other than these
    // two have none.
    if (mDirType == eCutSceneDirectionType::eTargetObject) {
        mLookRoleID = lf.ReadInt();
        mLookRoleOffset = lf.ReadVector3();
    } else if (mDirType == eCutSceneDirectionType::eEulerKey) {
        mEuler = lf.ReadVector3();
    }
    mTransitionType = ReadKeyTransition(lf, version);
}

void CutSceneRotateKey::Modify(const CutSceneCtrlData& ctrlData) {
    // Turning the cut about the vertical axis only adds to y. The other direction types do not use
    // these angles.
    if (mDirType == eCutSceneDirectionType::eEulerKey) {
        mEuler.y += ctrlData.YRotAngle();
    }
}

Vec3 CutSceneRotateKey::EulerAt(float coe) const {
    const CutSceneRotateKey* next = NextKey();
    // A successor of another direction type has no Euler angles loaded, so this key keeps its own
    // instead of blending towards them.
    if (next == nullptr || next->mDirType != eCutSceneDirectionType::eEulerKey) {
        return mEuler;
    }
    return CutSceneBlend(mTransitionType, mEuler, next->mEuler, coe);
}

void CutSceneScaleKey::Load(RuvoStream& lf, eCutSceneVersion version) {
    CutSceneKeyBase::Load(lf, version);
    mScale = lf.ReadVector3();
    mTransitionType = ReadKeyTransition(lf, version);
}

Vec3 CutSceneScaleKey::ScaleAt(float coe) const {
    return _Next != nullptr ? CutSceneBlend(mTransitionType, mScale, NextKey()->mScale, coe) : mScale;
}

void CutSceneColorKey::Load(RuvoStream& lf, eCutSceneVersion version) {
    CutSceneKeyBase::Load(lf, version);
    mData = lf.ReadNativeColor();
}

void CutSceneAnimKey::Load(RuvoStream& lf, eCutSceneVersion version) {
    CutSceneKeyBase::Load(lf, version);
    mAnim = lf.ReadInt();
    mAnimName = lf.ReadString();
    mCrossTime = lf.ReadFloat();
    mHouseID = lf.ReadInt();
    mHouseAnim = lf.ReadInt();
    mHouseName = lf.ReadString();
    mHouseAnimName = lf.ReadString();
    if (version >= eCutSceneVersion::eCutVer10_AnimPlayLength) {
        mPlayLength = lf.ReadFloat();
    }
}

void CutSceneEquipKey::Load(RuvoStream& lf, eCutSceneVersion version) {
    CutSceneKeyBase::Load(lf, version);
    // Entries vary in length with their names, so the count reader is given the smallest size,
    // where the stops above have a fixed one.
    constexpr uint32_t kSmallestEntry = 10;
    mEquipKeyDatas.resize(ReadShortCountOrZero(lf, kSmallestEntry));
    for (CutSceneEquipKeyData& entry : mEquipKeyDatas) {
        entry.mType = CutSceneEquipType::ToType(lf.ReadShort());
        entry.mBoneName = BoneName::IntToType(lf.ReadShort());
        entry.mName = lf.ReadString();
        entry.mID = lf.ReadInt();
    }
}

void CutSceneTypewriterInfo::Load(RuvoStream& lf) {
    for (float* value : {&mCharsPerSecond, &mFadeInTime, &mDelayOnPeriod, &mDelayOnComma, &mDelayOnNewLine}) {
        *value = lf.ReadFloat();
    }
}

void CutSceneTypewriterInfo::Refuse(const std::string& property) {
    LDebug::Error("CutSceneTypewriterInfo." + property + ".set 编辑器才可以用！");
}

void CutSceneUITextKey::Load(RuvoStream& lf, eCutSceneVersion version) {
    CutSceneKeyBase::Load(lf, version);
    mText = lf.ReadString();
    mbAdd = lf.ReadBool();
    // The typewriter block is in the file only if this flag is set. Otherwise the optional stays
    // empty, which is what IsUseTypewriter reports.
    if (lf.ReadBool()) {
        mTypeWriterInfo.emplace().Load(lf);
    }
}

}  // namespace LightQz
