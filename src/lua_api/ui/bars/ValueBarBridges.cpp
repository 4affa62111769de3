#include "lua_api/ui/WidgetBridge.h"
#include "ui/widgets/bar/MyUIIrregularSlider.h"
#include "ui/widgets/bar/MyUISlider.h"

namespace luaBridge {

namespace {

using ZUroz::MyUIIrregularSlider;
using ZUroz::MyUISlider;

const auto kMyUISliderBridge = WidgetBridge<MyUISlider>("MyUISliderBridge")
                                   .GetSet("Dir", &MyUISlider::m_Dir)
                                   // In seconds.
                                   .GetSet("GrowTime", &MyUISlider::m_GrowTime)
                                   // Whether the bar empties itself when it is full.
                                   .GetSet("IsAutoClear", &MyUISlider::isAutoClear)
                                   .GetSet("W1", &MyUISlider::m_W1)
                                   .GetSet("ProgressType", &MyUISlider::progressType)
                                   .GetSet("DecimalDigits", &MyUISlider::decimalDigits)
                                   .GetSet("MaxVal", &MyUISlider::MaxVal, &MyUISlider::SetMaxVal)
                                   .GetSet("FgSize", &MyUISlider::GetFgSize, &MyUISlider::SetFgSize)
                                   .GetSet("BgSize", &MyUISlider::GetBgSize, &MyUISlider::SetBgSize)
                                   .Function("GetImgBaseWidth", &MyUISlider::V_ImgBaseWidth)
                                   // From 0 to 1.
                                   .Function("GetFillVal", &MyUISlider::GetFillVal)
                                   // (value, maxValue): shows the value at once.
                                   .Function("DoF_SetValueEx", &MyUISlider::F_SetValueEx)
                                   // (value, maxValue): moves to the value.
                                   .Function("DoF_SetValue", &MyUISlider::F_SetValue)
                                   .Function("DoF_SetFullVal", &MyUISlider::F_SetFullVal)
                                   // Hides the bar, and shows the next value at once.
                                   .Function("DoF_ClearInfo", &MyUISlider::F_ClearInfo)
                                   .Function("ClearData", &MyUISlider::ClearData);

const auto kMyUIIrregularSliderBridge = WidgetBridge<MyUIIrregularSlider>("MyUIIrregularSliderBridge")
                                            // (stages, shares, maxValue): divides the bar. `stages` has the last value
                                            // of each stage, and `shares` the part of the bar that it takes.
                                            .Function("SetStageNum", &MyUIIrregularSlider::SetStageNum)
                                            // (value, secondValue): shows both values at once.
                                            .Function("F_SetValueEx", &MyUIIrregularSlider::F_SetValueEx)
                                            // (value, secondValue): moves to the first value and then to the second.
                                            .Function("F_SetValue", &MyUIIrregularSlider::F_SetValue)
                                            .Function("GetCurValue", &MyUIIrregularSlider::m_CurVal);

}  // namespace

}  // namespace luaBridge
