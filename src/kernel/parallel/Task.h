#pragma once

#include <cstdint>
#include <mutex>

#include "kernel/data/EngineState.h"
#include "runtime/core/Delegate.h"
#include "runtime/core/Value.h"

namespace LightQz {

/// A task's function. It is called with the task's extra object and integer to run, and with none and -1 to stop. The
/// stop call comes on the cancelling thread, possibly during or just before the run. The function runs and is destroyed
/// on a work thread, so neither it nor the extra object may refer to a runtime object.
using WantToDo = runtime::Delegate<eTaskErrCode(const runtime::Value& value0, int32_t value1)>;

/// The task record of a work thread. It may be used from any thread.
class Task {
public:
    virtual ~Task() = default;

    /// `fOut` is a timeout in seconds that is not enforced: a task runs until it ends or is cancelled.
    void SetTaskData(WantToDo wdo, int32_t handle, float fOut, int32_t uExr, runtime::Value oExr);
    /// Asks the function to stop, then completes the task with `eEC_Stop`.
    virtual bool Cancel();
    /// Runs the function. Returns `eEC_Wait` if there is none.
    virtual eTaskErrCode DoTask();
    virtual void CompleteTask(eTaskErrCode err);

    void SetStatus(eTaskStatus status);
    eTaskStatus GetStatus() const { return Read(m_kStatus); }
    eTaskErrCode GetErrorCode() const { return Read(m_uiErrorCode); }
    /// Returns 0 if no task is set.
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
