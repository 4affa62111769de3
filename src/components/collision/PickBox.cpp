/*
 * Holds a box as a centre, three axes and half extents, and finds where a ray enters it by trying
 * one face per axis.
 */
#include "components/collision/PickBox.h"

namespace LightQz {

using runtime::Vec3;

void PickBox::SetRotation(runtime::Quat rotation) {
    axes = {rotation * Vec3{1, 0, 0}, rotation * Vec3{0, 1, 0}, rotation * Vec3{0, 0, 1}};
}

Vec3 PickBox::Rotate(Vec3 offset) const {
    return axes[0] * offset.x + axes[1] * offset.y + axes[2] * offset.z;
}

std::optional<float> PickBox::EntryDistance(Vec3 origin, Vec3 direction) const {
    const float half[] = {extents.x, extents.y, extents.z};
    std::optional<float> nearest;
    for (int k = 0; k < 3; ++k) {
        const float slope = Dot(axes[k], direction);
        // The ray runs along this pair of faces, and the division would blow up. It can still
        // enter through another axis.
        if (std::abs(slope) < 1e-6f) {
            continue;
        }
        // Picks the face that looks towards the ray. With centre 0, half 1, origin -5 and
        // direction 2 along an axis, the face is at -1 and the distance is 4 / 2 = 2.
        const Vec3 face = center + axes[k] * (slope < 0 ? half[k] : -half[k]);
        const float distance = Dot(axes[k], face - origin) / slope;
        const Vec3 onFace = origin + direction * distance - face;
        const auto within = [&](int axis) { return std::abs(Dot(onFace, axes[axis])) <= half[axis]; };
        if (distance >= 0 && within((k + 1) % 3) && within((k + 2) % 3) && (!nearest || distance < *nearest)) {
            nearest = distance;
        }
    }
    return nearest;
}

}  // namespace LightQz
