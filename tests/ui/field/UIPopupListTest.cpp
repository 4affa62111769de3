#include <gmock/gmock.h>

#include "tests/support/FixedFont.h"
#include "tests/support/UIInputFixture.h"
#include "ui/controls/popup/UIPopupList.h"
#include "ui/core/image/UI2DSprite.h"
#include "ui/core/image/UISprite.h"
#include "ui/text/UILabel.h"

namespace {

using namespace LightQz;
using testing::ElementsAre;

/// The control is 100 by 100 pixels, and each row of its list is 20 pixels high.
class UIPopupListTest : public UIInputFixture {
protected:
    UIPopupList* AddList(runtime::Vec3 position) {
        auto* added = AddTarget(position)->Add<UIPopupList>();
        added->bitmapFont = MakeFixedFont();
        added->atlas = MakeAtlas({MakeSpriteData("plain", {0, 0, 8, 8})});
        added->backgroundSprite = added->highlightSprite = "plain";
        added->items = {"one", "two", "three"};
        const auto record = [this](int32_t) { chosen.push_back(*UIPopupList::current->Value()); };
        EventDelegate::AddCallShot(added->onChange, record, {}, false);
        Frames();
        return added;
    }
    runtime::Node* DropDown() const { return root->Child("Drop-down List"); }

    std::vector<std::string> chosen;
    UIPopupList* list = AddList({0, 100, 0});
};

TEST_F(UIPopupListTest, ATapOpensItAndATapOnAnItemChooses) {
    Tap({0, 100});
    ASSERT_TRUE(UIPopupList::isOpen());
    Pause();
    const auto* background = DropDown()->GetBelow<UISprite>();
    EXPECT_EQ(std::pair(background->width(), background->height()), std::pair(100, 64));
    EXPECT_EQ(DropDown()->Transform().LocalPosition(), (runtime::Vec3{-50, 50, 0}));
    EXPECT_THAT(chosen, ElementsAre());

    Tap({30, 18});
    EXPECT_THAT(chosen, ElementsAre("two"));
    EXPECT_FALSE(UIPopupList::isOpen() || list->Value());
    Tap({30, -2});  // The list is still fading out.
    Pause();
    EXPECT_EQ(DropDown(), nullptr);
    EXPECT_THAT(chosen, ElementsAre("two"));
    EXPECT_THAT(log.Lines(), testing::IsEmpty());
}

TEST_F(UIPopupListTest, ItOpensUpwardsInTheLowerHalfAndStaysOnTheScreen) {
    UIPopupList* low = AddList({390, -200, 0});
    low->isAnimated = false;
    low->Show();
    EXPECT_EQ(DropDown()->Transform().LocalPosition(), (runtime::Vec3{300, -86, 0}));
    list->Show();
    EXPECT_EQ(UIPopupList::current, low);
    Tap({-300, 0});
    EXPECT_EQ(DropDown(), nullptr);
}

TEST_F(UIPopupListTest, TheControllerMovesTheHighlightOfAListThatAnotherNodeOpened) {
    runtime::Node* opener = AddTarget({-200, 0, 0});
    UICamera::SethoveredObject(opener);
    list->keepValue = true;
    list->Set("two", false);
    list->Show();
    Frames();
    UICamera::SetcurrentScheme(UIEnum::eControlScheme::eController);
    for (const int32_t key : {runtime::Key::Down, runtime::Key::Down, runtime::Key::Up, runtime::Key::Up}) {
        UICamera::Notify(opener, "OnNavigate", key);
    }
    UICamera::Notify(opener, "OnClick");
    EXPECT_THAT(chosen, ElementsAre("one"));
}

TEST_F(UIPopupListTest, DataFollowsItsItemAndALabelShowsTheSelection) {
    auto* shown = root->Add<UIPopupList>();
    UILabel* label = (shown->textLabel = Add<UILabel>()).Get();
    shown->keepValue = true;
    shown->items = {"a", "b"};
    shown->AddItemData("c", 7);
    shown->RemoveItem("a");
    shown->SetValue("b");
    Frames();
    EXPECT_EQ(label->text(), "b") << "It was chosen before the list started.";
    shown->SetValue("c");
    EXPECT_EQ(shown->data(), runtime::Value(7));
    EXPECT_EQ(label->text(), "c");
    shown->RemoveItemByData(7);
    EXPECT_THAT(shown->items, ElementsAre("b"));
}

TEST_F(UIPopupListTest, ACallbackMayOpenAnotherListOrDestroyItsOwn) {
    UIPopupList* other = AddList({200, 100, 0});
    EventDelegate::SetCallback(list->onChange, [other](int32_t) {
        UIPopupList::Close();
        other->Show();
    });
    list->Show();
    Frames();
    list->OnClick();
    EXPECT_EQ(UIPopupList::current, other);

    EventDelegate::SetCallback(other->onChange, [other](int32_t) { runtime::Destroy(&other->GetNode()); });
    Frames();
    other->OnClick();
    Pause();
    EXPECT_FALSE(UIPopupList::isOpen() || DropDown());

    list->Show();
    runtime::Destroy(root);
    EXPECT_FALSE(UIPopupList::isOpen());
    EXPECT_THAT(log.Lines(), testing::IsEmpty());
}

TEST_F(UIPopupListTest, ADoubleClickOpensAListOf2DSpritesAndEscapeClosesIt) {
    auto* sprite = runtime::Make<runtime::Sprite>(runtime::Make<runtime::Texture2D>(8, 8), runtime::Rect{0, 0, 8, 8},
                                                  runtime::Vec2{});
    list->openOn = UIEnum::eOpenOn::eDoubleClick;
    list->position = UIEnum::ePositionType::eAbove;
    list->background2DSprite = list->highlight2DSprite = sprite;
    list->isAnimated = false;
    Tap({0, 100});
    EXPECT_EQ(DropDown(), nullptr);
    Tap({0, 100});
    ASSERT_NE(DropDown(), nullptr);
    EXPECT_EQ(DropDown()->GetBelow<UI2DSprite>()->sprite2D(), sprite);
    EXPECT_EQ(DropDown()->Transform().LocalPosition(), (runtime::Vec3{-50, 214, 0}));
    UICamera::Notify(&list->GetNode(), "OnKey", runtime::Key::Escape);
    EXPECT_EQ(DropDown(), nullptr);
}

}  // namespace
