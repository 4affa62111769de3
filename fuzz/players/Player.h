#pragma once

#include <gtest/gtest.h>

#include <cstdio>
#include <deque>
#include <string>

#include "tests/support/RandomFixture.h"

/// Base of the random players. Each plays the whole client beside a small model of what a player must see and a script
/// must be told. Now and then it lets everything come to rest and compares the two. `./test` plays a few minutes of
/// each from a fixed seed. The programs play as long as they are told, a new seed every half an hour of game time:
///
///     ninja -C build/client play
///     PLAY_HOURS=10 PLAY_SEED=5 build/client/play_Figures
///
/// A difference ends the program, which prints the seed and the last steps.
class Player : public RandomFixture {
protected:
    /// Bakes the content and plays up to the point where `Act` can begin. The model starts anew.
    virtual void Begin() = 0;
    /// Does one thing, notes it with `Step`, and changes the model accordingly.
    virtual void Act() = 0;
    /// Waits until nothing loads or moves any more, and compares what is seen with the model by EXPECT_*.
    virtual void Compare() = 0;

    void Play() {
        constexpr double kHour = 3600, kRound = 1800;
        const double end = runtime::Time::Now() + Setting("PLAY_HOURS", kShortHours) * kHour;
        for (auto seed = static_cast<uint32_t>(Setting("PLAY_SEED", 1)); runtime::Time::Now() < end; ++seed) {
            random.seed(seed);
            steps_.clear();
            Begin();
            const double roundEnd = std::min(end, runtime::Time::Now() + kRound);
            while (runtime::Time::Now() < roundEnd && !HasFailure()) {
                for (int count = 1 + Below(kMostSteps); count > 0; --count) {
                    Act();
                    RunFrames(Below(3) == 0 ? 0 : Below(25));
                }
                Compare();
            }
            if (HasFailure()) {
                Report(seed);
                return;
            }
            Quit();
        }
    }

    void Step(std::string step) {
        steps_.push_back("frame " + std::to_string(runtime::Time::FrameNumber()) + ": " + std::move(step));
        if (steps_.size() > kShownSteps) {
            steps_.pop_front();
        }
    }

private:
    static constexpr double kShortHours = 0.05;
    static constexpr int kMostSteps = 12;
    static constexpr std::size_t kShownSteps = 60;

    void Report(uint32_t seed) const {
        std::printf("PLAY_SEED=%u ended with these steps:\n", seed);
        for (const std::string& step : steps_) {
            std::printf("  %s\n", step.c_str());
        }
    }

    std::deque<std::string> steps_;
};
