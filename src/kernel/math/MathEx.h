#pragma once

#include <cmath>
#include <cstdint>
#include <span>

#include "kernel/math/MathConsts.h"
#include "runtime/core/Numbers.h"
#include "runtime/math/Shapes.h"

namespace LightQz {

/// The engine's geometry and number helpers. Angles are in radians unless a name or comment says degrees. They are
/// stateless and may be called from any thread. Rounding and signs follow rules that tables and scripts rely on, so
/// read the comment before replacing a function with its standard equivalent.
class MathEx {
public:
    using Vec2 = runtime::Vec2;
    using Vec3 = runtime::Vec3;
    using Vec4 = runtime::Vec4;

    /// The largest dimension that `IsDimensionValid` accepts.
    static constexpr int32_t MAX_SIZE = 4096;

    // Numbers. The clamps test the upper bound first, which matters when min > max.
    static constexpr int32_t ClampInt(int32_t val, int32_t min, int32_t max) { return Clamp(val, min, max); }
    static constexpr uint32_t ClampUInt(uint32_t val, uint32_t min, uint32_t max) { return Clamp(val, min, max); }
    static constexpr float ClampNumber(float val, float min, float max) { return Clamp(val, min, max); }
    static constexpr float Clamp01(float val) { return val > 1 ? 1 : Max(val, 0); }
    static constexpr float Max(float a, float b) { return a > b ? a : b; }
    static constexpr float Min(float a, float b) { return a < b ? a : b; }
    /// Negative values down to -0.000001 stay negative.
    static constexpr float Abs(float a) { return a < -0.000001 ? -a : a; }
    /// Returns 1 for 0.
    static constexpr float Sign(float v) { return v < 0 ? -1 : 1; }
    /// Truncates towards zero: -1.5 gives -1.
    static int32_t FloorToInt(float v) { return runtime::ToInt(v); }
    /// Rounds halves away from zero.
    static int32_t RoundToInt(float v) { return runtime::ToInt(v > 0 ? v + 0.5 : v - 0.5); }
    /// Ignores fractions within the tolerance. Below -1 the result is one above the true ceiling: -1.5 gives 0.
    static int32_t CeilToInt(float v) { return runtime::ToInt(MathConsts::IsZero(std::fmod(v, 1.0f)) ? v : v + 1); }
    /// Wraps `x` into [min, max).
    static float Modf(float x, float min, float max);
    static float SmoothStep(float min, float max, float x);
    /// Returns the remainder in [0, hi), also for a negative value. Throws ArgumentError unless `hi` is positive.
    static int32_t iWrap(int32_t val, int32_t hi);
    static float Log10(float v) { return std::log(v) / 2.3025851f; }

    static bool IsPowerOfTwo(int32_t n);
    static bool IsDimensionValid(int32_t d) { return d <= MAX_SIZE && IsPowerOfTwo(d); }
    /// Returns the largest power of two strictly below `n`, and 1 for 1. Returns -1 if `n` is outside 1 to 32768.
    static int32_t GetNear2PowNumber(int32_t n);
    /// Returns the smallest power of two that is at least `n` and at least 2. Returns -1 if `n` is outside 1 to 32768.
    static int32_t GetMore2PowNumber(int32_t n);
    /// Returns the smallest exponent e >= 1 with 2^e >= `n`.
    static int32_t GetFloorLog2Num(int32_t n);

    // Interpolation. `t` is clamped to [0, 1] and the end values are exact; the "Unclamped" forms extrapolate.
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
    /// A `t` of NaN gives `v1`.
    static constexpr void LerpVector3DOut(const Vec3& v1, const Vec3& v2, float t, Vec3& vOut) {
        vOut = v1 + (v2 - v1) * (t > 0 ? Min(t, 1) : 0);
    }
    /// Rotates the direction and interpolates the length. Interpolates linearly if there is no unique shortest arc.
    static Vec3 SlerpVector3D(const Vec3& v1, const Vec3& v2, float t);

    // Headings. Two equal points have no heading and give a right angle.
    /// Returns the heading of a - b about y, measured from +z and positive towards +x.
    static float CalYRotateDirectionByVector3DXZ(const Vec3& a, const Vec3& b) { return CalYRotateByVectorXZ(a - b); }
    static float CalYRotateByVectorXZ(const Vec3& vDir);
    /// Returns the heading of a - b about z, measured from +y and positive towards -x.
    static float CalZRotateDirectionByVector3DXY(const Vec3& a, const Vec3& b) { return CalZRotateByVectorXY(a - b); }
    static float CalZRotateByVectorXY(const Vec3& vDir);
    /// Returns the angle between +x and the vector from (x1, z1) to (x, z). The sign depends on the positions of the
    /// two points around the origin, not on that vector.
    static float CalYRotateDirectionXZ(float x, float z, float x1, float z1);
    /// Returns the same angle for the vector from (x1, y1) to (x, y). It is positive if x * y < x1 * y1.
    static float CalYRotateDirectionXY(float x, float y, float x1, float y1);
    /// Returns the direction for a heading of `y` degrees about the y axis.
    static Vec3 CalVector3DXYZByYRotate(float y);
    /// Returns the normalised direction from (x1, z1) to (x, z), with the y component taken from `vDir`.
    static Vec3 CalVectorDirectionXZ(float x, float z, float x1, float z1, const Vec3& vDir) {
        return runtime::Normalize(Vec3{x - x1, vDir.y, z - z1});
    }
    /// The same for map positions, whose y is the world's z.
    static Vec3 CalVectorDirectionXY(float x, float y, float x1, float y1, const Vec3& vDir) {
        return CalVectorDirectionXZ(x, y, x1, y1, vDir);
    }
    /// The direction from `v0` to `v1`; zero when they coincide.
    static void CalDirection(const Vec3& v1, const Vec3& v0, Vec3& vDir) { vDir = runtime::Normalize(v1 - v0); }
    /// Returns the new angle, offset by 360 if that shortens the rotation from the old one. Angles are in degrees.
    static constexpr float GetMinRotateAngleNumber(float nOld, float nNew) { return NearestTurn(nOld, nNew); }
    static constexpr int32_t GetMinRotateAngleInt(int32_t nOld, int32_t nNew) { return NearestTurn(nOld, nNew); }
    /// Returns the absolute difference between the polar angles of two points, from 0 to 2 pi.
    static float GetAngle(Vec2 potA, Vec2 potB) {
        return std::abs(std::atan2(potA.y, potA.x) - std::atan2(potB.y, potB.x));
    }
    /// Rotates the point by the Euler angles axis * deg, in degrees.
    static void RotatePointWithAxis(float deg, const Vec3& axis, Vec3& point) {
        point = runtime::FromEuler(axis * deg) * point;
    }
    static void Rotate(Vec2& vPos, float fRad);
    static Vec3 CalNormal(const Vec3& a, const Vec3& b, const Vec3& c) {
        return runtime::Normalize(runtime::Cross(a - b, c - b));
    }
    /// Returns y at `x` on the ellipse with semi-axes `a` and `b`; NaN if `x` is outside the ellipse.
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
    /// Returns the point `fACLen` from `a` towards `b` in x and y, raised in z according to the angle.
    static Vec3 GetTriPoint(const Vec3& a, const Vec3& b, float fABAngle, float fACLen);
    /// The third corner, at height 0, of a triangle with the right angle at `b` and the angle, in degrees, at `a`.
    static Vec3 GetTriPointByAbBc90(const Vec3& a, const Vec3& b, float fABAngle);
    /// Returns a point on the circle with diameter (not radius) `fR`.
    static Vec2 ComputeBallPosRad(Vec2 vCenter, float fR, float fRad);
    static Vec2 ComputeBallPosAngle(Vec2 vCenter, float fR, float fAngle) {
        return ComputeBallPosRad(vCenter, fR, fAngle * MathConsts::DEGREES_TO_RADIANS);
    }
    /// Returns a point on the circle whose diameter connects the two points.
    static Vec2 ComputeBallPos(float x1, float y1, float x0, float y0, float fRad);
    /// Returns z at `x` on the line through both points in the XZ plane.
    static float MoveFromLine(const Vec3& v0, const Vec3& v1, float x) {
        return v0.z + (x - v0.x) * (v1.z - v0.z) / (v1.x - v0.x);
    }
    /// Interpolates a row-major height grid whose cells are two triangles each. Returns 0 outside the grid and on its
    /// last row and column. Throws IndexError if there are fewer than `nW` * `nH` samples.
    static float GetSmoothHeight(float fX, float fZ, int32_t nW, int32_t nH, std::span<const float> fHeights);
    /// Computes the corners of a camera's view at the distance of the point in the centre of the screen. `FOV` is the
    /// vertical field of view, in degrees.
    static void GetCurCamera25DRect(const Vec3& cameraPos, const Vec3& screenCenterWorldPos, float FOV, float fRatio,
                                    Vec3& vLeftTopCenterPos, Vec3& vRightTopCenterPos, Vec3& vLeftbottomCenterPos,
                                    Vec3& vRightbottomCenterPos);

    // Intersections.
    /// Returns the distance in multiples of `rayDir`: negative behind the origin, and -1 for a ray parallel to the
    /// plane.
    static float IntersectPlane(const runtime::Plane& p, const Vec3& rayorg, const Vec3& rayDir);
    /// Finds hits in front of the origin only. A miss leaves `vOut` unchanged.
    static bool GetRayCastPoint(const runtime::Plane& p, const runtime::Ray& ray, Vec3& vOut);
    /// Hits both sides of the triangle, also behind the origin. `vCross` receives the vector from the origin to the hit
    /// point, or zero on a miss.
    static bool IntersectTriangle(const Vec3& direction, const Vec3& origin, const Vec3& v0, const Vec3& v1,
                                  const Vec3& v2, Vec3& vCross);
    /// Edges count as inside. A point off the triangle's plane is projected onto it.
    static bool PointInTriangle(const Vec3& A, const Vec3& B, const Vec3& C, const Vec3& P);
    /// Whether the segments a-b and c-d intersect in the XZ plane. End points count; parallel segments never intersect.
    static bool SegmentsIntr(const Vec3& a, const Vec3& b, const Vec3& c, const Vec3& d);
    /// Computes where a ray from the centre of a parallelogram leaves it through the side at the end of its edge a-b.
    /// Always returns true.
    static bool GetParallelogramBoundPointByCenterRay(const Vec3& a, const Vec3& b, const Vec3& center, const Vec3& dir,
                                                      Vec3& vCross);
    /// Returns the matrix that projects points onto the plane, away from the light. The light is a position (w = 1) or
    /// a direction (w = 0).
    static runtime::Mat4 GetShadowMatrix(const runtime::Plane& plane, const Vec4& light);

    // Random values.
    static float RandomMinMax(float min, float max);
    static float RandomMax(float max);
    /// Returns a random point in the square that extends `fR` to each side of the centre.
    static Vec2 RandomSpherePointXZ(float fR, float vCenterX, float vCenterZ);
    static Vec2 RandomSpherePoint(float fR, Vec2 vCenter) { return RandomSpherePointXZ(fR, vCenter.x, vCenter.y); }
    /// Returns a random point in the cube from -1 to 1.
    static Vec3 RandomInsideUnitCircle();
    /// Like `RandomSpherePointXZ`, at the height of the centre.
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
