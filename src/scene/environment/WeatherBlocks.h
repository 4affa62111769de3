#pragma once

#include <array>
#include <cstdint>

#include "scene/environment/EnvironmentControllers.h"

namespace LightQz {

// One entry for each copy of a world weather.
using WeatherPositions = std::array<runtime::Vec3, EnvironmentConfig::c_nObjectLength>;
using WeatherFlags = std::array<bool, EnvironmentConfig::c_nObjectLength>;

/// Keeps the four copies of a world weather on the block under the focus and on the three blocks that touch the nearest
/// corner of that block. When the focus moves, copies that are still needed stay where they are in the world.
class EnvironmentWeatherPositionController : public IEnvironmentController {
public:
    /// The position of a copy relative to the block of the focus is a combination of these. Up is +z and right is +x.
    static constexpr int32_t c_nCenterFlag = 0, c_nDownFlag = 1, c_nUpFlag = 2, c_nRightFlag = 4, c_nLeftFlag = 8;
    static constexpr int32_t c_nUnArranged = 15;
    static constexpr int32_t c_nLeftBot = 0, c_nRightBot = 1, c_nLeftTop = 2, c_nRightTop = 3;

    /// Follows the focus, which is given in world x and z. The height is taken over when the block changes.
    void UpdateParticalPosition(runtime::Vec2 focus, float height);
    /// The centre of the copy's block.
    runtime::Vec3 GetPosition(std::size_t copy) const;

protected:
    WeatherFlags m_vPositionChanged{};  // the copies that the last change of the block has moved
    // What the last `UpdateParticalPosition` found changed. A new block also counts as a new corner.
    bool m_bAreaChange = false, m_bCornerChange = false;

private:
    void UpdateAreaIndex(int32_t x, int32_t z);
    void UpdateRelativePosition(int32_t corner);

    runtime::Vec3 m_vCenterPos;
    int32_t m_areaX = -1, m_areaZ = -1;
    int32_t m_nCorner = -1;
    std::array<int32_t, EnvironmentConfig::c_nObjectLength> m_vRelativePosition{};
};

}  // namespace LightQz
