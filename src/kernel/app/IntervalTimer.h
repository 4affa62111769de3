#pragma once

#include "kernel/app/TimerList.h"
#include "kernel/core/Singleton.h"

namespace ZUroz {

using DelayDelegate = runtime::Delegate<void(const runtime::Value&)>;

/// The application's timers, for what is to run later or again and again. Stepped on logic frames, right after the
/// clock that measures them. Main thread only.
class IntervalTimer : public LightQz::Singleton, public TimerList<DelayDelegate> {
public:
    /// Made on first use; the client's `Engine` registers it with the frame driver.
    static IntervalTimer* Inst();

    IntervalTimer();
    void InitSingleton() override {}
    void UnInitSingleton() override {}
    void SingletonUpdate(float fTime, float fDTime) override;

    /// The milliseconds between the two latest logic frames. Installed by the client's `Engine`.
    static inline runtime::Delegate<double()> getDistanceTime;
};

}  // namespace ZUroz
