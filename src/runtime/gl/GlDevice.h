#pragma once

#include <memory>
#include <string>

#include "runtime/graphics/Graphics.h"

namespace runtime {

struct GlOptions {
    int32_t width = 1280;
    int32_t height = 720;
    std::string title;
    bool window = true;  // False draws off screen.
};

/// Creates the device that draws with OpenGL ES 3, in a window or off screen. If OpenGL ES 3 is unavailable, it throws
/// an ApplicationError that names the package to install. Only one such device may exist at a time;
/// `GraphicsDevice::Install(nullptr)` destroys the current one.
std::unique_ptr<GraphicsDevice> MakeGlDevice(const GlOptions& options);

/// By default the device checks for OpenGL errors once a frame and logs them. While a handler is installed, it checks
/// after every operation and calls the handler instead; the test programs use this to fail the running test. Returns
/// the previous handler.
using GlErrorHandler = void (*)(const char* message);
GlErrorHandler SetGlErrorHandler(GlErrorHandler handler);

}  // namespace runtime
