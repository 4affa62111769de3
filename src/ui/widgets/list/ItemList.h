#pragma once

#include "runtime/core/Scope.h"
#include "runtime/core/TypeInfo.h"
#include "ui/controls/grid/UIGrid.h"
#include "ui/controls/grid/UITable.h"
#include "ui/widgets/list/ItemPool.h"
#include "ui/widgets/list/ItemTemplate.h"
#include "ui/widgets/list/UIGridPostionTween.h"

namespace LightQz {

/// What `MyUIGrid` and `MyUITable` have in common: a layout that makes its items from a UI template. `Layout` is the
/// grid or table that places them.
template <class Layout>
class ItemList : public Layout {
public:
    using Children = UIChildLayout::Children;

    /// Throws ArgumentError for more items than any list can show.
    void SetData(luaBridge::CallbackId callBackId, int32_t refresNum);
    const std::string& itemLoadPath() const { return m_template.Path(); }
    /// Items that exist are kept, even if they were made from another template.
    virtual void SetitemLoadPath(const std::string& path);
    /// Brings the list to the wanted number of items, at the latest when the template is loaded.
    virtual void Refresh() = 0;
    /// Cuts the items' positions to whole units, and starts their slides if `isMoveTween` is set.
    virtual void SetPosInteger();
    /// Releases the template. The items stay.
    virtual void Clear();
    /// Destroys all items and forgets the path and the count.
    virtual void OnResDestroy();
    void SetAtRest(bool isAtRest) override;

    bool isMoveTween = false;
    bool isRight2Left = true;

protected:
    ItemList() = default;
    void OnNodeDestroyed() override { OnResDestroy(); }
    void LoadTemplate();
    /// Runs a layout with the sliding items at their places, and lets them slide on into the new ones.
    template <class Action>
    void LayOutSliding(Action layOut) {
        UIGridPostionTween::SetAtRest(_tweenList, true);
        {
            const runtime::ScopedAssign layingOut(m_isLayingOut, true);
            layOut();
        }
        UIGridPostionTween::Resume(_tweenList);
    }

    template <class Self>
    static runtime::TypeInfo<Self>& DescribeList(runtime::TypeInfo<Self>& type) {
        return type.template Base<Layout>()
            .Property("_itemLoadPath", &Self::itemLoadPath, &Self::SetitemLoadPath)
            .Field("isMoveTween", &Self::isMoveTween)
            .Field("isRight2Left", &Self::isRight2Left)
            .Message("Refresh", &Self::Refresh)
            .Message("SetPosInteger", &Self::SetPosInteger)
            .Message("Clear", &Self::Clear)
            .Message("OnResDestroy", &Self::OnResDestroy);
    }

    ItemTemplate m_template{*this, [this] { OnTemplateLoaded(); }};
    ItemPool m_pool;
    std::deque<UIGridPostionTween> _tweenList;
    luaBridge::CallbackId m_callBackId;
    /// The wanted number of items, or -1 before there is data.
    int32_t m_refresNum = -1;

private:
    void OnTemplateLoaded();

    /// A layout runs, which has moved the sliding items to their places already.
    bool m_isLayingOut = false;
};

extern template class ItemList<UIGrid>;
extern template class ItemList<UITable>;

}  // namespace LightQz
