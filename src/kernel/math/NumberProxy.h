#pragma once

#include <cmath>

namespace LightQz {

struct NumberProxy {
    static bool IsNaN(float num) { return std::isnan(num); }
};

}  // namespace LightQz
