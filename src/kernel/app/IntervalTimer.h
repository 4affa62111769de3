#pragma once

#include "kernel/app/TimerList.h"
#include "kernel/core/Singleton.h"

namespace ZUroz {

using DelayDelegate = runtime::Delegate<void(const runtime::Value&)>;

/// The application's timers: the UI, voice messages and cut scenes run things later or again and again with it. Stepped
/// on logic frames, right after the system timer service. Main thread only.
class IntervalTimer : public LightQz::Singleton, public TimerList<DelayDelegate> {
public:
    /// Made on first use; the application's start adds it to the frame driver.
    static IntervalTimer* Inst();

    IntervalTimer();
    void InitSingleton() override {}
    void UnInitSingleton() override {}
    void SingletonUpdate(float fTime, float fDTime) override;

    /// The milliseconds between the two latest logic frames. Installed by the system timer service.
    static inline runtime::Delegate<double()> getDistanceTime;
};

}  // namespace ZUroz
