#include "objects/sound/video/VideoSingleton.h"

#include "runtime/graphics/Camera.h"
#include "runtime/video/VideoPlayer.h"
#include "tests/support/MovieWriter.h"
#include "tests/support/ObjectFixture.h"

using namespace LightQz;

namespace {

class VideoServiceTest : public ObjectFixture {
protected:
    static constexpr int kMovie = 10000001, kDamaged = 10000002;

    VideoServiceTest() {
        AddMovie(kMovie, "intro", MovieWriter{.frames = 5}.Write(root + "/intro.mp4"));
        AddMovie(kDamaged, "damaged", {1, 2, 3});
        AddService<VideoSingleton>().InitSingleton();
        Start();
    }
    void AddMovie(int id, const std::string& name, const std::vector<uint8_t>& file) {
        AddFile({.id = id, .name = name, .type = "video"},
                BundleWriter().Add(name + ".mp4", runtime::AssetKind::Video, file).Bytes());
    }
    static VideoSingleton& Videos() { return *VideoSingleton::Inst; }
    static bool CameraHasPlayer() {
        return RenderSingleton::Inst->GetMainCamera()->GetNode().Get<runtime::VideoPlayer>();
    }
};

TEST_F(VideoServiceTest, ALoopingVideoReportsEveryPassAndIsDestroyedAtItsLastEnd) {
    int passes = 0;
    const uint32_t handle = Videos().VideoCreate(
        kMovie, [&passes](EngineObject*) { ++passes; }, true, true);
    Videos().VideoSetVolume(handle, 0.5f);
    EXPECT_EQ(Videos().VideoGetVolume(handle), 0) << "It is not built yet.";
    FramesUntil([&] { return passes == 2; });
    EXPECT_TRUE(Videos().VideoIsPlaying(0));
    EXPECT_EQ(Videos().VideoGetVolume(handle), 1);

    Videos().VideoSetLooping(0, false);
    FramesUntil([&] { return passes == 3; });
    EXPECT_EQ(Registry()._GetObject(handle, true), nullptr);
    EXPECT_FALSE(CameraHasPlayer());
    EXPECT_TRUE(log.Lines().empty()) << log.Lines().front().text;
}

TEST_F(VideoServiceTest, AVideoThatIsDestroyedWhileItLoadsNeverPlays) {
    const uint32_t skipped = Videos().VideoCreate(kMovie, {}, true, true);
    Videos().VideoDestroy(skipped);
    EXPECT_EQ(Registry()._GetObject(skipped, true), nullptr);
    Frames(50);
    EXPECT_FALSE(CameraHasPlayer());
}

TEST_F(VideoServiceTest, AnEndCallbackMayDestroyItsVideoAndCreateTheNext) {
    uint32_t next = 0;
    Videos().VideoCreate(
        kMovie,
        [&next](EngineObject*) {
            Videos().VideoDestroy(0);
            next = Videos().VideoCreate(kMovie, {}, false, false);
        },
        true, true);
    FramesUntil([&] { return next != 0 && CameraHasPlayer(); });
    EXPECT_FALSE(Videos().VideoIsPlaying(next));
    Videos().VideoPlay(next);
    EXPECT_TRUE(Videos().VideoIsPlaying(next));

    const uint32_t damaged = Videos().VideoCreate(kDamaged, {}, true, false);
    FramesUntil([this] { return log.Contains("The asset damaged.mp4"); });
    EXPECT_FALSE(Videos().VideoIsPlaying(damaged));
}

}  // namespace
