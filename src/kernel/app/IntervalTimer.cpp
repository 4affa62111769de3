#include "kernel/app/IntervalTimer.h"

#include "kernel/app/CallTimer.h"
#include "kernel/core/SingletonDeclare.h"

namespace ZUroz {

IntervalTimer* IntervalTimer::Inst() {
    // Never destroyed: at exit, the callbacks' owners are already gone.
    static IntervalTimer* const timer = new IntervalTimer;
    return timer;
}

IntervalTimer::IntervalTimer()
    : Singleton(true, LightQz::eGameSingletonDeclare::eIntervalTimer, LightQz::eGameSingletonDeclare::eIntervalTimer) {}

void IntervalTimer::SingletonUpdate(double fTime, float fDTime) {
    ActivatePending();
    ExecuteAction(getDistanceTime());
    UIUpdate();
    CallTimer::SingletonUpdate(fTime, fDTime);
}

}  // namespace ZUroz
