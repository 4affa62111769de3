/*
 * Opens the hero tab of the gallery and presses its widgets, then checks the figure on its stage
 * by animation, bone heights, the node in its hand and pixels of the screen. The figures are named
 * by Lua expressions, so the same helpers read the hero of the tab and the one in the world. One
 * test closes the tab right after a choice, the other follows a choice back into the world.
 */
#include <gmock/gmock.h>

#include "tests/client/world/WorldFixture.h"

namespace {

class HeroTabTest : public WorldFixture {
protected:
    void OpenTheTab() {
        ClickPart("HudView.view", "widgets");
        // The tab and its hero are nil at first, so the `and` keeps the expression from indexing
        // nil.
        RunUntilLua("GalleryView.tab and GalleryView.tab.hero.ready");
        RunFrames(6);
    }
    static runtime::Node* Weapon(const std::string& actor) {
        // Null unless the hand has exactly one child, so an empty hand or one with two weapons
        // counts as holding none.
        runtime::Node& hand = *Display(actor).GetNode()->Child("bip001/body/arm_r/forearm_r/v_weapon_r");
        return hand.ChildCount() == 1 ? hand.ChildAt(0) : nullptr;
    }
    static bool Holds(const std::string& actor, const std::string& weapon) {
        return Weapon(actor) != nullptr && Weapon(actor)->Name().find(weapon) != std::string::npos;
    }
    int Animation() const { return Display(hero).GetCurAnim(); }

    // `hero` is built from `tab`, which therefore has to be declared first.
    const std::string tab = "GalleryView.tab", hero = tab + ".hero";
};

TEST_F(HeroTabTest, TheHeroTurnsActsAndMountsAndTheTabCanCloseAtAnyMoment) {
    constexpr int kStand = 1, kAttack = 2, kRide = 6, kRun = 7;
    Bake();
    PlayToTheWorld();
    OpenTheTab();
    const auto facing = [this] { return Display(hero).GetNode()->Transform().Forward(); };
    const runtime::Vec3 before = facing();
    const runtime::Vec2 photo = ScreenPoint(PartNode(tab, "photo"));
    // Both drags are compared with the direction before the first one, so the turns add up: 90
    // degrees give a cosine of 0, 180 degrees give -1.
    for (const float cosine : {0, -1}) {  // One degree for each pixel.
        Touch(runtime::TouchPhase::Began, photo);
        Touch(runtime::TouchPhase::Moved, photo + runtime::Vec2{90, 0});
        Touch(runtime::TouchPhase::Ended, photo + runtime::Vec2{90, 0});
        EXPECT_NEAR(Dot(facing(), before), cosine, 0.02f);
    }

    // The attack interrupts the run and must lead back to it, not to standing.
    ClickPart(tab, "run");
    ClickPart(tab, "attack");
    EXPECT_EQ(Animation(), kAttack);
    RunFrames(60);
    EXPECT_EQ(Animation(), kRun);

    const runtime::Transform& pelvis = Display(hero).GetNode()->Child("bip001")->Transform();
    ClickPart(tab, "stand");
    ClickPart(tab, "stag");
    // The ride animation alone is not enough: the pelvis must also have dropped to its seat before
    // its height in the world is measured.
    RunUntil([&] { return Animation() == kRide && pelvis.LocalPosition().y < 0.1f; });
    EXPECT_NEAR(pelvis.Position().y, 1.35f, 0.05f);
    ClickPart(tab, "attack");
    EXPECT_EQ(Animation(), kAttack);
    RunUntil([&] { return Animation() == kRide && pelvis.Position().y > 1.3f; });
    ClickPart(tab, "foot");
    RunFrames(20);
    EXPECT_EQ(Animation(), kStand);
    EXPECT_NEAR(pelvis.Position().y, 0.8f, 0.05f);

    for (const char* part : {"stag", "guard", "staff"}) {
        ClickPart(tab, part);
        // Closing and reopening happen in one Lua chunk right after the click, so what the click
        // has started may still be under way.
        RunLua("GalleryView.Show('hero') GalleryView.Show('basics') GalleryView.Show('hero')");
        RunUntilLua(tab);
        RunFrames(2);
    }
    // Quitting first lets errors of the shutdown count too.
    Quit();
    EXPECT_THAT(Errors(), testing::IsEmpty());
}

TEST_F(HeroTabTest, SuitAndWeaponShowOnTheStageAndThenInTheWorld) {
    Bake();
    options.openGl = true;
    options.width = 320, options.height = 180;
    PlayToTheWorld();
    OpenTheTab();
    const runtime::Vec2 photo = ScreenPoint(PartNode(tab, "photo"));
    EXPECT_GT(CountPixels(photo, 40, IsCoatBlue), 200);
    RunUntil([&] { return Holds(hero, "sword"); });

    ClickPart(tab, "hermit");
    ClickPart(tab, "staff");
    RunUntil([&] { return CountPixels(photo, 40, IsCoatBlue) < 10 && Holds(hero, "staff"); });
    // No pixel can count as both robe and coat: this needs green above blue by more than 40,
    // `IsCoatBlue` the reverse.
    const auto isRobeGreen = [](int red, int green, int blue) { return green > red + 25 && green > blue + 40; };
    EXPECT_GT(CountPixels(photo, 40, isRobeGreen), 200);

    ClickPart("GalleryView.view", "back");
    RunUntilLua("HudView.view");
    const runtime::Vec2 chest = WorldPoint(PositionOf("World.hero") + runtime::Vec3{0, 1, 0});
    RunUntil([&] { return CountPixels(chest, 4, IsCoatBlue) == 0 && Holds("World.hero", "staff"); });
    EXPECT_THAT(Errors(), testing::IsEmpty());
}

}  // namespace
