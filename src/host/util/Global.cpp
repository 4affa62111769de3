/*
 * Holds the shared application state's less simple parts: the quit flag's binding, the time since
 * start and the reset.
 */
#include "host/util/Global.h"

#include "kernel/core/SingletonManager.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Numbers.h"

namespace ZUroz {

// A reference bound at compile time, so code that runs during static initialisation can already
// use it.
constinit bool& Global::isQuitGame = LightQz::SingletonManager::s_IsQuitGame;

int64_t Global::ElapsedMilliseconds() {
    if (!stopWatch) {
        throw runtime::NullReferenceError("The application's stopwatch is not running.");
    }
    return runtime::ToInt64((runtime::Time::Real() - *stopWatch) * 1000);
}

void Global::Reset() {
    m_Engine = nullptr;
    timerBridge = nullptr;
    stopWatch.reset();
    lastClickPosition = {};
    originalScreenSize = {};
    ClientLog.clear();
    savedBrightness = -3;
    // Clearing `isQuitGame` also clears the frame driver's flag.
    isLoadLuaByDiscreteFile = isEnterGame = isLowBrightness = isQuitGame = _HasEnterSelectServer = false;
    isReStartLuaSingleton = true;
}

}  // namespace ZUroz
