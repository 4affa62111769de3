// A frame with 1,000 running position tweens, against the same interpolations written to the same transforms by hand.

#include <cmath>

#include "bench/Ratio.h"
#include "runtime/core/Clock.h"
#include "runtime/frame/FrameLoop.h"
#include "ui/controls/tween/TweenPosition.h"

using namespace runtime;
using LightQz::UIEnum::eUITweenerMethod;

namespace {

// Gives each of 1,000 nodes a looping position tween and keeps a copy of its end points and speed.
// One side advances the clock and runs whole frames; the other steps the copies and sets the same
// transforms directly, so the ratio shows what the tweens and the frame loop add.
constexpr int kCount = 1000;
constexpr float kFrameSeconds = 1 / 60.0f;

struct Interpolation {
    Transform* transform;
    Vec3 from, to;
    // Share of the way covered per second: 0.5 for a tween of 2 seconds.
    float speed;
    float factor = 0;
};

template <class Ease>
bool Measure(const char* what, eUITweenerMethod method, Ease ease) {
    FrameLoop::Reset();
    std::vector<Interpolation> interpolations;
    for (int i = 0; i < kCount; ++i) {
        Node* node = Node::Create();
        // The durations run from 1 to 10.99 seconds, so the loops do not all wrap together.
        auto* tween = LightQz::TweenPosition::Begin(*node, 1 + 0.01f * i, {float(i), 100, 0});
        tween->style = LightQz::UIEnum::eUITweenerStyle::eLoop;
        tween->method = method;
        interpolations.push_back({&node->Transform(), tween->from, tween->to, 1 / tween->duration});
    }
    // Six frames hold five fixed steps, so every sample includes their cost.
    constexpr int kFrames = 6;
    return WithinRatio(
        what, 3,
        [] {
            for (int frame = 0; frame < kFrames; ++frame) {
                Time::Advance(kFrameSeconds);
                FrameLoop::Frame();
            }
        },
        [&] {
            for (int frame = 0; frame < kFrames; ++frame) {
                for (Interpolation& each : interpolations) {
                    each.factor += each.speed * kFrameSeconds;
                    if (each.factor > 1) {
                        // Keeps the overshoot, so 1.01 goes on from 0.01.
                        each.factor -= std::floor(each.factor);
                    }
                    const float value = ease(each.factor);
                    each.transform->SetLocalPosition(each.from * (1 - value) + each.to * value);
                }
            }
        });
}

}  // namespace

int main() {
    Time::Freeze();
    const bool linear = Measure("1,000 linear tweens", eUITweenerMethod::eLinear, [](float v) { return v; });
    // The curve is slow at both ends: a factor of 0.25 gives about 0.09, and 0.5 gives 0.5.
    const bool eased = Measure("1,000 eased tweens", eUITweenerMethod::eEaseInOut,
                               [](float v) { return v - std::sin(2 * kPi * v) / (2 * kPi); });
    return linear && eased ? 0 : 1;
}
