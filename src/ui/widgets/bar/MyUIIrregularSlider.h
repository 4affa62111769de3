#pragma once

#include <vector>

#include "ui/core/StreamDataBehaviour.h"
#include "ui/widgets/bar/MyUISlider.h"

namespace ZUroz {

/// A value bar whose range is cut into stages, each with its own share of the length. A second layer shows an extra
/// value right behind the first, such as a pending bonus. Lua sets the stages and the values.
class MyUIIrregularSlider : public LightQz::StreamDataBehaviour {
public:
    /// `stages` holds the ascending ends of the stages; `maxVal` is appended unless it is the last one. `shares` holds
    /// the part of the bar for each stage; without any, the first stage takes the whole bar.
    void SetStageNum(std::vector<double> stages, std::vector<double> shares, double maxVal);
    /// Returns the part of the bar that the value fills.
    float GetCurChangeVal(double value) const;
    /// Shows both values at once, and ends a running growth.
    void F_SetValueEx(double val, double secondVal);
    /// Grows the first layer and then the second. The label and `m_CurVal` change when that has ended. Nothing grows if
    /// `val` is the value that is shown.
    void F_SetValue(double val, double secondVal);

    double MaxVal() const { return m_MaxVal; }
    void SetMaxVal(double value) { m_MaxVal = value; }
    int32_t ProgressType() const { return progressType; }
    void SetProgressType(int32_t value) { progressType = value; }
    int32_t DecimalDigits() const { return decimalDigits; }
    void SetDecimalDigits(int32_t value) { decimalDigits = value; }
    // The full widths of the layers, which are their widths at the first use.
    int32_t V_ImgBaseWidth();
    int32_t V_SecondImgBaseWidth();

    static void Describe(runtime::TypeInfo<MyUIIrregularSlider>& type);

    /// The layers. Only the first is required.
    runtime::Ref<LightQz::UISprite> firstBG, secondBG;
    bool isNeedSecondBg = false;
    runtime::Ref<LightQz::UILabel> m_lblText;
    int32_t progressType = eUISlideShowType::Data;
    /// The power of ten by which the percentage is scaled: 2 gives whole percent.
    int32_t decimalDigits = 0;
    /// In seconds, for each layer. A filled sprite takes half of it.
    float m_GrowTime = 0.8f;
    /// Empty the last layer when its width has grown to the full width.
    bool isAutoClear = false;
    /// The values that are shown.
    double m_CurVal = 0, m_CurSecondVal = 0;
    // These are loaded but not used.
    runtime::Ref<LightQz::UISprite> cursor;
    int32_t cursor_offset = 0;

protected:
    void OnNodeDestroyed() override { m_growth.StopFill(); }

private:
    void ShowSecond(double val, double secondVal);
    /// Moves the second layer to the end of the first, which fills `firstFraction` of the bar.
    void PlaceSecond(float firstFraction);
    void OnFirstGrown();
    void OnSecondGrown();
    void ClearIfFull(LightQz::UISprite& layer, int32_t fullWidth) const;
    void TakeValues(double val, double secondVal);

    BarGrowth m_growth;
    std::vector<double> stageNumList, curStageRateList;
    /// While it is 0, nothing grows.
    double m_MaxVal = 0;
    /// The values of the running growth.
    double nextVal = 0, nextSecondVal = 0;
    int32_t m_ImgBaseWidth = 0, m_SecondImgBaseWidth = 0;
    /// The frame clock's milliseconds at the last call of F_SetValue.
    int64_t tweenBeginTime = 0;
};

}  // namespace ZUroz

extern template const runtime::Type& runtime::TypeOf<ZUroz::MyUIIrregularSlider>();
