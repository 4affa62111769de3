/*
 * Runs the photo stage from Lua and checks in C++ what reaches the widget, the scene node and the
 * display registry. A display is created by script, put on an active stage either directly or on
 * an anchor, and looked at only after enough frames have passed for it to show.
 */
#include <gmock/gmock.h>

#include "runtime/graphics/Texture.h"
#include "tests/lua_api/engine/display/DisplayBridgeFixture.h"
#include "ui/core/image/UITexture.h"
#include "ui/facade/TemplateBinder.h"
#include "ui/facade/UIResFacade.h"

namespace luaBridge {
namespace {

class PhotoBridgeTest : public DisplayBridgeFixture {
protected:
    PhotoBridgeTest() {
        // Both rows are equal, and the tests use stage 1. The 1_2_3 at the start of the placement
        // cell is the position (1, 2, 3) at which the hero is expected.
        catalogue.AddTable(
            "photostage", "isiibsssss",
            std::vector<CataloguePack::Cells>(2, {"0", "stage", "32", "48", "1", "", "", "1_2_3_0_0_0_1_0", "", ""}));
        Start();
        lua->Run("P, A = luaBridge.manager.PhotoBridgeManager, luaBridge.manager.EmptyDisplayObjectBridge");
    }
    // The facade is shared by the whole process, so the cell that a test registers would otherwise
    // outlive its nodes.
    ~PhotoBridgeTest() override { UIResFacade::Reset(); }
};

TEST_F(PhotoBridgeTest, AWidgetShowsTheStageUntilTheStageEnds) {
    runtime::Node* view = runtime::Node::Create("view");
    auto* widget = runtime::Node::Create("picture", view)->Add<LightQz::UITexture>();
    ZUroz::TemplateVariable& variable = view->Add<ZUroz::TemplateBinder>()->Variables.emplace_back();
    variable.Id = 1;
    variable.gObj = &widget->GetNode();
    variable.TypeName = "UITexture";
    lua->Run("view = " + std::to_string(UIResFacade::inst()->CreateCellBySceneNode(*view)));

    lua->Run(R"(
        hero = Create(1)
        P.ActiveStage(1)
        D.SetDisplayObject(1, hero, 0)
        luaBridge.UIBridge.UITextureBridge.SetMainTextureByPhoto(view, 1, 1)
    )");
    const LightQz::DisplayObjectQz& hero = *Registry().GetDisplayObject(lua->Eval<uint32_t>("hero"));
    FramesUntil([&hero] { return hero.IsShowing(); });
    EXPECT_EQ(hero.GetNode()->Layer(), 9);
    EXPECT_EQ(hero.GetNode()->Transform().Position(), (runtime::Vec3{1, 2, 3}));
    ASSERT_EQ(widget->GetMainTexture(), engine->GetPhotoTarget(1));
    EXPECT_EQ(widget->GetMainTexture()->Width(), lua->Eval<int>("P.GetWidth(1)"));

    // Only variable 1 is bound in the view. Asking for variable 2 raises an error before the stage
    // ends, so the world type is still 4.
    EXPECT_NE(lua->ErrorOf("P.DeactiveStage(1, view, 2)"), "");
    EXPECT_EQ(lua->Eval<int>("P.GetStageWorldType(1)"), 4);
    lua->Run("P.DeactiveStage(1, view, 1)");
    EXPECT_EQ(widget->GetMainTexture(), nullptr);
    // An unknown view, 404, does not keep the stage from ending: the world type changes to 33.
    lua->Run("P.ActiveStage(1); P.DeactiveStage(1, 404, 1)");
    EXPECT_EQ(lua->Eval<int>("P.GetStageWorldType(1)"), 33);
}

TEST_F(PhotoBridgeTest, AnAnchorCarriesOneDisplayAndStandsOnAPlace) {
    lua->Run(R"(
        anchor = E.CreateEmptyDisplayObject(0, {0, 0, 0}, {0, 0, 0}, 1)
        P.ActiveStage(1)
        P.SetEmptyDisplayObject(1, anchor, 0)
        hero = A.AttachDisplayObject(anchor, 1, 0, 1, 0, 0, 0, 0, 1)
    )");
    // The anchor is taken and 99 is no anchor; both calls answer 0 instead of raising an error.
    EXPECT_EQ(lua->Eval<int>("A.AttachDisplayObject(anchor, 2, 0, 0, 0, 0, 0, 0, 1)"), 0);
    EXPECT_EQ(lua->Eval<int>("A.AttachDisplayObject(99, 2, 0, 0, 0, 0, 0, 0, 1)"), 0);
    const LightQz::DisplayObjectQz& hero = *Registry().GetDisplayObject(lua->Eval<uint32_t>("hero"));
    FramesUntil([&hero] { return hero.IsShowing(); });
    // The stage position (1, 2, 3) plus the attachment offset (0, 1, 0) gives (1, 3, 3).
    EXPECT_EQ(hero.GetNode()->Transform().Position(), (runtime::Vec3{1, 3, 3}));
    EXPECT_EQ(hero.GetNode()->Layer(), 9);
    lua->Run("A.RemoveAttachedDisplayObject(anchor)");
    EXPECT_EQ(Registry().DisplayObjectQzNums(), 0);
}

}  // namespace
}  // namespace luaBridge
