/*
 * Computes the number, heading, intersection and random helpers that are too long for the header.
 * Results depend on the arguments alone, except that the random helpers draw from `Random`.
 * Functions that test for degenerate input do so before the division it would spoil; the others
 * leave that to the caller.
 */
#include "kernel/math/MathEx.h"

#include <bit>

#include "kernel/math/ElementAt.h"
#include "kernel/math/Vector3DProxy.h"
#include "runtime/core/Random.h"

namespace LightQz {

using runtime::Cross;
using runtime::Dot;
using runtime::Length;
using runtime::Normalize;
using runtime::Random;
using runtime::Vec2;
using runtime::Vec3;
using runtime::Vec4;

float MathEx::Modf(float x, float min, float max) {
    const float range = max - min;
    // `trunc` rounds towards zero, so an `x` below `min` can end up one range too low, which the
    // next line corrects. In [-180, 180), 550 gives -170 at once, while -190 stays -190 and then
    // becomes 170.
    const float wrapped = x - range * std::trunc((x - min) / range);
    return wrapped < min ? wrapped + range : wrapped;
}

float MathEx::SmoothStep(float min, float max, float x) {
    // The two early returns also cover `min` == `max`, so the division below never sees a zero
    // range.
    if (x <= min) {
        return 0;
    }
    if (x >= max) {
        return 1;
    }
    const float t = (x - min) / (max - min);
    return t * t * (3 - 2 * t);
}

int32_t MathEx::iWrap(int32_t val, int32_t hi) {
    if (hi <= 0) {
        throw runtime::ArgumentError("The upper bound must be positive, not " + std::to_string(hi));
    }
    // `%` takes the sign of `val`: -1 % 5 is -1, which becomes 4.
    const int32_t rest = val % hi;
    return rest < 0 ? rest + hi : rest;
}

bool MathEx::IsPowerOfTwo(int32_t n) {
    // The sign test must come first: the lowest int32 has a single bit set once it is cast to
    // unsigned.
    return n > 0 && std::has_single_bit(static_cast<uint32_t>(n));
}

int32_t MathEx::GetNear2PowNumber(int32_t n) {
    if (n < 1 || n > 32768) {
        return -1;
    }
    // Subtracting 1 makes the result strictly smaller: 8 gives 4 and 9 gives 8. For 1,
    // `bit_floor(0)` would return 0, hence the special case.
    return n == 1 ? 1 : static_cast<int32_t>(std::bit_floor(static_cast<uint32_t>(n - 1)));
}

int32_t MathEx::GetMore2PowNumber(int32_t n) {
    const int32_t below = GetNear2PowNumber(n);
    // Doubling the power strictly below `n` reaches `n` or passes it: 8 gives 8, 9 gives 16, and 1
    // gives 2.
    return below < 0 ? -1 : below * 2;
}

int32_t MathEx::GetFloorLog2Num(int32_t n) {
    // 5 gives `bit_width(4)` = 3, and 8 gives `bit_width(7)` = 3. The guard also keeps zero and
    // negative values out of the cast.
    return n <= 2 ? 1 : std::bit_width(static_cast<uint32_t>(n - 1));
}

Vec3 MathEx::SlerpVector3D(const Vec3& v1, const Vec3& v2, float t) {
    if (t <= 0) {
        return v1;
    }
    if (t >= 1) {
        return v2;
    }
    const float m1 = Length(v1), m2 = Length(v2);
    const float angle = Vector3DProxy::AngleBetween(v1, v2);
    const float sine = std::sin(angle);
    // A zero vector has no direction, and parallel or opposite vectors make the divisor `sine`
    // vanish.
    if (m1 <= runtime::kNoLength || m2 <= runtime::kNoLength || sine < 0.0001f) {
        return LerpUnclampedVector3D(v1, v2, t);
    }
    const float length = (1 - t) * m1 + t * m2;
    // Dividing by `m1` and `m2` leaves unit directions, so the result has exactly the interpolated
    // length. Perpendicular vectors of lengths 1 and 3 give length 2 at 45 degrees for `t` = 0.5.
    return (v1 * (std::sin((1 - t) * angle) / m1) + v2 * (std::sin(t * angle) / m2)) * (length / sine);
}

float MathEx::CalYRotateByVectorXZ(const Vec3& vDir) {
    const Vec3 v = Normalize(Vec3{vDir.x, 0, vDir.z});
    // `acos` covers only 0 to pi, so the sign of x selects the half turn: (-1, 0, 0) gives -pi/2.
    const float angle = std::acos(v.z);
    return v.x < 0 ? -angle : angle;
}

float MathEx::CalZRotateByVectorXY(const Vec3& vDir) {
    const Vec3 v = Normalize(Vec3{vDir.x, vDir.y, 0});
    const float angle = std::acos(v.y);
    return v.x < 0 ? angle : -angle;
}

float MathEx::CalYRotateDirectionXZ(float x, float z, float x1, float z1) {
    const float angle = std::acos(Normalize(Vec2{x - x1, z - z1}).x);
    // The sign is that of the cross product of the two positions. From (1, 0) to (0, 1) the
    // product is -1, so the result is +135 degrees, in radians.
    return x * z1 - z * x1 < 0 ? angle : -angle;
}

float MathEx::CalYRotateDirectionXY(float x, float y, float x1, float y1) {
    const float angle = std::acos(Normalize(Vec2{x - x1, y - y1}).x);
    return x * y - x1 * y1 < 0 ? angle : -angle;
}

Vec3 MathEx::CalVector3DXYZByYRotate(float y) {
    const float angle = y * MathConsts::DEGREES_TO_RADIANS;
    // 0 degrees gives +x and 90 degrees gives -z.
    return {std::cos(angle), 0, -std::sin(angle)};
}

void MathEx::Rotate(Vec2& vPos, float fRad) {
    const float cosine = std::cos(fRad), sine = std::sin(fRad);
    vPos = {cosine * vPos.x - sine * vPos.y, sine * vPos.x + cosine * vPos.y};
}

Vec3 MathEx::GetTriPoint(const Vec3& a, const Vec3& b, float fABAngle, float fACLen) {
    const Vec2 way{b.x - a.x, b.y - a.y};
    // Measured in x and y only, so the points must differ there; otherwise the division gives NaN.
    // The z of `b` has no influence.
    const float length = Length(way);
    return {a.x + way.x * fACLen / length, a.y + way.y * fACLen / length, a.z + std::sin(fABAngle) * fACLen};
}

Vec3 MathEx::GetTriPointByAbBc90(const Vec3& a, const Vec3& b, float fABAngle) {
    // The length of the side opposite the angle at `a`. With `a` at the origin, `b` = (4, 0, 0)
    // and 45 degrees it is 4, and the corner is (4, 0, 4).
    const float height = Length(a - b) * std::tan(fABAngle * runtime::kPi / 180);
    const float slope = std::atan((a.z - b.z) / (a.x - b.x));
    return {b.x - height * std::sin(slope), 0, b.z + height * std::cos(slope)};
}

Vec2 MathEx::ComputeBallPosRad(Vec2 vCenter, float fR, float fRad) {
    return vCenter + Vec2{std::cos(fRad), std::sin(fRad)} * (fR / 2);
}

Vec2 MathEx::ComputeBallPos(float x1, float y1, float x0, float y0, float fRad) {
    // The whole distance is passed because `ComputeBallPosRad` halves it.
    return ComputeBallPosRad({(x1 + x0) / 2, (y1 + y0) / 2}, Length(Vec2{x1 - x0, y1 - y0}), fRad);
}

float MathEx::GetSmoothHeight(float fX, float fZ, int32_t nW, int32_t nH, std::span<const float> fHeights) {
    // The comparison is written so that NaN also counts as outside.
    const bool inside = fX >= 0 && fZ >= 0 && fX < static_cast<float>(nW - 1) && fZ < static_cast<float>(nH - 1);
    if (!inside) {
        return 0;
    }
    // Neither coordinate is negative here, so truncation is a floor. The strict upper bounds above
    // keep x + 1 and z + 1 inside the grid, so a lookup cannot slip into the next row.
    const int32_t x = runtime::ToInt(fX), z = runtime::ToInt(fZ);
    const float u = fX - static_cast<float>(x), v = fZ - static_cast<float>(z);
    const auto height = [&](int64_t column, int64_t row) { return ElementAt(fHeights, column + nW * row); };
    const float h10 = height(x + 1, z), h01 = height(x, z + 1);
    // The diagonal from `h10` to `h01` splits the cell. On it both formulas give u * h10 + v *
    // h01, so the surface has no step. With h00 = 0, h01 = 4, h10 = 8, u = 0.25 and v = 0.5, the
    // height is 4.
    if (u + v < 1) {
        const float h00 = height(x, z);
        return h00 + v * (h01 - h00) + u * (h10 - h00);
    }
    const float h11 = height(x + 1, z + 1);
    return h11 + (1 - v) * (h10 - h11) + (1 - u) * (h01 - h11);
}

void MathEx::GetCurCamera25DRect(const Vec3& cameraPos, const Vec3& screenCenterWorldPos, float FOV, float fRatio,
                                 Vec3& vLeftTopCenterPos, Vec3& vRightTopCenterPos, Vec3& vLeftbottomCenterPos,
                                 Vec3& vRightbottomCenterPos) {
    const Vec3 view = screenCenterWorldPos - cameraPos;
    const runtime::Quat turn = runtime::LookRotation(view);
    // Half the height of the view at that distance: 10 units away with a field of view of 90
    // degrees gives 10.
    const float half = Length(view) * std::tan(FOV * 0.5f * MathConsts::DEGREES_TO_RADIANS);
    const Vec3 up = turn * Vec3{0, half, 0}, right = turn * Vec3{half * fRatio, 0, 0};
    vLeftTopCenterPos = screenCenterWorldPos + up - right;
    vRightTopCenterPos = screenCenterWorldPos + up + right;
    vLeftbottomCenterPos = screenCenterWorldPos - up - right;
    vRightbottomCenterPos = screenCenterWorldPos - up + right;
}

float MathEx::IntersectPlane(const runtime::Plane& p, const Vec3& rayorg, const Vec3& rayDir) {
    const float slope = Dot(p.normal, rayDir);
    // `rayDir` need not be normalised. From 6 above a floor with direction (0, -2, 0), the slope
    // is -2 and the result 3.
    return std::abs(slope) < MathConsts::epsilon ? -1 : -p.DistanceTo(rayorg) / slope;
}

bool MathEx::GetRayCastPoint(const runtime::Plane& p, const runtime::Ray& ray, Vec3& vOut) {
    float distance = 0;
    if (!runtime::Hit(ray, p, distance)) {
        return false;
    }
    vOut = ray.At(distance);
    return true;
}

bool MathEx::IntersectTriangle(const Vec3& direction, const Vec3& origin, const Vec3& v0, const Vec3& v1,
                               const Vec3& v2, Vec3& vCross) {
    const Vec3 ray = direction;  // copied, since `direction` and `vCross` may be the same object
    const Vec3 e1 = v1 - v0, e2 = v2 - v0;
    const Vec3 across = Cross(ray, e2);
    float det = Dot(e1, across);
    // Reversing this vector along with the sign of `det` lets one set of range checks serve both
    // sides of the triangle.
    const Vec3 fromCorner = det > 0 ? origin - v0 : v0 - origin;
    det = std::abs(det);
    // From here on only local copies are read, so `vCross` may alias an input.
    vCross = {};
    // Written as a negation so that NaN is also rejected.
    if (!(det >= 0.0001f)) {  // nearly parallel to the triangle
        return false;
    }
    // `u` and `w` are still scaled by `det`, so they are compared with `det` instead of 1, and the
    // division waits until a hit is certain.
    const float u = Dot(fromCorner, across);
    if (u < 0 || u > det) {
        return false;
    }
    const Vec3 other = Cross(fromCorner, e1);
    const float w = Dot(ray, other);
    if (w < 0 || u + w > det) {
        return false;
    }
    vCross = ray * (Dot(e2, other) / det);
    return true;
}

bool MathEx::PointInTriangle(const Vec3& A, const Vec3& B, const Vec3& C, const Vec3& P) {
    const Vec3 v0 = C - A, v1 = B - A, v2 = P - A;
    const float d00 = Dot(v0, v0), d01 = Dot(v0, v1), d02 = Dot(v0, v2), d11 = Dot(v1, v1), d12 = Dot(v1, v2);
    const float area = d00 * d11 - d01 * d01;
    if (area == 0) {
        return false;
    }
    // `u` is the share along A-C and `v` along A-B. For A = (0, 0, 0), B = (4, 0, 0), C = (0, 0,
    // 4) and P = (1, 0, 1) both are 0.25, so P is inside.
    const float u = (d11 * d02 - d01 * d12) / area, v = (d00 * d12 - d01 * d02) / area;
    return u >= 0 && v >= 0 && u + v <= 1;
}

bool MathEx::SegmentsIntr(const Vec3& a, const Vec3& b, const Vec3& c, const Vec3& d) {
    // Computes where the lines cross, as a fraction of each segment. Comparing the crossing point with the segments'
    // bounding boxes would fail for segments parallel to an axis, because of rounding errors.
    const Vec3 ab = b - a, cd = d - c, ac = c - a;
    // Widened to double before multiplying, to limit rounding in the difference.
    const auto cross = [](const Vec3& v, const Vec3& w) { return double{v.x} * w.z - double{v.z} * w.x; };
    const double area = cross(ab, cd);
    if (area == 0) {
        return false;
    }
    // In x and z, the segments (0, 0)-(4, 0) and (1, -1)-(1, 1) give 0.25 and 0.5, so they
    // intersect.
    const double first = cross(ac, cd) / area, second = cross(ac, ab) / area;
    return first >= 0 && first <= 1 && second >= 0 && second <= 1;
}

bool MathEx::GetParallelogramBoundPointByCenterRay(const Vec3& a, const Vec3& b, const Vec3& center, const Vec3& dir,
                                                   Vec3& vCross) {
    const Vec3 edge = Normalize(Vec3{b.x - a.x, 0, b.z - a.z});
    // Half the edge divided by the cosine is the length along the ray: for an edge of 6 and a ray
    // at 60 degrees, 3 / 0.5 = 6. `dir` must have unit length and not be perpendicular to the
    // edge.
    vCross = center + dir * (Length(b - a) * 0.5f / std::cos(Vector3DProxy::AngleBetween(dir, edge)));
    return true;
}

runtime::Mat4 MathEx::GetShadowMatrix(const runtime::Plane& plane, const Vec4& light) {
    const float p[] = {plane.normal.x, plane.normal.y, plane.normal.z, plane.distance};
    const float l[] = {light.x, light.y, light.z, light.w};
    const float facing = p[0] * l[0] + p[1] * l[1] + p[2] * l[2] + p[3] * l[3];
    runtime::Mat4 shadow;
    for (int row = 0; row < 4; ++row) {
        for (int column = 0; column < 4; ++column) {
            // For column vectors, followed by a division by w. With the floor y = 0 and a light at
            // (0, 10, 0, 1), `facing` is 10, and (1, 5, 0, 1) maps to (10, 0, 0, 5), which is the
            // point (2, 0, 0).
            shadow.At(row, column) = (row == column ? facing : 0) - l[row] * p[column];
        }
    }
    return shadow;
}

float MathEx::RandomMinMax(float min, float max) {
    return min + (max - min) * Random::Next();
}

float MathEx::RandomMax(float max) {
    return Random::Next() * max;
}

Vec2 MathEx::RandomSpherePointXZ(float fR, float vCenterX, float vCenterZ) {
    // x is drawn before z; swapping the draws would change the points that a given random sequence
    // yields.
    const float x = RandomMinMax(-fR, fR);
    const float z = RandomMinMax(-fR, fR);
    return {vCenterX + x, vCenterZ + z};
}

Vec3 MathEx::RandomInsideUnitCircle() {
    const float x = RandomMinMax(-1, 1);
    const float y = RandomMinMax(-1, 1);
    const float z = RandomMinMax(-1, 1);
    return {x, y, z};
}

Vec3 MathEx::GetSphereRandomPoint(float fR, const Vec3& vCenter) {
    const Vec2 point = RandomSpherePointXZ(fR, vCenter.x, vCenter.z);
    // `point.y` holds the world's z.
    return {point.x, vCenter.y, point.y};
}

}  // namespace LightQz
