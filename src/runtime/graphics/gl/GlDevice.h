#pragma once

#include <memory>
#include <string>

#include "runtime/graphics/Graphics.h"

namespace runtime {

struct GlOptions {
    int32_t width = 1280;
    int32_t height = 720;
    std::string title;
    bool window = true;  // off screen otherwise
};

/// What draws with OpenGL ES 3, in a window or off screen. Throws ApplicationError, saying what is missing and what to
/// install, when there is none. There may be one at a time: `Install(nullptr)` ends the present one.
std::unique_ptr<GraphicsDevice> MakeGlDevice(const GlOptions& options);

}  // namespace runtime
