#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "kernel/parallel/Task.h"

namespace LightQz {

class DispatchThread;

/// Runs tasks on its own threads between `Start` and `Stop`. All calls must come from one thread.
class TaskManager {
public:
    TaskManager();
    ~TaskManager();

    /// Starts at most 10 threads, after stopping any earlier ones.
    void Start(int32_t iMaxThread);
    /// Cancels all tasks and waits for them to finish.
    void Stop();
    /// Returns false if no thread is free; the caller must retry later.
    bool AddTask(WantToDo wdo, int32_t handle, float fOut, int32_t uExr, runtime::Value oExr);
    void CancelAllTask();
    /// Appends the handles of the tasks that finished since the last call, in finishing order.
    void GetFinish(std::vector<int32_t>& list);

private:
    std::unique_ptr<DispatchThread> m_DispatchThread;
};

}  // namespace LightQz
