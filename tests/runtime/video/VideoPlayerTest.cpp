/*
 * Plays small movies written by MovieWriter and checks the pictures, the sound and what a camera
 * draws. Decoding takes real time while the player follows the frozen clock, so the fixture keeps
 * the two apart: Frame advances the clock and runs one frame, and Settle runs frames at a
 * standstill until a condition holds. The movie's frames differ in their grey, by which Shows
 * recognises the one on display.
 */
#include "runtime/video/VideoPlayer.h"

#include <chrono>
#include <thread>

#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "tests/support/GlFixture.h"
#include "tests/support/Loopback.h"
#include "tests/support/MovieWriter.h"

using namespace runtime;

namespace {

class VideoThreadsTest : public GlFixture {
protected:
    VideoThreadsTest() {
        Time::Freeze(0);
        player->passEnded.Add([this](VideoPlayer&) { ++passes; });
    }
    ~VideoThreadsTest() override { Time::Thaw(); }

    static void Frame(double seconds) {
        Time::Advance(seconds);
        FrameLoop::Frame();
    }
    /// Runs frames in which no time passes, so that the decoders can catch up.
    template <class Condition>
    static bool Settle(Condition condition) {
        // Gives up after 20000 rounds of at least a millisecond, so a condition that never comes
        // true fails the test instead of hanging it.
        for (int i = 0; i < 20000 && !condition(); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Frame(0);
        }
        return condition();
    }
    bool Shows(int index) const {
        const Texture2D* picture = player->Picture();
        // There may be no picture yet. The tolerance of 0.025 is about 6 of 255 steps of
        // brightness.
        return picture != nullptr &&
               std::abs(picture->Pixel(4, picture->Height() - 4).g - MovieWriter::Grey(index)) < 0.025f;
    }

    const std::string path = Files::PersistentFolder() + "/a: movie.mp4";
    const Ref<VideoPlayer> player = Node::Create("Screen")->Add<VideoPlayer>();
    int passes = 0;
    Log::Capture log;
};

TEST_F(VideoThreadsTest, EveryFrameComesAtItsTimeAndEachPassEnds) {
    MovieWriter().Write(path);
    player->SetUrl(path);
    player->looping = true;
    player->Play();
    for (int pass = 0; pass < 2; ++pass) {
        for (int index = 0; index < 10; ++index) {
            ASSERT_TRUE(Settle([&] { return Shows(index); })) << pass << " " << index;
            EXPECT_EQ(passes, pass);
            // Set before the last frame runs out, since looping decides what happens there: the
            // first pass starts over and the second stops the player.
            player->looping = pass == 0;
            // One frame lasts 0.04 seconds, so ten of them make a pass of 0.4 seconds.
            Frame(0.04);
        }
        ASSERT_TRUE(Settle([&] { return passes == pass + 1; }));
        EXPECT_EQ(player->IsPlaying(), pass == 0);
    }
    EXPECT_TRUE(log.Lines().empty());
}

TEST_F(VideoThreadsTest, TheSoundTrackIsHeardAndPauses) {
    // Each step moves the game on by 20 ms but sleeps for 2 ms, which gives the decoder real time
    // to deliver.
    Loopback ears([] {
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        Frame(0.02);
    });
    player->SetClip(VideoClip::FromFile(MovieWriter{.frames = 50}.Write(path)));
    player->Play();
    ASSERT_TRUE(Settle([&] { return Shows(0); }));
    const Heard full = ears.Listen();
    EXPECT_NEAR(full.frequency, 500, 10);
    player->volume = 0.5f;
    EXPECT_NEAR(ears.Listen().Level() / full.Level(), 0.5, 0.03);
    player->Pause();
    // Listening runs further frames, so the equal time below shows that a paused player ignores
    // the moving clock.
    const double time = player->Time();
    EXPECT_TRUE(ears.Listen().Silent());
    EXPECT_EQ(player->Time(), time);
    player->Play();
    EXPECT_FALSE(ears.Listen().Silent());
    player->Stop();
    EXPECT_TRUE(ears.Listen().Silent());
}

TEST_F(VideoThreadsTest, ThePictureIsDrawnUprightBeforeOrBehindTheScene) {
    Camera& camera = *player->GetNode().Add<Camera>();
    camera.clearFlags = ClearFlags::Color;
    camera.background = {0, 0, 1, 1};
    MovieWriter{.width = 64, .withSound = false}.Write(path);
    player->SetUrl(path);
    player->Play();
    ASSERT_TRUE(Settle([&] { return Shows(0); }));

    Mesh* square = Square();
    square->SetTriangles({0, 2, 1, 0, 3, 2});
    for (const VideoRenderMode mode : {VideoRenderMode::CameraNearPlane, VideoRenderMode::CameraFarPlane}) {
        player->renderMode = mode;
        Node& thing = *Node::Create("Thing");
        thing.Transform().SetPosition({0, 0, 10});
        thing.Add<MeshFilter>()->SetSharedMesh(square);
        thing.Add<MeshRenderer>()->SetSharedMaterial(Colored("Unlit/Color", {1, 0, 0, 1}));
        camera.Render();
        // The movie is grey near its top and has no green near its bottom, so an upside-down
        // picture would fail these two checks.
        EXPECT_NEAR(Seen(4, 20).g, MovieWriter::Grey(0), 0.025);
        EXPECT_NEAR(Seen(4, 12).g, 0, 0.025);
        ExpectNear(Seen(4, 30), camera.background);  // The picture is half as high as the screen.
        // In the middle the red square hides a picture on the far plane and is hidden by one on
        // the near plane.
        EXPECT_EQ(Seen().r > 0.9f, mode == VideoRenderMode::CameraFarPlane);
        EXPECT_EQ(camera.clearFlags, ClearFlags::Color);
    }
    Destroy(player.Get());
    camera.Render();
    ExpectNear(Seen(4, 20), camera.background);
}

TEST_F(VideoThreadsTest, PlayersBehindOneSceneLeaveTheCameraAsItWas) {
    Camera& camera = *player->GetNode().Add<Camera>();
    camera.clearFlags = ClearFlags::Color;
    auto* second = player->GetNode().Add<VideoPlayer>();
    MovieWriter{.withSound = false}.Write(path);
    for (VideoPlayer* each : {player.Get(), second}) {
        each->renderMode = VideoRenderMode::CameraFarPlane;
        each->SetUrl(path);
        each->Play();
    }
    ASSERT_TRUE(Settle([&] { return player->Picture() != nullptr && second->Picture() != nullptr; }));
    // Renders with both players, then with the second alone, and after the loop with none. The
    // camera's own flags must be back after every step.
    for (VideoPlayer* next : {player.Get(), second}) {
        camera.Render();
        EXPECT_EQ(camera.clearFlags, ClearFlags::Color);
        next->Stop();
    }
    camera.Render();
    EXPECT_EQ(camera.clearFlags, ClearFlags::Color);
}

TEST_F(VideoThreadsTest, EachHandlerMayDestroyThePlayer) {
    std::vector<uint8_t> movie = MovieWriter{.frames = 1}.Write(path);
    for (const auto event : {&VideoPlayer::prepared, &VideoPlayer::passEnded, &VideoPlayer::failed}) {
        if (event == &VideoPlayer::failed) {
            // Only a damaged movie raises failed. The event comes last in the list because the
            // movie stays cut from here on.
            movie.resize(movie.size() / 2);
        }
        const Ref<VideoPlayer> doomed = Node::Create("Doomed")->Add<VideoPlayer>();
        doomed->SetClip(VideoClip::FromFile(movie));
        ((*doomed).*event).Add([](VideoPlayer& self) { Destroy(&self.GetNode()); });
        doomed->Play();
        EXPECT_TRUE(Settle([&] {
            // Settle itself lets no time pass, but passEnded comes only when the movie's time has
            // run out. The reference turns empty once the node and its player are destroyed.
            Time::Advance(0.01);
            return !doomed;
        }));
    }
    EXPECT_TRUE(log.Contains("cannot be played"));
}

TEST_F(VideoThreadsTest, AMovieWithADamagedIndexEndsSoon) {
    const std::vector<uint8_t> movie = MovieWriter{.withSound = false}.Write(path);
    const struct {
        std::string_view table;
        int offset;
        uint8_t value;
    } damages[] = {{"stts", 16, 1},      // A frame lasts for minutes.
                   {"stco", 12, 255}};  // The frames are 4 GB behind the start.
    for (const auto& [table, offset, value] : damages) {
        std::vector<uint8_t> damaged = movie;
        // The offset counts from the table's name. In stts, byte 16 is the highest of the first
        // frame duration, so 1 adds 1 << 24 = 16777216 ticks; in stco, byte 12 is the highest of
        // the first chunk's position.
        std::ranges::search(damaged, table).begin()[offset] = value;
        player->SetClip(VideoClip::FromFile(damaged));
        player->Play();
        // Twenty rounds pass twenty seconds of playing time, so the player has to give up by
        // itself and not wait for the damaged frame.
        for (int i = 0; i < 20 && player->IsPlaying(); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            Frame(1);
        }
        EXPECT_FALSE(player->IsPlaying()) << table;
    }
}

TEST_F(VideoThreadsTest, APlaylistCannotMakeThePlayerReadAnotherFile) {
    MovieWriter().Write(Files::PersistentFolder() + "/other.mp4");
    Files::WriteText(path, "ffconcat version 1.0\nfile other.mp4\n");
    EXPECT_THROW(VideoClip::FromFile(Files::Read(path)), ParseError);
    player->SetUrl(path);
    player->Play();
    // No time passes here, so if the other movie had been opened, the player would still be
    // playing.
    EXPECT_TRUE(Settle([&] { return !player->IsPlaying(); }));
    EXPECT_EQ(passes, 0);
}

}  // namespace
