#include <gmock/gmock.h>

#include "tests/support/ListFixture.h"
#include "ui/core/image/UISprite.h"
#include "ui/text/UILabel.h"
#include "ui/widgets/tree/MyTree.h"
#include "ui/widgets/tree/MyTreeItem.h"
#include "ui/widgets/tree/MyTreeTitleItem.h"

namespace {

using namespace LightQz;
using luaBridge::UIResFacade;
using testing::HasSubstr;

class TreeTest : public ListFixture {
protected:
    TreeTest() { Open(); }

    /// Each entry is `{id, parent id, open}`. Returns the height of each returned row, or "-" for a hidden one.
    std::string Rows(const std::string& entries) {
        lua.Run("entries = {" + entries + R"(}
            local offsets, ids, parents, open = {}, {}, {}, {}
            for i, entry in ipairs(entries) do
                offsets[i], ids[i], parents[i], open[i] = 20, entry[1], entry[2], entry[3] == true
            end
            rows = UI.MyTreeBridge.SetData(h, 1, offsets, ids, parents, ids, open))");
        std::string text;
        for (const int32_t findId : lua.Eval<std::vector<int32_t>>("rows")) {
            const runtime::Node* row = UIResFacade::GetObjByFindId(findId);
            text += findId == -1     ? "| "
                    : !row->Active() ? "- "
                                     : std::to_string(std::lround(row->Transform().LocalPosition().y)) + " ";
        }
        return text;
    }
    template <class T>
    static T* AddPart(runtime::Component* row) {
        return WgtTools::AddChild_Wgt<T>(&row->GetNode());
    }
};

TEST_F(TreeTest, PlacesAndReusesRowsForTheOpenEntries) {
    MyTree* tree = Bind<MyTree>();
    tree->itemTitleHeight = 50;
    tree->itemHeight = 30;
    EXPECT_EQ(Rows("{'A', '0'}"), "| ") << "There are no rows without templates.";
    lua.Run("UI.MyTreeBridge.SetTitleAndItemName(h, 1, 'other', 'item')");
    EXPECT_THROW(Rows("{'A', '0'}"), runtime::lua::LuaError);
    NewInstance("item");
    NewInstance("other");

    const std::string entries = "{'a1', 'A', true}, {'A', '0', true}, {'B', '0'}, {'b', 'B'}, {'x', 'a1'}, {'y', '?'}";
    EXPECT_EQ(Rows(entries), "0 -110 | -50 -80 ");
    EXPECT_EQ(tree->GetItemData("x")->level, 2);
    tree->isItemCenter = true;
    EXPECT_EQ(Rows(entries), "0 -110 | -40 -70 ");
    EXPECT_EQ(Rows("{'A', '0'}, {'a', 'A'}"), "0 - | - - ");
    EXPECT_THAT(lua.ErrorOf("UI.MyTreeBridge.SetData(h, 1, {0}, {'A'}, {'0'}, {}, {true})"), HasSubstr("shorter"));
    EXPECT_EQ(Rows("{'A', '0', true}, {'A', 'A', true}"), "0 - | -40 - ") << "A cycle ends.";

    const int32_t row = lua.Eval<int>("rows[1]");
    runtime::Destroy(instance.Get());
    EXPECT_EQ(UIResFacade::GetObjByFindId(row), nullptr);
}

TEST_F(TreeTest, ATreeThatBecomesShorterStaysInView) {
    MyTree* tree = Bind<MyTree>(AddScrollView(200, 200));
    tree->itemTitleHeight = 100;
    tree->uiScrollView = view;
    NewInstance("other");
    lua.Run("UI.MyTreeBridge.SetTitleAndItemName(h, 1, 'other', 'item')");
    for (const bool isHidden : {false, true}) {
        Rows("{'A', '0'}, {'B', '0'}, {'C', '0'}, {'D', '0'}, {'E', '0'}, {'F', '0'}");
        view->SetDragAmountAndUpdate(0, 1);
        instance->SetActive(!isHidden);
        Rows("{'A', '0'}, {'B', '0'}, {'C', '0'}");
        instance->SetActive(true);
        Frames();
        EXPECT_NEAR(view->Transform().LocalPosition().y, 100, 0.01);
    }
}

TEST_F(TreeTest, ATitleShowsWhetherItIsOpenOrSelected) {
    MyTreeTitleItem* title = Bind<MyTreeTitleItem>();
    const runtime::Ref<UISprite> sprites[] = {
        title->iconopen = AddPart<UISprite>(title), title->iconclose = AddPart<UISprite>(title),
        title->openBg = AddPart<UISprite>(title), title->bg = AddPart<UISprite>(title)};
    title->text = AddPart<UILabel>(title);
    EXPECT_THAT(lua.ErrorOf("UI.MyTreeTitleItemBridge.GetMyTreeExpand(h, 1)"), HasSubstr("no entry"));

    // The arguments are expand, selectId, selectParentId, hasChild and ignoreForSelectBg.
    for (const auto& [arguments, look] : {std::pair{"false, '', '', true, false", "1001 dim"},
                                          {"true, '', '', true, false", "0110 bright"},
                                          {"false, '', 'A', true, false", "1010 bright"},
                                          {"false, 'A', '', true, true", "1001 dim"},
                                          {"true, '', '', false, false", "0001 bright"},
                                          {"false, 'A', '', false, true", "0010 dim"}}) {
        lua.Run(std::string("UI.MyTreeTitleItemBridge.SetData(h, 1, 0, 'A', '0', 'Name', ") + arguments + ")");
        std::string actual;
        for (const runtime::Ref<UISprite>& sprite : sprites) {
            actual += sprite->GetNode().Active() ? "1" : "0";
        }
        EXPECT_EQ(actual + (title->text->color().r > 0.8f ? " bright" : " dim"), look) << arguments;
    }
    EXPECT_EQ(title->text->text(), "Name");
}

TEST_F(TreeTest, AnItemOnTheRootOfAnInstanceIsIndentedAndSelected) {
    auto* item = instance->Add<TestTreeItem>();
    item->bg = AddPart<UISprite>(item);
    item->bgex = AddPart<UISprite>(item);
    item->text = AddPart<UILabel>(item);
    lua.Run("Item = UI.MyTreeItemBridge; Item.SetMyTreeData(h, 0, 20, 'a', 'A', 3, 'Name', true)");
    EXPECT_EQ(item->text->Transform().LocalPosition().x, 0) << "The bridge does not pass the level on.";
    lua.Run("Item.SetSelected(h, -2, true)");
    EXPECT_TRUE(lua.Eval<bool>("Item.GetSelected(h, 0) and Item.GetTreeItemExpand(h, 0)"));
    EXPECT_FALSE(item->bg->GetNode().Active());
    EXPECT_THAT(lua.ErrorOf("UI.MyTreeTitleItemBridge.GetHasChild(h, 0)"), HasSubstr("has no MyTreeTitleItem"));

    item->SetData({.offset = 20, .level = 2});
    EXPECT_EQ(item->bgex->Transform().LocalPosition().x, 40);
    EXPECT_EQ(item->text->Transform().LocalPosition().x, 50);
}

}  // namespace
