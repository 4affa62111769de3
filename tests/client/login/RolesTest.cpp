/*
 * Follows one player from the login screen through the choice of a figure to the map, and checks
 * that the chosen figure is the one that arrives. Screen points are computed from world positions
 * through the role camera, so clicks and pixel counts follow the figures as they move. The
 * client's window is 320 by 180, and the conversion relies on that height.
 */
#include <gmock/gmock.h>

#include "lua_api/login/ActionController.h"
#include "lua_api/login/OriginSceneManager.h"
#include "render/camera/RenderSingleton.h"
#include "tests/client/world/WorldFixture.h"
#include "ui/text/UILabel.h"

namespace {

using RolesTest = WorldFixture;

TEST_F(RolesTest, TheFigureThatIsChosenInTheLoginSceneEntersTheMap) {
    Bake();
    options.openGl = true;
    options.width = 320, options.height = 180;
    PlayToLoginScreen();
    // Both flags are set before the click, because they decide what comes after "enter".
    RunLua("Roles.chosen, Opening.seen = false, true");
    ClickPart("LoginView.view", "enter");
    RunUntilLua("Roles.view and not LoginView.view");
    const auto story = [] { return PartNode("Roles.view", "story").Get<LightQz::UILabel>()->text(); };
    const auto runFastUntil = [this](const std::function<bool()>& condition) {
        RunUntil([&condition] {
            runtime::Time::Advance(0.1);
            return condition();
        });
    };
    runFastUntil([&story] { return story().find("lanterns") != std::string::npos; });

    // The first figure is still stepping forward, so this wish has to wait.
    OriginLoad::OriginSceneManager& manager = OriginLoad::OriginSceneManager::GetIns();
    // `WorldToScreen` counts y from the bottom and clicks count it from the top, so a y of 60
    // becomes 120. The 180 has to match `options.height`.
    const auto onScreen = [&manager](const runtime::Vec3& point) {
        const runtime::Vec3 screen = manager.GetActionController()->createRoleCamera->WorldToScreen(point);
        return runtime::Vec2{screen.x, 180 - screen.y};
    };
    const runtime::Vec2 figure =
        onScreen(runtime::Node::Find("guard/figure")->Transform().Position() + runtime::Vec3{0, 0.7f, 0});
    Click(static_cast<int32_t>(figure.x), static_cast<int32_t>(figure.y));
    // The marker and the story follow the click at once, although the figures themselves have yet
    // to change places.
    EXPECT_EQ(ScreenPoint(PartNode("Roles.view", "marker")), ScreenPoint(PartNode("Roles.view", "guard")));
    EXPECT_THAT(story(), testing::HasSubstr("pier"));
    const auto positionOf = [](const char* name) { return runtime::Node::Find(name)->Transform().Position(); };
    // The swap is over when the guard stands more than 1.59 in front of the wanderer along z and
    // the manager accepts a new choice.
    runFastUntil([&] {
        return positionOf("wanderer/figure").z - positionOf("guard/figure").z > 1.59f && manager.GetCanChangeRole();
    });
    const runtime::Vec3 guard = positionOf("guard/figure");
    const runtime::Vec2 coat = onScreen(guard + runtime::Vec3{0, 0.7f, 0});
    // A pixel counts if its red is more than twice its green: 100 against 49 does, 100 against 50
    // does not.
    EXPECT_GT(CountPixels(coat, 6, [](int red, int green, int) { return red > 2 * green; }), 40);
    // The lowest layer is left out of the main camera's mask while the login scene is up, and must
    // be back once the map is shown.
    EXPECT_EQ(LightQz::RenderSingleton::Inst->GetMainCamera()->cullingMask & 1, 0u);

    ClickPart("Roles.view", "begin");
    RunUntilLua("HudView.view and not Roles.view");
    EXPECT_EQ(Eval<std::string>("World.hero.suit .. ' ' .. World.hero.weapon"), "guard glaive");
    EXPECT_EQ(runtime::Node::Find("terrace"), nullptr);
    EXPECT_EQ(LightQz::RenderSingleton::Inst->GetMainCamera()->cullingMask & 1, 1u);
    // Quits before reading the errors, so that those raised during shutdown count as well.
    Quit();
    EXPECT_THAT(Errors(), testing::IsEmpty());
}

}  // namespace
