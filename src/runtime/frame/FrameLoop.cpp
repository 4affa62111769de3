#include "runtime/frame/FrameLoop.h"

#include <chrono>
#include <thread>

#include "runtime/animation/Animated.h"
#include "runtime/bundle/Bundle.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/ThreadPool.h"
#include "runtime/frame/WindowEvents.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/input/Input.h"
#include "runtime/net/WebRequest.h"
#include "runtime/platform/Window.h"
#include "runtime/scene/LifeCycle.h"
#include "runtime/scene/Platform.h"
#include "runtime/scene/Routine.h"
#include "runtime/scene/Scene.h"
#include "runtime/screen/DebugDraw.h"
#include "runtime/screen/DebugGui.h"
#include "runtime/screen/ScreenCanvas.h"
#include "runtime/sound/EventSystem.h"
#include "runtime/text/Font.h"

namespace runtime {
namespace {

using SteadyClock = std::chrono::steady_clock;

constexpr float kFixedStep = 0.02f;
constexpr int kMaxFixedSteps = 5;
constexpr int32_t kMinimisedRate = 60;

struct State {
    bool running = true;
    bool quitRequested = false;
    bool lowMemory = false;
    double fixedNow = 0;
    int32_t targetRate = 0;
    SteadyClock::time_point nextFrame;
};

State& Get() {
    static State state;
    return state;
}

/// Runs one step and logs any exception, so that the rest of the frame still runs.
template <class Work>
void Try(Work work) {
    try {
        work();
    } catch (...) {
        Log::Caught();
    }
}

void SendNotifications() {
    WindowEvents::Notify();
    State& state = Get();
    if (std::exchange(state.lowMemory, false)) {
        FrameLoop::LowMemory().Each([](const auto& listener) { Try(listener); });
    }
    if (std::exchange(state.quitRequested, false)) {
        LifeCycle::Quit();
        state.running = false;
    }
}

void LimitFrameRate() {
    State& state = Get();
    // Without a limit, the display sets the pace, but not for a minimised window.
    const int32_t rate = state.targetRate == 0 && Window::IsMinimised() ? kMinimisedRate : state.targetRate;
    if (rate > 0) {
        const auto length = std::chrono::nanoseconds(1'000'000'000 / rate);
        const auto now = SteadyClock::now();
        state.nextFrame += length;
        if (state.nextFrame < now || state.nextFrame > now + length) {
            state.nextFrame = now;  // do not catch up after late frames
        }
        std::this_thread::sleep_until(state.nextFrame);
    }
}

}  // namespace

void FrameLoop::Frame() {
    Try(&WindowEvents::Read);  // 1
    Try(&Input::Snapshot);

    Time::StepFrame();  // 2

    Try(&SendNotifications);  // 3
    Try(&Platform::Deliver);
    Try(&ThreadPool::RunMainQueue);
    Try(&WebRequest::Deliver);
    Try(&Log::NotifyListeners);

    RunFixedSteps();  // 4

    LifeCycle::Update();  // 5

    Routines::Step();  // 6

    Try(&Animated::StepAll);  // 7

    LifeCycle::LateUpdate();  // 8
    Try(&Voice::UpdateAll);

    Try(&Font::RebuildFullAtlases);  // 9

    ObjectTable::DestroyDue(Time::Now());  // 10
    Scene::DestroyUnloaded();

    // 11. A routine that waits for the end of the frame may read the screen.
    const bool drawsScreen = !Window::IsMinimised() || Routines::AnyAwaitsEndOfFrame();
    Try([drawsScreen] { Camera::RenderAll(drawsScreen); });
    DebugDraw::Collect();
    DebugGui::Collect();
    if (drawsScreen) {
        DrawOverCameras();
    }

    Routines::EndOfFrame();  // 12

    Try(&RenderTexture::TrimPool);  // 13
    FreeDestroyed();
    Try([] { GraphicsDevice::Current().Present(); });
    LimitFrameRate();
}

void FrameLoop::DrawOverCameras() {
    Try(&ScreenCanvas::DrawAll);
    Try(&DebugDraw::DrawAll);
    Try(&DebugGui::DrawAll);
}

void FrameLoop::RunFixedSteps() {
    double& fixedNow = Get().fixedNow;
    const double now = Time::Now();
    constexpr double kRounding = 1e-6;
    for (int step = 0; step < kMaxFixedSteps && fixedNow + kFixedStep <= now + kRounding; ++step) {
        fixedNow += kFixedStep;
        Time::EnterFixedStep(fixedNow, kFixedStep);
        LifeCycle::FixedUpdate();
        Time::LeaveFixedStep();
    }
    if (fixedNow + kFixedStep <= now + kRounding) {
        fixedNow = now;  // skip the steps that a long frame missed
    }
}

void FrameLoop::FreeDestroyed() {
    LifeCycle::Compact();
    ObjectTable::Collect();
    Scene::FreeClosed();
}

bool FrameLoop::Running() {
    return Get().running;
}

void FrameLoop::Quit() {
    Get().quitRequested = true;
}

int32_t FrameLoop::TargetRate() {
    return Get().targetRate;
}

void FrameLoop::SetTargetRate(int32_t framesPerSecond) {
    Get().targetRate = framesPerSecond;
}

DelegateList<void()>& FrameLoop::LowMemory() {
    static auto& listeners = *new DelegateList<void()>;
    return listeners;
}

void FrameLoop::ReportLowMemory() {
    Get().lowMemory = true;
}

void FrameLoop::Reset() {
    ThreadPool::Finish();
    WebRequest::Reset();
    Routines::Reset();
    Scene::Reset();
    Platform::Reset();
    ThreadPool::RunMainQueue();
    Bundle::Reset();
    EventSystem::Release();
    Input::Reset();
    DebugDraw::Reset();
    DebugGui::Reset();
    LowMemory().Clear();
    UnloadUnusedAssets();
    FreeDestroyed();
    Get() = State();
    Get().fixedNow = Time::Now();
}

}  // namespace runtime
