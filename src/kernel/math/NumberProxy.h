#pragma once

#include <cmath>

namespace LightQz {

/// Predicates on single numbers.
struct NumberProxy {
    static bool IsNaN(float num) { return std::isnan(num); }
};

}  // namespace LightQz
