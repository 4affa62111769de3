/*
 * Splits the available processors between two worker pools and routes each work item to one of
 * them by its thread type. Workers run the items, while end callbacks wait until `UpdateForCreate`
 * asks each pool to deliver them, logic before files. The pools exist from `InitSingleton` to
 * `UnInitSingleton`; queueing outside that span throws.
 */
#include "kernel/parallel/ThreadPoolSingleton.h"

#include "kernel/core/SingletonDeclare.h"
#include "kernel/pool/PoolManager.h"
#include "runtime/platform/Device.h"

namespace LightQz {

ThreadPoolSingleton::ThreadPoolSingleton()
    : Singleton(true, eSingletonInitDeclare::eThreadPool, eSingletonDeclare::eThreadPool) {}

void ThreadPoolSingleton::InitSingleton() {
    // Two processors are left to the main thread and to the system.
    const int32_t threads = runtime::Device::Current().processorCount - 2;
    // The logic pool gets the odd thread: 9 processors leave 7, so 3 for files and 4 for logic.
    // With 5 processors or fewer, both pools get 2.
    m_nIOThreads = threads > 3 ? threads / 2 : 2;
    m_nLogicThreads = threads > 3 ? threads - m_nIOThreads : 2;
    if (PoolManager::Inst != nullptr) {
        PoolManager::Inst->RegObjectPool(WorkItem::kPoolType, MakePool<WorkItemPool>(5));
    }
    m_logicPool = std::make_shared<WorkerThreadPool>(m_nLogicThreads, eWorkerThreadType::eWorkerLogic);
    m_ioPool = std::make_shared<WorkerThreadPool>(m_nIOThreads, eWorkerThreadType::eWorkerIO);
}

void ThreadPoolSingleton::UnInitSingleton() {
    for (auto* pool : {&m_logicPool, &m_ioPool}) {
        if (*pool != nullptr) {
            (*pool)->Dispose();
            pool->reset();
        }
    }
    // The cache is cleared only after the workers are joined, when no item can still be running.
    if (PoolManager::Inst != nullptr) {
        PoolManager::Inst->ClearCache(WorkItem::kPoolType);
    }
}

void ThreadPoolSingleton::UpdateForCreate(double /*fTime*/, float /*fDTime*/) {
    if (const auto pool = m_logicPool) {
        pool->CheckWaitNotify();
    }
    // Read only after the logic callbacks: if one of them shut the service down, this is null and
    // the file pool is skipped.
    if (const auto pool = m_ioPool) {
        pool->CheckWaitNotify();
    }
}

bool ThreadPoolSingleton::QueueWorkItem(WorkCallback callback, OnWaitTaskDone end, eWorkerThreadType threadType,
                                        runtime::Value state, std::string tips) {
    const auto& pool = threadType == eWorkerThreadType::eWorkerLogic ? m_logicPool : m_ioPool;
    if (pool == nullptr) {
        throw runtime::NullReferenceError("ThreadPoolSingleton has no worker threads!");
    }
    return pool->QueueWorkItem(std::move(callback), std::move(end), std::move(state), std::move(tips));
}

// Unlike `QueueWorkItem`, this ignores a pool that does not exist. The priority is not remembered
// for pools created later.
void ThreadPoolSingleton::SetThreadPoolPriority(eWorkerThreadType poolType, ThreadPriority tp) {
    if (poolType == eWorkerThreadType::eWorkerLogic && m_logicPool != nullptr) {
        m_logicPool->SetPriority(tp);
    } else if (poolType == eWorkerThreadType::eWorkerIO && m_ioPool != nullptr) {
        m_ioPool->SetPriority(tp);
    }
}

}  // namespace LightQz
