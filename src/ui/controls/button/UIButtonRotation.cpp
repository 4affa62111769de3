#include "ui/controls/button/UIButtonRotation.h"

#include "ui/controls/tween/TweenRotation.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIButtonRotation>();

namespace LightQz {

static const runtime::Described<UIButtonRotation> describedUIButtonRotation;

void UIButtonRotation::Describe(runtime::TypeInfo<UIButtonRotation>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIButtonRotation").Base<UIButtonMotion>();
}

UITweener* UIButtonRotation::BeginTween(runtime::Node& target, runtime::Vec3 change) {
    return TweenRotation::Begin(target, duration, mRot * runtime::FromEuler(change));
}

void UIButtonRotation::StopTween(runtime::Node& target) {
    if (auto* tween = UITweener::Begun<TweenRotation>(target)) {
        tween->Setvalue(mRot);
        tween->SetEnabled(false);
    }
}

}  // namespace LightQz
