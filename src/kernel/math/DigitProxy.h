/*
 * Compile-time float constants.
 */
#pragma once

#include <limits>

namespace LightQz {

/// Named float limits and tolerances.
struct DigitProxy {
    static constexpr float s_e6 = 0.000001f, s_e5 = 0.00001f;
    // `s_min` is the lowest finite value, not the smallest positive one.
    static constexpr float s_max = std::numeric_limits<float>::max(), s_min = -s_max;
    static constexpr float s_minpositive = std::numeric_limits<float>::denorm_min();
    static constexpr float s_pInf = std::numeric_limits<float>::infinity(), s_nInf = -s_pInf;
    // NaN compares unequal even to itself, so test with `std::isnan`.
    static constexpr float s_nan = std::numeric_limits<float>::quiet_NaN();
};

}  // namespace LightQz
