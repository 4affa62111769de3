/*
 * Implements two ways of storing quads under integer ids. Both keep the records in a deque and
 * hold raw pointers to them in an id map, a draw list and queues of free records, so these must
 * change together. The setters look up the id and write into the record, and drawing reads the
 * same records through the list. The free pool grows its list, while the limit pool keeps its list
 * fixed and moves overflow quads into it.
 */
#include "objects/overlays/quads/CombinePlaneInfoPools.h"

#include <algorithm>

#include "kernel/core/LDebug.h"

namespace LightQz {
namespace {

void WarnOfUnknownSlot(int32_t id) {
    LDebug::Warning("找不到对应影ID:的数据", id, {}, 2);
}

// The queue must not be empty. The element is copied first because `pop_front` destroys it.
template <class T>
T PopFront(std::deque<T>& queue) {
    const T front = queue.front();
    queue.pop_front();
    return front;
}

}  // namespace

CombinePlaneInfo* CombinePlaneInfoBasePool::GetDataById(int32_t id) const {
    const auto found = m_dAllData.find(id);
    return found != m_dAllData.end() ? found->second : nullptr;
}

// The shared path of the setters: `write` runs only on a slot that was found, so an unknown id
// changes nothing.
template <class Write>
bool CombinePlaneInfoBasePool::Change(int32_t id, Write write) {
    CombinePlaneInfo* slot = GetDataById(id);
    if (slot == nullptr) {
        LDebug::Warning("找不到对应ID:的数据", id, {}, 2);
        return false;
    }
    write(*slot);
    return true;
}

bool CombinePlaneInfoBasePool::ResetObjectByID(int32_t id) {
    CombinePlaneInfo* slot = GetDataById(id);
    if (slot == nullptr) {
        WarnOfUnknownSlot(id);
        return false;
    }
    slot->Reset();
    return true;
}

bool CombinePlaneInfoBasePool::SetVertex(int32_t id, float x, float y, float sizeX, float sizeY) {
    return Change(id, [=](CombinePlaneInfo& slot) { slot.SetVertex(x, y, sizeX, sizeY); });
}

bool CombinePlaneInfoBasePool::SetOffsetXY(int32_t id, float x, float y) {
    return Change(id, [=](CombinePlaneInfo& slot) { slot.SetOffsetXY(x, y); });
}

bool CombinePlaneInfoBasePool::SetScaleXY(int32_t id, float sizeX, float sizeY) {
    return Change(id, [=](CombinePlaneInfo& slot) { slot.SetScaleXY(sizeX, sizeY); });
}

bool CombinePlaneInfoBasePool::SetUV(int32_t id, float offsetX, float offsetY, float scaleX, float scaleY) {
    return Change(id, [=](CombinePlaneInfo& slot) { slot.SetUV(offsetX, offsetY, scaleX, scaleY); });
}

bool CombinePlaneInfoBasePool::SetRGBA(int32_t id, float r, float g, float b, float a) {
    return Change(id, [=](CombinePlaneInfo& slot) { slot.SetRGBA(r, g, b, a); });
}

// The free pool.

int32_t CombinePlaneInfoFreePool::CreateCombineBase() {
    // The counter stays on the id just given out, and the next call steps past it while it is
    // live. After ids 0 and 1, removing 1 gives 1 again, but removing 0 gives 2. The remainder
    // wraps the search to 0 at the limit.
    for (;; ++m_iMaxId) {
        m_iMaxId %= S_MAX_ID_LIMIT;
        if (!m_dAllData.contains(m_iMaxId)) {
            break;
        }
    }
    if (m_vfreeData.empty()) {
        m_vfreeData.push_back(&m_records.emplace_back());
    }
    CombinePlaneInfo* slot = m_vfreeData.back();
    m_vfreeData.pop_back();
    slot->m_iID = m_iMaxId;
    m_dAllData[m_iMaxId] = slot;
    m_vData.push_back(slot);
    return m_iMaxId;
}

bool CombinePlaneInfoFreePool::RemoveObject(int32_t id) {
    if (CombinePlaneInfo* slot = GetDataById(id)) {
        slot->Reset();
        m_vfreeData.push_back(slot);
        // Erasing keeps the order of the other slots, which is their drawing order.
        std::erase(m_vData, slot);
        m_dAllData.erase(id);
    }
    return true;
}

void CombinePlaneInfoFreePool::Reset() {
    m_iMaxId = 0;
    m_dAllData.clear();
    m_vData.clear();
    m_vfreeData.clear();
    m_records.clear();
}

// The limit pool.

CombinePlaneInfoLimitPool::CombinePlaneInfoLimitPool(int32_t count) : CombinePlaneInfoBasePool(count) {
    MakeSlots();
}

void CombinePlaneInfoLimitPool::MakeSlots() {
    for (int32_t i = 0; i < m_iMAXCount; ++i) {
        CombinePlaneInfo& slot = m_records.emplace_back();
        slot.m_bIsRender = true;
        slot.m_iIndex = i;
        m_vData.push_back(&slot);
        m_vWait.push_back(&slot);
    }
}

// Overflow is used only when no drawn slot is free, and `RemoveObject` frees a drawn slot only
// when no overflow record is in use. So no quad waits while a drawn slot is empty.
CombinePlaneInfo& CombinePlaneInfoLimitPool::TakeRecord() {
    if (!m_vWait.empty()) {
        return *PopFront(m_vWait);
    }
    if (m_vOutWait.empty()) {
        // Counted before the new record is added: with 100 drawn slots the first overflow record
        // gets 100 - 100 = 0, the next 1.
        const auto index = static_cast<int32_t>(m_records.size() - m_vData.size());
        m_vOutWait.push_back(&m_records.emplace_back());
        m_vOutWait.back()->m_iIndex = index;
    }
    m_vOutUse.push_back(PopFront(m_vOutWait));
    return *m_vOutUse.back();
}

int32_t CombinePlaneInfoLimitPool::CreateCombineBase() {
    CombinePlaneInfo& record = TakeRecord();
    // Freed ids are used first, the latest one before the others, so the counter grows only when
    // no freed id is left.
    record.m_iID = m_vWaitId.empty() ? m_iMaxId++ : PopFront(m_vWaitId);
    m_dAllData[record.m_iID] = &record;
    return record.m_iID;
}

bool CombinePlaneInfoLimitPool::RemoveObject(int32_t id) {
    if (!ResetObjectByID(id)) {
        return false;
    }
    CombinePlaneInfo* record = m_dAllData.extract(id).mapped();
    m_vWaitId.push_front(id);
    if (!record->m_bIsRender) {
        std::erase(m_vOutUse, record);
        m_vOutWait.push_back(record);
    } else if (m_vOutUse.empty()) {
        m_vWait.push_back(record);
    } else {
        // The quad moves, not the record, so the draw list stays the same. With 100 slots and ids
        // 0 to 101 live, removing 5 copies quad 100 into the slot of 5 and points id 100 there. Id
        // 101 is then first in line, and the next new quad gets id 5 and waits behind it.
        CombinePlaneInfo* waiting = PopFront(m_vOutUse);
        record->Clone(*waiting);
        record->m_iID = waiting->m_iID;
        m_dAllData[record->m_iID] = record;
        waiting->Reset();
        m_vOutWait.push_back(waiting);
    }
    return true;
}

// Destroys the records too, so earlier slot pointers become invalid and ids start at 0 again.
void CombinePlaneInfoLimitPool::Reset() {
    m_iMaxId = 0;
    m_dAllData.clear();
    m_vData.clear();
    m_vWaitId.clear();
    m_vWait.clear();
    m_vOutUse.clear();
    m_vOutWait.clear();
    m_records.clear();
    MakeSlots();
}

}  // namespace LightQz
