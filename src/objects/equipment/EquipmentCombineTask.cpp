/*
 * Collects the merge requests of one body and hands them to its merger when the manager runs the
 * task. A full request leads to READY_INIT, and a change after that merge has started leads to
 * READY_CHANGE; DoTask turns either into COMBINING. Changes are refused while the state is IDLE,
 * since there is no skeleton to merge them with.
 */
#include "objects/equipment/EquipmentCombineTask.h"

#include <utility>

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"

namespace LightQz {

void EquipmentCombineTask::addInitSuit(PartNodes parts, MergeSkeleton skeleton, OnCombineEquipDone done,
                                       eEquipmentCombineTaskPriority priority, bool waitForChanges, int32_t modeUV) {
    m_mapChangeSuit.clear();
    m_callbackOnInit = std::move(done);
    m_state = State::READY_INIT;
    m_nPriority = priority;
    m_skeleton = std::move(skeleton);
    m_listObject = std::move(parts);
    if (waitForChanges) {
        m_fDelay = MAX_WAIT_TIME;
    }
    m_iModeUV = modeUV;
    m_fReadyTime = GlobalConfig::Time() + m_fDelay;
}

void EquipmentCombineTask::addChangeSuit(const ChangedParts& parts, OnCombineEquipDone done) {
    if (m_state == State::IDLE) {
        LDebug::Warning("主角换装合并失败, 缺少初始化骨骼信息", {}, {}, 2);
        return;
    }
    // This also ends the longer wait of a full merge that was asked to wait for changes.
    m_fReadyTime = GlobalConfig::Time();
    // During COMBINING the change is only recorded. IsReady holds it back until the merger is
    // free.
    if (m_state != State::READY_INIT) {
        m_state = State::READY_CHANGE;
    }
    for (const auto& [index, node] : parts) {
        if (m_state == State::READY_CHANGE) {
            // Changes add up, and the newest node for an index wins: {1: A} followed by {1: B, 3:
            // C} leaves {1: B, 3: C}.
            m_mapChangeSuit[index] = node;
        } else if (index >= 0 && std::cmp_less(index, m_listObject.size())) {
            m_listObject[index] = node;
        }
    }
    m_callbackOnChange = std::move(done);
}

void EquipmentCombineTask::DoTask() {
    if (m_state != State::READY_INIT && m_state != State::READY_CHANGE) {
        LDebug::Warning(
            "EquipmentCombineTask " + std::to_string(m_nObjectHandle) + "maybe do task already, the state is ",
            static_cast<int32_t>(m_state), {}, 2);
        return;
    }
    if (m_merge == nullptr) {
        m_merge = std::make_shared<DisplayEquipmentMerge>();
    }
    // The merger takes the whole request, so the task is free for the next one. A callback may destroy the task.
    const std::shared_ptr<DisplayEquipmentMerge> merger = m_merge;
    // The state changes before the merger is called, so a request made from a callback can set it
    // to ready again without being overwritten here.
    if (std::exchange(m_state, State::COMBINING) == State::READY_INIT) {
        merger->MergeEquipments(std::exchange(m_listObject, {}), std::exchange(m_skeleton, {}),
                                std::exchange(m_callbackOnInit, {}), m_iModeUV);
    } else {
        merger->CombinePartialEquipments(std::exchange(m_mapChangeSuit, {}), std::exchange(m_callbackOnChange, {}));
    }
}

void EquipmentCombineTask::Destroy() {
    m_state = State::IDLE;
    m_listObject.clear();
    m_mapChangeSuit.clear();
    m_skeleton = {};
    m_callbackOnInit = {};
    m_callbackOnChange = {};
    // The member is cleared first, so the task no longer reports a merge while its merger is being
    // shut down.
    if (const auto merger = std::exchange(m_merge, nullptr)) {
        merger->Destory();
    }
}

}  // namespace LightQz
