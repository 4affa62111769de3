#pragma once

#include "kernel/app/TimerList.h"

namespace ZUroz {

using LuaDelayVoidDelegate = DelayVoidDelegate;
/// Takes the timer's key and its argument.
using LuaDelayDelegate = runtime::Delegate<void(int32_t, const runtime::Value&)>;

/// Timers that can also be asked how much time they have left. `IntervalTimer` steps them after its own. A new one
/// starts to count one update later than there. Main thread only.
class CallTimer : public TimerList<LuaDelayDelegate> {
public:
    /// Made on first use.
    static CallTimer* Inst();

    /// One update of the instance, if there is one.
    static void SingletonUpdate(float fTime, float fDTime);

    /// What is left of the current period, in milliseconds or updates; -1 for a timer that is no more.
    double TriggerLeftTime(int32_t key);
    /// The argument that the timer was made with.
    runtime::Value GetTriggerParam(int32_t key);

private:
    static inline CallTimer* s_inst = nullptr;
};

}  // namespace ZUroz
