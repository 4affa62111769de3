/*
 * Evaluates a quadratic Bezier curve at each tween update and hands the point to TweenPosition for
 * placement. The flag `worldSpace` selects the space for both reading and writing the position.
 */
#include "ui/widgets/animation/TweenBezier.h"

#include "ui/controls/tween/TweenPosition.h"
#include "ui/core/UIRect.h"
#include "ui/core/UISpace.h"

namespace ZUroz {

static const runtime::Described<TweenBezier> describedTweenBezier;

void TweenBezier::Describe(runtime::TypeInfo<TweenBezier>& type) {
    DescribeEnds(type)
        .Name("WgtExtend.Tween.TweenBezier")
        .Field("controlPoint", &TweenBezier::controlPoint)
        .Field("worldSpace", &TweenBezier::worldSpace);
}

void TweenBezier::Wake() {
    mRect = GetNode().Get<LightQz::UIRect>();
}

runtime::Vec3 TweenBezier::value() {
    return worldSpace ? LightQz::UISpace::PositionOf(Transform()) : Transform().LocalPosition();
}

void TweenBezier::Setvalue(runtime::Vec3 value) {
    LightQz::TweenPosition::Place(Transform(), mRect.Get(), value, worldSpace);
}

void TweenBezier::OnUpdate(float factor, bool /*isFinished*/) {
    const float rest = 1 - factor;
    // The weights add up to 1: factor 0 gives `from`, factor 1 gives `to`, and 0.5 weighs the
    // three points by 0.25, 0.5 and 0.25.
    Setvalue(from * (rest * rest) + controlPoint * (2 * factor * rest) + to * (factor * factor));
}

}  // namespace ZUroz
