#pragma once

#include <string_view>

namespace LightQz {

/// The rotation formats of a decomposed matrix.
struct Orientation3D {
    static constexpr std::string_view EULER_ANGLES = "eulerAngles", AXIS_ANGLE = "axisAngle", QUATERTION = "quaternion";
};

}  // namespace LightQz
