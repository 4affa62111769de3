#pragma once

#include <deque>

#include "ui/controls/grid/UIChildLayout.h"

namespace LightQz {

class ItemTemplate;
class MyUIGridItem;

/// The spare items of a `MyUIGrid` or `MyUITable`, and the steps by which these bring their list of children to a
/// wanted length. Spare items are inactive children of the widget's node, and are reused in the order of pooling.
class ItemPool {
public:
    using Children = UIChildLayout::Children;

    /// Makes the layout leave out the spare items and sort the others by `sortIndex`.
    static void SetInitParams(UIChildLayout& layout);
    /// Returns the node's item component, which is added if it is missing.
    static MyUIGridItem& ItemOf(const runtime::Transform& child);

    /// Clears the items of the list, and moves those beyond `count` to the pool.
    void Trim(Children& children, std::size_t count);
    /// Appends active items, spare ones before new ones, until the list has `count`.
    void Fill(Children& children, std::size_t count, ItemTemplate& source);
    /// Sets the `sortIndex` of each item to its position, and returns the find ids.
    static std::vector<int32_t> Number(const Children& children);

    void Add(MyUIGridItem& item);
    /// Clears and deactivates the spare items. They stay in the pool.
    void ClearItems();

private:
    /// Adds the items that a script has deactivated. A list that hides some of its items after each refresh would
    /// otherwise get new ones every time.
    void AddHidden(const runtime::Node& list, const Children& children);
    /// Forgets the items that a script has destroyed or activated since they were pooled.
    void DropUnavailable();

    std::deque<runtime::Ref<MyUIGridItem>> _poolList;
};

}  // namespace LightQz
