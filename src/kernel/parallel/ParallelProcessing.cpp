/*
 * Moves each task through two stages that share its handle. `AddParallelTask` files the callbacks
 * in two maps, `UpdateForDestroy` hands waiting tasks to the thread pool while slots are left, and
 * `OnOneWaitEnd` collects reported handles under a lock. `UpdateForCreate` then takes these
 * handles over, frees the slots and calls the end callbacks. A finished task therefore keeps its
 * slot until the next `UpdateForCreate`.
 */
#include "kernel/parallel/ParallelProcessing.h"

#include <algorithm>

#include "kernel/core/SingletonDeclare.h"
#include "runtime/core/Log.h"
#include "runtime/core/ThreadPool.h"
#include "runtime/platform/Device.h"

namespace LightQz {

ParallelProcessing::ParallelProcessing()
    : Singleton(true, eSingletonInitDeclare::eParallel, eSingletonDeclare::eParallel) {}

void ParallelProcessing::InitSingleton() {
    // One processor still gives 2 slots; 8 processors give 8.
    m_nMaxThread = std::max(2, runtime::Device::Current().processorCount);
}

void ParallelProcessing::UnInitSingleton() {
    if (!m_dicWaitCallBack.empty()) {
        runtime::Log::Error(std::to_string(m_dicWaitCallBack.size()) + "个并行任务没有执行完成");
    }
    m_dicWaitToDo.clear();
    m_dicWaitCallBack.clear();
    // `m_nTaskHandle` keeps counting, so a late report from an abandoned task matches no newer
    // task and cannot lower the count.
    m_nCurUseThread = 0;
}

int32_t ParallelProcessing::AddParallelTask(WorkCallback taskcall, OnWaitTaskDone end) {
    const int32_t handle = ++m_nTaskHandle;
    m_dicWaitToDo.emplace(handle, std::move(taskcall));
    m_dicWaitCallBack.emplace(handle, std::move(end));
    return handle;
}

void ParallelProcessing::UpdateForDestroy(double /*fTime*/, float /*fDTime*/) {
    // With 4 slots, 3 in use and 2 tasks waiting, one task starts and the other stays for a later
    // update.
    while (m_nCurUseThread < m_nMaxThread && !m_dicWaitToDo.empty()) {
        const auto oldest = m_dicWaitToDo.extract(m_dicWaitToDo.begin());
        runtime::ThreadPool::Queue([handle = oldest.key(), taskcall = std::move(oldest.mapped())] {
            try {
                taskcall(handle);
            } catch (...) {
                runtime::Log::Caught("parallel task");
                OnOneWaitEnd(handle);  // the task can no longer report its own end
            }
        });
        ++m_nCurUseThread;
    }
}

void ParallelProcessing::OnOneWaitEnd(int32_t nhandle) {
    const std::lock_guard lock(ms_lock);
    ms_nWaitNotify.push_back(nhandle);
}

void ParallelProcessing::UpdateForCreate(double /*fTime*/, float /*fDTime*/) {
    {
        const std::lock_guard lock(ms_lock);
        // Appended, not assigned: handles may be left over from a call that an end callback
        // aborted by throwing.
        m_nTempNotify.insert(m_nTempNotify.end(), ms_nWaitNotify.begin(), ms_nWaitNotify.end());
        ms_nWaitNotify.clear();
    }
    while (!m_nTempNotify.empty()) {
        const int32_t handle = m_nTempNotify.front();
        // Removed before the callback runs, so that a throwing callback is not called again.
        m_nTempNotify.pop_front();
        const auto task = m_dicWaitCallBack.extract(handle);
        if (task.empty()) {
            continue;  // reported twice, or abandoned at shutdown
        }
        --m_nCurUseThread;
        if (task.mapped()) {
            task.mapped()(handle);
        }
    }
}

}  // namespace LightQz
