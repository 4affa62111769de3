// The longest frame of the engine, without drawing, while the hero runs across a map of 5,000 entities.

#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>

#include "bench/ThreadTime.h"
#include "tests/support/MapFixture.h"
#include "tests/support/ScatteredScene.h"

namespace {

using MapRun = MapFixture;

TEST_F(MapRun, NoFrameTakesLongerThanItsShareOfASecond) {
    SceneFile file = ScatteredScene(5000, kStone);
    file.SetCamera();
    file.SetLightMap(kLightMap);
    AddMap(1, file);
    Start();
    Enter(1, {20, 0, 20});
    LightQz::DisplayObjectQz& hero = ReadyDisplay(kHero, {20, 20});
    engine->SetVIPObject(hero.GetDisplayHandle());
    hero.GotoPath(std::vector<runtime::Vec3>{{190, 0, 190}}, 6, 0);

    std::vector<double> frames;
    for (runtime::Vec3 at; at.x < 189 && frames.size() < 10000; hero.GetPosValue(at)) {
        const double start = ThreadMilliseconds();
        Frames(1, 1 / 60.0);
        frames.push_back(ThreadMilliseconds() - start);
    }
    std::ranges::sort(frames);
    std::printf("%zu frames with %d entities in view at the end: the median takes %.2f ms, the longest %.2f ms\n",
                frames.size(), Scenes().GetActiveObjectCount(), frames[frames.size() / 2], frames.back());
    EXPECT_LT(frames.size(), 10000u);
    EXPECT_LT(frames.back(), 1000 / 60.0);
}

}  // namespace

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("map-run-" + std::to_string(getpid()));
    runtime::Files::SetFolders(folder.string(), folder.string());
    const int result = RUN_ALL_TESTS();
    std::filesystem::remove_all(folder);
    return result;
}
