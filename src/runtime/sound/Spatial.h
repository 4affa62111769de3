#pragma once

#include <algorithm>

#include "runtime/math/Vectors.h"

namespace runtime {

/// The position and the unit axes from which positional sounds are heard.
struct ListenerPose {
    Vec3 position;
    Vec3 right{1, 0, 0};
    Vec3 up{0, 1, 0};
    Vec3 forward{0, 0, 1};

    /// Converts a world position to the listener's space: x is to the right, y up and z ahead.
    Vec3 ToLocal(Vec3 point) const {
        const Vec3 offset = point - position;
        return {Dot(offset, right), Dot(offset, up), Dot(offset, forward)};
    }
};

// The gain of a sound at a distance. Both are 1 up to the minimum distance and constant beyond the maximum.

/// Halves whenever the distance doubles.
inline float LogarithmicRollOff(float distance, float minDistance, float maxDistance) {
    distance = std::min(distance, maxDistance);
    return distance > minDistance ? std::max(minDistance, 0.0f) / distance : 1;
}

/// Reaches 0 at the maximum distance.
inline float LinearRollOff(float distance, float minDistance, float maxDistance) {
    if (distance <= minDistance) {
        return 1;
    }
    return distance < maxDistance ? (maxDistance - distance) / (maxDistance - minDistance) : 0;
}

}  // namespace runtime
