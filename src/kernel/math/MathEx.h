#pragma once

#include <cmath>
#include <cstdint>
#include <span>

#include "kernel/math/MathConsts.h"
#include "runtime/core/Numbers.h"
#include "runtime/math/Shapes.h"

namespace LightQz {

/// The engine's geometry and number helpers. Angles are in radians unless a name or comment says degrees. Nothing here
/// keeps state, so any thread may call it. Rounding and signs have their own rules, which tables and scripts count on:
/// read the comment before you swap one for its standard twin.
class MathEx {
public:
    using Vec2 = runtime::Vec2;
    using Vec3 = runtime::Vec3;
    using Vec4 = runtime::Vec4;

    /// The largest side that `IsDimensionValid` accepts.
    static constexpr int32_t MAX_SIZE = 4096;

    // Numbers. The clamps look at the upper bound first, so that it wins when the bounds are crossed.
    static constexpr int32_t ClampInt(int32_t val, int32_t min, int32_t max) { return Clamp(val, min, max); }
    static constexpr uint32_t ClampUInt(uint32_t val, uint32_t min, uint32_t max) { return Clamp(val, min, max); }
    static constexpr float ClampNumber(float val, float min, float max) { return Clamp(val, min, max); }
    static constexpr float Clamp01(float val) { return val > 1 ? 1 : Max(val, 0); }
    static constexpr float Max(float a, float b) { return a > b ? a : b; }
    static constexpr float Min(float a, float b) { return a < b ? a : b; }
    /// Negative values down to -0.000001 stay negative.
    static constexpr float Abs(float a) { return a < -0.000001 ? -a : a; }
    /// 1 for 0.
    static constexpr float Sign(float v) { return v < 0 ? -1 : 1; }
    /// Towards zero: -1.5 gives -1.
    static int32_t FloorToInt(float v) { return runtime::ToInt(v); }
    /// Halves away from zero.
    static int32_t RoundToInt(float v) { return runtime::ToInt(v > 0 ? v + 0.5 : v - 0.5); }
    /// Overlooks fractions within the tolerance. Below -1 it is one above the ceiling: -1.5 gives 0.
    static int32_t CeilToInt(float v) { return runtime::ToInt(MathConsts::IsZero(std::fmod(v, 1.0f)) ? v : v + 1); }
    /// Brought into [min, max) by whole turns.
    static float Modf(float x, float min, float max);
    static float SmoothStep(float min, float max, float x);
    /// The remainder in [0, hi), also of a negative value. Throws ArgumentError unless `hi` is positive.
    static int32_t iWrap(int32_t val, int32_t hi);
    static float Log10(float v) { return std::log(v) / 2.3025851f; }

    static bool IsPowerOfTwo(int32_t n);
    static bool IsDimensionValid(int32_t d) { return d <= MAX_SIZE && IsPowerOfTwo(d); }
    /// The power of two below `n`, also when `n` is one itself; 1 for 1. -1 outside 1 to 32768.
    static int32_t GetNear2PowNumber(int32_t n);
    /// The power of two from `n` up, at least 2. -1 outside 1 to 32768.
    static int32_t GetMore2PowNumber(int32_t n);
    /// The smallest power, at least 1, to which 2 must be raised to reach `n`.
    static int32_t GetFloorLog2Num(int32_t n);

    // Between two values. The ends are exact at 0 and below, at 1 and above; "unclamped" goes on past them.
    static constexpr float LerpNumber(float v1, float v2, float t) { return LerpClamped(v1, v2, t); }
    static constexpr float LerpInt(int32_t v1, int32_t v2, float t) {
        const float start = static_cast<float>(v1);
        return t <= 0 ? start : t >= 1 ? static_cast<float>(v2) : start + static_cast<float>(int64_t{v2} - v1) * t;
    }
    static constexpr float LerpUInt(uint32_t v1, uint32_t v2, float t) {
        return LerpClamped(static_cast<float>(v1), static_cast<float>(v2), t);
    }
    static constexpr float LerpUnclampedNumber(float v1, float v2, float t) { return v1 + (v2 - v1) * t; }
    static constexpr Vec2 LerpPoint(Vec2 v1, Vec2 v2, float t) { return LerpClamped(v1, v2, t); }
    static constexpr Vec2 LerpVector2(Vec2 vS, Vec2 vE, float f) { return runtime::Lerp(vS, vE, f); }
    static constexpr Vec3 LerpVector3D(const Vec3& v1, const Vec3& v2, float t) { return LerpClamped(v1, v2, t); }
    static constexpr Vec4 LerpVector4D(const Vec4& v1, const Vec4& v2, float t) { return LerpClamped(v1, v2, t); }
    static constexpr Vec3 LerpUnclampedVector3D(const Vec3& v1, const Vec3& v2, float t) { return v1 + (v2 - v1) * t; }
    /// The start when `t` is not a number.
    static constexpr void LerpVector3DOut(const Vec3& v1, const Vec3& v2, float t, Vec3& vOut) {
        vOut = v1 + (v2 - v1) * (t > 0 ? Min(t, 1) : 0);
    }
    /// Turns the direction and blends the length. Straight from one to the other where no arc is the shortest.
    static Vec3 SlerpVector3D(const Vec3& v1, const Vec3& v2, float t);

    // Headings. Two equal points have none and give a right angle.
    /// Of a - b about y: from +z, positive towards +x.
    static float CalYRotateDirectionByVector3DXZ(const Vec3& a, const Vec3& b) { return CalYRotateByVectorXZ(a - b); }
    static float CalYRotateByVectorXZ(const Vec3& vDir);
    /// Of a - b about z: from +y, positive towards -x.
    static float CalZRotateDirectionByVector3DXY(const Vec3& a, const Vec3& b) { return CalZRotateByVectorXY(a - b); }
    static float CalZRotateByVectorXY(const Vec3& vDir);
    /// The angle between +x and the way from (x1, z1) to (x, z). Its sign comes from where the two points lie around
    /// the origin, not from the way.
    static float CalYRotateDirectionXZ(float x, float z, float x1, float z1);
    /// The same from (x1, y1) to (x, y), with a sign of its own: positive when x * y is below x1 * y1.
    static float CalYRotateDirectionXY(float x, float y, float x1, float y1);
    /// The direction of a turn about y by so many degrees.
    static Vec3 CalVector3DXYZByYRotate(float y);
    /// The direction from (x1, z1) to (x, z) that rises as `vDir` does.
    static Vec3 CalVectorDirectionXZ(float x, float z, float x1, float z1, const Vec3& vDir) {
        return runtime::Normalize(Vec3{x - x1, vDir.y, z - z1});
    }
    /// The same: the second numbers of map positions are z in the world.
    static Vec3 CalVectorDirectionXY(float x, float y, float x1, float y1, const Vec3& vDir) {
        return CalVectorDirectionXZ(x, y, x1, y1, vDir);
    }
    /// The direction from `v0` to `v1`; zero when they coincide.
    static void CalDirection(const Vec3& v1, const Vec3& v0, Vec3& vDir) { vDir = runtime::Normalize(v1 - v0); }
    /// The new angle, moved by a full turn where that makes the way from the old one shorter. In degrees.
    static constexpr float GetMinRotateAngleNumber(float nOld, float nNew) { return NearestTurn(nOld, nNew); }
    static constexpr int32_t GetMinRotateAngleInt(int32_t nOld, int32_t nNew) { return NearestTurn(nOld, nNew); }
    /// How far the polar angles of two points lie apart, from 0 to a full turn.
    static float GetAngle(Vec2 potA, Vec2 potB) {
        return std::abs(std::atan2(potA.y, potA.x) - std::atan2(potB.y, potB.x));
    }
    /// Turns the point by the Euler angles axis * deg, in degrees.
    static void RotatePointWithAxis(float deg, const Vec3& axis, Vec3& point) {
        point = runtime::FromEuler(axis * deg) * point;
    }
    static void Rotate(Vec2& vPos, float fRad);
    static Vec3 CalNormal(const Vec3& a, const Vec3& b, const Vec3& c) {
        return runtime::Normalize(runtime::Cross(a - b, c - b));
    }
    /// Half the height of the ellipse with half-axes `a` and `b` at x; not a number outside it.
    static float CalOvalY(float x, float a, float b) { return b * std::sin(std::acos(x / a)); }

    // Distances, all squared.
    static constexpr float FastDistanceXYZ(float x, float y, float z, float x1, float y1, float z1) {
        return FastDistanceVector3D({x, y, z}, {x1, y1, z1});
    }
    static constexpr float FastDistanceVector3D(const Vec3& p1, const Vec3& p2) {
        return runtime::Dot(p1 - p2, p1 - p2);
    }
    static constexpr float FastDistance(float x, float y, float x1, float y1) {
        return (x - x1) * (x - x1) + (y - y1) * (y - y1);
    }

    // Points.
    static constexpr void ZeroVector3D(Vec3& vec) { vec = {}; }
    /// From `a`, `fACLen` towards `b` in x and y, risen in z by the angle.
    static Vec3 GetTriPoint(const Vec3& a, const Vec3& b, float fABAngle, float fACLen);
    /// The third corner, at height 0, of a triangle with the right angle at `b` and the angle, in degrees, at `a`.
    static Vec3 GetTriPointByAbBc90(const Vec3& a, const Vec3& b, float fABAngle);
    /// On a circle of the diameter `fR`.
    static Vec2 ComputeBallPosRad(Vec2 vCenter, float fR, float fRad);
    static Vec2 ComputeBallPosAngle(Vec2 vCenter, float fR, float fAngle) {
        return ComputeBallPosRad(vCenter, fR, fAngle * MathConsts::DEGREES_TO_RADIANS);
    }
    /// On the circle whose diameter runs from one point to the other.
    static Vec2 ComputeBallPos(float x1, float y1, float x0, float y0, float fRad);
    /// The z at x on the line through both points, seen from above.
    static float MoveFromLine(const Vec3& v0, const Vec3& v1, float x) {
        return v0.z + (x - v0.x) * (v1.z - v0.z) / (v1.x - v0.x);
    }
    /// The height between the samples of a grid, row by row, whose cells are two triangles each. 0 outside the grid and
    /// on its last row and column. Throws IndexError when there are fewer samples than the sizes say.
    static float GetSmoothHeight(float fX, float fZ, int32_t nW, int32_t nH, std::span<const float> fHeights);
    /// The corners of what a camera sees at the distance of the point in the middle of its view. `FOV` is the vertical
    /// one, in degrees.
    static void GetCurCamera25DRect(const Vec3& cameraPos, const Vec3& screenCenterWorldPos, float FOV, float fRatio,
                                    Vec3& vLeftTopCenterPos, Vec3& vRightTopCenterPos, Vec3& vLeftbottomCenterPos,
                                    Vec3& vRightbottomCenterPos);

    // Where things meet.
    /// In multiples of `rayDir`, negative behind the origin; -1 along the plane.
    static float IntersectPlane(const runtime::Plane& p, const Vec3& rayorg, const Vec3& rayDir);
    /// Only in front of the origin; on a miss `vOut` stays as it was.
    static bool GetRayCastPoint(const runtime::Plane& p, const runtime::Ray& ray, Vec3& vOut);
    /// Both sides of the triangle, and also behind the origin. `vCross` leads from the origin to the point, and is zero
    /// on a miss.
    static bool IntersectTriangle(const Vec3& direction, const Vec3& origin, const Vec3& v0, const Vec3& v1,
                                  const Vec3& v2, Vec3& vCross);
    /// Edges included. A point off the triangle's plane counts as the one below it.
    static bool PointInTriangle(const Vec3& A, const Vec3& B, const Vec3& C, const Vec3& P);
    /// Whether a-b and c-d cross, seen from above; ends included, parallel ones never.
    static bool SegmentsIntr(const Vec3& a, const Vec3& b, const Vec3& c, const Vec3& d);
    /// Where a ray from the centre of a parallelogram leaves it through the side at the end of its edge a-b. Always
    /// true.
    static bool GetParallelogramBoundPointByCenterRay(const Vec3& a, const Vec3& b, const Vec3& center, const Vec3& dir,
                                                      Vec3& vCross);
    /// Casts points onto the plane, away from the light: a position with w = 1 or a direction with w = 0.
    static runtime::Mat4 GetShadowMatrix(const runtime::Plane& plane, const Vec4& light);

    // By chance.
    static float RandomMinMax(float min, float max);
    static float RandomMax(float max);
    /// Anywhere in the square around the centre that reaches `fR` to each side.
    static Vec2 RandomSpherePointXZ(float fR, float vCenterX, float vCenterZ);
    static Vec2 RandomSpherePoint(float fR, Vec2 vCenter) { return RandomSpherePointXZ(fR, vCenter.x, vCenter.y); }
    /// Anywhere in the cube from -1 to 1.
    static Vec3 RandomInsideUnitCircle();
    /// The same square as above, at the height of the centre.
    static Vec3 GetSphereRandomPoint(float fR, const Vec3& vCenter);

private:
    template <class T>
    static constexpr T Clamp(T val, T min, T max) {
        return val > max ? max : val < min ? min : val;
    }
    template <class T>
    static constexpr T LerpClamped(const T& v1, const T& v2, float t) {
        return t <= 0 ? v1 : t >= 1 ? v2 : v1 + (v2 - v1) * t;
    }
    template <class T>
    static constexpr T NearestTurn(T from, T to) {
        return to - from > 180 ? to - 360 : to - from < -180 ? to + 360 : to;
    }
};

}  // namespace LightQz
