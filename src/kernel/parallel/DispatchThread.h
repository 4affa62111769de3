#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

#include "kernel/parallel/WorkThread.h"

namespace LightQz {

/// Hands tasks to a fixed set of work threads and collects the handles of those that are done.
class DispatchThread {
public:
    /// At most 10 threads.
    explicit DispatchThread(int32_t iWorkSize);
    ~DispatchThread() { OnExit(); }

    /// False without a function, and when no thread is free: the task is not kept.
    bool PushTasks(WantToDo wdo, int32_t handle, float fOut, int32_t uExr, runtime::Value oExr);
    /// Called by a work thread.
    void NotifyFinish(int32_t handle);
    /// Appends the handles of the tasks that were done since the last call, in the order of their ends.
    void GetEndList(std::vector<int32_t>& list);
    /// Asks every task that was handed out and is not over to stop.
    void CancelAllTask();
    /// Ends the threads, and waits for what they are running.
    void OnExit();
    /// True while any task is handed out.
    bool DispatchTaskToWorkThread() const;

private:
    WorkThread* GetFreeThread() const;

    std::vector<std::unique_ptr<WorkThread>> m_kThreadWorks;  // the same from construction to exit
    mutable std::mutex m_lock;                                // guards the handing out and the two below
    std::vector<int32_t> m_EndlistTask;
    int32_t m_iWorking = 0;
};

}  // namespace LightQz
