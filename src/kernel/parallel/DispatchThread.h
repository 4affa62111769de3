#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

#include "kernel/parallel/WorkThread.h"

namespace LightQz {

/// Distributes tasks to a fixed set of work threads and collects the handles of finished tasks. `TaskManager` owns it.
class DispatchThread {
public:
    /// Creates at most 10 threads.
    explicit DispatchThread(int32_t iWorkSize);
    ~DispatchThread() { OnExit(); }

    /// Returns false for a null function or if no thread is free; the task is not queued.
    bool PushTasks(WantToDo wdo, int32_t handle, float fOut, int32_t uExr, runtime::Value oExr);
    /// Called by a work thread.
    void NotifyFinish(int32_t handle);
    /// Appends the handles of the tasks that finished since the last call, in finishing order.
    void GetEndList(std::vector<int32_t>& list);
    /// Asks every unfinished task to stop.
    void CancelAllTask();
    /// Stops the threads and waits for their running tasks.
    void OnExit();
    /// Returns true while any task is unfinished.
    bool DispatchTaskToWorkThread() const;

private:
    WorkThread* GetFreeThread() const;

    std::vector<std::unique_ptr<WorkThread>> m_kThreadWorks;  // unchanged until exit
    mutable std::mutex m_lock;                                // guards dispatching and the two fields below
    std::vector<int32_t> m_EndlistTask;
    int32_t m_iWorking = 0;
};

}  // namespace LightQz
