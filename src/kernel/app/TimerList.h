#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <vector>

#include "runtime/core/Delegate.h"
#include "runtime/core/Value.h"

namespace ZUroz {

using DelayVoidDelegate = runtime::Delegate<void()>;

/// Shared implementation of `IntervalTimer` and `CallTimer`: callbacks that run at intervals of milliseconds or
/// updates, and call-later callbacks that run once. `ParamDelegate` receives the registered argument, optionally
/// preceded by the timer's key. Callers identify a timer by the key returned at registration.
template <class ParamDelegate>
class TimerList {
public:
    TimerList() = default;
    TimerList(const TimerList&) = delete;
    TimerList& operator=(const TimerList&) = delete;

    // `delay` is in milliseconds, `delayFrame` in updates. A `repeatTime` of -1 repeats until cleared, and 0 runs once.
    // A timer fires at most once per update, and never in the update that registered it.
    int32_t SetInterval(DelayVoidDelegate action, int32_t delay, int32_t repeatTime) {
        return Register({._action = std::move(action), ._delayTime = delay, ._repeatTime = repeatTime});
    }
    int32_t SetIntervalForParm(ParamDelegate deleg, int32_t delay, int32_t repeatTime, runtime::Value param) {
        return Register(
            {._deleg = std::move(deleg), ._param = std::move(param), ._delayTime = delay, ._repeatTime = repeatTime});
    }
    int32_t SetFrameLoop(DelayVoidDelegate action, int32_t delayFrame, int32_t repeatTime) {
        return Register(
            {._action = std::move(action), ._delayTime = delayFrame, ._repeatTime = repeatTime, ._isFrameLoop = true});
    }
    int32_t SetFrameLoopForParm(ParamDelegate deleg, int32_t delayFrame, int32_t repeatTime, runtime::Value param) {
        return Register({._deleg = std::move(deleg),
                         ._param = std::move(param),
                         ._delayTime = delayFrame,
                         ._repeatTime = repeatTime,
                         ._isFrameLoop = true});
    }

    /// Keys that are not in use are ignored.
    void ClearInterval(int32_t key) {
        if (Handler* timer = Find(key)) {
            timer->Clear();
        }
    }
    void ClearLoop(int32_t key) { ClearInterval(key); }

    /// Runs the callback at the end of the next update. Adding it several times runs it once.
    void CallLater(DelayVoidDelegate action) {
        if (action && std::ranges::find(_actionlist, action) == _actionlist.end()) {
            _actionlist.push_back(std::move(action));
        }
    }
    void Remove(const DelayVoidDelegate& action) {
        const auto found = std::ranges::find(_actionlist, action);
        if (found != _actionlist.end()) {
            *found = nullptr;  // not erased: the list may be being iterated
        }
    }

protected:
    struct Handler {
        DelayVoidDelegate _action{};
        ParamDelegate _deleg{};
        runtime::Value _param{};
        int32_t _delayTime = 0;
        int32_t _repeatTime = 1;
        bool _isFrameLoop = false;
        bool _isCleared = false;
        int32_t _exeTime = 0;
        double _calcTime = 0;  // milliseconds or updates since the last run

        /// Advances the timer and returns whether it is due. A cleared timer is always due, so that it gets removed.
        bool IsTimerOut(double distanceTime) {
            if (_isCleared) {
                return true;
            }
            _calcTime += _isFrameLoop ? 1 : distanceTime;
            if (_calcTime < _delayTime) {
                return false;
            }
            _calcTime = _isFrameLoop ? 0 : _calcTime - _delayTime;  // the excess carries over
            return true;
        }

        void Execute(int32_t key) {
            if (_isCleared) {
                return;
            }
            // The callback may clear its own timer, so it is called through a copy. With an argument, the callback that
            // takes one is preferred; otherwise whichever callback is set runs.
            if (_deleg && (!_action || !_param.IsNone())) {
                const ParamDelegate deleg = _deleg;
                const runtime::Value param = _param;
                if constexpr (std::is_invocable_v<ParamDelegate, int32_t, const runtime::Value&>) {
                    deleg(key, param);
                } else {
                    deleg(param);
                }
            } else if (_action) {
                const DelayVoidDelegate action = _action;
                action();
            }
            ++_exeTime;
        }
        bool IsRepeatOver() const { return _isCleared || (_repeatTime != -1 && _exeTime >= _repeatTime); }
        void Clear() { *this = Handler{._isCleared = true}; }
    };

    /// Activates the timers registered so far; `ExecuteAction` skips those that are not active yet.
    void ActivatePending() { m_activeCount = _delayList.size(); }

    /// Advances the active timers in registration order and runs those that are due. An exception from a callback
    /// aborts the update, and that run is not counted.
    void ExecuteAction(double distanceTime) {
        for (std::size_t i = 0; i < m_activeCount;) {
            Timer& timer = *_delayList[i];
            if (timer.second.IsTimerOut(distanceTime)) {
                timer.second.Execute(timer.first);
                if (timer.second.IsRepeatOver()) {
                    timer.second.Clear();
                    _delayList.erase(_delayList.begin() + i);
                    --m_activeCount;
                    _pool.push_back(_delayDic.extract(timer.first));
                    continue;
                }
            }
            ++i;
        }
    }

    /// Runs the call-later callbacks. Callbacks added during this call are dropped.
    void UIUpdate() {
        for (std::size_t i = 0, count = _actionlist.size(); i < count; ++i) {
            if (const DelayVoidDelegate action = std::exchange(_actionlist[i], nullptr)) {
                action();
            }
        }
        _actionlist.clear();
    }

    /// Returns null for a key that is not in use.
    Handler* Find(int32_t key) {
        const auto found = _delayDic.find(key);
        return found != _delayDic.end() ? &found->second : nullptr;
    }

private:
    using Timers = std::unordered_map<int32_t, Handler>;
    using Timer = typename Timers::value_type;

    int32_t Register(Handler handler) {
        do {
            increaseKey = increaseKey >= std::numeric_limits<int32_t>::max() - 1 ? 1 : increaseKey + 1;
        } while (_delayDic.contains(increaseKey));

        typename Timers::iterator timer;
        if (_pool.empty()) {
            timer = _delayDic.emplace(increaseKey, std::move(handler)).first;
        } else {
            typename Timers::node_type node = std::move(_pool.back());
            _pool.pop_back();
            node.key() = increaseKey;
            node.mapped() = std::move(handler);
            timer = _delayDic.insert(std::move(node)).position;
        }
        _delayList.push_back(&*timer);
        return increaseKey;
    }

    Timers _delayDic;                               // by key
    std::vector<Timer*> _delayList;                 // in the order of registration
    std::size_t m_activeCount = 0;                  // the number of active timers at the front of the list
    std::vector<typename Timers::node_type> _pool;  // map nodes of finished timers, for reuse
    std::vector<DelayVoidDelegate> _actionlist;
    int32_t increaseKey = 1;  // the last key assigned
};

}  // namespace ZUroz
