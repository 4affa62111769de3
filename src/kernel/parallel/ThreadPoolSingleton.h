#pragma once

#include <memory>

#include "kernel/core/Singleton.h"
#include "kernel/parallel/WorkerThreadPool.h"

namespace LightQz {

/// The engine's worker threads: one pool for logic (parsing, merging) and one for files. Main thread only.
class ThreadPoolSingleton : public Singleton {
public:
    static inline ThreadPoolSingleton* Inst = nullptr;

    ThreadPoolSingleton();

    /// Makes the pools, sized by the device's processors. Those that exist stay in service.
    void InitSingleton() override;
    /// Waits for the work that is running; the rest is dropped, and so are all end callbacks.
    void UnInitSingleton() override;
    /// Calls the end callbacks of the work that is done.
    void UpdateForCreate(float fTime, float fDTime) override;

    /// Runs `callback` with `state` on a worker, then `end` on the main thread in a later frame. Everything but logic
    /// work goes to the file pool. `tips` stands in front of what is logged when one of them throws. False without a
    /// callback.
    bool QueueWorkItem(WorkCallback callback, OnWaitTaskDone end, eWorkerThreadType threadType,
                       runtime::Value state = {}, std::string tips = {});
    void SetThreadPoolPriority(eWorkerThreadType poolType, ThreadPriority tp);

    int32_t LogicThreads() const { return m_nLogicThreads; }
    int32_t IOThreads() const { return m_nIOThreads; }

private:
    int32_t m_nLogicThreads = 0;
    int32_t m_nIOThreads = 0;
    // Shared with a delivery in progress: an end callback may end the service.
    std::shared_ptr<WorkerThreadPool> m_logicPool;
    std::shared_ptr<WorkerThreadPool> m_ioPool;
};

}  // namespace LightQz
