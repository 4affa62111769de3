/*
 * Turns a node between two sets of Euler angles, either angle by angle or along an arc between
 * quaternions. Begin takes the current rotation as the start.
 */
#include "ui/controls/tween/TweenRotation.h"

template const runtime::Type& runtime::TypeOf<LightQz::TweenRotation>();

namespace LightQz {

static const runtime::Described<TweenRotation> describedTweenRotation;

void TweenRotation::Describe(runtime::TypeInfo<TweenRotation>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Tweening.TweenRotation")
        .Base<UITweener>()
        .Field("from", &TweenRotation::from)
        .Field("to", &TweenRotation::to)
        .Field("quaternionLerp", &TweenRotation::quaternionLerp)
        .Message("SetCurrentValueToStart", &TweenRotation::SetCurrentValueToStart)
        .Message("SetCurrentValueToEnd", &TweenRotation::SetCurrentValueToEnd);
}

TweenRotation* TweenRotation::Begin(runtime::Node& node, float duration, runtime::Quat target) {
    auto* tween = UITweener::Begin<TweenRotation>(node, duration);
    if (tween != nullptr) {
        tween->SetStartToCurrentValue();
        tween->to = runtime::ToEuler(target);
        // Both ends must be set by now, because a duration of 0 or less applies the end rotation
        // right here.
        tween->FinishIfInstant();
    }
    return tween;
}

void TweenRotation::OnUpdate(float factor, bool /*isFinished*/) {
    // From 0 to 270 degrees about one axis, the halfway point is 135 when angles are interpolated,
    // but -45 along the shortest arc.
    Setvalue(quaternionLerp ? runtime::Slerp(runtime::FromEuler(from), runtime::FromEuler(to), factor)
                            : runtime::FromEuler(runtime::Lerp(from, to, factor)));
}

}  // namespace LightQz
