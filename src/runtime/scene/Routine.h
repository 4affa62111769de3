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

/// The condition on which a routine resumes: `co_yield NextFrame();`. `ready` is polled once per frame, starting with
/// the next frame.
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
/// Resumes in the frame in which the other routine finishes, or immediately if it has already finished.
Wait UntilEnded(const Routine& other);

/// Return type of a coroutine that runs over several frames:
///     Steps Fade() { while (alpha > 0) { alpha -= 0.1f; co_yield NextFrame(); } }
///     StartRoutine(this, Fade());
/// Take arguments by value, because references to the caller's variables dangle after the first wait.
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

/// Handle of a started routine or delayed call. Destroying the handle does not stop the routine.
class Routine {
public:
    /// False once it has ended or was stopped.
    bool Running() const;
    /// Stops the routine and destroys its local variables. If the routine stops itself, this happens at its next wait.
    void Stop();

private:
    friend class Routines;
    friend Routine StartRoutine(Component*, Steps);
    friend void StopRoutines(Component*);
    struct State;
    std::shared_ptr<State> state_;
};

/// Runs the routine up to its first wait, then resumes it each frame after the updates. It stops when its host is
/// destroyed, but keeps running while the host is disabled or its node is inactive. An exception is logged and stops
/// the routine. Nothing runs if the host is already being destroyed.
Routine StartRoutine(Component* host, Steps steps);
void StopRoutines(Component* host);
/// Calls `call` after `seconds` of scaled time and then, if `repeat` is above 0, every `repeat` seconds.
Routine CallLater(Component* host, float seconds, Delegate<void()> call, float repeat = 0);

/// Scheduler of all running routines. The frame loop calls it.
class Routines {
public:
    static void Step();        // resumes routines whose wait is over
    static void EndOfFrame();  // resumes routines that wait for the end of the frame
    static bool AnyAwaitsEndOfFrame();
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
