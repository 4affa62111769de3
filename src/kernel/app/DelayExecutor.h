#pragma once

#include <unordered_map>

#include "kernel/app/CallTimer.h"

namespace ZUroz {

/// A single delayed call. Invoking it again restarts the delay.
class DelayAction {
public:
    void Invoke(LuaDelayVoidDelegate _playFun, int32_t delayTime);
    void Stop();

private:
    int32_t playFunId = -1;
};

/// Delayed calls keyed by callback. Invoking a callback that is still pending postpones it.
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
