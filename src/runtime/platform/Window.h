#pragma once

#include <cstdint>
#include <string>

#include "runtime/math/Vectors.h"

struct SDL_Window;

namespace runtime {

/// The client's window on a desktop, one at a time, made by the device that draws into it. What the user does in it
/// goes to `Input`, the frame loop and the components.
class Window {
public:
    /// Whether there is a display to open a window on.
    static bool Possible();

    /// Ready for OpenGL ES 3. Throws ApplicationError when it cannot be opened.
    Window(int32_t width, int32_t height, const std::string& title);
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    SDL_Window* Handle() const { return window_; }
    /// Of its picture, in pixels.
    Vec2 Size() const;
    bool SetSize(int32_t width, int32_t height, bool fullScreen);

    /// Step 1 of the frame, before the snapshot: reports touches, mouse, keys and text.
    static void ReadEvents();
    /// Step 3: tells the components when the window got or lost the focus, was minimised or restored.
    static void TellChanges();

private:
    Vec2 ToPixels(float x, float y) const;

    SDL_Window* window_ = nullptr;
    bool focused_ = true;  // as the components know it
    bool paused_ = false;
    bool nowFocused_ = true;
    bool nowPaused_ = false;
};

}  // namespace runtime
