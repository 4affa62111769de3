#pragma once

#include <mutex>

#include "kernel/parallel/RuvoThread.h"
#include "kernel/parallel/Task.h"

namespace LightQz {

class DispatchThread;

/// Runs one task at a time for its dispatcher, and sleeps in between.
class WorkThread final : public RuvoThread {
public:
    WorkThread(DispatchThread& parent, std::string strName) : RuvoThread(std::move(strName)), m_ParentThread(parent) {}
    ~WorkThread() override { OnExit(); }

    /// Returns false for a null function or while the thread is busy.
    bool PushTask(WantToDo wdo, int32_t handle, float fOut, int32_t uExr, runtime::Value oExr);
    /// A thread is busy from `PushTask` until the run has ended, also when the task is cancelled.
    bool IsFree() const;
    void Cancel() { m_spCurTask.Cancel(); }
    int32_t GetCurWorkHandle() const { return m_spCurTask.Gethandle(); }

    bool ThreadWork() override;

private:
    DispatchThread& m_ParentThread;
    Task m_spCurTask;
    mutable std::mutex m_lock;  // guards the two fields below; held while suspending, so that no push is missed
    bool m_busy = false;
    int32_t m_handle = 0;  // the handle to report; a cancelled task has lost its own
};

}  // namespace LightQz
