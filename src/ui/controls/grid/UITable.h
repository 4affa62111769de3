#pragma once

#include "runtime/math/Shapes.h"
#include "ui/controls/grid/UIChildLayout.h"

namespace LightQz {

/// Places the children of its node in rows and columns that are as large as the widgets of their largest child. UI data
/// creates it; scripts, drag and drop and the size tweens ask it for a new layout.
class UITable : public UIChildLayout {
public:
    UITable() { hideInactive = true; }

    void Reposition() override;
    /// With `hideInactive`, a child must be active in the tree.
    Children GetChildList() override;
    /// Places the children. Returns the width used in the last, unfinished row and the height of the finished rows.
    virtual runtime::Vec2 RepositionVariableSize(const Children& children);
    /// Requests a layout of the nearest table on the node or above it. Returns false if there is none.
    static bool RepositionAbove(const runtime::Node& node);

    void Start() override;
    void LateUpdate() override;
    static void Describe(runtime::TypeInfo<UITable>& type);

    /// With 0, all children are in one row.
    int32_t columns = 0;
    UIEnum::eUITableDirection direction = UIEnum::eUITableDirection::eDown;
    /// Where a child sits in a cell that is larger than the child.
    UIEnum::ePivot cellAlignment = UIEnum::ePivot::eTopLeft;
    /// The space on each side of a cell.
    runtime::Vec2 padding;

protected:
    void Sort(Children& children) override { SortWith(children, &SortByName); }
    /// The box around a child's widgets, in the child's space.
    virtual runtime::Bounds MeasureChild(runtime::Transform& child) const;
    /// Does all of `Reposition` except for calling `onReposition`.
    void LayOut();
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UITable>();
