/*
 * Opens the SDL window that the client draws into and answers for its size, title, icon and state.
 * The constructor makes sure that video is running, sets the hints and GL attributes, creates the
 * window and only then registers it in `current` and passes the display's figures to Device.
 * IsMinimised, SetTitle and SetIcon reach the window through `current`, so they have no effect
 * before it is set and after the destructor clears it.
 */
#include "runtime/platform/Window.h"

#include <SDL.h>

#include <cstddef>
#include <cstring>
#include <string_view>

#include "runtime/core/Errors.h"
#include "runtime/graphics/Image.h"
#include "runtime/platform/Device.h"

namespace runtime {

namespace {

Window* current = nullptr;

}  // namespace

// Starts SDL's video subsystem as a side effect and leaves it running when the answer is true. The
// constructor builds on that, and the destructor shuts it down again.
bool Window::DisplayAvailable() {
    if (SDL_WasInit(SDL_INIT_VIDEO) != 0) {
        return true;
    }
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
        return false;
    }
    // Without a display, SDL may fall back to an invisible driver. That counts only if it was requested explicitly.
    if (SDL_GetCurrentVideoDriver() == std::string_view("offscreen") && SDL_getenv("SDL_VIDEODRIVER") == nullptr) {
        // Undoes the start above. Otherwise the next call would find video initialised and answer
        // true.
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        return false;
    }
    return true;
}

Window::Window(int32_t width, int32_t height, const std::string& title) {
    if (!DisplayAvailable()) {
        throw ApplicationError("There is no display to open a window on.");
    }
    // Touches and the mouse are reported separately, and Input merges them.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "1");  // WindowEvents.cpp says why.
    SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
    // SDL reads these attributes when it creates a window or context, so they have to come before
    // SDL_CreateWindow.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DOUBLEBUFFER, 1);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);  // GlScreen has its own depth buffer.
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 0);
    window_ = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                               SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (window_ == nullptr) {
        throw ApplicationError(SDL_GetError());
    }
    SDL_StopTextInput();  // until a text field asks for it

    // Set only after the window exists: a constructor that throws runs no destructor to clear it
    // again.
    current = this;
    Device& device = Device::Current();
    SDL_DisplayMode mode;
    const int display = SDL_GetWindowDisplayIndex(window_);
    // If SDL cannot tell the resolution or the density, Device keeps the value it had.
    if (SDL_GetDesktopDisplayMode(display, &mode) == 0) {
        device.displayResolution = {float(mode.w), float(mode.h)};
    }
    float dpi = 0;
    if (SDL_GetDisplayDPI(display, nullptr, &dpi, nullptr) == 0) {
        device.dpi = dpi;
    }
}

Window::~Window() {
    current = nullptr;
    SDL_DestroyWindow(window_);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

Window* Window::Current() {
    return current;
}

Vec2 Window::Size() const {
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(window_, &width, &height);
    return {float(width), float(height)};
}

// Both sizes must be positive even for full screen, which otherwise ignores them and takes the
// size of the desktop.
bool Window::SetSize(int32_t width, int32_t height, bool fullScreen) {
    if (width <= 0 || height <= 0) {
        return false;
    }
    if (SDL_SetWindowFullscreen(window_, fullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0) != 0) {
        return false;
    }
    if (!fullScreen) {
        SDL_SetWindowSize(window_, width, height);
    }
    return true;
}

// Scales by the ratio of drawable to window size and flips y. In a window of 800 by 600 units with
// 1600 by 1200 pixels, (100, 50) becomes (200, 1200 - 100) = (200, 1100). A window without area
// gives the zero vector instead of a division by zero.
Vec2 Window::ToPixels(float x, float y) const {
    int width = 0, height = 0;
    SDL_GetWindowSize(window_, &width, &height);
    const Vec2 pixels = Size();
    return width > 0 && height > 0 ? Vec2{x * pixels.x / float(width), pixels.y - y * pixels.y / float(height)}
                                   : Vec2{};
}

bool Window::IsMinimised() {
    // Reads `reported`, not `now`, so the answer changes together with what the behaviours have
    // been told.
    return current != nullptr && current->reported.minimised;
}

void Window::SetTitle(const std::string& title) {
    if (current != nullptr) {
        SDL_SetWindowTitle(current->window_, title.c_str());
    }
}

void Window::SetIcon(const Image& icon) {
    if (current == nullptr) {
        return;
    }
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, icon.width, icon.height, 32, SDL_PIXELFORMAT_RGBA32);
    if (surface == nullptr) {
        throw ApplicationError(SDL_GetError());
    }
    // Copies row by row because the image starts at the bottom and a surface's pitch may exceed
    // width * 4. With 64 rows, surface row 0 takes image row 63.
    for (int32_t row = 0; row < icon.height; ++row) {  // The first row of a surface is the top.
        std::memcpy(static_cast<uint8_t*>(surface->pixels) + std::ptrdiff_t{row} * surface->pitch,
                    icon.At(0, icon.height - 1 - row), static_cast<std::size_t>(icon.width) * 4);
    }
    SDL_SetWindowIcon(current->window_, surface);
    SDL_FreeSurface(surface);
}

}  // namespace runtime
