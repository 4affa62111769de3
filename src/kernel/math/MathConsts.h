#pragma once

namespace LightQz {

/// The engine's tolerance for floats, and a few constants in the precision in which they are used.
struct MathConsts {
    static constexpr float epsilon = 1e-16f;
    static constexpr float RADIANS_TO_DEGREES = 57.29578f;
    static constexpr float DEGREES_TO_RADIANS = 0.017453292f;
    static constexpr float TwoPI = 6.2831855f;
    static constexpr float ColorConverToNumber = 0.003921569f;

    static constexpr bool NumberEqual(float a, float b) { return IsZero(a - b); }
    static constexpr bool IsZero(float a) { return a > -0.00001f && a < 0.00001f; }
};

}  // namespace LightQz
