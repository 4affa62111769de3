#pragma once

#include <cstdint>
#include <vector>

#include "runtime/math/Vectors.h"

namespace LightQz {

/// Finds the exact height and normal of the ground on a grid of heights, whose cells are two triangles each. The entry
/// (i, j) is the height at the point (i + 1, j + 1); points outside the grid have the default height.
class HeightProcess {
public:
    /// Ground at this height or above is not found.
    static constexpr float m_rayTop = 128;

    HeightProcess(int32_t width, float defaultHeight, std::vector<float> heights);

    // Where no ground is found, these log an error and return the default height and the up direction.
    float GetHeight(float x, float z) const;
    /// It points upwards and is not normalised.
    runtime::Vec3 GetNormal(float x, float z) const;

private:
    struct Hit {
        float height;
        runtime::Vec3 normal;
    };
    Hit CastDown(float x, float z) const;
    runtime::Vec3 Corner(int64_t x, int64_t z) const;

    int32_t m_width;
    float m_defaultHeight;
    std::vector<float> m_heightMap;
};

}  // namespace LightQz
