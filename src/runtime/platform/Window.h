#pragma once

#include <cstdint>
#include <string>

#include "runtime/math/Vectors.h"

struct SDL_Window;

namespace runtime {

struct Image;

/// The client's desktop window. The graphics device creates it, and only one exists at a time. Its events are forwarded
/// to `Input`, the frame loop and the components.
class Window {
public:
    /// Whether there is a display to open a window on.
    static bool DisplayAvailable();

    /// Opens a window for OpenGL ES 3. Throws ApplicationError on failure.
    Window(int32_t width, int32_t height, const std::string& title);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    SDL_Window* Handle() const { return window_; }
    /// The size of the drawable area, in pixels.
    Vec2 Size() const;
    bool SetSize(int32_t width, int32_t height, bool fullScreen);

    /// Step 1 of the frame, before the snapshot: reports touches, mouse, keys and text.
    static void ReadEvents();
    /// Step 3 of the frame: notifies behaviours if the window gained or lost focus, or was minimised or restored.
    static void NotifyChanges();
    /// Whether there is a window and it is minimised, so that nothing of it can be seen.
    static bool IsMinimised();

    // These do nothing if there is no window.
    static void SetTitle(const std::string& title);
    static void SetIcon(const Image& icon);

private:
    Vec2 ToPixels(float x, float y) const;

    SDL_Window* window_ = nullptr;
    bool focused_ = true;  // the state last reported to the behaviours
    bool paused_ = false;
    bool nowFocused_ = true;
    bool nowPaused_ = false;
};

}  // namespace runtime
