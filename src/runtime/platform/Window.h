#pragma once

#include <cstdint>
#include <string>

#include "runtime/math/Vectors.h"

struct SDL_Window;

namespace runtime {

struct Image;

/// The client's desktop window. The graphics device creates it, and only one exists at a time. `WindowEvents` forwards
/// its events.
class Window {
public:
    /// Whether there is a display to open a window on.
    static bool DisplayAvailable();

    /// Opens a window for OpenGL ES 3. Throws ApplicationError on failure.
    Window(int32_t width, int32_t height, const std::string& title);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    /// Null when rendering off screen.
    static Window* Current();

    SDL_Window* Handle() const { return window_; }
    /// The size of the drawable area, in pixels.
    Vec2 Size() const;
    bool SetSize(int32_t width, int32_t height, bool fullScreen);
    /// From the window's units, which count from the top, to pixels from the bottom.
    Vec2 ToPixels(float x, float y) const;

    struct State {
        bool focused = true;
        bool minimised = false;
    };
    State now;       // what the events that have been read say
    State reported;  // the state last reported to the behaviours

    /// Whether there is a window and it is minimised, so that nothing of it can be seen.
    static bool IsMinimised();

    // These do nothing if there is no window.
    static void SetTitle(const std::string& title);
    static void SetIcon(const Image& icon);

private:
    SDL_Window* window_ = nullptr;
};

}  // namespace runtime
