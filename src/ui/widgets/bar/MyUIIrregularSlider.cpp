/*
 * Maps values through stages to parts of the bar and shows them in two layers, the second placed
 * where the first ends. F_SetValue keeps its target in `nextVal` and `nextSecondVal` and grows the
 * first layer; OnFirstGrown then shows or grows the second, and TakeValues updates the label at
 * the end of the chain. Both layers share one BarGrowth, so they grow one after the other.
 * SetStageNum has to come first, since without stages each value maps to 0.
 */
#include "ui/widgets/bar/MyUIIrregularSlider.h"

#include <algorithm>
#include <cmath>

#include "kernel/data/GF.h"
#include "runtime/core/Numbers.h"
#include "ui/core/image/UISprite.h"
#include "ui/text/UILabel.h"

template const runtime::Type& runtime::TypeOf<ZUroz::MyUIIrregularSlider>();

namespace ZUroz {

static const runtime::Described<MyUIIrregularSlider> describedMyUIIrregularSlider;

namespace {

int32_t PartOfWidth(float fraction, int32_t fullWidth) {
    return runtime::ToInt(fraction * static_cast<float>(fullWidth));
}

void ShowLayer(LightQz::UISprite& layer, float fraction, int32_t fullWidth) {
    // Only the width is capped here; ShowBar gets the fraction as it is and hides the layer if it
    // is not above 0.
    ShowBar(layer, fraction, PartOfWidth(std::min(fraction, 1.0f), fullWidth));
}

}  // namespace

void MyUIIrregularSlider::Describe(runtime::TypeInfo<MyUIIrregularSlider>& type) {
    type.Name("WgtExtend.List.MyUIIrregularSlider")
        .Base<StreamDataBehaviour>()
        .Field("progressType", &MyUIIrregularSlider::progressType)
        .Field("firstBG", &MyUIIrregularSlider::firstBG)
        .Field("secondBG", &MyUIIrregularSlider::secondBG)
        .Field("m_lblText", &MyUIIrregularSlider::m_lblText)
        .Field("m_GrowTime", &MyUIIrregularSlider::m_GrowTime)
        .Field("cursor", &MyUIIrregularSlider::cursor)
        .Field("cursor_offset", &MyUIIrregularSlider::cursor_offset)
        .Field("isNeedSecondBg", &MyUIIrregularSlider::isNeedSecondBg)
        .Field("decimalDigits", &MyUIIrregularSlider::decimalDigits)
        .Field("isAutoClear", &MyUIIrregularSlider::isAutoClear)
        .Field("m_ImgBaseWidth", &MyUIIrregularSlider::m_ImgBaseWidth)
        .Field("m_SecondImgBaseWidth", &MyUIIrregularSlider::m_SecondImgBaseWidth);
}

int32_t MyUIIrregularSlider::V_ImgBaseWidth() {
    // Zero means not measured yet. The width must be read before the layer is first resized, or a
    // shortened bar would count as the full one.
    if (m_ImgBaseWidth == 0) {
        m_ImgBaseWidth = firstBG->width();
    }
    return m_ImgBaseWidth;
}

int32_t MyUIIrregularSlider::V_SecondImgBaseWidth() {
    if (m_SecondImgBaseWidth == 0) {
        m_SecondImgBaseWidth = secondBG->width();
    }
    return m_SecondImgBaseWidth;
}

// Stages.

void MyUIIrregularSlider::SetStageNum(std::vector<double> stages, std::vector<double> shares, double maxVal) {
    m_MaxVal = maxVal;
    stageNumList = std::move(stages);
    if (stageNumList.empty() || stageNumList.back() != maxVal) {
        stageNumList.push_back(maxVal);
    }
    curStageRateList = std::move(shares);
    if (curStageRateList.empty()) {
        curStageRateList = {1};
    }
}

// Adds the whole share of each stage that the value has passed, and a proportional part of the
// stage it is in. With ends 10 and 50 and shares of 0.5 each, 30 gives 0.5 + 0.5 * 20 / 40 = 0.75.
// Stages without a share, or shares without a stage, are ignored.
float MyUIIrregularSlider::GetCurChangeVal(double value) const {
    float sum = 0;
    double begin = 0;
    for (std::size_t i = 0; i < std::min(stageNumList.size(), curStageRateList.size()); ++i) {
        const double end = stageNumList[i];
        if (value < end) {
            sum += static_cast<float>(curStageRateList[i] * ((value - begin) / (end - begin)));
            break;
        }
        sum += static_cast<float>(curStageRateList[i]);
        begin = end;
    }
    return std::min(sum, 1.0f);
}

// Showing at once.

void MyUIIrregularSlider::F_SetValueEx(double val, double secondVal) {
    m_growth.Stop();
    ShowLayer(*firstBG, GetCurChangeVal(val), V_ImgBaseWidth());
    ShowSecond(val, secondVal);
    TakeValues(val, secondVal);
}

void MyUIIrregularSlider::ShowSecond(double val, double secondVal) {
    if (!secondBG) {
        return;
    }
    if (secondVal == 0 || !isNeedSecondBg) {
        secondBG->GetNode().SetActive(false);
        return;
    }
    const float first = GetCurChangeVal(val);
    // The extra value can cross into a stage with another scale, so its part is the difference of
    // two positions. With the ends 10 and 50 and equal shares, 25 on top of 5 gives 0.75 - 0.25 =
    // 0.5.
    const float extra = GetCurChangeVal(val + secondVal) - first;
    if (extra > 0) {
        PlaceSecond(first);
    }
    ShowLayer(*secondBG, extra, V_SecondImgBaseWidth());
}

void MyUIIrregularSlider::PlaceSecond(float firstFraction) {
    const float end = firstBG->Transform().LocalPosition().x + firstFraction * static_cast<float>(V_ImgBaseWidth());
    runtime::Vec3 position = secondBG->Transform().LocalPosition();
    // The layer starts at a whole position one unit before the end of the first: 51.2 gives 50.
    position.x = std::trunc(end) - 1;
    secondBG->Transform().SetLocalPosition(position);
}

void MyUIIrregularSlider::TakeValues(double val, double secondVal) {
    m_CurVal = val;
    m_CurSecondVal = secondVal;
    // The label shows the sum of both values. Other progress types leave it unchanged.
    if (m_lblText && progressType == eUISlideShowType::Percentage) {
        m_lblText->Settext(PercentText((val + secondVal) / m_MaxVal, decimalDigits));
    } else if (m_lblText && progressType == eUISlideShowType::Data) {
        m_lblText->Settext(runtime::ToText(val + secondVal) + "/" + runtime::ToText(m_MaxVal));
    }
}

// Growth.

void MyUIIrregularSlider::F_SetValue(double val, double secondVal) {
    if (!firstBG) {
        return;
    }
    const int64_t now = LightQz::GF::MTimer();
    // The exchange comes first in the condition so that the time of each call is recorded, even
    // while a growth is running.
    if (m_GrowTime * 1000 > static_cast<float>(now - std::exchange(tweenBeginTime, now)) || m_growth.IsRunning()) {
        // Values that arrive faster than the bar grows must not send it back to the one before all of them.
        F_SetValueEx(m_growth.IsRunning() ? nextVal : m_CurVal, secondVal);
    }
    nextVal = val;
    nextSecondVal = secondVal;
    const float fraction = GetCurChangeVal(val);
    const int32_t fullWidth = V_ImgBaseWidth();
    if (m_MaxVal == 0) {
        ShowLayer(*firstBG, fraction, fullWidth);
        firstBG->GetNode().SetActive(val > 0);
        return;
    }
    // After the catch-up above, `m_CurVal` can be the target of the previous call, so a repeated
    // target starts no new growth.
    if (val == m_CurVal) {
        return;
    }

    firstBG->GetNode().SetActive(true);
    const BarGrowth::OnEnd onEnd = runtime::Bind<&MyUIIrregularSlider::OnFirstGrown>(this);
    if (!IsFilledBar(*firstBG)) {
        m_growth.ToWidth(*firstBG, PartOfWidth(fraction, fullWidth), m_GrowTime, onEnd);
        return;
    }
    // A fill starts again from empty, while a width grows from where it is. Because the distance
    // equals the target, the growth takes half of `m_GrowTime`: 0.4 seconds for 0.8.
    firstBG->SetfillAmount(0);
    if (secondBG) {
        secondBG->SetfillAmount(0);
    }
    m_growth.ToFill(*firstBG, fraction, fraction, m_GrowTime * 0.5f, onEnd);
}

// Runs as the end callback of the first layer. It either finishes, shows the second layer at once,
// or starts its growth on the same BarGrowth, which leaves the final update to OnSecondGrown.
void MyUIIrregularSlider::OnFirstGrown() {
    if (!isNeedSecondBg || !secondBG) {
        ClearIfFull(*firstBG, V_ImgBaseWidth());
        TakeValues(nextVal, nextSecondVal);
        return;
    }
    if (m_MaxVal == 0 || nextSecondVal == m_CurSecondVal) {
        ShowSecond(nextVal, nextSecondVal);
        TakeValues(nextVal, nextSecondVal);
        return;
    }

    const float first = GetCurChangeVal(nextVal);
    const float both = GetCurChangeVal(nextVal + nextSecondVal);
    V_SecondImgBaseWidth();  // It must be measured before the layer is resized.
    PlaceSecond(first);
    secondBG->GetNode().SetActive(true);
    const BarGrowth::OnEnd onEnd = runtime::Bind<&MyUIIrregularSlider::OnSecondGrown>(this);
    if (IsFilledBar(*secondBG)) {
        m_growth.ToFill(*secondBG, both - first, both - first, m_GrowTime * 0.5f, onEnd);
    } else {
        // Subtracting the real width of the first layer keeps the rounded widths consistent: with
        // a full width of 200, a first layer of 66 and a combined part of 0.5, the second gets 100
        // - 66 = 34.
        const double width = static_cast<double>(PartOfWidth(both, V_ImgBaseWidth())) - firstBG->width();
        m_growth.ToWidth(*secondBG, runtime::ToInt(width), m_GrowTime, onEnd);
    }
}

void MyUIIrregularSlider::OnSecondGrown() {
    ClearIfFull(*secondBG, V_SecondImgBaseWidth());
    TakeValues(nextVal, nextSecondVal);
}

void MyUIIrregularSlider::ClearIfFull(LightQz::UISprite& layer, int32_t fullWidth) const {
    // Only a layer sized by width that is exactly at its full width is emptied; a filled sprite
    // keeps its amount.
    if (isAutoClear && !IsFilledBar(layer) && layer.width() == fullWidth) {
        layer.Setwidth(0);
    }
}

}  // namespace ZUroz
