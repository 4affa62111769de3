#pragma once

#include <cstdint>
#include <cstdlib>
#include <random>

#include "runtime/platform/Device.h"
#include "runtime/scene/LifeCycle.h"
#include "tests/support/ClientFixture.h"

/// The whole client with a user who acts at random. The seed fixes the choices, but not the frame in which a worker or
/// the server answers.
class RandomFixture : public ClientFixture {
protected:
    /// Reads a number from an environment variable.
    static double Setting(const char* name, double fallback) {
        const char* text = std::getenv(name);
        return text != nullptr ? std::atof(text) : fallback;
    }
    int Below(int limit) { return static_cast<int>(random() % static_cast<uint32_t>(limit)); }
    /// Returns a position on the screen, in pixels from the bottom left.
    runtime::Vec2 AnyPoint() {
        return {static_cast<float>(Below(runtime::Screen::Width())),
                static_cast<float>(Below(runtime::Screen::Height()))};
    }
    /// The client goes to the background and comes back.
    void VisitBackground() {
        runtime::LifeCycle::Focus(false);
        runtime::LifeCycle::Pause(true);
        RunFrames(Below(5));
        runtime::LifeCycle::Pause(false);
        runtime::LifeCycle::Focus(true);
    }

    std::mt19937 random;
};
