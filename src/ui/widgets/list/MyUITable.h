#pragma once

#include "ui/controls/grid/UITable.h"
#include "ui/widgets/list/ItemPool.h"
#include "ui/widgets/list/ItemTemplate.h"
#include "ui/widgets/list/UIGridPostionTween.h"

namespace LightQz {

/// A table that makes its items from a UI template, for items that differ in size. A script gives the template's path
/// and the number of items, receives their find ids through the callback queue, fills them, and then calls
/// `Reposition`, which shows the new items and places all at whole units.
class MyUITable : public UITable {
public:
    void SetData(luaBridge::CallbackId callBackId, int32_t refresNum);
    const std::string& itemLoadPath() const { return m_template.Path(); }
    /// Items that exist are kept, even if they were made from another template.
    void SetitemLoadPath(const std::string& path);
    /// Rebuilds the list now, or as soon as the template is loaded.
    void Refresh();
    /// It does not call `onReposition`.
    void Reposition() override;
    runtime::Vec2 RepositionVariableSize(const Children& children) override;
    /// Cuts the items' positions to whole units, and starts their slides if `isMoveTween` is set.
    void SetPosInteger();
    /// Releases the template. The items stay.
    void Clear();
    /// Destroys all items. The table takes no data afterwards.
    void OnResDestroy();
    runtime::Vec3 GetTableSize() const;
    static void Describe(runtime::TypeInfo<MyUITable>& type);

    bool isMoveTween = false;
    bool isRight2Left = true;
    // What the last layout left: the width used in the unfinished row, and the height of the finished rows.
    float xOffset = 0, yOffset = 0;

protected:
    void OnNodeDestroyed() override { OnResDestroy(); }
    runtime::Bounds MeasureChild(runtime::Transform& child) const override;
    runtime::Vec3 AdjustPosition(runtime::Vec3 position) const override { return TruncatePosition(position); }

private:
    void LoadTemplate();
    void OnTemplateLoaded();
    /// The items in use, even while the table is not active in the tree.
    Children MyGetChildList();
    void PoolHiddenItems();

    ItemTemplate m_template{*this, [this] { OnTemplateLoaded(); }};
    ItemPool m_pool;
    /// The items that the last refresh added. They are inactive until the next layout.
    std::vector<runtime::Ref<runtime::Transform>> m_unactiveTrans;
    std::deque<UIGridPostionTween> _tweenList;
    luaBridge::CallbackId m_callBackId;
    /// The wanted number of items, or -1 before there is data.
    int32_t m_refresNum = -1;
    bool m_isResDestroyed = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::MyUITable>();
