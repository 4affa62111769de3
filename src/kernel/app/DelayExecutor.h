#pragma once

#include <unordered_map>

#include "kernel/app/CallTimer.h"

namespace ZUroz {

/// One delayed run that starts anew each time it is invoked.
class DelayAction {
public:
    void Invoke(LuaDelayVoidDelegate _playFun, int32_t delayTime);
    void Stop();

private:
    int32_t playFunId = -1;
};

/// Delayed runs by callback: invoking one again before it has run puts it off.
class DelayExecutor {
public:
    static constexpr int32_t SPAN_FRAME = 33;  // milliseconds

    void Invoke(const LuaDelayVoidDelegate& fun, int32_t delayMilliSecond);
    void InvokeFrame(const LuaDelayVoidDelegate& fun, int32_t frameCount);
    void Stop(const LuaDelayVoidDelegate& fun);
    void Clear();

private:
    std::unordered_map<LuaDelayVoidDelegate, DelayAction> funMap;
};

}  // namespace ZUroz
