#pragma once

#include <gmock/gmock.h>

#include <vector>

#include "tests/support/ElementFixture.h"

MATCHER_P3(IsAt, x, y, z, "") {
    *result_listener << runtime::ToText(arg);
    return runtime::Length(arg - runtime::Vec3{static_cast<float>(x), static_cast<float>(y), static_cast<float>(z)}) <
           2e-3f;
}

/// Plays combines in frames of 0.1 s and records what they move.
class TrackFixture : public ElementFixture {
protected:
    static constexpr double kStep = 0.1;

    void SetUp() override { Start(); }
    static void Steps(int count) { Frames(count, kStep); }

    static runtime::Vec3 PositionOf(const LightQz::DisplayObjectQz& display) {
        return display._GetInnerObject()->GetPos();
    }
    /// The node of the only effect.
    static runtime::Transform& EffectNode() { return Effects().at(0)->GetObject()->Transform(); }

    /// Plays the request to its end. Returns the effect's position after each frame in which it was ready and stayed.
    static std::vector<runtime::Vec3> EffectPath(LightQz::ElementCombineLocation& request) {
        std::vector<runtime::Vec3> path;
        for (const uint32_t handle = Play(request); IsPlaying(handle);) {
            Steps(1);
            if (!Effects().empty() && Effects()[0]->IsInited()) {
                path.push_back(EffectNode().Position());
            }
        }
        return path;
    }
    /// The same for a display object, including the last frame.
    static std::vector<runtime::Vec3> PathOf(const LightQz::DisplayObjectQz& display,
                                             LightQz::ElementCombineLocation& request) {
        std::vector<runtime::Vec3> path;
        for (const uint32_t handle = Play(request); IsPlaying(handle);) {
            Steps(1);
            path.push_back(PositionOf(display));
        }
        return path;
    }
};
