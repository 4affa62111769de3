/*
 * Forwards every call to a dispatcher that exists only between `Start` and `Stop`. Without one,
 * `AddTask` returns false and the other calls do nothing.
 */
#include "kernel/parallel/TaskManager.h"

#include "kernel/parallel/DispatchThread.h"

namespace LightQz {

TaskManager::TaskManager() = default;

TaskManager::~TaskManager() {
    Stop();
}

void TaskManager::Start(int32_t iMaxThread) {
    Stop();
    m_DispatchThread = std::make_unique<DispatchThread>(iMaxThread);
}

void TaskManager::Stop() {
    // Must come first: destroying the dispatcher joins its threads, and a task not yet asked to
    // stop would delay that until its own end.
    CancelAllTask();
    m_DispatchThread.reset();
}

bool TaskManager::AddTask(WantToDo wdo, int32_t handle, float fOut, int32_t uExr, runtime::Value oExr) {
    return m_DispatchThread != nullptr &&
           m_DispatchThread->PushTasks(std::move(wdo), handle, fOut, uExr, std::move(oExr));
}

void TaskManager::CancelAllTask() {
    if (m_DispatchThread != nullptr) {
        m_DispatchThread->CancelAllTask();
    }
}

void TaskManager::GetFinish(std::vector<int32_t>& list) {
    if (m_DispatchThread != nullptr) {
        m_DispatchThread->GetEndList(list);
    }
}

}  // namespace LightQz
