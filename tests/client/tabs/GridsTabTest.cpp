#include <gmock/gmock.h>

#include "runtime/input/Input.h"
#include "tests/support/ClientFixture.h"
#include "tests/support/UIFixture.h"
#include "ui/core/image/UISprite.h"
#include "ui/facade/UIResFacade.h"
#include "ui/text/UILabel.h"
#include "ui/widgets/list/MyMenuList.h"
#include "ui/widgets/list/MyUIGridItem.h"
#include "ui/widgets/tree/MyTreeRow.h"

class GridsTabTest : public ClientFixture {
protected:
    GridsTabTest() {
        Bake();
        PlayToTab("grids");
        RunUntil([] { return Items("bag").size() == 12 && Part("tree").ChildCount() > 0 && !Items("vault").empty(); });
        RunFrames(60);
        log.Clear();
    }

    static runtime::Node& Part(const std::string& name) { return PartNode("GalleryView.tab", name); }
    static std::vector<LightQz::MyUIGridItem*> Items(const std::string& list) {
        return Part(list).GetAllBelow<LightQz::MyUIGridItem>();
    }
    void ClickItem(const runtime::Component& item) {
        const runtime::Vec2 point = ScreenPoint(*item.GetNode().Child("body"));
        Click(static_cast<int32_t>(point.x), static_cast<int32_t>(point.y));
    }
    void ClickRow(const std::string& name) {
        for (const LightQz::MyTreeRow* row : Part("tree").GetAllBelow<LightQz::MyTreeRow>()) {
            if (row->Entry().name == name) {
                return ClickItem(*row);
            }
        }
        FAIL() << "No row shows " << name;
    }
};

TEST_F(GridsTabTest, TheTreeOpensAndTheLongListScrollsUntilTheTabCloses) {
    ClickRow("Highlands");
    ClickRow("Copper Mine");
    EXPECT_EQ(Part("chosen").Get<LightQz::UILabel>()->text(), "Copper Mine, Highlands");

    ClickPart("GalleryView.tab", "last");
    int32_t highest = 0;
    for (const LightQz::MyUIGridItem* item : Items("vault")) {
        highest = std::max(highest, item->sortIndex);
        EXPECT_EQ(item->GetNode().Child("body/number")->Get<LightQz::UILabel>()->text(),
                  std::to_string(item->sortIndex + 1));
    }
    EXPECT_EQ(highest, 99999);

    RunLua("GalleryView.Show('basics')");
    RunFrames(10);
    EXPECT_THAT(runtime::Loaded<LightQz::MyUIGridItem>(), testing::IsEmpty());
    EXPECT_THAT(log.Lines(), testing::IsEmpty());
}

TEST_F(GridsTabTest, TheLongListFollowsAFingerWhoseItemIsGone) {
    const runtime::Transform& view = Part("vault").Parent()->Transform();
    const runtime::Vec2 start = ScreenPoint(*Items("vault").at(0)->GetNode().Child("body"));
    const auto touch = [&](runtime::TouchPhase phase, float way) {
        runtime::Input::ReportTouch(0, phase, {start.x, static_cast<float>(runtime::Screen::Height()) - start.y + way});
        RunFrames(1);
    };
    touch(runtime::TouchPhase::Began, 0);
    for (const float way : {50, 100, 150, 200}) {
        touch(runtime::TouchPhase::Moved, way);
    }
    EXPECT_NEAR(view.LocalPosition().y, 150, 1);
    touch(runtime::TouchPhase::Moved, 100);
    EXPECT_NEAR(view.LocalPosition().y, 50, 1);
    touch(runtime::TouchPhase::Ended, 100);
    RunFrames(60);

    const float scrolled = view.LocalPosition().y;
    touch(runtime::TouchPhase::Began, 0);
    touch(runtime::TouchPhase::Moved, 50);
    for (const LightQz::MyUIGridItem* item : Items("vault")) {
        luaBridge::UIResFacade::DestroyObject(item->findId);
    }
    touch(runtime::TouchPhase::Moved, 100);
    touch(runtime::TouchPhase::Moved, 150);
    EXPECT_NEAR(view.LocalPosition().y, scrolled + 100, 1);
    touch(runtime::TouchPhase::Ended, 100);
}

TEST_F(GridsTabTest, TheMenuRefillsTheGridAndClosesOnAClickElsewhere) {
    const runtime::Ref<LightQz::MyMenuList> menu = Part("menu").Get<LightQz::MyMenuList>();
    ClickPart("GalleryView.tab", "amount");
    ASSERT_TRUE(menu->curState);
    EXPECT_NEAR(menu->BG->width(), 155, 1);
    EXPECT_NEAR(menu->BG->height(), 131, 1);
    ClickPart("GalleryView.tab", "amount");
    EXPECT_TRUE(menu->curState) << "A click on a trigger keeps it open.";
    ClickItem(*Items("entries").at(0));
    RunFrames(4);
    EXPECT_EQ(Items("bag").size(), 6u);
    EXPECT_FALSE(menu->GetNode().Active());

    RunLua(R"(Menu, h, i = luaBridge.UIBridge.MyMenuListBridge, GalleryView.tab.id, GalleryView.tab.parts.menu
              Menu.SetIsAutoCreatePos(h, i, true)
              Menu.DoAgainstMenuActive(h, i, 500, 720 - 60, 0))");
    EXPECT_NEAR(ScreenPoint(menu->GetNode()).x, 504, 0.5);
    EXPECT_NEAR(ScreenPoint(menu->GetNode()).y, 64, 0.5);
    Click(20, 700);
    EXPECT_FALSE(Eval<bool>("Menu.GetState(h, i)"));

    // The trigger is recognised by hovering, so the mouse must leave it before the press.
    ClickPart("GalleryView.tab", "amount");
    ASSERT_TRUE(menu->curState);
    const runtime::Vec2 other = ScreenPoint(Part("last"));
    runtime::Input::ReportMouse({other.x, static_cast<float>(runtime::Screen::Height()) - other.y});
    RunFrames(2);
    ClickPart("GalleryView.tab", "last");
    EXPECT_FALSE(menu->curState);
    EXPECT_THAT(log.Lines(), testing::IsEmpty());
}

TEST_F(GridsTabTest, EveryEntryOfTheMenuCanBeTappedOnAScreenWithMorePixelsThanTheUIHasUnits) {
    runtime::GraphicsDevice::Install(std::make_unique<ResizableScreen>());
    runtime::GraphicsDevice::Current().SetScreenSize(1920, 1080, false);
    RunFrames(5);
    const auto tap = [this](const runtime::Node& node) {
        const runtime::Vec2 point = ScreenPoint(node);
        for (const runtime::TouchPhase phase : {runtime::TouchPhase::Began, runtime::TouchPhase::Ended}) {
            runtime::Input::ReportTouch(0, phase, {point.x, 1080 - point.y});
            RunFrames(4);
        }
    };
    tap(Part("amount"));
    tap(*Items("entries").back()->GetNode().Child("body"));
    EXPECT_EQ(Items("bag").size(), 16u);
    runtime::GraphicsDevice::Install(nullptr);
}
