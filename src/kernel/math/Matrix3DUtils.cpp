/*
 * Transforms packed directions and builds view, reflection and rotation matrices. The matrices are
 * stored column by column and multiply column vectors, so the translation sits in elements 12 to
 * 14. The functions share no state.
 */
#include "kernel/math/Matrix3DUtils.h"

#include "runtime/core/Errors.h"

namespace LightQz {

using runtime::Cross;
using runtime::Dot;
using runtime::Mat4;
using runtime::Normalize;
using runtime::Vec3;

void Matrix3DUtils::deltaTransformVectors(const Mat4& matrix, std::span<const float> vin, std::span<float> vout1) {
    for (std::size_t i = 0; i < vin.size(); i += 3) {
        // Checks a whole triple before writing any of it. With 7 input floats, the triples at 0
        // and 3 are written and the one at 6 throws.
        if (i + 3 > vin.size() || i + 3 > vout1.size()) {
            throw runtime::IndexError();
        }
        const Vec3 v = matrix.Direction({vin[i], vin[i + 1], vin[i + 2]});
        vout1[i] = v.x;
        vout1[i + 1] = v.y;
        vout1[i + 2] = v.z;
    }
}

void Matrix3DUtils::LookAt(Mat4& matrix, const Vec3& pos, const Vec3& dir, const Vec3& up) {
    // `up` need not be perpendicular to `dir`, but must not be parallel to it, because the cross
    // product would then be 0.
    const Vec3 x = Normalize(Cross(dir, up)), y = Normalize(Cross(x, dir)), z = -Normalize(dir);
    // The axes go into the rows, which inverts the camera's rotation, and the dot products move
    // `pos` to the origin. From (0,0,5) along (0,0,-1), the world origin lands at (0,0,-5).
    matrix = {{x.x, y.x, z.x, 0, x.y, y.y, z.y, 0, x.z, y.z, z.z, 0, -Dot(x, pos), -Dot(y, pos), -Dot(z, pos), 1}};
}

Mat4 Matrix3DUtils::Reflection(const runtime::Plane& plane) {
    // Subtracts twice the distance along the normal, which must have unit length. For normal
    // (0,1,0) and distance -2, the plane y = 2, y becomes 4 - y, so 5 maps to -1.
    const Vec3 n = plane.normal, x = n * (-2 * n.x), y = n * (-2 * n.y), z = n * (-2 * n.z);
    const Vec3 move = n * (-2 * plane.distance);
    return {{1 + x.x, x.y, x.z, 0, y.x, 1 + y.y, y.z, 0, z.x, z.y, 1 + z.z, 0, move.x, move.y, move.z, 1}};
}

void Matrix3DUtils::MatrixFromAxisAngle(Mat4& matrix, const Vec3& axis, float radian) {
    const Vec3 a = Normalize(axis);
    const float c = std::cos(radian), s = std::sin(radian), t = 1 - c;
    // For the axis (0,0,1) and a quarter turn, c = 0, s = 1 and t = 1, so the first column is
    // (0,1,0): x turns to y.
    const Vec3 columns[] = {{c + t * a.x * a.x, t * a.x * a.y + s * a.z, t * a.x * a.z - s * a.y},
                            {t * a.x * a.y - s * a.z, c + t * a.y * a.y, t * a.y * a.z + s * a.x},
                            {t * a.x * a.z + s * a.y, t * a.y * a.z - s * a.x, c + t * a.z * a.z}};
    for (int column = 0; column < 3; ++column) {
        matrix.At(0, column) = columns[column].x;
        matrix.At(1, column) = columns[column].y;
        matrix.At(2, column) = columns[column].z;
    }
}

}  // namespace LightQz
