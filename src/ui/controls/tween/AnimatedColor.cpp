#include "ui/controls/tween/AnimatedColor.h"

#include "runtime/scene/Node.h"
#include "ui/core/UIWidget.h"

template const runtime::Type& runtime::TypeOf<LightQz::AnimatedColor>();

namespace LightQz {

static const runtime::Described<AnimatedColor> describedAnimatedColor;

void AnimatedColor::Describe(runtime::TypeInfo<AnimatedColor>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Tweening.AnimatedColor")
        .Base<StreamDataBehaviour>()
        .Field("color", &AnimatedColor::color);
}

void AnimatedColor::OnEnable() {
    mWidget = GetNode().Get<UIWidget>();
}

void AnimatedColor::LateUpdate() {
    if (mWidget) {
        mWidget->Setcolor(color);
    }
}

}  // namespace LightQz
