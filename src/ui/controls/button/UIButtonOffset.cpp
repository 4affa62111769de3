#include "ui/controls/button/UIButtonOffset.h"

#include "ui/controls/tween/TweenPosition.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIButtonOffset>();

namespace LightQz {

static const runtime::Described<UIButtonOffset> describedUIButtonOffset;

void UIButtonOffset::Describe(runtime::TypeInfo<UIButtonOffset>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIButtonOffset")
        .Base<UIButtonMotion>()
        .Message("OnDragOver", &UIButtonOffset::OnDragOver)
        .Message("OnDragOut", &UIButtonOffset::OnDragOut);
}

UITweener* UIButtonOffset::BeginTween(runtime::Node& target, runtime::Vec3 change) {
    return TweenPosition::Begin(target, duration, mPos + change);
}

void UIButtonOffset::StopTween(runtime::Node& target) {
    if (auto* tween = UITweener::Begun<TweenPosition>(target)) {
        tween->Setvalue(mPos);
        tween->SetEnabled(false);
    }
}

void UIButtonOffset::OnDragOver() {
    if (mPressed) {
        MoveTo(hover);
    }
}

void UIButtonOffset::OnDragOut() {
    if (mPressed) {
        MoveTo({});
    }
}

}  // namespace LightQz
