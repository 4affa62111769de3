#pragma once

#include "runtime/math/Vectors.h"

namespace LightQz {

class RuvoStream;

/// Places a whole cut in the world: it turns the authored positions about a pivot and moves the pivot to an offset. It
/// comes from the play context or from the cut's file.
class CutSceneCtrlData {
public:
    void Load(RuvoStream& lf);

    /// The turn about the vertical axis, in degrees.
    float YRotAngle() const { return mYRotAngle; }
    void SetYRotAngle(float degrees);
    void SetYRotRadian(float radians);
    float SinYRot() const { return mSinYRot; }
    float CosYRot() const { return mCosYRot; }

    /// The angles must be exactly equal, and the vectors equal within 0.0001 in every component.
    bool Equals(const CutSceneCtrlData* other) const;
    void ModifyPos(runtime::Vec3& position) const;

    runtime::Vec3 mCutScenePivot;
    runtime::Vec3 mOffset;

private:
    float mYRotAngle = 0;
    float mCosYRot = 1;
    float mSinYRot = 0;
};

}  // namespace LightQz
