#pragma once

#include "kernel/app/TimerList.h"
#include "kernel/core/Singleton.h"

namespace ZUroz {

using DelayDelegate = runtime::Delegate<void(const runtime::Value&)>;

/// The application's timers for delayed and repeated callbacks. They are updated on logic frames, right after the clock
/// that measures the elapsed time. Main thread only.
class IntervalTimer : public LightQz::Singleton, public TimerList<DelayDelegate> {
public:
    /// Returns the instance, which is created on first use. The application registers it with the frame driver.
    static IntervalTimer* Inst();

    IntervalTimer();
    void InitSingleton() override {}
    void UnInitSingleton() override {}
    void SingletonUpdate(double fTime, float fDTime) override;

    /// Returns the milliseconds between the last two logic frames. Installed by the application.
    static inline runtime::Delegate<double()> getDistanceTime;
};

}  // namespace ZUroz
