/*
 * Shows a top-level entry as open, closed or selected through its icons, backgrounds and text
 * colour. SetData works out the selection, stores the entry and renders; TreeItemRender ends with
 * SetTextColor, and both need a stored entry.
 */
#include "ui/widgets/tree/MyTreeTitleItem.h"

#include "ui/core/image/UISprite.h"
#include "ui/text/UILabel.h"

template const runtime::Type& runtime::TypeOf<LightQz::MyTreeTitleItem>();

namespace LightQz {

namespace {

const runtime::Described<MyTreeTitleItem> describedMyTreeTitleItem;

constexpr runtime::Color kBrightTitleColor{224 / 255.0f, 226 / 255.0f, 179 / 255.0f, 1};
constexpr runtime::Color kDimTitleColor{150 / 255.0f, 128 / 255.0f, 107 / 255.0f, 1};

}  // namespace

void MyTreeTitleItem::Describe(runtime::TypeInfo<MyTreeTitleItem>& type) {
    type.Name("WgtExtend.Tree.MyTreeTitleItem")
        .Base<MyTreeRow>()
        .Field("iconopen", &MyTreeTitleItem::iconopen)
        .Field("iconclose", &MyTreeTitleItem::iconclose)
        .Field("openBg", &MyTreeTitleItem::openBg)
        .Field("changeTextColor", &MyTreeTitleItem::changeTextColor)
        .Field("openColor", &MyTreeTitleItem::openColor)
        .Field("closeColor", &MyTreeTitleItem::closeColor)
        .Field("hasChild", &MyTreeTitleItem::hasChild)
        .Message("TreeItemRender", &MyTreeTitleItem::TreeItemRender)
        .Message("SetTextColor", &MyTreeTitleItem::SetTextColor);
}

void MyTreeTitleItem::SetData(MyTreeData data, const std::string& selectId, const std::string& selectParentId,
                              bool withChildren) {
    // The ids are compared before ShowEntry, which moves the data away.
    isEqual = data.id == selectId || data.id == selectParentId;
    hasChild = withChildren;
    ShowEntry(std::move(data));
    TreeItemRender();
}

bool MyTreeTitleItem::IsHighlighted() const {
    return Entry().expand || (isEqual && !Entry().ignoreSelectForBg);
}

void MyTreeTitleItem::TreeItemRender() {
    // At most one icon shows: iconopen on a closed entry, iconclose on an open one, and neither
    // without children.
    ShowSprite(iconopen, hasChild && !Entry().expand);
    ShowSprite(iconclose, hasChild && Entry().expand);
    // Without children only the selection counts, so ignoreSelectForBg has no effect on the
    // background. With children, a closed and selected entry that has this flag keeps bg.
    const bool showsOpen = hasChild ? IsHighlighted() : isEqual;
    ShowSprite(openBg, showsOpen);
    ShowSprite(bg, !showsOpen);
    SetTextColor();
}

void MyTreeTitleItem::SetTextColor() {
    if (!text) {
        return;
    }
    // The configurable colours follow only expand, so a closed title that is selected still gets
    // closeColor.
    if (changeTextColor) {
        text->Setcolor(Entry().expand ? openColor : closeColor);
    } else {
        text->Setcolor(IsHighlighted() ? kBrightTitleColor : kDimTitleColor);
    }
}

}  // namespace LightQz
