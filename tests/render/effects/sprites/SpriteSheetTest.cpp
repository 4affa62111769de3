/*
 * Checks how a sprite sheet is cut into frames and which frame a clock shows as time passes. The
 * grid tests turn cells in pixels into uv rectangles. The clock tests call Start first and then
 * feed elapsed times to Step, where -1 means that there is no new frame.
 */
#include "render/effects/sprites/SpriteSheet.h"

#include <gtest/gtest.h>

#include <climits>

namespace LightQz {
namespace {

using runtime::Vec4;

TEST(SpriteSheetTest, AGridIsClampedToTheSheetAndStartsAtItsTopRow) {
    const std::vector<SpriteRect_o> frames = SpriteGrid{.m_iRowNum = 2, .m_iColNum = 4}.Split();
    ASSERT_EQ(frames.size(), 8U);
    // Rows count from the top but v grows upwards, so frame 0 has v = 0.5. Frame 5 is row 1,
    // column 1, at u = 0.25 and v = 0.
    EXPECT_EQ(frames[0].ToUv(512, 512), (Vec4{0, 0.5f, 0.25f, 0.5f}));
    EXPECT_EQ(frames[5].ToUv(512, 512), (Vec4{0.25f, 0, 0.25f, 0.5f}));
    EXPECT_EQ(SpriteRect_o::BoundingUv(std::span(frames).subspan(1, 2), 512, 512), (Vec4{0.25f, 0.5f, 0.5f, 0.5f}));
    EXPECT_EQ(frames[0].ToUv(0, 512), kWholeSpriteSheet);

    // 400 + INT_MAX does not fit in an int. The clamp must still give 512 - 400 = 112 and 256 -
    // 100 = 156.
    SpriteGrid grid{400, 100, INT_MAX, 200};
    grid.ClampTo(512, 256);
    EXPECT_EQ(grid.Frame(0), (SpriteRect_o{400, 100, 112, 156}));
    EXPECT_EQ((SpriteGrid{.m_iRowNum = -2, .m_iColNum = -2}.FrameCount()), 0);
}

TEST(SpriteSheetTest, TheClockFollowsRangeDirectionAndLoop) {
    const std::pair<SpriteClock::Range, std::string> cases[] = {
        {{4}, "012301230"},
        {{4, 0, 0, false, false}, "0123-----"},
        {{8, 2, 5}, "234523452"},
        {{8, 2, 5, true}, "543254325"},
        {{8, 2, 5, true, false}, "5432-----"},
        {{4, 2, 1}, "232323232"},
        {{4, 0, 0, true}, "032103210"},
        {{4, 1, 4}, "123123123"},
        {{4, 9, 9, true}, "032103210"},
        {{4, INT_MIN, 2}, "012012012"},
        {{4, -1, INT_MIN, true}, "032103210"},
        {{0, 1, 2}, "---------"},
    };
    for (const auto& [range, wanted] : cases) {
        SpriteClock clock;
        const auto digit = [](int32_t frame) { return frame < 0 ? '-' : static_cast<char>('0' + frame); };
        EXPECT_EQ(digit(clock.Start(range, 1)), wanted[0]);
        std::string shown;
        while (shown.size() < wanted.size()) {
            // A step of 100 spans many intervals but moves on by a single frame. The first step
            // repeats the frame that Start returned.
            shown += digit(clock.Step(range, 100));
        }
        EXPECT_EQ(shown, wanted);
    }
}

TEST(SpriteSheetTest, AStepNeedsMoreThanTheIntervalAndDropsTheExcess) {
    const SpriteClock::Range range{8, 2, 6};  // The five frames have four intervals.
    SpriteClock clock;
    clock.Start(range, 1);
    EXPECT_EQ(clock.Step(range, 0), -1);
    EXPECT_EQ(clock.Step(range, 0.2f), 2);
    EXPECT_EQ(clock.Step(range, 0.25f), -1);
    // 0.25 + 0.24 = 0.49 passes the interval of 1 / 4. If the excess of 0.24 were kept, the next
    // 0.2 would give another frame.
    EXPECT_EQ(clock.Step(range, 0.24f), 3);
    EXPECT_EQ(clock.Step(range, 0.2f), -1);
}

TEST(SpriteSheetTest, ResumingOrRestartingAFinishedAnimationStaysInsideItsFrames) {
    for (const bool reverse : {false, true}) {
        // End frame 5 lies beyond the sheet's two frames, so the results below must stay within 0
        // and 1.
        const SpriteClock::Range range{2, 0, 5, reverse, false};
        SpriteClock clock;
        clock.Start(range, 0);
        while (clock.Step(range, 1) >= 0) {
        }
        clock.Stop(false);
        EXPECT_EQ(clock.Step(range, 1), reverse ? 0 : 1);
        EXPECT_EQ(clock.Start({1, 0, 5, true}, 0), 0);
    }
}

}  // namespace
}  // namespace LightQz
