/*
 * Animates the fill amount of a UIBasicSprite on the tween's node. Begin hands the tween and its
 * target to AimAt, while value and Setvalue look the sprite up again on every call.
 */
#include "ui/controls/tween/TweenFill.h"

#include "ui/core/image/UIBasicSprite.h"

template const runtime::Type& runtime::TypeOf<LightQz::TweenFill>();

namespace LightQz {

static const runtime::Described<TweenFill> describedTweenFill;

void TweenFill::Describe(runtime::TypeInfo<TweenFill>& type) {
    DescribeEnds(type).Name("LightQz.CommonSystem.UICommon.Tweening.TweenFill");
}

TweenFill* TweenFill::Begin(runtime::Node& node, float duration, float target) {
    return AimAt(UITweener::Begin<TweenFill>(node, duration), target);
}

float TweenFill::value() {
    const auto* sprite = GetNode().Get<UIBasicSprite>();
    // Without a sprite the value reads as 0, and Setvalue does nothing.
    return sprite != nullptr ? sprite->fillAmount() : 0;
}

void TweenFill::Setvalue(float value) {
    if (auto* sprite = GetNode().Get<UIBasicSprite>()) {
        sprite->SetfillAmount(value);
    }
}

}  // namespace LightQz
