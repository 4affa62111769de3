#include "kernel/app/DelayExecutor.h"

namespace ZUroz {

void DelayAction::Invoke(LuaDelayVoidDelegate _playFun, int32_t delayTime) {
    Stop();
    playFunId = CallTimer::Inst()->SetInterval(std::move(_playFun), delayTime, 1);
}

void DelayAction::Stop() {
    CallTimer::Inst()->ClearInterval(std::exchange(playFunId, -1));
}

void DelayExecutor::Invoke(const LuaDelayVoidDelegate& fun, int32_t delayMilliSecond) {
    funMap[fun].Invoke(fun, delayMilliSecond);
}

void DelayExecutor::InvokeFrame(const LuaDelayVoidDelegate& fun, int32_t frameCount) {
    Invoke(fun, frameCount * SPAN_FRAME);
}

void DelayExecutor::Stop(const LuaDelayVoidDelegate& fun) {
    const auto found = funMap.find(fun);
    if (found != funMap.end()) {
        found->second.Stop();
        funMap.erase(found);
    }
}

void DelayExecutor::Clear() {
    for (auto& [fun, action] : funMap) {
        action.Stop();
    }
    funMap.clear();
}

}  // namespace ZUroz
