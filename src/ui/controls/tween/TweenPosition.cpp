#include "ui/controls/tween/TweenPosition.h"

#include "ui/core/UIRect.h"
#include "ui/core/WgtMath.h"

template const runtime::Type& runtime::TypeOf<LightQz::TweenPosition>();

namespace LightQz {

static const runtime::Described<TweenPosition> describedTweenPosition;

void TweenPosition::Describe(runtime::TypeInfo<TweenPosition>& type) {
    DescribeEnds(type)
        .Name("LightQz.CommonSystem.UICommon.Tweening.TweenPosition")
        .Field("worldSpace", &TweenPosition::worldSpace);
}

TweenPosition* TweenPosition::Begin(runtime::Node& node, float duration, runtime::Vec3 target) {
    return AimAt(UITweener::Begin<TweenPosition>(node, duration), target);
}

runtime::Vec3 TweenPosition::value() {
    return worldSpace ? Transform().Position() : Transform().LocalPosition();
}

void TweenPosition::Setvalue(runtime::Vec3 value) {
    if (worldSpace) {
        Transform().SetPosition(value);
    } else if (mRect && mRect->isAnchored()) {
        const runtime::Vec3 offset = value - Transform().LocalPosition();
        WgtMath::MoveRect(*mRect, offset.x, offset.y);
    } else {
        Transform().SetLocalPosition(value);
    }
}

void TweenPosition::OnUpdate(float factor, bool isFinished) {
    if (worldSpace || (mRect && mRect->isFullyAnchored())) [[unlikely]] {
        ValueTween::OnUpdate(factor, isFinished);
    } else {
        GetNode().Transform().SetLocalPosition(ValueAt(factor));  // This is what Setvalue does, without the call.
    }
}

TweenPosition* TweenPosition::BeginWorldSpace(runtime::Node& node, float duration, runtime::Vec3 target,
                                              bool worldSpace) {
    auto* tween = UITweener::Begin<TweenPosition>(node, duration);
    if (tween != nullptr) {
        tween->worldSpace = worldSpace;
    }
    return AimAt(tween, target);
}

void TweenPosition::Wake() {
    mRect = GetNode().Get<UIRect>();
}

}  // namespace LightQz
