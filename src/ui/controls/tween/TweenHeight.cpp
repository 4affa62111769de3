/*
 * Animates the height of the UIWidget on the tween's node and can lay out a table above it as the
 * height changes. The widget is looked up again on every access, and without one the height reads
 * as 0.
 */
#include "ui/controls/tween/TweenHeight.h"

#include "ui/controls/grid/UITable.h"
#include "ui/core/UIWidget.h"

template const runtime::Type& runtime::TypeOf<LightQz::TweenHeight>();

namespace LightQz {

static const runtime::Described<TweenHeight> describedTweenHeight;

void TweenHeight::Describe(runtime::TypeInfo<TweenHeight>& type) {
    DescribeEnds(type)
        .Name("LightQz.CommonSystem.UICommon.Tweening.TweenHeight")
        .Field("updateTable", &TweenHeight::updateTable);
}

TweenHeight* TweenHeight::Begin(UIWidget& widget, float duration, int32_t target) {
    return AimAt(UITweener::Begin<TweenHeight>(widget.GetNode(), duration), target);
}

int32_t TweenHeight::value() {
    const auto* widget = GetNode().Get<UIWidget>();
    return widget != nullptr ? widget->height() : 0;
}

void TweenHeight::Setvalue(int32_t value) {
    if (auto* widget = GetNode().Get<UIWidget>()) {
        widget->Setheight(value);
    }
}

void TweenHeight::OnUpdate(float factor, bool isFinished) {
    ValueTween::OnUpdate(factor, isFinished);
    // Runs after the new height is set, so the layout sees it. Once the flag is false, the search
    // for a table is skipped.
    updateTable = updateTable && UITable::RepositionAbove(GetNode());
}

}  // namespace LightQz
