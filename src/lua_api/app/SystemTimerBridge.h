#pragma once

#include <cstdint>

#include "kernel/core/Singleton.h"

namespace ZUroz {

/// The service that measures the real time between logic frames and drives the timers of the Lua scripts.
/// `Global::Init` creates and registers it. While it exists, it is also the clock of `IntervalTimer`.
class SystemTimerBridge : public LightQz::Singleton {
public:
    SystemTimerBridge();
    ~SystemTimerBridge() override;

    // All three return whole milliseconds, and throw NullReferenceError while there is no instance.
    /// The time from the construction to the last update.
    static double getTotalTime();
    /// The time between the last two updates. The first update measures from the construction.
    static double getDistanceTime();
    /// The time from the construction until now.
    static double getRunTime();

    void InitSingleton() override {}
    void UnInitSingleton() override {}
    void SingletonUpdate(double fTime, float fDTime) override;

    /// The instance. Throws NullReferenceError while there is none.
    static SystemTimerBridge& Require();

private:
    int64_t ElapsedMilliseconds() const;

    static inline SystemTimerBridge* m_inst = nullptr;

    double m_startTime;  // real seconds
    int64_t m_totalTime = 0;
    int64_t m_distanceTime = 0;
};

}  // namespace ZUroz
