/*
 * Sets or animates the length of a bar sprite, by width or by fill amount. A width is animated by
 * a TweenWidth, a fill amount by a frame loop that calls StepFill until the target is reached.
 * Both ways stop the other before they start, so one object drives one growth at a time.
 */
#include "ui/widgets/bar/BarGrowth.h"

#include <algorithm>
#include <cmath>

#include "host/util/Global.h"
#include "kernel/app/IntervalTimer.h"
#include "runtime/core/Numbers.h"
#include "ui/controls/tween/TweenWidth.h"
#include "ui/core/image/UISprite.h"

namespace ZUroz {

using LightQz::UISprite;

bool IsFilledBar(const UISprite& sprite) {
    return sprite.SpriteType() == LightQz::UIEnum::eUISpriteType::eFilled;
}

void ShowBar(UISprite& sprite, float fraction, int32_t width) {
    if (IsFilledBar(sprite)) {
        sprite.SetfillAmount(fraction);
    } else {
        sprite.Setwidth(width);
    }
    sprite.GetNode().SetActive(fraction > 0);
}

std::string PercentText(double ratio, int32_t decimalDigits) {
    // A ratio of 0.256 with 2 digits gives 25.6 and so "26%".
    return runtime::ToText(runtime::RoundToInt(static_cast<float>(ratio * std::pow(10.0, decimalDigits)))) + "%";
}

void BarGrowth::ToWidth(UISprite& sprite, int32_t width, float seconds, OnEnd onEnd) {
    Stop();
    m_tween = LightQz::TweenWidth::Begin(sprite, seconds, width);
    if (!m_tween || !onEnd) {
        return;
    }
    // A tween without a duration has already ended here, so a callback added now would come too
    // late and is called directly.
    if (m_tween->Enabled()) {
        LightQz::EventDelegate::AddCallShot(
            m_tween->onFinished, [onEnd = std::move(onEnd)](int32_t /*useID*/) { onEnd(); }, {}, true);
    } else {
        onEnd();
    }
}

void BarGrowth::ToFill(UISprite& sprite, float target, float distance, float seconds, OnEnd onEnd) {
    Stop();
    m_sprite = &sprite;
    m_onFilled = std::move(onEnd);
    m_target = std::min(target, 1.0f);
    m_distance = distance;
    m_seconds = seconds;
    m_lastStep = Global::ElapsedMilliseconds();
    m_timer = IntervalTimer::Inst()->SetFrameLoop(runtime::Bind<&BarGrowth::StepFill>(this), 1, -1);
}

void BarGrowth::StepFill() {
    if (!m_sprite) {
        StopFill();
        return;
    }
    const int64_t now = Global::ElapsedMilliseconds();
    const auto elapsed = static_cast<float>(now - std::exchange(m_lastStep, now));
    // The step follows the elapsed time, not the frame count: distance 0.5 in 0.4 seconds adds
    // 0.02 after 16 ms.
    const float fill = m_sprite->fillAmount() + m_distance * elapsed / (m_seconds * 1000);
    // Without a duration the division above gives no usable amount, so the target is set in the
    // first step.
    if (m_seconds > 0 && fill < m_target) {
        m_sprite->SetfillAmount(fill);
        return;
    }
    m_sprite->SetfillAmount(m_target);
    // The loop and the stored callback are cleared first, because the callback may start the next
    // growth on this object.
    StopFill();
    if (const OnEnd onEnd = std::exchange(m_onFilled, nullptr)) {
        onEnd();
    }
}

bool BarGrowth::IsRunning() const {
    return m_timer != -1 || (m_tween && m_tween->Enabled());
}

void BarGrowth::StopFill() {
    if (m_timer != -1) {
        IntervalTimer::Inst()->ClearLoop(std::exchange(m_timer, -1));
    }
}

void BarGrowth::Stop() {
    StopFill();
    if (m_tween) {
        m_tween->SetEnabled(false);
    }
}

}  // namespace ZUroz
