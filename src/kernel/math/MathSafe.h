#pragma once

#include "kernel/math/MathEx.h"

namespace LightQz {

/// The variant of `MathEx` that worker threads call. It differs in the functions below: interpolation is not clamped,
/// and rotations are shortened according to the sign of the new angle.
class MathSafe : public MathEx {
public:
    static constexpr float LerpNumber(float v1, float v2, float t) { return LerpUnclampedNumber(v1, v2, t); }
    static constexpr float LerpInt(int32_t v1, int32_t v2, float t) {
        return static_cast<float>(v1) + static_cast<float>(int64_t{v2} - v1) * t;
    }
    static constexpr float LerpUInt(uint32_t v1, uint32_t v2, float t) {
        return LerpUnclampedNumber(static_cast<float>(v1), static_cast<float>(v2), t);
    }
    static constexpr Vec2 LerpPoint(Vec2 v1, Vec2 v2, float t) { return v1 + (v2 - v1) * t; }
    static constexpr Vec3 LerpVector3D(const Vec3& v1, const Vec3& v2, float t) {
        return LerpUnclampedVector3D(v1, v2, t);
    }
    static constexpr void LerpVector3DOut(const Vec3& v1, const Vec3& v2, float t, Vec3& vOut) {
        vOut = LerpUnclampedVector3D(v1, v2, t);
    }
    static constexpr float GetMinRotateAngleNumber(float nOld, float nNew) {
        return nNew > 0 && nNew - nOld > 180 ? nNew - 360 : nNew < 0 && nNew - nOld < -180 ? nNew + 360 : nNew;
    }

    static float AbsNumber(float v) { return std::abs(v); }
    static int32_t AbsInt(int32_t v) { return std::abs(v); }
    static constexpr float MaxNumber(float a, float b) { return Max(a, b); }
    static constexpr float MinNumber(float a, float b) { return Min(a, b); }
    static constexpr int32_t MaxInt(int32_t a, int32_t b) { return a > b ? a : b; }
    static constexpr int32_t MinInt(int32_t a, int32_t b) { return a < b ? a : b; }
};

}  // namespace LightQz
