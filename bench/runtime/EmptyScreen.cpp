// The processor time of the whole process, with the threads of the software renderer, for a frame in which nothing is
// drawn. The floor only clears the colours of the screen.

#include <GLES3/gl3.h>

#include <algorithm>
#include <cstdio>
#include <ctime>

#include "runtime/frame/FrameLoop.h"
#include "runtime/gl/GlDevice.h"

using namespace runtime;

namespace {

constexpr double kLimit = 1.25;

double ProcessMicroseconds() {
    timespec time{};
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e6 + double(time.tv_nsec) / 1e3;
}

Camera* NewCamera(ClearFlags clearFlags) {
    Camera* camera = Node::Create("Camera")->Add<Camera>();
    camera->clearFlags = clearFlags;
    return camera;
}

}  // namespace

int main() {
    GraphicsDevice::Install(MakeGlDevice({1280, 720, "", false}));
    NewCamera(ClearFlags::Color);
    NewCamera(ClearFlags::Depth)->depth = 1;  // Like the camera of the widgets, it draws over the first one.

    const auto timeOf = [](auto frame) {
        constexpr int kFrames = 50;
        const double start = ProcessMicroseconds();
        for (int i = 0; i < kFrames; ++i) {
            frame();
            glFinish();
        }
        return (ProcessMicroseconds() - start) / kFrames;
    };
    double best = 1e9, floor = 1e9;
    for (int round = 0; round < 100 && (round < 10 || best > kLimit * floor); ++round) {
        best = std::min(best, timeOf(&FrameLoop::Frame));
        floor = std::min(floor, timeOf([] { glClear(GL_COLOR_BUFFER_BIT); }));
    }
    std::printf("An empty frame: %.0f us, %.2f times the floor of %.0f us (at most %.2f)\n", best, best / floor, floor,
                kLimit);
    GraphicsDevice::Install(nullptr);
    return best <= kLimit * floor ? 0 : 1;
}
