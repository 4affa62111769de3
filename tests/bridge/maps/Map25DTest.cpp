// Game type 1: figures with 3D bodies on a 2D map.

#include <gmock/gmock.h>

#include "scene/world2d/SceneSingleton2D.h"
#include "tests/support/MapFixture.h"
#include "tests/support/SceneWriter2D.h"

namespace {

using namespace LightQz;

class Map25DTest : public MapFixture {
protected:
    // Set in the constructor, so that the value is in place before any test starts the engine.
    Map25DTest() { GlobalConfig::s_GameType = 1; }
};

TEST_F(Map25DTest, AModelStandsOnA2DMap) {
    SceneFile2D file{.entities = {{.resID = kBlade, .position = {30, 30}, .size = {4, 4}}}};
    file.SetGrid([](int x, int) { return x == 40; });
    AddMap(1, file).uTerrainResID = kBlade;
    Start();
    ASSERT_NE(SceneSingleton2D::Inst2D(), nullptr);
    engine->GoToMap(1, kMiddle);
    FramesUntil([this] { return engine->IsLoaded(1); });
    // The wall fills the cells from x = 40 to 41. Positions here use x and z for the ground, while
    // the map file gives x and y.
    EXPECT_FALSE(Scenes().CanArriveByPos({40.5f, 0, 5}));
    EXPECT_TRUE(Scenes().CanArriveByPos({41.5f, 0, 5}));

    DisplayObjectQz& hero = ReadyDisplay(kHero, {34, 32});
    engine->SetVIPObject(hero.GetDisplayHandle());
    Frames(3);
    runtime::Vec3 at;
    hero.GetPosValue(at);
    EXPECT_EQ(at, (runtime::Vec3{34, 0, 32}));
    // The hero is still the followed object when its map goes away, and the frames afterwards must
    // cope with that.
    engine->UnloadCurrentScene();
    Frames(3);
    EXPECT_THAT(Errors(), testing::IsEmpty());
}

}  // namespace
