/*
 * Moves a node towards a target in world or local space. worldSpace selects the space for both
 * reading and writing, and Place holds the choice between moving the transform and moving an
 * anchored rectangle. The rectangle comes from the lookup in Wake, so one added later is used only
 * after Wake runs again.
 */
#include "ui/controls/tween/TweenPosition.h"

#include "ui/core/UIRect.h"
#include "ui/core/UISpace.h"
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
    return worldSpace ? UISpace::PositionOf(Transform()) : Transform().LocalPosition();
}

void TweenPosition::Setvalue(runtime::Vec3 value) {
    Place(Transform(), mRect.Get(), value, worldSpace);
}

void TweenPosition::Place(runtime::Transform& transform, UIRect* rect, runtime::Vec3 position, bool worldSpace) {
    if (worldSpace) {
        UISpace::MoveTo(transform, position);
    } else if (rect != nullptr && rect->isAnchored()) {
        // MoveRect takes a distance, not a position: from local x 10 to a target of 25, it gets
        // 15. Only x and y are passed on.
        const runtime::Vec3 offset = position - transform.LocalPosition();
        WgtMath::MoveRect(*rect, offset.x, offset.y);
    } else {
        transform.SetLocalPosition(position);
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
        // Has to be set before AimAt, because value and Setvalue choose their space by it. Plain
        // Begin leaves the flag as it is.
        tween->worldSpace = worldSpace;
    }
    return AimAt(tween, target);
}

void TweenPosition::Wake() {
    mRect = GetNode().Get<UIRect>();
}

}  // namespace LightQz
