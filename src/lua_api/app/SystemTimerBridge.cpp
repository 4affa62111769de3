#include "lua_api/app/SystemTimerBridge.h"

#include "kernel/app/IntervalTimer.h"
#include "kernel/core/SingletonDeclare.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Numbers.h"
#include "runtime/lua/Module.h"
#include "script/calls/CsCallLuaMgr.h"

namespace ZUroz {

SystemTimerBridge::SystemTimerBridge()
    : Singleton(true, LightQz::eGameSingletonDeclare::eTimerBridge, LightQz::eGameSingletonDeclare::eTimerBridge),
      m_startTime(runtime::Time::Real()) {
    m_inst = this;
    IntervalTimer::getDistanceTime = &getDistanceTime;
}

SystemTimerBridge::~SystemTimerBridge() {
    if (m_inst == this) {
        m_inst = nullptr;
        IntervalTimer::getDistanceTime = nullptr;
    }
}

SystemTimerBridge& SystemTimerBridge::Require() {
    if (m_inst == nullptr) {
        throw runtime::NullReferenceError("The system timer is not running.");
    }
    return *m_inst;
}

int64_t SystemTimerBridge::ElapsedMilliseconds() const {
    return runtime::ToInt64((runtime::Time::Real() - m_startTime) * 1000);
}

double SystemTimerBridge::getTotalTime() {
    return static_cast<double>(Require().m_totalTime);
}

double SystemTimerBridge::getDistanceTime() {
    return static_cast<double>(Require().m_distanceTime);
}

double SystemTimerBridge::getRunTime() {
    return static_cast<double>(Require().ElapsedMilliseconds());
}

void SystemTimerBridge::SingletonUpdate(double fTime, float fDTime) {
    const int64_t elapsed = ElapsedMilliseconds();
    m_distanceTime = elapsed - m_totalTime;
    m_totalTime = elapsed;
    CsCallLuaMgr::LuaCallCallTimer(fTime, fDTime);
}

const runtime::lua::Module kSystemTimerBridgeModule =
    runtime::lua::Module("luaBridge.EngineBridge.SystemTimerBridge")
        // Milliseconds from the start to the last logic frame, between the last two logic frames, and from the start
        // until now.
        .Function("getTotalTime", &SystemTimerBridge::getTotalTime)
        .Function("getDistanceTime", &SystemTimerBridge::getDistanceTime)
        .Function("getRunTime", &SystemTimerBridge::getRunTime)
        .Function("InitSingleton", [] { SystemTimerBridge::Require().InitSingleton(); })
        .Function("UnInitSingleton", [] { SystemTimerBridge::Require().UnInitSingleton(); })
        .Function("SingletonUpdate",
                  [](double time, float delta) { SystemTimerBridge::Require().SingletonUpdate(time, delta); });

}  // namespace ZUroz
