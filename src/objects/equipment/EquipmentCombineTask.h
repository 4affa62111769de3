#pragma once

#include <cstdint>
#include <memory>

#include "objects/equipment/DisplayEquipmentMerge.h"

namespace LightQz {

/// Receives the merged node, which the receiver then owns, or null if the parts cannot be merged.
using OnCombineEquipDone = OnCombineMesh;

enum class eEquipmentCombineTaskPriority : int32_t { eLow = 1, eMiddle = 5, eHigh = 9 };

/// The merge requests of one body, and the merger that serves them. Requests that arrive before the task runs are
/// combined into one merge. `EquipmentCombineManager` owns the tasks and runs them.
class EquipmentCombineTask {
public:
    static constexpr float MAX_WAIT_TIME = 10;

    explicit EquipmentCombineTask(uint32_t handle) : m_nObjectHandle(handle) {}

    /// Replaces whatever is waiting.
    void addInitSuit(PartNodes parts, MergeSkeleton skeleton, OnCombineEquipDone done,
                     eEquipmentCombineTaskPriority priority, bool waitForChanges, int32_t modeUV);
    /// Makes the task ready at once.
    void addChangeSuit(const ChangedParts& parts, OnCombineEquipDone done);
    /// A task is not ready while its previous merge is under way.
    bool IsReady(double time) const { return time >= m_fReadyTime && !IsMerging(); }
    bool IsMerging() const { return m_merge != nullptr && m_merge->IsMerging(); }
    /// Starts the merge that is waiting.
    void DoTask();
    void Destroy();

    eEquipmentCombineTaskPriority Priority() const { return m_nPriority; }
    /// Null until the task has run.
    DisplayEquipmentMerge* EquipMerger() const { return m_merge.get(); }

private:
    enum class State { IDLE = 0, READY_INIT = 1, READY_CHANGE = 2, COMBINING = 4 };

    uint32_t m_nObjectHandle;
    State m_state = State::IDLE;
    eEquipmentCombineTaskPriority m_nPriority = eEquipmentCombineTaskPriority::eLow;
    MergeSkeleton m_skeleton;
    PartNodes m_listObject;
    ChangedParts m_mapChangeSuit;
    OnCombineEquipDone m_callbackOnInit, m_callbackOnChange;
    std::shared_ptr<DisplayEquipmentMerge> m_merge;
    double m_fReadyTime = 0;  // in game time
    float m_fDelay = 0.48f;   // of a full merge
    int32_t m_iModeUV = 0;
};

}  // namespace LightQz
