// The longest frame of the engine, without drawing, while the hero runs across a map of 5,000 entities; and entering a
// map of 64,000 entities against one of 16,000.

#include <algorithm>
#include <cstdio>

#include "bench/Ratio.h"
#include "bench/TemporaryFolder.h"
#include "bench/ThreadTime.h"
#include "tests/support/MapFixture.h"
#include "tests/support/ScatteredScene.h"

namespace {

class MapRun : public MapFixture {
protected:
    void AddScatteredMap(int mapId, int entities) {
        SceneFile file = ScatteredScene(entities, kStone);
        file.SetCamera();
        file.SetLightMap(kLightMap);
        AddMap(mapId, file);
    }
};

TEST_F(MapRun, NoFrameTakesLongerThanItsShareOfASecond) {
    AddScatteredMap(1, 5000);
    Start();
    Enter(1, {20, 0, 20});
    LightQz::DisplayObjectQz& hero = ReadyDisplay(kHero, {20, 20});
    engine->SetVIPObject(hero.GetDisplayHandle());
    hero.GotoPath(std::vector<runtime::Vec3>{{190, 0, 190}}, 6, 0);

    std::vector<double> frames;
    // The position is read after each frame. The loop stops one unit short of the target at 190,
    // and the cap of 10,000 frames ends it if the hero never gets there.
    for (runtime::Vec3 at; at.x < 189 && frames.size() < 10000; hero.GetPosValue(at)) {
        const double start = ThreadMilliseconds();
        Frames(1, 1 / 60.0);
        frames.push_back(ThreadMilliseconds() - start);
    }
    // Sorting puts the median in the middle and the longest frame at the back.
    std::ranges::sort(frames);
    std::printf("%zu frames with %d entities in view at the end: the median takes %.2f ms, the longest %.2f ms\n",
                frames.size(), Scenes().GetActiveObjectCount(), frames[frames.size() / 2], frames.back());
    // Fails if the cap ended the run instead of the hero's arrival.
    EXPECT_LT(frames.size(), 10000u);
    EXPECT_LT(frames.back(), 1000 / 60.0);
}

TEST_F(MapRun, EnteringTakesTimeInProportionToTheEntities) {
    // The small map is where each turn returns to, so that the next one again enters from there.
    AddScatteredMap(1, 100);
    AddScatteredMap(2, 16000);
    AddScatteredMap(3, 64000);
    Start();
    // The result leaves the map again, outside the measured time.
    const auto enter = [this](int mapId) {
        Enter(mapId, {20, 0, 20});
        return runtime::ScopeExit([this] { Enter(1, {20, 0, 20}); });
    };
    // Four times the entities should take about four times as long. The limit of 6 leaves half as
    // much again for noise, while quadratic growth would give 16.
    EXPECT_TRUE(WithinRatio(
        "entering a map of 64,000 entities", 6, [&] { return enter(3); }, [&] { return enter(2); }));
}

}  // namespace

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    // Declared before the tests run, so that the folders are set for them and deleted only after
    // the last one.
    const TemporaryFolder folder;
    return RUN_ALL_TESTS();
}
