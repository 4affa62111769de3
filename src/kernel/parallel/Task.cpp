#include "kernel/parallel/Task.h"

namespace LightQz {

void Task::SetTaskData(WantToDo wdo, int32_t handle, float /*fOut*/, int32_t uExr, runtime::Value oExr) {
    const std::lock_guard lock(m_lock);
    std::swap(m_taskfunc, wdo);  // the old values are destroyed after unlocking
    std::swap(m_oExtData, oExr);
    m_uHandle = handle;
    m_uExtData = uExr;
}

bool Task::Cancel() {
    WantToDo stop;
    uint32_t completions;
    {
        const std::lock_guard lock(m_lock);
        stop = m_taskfunc;
        completions = m_completions;
    }
    if (stop) {
        stop(nullptr, -1);
    }
    {
        const std::lock_guard lock(m_lock);
        if (m_completions != completions) {
            return true;  // the run has ended in the meantime and set its own result
        }
        m_kStatus = eTaskStatus::eTS_Cancel;
    }
    CompleteTask(eTaskErrCode::eEC_Stop);
    return true;
}

eTaskErrCode Task::DoTask() {
    WantToDo run;  // copied, because cancelling clears the members during the run
    runtime::Value oExtData;
    int32_t uExtData;
    {
        const std::lock_guard lock(m_lock);
        if (!m_taskfunc) {
            return eTaskErrCode::eEC_Wait;
        }
        m_kStatus = eTaskStatus::eTS_Starting;
        run = m_taskfunc;
        oExtData = m_oExtData;
        uExtData = m_uExtData;
    }
    return run(oExtData, uExtData);
}

void Task::CompleteTask(eTaskErrCode err) {
    WantToDo done;
    runtime::Value oExtData;
    const std::lock_guard lock(m_lock);  // unlocked before the two values above are destroyed
    std::swap(m_taskfunc, done);
    std::swap(m_oExtData, oExtData);
    m_uiErrorCode = err;
    m_uHandle = 0;
    ++m_completions;
}

void Task::SetStatus(eTaskStatus status) {
    const std::lock_guard lock(m_lock);
    m_kStatus = status;
}

}  // namespace LightQz
