#pragma once

#include <memory>

#include "runtime/gl/GlDevice.h"
#include "runtime/platform/Window.h"

namespace runtime {

/// The OpenGL ES 3 context of the device, current on the creating thread. It belongs to a window, or is off screen if
/// no window is wanted or there is no display.
class GlContext {
public:
    explicit GlContext(const GlOptions& options);
    ~GlContext();
    GlContext(const GlContext&) = delete;
    GlContext& operator=(const GlContext&) = delete;

    /// Null for an off-screen context.
    Window* GetWindow() const { return window_.get(); }
    void Present();

private:
    void OpenWindow(const GlOptions& options);
    void OpenOffScreen();
    void Close();

    std::unique_ptr<Window> window_;
    void* context_ = nullptr;  // SDL's context for a window, otherwise EGL's.
    void* display_ = nullptr;  // The EGL display, or null for a window.
    void* surface_ = nullptr;
};

}  // namespace runtime
