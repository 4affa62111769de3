/*
 * Turns the position of the focus into block indices and places four copies around it. Each update
 * compares the block and the nearest corner with the stored ones. A new block first renames the
 * copies relative to the new centre, which may leave some unarranged. The corner step then keeps
 * the copies that are still needed and gives the others the free positions, so it has to run
 * second.
 */
#include "scene/environment/WeatherBlocks.h"

#include <algorithm>
#include <bit>
#include <cstdlib>

#include "runtime/core/Numbers.h"

namespace LightQz {
namespace {

using WeatherGrid = EnvironmentWeatherPositionController;

/// The relative position of a copy after the focus has moved by one or two blocks along an axis, whose two directions
/// have the given flags.
int32_t MoveWeatherArea(int32_t position, int64_t blocks, int32_t positiveFlag, int32_t negativeFlag) {
    const int32_t ahead = blocks > 0 ? positiveFlag : negativeFlag, behind = blocks > 0 ? negativeFlag : positiveFlag;
    const bool isOneBlock = std::abs(blocks) == 1;
    // A copy ahead of the old block comes level after one block and lies behind after two. With up
    // as ahead, 6 (up and right) becomes 4 after one block and 5 after two.
    if ((position & ahead) != 0) {
        return (position & ~ahead) | (isOneBlock ? 0 : behind);
    }
    return position == WeatherGrid::c_nCenterFlag && isOneBlock ? behind : WeatherGrid::c_nUnArranged;
}

}  // namespace

void EnvironmentWeatherPositionController::UpdateParticalPosition(runtime::Vec2 focus, float height) {
    constexpr float kBlock = EnvironmentConfig::c_nEnvBlock;
    const float fx = focus.x / kBlock, fz = focus.y / kBlock;
    const int32_t x = runtime::ToInt(fx), z = runtime::ToInt(fz);
    const int32_t corner =
        (fx - static_cast<float>(x) > 0.5f ? c_nRightBot : 0) + (fz - static_cast<float>(z) > 0.5f ? c_nLeftTop : 0);
    m_bAreaChange = x != m_areaX || z != m_areaZ;
    m_bCornerChange = m_bAreaChange || corner != m_nCorner;
    if (m_bAreaChange) {
        UpdateAreaIndex(x, z);
        m_vCenterPos = {(static_cast<float>(x) + 0.5f) * kBlock, height, (static_cast<float>(z) + 0.5f) * kBlock};
    }
    if (m_bCornerChange) {
        UpdateRelativePosition(corner);
        m_nCorner = corner;
    }
}

void EnvironmentWeatherPositionController::UpdateAreaIndex(int32_t x, int32_t z) {
    // The difference of two int32_t values can overflow, hence the 64 bits.
    const int64_t dx = int64_t{x} - m_areaX, dz = int64_t{z} - m_areaZ;
    m_areaX = x;
    m_areaZ = z;
    m_vPositionChanged = {};
    // Copies reach one block from the old focus and from the new one, so beyond two blocks no old
    // copy can be reused.
    if (std::abs(dx) > 2 || std::abs(dz) > 2) {
        m_vRelativePosition = {c_nCenterFlag, c_nUnArranged, c_nUnArranged, c_nUnArranged};
        return;
    }
    for (std::size_t i = 0; i < m_vRelativePosition.size(); ++i) {
        const int32_t old = m_vRelativePosition[i];
        if (old != c_nUnArranged) {
            // Of a diagonal step, only the part along z is followed.
            m_vRelativePosition[i] = dz != 0 ? MoveWeatherArea(old, dz, c_nUpFlag, c_nDownFlag)
                                             : MoveWeatherArea(old, dx, c_nRightFlag, c_nLeftFlag);
            m_vPositionChanged[i] = old != c_nCenterFlag && m_vRelativePosition[i] != c_nCenterFlag;
        }
    }
}

void EnvironmentWeatherPositionController::UpdateRelativePosition(int32_t corner) {
    // For corner 1, right and down are needed, so `vacant` gets the bits 0, 1, 4 and 5.
    const int32_t alongX = (corner & c_nRightBot) != 0 ? c_nRightFlag : c_nLeftFlag;
    const int32_t alongZ = (corner & c_nLeftTop) != 0 ? c_nUpFlag : c_nDownFlag;
    // There is one bit for each needed position that has no copy yet.
    uint32_t vacant = 1U << c_nCenterFlag | 1U << alongX | 1U << alongZ | 1U << (alongX | alongZ);
    for (int32_t& position : m_vRelativePosition) {
        // A bit is cleared on its first use, so a second copy with the same position is freed too.
        if ((vacant & 1U << position) == 0) {
            position = c_nUnArranged;
        }
        vacant &= ~(1U << position);
    }
    for (int32_t& position : m_vRelativePosition) {
        if (position == c_nUnArranged) {
            // The number of the bit is the position itself. Four copies share four bits, so there
            // is a bit left for each unarranged copy.
            position = std::countr_zero(vacant);
            vacant &= vacant - 1;
        }
    }
}

runtime::Vec3 EnvironmentWeatherPositionController::GetPosition(std::size_t copy) const {
    const auto shift = [position = m_vRelativePosition.at(copy)](int32_t positiveFlag, int32_t negativeFlag) {
        constexpr float kBlock = EnvironmentConfig::c_nEnvBlock;
        return (position & positiveFlag) != 0 ? kBlock : (position & negativeFlag) != 0 ? -kBlock : 0;
    };
    return m_vCenterPos + runtime::Vec3{shift(c_nRightFlag, c_nLeftFlag), 0, shift(c_nUpFlag, c_nDownFlag)};
}

}  // namespace LightQz
