#pragma once

#include "ui/widgets/list/ItemList.h"

namespace LightQz {

/// A table that makes its items from a UI template, for items that differ in size. A script gives the template's path
/// and the number of items, receives their find ids through the callback queue, fills them, and then calls
/// `Reposition`, which shows the new items and places all at whole units.
class MyUITable : public ItemList<UITable> {
public:
    void SetitemLoadPath(const std::string& path) override;
    /// Rebuilds the list now, or as soon as the template is loaded.
    void Refresh() override;
    /// It does not call `onReposition`.
    void Reposition() override;
    runtime::Vec2 RepositionVariableSize(const Children& children) override;
    void Clear() override;
    /// The table takes no data afterwards.
    void OnResDestroy() override;
    runtime::Vec3 GetTableSize() const;
    static void Describe(runtime::TypeInfo<MyUITable>& type);

    // What the last layout left: the width used in the unfinished row, and the height of the finished rows.
    float xOffset = 0, yOffset = 0;

protected:
    runtime::Bounds MeasureChild(runtime::Transform& child) const override;
    runtime::Vec3 AdjustPosition(runtime::Vec3 position) const override { return TruncatePosition(position); }

private:
    /// The items in use, even while the table is not active in the tree.
    Children MyGetChildList();
    void PoolHiddenItems();

    /// The items that the last refresh added. They are inactive until the next layout.
    std::vector<runtime::Ref<runtime::Transform>> m_unactiveTrans;
    bool m_isResDestroyed = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::MyUITable>();
