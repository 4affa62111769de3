#include <algorithm>
#include <cstdio>
#include <string>

#include "client/FirstScene.h"
#include "client/Options.h"
#include "kernel/config/GlobalConfig.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Errors.h"
#include "runtime/frame/FrameLoop.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/graphics/gl/GlDevice.h"
#include "runtime/platform/Files.h"
#include "runtime/screen/ScreenCanvas.h"

using namespace runtime;

namespace {

/// Throws ApplicationError when the picture is blank or shows what is drawn in place of missing shaders.
void Check(const std::string& file) {
    const Image picture = DecodeImage(Files::Read(file));
    const uint8_t* first = picture.At(0, 0);
    std::size_t different = 0, missing = 0;
    for (std::size_t i = 0; i < picture.pixels.size(); i += 4) {
        const uint8_t* pixel = &picture.pixels[i];
        int distance = 0;
        for (int part = 0; part < 3; ++part) {
            distance = std::max(distance, std::abs(pixel[part] - first[part]));
        }
        different += distance > 24;
        missing += pixel[0] > 250 && pixel[1] < 5 && pixel[2] > 250;
    }
    const std::size_t tenth = picture.pixels.size() / 40;
    if (different < tenth) {
        throw ApplicationError(file + " shows next to nothing.");
    }
    if (missing > tenth / 100) {
        throw ApplicationError(file + " shows something without its shader.");
    }
}

void Play(const Options& options) {
    if (!options.content.empty()) {
        if (!Files::FolderExists(options.content)) {
            throw ApplicationError("There is no folder " + options.content + ".");
        }
        Files::SetFolders("", options.content);
    }
    GraphicsDevice::Install(MakeGlDevice({options.width, options.height, "Client", !options.headless}));

    // Counted frames that nobody watches take no time, and every run draws the same.
    const bool stepped = options.headless && options.frames > 0;
    if (stepped) {
        Time::Freeze();
    } else {
        LightQz::GlobalConfig::SetTargetFPS(60);
    }
    LoadFirstScene();
    for (int32_t frame = 0; FrameLoop::Running() && (options.frames == 0 || frame < options.frames); ++frame) {
        FrameLoop::Frame();
        if (stepped) {
            Time::Advance(1.0 / 60);
        }
    }
    if (!options.shot.empty()) {
        Camera::RenderAll();  // once more: a window keeps no picture that it has shown
        ScreenCanvas::DrawAll();
        const Vec2 size = GraphicsDevice::Current().ScreenSize();
        const Image picture =
            GraphicsDevice::Current().Read(nullptr, 0, 0, static_cast<int32_t>(size.x), static_cast<int32_t>(size.y));
        Files::Write(options.shot, EncodePng(picture));
    }
    FrameLoop::Reset();
    GraphicsDevice::Install(nullptr);
}

}  // namespace

int main(int count, char** arguments) {
    try {
        const Options options = Options::Read({arguments + 1, arguments + count});
        if (options.help) {
            std::fputs(Options::Help(), stdout);
        } else if (!options.check.empty()) {
            Check(options.check);
        } else {
            Play(options);
        }
        return 0;
    } catch (const ArgumentError& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 2;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
