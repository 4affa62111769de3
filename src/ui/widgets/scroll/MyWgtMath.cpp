/*
 * Measures content by walking down the nodes from `content` and collecting widget corners in a
 * `CornerBounds`. One walk ends each branch at the first list item or marker, the other ends at a
 * given depth. In both, `Enter` decides first whether a node is looked at, and a refusal leaves
 * out everything below it.
 */
#include "ui/widgets/scroll/MyWgtMath.h"

#include "ui/core/CornerBounds.h"
#include "ui/widgets/list/MyUIGridItem.h"
#include "ui/widgets/tree/MyTreeRow.h"

namespace LightQz {

using namespace runtime;

namespace {

bool IsListItemOrMarker(const Node& node) {
    // The markers are recognised by their exact node names, so renaming such a node takes it out
    // of the measurement.
    return node.Get<MyUIGridItem>() != nullptr || node.Get<MyTreeRow>() != nullptr || node.Name() == "_leftBomSign" ||
           node.Name() == "_rightTopSign";
}

void AddListItems(CornerBounds& bounds, const Node& node, bool considerInactive, bool isRoot) {
    if (!bounds.Enter(node, considerInactive, isRoot)) {
        return;
    }
    // Children of an item are not visited, which saves the work in long lists. The widget on the
    // item's own node must therefore cover its size; a child that sticks out does not count.
    if (IsListItemOrMarker(node)) {
        bounds.AddWidgetOf(node);
        return;
    }
    for (const Node* child : node.Children()) {
        AddListItems(bounds, *child, considerInactive, false);
    }
}

void AddWidgetLevels(CornerBounds& bounds, const Node& node, bool considerInactive, bool isRoot, int levels) {
    if (!bounds.Enter(node, considerInactive, isRoot)) {
        return;
    }
    bounds.AddWidgetOf(node);
    // With 0 levels only the starting node counts, with 1 its children too. A negative number acts
    // like 0.
    if (levels >= 1) {
        for (const Node* child : node.Children()) {
            AddWidgetLevels(bounds, *child, considerInactive, false, levels - 1);
        }
    }
}

}  // namespace

Bounds MyWgtMath::CalculateRelativeWidgetBounds(Transform* relativeTo, Transform* content, bool considerInactive) {
    if (relativeTo == nullptr || content == nullptr) {
        return {};
    }
    CornerBounds bounds(relativeTo);
    // Only the starting node is passed as the root; the recursion passes false for the nodes
    // below.
    AddListItems(bounds, content->GetNode(), considerInactive, true);
    return bounds.Result({});
}

Bounds MyWgtMath::CalculateRelativeWidgetBoundsWithTimes(Transform* relativeTo, Transform* content,
                                                         bool considerInactive, int times) {
    if (relativeTo == nullptr || content == nullptr) {
        return {};
    }
    CornerBounds bounds(relativeTo);
    AddWidgetLevels(bounds, content->GetNode(), considerInactive, true, times);
    return bounds.Result({});
}

}  // namespace LightQz
