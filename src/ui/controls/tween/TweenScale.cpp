/*
 * Animates the local scale of a node and can lay out a table above it as the scale changes.
 * Reading and writing go straight to the transform, so no other component is needed.
 */
#include "ui/controls/tween/TweenScale.h"

#include "ui/controls/grid/UITable.h"

template const runtime::Type& runtime::TypeOf<LightQz::TweenScale>();

namespace LightQz {

static const runtime::Described<TweenScale> describedTweenScale;

void TweenScale::Describe(runtime::TypeInfo<TweenScale>& type) {
    DescribeEnds(type)
        .Name("LightQz.CommonSystem.UICommon.Tweening.TweenScale")
        .Field("updateTable", &TweenScale::updateTable);
}

TweenScale* TweenScale::Begin(runtime::Node& node, float duration, runtime::Vec3 target) {
    return AimAt(UITweener::Begin<TweenScale>(node, duration), target);
}

runtime::Vec3 TweenScale::value() {
    return Transform().LocalScale();
}

void TweenScale::Setvalue(runtime::Vec3 value) {
    GetNode().Transform().SetLocalScale(value);
}

void TweenScale::OnUpdate(float factor, bool isFinished) {
    ValueTween::OnUpdate(factor, isFinished);
    // Runs after the new scale is set, so the layout sees it. Once the flag is false, the search
    // for a table is skipped.
    updateTable = updateTable && UITable::RepositionAbove(GetNode());
}

}  // namespace LightQz
