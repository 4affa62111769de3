#pragma once

#include <array>
#include <string_view>

#include "runtime/math/Matrix.h"

namespace runtime {
class Value;
}

namespace LightQz {

/// Decomposes matrices whose axes are in the rows, and converts values to bool.
class MathProxy {
public:
    /// Decomposes a matrix that has its axes in the rows and its translation in the bottom row into translation,
    /// rotation (in a style of `Orientation3D`, angles in radians) and scale. A mirrored matrix gets a negative z
    /// scale. The result is `Matrix3DUtils::CALCULATION_DECOMPOSE4`, which the next call overwrites. Main thread only.
    static const std::array<runtime::Vec4, 3>& Decompose(const runtime::Mat4& M, std::string_view orientationStyle);

    /// None is false, and a number is true unless it is 0. A string must be "true" or "false", ignoring case, or
    /// ParseError is thrown. Any other type throws ArgumentError.
    static bool ToBool(const runtime::Value& value);
};

}  // namespace LightQz
