#include "cutscenes/data/CutSceneCtrlData.h"

#include <cmath>

#include "data/stream/RuvoStream.h"

namespace LightQz {

using runtime::Vec3;

void CutSceneCtrlData::Load(RuvoStream& lf) {
    mCutScenePivot = lf.ReadVector3();
    mOffset = lf.ReadVector3();
    SetYRotAngle(lf.ReadFloat());
}

void CutSceneCtrlData::SetYRotAngle(float degrees) {
    SetYRotRadian(degrees * 0.017453292f);
    mYRotAngle = degrees;
}

void CutSceneCtrlData::SetYRotRadian(float radians) {
    mYRotAngle = radians * 57.295776f;
    mSinYRot = std::sin(radians);
    mCosYRot = std::cos(radians);
}

bool CutSceneCtrlData::Equals(const CutSceneCtrlData* other) const {
    const auto isTiny = [](Vec3 v) {
        constexpr float kTolerance = 0.0001f;
        return std::abs(v.x) < kTolerance && std::abs(v.y) < kTolerance && std::abs(v.z) < kTolerance;
    };
    return other != nullptr && mYRotAngle == other->mYRotAngle && isTiny(mCutScenePivot - other->mCutScenePivot) &&
           isTiny(mOffset - other->mOffset);
}

void CutSceneCtrlData::ModifyPos(Vec3& position) const {
    const Vec3 v = position - mCutScenePivot;
    position = Vec3{v.x * mCosYRot + v.z * mSinYRot, v.y, v.z * mCosYRot - v.x * mSinYRot} + mOffset;
}

}  // namespace LightQz
