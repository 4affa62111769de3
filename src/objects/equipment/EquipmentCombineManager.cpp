/*
 * Queues equipment merges and starts them from the frame update. A task is held by the map, under
 * its body's handle, and also by one of three priority lists while it waits to run. A request
 * fills the task and then queues it; the update takes the first ready task out of its list and
 * runs it. The task stays in the map afterwards, so that a later change can reuse its merger. The
 * list is chosen by the task's current priority, so whatever changes that priority must move the
 * task too.
 */
#include "objects/equipment/EquipmentCombineManager.h"

#include <algorithm>
#include <utility>

#include "kernel/core/LDebug.h"
#include "kernel/core/SingletonDeclare.h"
#include "objects/engine/EngineObject.h"

namespace LightQz {

EquipmentCombineManager::EquipmentCombineManager()
    : Singleton(true, eSingletonInitDeclare::eMergeEquipManager, eSingletonDeclare::eMergeEquipManager) {}

// The map is emptied before the tasks are destroyed, so a call that comes back here during the
// loop finds no entry and cannot disturb the iteration.
void EquipmentCombineManager::UnInitSingleton() {
    m_bRunning = false;
    m_taskLists = {};
    for (const auto& [handle, task] : std::exchange(m_mapCombineTask, {})) {
        task->Destroy();
    }
}

void EquipmentCombineManager::SingletonUpdate(double fTime, float /*fDTime*/) {
    // A high task that is not ready yet does not hold back a ready one in a lower list.
    for (TaskList& list : m_taskLists) {
        const auto ready = std::ranges::find_if(list, [fTime](const auto& task) { return task->IsReady(fTime); });
        if (ready != list.end()) {
            const std::shared_ptr<EquipmentCombineTask> task = *ready;  // Its callback may remove it.
            // The task leaves the list before it runs. If its callback requests another merge,
            // Enqueue can then add it again, and the iterator is no longer needed.
            list.erase(ready);
            task->DoTask();
            return;
        }
    }
}

void EquipmentCombineManager::CombineInitSuit(uint32_t handle, PartNodes parts, MergeSkeleton skeleton,
                                              OnCombineEquipDone done, eEquipmentCombineTaskPriority priority,
                                              bool waitForChanges, int32_t modeUV) {
    std::shared_ptr<EquipmentCombineTask>& task = m_mapCombineTask[handle];
    if (task == nullptr) {
        task = std::make_shared<EquipmentCombineTask>(handle);
    } else if (&GetTaskList(task->Priority()) != &GetTaskList(priority)) {
        // This must happen before addInitSuit overwrites the priority. A task that goes from eLow
        // to eHigh would otherwise stay in list 2 and be added to list 0 as well.
        std::erase(GetTaskList(task->Priority()), task);
    }
    task->addInitSuit(std::move(parts), std::move(skeleton), std::move(done), priority, waitForChanges, modeUV);
    Enqueue(task);
}

void EquipmentCombineManager::CombineChangeSuit(uint32_t handle, const ChangedParts& parts, OnCombineEquipDone done) {
    const auto found = m_mapCombineTask.find(handle);
    if (found == m_mapCombineTask.end()) {
        LDebug::Warning("主角 handle:", handle, " 请求合并套装失败, 因找不到骨骼信息", 2);
        return;
    }
    found->second->addChangeSuit(parts, std::move(done));
    Enqueue(found->second);
}

void EquipmentCombineManager::Enqueue(const std::shared_ptr<EquipmentCombineTask>& task) {
    TaskList& list = GetTaskList(task->Priority());
    // A task that is already waiting keeps its place, so repeated requests neither duplicate it
    // nor move it back.
    if (std::ranges::find(list, task) == list.end()) {
        list.push_back(task);
    }
}

void EquipmentCombineManager::RemoveTaskByHandle(uint32_t handle) {
    if (!m_bRunning) {
        LDebug::Warning("缓存已释放, 不需再去去除引用", {}, {}, 2);
    } else if (const auto entry = m_mapCombineTask.extract(handle)) {
        // The extracted entry keeps the task alive until Destroy has returned, although the map
        // and the list have let go of it.
        std::erase(GetTaskList(entry.mapped()->Priority()), entry.mapped());
        entry.mapped()->Destroy();
    }
}

bool EquipmentCombineManager::IsMerging(uint32_t handle) const {
    const auto found = m_mapCombineTask.find(handle);
    return found != m_mapCombineTask.end() && found->second->IsMerging();
}

void EquipmentCombineManager::ResetMaterialByID(uint32_t handle) {
    const auto found = m_mapCombineTask.find(handle);
    if (found != m_mapCombineTask.end() && found->second->EquipMerger() != nullptr) {
        found->second->EquipMerger()->ResetMaterial();
    }
}

void EquipmentCombineManager::AddRealDestroyNotify(EngineObject& object) {
    // Inst is read when the object is destroyed, not when the notification is added, because the
    // service may have ended by then.
    object.AddRealDestroyNotify([](EngineObject& destroyed) {
        if (Inst != nullptr) {
            Inst->RemoveTaskByHandle(destroyed.GetObjectHandle());
        }
    });
}

EquipmentCombineManager::TaskList& EquipmentCombineManager::GetTaskList(eEquipmentCombineTaskPriority priority) {
    using enum eEquipmentCombineTaskPriority;
    return m_taskLists[priority == eHigh ? 0 : priority == eMiddle ? 1 : 2];
}

}  // namespace LightQz
