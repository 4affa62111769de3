#pragma once

#include <algorithm>

namespace LightQz {

/// The progress of a timed change from one value to another. The render service has one for the camera's setting and
/// one for its distance.
template <class T>
struct CameraMove {
    T from{};
    T to{};
    float duration = 0;  // seconds
    float elapsed = 0;
    bool running = true;

    /// Returns the fraction of the move that is done. The move ends when that is 1, which a duration of 0 or less
    /// gives at the first step.
    float Step(float seconds) {
        elapsed += seconds;
        const float t = duration > 0 ? std::min(elapsed / duration, 1.0f) : 1.0f;
        running = t < 1;
        return t;
    }
};

}  // namespace LightQz
