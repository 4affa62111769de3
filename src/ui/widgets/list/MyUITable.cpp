/*
 * Builds a table of template items in two phases. `Refresh` brings the children to the wanted
 * number, keeps the added ones inactive in `m_unactiveTrans` and reports the number to the script;
 * `Reposition` then activates them and runs the layout. A second `Refresh` before that layout
 * pools the waiting items and fills the table again.
 */
#include "ui/widgets/list/MyUITable.h"

#include <unordered_set>

#include "script/callbacks/CallBackManager.h"
#include "ui/core/WgtMath.h"
#include "ui/widgets/list/MyUIGridItem.h"

template const runtime::Type& runtime::TypeOf<LightQz::MyUITable>();

namespace LightQz {

static const runtime::Described<MyUITable> describedMyUITable;

void MyUITable::Describe(runtime::TypeInfo<MyUITable>& type) {
    DescribeList(type.Name("WgtExtend.List.MyUITable"))
        .Field("xOffset", &MyUITable::xOffset)
        .Field("yOffset", &MyUITable::yOffset);
}

void MyUITable::SetitemLoadPath(const std::string& path) {
    if (!m_isResDestroyed) {
        ItemList::SetitemLoadPath(path);
    }
}

void MyUITable::Refresh() {
    if (!m_template.IsLoaded()) {
        LoadTemplate();
        return;
    }
    // Ends the slides first, since a slide holds on to its item and would go on moving it after it
    // has been pooled.
    UIGridPostionTween::EndAll(_tweenList);
    // A negative count leaves the items as they are; zero is a valid count.
    if (m_refresNum < 0) {
        return;
    }
    // This must run before `PoolHiddenItems`, which empties the list that the filter uses. With 5
    // items shown, 3 waiting and a count of 8, it returns 5; the 3 go to the pool and `Fill` has 3
    // to add again.
    Children children = MyGetChildList();
    m_pool.Trim(children, m_refresNum);
    PoolHiddenItems();
    const std::size_t kept = children.size();
    m_pool.Fill(children, m_refresNum, m_template);
    for (runtime::Transform* added : std::span(children).subspan(kept)) {
        added->GetNode().SetActive(false);
        m_unactiveTrans.emplace_back(added);
    }
    luaBridge::CallBackManager::CallOnLoadComplete(m_callBackId, {.value0 = ItemPool::Number(children)});
    SetPosInteger();
}

MyUITable::Children MyUITable::MyGetChildList() {
    std::unordered_set<const runtime::Transform*> hidden;
    for (const runtime::Ref<runtime::Transform>& item : m_unactiveTrans) {
        hidden.insert(item.Get());
    }
    Children children = CollectChildren();
    std::erase_if(children, [&](const runtime::Transform* child) { return hidden.contains(child); });
    SortChildren(children);
    return children;
}

void MyUITable::PoolHiddenItems() {
    // The member is emptied before the loop, so the loop works on a list of its own. A reference
    // is empty if its item has been destroyed in the meantime.
    for (const runtime::Ref<runtime::Transform>& item : std::exchange(m_unactiveTrans, {})) {
        if (item) {
            m_pool.Add(ItemPool::ItemOf(*item));
        }
    }
}

void MyUITable::Reposition() {
    // Activation comes before the layout because a table with `hideInactive` leaves inactive items
    // out.
    for (const runtime::Ref<runtime::Transform>& item : std::exchange(m_unactiveTrans, {})) {
        if (item) {
            item->GetNode().SetActive(true);
        }
    }
    LayOutSliding([this] { LayOut(); });
    KeepInView();
    if (hideInactive && !GetNode().ActiveInTree()) {
        SetrepositionNow(true);  // The layout has left out all items of a hidden table, so it runs when that is shown.
    }
}

runtime::Vec2 MyUITable::RepositionVariableSize(const Children& children) {
    const runtime::Vec2 offset = UITable::RepositionVariableSize(children);
    xOffset = offset.x;
    yOffset = offset.y;
    return offset;
}

runtime::Bounds MyUITable::MeasureChild(runtime::Transform& child) const {
    return ItemPool::ItemOf(child).GetBounds(!hideInactive);
}

runtime::Vec3 MyUITable::GetTableSize() const {
    return WgtMath::CalculateRelativeWidgetBoundsTransform(&Transform()).Size();
}

void MyUITable::Clear() {
    // The base class does not know `m_unactiveTrans`, so the waiting items are pooled here.
    PoolHiddenItems();
    ItemList::Clear();
}

void MyUITable::OnResDestroy() {
    // From here on `SetitemLoadPath` ignores new paths. The waiting items are forgotten, not
    // pooled.
    m_isResDestroyed = true;
    m_unactiveTrans.clear();
    ItemList::OnResDestroy();
}

}  // namespace LightQz
