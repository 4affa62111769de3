/*
 * Gives each test a clock frozen at 0 and a fresh frame loop, and moves both only through
 * `Frames`, so the time that a test sees follows from its frame count.
 */
#pragma once

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/frame/FrameLoop.h"
#include "runtime/scene/Node.h"
#include "runtime/scene/Scene.h"
#include "tests/support/Workers.h"

/// An empty world whose time moves by 0.02 s a frame. The log is captured.
class SceneFixture : public testing::Test {
protected:
    SceneFixture() {
        runtime::Time::Freeze(0);
        runtime::FrameLoop::Reset();
    }
    ~SceneFixture() override {
        runtime::FrameLoop::Reset();
        runtime::Time::Thaw();
    }
    static void Frames(int count = 1, double seconds = 0.02) {
        for (int i = 0; i < count; ++i) {
            LetWorkersFinish();
            // The clock moves before the frame runs, so the first frame already sees 0.02 s.
            runtime::Time::Advance(seconds);
            runtime::FrameLoop::Frame();
        }
    }

    runtime::Log::Capture log;
};
