/*
 * Hands each task to the first free work thread, in creation order, without any queue. `PushTasks`
 * marks the task as working; its thread later calls `NotifyFinish`, which stores the handle until
 * `GetEndList` moves it to the caller. One lock covers the count and the handle list, since work
 * threads write both.
 */
#include "kernel/parallel/DispatchThread.h"

#include <algorithm>

namespace LightQz {

DispatchThread::DispatchThread(int32_t iWorkSize) {
    // For 3 this creates work0 to work2, for 25 work0 to work9. With 0 or less there are no
    // threads, and `PushTasks` always returns false.
    for (int32_t i = 0; i < std::min(iWorkSize, 10); ++i) {
        m_kThreadWorks.push_back(std::make_unique<WorkThread>(*this, "work" + std::to_string(i)));
        m_kThreadWorks.back()->Start();
    }
}

WorkThread* DispatchThread::GetFreeThread() const {
    for (const auto& thread : m_kThreadWorks) {
        if (thread->IsFree()) {
            return thread.get();
        }
    }
    return nullptr;
}

bool DispatchThread::PushTasks(WantToDo wdo, int32_t handle, float fOut, int32_t uExr, runtime::Value oExr) {
    const std::lock_guard lock(m_lock);
    // A null function is turned away before the count rises, because no `NotifyFinish` would ever
    // lower it again.
    WorkThread* thread = wdo ? GetFreeThread() : nullptr;
    if (thread == nullptr) {
        return false;
    }
    ++m_iWorking;
    return thread->PushTask(std::move(wdo), handle, fOut, uExr, std::move(oExr));
}

void DispatchThread::NotifyFinish(int32_t handle) {
    const std::lock_guard lock(m_lock);
    m_EndlistTask.push_back(handle);
    --m_iWorking;
}

void DispatchThread::GetEndList(std::vector<int32_t>& list) {
    const std::lock_guard lock(m_lock);
    list.insert(list.end(), m_EndlistTask.begin(), m_EndlistTask.end());
    m_EndlistTask.clear();
}

void DispatchThread::CancelAllTask() {
    // The lock is not held: a stop call may wait for the run to end, and reporting that end takes the lock.
    for (const auto& thread : m_kThreadWorks) {
        if (!thread->IsFree()) {
            thread->Cancel();
        }
    }
}

void DispatchThread::OnExit() {
    for (const auto& thread : m_kThreadWorks) {
        thread->OnExit();
    }
    // All threads are joined by now, so none can still call `NotifyFinish`.
    m_kThreadWorks.clear();
    m_EndlistTask.clear();
    m_iWorking = 0;
}

bool DispatchThread::DispatchTaskToWorkThread() const {
    const std::lock_guard lock(m_lock);
    return m_iWorking > 0;
}

}  // namespace LightQz
