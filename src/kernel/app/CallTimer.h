#pragma once

#include "kernel/app/TimerList.h"

namespace ZUroz {

using LuaDelayVoidDelegate = DelayVoidDelegate;
/// Receives the timer's key and the argument it was registered with.
using LuaDelayDelegate = runtime::Delegate<void(int32_t, const runtime::Value&)>;

/// Timers that can report their remaining time. `IntervalTimer` updates them after its own timers. A new timer starts
/// counting one update later than an `IntervalTimer` timer does. Main thread only.
class CallTimer : public TimerList<LuaDelayDelegate> {
public:
    /// Returns the instance, which is created on first use.
    static CallTimer* Inst();

    /// Updates the instance, if it exists.
    static void SingletonUpdate(double fTime, float fDTime);

    /// Returns the rest of the current period, in milliseconds or updates; -1 if the timer no longer exists.
    double TriggerLeftTime(int32_t key);
    /// Returns the argument that the timer was registered with.
    runtime::Value GetTriggerParam(int32_t key);

private:
    static inline CallTimer* s_inst = nullptr;
};

}  // namespace ZUroz
