/*
 * Runs coroutines over several frames on behalf of a host component. `StartRoutine` lists the
 * routine and runs it up to its first wait; after that `Walk` visits the list and `Advance`
 * resumes each routine whose wait is over. Conditions are tested in `Ready`, and stopping or
 * finishing goes through `End`. Since a routine's code and the destructors of its locals can start
 * or stop others at any point, the list is walked by index and entries are erased only when no
 * walk is in progress.
 */
#include "runtime/scene/Routine.h"

#include <algorithm>
#include <vector>

#include "runtime/core/Clock.h"
#include "runtime/scene/Component.h"
#include "runtime/scene/LifeCycle.h"
#include "runtime/scene/Node.h"
#include "runtime/scene/Transform.h"

namespace runtime {

struct Routine::State {
    State(Component& host, Steps steps) : host(host), steps(std::move(steps)) {}

    Component& host;  // destroying the host stops the routine
    Steps steps;
    int32_t frame = 0;  // of the last step
    bool running = true;
    bool busy = false;  // its code is on the stack
};

struct Routines::Content {
    std::vector<std::shared_ptr<Routine::State>> all;  // in the order of starting
    int depth = 0;                                     // number of iterations in progress
    // Set by `End` and cleared by `Walk`, which then looks for routines that waited for an ending.
    bool someEnded = false;
};

Routines::Content& Routines::Get() {
    static Content& content = *new Content;
    return content;
}

// Waits ---------------------------------------------------------------------------------------------------------

Wait NextFrame() {
    return {};
}

Wait Seconds(float scaledSeconds) {
    // The due time is fixed when `Seconds` is called, and the condition compares against it at
    // each poll.
    return UntilTrue([due = Time::Now() + scaledSeconds] { return Time::Now() >= due; });
}

Wait EndOfFrame() {
    return {Wait::Until::EndOfFrame, {}};
}

Wait UntilEnded(const Routine& other) {
    // The lambda holds its own copy of the handle, so the other routine's state stays valid even
    // if the caller drops its handle. A handle that never got a routine counts as ended.
    return {Wait::Until::Ended, [other] { return !other.Running(); }};
}

// The handle ----------------------------------------------------------------------------------------------------

bool Routine::Running() const {
    return state_ != nullptr && state_->running;
}

void Routine::Stop() {
    if (Running()) {
        Routines::End(*std::shared_ptr(state_));  // the routine's locals may own this handle
    }
}

// Running them --------------------------------------------------------------------------------------------------

void Routines::End(Routine::State& state) {
    state.running = false;
    Get().someEnded = true;
    // A busy routine cannot be destroyed, because its own code is on the stack. `Advance` or
    // `Ready` calls `End` again once that code returns. Otherwise the steps are first moved out,
    // so `state.steps` is already empty when the destructors of the routine's locals run.
    if (!state.busy) {
        const Steps dropped = std::move(state.steps);
    }
}

bool Routines::Ready(Routine::State& state) {
    const std::function<bool()>& ready = state.steps.handle_.promise().wait.ready;
    bool answer = false;
    state.busy = true;  // the condition may stop its own routine
    try {
        answer = ready();
    } catch (...) {
        LifeCycle::LogCaught(state.host);
        state.running = false;
    }
    state.busy = false;
    if (!state.running) {
        End(state);
    }
    // A condition that returned true after stopping its own routine must not lead to a resume,
    // because the steps are gone by now.
    return answer && state.running;
}

void Routines::Advance(Routine::State& state) {
    // Each round runs the code up to its next wait. If that wait is for a routine that has already
    // ended, the loop continues at once instead of losing a frame.
    do {
        const auto handle = state.steps.handle_;
        state.busy = true;
        handle.resume();
        state.busy = false;
        state.frame = Time::FrameNumber();
        // An exception that escapes the coroutine is stored in its promise and leaves it at its
        // final suspension. Rethrowing it inside `Guard` attributes it to the host, and `done()`
        // below then ends the routine.
        if (const std::exception_ptr error = std::exchange(handle.promise().error, nullptr)) {
            LifeCycle::Guard(state.host, [&] { std::rethrow_exception(error); });
        }
        if (handle.done() || !state.running) {
            End(state);
            return;
        }
    } while (state.steps.handle_.promise().wait.until == Wait::Until::Ended && Ready(state));
}

void Routines::Walk(bool endOfFrame) {
    Content& content = Get();
    ++content.depth;
    const int32_t frame = Time::FrameNumber();
    // The count is taken beforehand, so routines started during this pass are not visited in it;
    // `StartRoutine` has already run their first step. `state` refers to the shared object and not
    // to the vector's element, so it survives a reallocation.
    for (std::size_t i = 0, count = content.all.size(); i < count; ++i) {
        Routine::State& state = *content.all[i];
        if (!state.running || state.busy) {
            continue;
        }
        const Wait::Until until = state.steps.handle_.promise().wait.until;
        // The frame check keeps a routine from resuming twice in a frame. One that starts in frame
        // 7 and yields `NextFrame()` is skipped by a `Step` in frame 7 and resumes in frame 8.
        // Waits for the end of the frame have no such check, so the same routine could resume at
        // the end of frame 7.
        if (endOfFrame ? until == Wait::Until::EndOfFrame
                       : state.frame != frame &&
                             (until == Wait::Until::Frame || (until == Wait::Until::Ready && Ready(state)))) {
            Advance(state);
        }
    }
    while (std::exchange(content.someEnded, false)) {  // routines that waited for them resume in the same frame
        // A resumed routine may end too, which sets the flag for another pass. If C waits for B
        // and B for A, listed in the order C, B, A, the end of A resumes B in the first pass and C
        // in the second.
        for (std::size_t i = 0; i < content.all.size(); ++i) {
            Routine::State& state = *content.all[i];
            if (state.running && !state.busy && state.steps.handle_.promise().wait.until == Wait::Until::Ended &&
                Ready(state)) {
                Advance(state);
            }
        }
    }
    // Erasing shifts the indexes that an outer walk still uses, so only the outermost one does it.
    if (--content.depth == 0) {
        std::erase_if(content.all, [](const auto& state) { return !state->running && !state->busy; });
    }
}

void Routines::Step() {
    Walk(false);
}

void Routines::EndOfFrame() {
    Walk(true);
}

bool Routines::AnyAwaitsEndOfFrame() {
    return std::ranges::any_of(Get().all, [](const auto& state) {
        return state->running && state->steps.handle_.promise().wait.until == Wait::Until::EndOfFrame;
    });
}

void Routines::Reset() {
    Content& content = Get();
    for (std::size_t i = 0; i < content.all.size(); ++i) {
        // The copy keeps the state alive while `End` destroys the routine's locals, whose
        // destructors may change the list.
        const std::shared_ptr<Routine::State> state = content.all[i];
        if (state->running) {
            End(*state);
        }
    }
    if (content.depth == 0) {
        content.all.clear();
    }
}

Routine StartRoutine(Component* host, Steps steps) {
    if (host == nullptr) {
        throw NullReferenceError("A routine needs a component to run on!");
    }
    Routine routine;
    // A transform is always marked as being destroyed, so its node has to answer.
    const bool isTransform = Object::LifeOf(host).alive && host == host->transform_;
    const Life& life = Object::LifeOf(isTransform ? static_cast<Object*>(host->node_) : host);
    if (life.alive && !life.destroying) {
        routine.state_ = std::make_shared<Routine::State>(*host, std::move(steps));
        host->hasRoutines_ = true;
        // Listed before its first step, so that `StopRoutines` finds it if that step calls it for
        // the same host.
        Routines::Get().all.push_back(routine.state_);
        Routines::Advance(*routine.state_);
    }
    return routine;
}

void StopRoutines(Component* host) {
    if (host == nullptr || !host->hasRoutines_) {
        return;
    }
    const auto& all = Routines::Get().all;
    for (std::size_t i = 0; i < all.size(); ++i) {
        const std::shared_ptr<Routine::State> state = all[i];
        if (state->running && &state->host == host) {
            Routines::End(*state);
        }
    }
}

// With `seconds` at 0 the call still comes no earlier than the next frame, because a condition is
// not polled in the frame in which the routine last ran.
static Steps CallSteps(float seconds, Delegate<void()> call, float repeat) {
    double due = Time::Now() + seconds;
    do {
        co_yield UntilTrue([due] { return Time::Now() >= due; });
        call();
        // Counting from the due time avoids drift: with `repeat` 0.5, a call due at 11 but made at
        // 11.02 is followed by one due at 11.5. If a long frame then ends at 13, one call is made
        // and the next is due at 13, not at 12.
        due = std::max(due + repeat, Time::Now());  // skip the calls that a long frame missed
    } while (repeat > 0 && !call.TargetGone());
}

Routine CallLater(Component* host, float seconds, Delegate<void()> call, float repeat) {
    return StartRoutine(host, CallSteps(seconds, std::move(call), repeat));
}

}  // namespace runtime
