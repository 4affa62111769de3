#pragma once

#include <string_view>

namespace LightQz {

/// How a decomposed matrix gives its rotation.
struct Orientation3D {
    static constexpr std::string_view EULER_ANGLES = "eulerAngles", AXIS_ANGLE = "axisAngle", QUATERTION = "quaternion";
};

}  // namespace LightQz
