#pragma once

#include <string>

#include "runtime/core/Delegate.h"

namespace LightQz {
class TweenWidth;
class UISprite;
}  // namespace LightQz

namespace ZUroz {

/// Whether a bar shows its value by the sprite's fill amount. Otherwise it does so by the sprite's width.
bool IsFilledBar(const LightQz::UISprite& sprite);
/// Sets the fill amount to `fraction` or the width to `width`. The sprite's node is active if `fraction` is above 0.
void ShowBar(LightQz::UISprite& sprite, float fraction, int32_t width);
/// Returns the ratio times 10 to the power of `decimalDigits`, rounded, and a percent sign.
std::string PercentText(double ratio, int32_t decimalDigits);

/// Animates the sprite of a value bar, for `MyUISlider` and `MyUIIrregularSlider`. One growth runs at a time; starting
/// or stopping drops the previous one without calling its `onEnd`.
class BarGrowth {
public:
    using OnEnd = runtime::Delegate<void()>;

    BarGrowth() = default;
    BarGrowth(const BarGrowth&) = delete;
    BarGrowth& operator=(const BarGrowth&) = delete;
    ~BarGrowth() { StopFill(); }

    /// Tweens the width. Without a duration, it ends inside the call.
    void ToWidth(LightQz::UISprite& sprite, int32_t width, float seconds, OnEnd onEnd = {});
    /// Raises the fill amount by `distance` every `seconds`, on logic frames, until it reaches `target`. A target below
    /// the current amount is reached in the first frame.
    void ToFill(LightQz::UISprite& sprite, float target, float distance, float seconds, OnEnd onEnd = {});
    bool IsRunning() const;
    void StopFill();
    void Stop();

private:
    void StepFill();

    runtime::Ref<LightQz::TweenWidth> m_tween;

    runtime::Ref<LightQz::UISprite> m_sprite;
    OnEnd m_onFilled;
    float m_target = 0, m_distance = 0, m_seconds = 0;
    /// The stopwatch's milliseconds at the last step.
    int64_t m_lastStep = 0;
    /// The key of the frame loop, or -1.
    int32_t m_timer = -1;
};

}  // namespace ZUroz
