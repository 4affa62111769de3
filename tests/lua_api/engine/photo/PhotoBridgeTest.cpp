#include <gmock/gmock.h>

#include "objects/photo/PhotoSingleton.h"
#include "runtime/graphics/Texture.h"
#include "tests/lua_api/engine/display/DisplayBridgeFixture.h"
#include "ui/core/image/UITexture.h"
#include "ui/facade/TemplateBinder.h"
#include "ui/facade/UIResFacade.h"

namespace luaBridge {
namespace {

using LightQz::PhotoSingleton;

class PhotoBridgeTest : public DisplayBridgeFixture {
protected:
    PhotoBridgeTest() {
        catalogue.AddTable(
            "photostage", "isiibsssss",
            std::vector<CataloguePack::Cells>(2, {"0", "stage", "32", "48", "1", "", "", "1_2_3_0_0_0_1_0", "", ""}));
        Start();
        lua->Run("P, A = luaBridge.manager.PhotoBridgeManager, luaBridge.manager.EmptyDisplayObjectBridge");
    }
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

    EXPECT_NE(lua->ErrorOf("P.DeactiveStage(1, view, 2)"), "");
    EXPECT_EQ(lua->Eval<int>("P.GetStageWorldType(1)"), 4);
    lua->Run("P.DeactiveStage(1, view, 1)");
    EXPECT_EQ(widget->GetMainTexture(), nullptr);
    lua->Run("P.ActiveStage(1); P.DeactiveStage(1, 404, 1)");
    EXPECT_EQ(lua->Eval<int>("P.GetStageWorldType(1)"), 33);
}

TEST_F(PhotoBridgeTest, EveryFunctionSurvivesWrongArguments) {
    lua->Run(R"(
        Create(1)
        E.CreateEmptyDisplayObject(0, {0, 0, 0}, {0, 0, 0}, 1)
        local values = {0, 1, -1, 2147483647, -2147483648, 0 / 0, 1 / 0, "spark", {1, 2, 3}, true}
        function Attack(bridge)
            for _, call in pairs(bridge) do
                for _, first in ipairs(values) do
                    for _, second in ipairs(values) do
                        for _, rest in ipairs(values) do
                            P.ActiveStage(1)
                            pcall(call, first, second, rest, rest, rest, rest, rest, rest, rest)
                        end
                    end
                end
            end
        end
    )");
    for (const char* bridge : {"P", "A"}) {
        lua->Run(std::string("Attack(") + bridge + ")");
        Frames(20);
    }
    for (const runtime::LogLine& line : log.Lines()) {
        EXPECT_NE(line.level, runtime::LogLevel::Exception) << line.text;
    }
}

}  // namespace
}  // namespace luaBridge
