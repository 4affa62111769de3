/*
 * Holds the steps that the grid and the table share. A request sets mReposition and enables the
 * component, so that the subclass's next update runs the layout and disables the component again.
 * Within a layout the children are collected and sorted, then placed from the top left, and
 * ShiftToPivot comes after that because it moves what has already been placed. The panel found at
 * initialisation is used for constraining the node and for reaching the scroll view.
 */
#include "ui/controls/grid/UIChildLayout.h"

#include <algorithm>

#include "runtime/core/Text.h"
#include "ui/controls/scroll/UIScrollView.h"
#include "ui/controls/tween/SpringPosition.h"
#include "ui/core/WgtMath.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/input/UIDelegates.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIChildLayout>();

namespace LightQz {

static const runtime::Described<UIChildLayout> describedUIChildLayout;

void UIChildLayout::Describe(runtime::TypeInfo<UIChildLayout>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIChildLayout")
        .Base<UIWidgetContainer>()
        .Field("sorting", &UIChildLayout::sorting)
        .Field("pivot", &UIChildLayout::pivot)
        .Field("hideInactive", &UIChildLayout::hideInactive)
        .Field("keepWithinPanel", &UIChildLayout::keepWithinPanel)
        .Message("Reposition", &UIChildLayout::Reposition)
        .Message("FindPanel", &UIChildLayout::FindPanel)
        .Message("ConstrainWithinPanel", &UIChildLayout::ConstrainWithinPanel);
}

void UIChildLayout::Init() {
    mInitDone = true;
    FindPanel();
}

void UIChildLayout::FindPanel() {
    // The result is kept, so after the node has moved below another panel this must run again
    // before constraining and scrolling use the new one.
    mPanel = GetNode().GetAbove<UIPanel>(true);
}

void UIChildLayout::SetrepositionNow(bool value) {
    if (value) {
        mReposition = true;
        // The layouts disable themselves after a pass, so a request has no effect until the
        // component is enabled. Several requests before the next update end in one layout.
        SetEnabled(true);
    }
}

void UIChildLayout::ConstrainWithinPanel() {
    if (!mPanel) {
        return;
    }
    mPanel->ConstrainTargetToBoundsTransform(&Transform(), true);
    // The node has its final place by now, so the scrollbars are updated from that and not from
    // the place before the move.
    if (auto* scrollView = mPanel->GetNode().Get<UIScrollView>()) {
        scrollView->UpdateScrollbars(true);
    }
}

void UIChildLayout::KeepInView() const {
    // The scroll view is looked for on the panel's own node. Without a panel, or without a scroll
    // view there, nothing happens.
    if (auto* scrollView = mPanel ? mPanel->GetNode().Get<UIScrollView>() : nullptr) {
        scrollView->KeepContentInViewLater();
    }
}

int32_t UIChildLayout::SortByName(const runtime::Transform& a, const runtime::Transform& b) {
    return runtime::text::Compare(a.GetNode().Name(), b.GetNode().Name());
}

int32_t UIChildLayout::SortHorizontal(const runtime::Transform& a, const runtime::Transform& b) {
    const float first = a.LocalPosition().x, second = b.LocalPosition().x;
    return first == second ? 0 : first > second ? 1 : -1;
}

int32_t UIChildLayout::SortVertical(const runtime::Transform& a, const runtime::Transform& b) {
    const float first = a.LocalPosition().y, second = b.LocalPosition().y;
    // The comparison is reversed against SortHorizontal because y grows upwards: a child at y 0
    // comes before one at y -200.
    return first == second ? 0 : second > first ? 1 : -1;
}

UIChildLayout::Children UIChildLayout::CollectChildren() const {
    Children children;
    children.reserve(GetNode().Children().size());
    for (const runtime::Node* child : GetNode().Children()) {
        if (!hideInactive || child->Active()) {
            children.push_back(&child->Transform());
        }
    }
    return children;
}

void UIChildLayout::SortChildren(Children& children) {
    switch (sorting) {
        case UIEnum::eSorting::eNone: break;
        case UIEnum::eSorting::eAlphabetic: SortWith(children, &SortByName); break;
        case UIEnum::eSorting::eHorizontal: SortWith(children, &SortHorizontal); break;
        case UIEnum::eSorting::eVertical: SortWith(children, &SortVertical); break;
        // Custom sorting ends up here. The delegate takes precedence over the subclass's Sort,
        // which does nothing unless it is overridden.
        default:
            if (onCustomSort) {
                SortWith(children, runtime::Bind<&UIChildLayout::SortOnCustom>(this));
            } else {
                Sort(children);
            }
    }
}

void UIChildLayout::SortWith(Children& children, const ComparisonTransform& compare) {
    // The comparison must be consistent for all pairs, as the standard sort requires: if a comes
    // before b, then b must not come before a.
    std::stable_sort(children.begin(), children.end(),
                     [&](const runtime::Transform* a, const runtime::Transform* b) { return compare(*a, *b) < 0; });
}

void UIChildLayout::ShiftToPivot(runtime::Vec2 size) {
    const runtime::Vec2 share = WgtMath::GetPivotOffset(pivot);
    // For a share of 0.5 in both directions, a block of 400 by 200 is shifted by -200 in x and 100
    // in y, which brings its middle to the origin.
    const runtime::Vec3 shift{-size.x * share.x, size.y * (1 - share.y), 0};
    for (const runtime::Node* child : GetNode().Children()) {
        // A spring that has arrived no longer moves its node, so shifting its target would leave the child behind.
        if (auto* spring = child->Get<SpringPosition>(); spring != nullptr && spring->Enabled()) {
            spring->target += shift;
        } else {
            // The adjustment follows the shift, so a subclass that rounds positions rounds the
            // final one.
            child->Transform().SetLocalPosition(AdjustPosition(child->Transform().LocalPosition() + shift));
        }
    }
}

void UIChildLayout::CallOnReposition() {
    if (onReposition) {
        onReposition(SelectCallbackId(s_DicReposition, &GetNode()));
    }
}

}  // namespace LightQz
