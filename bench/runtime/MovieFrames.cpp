// The main thread's CPU time for each frame of a 720p movie that plays into a texture at 60 frames a second, and for
// starting a sound of three minutes that has not been decoded.

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <thread>

#include "bench/ThreadTime.h"
#include "runtime/frame/FrameLoop.h"
#include "runtime/gl/GlDevice.h"
#include "runtime/scene/Node.h"
#include "runtime/sound/SoundDevice.h"
#include "runtime/video/VideoPlayer.h"
#include "tests/support/MovieWriter.h"

using namespace runtime;

namespace {

// Runs the work once and returns the difference of the thread's clock around it, so what other
// threads do meanwhile does not count.
template <class Work>
double Milliseconds(Work work) {
    const double start = ThreadMilliseconds();
    work();
    return ThreadMilliseconds() - start;
}

}  // namespace

int main() {
    GraphicsDevice::Install(MakeGlDevice({64, 64, "", false}));
    SoundDevice::OpenLoopback(48000);
    const std::string path = (std::filesystem::temp_directory_path() / "bench-movie.mp4").string();
    VideoPlayer& player = *Node::Create("Screen")->Add<VideoPlayer>();
    player.SetClip(VideoClip::FromFile(MovieWriter{.frames = 100, .width = 1280, .height = 720}.Write(path)));
    // The path is gone from here on, so the clip has to play from what FromFile took hold of.
    std::filesystem::remove(path);
    player.renderMode = VideoRenderMode::RenderTexture;
    player.targetTexture = Make<RenderTexture>(1280, 720, false);
    Blit(Texture2D::White(), player.targetTexture.Get());  // This compiles the shader.
    // Reading the texture back needs the result of the blit, so that work is over before the first
    // measured frame.
    player.targetTexture->ToImage();

    std::vector<double> frames;
    // The pause lies outside the measured call. It lets the movie move on in real time, so 100
    // movie frames give roughly as many entries.
    for (player.Play(); player.IsPlaying();) {
        frames.push_back(Milliseconds(&FrameLoop::Frame));
        std::this_thread::sleep_for(std::chrono::milliseconds(16));
    }
    // Both figures below rely on the sorted order: the last entry is the longest, and with 100
    // entries index 90 has nine tenths of them before it.
    std::ranges::sort(frames);
    std::printf("720p movie: the longest frame takes %.1f ms, and nine in ten at most %.1f ms\n", frames.back(),
                frames[frames.size() * 9 / 10]);
    // Checks that a picture really reached the texture, near either the first or the last rows.
    // Only this decides the exit code, while the times are just printed.
    const bool lit =
        player.targetTexture->ToImage().At(640, 700)[1] > 100 || player.targetTexture->ToImage().At(640, 20)[1] > 100;

    const std::shared_ptr<Sound> music = Sound::FromFile(ToneFile(300, 180));
    Voice voice;
    // Play is timed before Load is called on the sound. Load itself falls between the two
    // measurements and is in neither.
    std::printf("starting a sound: %.3f ms\n", Milliseconds([&] { voice.Play(music); }));
    music->Load();
    std::printf("passing its samples to the device: %.1f ms\n", Milliseconds(&Voice::UpdateAll));
    FrameLoop::Reset();
    SoundDevice::Close();
    GraphicsDevice::Install(nullptr);
    return lit ? 0 : 1;
}
