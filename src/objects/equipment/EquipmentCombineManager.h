#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

#include "kernel/core/Singleton.h"
#include "objects/equipment/EquipmentCombineTask.h"

namespace LightQz {

class EngineObject;

/// The service that schedules equipment merges. It keeps one task for each body, by the handle of its engine object,
/// and starts at most one merge per frame, higher priorities first. `MergeEquipFeature` is its client.
class EquipmentCombineManager final : public Singleton {
public:
    static inline EquipmentCombineManager* Inst = nullptr;

    EquipmentCombineManager();

    void InitSingleton() override { m_bRunning = true; }
    void UnInitSingleton() override;
    void SingletonUpdate(double fTime, float fDTime) override;

    /// Requests a merge of all five parts. With `waitForChanges` it waits up to ten seconds for `CombineChangeSuit`.
    void CombineInitSuit(uint32_t handle, PartNodes parts, MergeSkeleton skeleton, OnCombineEquipDone done,
                         eEquipmentCombineTaskPriority priority, bool waitForChanges, int32_t modeUV);
    /// Requests a merge in which some parts are replaced. If a full merge is still waiting, the parts go into that, and
    /// only its callback is called.
    void CombineChangeSuit(uint32_t handle, const ChangedParts& parts, OnCombineEquipDone done);
    /// A merge that is under way builds nothing and calls nobody.
    void RemoveTaskByHandle(uint32_t handle);
    /// Whether a worker is busy with the body's merge.
    bool IsMerging(uint32_t handle) const;
    /// Sets the values of the merged material again, after its shader has been replaced.
    void ResetMaterialByID(uint32_t handle);
    /// Removes the object's task when the object is destroyed for good.
    static void AddRealDestroyNotify(EngineObject& object);

    using TaskList = std::vector<std::shared_ptr<EquipmentCombineTask>>;
    /// The waiting tasks of that priority, in the order of their requests. Unknown priorities count as low.
    TaskList& GetTaskList(eEquipmentCombineTaskPriority priority);

private:
    void Enqueue(const std::shared_ptr<EquipmentCombineTask>& task);

    std::unordered_map<uint32_t, std::shared_ptr<EquipmentCombineTask>> m_mapCombineTask;
    std::array<TaskList, 3> m_taskLists;  // high, middle, low
    bool m_bRunning = false;
};

}  // namespace LightQz
