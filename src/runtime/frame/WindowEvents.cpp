#include "runtime/frame/WindowEvents.h"

#include <SDL.h>

#include <cstdint>

#include "runtime/frame/FrameLoop.h"
#include "runtime/input/Input.h"
#include "runtime/platform/Window.h"
#include "runtime/scene/LifeCycle.h"

namespace runtime {

namespace {

int32_t MouseNumber(uint8_t button) {
    switch (button) {
        case SDL_BUTTON_LEFT: return Key::Mouse0;
        case SDL_BUTTON_RIGHT: return Key::Mouse0 + 1;
        case SDL_BUTTON_MIDDLE: return Key::Mouse0 + 2;
        default: return Key::Mouse0 + button - 1;
    }
}

/// The input counts from the bottom, so the position changes with the size of the window, too.
void ReportMousePosition(const Window& window) {
    int x, y;
    SDL_GetMouseState(&x, &y);
    Input::ReportMouse(window.ToPixels(float(x), float(y)));
}

}  // namespace

void WindowEvents::Read() {
    Window* window = Window::Current();
    if (window == nullptr) {
        return;
    }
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
                Input::ReportMouse(window->ToPixels(float(event.motion.x), float(event.motion.y)));
                break;
            case SDL_MOUSEBUTTONDOWN:
            case SDL_MOUSEBUTTONUP:
                Input::ReportMouse(window->ToPixels(float(event.button.x), float(event.button.y)));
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
                const Vec2 size = window->Size();
                Input::ReportTouch(int32_t(event.tfinger.fingerId), phase,
                                   {event.tfinger.x * size.x, (1 - event.tfinger.y) * size.y});
                break;
            }
            case SDL_WINDOWEVENT:
                switch (event.window.event) {
                    case SDL_WINDOWEVENT_FOCUS_GAINED: window->now.focused = true; break;
                    case SDL_WINDOWEVENT_FOCUS_LOST: window->now.focused = false; break;
                    // SDL also reports MAXIMIZED and RESTORED while a window is minimised.
                    case SDL_WINDOWEVENT_HIDDEN:
                        window->now.minimised = true;
                        Input::ReportInterruption();  // The release of a button would not be reported.
                        break;
                    case SDL_WINDOWEVENT_SHOWN: window->now.minimised = false; break;
                    case SDL_WINDOWEVENT_SIZE_CHANGED: ReportMousePosition(*window); break;
                    default: break;
                }
                break;
            default: break;
        }
    }
}

void WindowEvents::Notify() {
    Window* window = Window::Current();
    if (window == nullptr) {
        return;
    }
    if (window->reported.focused != window->now.focused) {
        window->reported.focused = window->now.focused;
        LifeCycle::Focus(window->reported.focused);
    }
    if (window->reported.minimised != window->now.minimised) {
        window->reported.minimised = window->now.minimised;
        LifeCycle::Pause(window->reported.minimised);
    }
}

}  // namespace runtime
