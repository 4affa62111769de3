/*
 * Carries one piece of work from `SetUp` through `Execute` on a worker to `OnExecuteEnd`.
 * Exceptions from either callback are logged and go no further, so a failed piece of work still
 * gets its end callback.
 */
#include "kernel/parallel/WorkItem.h"

#include "kernel/core/LDebug.h"
#include "runtime/core/Log.h"

namespace LightQz {

void WorkItem::SetUp(WorkCallback callback, OnWaitTaskDone end, runtime::Value state, std::string tips) {
    if (!callback) {
        throw runtime::ArgumentError("callback");
    }
    _executed = false;
    _callback = std::move(callback);
    _endCallback = std::move(end);
    m_state = std::move(state);
    m_tips = std::move(tips);
}

void WorkItem::Destroy() {
    PoolObject::Destroy();
    _callback = nullptr;
    _endCallback = nullptr;
    m_state = nullptr;
}

void WorkItem::Execute() {
    if (_executed) {
        throw runtime::ApplicationError("当前 WorkItem 已经执行");
    }
    // Set before the call, so that work which throws also counts as executed and cannot run twice.
    _executed = true;
    try {
        _callback(m_state);
    } catch (...) {
        LogError("Execute ");
    }
}

void WorkItem::OnExecuteEnd() {
    if (_endCallback) {
        try {
            // The argument is 0 after a failure too, so it does not tell the outcome.
            _endCallback(0);
        } catch (...) {
            LogError("OnExecuteEnd ");
        }
    }
}

void WorkItem::LogError(std::string_view step) const {
    // Tips of "load" and a failing `Execute` give "load Execute " followed by the exception's
    // text.
    std::string text = m_tips.empty() ? "" : m_tips + " ";
    text.append(step).append(runtime::Log::CaughtText());
    LDebug::Error(text, " ");
}

void WorkItemPool::Delete(PoolObject* obj) {
    if (obj != nullptr) {
        obj->Destroy();
    }
    PoolBase::Delete(obj);
}

}  // namespace LightQz
