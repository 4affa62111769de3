#include "runtime/platform/Window.h"

#include <SDL.h>

#include <cstddef>
#include <cstring>
#include <string_view>

#include "runtime/core/Errors.h"
#include "runtime/frame/FrameLoop.h"
#include "runtime/graphics/Image.h"
#include "runtime/input/Input.h"
#include "runtime/platform/Device.h"
#include "runtime/scene/LifeCycle.h"

namespace runtime {

namespace {

Window* current = nullptr;  // null when rendering off screen

int32_t MouseNumber(uint8_t button) {
    switch (button) {
        case SDL_BUTTON_LEFT: return Key::Mouse0;
        case SDL_BUTTON_RIGHT: return Key::Mouse0 + 1;
        case SDL_BUTTON_MIDDLE: return Key::Mouse0 + 2;
        default: return Key::Mouse0 + button - 1;
    }
}

}  // namespace

bool Window::DisplayAvailable() {
    if (SDL_WasInit(SDL_INIT_VIDEO) != 0) {
        return true;
    }
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
        return false;
    }
    // Without a display, SDL may fall back to an invisible driver. That counts only if it was requested explicitly.
    if (SDL_GetCurrentVideoDriver() == std::string_view("offscreen") && SDL_getenv("SDL_VIDEODRIVER") == nullptr) {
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
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "1");  // ReadEvents says why.
    SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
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

    current = this;
    Device& device = Device::Current();
    SDL_DisplayMode mode;
    const int display = SDL_GetWindowDisplayIndex(window_);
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

Vec2 Window::Size() const {
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(window_, &width, &height);
    return {float(width), float(height)};
}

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

/// From the window's units, which count from the top, to pixels from the bottom.
Vec2 Window::ToPixels(float x, float y) const {
    int width = 0, height = 0;
    SDL_GetWindowSize(window_, &width, &height);
    const Vec2 pixels = Size();
    return width > 0 && height > 0 ? Vec2{x * pixels.x / float(width), pixels.y - y * pixels.y / float(height)}
                                   : Vec2{};
}

void Window::ReadEvents() {
    if (current == nullptr) {
        return;
    }
    Window& window = *current;
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        switch (event.type) {
            case SDL_QUIT: FrameLoop::Quit(); break;
            case SDL_APP_LOWMEMORY: FrameLoop::ReportLowMemory(); break;
            case SDL_KEYDOWN:
            case SDL_KEYUP: Input::ReportKey(KeyNumber(event.key.keysym.sym), event.type == SDL_KEYDOWN); break;
            case SDL_TEXTINPUT: Input::ReportText(event.text.text); break;
            case SDL_TEXTEDITING: Input::ReportComposing(event.edit.text); break;
            case SDL_MOUSEMOTION:
                Input::ReportMouse(window.ToPixels(float(event.motion.x), float(event.motion.y)));
                break;
            case SDL_MOUSEBUTTONDOWN:
            case SDL_MOUSEBUTTONUP:
                Input::ReportMouse(window.ToPixels(float(event.button.x), float(event.button.y)));
                Input::ReportKey(MouseNumber(event.button.button), event.type == SDL_MOUSEBUTTONDOWN);
                break;
            case SDL_MOUSEWHEEL: Input::ReportScroll(event.wheel.preciseY); break;
            case SDL_FINGERDOWN:
            case SDL_FINGERMOTION:
            case SDL_FINGERUP: {
                if (event.tfinger.touchId == SDL_MOUSE_TOUCHID) {
                    // SDL does not see that a mouse button is released while the window is minimised, and then leaves
                    // out the next press. It always reports the touch that stands for the press of the left button.
                    if (event.type == SDL_FINGERDOWN) {
                        Input::ReportKey(Key::Mouse0, true);
                    }
                    break;
                }
                const TouchPhase phase = event.type == SDL_FINGERDOWN ? TouchPhase::Began
                                         : event.type == SDL_FINGERUP ? TouchPhase::Ended
                                                                      : TouchPhase::Moved;
                const Vec2 size = window.Size();
                Input::ReportTouch(int32_t(event.tfinger.fingerId), phase,
                                   {event.tfinger.x * size.x, (1 - event.tfinger.y) * size.y});
                break;
            }
            case SDL_WINDOWEVENT:
                switch (event.window.event) {
                    case SDL_WINDOWEVENT_FOCUS_GAINED: window.nowFocused_ = true; break;
                    case SDL_WINDOWEVENT_FOCUS_LOST: window.nowFocused_ = false; break;
                    case SDL_WINDOWEVENT_MINIMIZED:
                        window.nowPaused_ = true;
                        Input::ReportInterruption();  // The release of a button would not be reported.
                        break;
                    case SDL_WINDOWEVENT_MAXIMIZED:
                    case SDL_WINDOWEVENT_RESTORED: window.nowPaused_ = false; break;
                    default: break;
                }
                break;
            default: break;
        }
    }
}

void Window::NotifyChanges() {
    if (current == nullptr) {
        return;
    }
    Window& window = *current;
    if (window.focused_ != window.nowFocused_) {
        window.focused_ = window.nowFocused_;
        LifeCycle::Focus(window.focused_);
    }
    if (window.paused_ != window.nowPaused_) {
        window.paused_ = window.nowPaused_;
        LifeCycle::Pause(window.paused_);
    }
}

bool Window::IsMinimised() {
    return current != nullptr && current->paused_;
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
    for (int32_t row = 0; row < icon.height; ++row) {  // The first row of a surface is the top.
        std::memcpy(static_cast<uint8_t*>(surface->pixels) + std::ptrdiff_t{row} * surface->pitch,
                    icon.At(0, icon.height - 1 - row), static_cast<std::size_t>(icon.width) * 4);
    }
    SDL_SetWindowIcon(current->window_, surface);
    SDL_FreeSurface(surface);
}

}  // namespace runtime
