#include "ui/controls/tween/AnimatedWidget.h"

#include "runtime/core/Numbers.h"
#include "runtime/scene/Node.h"
#include "ui/core/UIWidget.h"

template const runtime::Type& runtime::TypeOf<LightQz::AnimatedWidget>();

namespace LightQz {

static const runtime::Described<AnimatedWidget> describedAnimatedWidget;

void AnimatedWidget::Describe(runtime::TypeInfo<AnimatedWidget>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Tweening.AnimatedWidget")
        .Base<StreamDataBehaviour>()
        .Field("width", &AnimatedWidget::width)
        .Field("height", &AnimatedWidget::height);
}

void AnimatedWidget::OnEnable() {
    mWidget = GetNode().Get<UIWidget>();
}

void AnimatedWidget::LateUpdate() {
    if (mWidget) {
        mWidget->Setwidth(runtime::RoundToInt(width));
        mWidget->Setheight(runtime::RoundToInt(height));
    }
}

}  // namespace LightQz
