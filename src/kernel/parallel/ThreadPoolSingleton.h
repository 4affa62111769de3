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

    /// Creates the pools, sized by the processor count. Pools that already exist are kept.
    void InitSingleton() override;
    /// Waits for running work. Queued work and all end callbacks are dropped.
    void UnInitSingleton() override;
    /// Calls the end callbacks of finished work.
    void UpdateForCreate(double fTime, float fDTime) override;

    /// Runs `callback` with `state` on a worker, then `end` on the main thread in a later frame. Everything but logic
    /// work goes to the file pool. `tips` prefixes the log line if either callback throws. Returns false for a null
    /// callback.
    bool QueueWorkItem(WorkCallback callback, OnWaitTaskDone end, eWorkerThreadType threadType,
                       runtime::Value state = {}, std::string tips = {});
    void SetThreadPoolPriority(eWorkerThreadType poolType, ThreadPriority tp);

    int32_t LogicThreads() const { return m_nLogicThreads; }
    int32_t IOThreads() const { return m_nIOThreads; }

private:
    int32_t m_nLogicThreads = 0;
    int32_t m_nIOThreads = 0;
    // Shared ownership keeps a pool alive while it calls end callbacks, one of which may shut down the service.
    std::shared_ptr<WorkerThreadPool> m_logicPool;
    std::shared_ptr<WorkerThreadPool> m_ioPool;
};

}  // namespace LightQz
