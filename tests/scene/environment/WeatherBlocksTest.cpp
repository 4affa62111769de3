/*
 * Checks how four copies of a weather effect follow a position over blocks 10 units wide. They
 * must cover the four blocks around the nearest corner, and a copy whose block is still needed
 * must not move.
 */
#include "scene/environment/WeatherBlocks.h"

#include <gmock/gmock.h>

#include <cmath>
#include <random>
#include <vector>

namespace {

using LightQz::EnvironmentWeatherPositionController;
using runtime::Vec3;
using testing::ElementsAre;

std::vector<Vec3> Follow(EnvironmentWeatherPositionController& blocks, float x, float z, float height = 9) {
    blocks.UpdateParticalPosition({x, z}, height);
    // Kept in the order of the copies, so a test can tell which of them moved.
    return {blocks.GetPosition(0), blocks.GetPosition(1), blocks.GetPosition(2), blocks.GetPosition(3)};
}

TEST(WeatherBlocksTest, CopiesThatAreStillNeededStayInPlace) {
    EnvironmentWeatherPositionController blocks;
    // The nearest corner is (30, 30), so the centres lie at 25 and 35 on both axes.
    EXPECT_THAT(Follow(blocks, 31, 31),
                ElementsAre(Vec3{35, 9, 35}, Vec3{35, 9, 25}, Vec3{25, 9, 35}, Vec3{25, 9, 25}));
    // The height is taken over only with a new block.
    EXPECT_THAT(Follow(blocks, 39, 31, 3),
                ElementsAre(Vec3{35, 9, 35}, Vec3{35, 9, 25}, Vec3{45, 9, 35}, Vec3{45, 9, 25}));
    EXPECT_THAT(Follow(blocks, 41, 31, 3),
                ElementsAre(Vec3{35, 3, 35}, Vec3{35, 3, 25}, Vec3{45, 3, 35}, Vec3{45, 3, 25}));
    EXPECT_THAT(Follow(blocks, 61, 31),
                ElementsAre(Vec3{65, 9, 35}, Vec3{65, 9, 25}, Vec3{55, 9, 35}, Vec3{55, 9, 25}));
    // The blocks on both sides of 0 share an index.
    EXPECT_THAT(Follow(blocks, -9, 6), ElementsAre(Vec3{5, 9, 5}, Vec3{5, 9, 15}, Vec3{-5, 9, 5}, Vec3{-5, 9, 15}));
}

TEST(WeatherBlocksTest, TheFourBlocksAroundTheNearestCornerAlwaysHaveOneCopyEach) {
    EnvironmentWeatherPositionController blocks;
    std::mt19937 random(1);
    for (int step = 0; step < 2000; ++step) {
        // The added half avoids ties: a coordinate is never exactly between two corners.
        const float x = static_cast<float>(random() % 50) + 0.5f, z = static_cast<float>(random() % 50) + 0.5f;
        // For example, 17.5 gives the corner 20 and the centres 15 and 25.
        const float cx = std::round(x / 10) * 10, cz = std::round(z / 10) * 10;
        ASSERT_THAT(Follow(blocks, x, z),
                    testing::UnorderedElementsAre(Vec3{cx - 5, 9, cz - 5}, Vec3{cx + 5, 9, cz - 5},
                                                  Vec3{cx - 5, 9, cz + 5}, Vec3{cx + 5, 9, cz + 5}));
    }
}

}  // namespace
