// The tools for the depth order of widgets and panels.

#include <algorithm>

#include "runtime/core/Numbers.h"
#include "ui/core/WgtTools.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/input/UICamera.h"

namespace LightQz {
namespace {

// `AdjustDepth` returns one of these to say what it shifted, or 0 if it shifted nothing, so that
// the caller can renumber the matching kind.
constexpr int kAdjustedPanels = 1;
constexpr int kAdjustedWidgets = 2;

// The sum is formed as a double, which holds every int exactly, so a depth near the limits of int
// does not overflow in the addition itself.
int AddToDepth(int depth, int amount) {
    return runtime::ToInt(static_cast<double>(depth) + amount);
}

/// Sorts widgets or panels and numbers their depths from 0. Neighbours that shared a depth still share one.
template <class T, class Compare>
void RenumberDepths(std::vector<T*>& items, Compare compare) {
    // The comparison returns a negative number when `a` comes first. Items that compare equal keep
    // their incoming order, so renumbering does not shuffle them.
    std::stable_sort(items.begin(), items.end(), [compare](T* a, T* b) { return compare(a, b) < 0; });
    int newDepth = 0;
    int oldDepth = items.empty() ? 0 : items.front()->depth();
    for (T* item : items) {
        // The item still has its old depth here, because it is written only below. Sorted depths
        // of -5, -5, 3 and 10 become 0, 0, 1 and 2.
        if (item->depth() != oldDepth) {
            oldDepth = item->depth();
            ++newDepth;
        }
        item->Setdepth(newDepth);
    }
}

// The renumbering covers all widgets or panels, not just those below the node, since the shift
// changes their order relative to the others. A result of 0 renumbers nothing.
void ShiftAndNormalize(runtime::Node* node, int adjustment) {
    const int adjusted = WgtTools::AdjustDepth(node, adjustment);
    if (adjusted == kAdjustedPanels) {
        WgtTools::NormalizePanelDepths();
    } else if (adjusted == kAdjustedWidgets) {
        WgtTools::NormalizeWidgetDepths();
    }
}

/// Only enabled widgets on active nodes count. It builds no list, because hit tests call it every frame.
int LeastRaycastDepthBelow(const runtime::Node& node) {
    // The largest int is the neutral start for a minimum, and it is also the result when no widget
    // counts.
    int depth = std::numeric_limits<int>::max();
    for (const runtime::Node* child : node.Children()) {
        if (child->Active()) {
            if (auto* widget = child->Get<UIWidget>(); widget != nullptr && widget->Enabled()) {
                depth = std::min(depth, widget->raycastDepth());
            }
            // The search goes on below a child whose own widget is missing or disabled, while an
            // inactive child cuts off its whole branch.
            depth = std::min(depth, LeastRaycastDepthBelow(*child));
        }
    }
    return depth;
}

}  // namespace

int WgtTools::CalculateRaycastDepth(runtime::Node* node) {
    if (node == nullptr) {
        return 0;
    }
    // A widget on the node itself decides alone, whether or not it is enabled. Only without one do
    // the widgets below matter.
    if (auto* own = node->Get<UIWidget>()) {
        return own->raycastDepth();
    }
    return node->GetBelow<UIWidget>() != nullptr ? LeastRaycastDepthBelow(*node) : 0;
}

int WgtTools::CalculateNextDepthIgnoreCollider(runtime::Node* node, bool ignoreChildrenWithColliders) {
    if (node == nullptr) {
        return 0;
    }
    // An empty optional, and not a start value of -1, lets negative depths count: a single widget
    // at -5 gives -4. With no widget the result is -1 + 1 = 0.
    std::optional<int> largest;
    for (const UIWidget* widget : node->GetAllBelow<UIWidget>()) {
        const runtime::Node& owner = widget->GetNode();
        // The node's own widget counts even if it has a collider. The flag leaves out only other
        // nodes.
        if (!ignoreChildrenWithColliders || &owner == node || UICamera::FindCollider(owner) == nullptr) {
            largest = std::max(largest.value_or(widget->depth()), widget->depth());
        }
    }
    return AddToDepth(largest.value_or(-1), 1);
}

int WgtTools::AdjustDepth(runtime::Node* node, int adjustment) {
    if (node == nullptr) {
        return 0;
    }
    // A node with a panel moves as panels, including nested ones, and its widgets keep their
    // depths. Otherwise the widgets move within the panel above them.
    if (node->Get<UIPanel>() != nullptr) {
        for (UIPanel* panel : node->GetAllBelow<UIPanel>(true)) {
            panel->SetDepth(AddToDepth(panel->depth(), adjustment), true);
        }
        return kAdjustedPanels;
    }
    const UIPanel* panel = node->GetAbove<UIPanel>(true);
    if (panel == nullptr) {
        return 0;
    }
    for (UIWidget* widget : node->GetAllBelow<UIWidget>(true)) {
        // An inactive widget has left its panel, but will join the nearest one again.
        if (widget->GetNode().GetAbove<UIPanel>(true) == panel) {
            // Widgets below a nested panel find that panel first, so they are left alone.
            widget->Setdepth(AddToDepth(widget->depth(), adjustment));
        }
    }
    return kAdjustedWidgets;
}

void WgtTools::BringForward(runtime::Node* node) {
    // The shift passes everything else as long as the depths span less than 1000. Renumbering then
    // closes the gap, so repeated calls do not pile up: depths 0, 1, 2 with the first one raised
    // become 1, 2, 1000 and then 0, 1, 2.
    ShiftAndNormalize(node, 1000);
}

void WgtTools::PushBack(runtime::Node* node) {
    ShiftAndNormalize(node, -1000);
}

void WgtTools::NormalizeDepths() {
    NormalizeWidgetDepths();
    NormalizePanelDepths();
}

void WgtTools::NormalizeWidgetDepths() {
    NormalizeWidgetDepthsList(runtime::All<UIWidget>());
}

void WgtTools::NormalizeWidgetDepthsGo(runtime::Node* node) {
    if (node != nullptr) {
        NormalizeWidgetDepthsList(node->GetAllBelow<UIWidget>());
    }
}

// The list is taken by value because sorting reorders it, and the caller's own list must not
// change.
void WgtTools::NormalizeWidgetDepthsList(std::vector<UIWidget*> widgets) {
    RenumberDepths(widgets, &UIWidget::FullCompareFunc);
}

void WgtTools::NormalizePanelDepths() {
    std::vector<UIPanel*> panels = runtime::All<UIPanel>();
    RenumberDepths(panels, &UIPanel::CompareFunc);
}

}  // namespace LightQz
