#pragma once

#include <cstdint>
#include <mutex>

#include "kernel/data/EngineState.h"
#include "runtime/core/Delegate.h"
#include "runtime/core/Value.h"

namespace LightQz {

/// What a task does. It gets the task's extra object and integer to run, and none and -1 to stop: the latter on the
/// thread that cancels, while the run may still be in progress or about to begin. It runs and is dropped on a work
/// thread, so neither it nor the object may refer to what the runtime owns.
using WantToDo = runtime::Delegate<eTaskErrCode(const runtime::Value& value0, int32_t value1)>;

/// The one thing that a work thread does at a time. Any thread.
class Task {
public:
    virtual ~Task() = default;

    /// `fOut` is a time-out in seconds, which nobody watches: a task runs until it ends or is cancelled.
    void SetTaskData(WantToDo wdo, int32_t handle, float fOut, int32_t uExr, runtime::Value oExr);
    /// Asks the function to stop, and drops it.
    virtual bool Cancel();
    /// `eEC_Wait` when there is nothing to do.
    virtual eTaskErrCode DoTask();
    virtual void CompleteTask(eTaskErrCode err);

    void SetStatus(eTaskStatus status);
    eTaskStatus GetStatus() const { return Read(m_kStatus); }
    eTaskErrCode GetErrorCode() const { return Read(m_uiErrorCode); }
    /// 0 without a task.
    int32_t Gethandle() const { return Read(m_uHandle); }
    int32_t GetExtData() const { return Read(m_uExtData); }

protected:
    template <class T>
    T Read(const T& field) const {
        const std::lock_guard lock(m_lock);
        return field;
    }

    mutable std::mutex m_lock;  // guards the fields; the function is called without it
    WantToDo m_taskfunc;
    runtime::Value m_oExtData;
    int32_t m_uExtData = 0;
    int32_t m_uHandle = 0;
    uint32_t m_completions = 0;  // lets `Cancel` notice that the task ended during the stop call
    eTaskStatus m_kStatus = eTaskStatus::eTS_Unstart;
    eTaskErrCode m_uiErrorCode = eTaskErrCode::eEC_OK;
};

}  // namespace LightQz
