#pragma once

#include "runtime/scene/Node.h"
#include "ui/core/StreamDataBehaviour.h"
#include "ui/widgets/bar/BarGrowth.h"

namespace LightQz {
class UILabel;
}

namespace ZUroz {

/// The values of `MyUISlider::m_Dir`: how the bar moves to a new value.
struct eUISlideGrowDir {
    /// It jumps.
    static constexpr int32_t None = 0;
    /// It always grows or shrinks.
    static constexpr int32_t Negative = 1;
    /// It grows, but jumps when it gets shorter. For a larger maximum, it fills up and then grows again from empty.
    static constexpr int32_t Forward = 2;
    /// It grows or shrinks, but jumps when a larger value makes it shorter.
    static constexpr int32_t Both = 3;
};

/// The values of a bar's `progressType`. With any other, the bar does not write its label.
struct eUISlideShowType {
    static constexpr int32_t Data = 0, Percentage = 1;
};

/// Shows a value against a maximum, such as health or experience, at once or by growing towards it. Lua sets the value;
/// the bar takes no input. It needs the foreground sprite, and all its other parts are optional.
class MyUISlider : public LightQz::StreamDataBehaviour {
public:
    /// Shows the value at once, and ends a running growth.
    void F_SetValueEx(double val, double maxVal);
    /// Moves to the value as `m_Dir` says. The first value is shown at once.
    void F_SetValue(double val, double maxVal);
    void F_SetFullVal();
    /// Hides the foreground, and makes the next value the first one again.
    void F_ClearInfo();
    /// Stops the growth of a filled sprite and the movement of the effect node. A width goes on growing.
    void ClearData();

    float v_GrowTime() const { return m_GrowTime; }
    void Setv_GrowTime(float value) { m_GrowTime = value; }
    int32_t ProgressType() const { return progressType; }
    void SetProgressType(int32_t value) { progressType = value; }
    int32_t DecimalDigits() const { return decimalDigits; }
    void SetDecimalDigits(int32_t value) { decimalDigits = value; }
    double MaxVal() const { return m_MaxVal; }
    void SetMaxVal(double value) { m_MaxVal = value; }
    /// The width of the full bar, which is the foreground's width at the first use.
    int32_t V_ImgBaseWidth();
    /// Returns 1 unless the foreground is a filled sprite.
    float GetFillVal() const;
    runtime::Vec2 GetFgSize() const;
    void SetFgSize(runtime::Vec2 size);
    runtime::Vec2 GetBgSize() const;
    void SetBgSize(runtime::Vec2 size);

    static void Describe(runtime::TypeInfo<MyUISlider>& type);

    runtime::Ref<LightQz::UISprite> m_FG, m_BG;
    runtime::Ref<LightQz::UILabel> m_lblText;
    /// It is placed at the right end of the foreground's rectangle, plus `cursor_offset`.
    runtime::Ref<LightQz::UISprite> cursor;
    int32_t cursor_offset = 0;
    /// It follows the end of the bar while that grows.
    runtime::Ref<runtime::Transform> effectTrans;
    int32_t progressType = eUISlideShowType::Data;
    /// The power of ten by which the percentage is scaled: 2 gives whole percent.
    int32_t decimalDigits = 0;
    int32_t m_Dir = eUISlideGrowDir::Both;
    /// In seconds.
    float m_GrowTime = 0.8f;
    /// Empty the bar when its width has grown to the full width.
    bool isAutoClear = false;
    /// The width for the last value of F_SetValue, before it is limited to the full width.
    int32_t m_W1 = 0;

protected:
    void OnNodeDestroyed() override { ClearData(); }

private:
    void ShowAtOnce(double val, double maxVal);
    void TakeValue(double val, double maxVal);
    /// Applies the rule of `m_Dir` to the requested length.
    void MoveToRequest(double val, double maxVal);

    // A length is a fill amount or a width, depending on the foreground's type.
    float Length() const;
    float RequestedLength();
    void SetLength(float length);
    void GrowToRequest(float seconds);
    void FillUpThenRegrow();
    void Regrow();
    void AnimEnd();

    void SetEffectTransPos();
    void StartEffectTransChange();
    void FollowGrowth();
    void StopEffectTransChange();

    BarGrowth m_growth;
    /// The shown maximum is 0 until a value has been shown.
    double m_CurVal = 0, m_MaxVal = 0;
    /// The value divided by the maximum in the last call of F_SetValue.
    float curChangeVal = 0;
    int32_t m_ImgBaseWidth = 0;
    /// The frame clock's milliseconds at the last call of F_SetValue.
    int64_t tweenBeginTime = 0;
    /// The effect node's local x for an empty bar.
    float effectTransStartX = 0;
    int32_t effectChangePosTimer = -1;
};

}  // namespace ZUroz

extern template const runtime::Type& runtime::TypeOf<ZUroz::MyUISlider>();
