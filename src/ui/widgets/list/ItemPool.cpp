/*
 * Brings a list of child items to a wanted length while reusing deactivated ones. `Trim` shortens
 * the list into the pool, `Fill` lengthens it from the pool and then from the template, and
 * `Number` writes the order that the sort callback from `SetInitParams` compares. Scripts can
 * destroy or activate pooled items at will, so `Trim` and `Fill` first drop such entries, and the
 * code after that can use the references without a check.
 */
#include "ui/widgets/list/ItemPool.h"

#include <unordered_set>

#include "ui/controls/scroll/UIScrollView.h"
#include "ui/widgets/list/ItemTemplate.h"
#include "ui/widgets/list/MyUIGridItem.h"

namespace LightQz {

void ItemPool::SetInitParams(UIChildLayout& layout) {
    layout.sorting = UIEnum::eSorting::eCustom;
    layout.hideInactive = true;
    layout.onCustomSort = [](const runtime::Transform& a, const runtime::Transform& b) {
        // There is no result for equality, because `Number` gives the items of a list distinct
        // indexes.
        return ItemOf(a).sortIndex < ItemOf(b).sortIndex ? -1 : 1;
    };
    layout.FindPanel();
}

MyUIGridItem& ItemPool::ItemOf(const runtime::Transform& child) {
    return *child.GetNode().GetOrAdd<MyUIGridItem>();
}

void ItemPool::Trim(Children& children, std::size_t count) {
    // A layout that includes inactive children lists the spare items too, and no item may be used twice.
    DropUnavailable();
    std::unordered_set<const runtime::Transform*> spare;
    for (const runtime::Ref<MyUIGridItem>& item : _poolList) {
        spare.insert(&item->Transform());
    }
    std::erase_if(children, [&](const runtime::Transform* child) { return spare.contains(child); });

    // The kept items are cleared as well. With 5 children and a count of 3, all five are cleared
    // and the last two are pooled.
    for (std::size_t i = 0; i < children.size(); ++i) {
        MyUIGridItem& item = ItemOf(*children[i]);
        item.Clear();
        if (i >= count) {
            Add(item);
        }
    }
    children.resize(std::min(children.size(), count));
}

void ItemPool::Fill(Children& children, std::size_t count, ItemTemplate& source) {
    DropUnavailable();
    // The node's children are searched only if the pool falls short. With 2 children, 1 spare item
    // and a count of 5, the search runs, and whatever is still lacking is made new.
    if (children.size() + _poolList.size() < count) {
        AddHidden(source.List(), children);
    }
    while (children.size() < count && !_poolList.empty()) {
        runtime::Node& node = _poolList.front()->GetNode();
        _poolList.pop_front();
        node.SetActive(true);
        children.push_back(&node.Transform());
    }
    while (children.size() < count) {
        children.push_back(&source.MakeItem().Transform());
    }
}

std::vector<int32_t> ItemPool::Number(const Children& children) {
    std::vector<int32_t> findIds;
    findIds.reserve(children.size());
    for (const runtime::Transform* child : children) {
        MyUIGridItem& item = ItemOf(*child);
        item.sortIndex = static_cast<int32_t>(findIds.size());
        findIds.push_back(item.findId);
    }
    return findIds;
}

// The item must not be in the pool yet: `Fill` would take a duplicate twice and list one node at
// two positions.
void ItemPool::Add(MyUIGridItem& item) {
    _poolList.emplace_back(&item);
    UIScrollView::DeactivateItem(item.GetNode());
}

void ItemPool::ClearItems() {
    for (const runtime::Ref<MyUIGridItem>& item : _poolList) {
        // Entries are not dropped beforehand here, so a reference may be empty.
        if (item) {
            item->Clear();
            item->GetNode().SetActive(false);
        }
    }
}

void ItemPool::AddHidden(const runtime::Node& list, const Children& children) {
    // Listed and pooled items are excluded, so that none gets a second entry.
    std::unordered_set<const runtime::Transform*> known(children.begin(), children.end());
    for (const runtime::Ref<MyUIGridItem>& item : _poolList) {
        known.insert(&item->Transform());
    }
    for (const runtime::Node* child : list.Children()) {
        if (!child->Active() && !known.contains(&child->Transform())) {
            // `ItemTemplate::MakeItem` stores the find id in the items it makes. Children without
            // the component or with an id of 0 are left alone.
            if (auto* item = child->Get<MyUIGridItem>(); item != nullptr && item->findId != 0) {
                _poolList.emplace_back(item);
            }
        }
    }
}

void ItemPool::DropUnavailable() {
    // An active item is in use again, and handing it out would show it twice.
    std::erase_if(_poolList, [](const runtime::Ref<MyUIGridItem>& item) { return !item || item->GetNode().Active(); });
}

}  // namespace LightQz
