#pragma once

#include "ui/widgets/tree/MyTreeRow.h"

namespace LightQz {

class UIWidget;

/// The row of a `MyTree` for an entry below the top level. Scripts give it its entry and select it.
class MyTreeItem : public MyTreeRow {
public:
    virtual void SetData(MyTreeData data);
    /// Indents the sprites and the label by the entry's level.
    virtual void TreeItemRender();
    bool selected() const { return _selected; }
    /// Shows `selectedImg` instead of the background, or the reverse.
    virtual void setSelected(bool value);
    static void Describe(runtime::TypeInfo<MyTreeItem>& type);

    runtime::Ref<UISprite> selectedImg;

protected:
    /// Moves a part of the row, which may be missing, to `x`.
    static void Indent(const UIWidget* part, float x);

private:
    bool _selected = false;
};

/// A tree row with a second background, which follows the first.
class TestTreeItem : public MyTreeItem {
public:
    void TreeItemRender() override;
    static void Describe(runtime::TypeInfo<TestTreeItem>& type);

    runtime::Ref<UISprite> bgex;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::MyTreeItem>();
