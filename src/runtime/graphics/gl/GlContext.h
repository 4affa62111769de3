#pragma once

#include <memory>

#include "runtime/graphics/gl/GlDevice.h"
#include "runtime/platform/Window.h"

namespace runtime {

/// OpenGL ES 3, current on this thread: in a window, or off screen where there is no display.
class GlContext {
public:
    explicit GlContext(const GlOptions& options);
    ~GlContext();
    GlContext(const GlContext&) = delete;
    GlContext& operator=(const GlContext&) = delete;

    /// Null off screen.
    Window* GetWindow() const { return window_.get(); }
    void Present();

private:
    void OpenWindow(const GlOptions& options);
    void OpenOffScreen();
    void Close();

    std::unique_ptr<Window> window_;
    void* context_ = nullptr;  // of the window or of EGL
    void* display_ = nullptr;  // EGL's; null in a window
    void* surface_ = nullptr;
};

}  // namespace runtime
