/*
 * Shows a value against its maximum by the width or fill amount of the foreground sprite, at once
 * or as a growth. F_SetValue stores the request in `m_W1` and `curChangeVal`, completes a recent
 * change, moves the bar as `m_Dir` demands and then takes the new values for the label. Callbacks
 * of the growth read the stored request later. Meanwhile a frame loop keeps the effect node at the
 * end of the bar until the growth stops.
 */
#include "ui/widgets/bar/MyUISlider.h"

#include <algorithm>

#include "host/util/CommonUtil.h"
#include "kernel/app/IntervalTimer.h"
#include "kernel/data/GF.h"
#include "runtime/core/Numbers.h"
#include "ui/core/image/UISprite.h"
#include "ui/text/UILabel.h"

template const runtime::Type& runtime::TypeOf<ZUroz::MyUISlider>();

namespace ZUroz {

static const runtime::Described<MyUISlider> describedMyUISlider;

namespace {

runtime::Vec2 SizeOfSprite(const LightQz::UISprite& sprite) {
    return {static_cast<float>(sprite.width()), static_cast<float>(sprite.height())};
}

void ResizeSprite(LightQz::UISprite& sprite, runtime::Vec2 size) {
    sprite.Setwidth(runtime::ToInt(size.x));
    sprite.Setheight(runtime::ToInt(size.y));
}

}  // namespace

void MyUISlider::Describe(runtime::TypeInfo<MyUISlider>& type) {
    type.Name("WgtExtend.List.MyUISlider")
        .Base<StreamDataBehaviour>()
        .Field("progressType", &MyUISlider::progressType)
        .Field("decimalDigits", &MyUISlider::decimalDigits)
        .Field("m_FG", &MyUISlider::m_FG)
        .Field("m_BG", &MyUISlider::m_BG)
        .Field("m_Dir", &MyUISlider::m_Dir)
        .Field("m_lblText", &MyUISlider::m_lblText)
        .Field("effectTrans", &MyUISlider::effectTrans)
        .Field("effectTransStartX", &MyUISlider::effectTransStartX)
        .Field("m_GrowTime", &MyUISlider::m_GrowTime)
        .Field("cursor", &MyUISlider::cursor)
        .Field("cursor_offset", &MyUISlider::cursor_offset)
        .Field("isAutoClear", &MyUISlider::isAutoClear)
        .Field("m_ImgBaseWidth", &MyUISlider::m_ImgBaseWidth)
        .Field("m_W1", &MyUISlider::m_W1)
        .Message("F_SetFullVal", &MyUISlider::F_SetFullVal)
        .Message("F_ClearInfo", &MyUISlider::F_ClearInfo)
        .Message("ClearData", &MyUISlider::ClearData);
}

// Sizes.

int32_t MyUISlider::V_ImgBaseWidth() {
    // Zero means not measured yet, so the first call has to come before the foreground is resized.
    if (m_ImgBaseWidth == 0) {
        m_ImgBaseWidth = m_FG->width();
    }
    return m_ImgBaseWidth;
}

float MyUISlider::GetFillVal() const {
    // A bar sized by width reports 1 whatever its length.
    return IsFilledBar(*m_FG) ? m_FG->fillAmount() : 1;
}

runtime::Vec2 MyUISlider::GetFgSize() const {
    return SizeOfSprite(*m_FG);
}

void MyUISlider::SetFgSize(runtime::Vec2 size) {
    ResizeSprite(*m_FG, size);
}

runtime::Vec2 MyUISlider::GetBgSize() const {
    return SizeOfSprite(*m_BG);
}

void MyUISlider::SetBgSize(runtime::Vec2 size) {
    ResizeSprite(*m_BG, size);
}

// Values.

void MyUISlider::F_SetValueEx(double val, double maxVal) {
    m_growth.Stop();
    ShowAtOnce(val, maxVal);
}

void MyUISlider::ShowAtOnce(double val, double maxVal) {
    // The order of the tests keeps a zero maximum out of the division: 0 of 0 gives 0, and 5 of 0
    // gives 1.
    const double fraction = val <= 0 ? 0 : maxVal <= val ? 1 : val / maxVal;
    ShowBar(*m_FG, static_cast<float>(fraction), runtime::ToInt(fraction * V_ImgBaseWidth()));
    TakeValue(val, maxVal);
    SetEffectTransPos();
}

void MyUISlider::F_SetValue(double val, double maxVal) {
    if (!m_FG) {
        return;
    }
    // With a full width of 200, a value of 30 out of 120 stores 50 and 0.25.
    m_W1 = runtime::ToInt(V_ImgBaseWidth() * val / maxVal);
    curChangeVal = static_cast<float>(val / maxVal);
    // A repeated request leaves a running growth alone. The test for 0 lets the first call after
    // F_ClearInfo through.
    if (m_MaxVal != 0 && maxVal == m_MaxVal && val == m_CurVal) {
        return;
    }
    const int64_t now = LightQz::GF::MTimer();
    // If the last change is more recent than the grow time, the bar jumps to its values first.
    // They are already its target, since TakeValue runs when a growth starts, so the new growth
    // begins where the old one would have ended.
    if (m_GrowTime * 1000 > static_cast<float>(now - std::exchange(tweenBeginTime, now))) {
        ShowAtOnce(m_CurVal, m_MaxVal);
    }

    m_growth.Stop();
    // A maximum of 0 means there is nothing to grow from, so the bar is set directly.
    if (m_MaxVal == 0) {
        SetLength(RequestedLength());
        m_FG->GetNode().SetActive(val > 0);
    } else {
        MoveToRequest(val, maxVal);
    }
    // This must follow MoveToRequest, which compares the new values with the old ones in
    // `m_CurVal` and `m_MaxVal`.
    TakeValue(val, maxVal);
    StartEffectTransChange();
}

// Changes only the sprite; the stored values and the label stay as they are.
void MyUISlider::F_SetFullVal() {
    m_FG->Setwidth(V_ImgBaseWidth());
    m_FG->GetNode().SetActive(true);
}

void MyUISlider::F_ClearInfo() {
    // Makes the next F_SetValue set the bar without growing.
    m_MaxVal = 0;
    m_FG->GetNode().SetActive(false);
}

void MyUISlider::ClearData() {
    StopEffectTransChange();
    m_growth.StopFill();
}

void MyUISlider::TakeValue(double val, double maxVal) {
    m_CurVal = val;
    m_MaxVal = maxVal;
    if (m_lblText && progressType == eUISlideShowType::Percentage) {
        m_lblText->Settext(PercentText(val / maxVal, decimalDigits));
    } else if (m_lblText && progressType == eUISlideShowType::Data) {
        m_lblText->Settext(CommonUtil::GetRuleDecimalVal(val, 1, true) + "/" +
                           CommonUtil::GetRuleDecimalVal(maxVal, 1, true));
    }
    if (cursor) {
        // The cursor goes to the current end of the foreground: at x 10 with width 50 and offset
        // 3, it is placed at 63.
        const float x = static_cast<float>(m_FG->width()) + static_cast<float>(cursor_offset);
        cursor->Transform().SetLocalPosition(m_FG->Transform().LocalPosition() + runtime::Vec3{x, 0, 0});
    }
}

// Growth.

float MyUISlider::Length() const {
    // The unit is the fill amount for a filled sprite and the width otherwise. RequestedLength and
    // SetLength use the same one, so lengths can be compared and passed on.
    return IsFilledBar(*m_FG) ? m_FG->fillAmount() : static_cast<float>(m_FG->width());
}

float MyUISlider::RequestedLength() {
    // Capped at the full bar but not at 0, so a negative value gives a negative length, which
    // MoveToRequest uses to hide the bar.
    return IsFilledBar(*m_FG) ? std::min(curChangeVal, 1.0f) : static_cast<float>(std::min(m_W1, V_ImgBaseWidth()));
}

void MyUISlider::SetLength(float length) {
    if (IsFilledBar(*m_FG)) {
        m_FG->SetfillAmount(length);
    } else {
        m_FG->Setwidth(runtime::ToInt(length));
    }
}

void MyUISlider::MoveToRequest(double val, double maxVal) {
    const float length = RequestedLength();
    bool visible = true, jumps = false;
    switch (m_Dir) {
        case eUISlideGrowDir::None: ShowAtOnce(val, maxVal); return;
        case eUISlideGrowDir::Negative: visible = length >= 0; break;
        case eUISlideGrowDir::Forward:
            // A larger maximum is shown as a completed bar that starts over: going from 90 of 100
            // to 20 of 200 fills up to 1, then grows from 0 to 0.1.
            if (maxVal > m_MaxVal) {
                FillUpThenRegrow();
                return;
            }
            visible = length > 0;
            // In this direction the bar never shrinks gradually; a shorter length is set at once.
            jumps = !visible || length < Length();
            break;
        // Jumps only if the value rose but the bar gets shorter, as from 50 of 100 to 60 of 200,
        // where the part falls from 0.5 to 0.3.
        case eUISlideGrowDir::Both: jumps = val > m_CurVal && length < Length(); break;
        default: return;
    }
    m_FG->GetNode().SetActive(visible);
    if (jumps) {
        SetLength(visible ? length : 0);
    } else if (visible) {
        GrowToRequest(m_GrowTime);
    }
}

void MyUISlider::GrowToRequest(float seconds) {
    const float length = RequestedLength();
    if (IsFilledBar(*m_FG)) {
        // The distance is the whole length, so a fill that starts part of the way takes less time:
        // from 0.4 to 0.5 in a fifth of `seconds`.
        m_growth.ToFill(*m_FG, length, length, seconds);
    } else {
        m_growth.ToWidth(*m_FG, runtime::ToInt(length), seconds, runtime::Bind<&MyUISlider::AnimEnd>(this));
    }
}

void MyUISlider::FillUpThenRegrow() {
    m_FG->GetNode().SetActive(true);
    const BarGrowth::OnEnd regrow = runtime::Bind<&MyUISlider::Regrow>(this);
    if (IsFilledBar(*m_FG)) {
        // The distance is just the part still empty, so filling up takes the whole half of the
        // grow time; Regrow uses the other half.
        m_growth.ToFill(*m_FG, 1, 1 - m_FG->fillAmount(), m_GrowTime * 0.5f, regrow);
    } else {
        m_growth.ToWidth(*m_FG, V_ImgBaseWidth(), m_GrowTime * 0.5f, regrow);
    }
}

// Reads `curChangeVal` when the bar is full, not when the growth began, and leaves the bar hidden
// and empty if there is nothing to show.
void MyUISlider::Regrow() {
    SetLength(0);
    m_FG->GetNode().SetActive(curChangeVal > 0);
    if (curChangeVal > 0) {
        GrowToRequest(m_GrowTime * 0.5f);
    }
}

void MyUISlider::AnimEnd() {
    // Reached only from a growth by width, so a filled sprite is not emptied.
    if (isAutoClear && m_FG->width() == V_ImgBaseWidth()) {
        m_FG->Setwidth(0);
    }
}

// The effect node.

void MyUISlider::SetEffectTransPos() {
    if (!effectTrans) {
        return;
    }
    runtime::Vec3 position = effectTrans->LocalPosition();
    if (effectTransStartX == 0) {
        effectTransStartX = position.x;
    }
    if (m_FG) {
        // A fill amount is turned into a distance by the full width, 0.25 of 200 being 50; a width
        // is one already.
        position.x = effectTransStartX + Length() * (IsFilledBar(*m_FG) ? static_cast<float>(V_ImgBaseWidth()) : 1);
        effectTrans->SetLocalPosition(position);
    }
}

void MyUISlider::StartEffectTransChange() {
    // Without this, the key of a loop still running would be overwritten and the loop could not be
    // cleared.
    StopEffectTransChange();
    if (effectTrans) {
        effectChangePosTimer =
            IntervalTimer::Inst()->SetFrameLoop(runtime::Bind<&MyUISlider::FollowGrowth>(this), 1, -1);
    }
}

void MyUISlider::FollowGrowth() {
    // Placing the node before the test gives it the final position in the step that ends the loop.
    SetEffectTransPos();
    if (!m_growth.IsRunning()) {
        StopEffectTransChange();
    }
}

void MyUISlider::StopEffectTransChange() {
    if (effectChangePosTimer != -1) {
        IntervalTimer::Inst()->ClearLoop(std::exchange(effectChangePosTimer, -1));
    }
}

}  // namespace ZUroz
