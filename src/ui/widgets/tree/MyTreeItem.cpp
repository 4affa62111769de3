/*
 * Fills the row of an entry below the top level and indents its parts. SetData stores the entry
 * before it renders, because TreeItemRender reads it through Entry(), which throws without one.
 * The render call is virtual, so a derived row can move further parts.
 */
#include "ui/widgets/tree/MyTreeItem.h"

#include "runtime/scene/Transform.h"
#include "ui/core/image/UISprite.h"
#include "ui/text/UILabel.h"

template const runtime::Type& runtime::TypeOf<LightQz::MyTreeItem>();

namespace LightQz {

static const runtime::Described<MyTreeItem> describedMyTreeItem;
static const runtime::Described<TestTreeItem> describedTestTreeItem;

void MyTreeItem::Describe(runtime::TypeInfo<MyTreeItem>& type) {
    type.Name("WgtExtend.Tree.MyTreeItem")
        .Base<MyTreeRow>()
        .Field("selectedImg", &MyTreeItem::selectedImg)
        .Message("TreeItemRender", &MyTreeItem::TreeItemRender);
}

void MyTreeItem::SetData(MyTreeData data) {
    ShowEntry(std::move(data));
    TreeItemRender();
}

void MyTreeItem::TreeItemRender() {
    const float indent = Entry().offset * static_cast<float>(Entry().level);
    // With offset 20 and level 2, the sprites move to x = 40 and the label to 50.
    if (indent != 0) {
        Indent(bg.Get(), indent);
        Indent(selectedImg.Get(), indent);
        Indent(text.Get(), indent + 10);
    }
}

void MyTreeItem::setSelected(bool value) {
    _selected = value;
    ShowSprite(selectedImg, value);
    ShowSprite(bg, !value);
}

void MyTreeItem::Indent(const UIWidget* part, float x) {
    if (part != nullptr) {
        part->Transform().SetLocalPosition({x, part->Transform().LocalPosition().y, 0});
    }
}

void TestTreeItem::Describe(runtime::TypeInfo<TestTreeItem>& type) {
    type.Name("WgtExtend.Tree.TestTreeItem").Base<MyTreeItem>().Field("bgex", &TestTreeItem::bgex);
}

void TestTreeItem::TreeItemRender() {
    // The base has to run first, since it sets the position of bg that is copied here.
    MyTreeItem::TreeItemRender();
    if (bg) {
        Indent(bgex.Get(), bg->Transform().LocalPosition().x);
    }
}

}  // namespace LightQz
