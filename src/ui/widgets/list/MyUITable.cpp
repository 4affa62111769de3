#include "ui/widgets/list/MyUITable.h"

#include <unordered_set>

#include "script/callbacks/CallBackManager.h"
#include "ui/core/WgtMath.h"
#include "ui/widgets/list/MyUIGridItem.h"

template const runtime::Type& runtime::TypeOf<LightQz::MyUITable>();

namespace LightQz {

static const runtime::Described<MyUITable> describedMyUITable;

void MyUITable::Describe(runtime::TypeInfo<MyUITable>& type) {
    type.Name("WgtExtend.List.MyUITable")
        .Base<UITable>()
        .Property("_itemLoadPath", &MyUITable::itemLoadPath, &MyUITable::SetitemLoadPath)
        .Field("isMoveTween", &MyUITable::isMoveTween)
        .Field("isRight2Left", &MyUITable::isRight2Left)
        .Field("xOffset", &MyUITable::xOffset)
        .Field("yOffset", &MyUITable::yOffset)
        .Message("Refresh", &MyUITable::Refresh)
        .Message("SetPosInteger", &MyUITable::SetPosInteger)
        .Message("Clear", &MyUITable::Clear)
        .Message("OnResDestroy", &MyUITable::OnResDestroy);
}

void MyUITable::SetData(luaBridge::CallbackId callBackId, int32_t refresNum) {
    m_callBackId = callBackId;
    m_refresNum = refresNum;
    Refresh();
}

void MyUITable::SetitemLoadPath(const std::string& path) {
    if (path != m_template.Path() && !m_isResDestroyed) {
        m_template.SetPath(path);
        if (m_refresNum >= 0) {
            LoadTemplate();
        }
    }
}

void MyUITable::LoadTemplate() {
    if (m_template.NeedsLoad()) {
        Clear();
        m_template.Load();
    }
}

void MyUITable::OnTemplateLoaded() {
    ItemPool::SetInitParams(*this);
    Refresh();
}

void MyUITable::Refresh() {
    if (!m_template.IsLoaded()) {
        LoadTemplate();
        return;
    }
    UIGridPostionTween::EndAll(_tweenList);
    if (m_refresNum < 0) {
        return;
    }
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
    for (const runtime::Ref<runtime::Transform>& item : std::exchange(m_unactiveTrans, {})) {
        if (item) {
            m_pool.Add(ItemPool::ItemOf(*item));
        }
    }
}

void MyUITable::Reposition() {
    for (const runtime::Ref<runtime::Transform>& item : std::exchange(m_unactiveTrans, {})) {
        if (item) {
            item->GetNode().SetActive(true);
        }
    }
    UIGridPostionTween::Pause(_tweenList);
    LayOut();
    KeepInView();
    UIGridPostionTween::Resume(_tweenList);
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

void MyUITable::SetPosInteger() {
    const Children children = GetChildList();
    UIGridPostionTween::Pause(_tweenList);
    TruncatePositions(children);
    if (isMoveTween) {
        UIGridPostionTween::PlayChain(children, isRight2Left, _tweenList);
    } else {
        UIGridPostionTween::Resume(_tweenList);
    }
}

runtime::Vec3 MyUITable::GetTableSize() const {
    return WgtMath::CalculateRelativeWidgetBoundsTransform(&Transform()).Size();
}

void MyUITable::Clear() {
    PoolHiddenItems();
    m_pool.ClearItems();
    m_template.Release();
}

void MyUITable::OnResDestroy() {
    m_isResDestroyed = true;
    m_refresNum = -1;
    _tweenList.clear();
    m_unactiveTrans.clear();
    m_pool.ClearItems();
    m_pool = {};
    m_template.DestroyItems();
}

}  // namespace LightQz
