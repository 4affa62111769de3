// For a whole night: NIGHT_FRAMES=100000 NIGHT_SEED=2 client_tests --gtest_filter='LongNightTest.*'

#include <gmock/gmock.h>

#include <algorithm>
#include <cstdio>

#include "tests/client/night/RandomPlayer.h"

namespace {

class LongNightTest : public RandomPlayer {
protected:
    bool HasSeenEverything() const {
        static const std::vector<std::string> everything{"cut", "world", "gallery", "hit", "hang-up", "resize"};
        return done.at("login") > 1 &&
               std::ranges::all_of(everything, [this](const std::string& name) { return done.contains(name); });
    }
};

TEST_F(LongNightTest, RandomPlayLogsNoErrorAndNeverGetsStuck) {
    constexpr int kSpareFrames = 30000, kFramesBetweenReports = 10000;
    const int length = Setting("NIGHT_FRAMES", 1500);
    StartPlaying();
    do {
        const int before = frames;
        Act();
        if (frames / kFramesBetweenReports > before / kFramesBetweenReports) {
            std::fprintf(stderr, "Frame %d: %s\n", frames, testing::PrintToString(done).c_str());
        }
        ASSERT_LT(frames, length + kSpareFrames) << "It has only seen " << testing::PrintToString(done);
    } while (frames < length || !HasSeenEverything());
    Quit();
    CollectProblems();
    EXPECT_THAT(problems, testing::IsEmpty());
}

TEST_F(LongNightTest, RandomPlayOfThe2DGameLogsNoError) {
    StartPlaying("include 'world2d/content.lua'");
    while (frames < Setting("NIGHT_FRAMES", 500)) {
        Act();
    }
    Quit();
    CollectProblems();
    EXPECT_THAT(problems, testing::IsEmpty());
}

}  // namespace
