/*
 * Sleeps until `PushTask` stores a task and wakes the thread, runs it in `ThreadWork`, then
 * reports its handle to the dispatcher.
 */
#include "kernel/parallel/WorkThread.h"

#include "kernel/core/LDebug.h"
#include "kernel/parallel/DispatchThread.h"
#include "runtime/core/Log.h"

namespace LightQz {

bool WorkThread::PushTask(WantToDo wdo, int32_t handle, float fOut, int32_t uExr, runtime::Value oExr) {
    const std::lock_guard lock(m_lock);
    if (!wdo || m_busy) {
        return false;
    }
    m_busy = true;
    m_handle = handle;
    m_spCurTask.SetTaskData(std::move(wdo), handle, fOut, uExr, std::move(oExr));
    Resume();
    return true;
}

bool WorkThread::IsFree() const {
    const std::lock_guard lock(m_lock);
    return !m_busy;
}

bool WorkThread::ThreadWork() {
    if (!IsFree()) {
        // This result stands if the function throws.
        eTaskErrCode result = eTaskErrCode::eEC_Stop;
        try {
            result = m_spCurTask.DoTask();
        } catch (...) {
            LDebug::Error("Task ", runtime::Log::CaughtText());
        }
        // The record is cleared while the thread still counts as busy; later, this could wipe a
        // newly pushed task.
        m_spCurTask.CompleteTask(result);
        m_spCurTask.SetStatus(eTaskStatus::eTS_Complete);
        int32_t handle;
        {
            const std::lock_guard lock(m_lock);
            handle = m_handle;
            m_busy = false;
        }
        // Called without `m_lock`: `PushTasks` takes the dispatcher's lock first and this one
        // second, so the reverse order could deadlock.
        m_ParentThread.NotifyFinish(handle);
    }
    const std::lock_guard lock(m_lock);
    if (!m_busy) {
        Suspend();
    }
    return true;
}

}  // namespace LightQz
