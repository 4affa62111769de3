#pragma once

#include "runtime/math/Vectors.h"
#include "ui/widgets/tree/MyTreeRow.h"

namespace LightQz {

/// The row of a `MyTree` for an entry at the top level. Scripts give it its entry, and it shows whether the entry is
/// open or selected.
class MyTreeTitleItem : public MyTreeRow {
public:
    /// The row counts as selected if its entry has one of the two ids.
    virtual void SetData(MyTreeData data, const std::string& selectId, const std::string& selectParentId,
                         bool withChildren);
    void TreeItemRender();
    void SetTextColor();
    static void Describe(runtime::TypeInfo<MyTreeTitleItem>& type);

    /// The icons that offer to open and to close the entry.
    runtime::Ref<UISprite> iconopen, iconclose;
    /// Replaces the background while the entry is open or selected.
    runtime::Ref<UISprite> openBg;
    /// Uses `openColor` and `closeColor` instead of the built-in text colours.
    bool changeTextColor = false;
    runtime::Color openColor{1, 1, 1, 1}, closeColor{1, 1, 1, 1};
    bool hasChild = false;

private:
    bool IsHighlighted() const;

    /// The row is selected.
    bool isEqual = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::MyTreeTitleItem>();
