#include "ui/controls/tween/AnimatedAlpha.h"

#include "runtime/scene/Node.h"
#include "ui/core/UIWidget.h"
#include "ui/core/panel/UIPanel.h"

template const runtime::Type& runtime::TypeOf<LightQz::AnimatedAlpha>();

namespace LightQz {

static const runtime::Described<AnimatedAlpha> describedAnimatedAlpha;

void AnimatedAlpha::Describe(runtime::TypeInfo<AnimatedAlpha>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Tweening.AnimatedAlpha")
        .Base<StreamDataBehaviour>()
        .Field("alpha", &AnimatedAlpha::alpha);
}

void AnimatedAlpha::OnEnable() {
    mWidget = GetNode().Get<UIWidget>();
    mPanel = GetNode().Get<UIPanel>();
}

void AnimatedAlpha::LateUpdate() {
    if (mWidget) {
        mWidget->SetAlpha(alpha);
    }
    if (mPanel) {
        mPanel->SetAlpha(alpha);
    }
}

}  // namespace LightQz
