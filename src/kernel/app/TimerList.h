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

/// What the application's two timers have in common: callbacks that run every so many milliseconds or updates, and
/// callbacks that run once after them. `ParamDelegate` takes the argument that was registered with it, behind the
/// timer's key if it wants that, too. Who registers keeps only the key.
template <class ParamDelegate>
class TimerList {
public:
    TimerList() = default;
    TimerList(const TimerList&) = delete;
    TimerList& operator=(const TimerList&) = delete;

    // `delay` in milliseconds, `delayFrame` in updates; `repeatTime` -1 runs until cleared, 0 runs once. A timer runs
    // at most once in an update, and not in the one that it is made in.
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

    /// Runs the callback at the end of the next update, once however often it is added.
    void CallLater(DelayVoidDelegate action) {
        if (action && std::ranges::find(_actionlist, action) == _actionlist.end()) {
            _actionlist.push_back(std::move(action));
        }
    }
    void Remove(const DelayVoidDelegate& action) {
        const auto found = std::ranges::find(_actionlist, action);
        if (found != _actionlist.end()) {
            *found = nullptr;  // keeps its place: the list may be running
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

        /// Steps the timer; a cleared one is always due, so that it gets retired.
        bool IsTimerOut(double distanceTime) {
            if (_isCleared) {
                return true;
            }
            _calcTime += _isFrameLoop ? 1 : distanceTime;
            if (_calcTime < _delayTime) {
                return false;
            }
            _calcTime = _isFrameLoop ? 0 : _calcTime - _delayTime;  // what is over counts for the next run
            return true;
        }

        void Execute(int32_t key) {
            if (_isCleared) {
                return;
            }
            // Copies: the callback may clear its own timer. An argument asks for the callback that takes one, but
            // whichever there is runs, so that the timer comes to its end.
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

    /// From now on, the updates step the timers made so far.
    void ActivatePending() { m_activeCount = _delayList.size(); }

    /// Steps the admitted timers in the order of their registration and runs the due ones. An exception of a callback
    /// ends the update; the timer then has not run.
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

    /// Runs the call-later callbacks. Those added by one of them are dropped.
    void UIUpdate() {
        for (std::size_t i = 0, count = _actionlist.size(); i < count; ++i) {
            if (const DelayVoidDelegate action = std::exchange(_actionlist[i], nullptr)) {
                action();
            }
        }
        _actionlist.clear();
    }

    /// Null for a key that is not in use.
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
    std::size_t m_activeCount = 0;                  // how many of them are stepped
    std::vector<typename Timers::node_type> _pool;  // retired timers, memory and all
    std::vector<DelayVoidDelegate> _actionlist;
    int32_t increaseKey = 1;  // the last key given out
};

}  // namespace ZUroz
