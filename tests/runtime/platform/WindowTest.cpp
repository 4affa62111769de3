#include "runtime/platform/Window.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>

#include "runtime/frame/FrameLoop.h"
#include "runtime/gl/GlDevice.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/input/Input.h"
#include "runtime/platform/Device.h"
#include "runtime/scene/Node.h"
#include "runtime/scene/Routine.h"

namespace runtime {
namespace {

/// Notes what it hears.
class Listener final : public Behaviour {
public:
    std::string heard;

    void OnFocus(bool hasFocus) override { heard += hasFocus ? "focus " : "no focus "; }
    void OnPause(bool paused) override { heard += paused ? "pause " : "go on "; }
    void OnQuit() override { heard += "quit "; }
    static void Describe(TypeInfo<Listener>& type) { type.Name("Test.Listener").Base<Behaviour>(); }
};

/// A window that nobody sees, and events as the system would send them.
class WindowTest : public testing::Test {
protected:
    static void SetUpTestSuite() {
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        GraphicsDevice::Install(MakeGlDevice({200, 100, "Test", true}));
    }
    static void TearDownTestSuite() {
        GraphicsDevice::Install(nullptr);
        unsetenv("SDL_VIDEODRIVER");
    }
    void SetUp() override { FrameLoop::Frame(); }
    void TearDown() override { FrameLoop::Reset(); }

    static void Send(SDL_Event event) { SDL_PushEvent(&event); }
    static void SendWindow(uint8_t what) {
        SDL_Event event{};
        event.type = SDL_WINDOWEVENT;
        event.window.event = what;
        Send(event);
    }
};

TEST_F(WindowTest, MouseAndKeysReachTheInput) {
    SDL_Event event{};
    event.type = SDL_MOUSEBUTTONDOWN;
    event.button.button = SDL_BUTTON_LEFT;
    event.button.x = 30;
    event.button.y = 10;
    Send(event);
    event = {};
    event.type = SDL_KEYDOWN;
    event.key.keysym.sym = SDLK_LEFT;
    Send(event);
    event = {};
    event.type = SDL_TEXTINPUT;
    SDL_strlcpy(event.text.text, "灯", sizeof(event.text.text));
    Send(event);
    FrameLoop::Frame();
    EXPECT_EQ(Input::MousePosition(), (Vec2{30, 90}));  // from the bottom
    ASSERT_EQ(Input::Touches().size(), 1u);
    EXPECT_EQ(Input::Touches()[0].position, (Vec2{30, 90}));
    EXPECT_TRUE(Input::Down(Key::Mouse0));
    EXPECT_TRUE(Input::Down(Key::Left));
    EXPECT_EQ(Input::Typed(), "灯");
}

TEST_F(WindowTest, MinimisingReleasesWhatIsHeld) {
    SDL_Event event{};
    event.type = SDL_FINGERDOWN;
    Send(event);
    event = {};
    event.type = SDL_MOUSEBUTTONDOWN;
    event.button.button = SDL_BUTTON_LEFT;
    Send(event);
    SendWindow(SDL_WINDOWEVENT_HIDDEN);
    FrameLoop::Frame();
    EXPECT_TRUE(Input::Down(Key::Mouse0));
    FrameLoop::Frame();
    EXPECT_TRUE(Input::Up(Key::Mouse0));
    ASSERT_EQ(Input::Touches().size(), 2u);
    EXPECT_EQ(Input::Touches()[0].phase, TouchPhase::Canceled);
    EXPECT_EQ(Input::Touches()[1].phase, TouchPhase::Canceled);
    SendWindow(SDL_WINDOWEVENT_SHOWN);
    FrameLoop::Frame();
    EXPECT_TRUE(Input::Touches().empty());
    EXPECT_FALSE(Input::Held(Key::Mouse0));
}

TEST_F(WindowTest, APressCountsAlthoughTheReleaseBeforeItWasLost) {
    SDL_Event event{};
    event.type = SDL_FINGERDOWN;  // SDL leaves out the mouse event after this one.
    event.tfinger.touchId = SDL_MOUSE_TOUCHID;
    Send(event);
    FrameLoop::Frame();
    EXPECT_TRUE(Input::Down(Key::Mouse0));
    ASSERT_EQ(Input::Touches().size(), 1u);
    event = {};
    event.type = SDL_MOUSEBUTTONUP;
    event.button.button = SDL_BUTTON_LEFT;
    event.button.y = 100;  // where the press was
    Send(event);
    FrameLoop::Frame();
    EXPECT_TRUE(Input::Up(Key::Mouse0));
    EXPECT_EQ(Input::Touches()[0].phase, TouchPhase::Ended);
}

TEST_F(WindowTest, WhatIsTypedBetweenTwoTextFieldsIsNotDropped) {
    const auto isOn = [] { return SDL_EventState(SDL_TEXTINPUT, SDL_QUERY) == SDL_ENABLE; };
    Input::SetTextInput(true);
    Input::SetTextInput(false);
    FrameLoop::Frame();
    EXPECT_TRUE(isOn());
    Input::SetTextInput(true);
    FrameLoop::Frame();
    FrameLoop::Frame();
    EXPECT_TRUE(isOn());
    Input::SetTextInput(false);
    FrameLoop::Frame();
    FrameLoop::Frame();
    EXPECT_FALSE(isOn());
}

TEST_F(WindowTest, AMinimisedWindowIsDrawnOnlyForTexturesAndScreenshots) {
    std::string drawn;
    const auto addCamera = [&drawn](const char* name) {
        auto* camera = Node::Create()->Add<Camera>();
        camera->afterRender.Add([&drawn, name](Camera&) { drawn += name; });
        return camera;
    };
    Camera* screen = addCamera("screen ");
    addCamera("texture ")->SetTarget(Make<RenderTexture>(8, 8));
    const auto next = [&drawn] {
        drawn.clear();
        FrameLoop::Frame();
        return drawn;
    };
    SendWindow(SDL_WINDOWEVENT_HIDDEN);
    EXPECT_EQ(next(), "texture ");
    StartRoutine(screen, []() -> Steps { co_yield EndOfFrame(); }());
    EXPECT_EQ(next(), "screen texture ");
    EXPECT_EQ(next(), "texture ");

    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < 5; ++i) {
        FrameLoop::Frame();
    }
    EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(60));
    SendWindow(SDL_WINDOWEVENT_SHOWN);
    EXPECT_EQ(next(), "screen texture ");
}

TEST_F(WindowTest, FingersReachTheInput) {
    SDL_Event event{};
    event.type = SDL_FINGERDOWN;
    event.tfinger.x = 0.5f;
    event.tfinger.y = 0.25f;
    Send(event);
    FrameLoop::Frame();
    ASSERT_EQ(Input::Touches().size(), 1u);
    EXPECT_EQ(Input::Touches()[0].position, (Vec2{100, 75}));
}

TEST_F(WindowTest, ComponentsHearOfFocusPauseAndQuit) {
    Listener* listener = Node::Create()->Add<Listener>();
    for (const auto event : {SDL_WINDOWEVENT_FOCUS_LOST, SDL_WINDOWEVENT_HIDDEN, SDL_WINDOWEVENT_MINIMIZED,
                             SDL_WINDOWEVENT_MAXIMIZED, SDL_WINDOWEVENT_RESTORED}) {
        SendWindow(event);
    }
    FrameLoop::Frame();
    FrameLoop::Frame();
    EXPECT_EQ(listener->heard, "no focus pause ");
    SendWindow(SDL_WINDOWEVENT_SHOWN);
    SendWindow(SDL_WINDOWEVENT_FOCUS_GAINED);
    SDL_Event event{};
    event.type = SDL_QUIT;
    Send(event);
    FrameLoop::Frame();
    EXPECT_EQ(listener->heard, "no focus pause focus go on quit ");
    EXPECT_FALSE(FrameLoop::Running());
}

TEST_F(WindowTest, ResizingChangesTheScreenAndTheMousePosition) {
    SDL_WarpMouseInWindow(Window::Current()->Handle(), 30, 10);
    FrameLoop::Frame();
    EXPECT_EQ(Input::MousePosition(), (Vec2{30, 90}));
    EXPECT_EQ(Screen::Width(), 200);
    EXPECT_TRUE(Screen::SetResolution(320, 240, false));
    FrameLoop::Frame();
    EXPECT_EQ(Screen::Width(), 320);
    EXPECT_EQ(Screen::Height(), 240);
    EXPECT_EQ(Input::MousePosition(), (Vec2{30, 230}));
    EXPECT_FALSE(Screen::SetResolution(0, 240, false));
    EXPECT_TRUE(Screen::SetResolution(200, 100, false));
}

}  // namespace
}  // namespace runtime
