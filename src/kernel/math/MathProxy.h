#pragma once

#include <array>
#include <string_view>

#include "runtime/math/Matrix.h"

namespace runtime {
class Value;
}

namespace LightQz {

/// Takes matrices of the older display API apart, and tells whether a value counts as true.
class MathProxy {
public:
    /// Takes a matrix apart that holds its axes in the rows and its translation in the bottom row, as the older display
    /// API does: translation, rotation in one of the styles of `Orientation3D`, scale. Angles in radians. A mirrored
    /// matrix has a negative z scale. The array is `Matrix3DUtils::CALCULATION_DECOMPOSE4`, overwritten by the next
    /// call; main thread only.
    static const std::array<runtime::Vec4, 3>& Decompose(const runtime::Mat4& M, std::string_view orientationStyle);

    /// None is false, a number unless it is 0 true. A text must say "true" or "false", in any case, or it throws
    /// ParseError; what is neither throws ArgumentError.
    static bool ToBool(const runtime::Value& value);
};

}  // namespace LightQz
