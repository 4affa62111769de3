#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "kernel/parallel/Task.h"

namespace LightQz {

class DispatchThread;

/// Runs tasks on threads of its own, from `Start` to `Stop`. All calls come from one thread.
class TaskManager {
public:
    TaskManager();
    ~TaskManager();

    /// With at most 10 threads. Stops what was started before.
    void Start(int32_t iMaxThread);
    /// Cancels all tasks and waits for their ends.
    void Stop();
    /// False when no thread is free: the caller tries again later.
    bool AddTask(WantToDo wdo, int32_t handle, float fOut, int32_t uExr, runtime::Value oExr);
    void CancelAllTask();
    /// Appends the handles of the tasks that were done since the last call, in the order of their ends.
    void GetFinish(std::vector<int32_t>& list);

private:
    std::unique_ptr<DispatchThread> m_DispatchThread;
};

}  // namespace LightQz
