#include "lua_api/ui/WidgetBridge.h"
#include "ui/widgets/bar/MyUIIrregularSlider.h"
#include "ui/widgets/bar/MyUISlider.h"

namespace luaBridge {

namespace {

using ZUroz::MyUIIrregularSlider;
using ZUroz::MyUISlider;

const auto kMyUISliderBridge = WidgetBridge<MyUISlider>("MyUISliderBridge")
                                   .GetSet("Dir", &MyUISlider::m_Dir)
                                   .GetSet("GrowTime", &MyUISlider::m_GrowTime)
                                   .GetSet("IsAutoClear", &MyUISlider::isAutoClear)
                                   .GetSet("W1", &MyUISlider::m_W1)
                                   .GetSet("ProgressType", &MyUISlider::progressType)
                                   .GetSet("DecimalDigits", &MyUISlider::decimalDigits)
                                   .GetSet("MaxVal", &MyUISlider::MaxVal, &MyUISlider::SetMaxVal)
                                   .GetSet("FgSize", &MyUISlider::GetFgSize, &MyUISlider::SetFgSize)
                                   .GetSet("BgSize", &MyUISlider::GetBgSize, &MyUISlider::SetBgSize)
                                   .Function("GetImgBaseWidth", &MyUISlider::V_ImgBaseWidth)
                                   .Function("GetFillVal", &MyUISlider::GetFillVal)
                                   .Function("DoF_SetValueEx", &MyUISlider::F_SetValueEx)
                                   .Function("DoF_SetValue", &MyUISlider::F_SetValue)
                                   .Function("DoF_SetFullVal", &MyUISlider::F_SetFullVal)
                                   .Function("DoF_ClearInfo", &MyUISlider::F_ClearInfo)
                                   .Function("ClearData", &MyUISlider::ClearData);

const auto kMyUIIrregularSliderBridge = WidgetBridge<MyUIIrregularSlider>("MyUIIrregularSliderBridge")
                                            .Function("SetStageNum", &MyUIIrregularSlider::SetStageNum)
                                            .Function("F_SetValueEx", &MyUIIrregularSlider::F_SetValueEx)
                                            .Function("F_SetValue", &MyUIIrregularSlider::F_SetValue)
                                            .Function("GetCurValue", &MyUIIrregularSlider::m_CurVal);

}  // namespace

}  // namespace luaBridge
