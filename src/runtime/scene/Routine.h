#pragma once

#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

#include "runtime/core/Delegate.h"

namespace runtime {

class Component;
class Routine;

/// What a routine may wait for: `co_yield NextFrame();`. `ready` is asked once a frame, from the next one on.
struct Wait {
    enum class Until { Frame, EndOfFrame, Ready, Ended } until = Until::Frame;
    std::function<bool()> ready;
};
Wait NextFrame();
Wait Seconds(float scaledSeconds);
Wait EndOfFrame();
template <class Condition>
Wait UntilTrue(Condition&& condition) {
    static_assert(std::is_lvalue_reference_v<Condition> || std::is_trivially_copyable_v<std::remove_cvref_t<Condition>>,
                  "GCC 12 drops what a lambda captures twice when the lambda stands within co_yield. Give it a name "
                  "first: auto ready = [request] { ... }; co_yield UntilTrue(ready);");
    return {Wait::Until::Ready, std::forward<Condition>(condition)};
}
/// Goes on in the frame in which the other one ends; at once, if it has ended already.
Wait UntilEnded(const Routine& other);

/// Code that runs a piece per frame. The operation is written as a coroutine that returns `Steps`:
///     Steps Fade() { while (alpha > 0) { alpha -= 0.1f; co_yield NextFrame(); } }
///     StartRoutine(this, Fade());
/// Arguments are taken by value: the caller's are gone after the first wait.
class Steps {
public:
    struct promise_type {
        Wait wait;
        std::exception_ptr error;

        Steps get_return_object() { return Steps(std::coroutine_handle<promise_type>::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        std::suspend_always yield_value(Wait next) {
            wait = std::move(next);
            return {};
        }
        void return_void() {}
        void unhandled_exception() { error = std::current_exception(); }
    };

    Steps(Steps&& other) noexcept : handle_(std::exchange(other.handle_, nullptr)) {}
    Steps& operator=(Steps other) noexcept {
        std::swap(handle_, other.handle_);
        return *this;
    }
    ~Steps() {
        if (handle_) {
            handle_.destroy();
        }
    }

private:
    friend class Routines;
    explicit Steps(std::coroutine_handle<promise_type> handle) : handle_(handle) {}

    std::coroutine_handle<promise_type> handle_;
};

/// The handle of a started routine or delayed call. Dropping it does not stop anything.
class Routine {
public:
    /// False once it has ended or was stopped.
    bool Running() const;
    /// What it holds is dropped at once; from its own step, at its next wait.
    void Stop();

private:
    friend class Routines;
    friend Routine StartRoutine(Component*, Steps);
    friend void StopRoutines(Component*);
    struct State;
    std::shared_ptr<State> state_;
};

/// Runs the first step at once, the others each frame after the updates. The routine ends with its host component,
/// not while the host is disabled or its node inactive. What it throws is logged and ends it. On a host that is being
/// destroyed nothing runs.
Routine StartRoutine(Component* host, Steps steps);
void StopRoutines(Component* host);
/// Calls once after so many scaled seconds and then, when `repeat` is above 0, every `repeat` seconds.
Routine CallLater(Component* host, float seconds, Delegate<void()> call, float repeat = 0);

/// Driven by the frame loop.
class Routines {
public:
    static void Step();        // waits that are over
    static void EndOfFrame();  // those that wait for the end of the frame
    static void Reset();

private:
    friend class Routine;
    friend Routine StartRoutine(Component*, Steps);
    friend void StopRoutines(Component*);
    struct Content;
    static Content& Get();
    static void Walk(bool endOfFrame);
    static void Advance(Routine::State& state);
    static bool Ready(Routine::State& state);
    static void End(Routine::State& state);
};

}  // namespace runtime
