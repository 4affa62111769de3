/*
 * Animates the width of the UIWidget on the tween's node and can lay out a table above it as the
 * width changes. The widget is looked up again on every access, and without one the width reads as
 * 0.
 */
#include "ui/controls/tween/TweenWidth.h"

#include "ui/controls/grid/UITable.h"
#include "ui/core/UIWidget.h"

template const runtime::Type& runtime::TypeOf<LightQz::TweenWidth>();

namespace LightQz {

static const runtime::Described<TweenWidth> describedTweenWidth;

void TweenWidth::Describe(runtime::TypeInfo<TweenWidth>& type) {
    DescribeEnds(type)
        .Name("LightQz.CommonSystem.UICommon.Tweening.TweenWidth")
        .Field("updateTable", &TweenWidth::updateTable);
}

TweenWidth* TweenWidth::Begin(UIWidget& widget, float duration, int32_t target) {
    return AimAt(UITweener::Begin<TweenWidth>(widget.GetNode(), duration), target);
}

int32_t TweenWidth::value() {
    const auto* widget = GetNode().Get<UIWidget>();
    return widget != nullptr ? widget->width() : 0;
}

void TweenWidth::Setvalue(int32_t value) {
    if (auto* widget = GetNode().Get<UIWidget>()) {
        widget->Setwidth(value);
    }
}

void TweenWidth::OnUpdate(float factor, bool isFinished) {
    ValueTween::OnUpdate(factor, isFinished);
    // Runs after the new width is set, so the layout sees it. Once the flag is false, the search
    // for a table is skipped.
    updateTable = updateTable && UITable::RepositionAbove(GetNode());
}

}  // namespace LightQz
