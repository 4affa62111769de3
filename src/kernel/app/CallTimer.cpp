#include "kernel/app/CallTimer.h"

#include "kernel/app/IntervalTimer.h"

namespace ZUroz {

CallTimer* CallTimer::Inst() {
    if (s_inst == nullptr) {
        s_inst = new CallTimer;  // never destroyed, like IntervalTimer
    }
    return s_inst;
}

void CallTimer::SingletonUpdate(double /*fTime*/, float /*fDTime*/) {
    if (s_inst != nullptr) {
        s_inst->ExecuteAction(IntervalTimer::getDistanceTime());
        s_inst->UIUpdate();
        s_inst->ActivatePending();
    }
}

double CallTimer::TriggerLeftTime(int32_t key) {
    const Handler* timer = Find(key);
    return timer == nullptr || timer->_isCleared ? -1 : std::max(timer->_delayTime - timer->_calcTime, 0.0);
}

runtime::Value CallTimer::GetTriggerParam(int32_t key) {
    const Handler* timer = Find(key);
    return timer != nullptr ? timer->_param : runtime::Value();
}

}  // namespace ZUroz
