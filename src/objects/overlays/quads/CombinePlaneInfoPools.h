#pragma once

#include <cstdint>
#include <deque>
#include <unordered_map>
#include <vector>

#include "objects/overlays/quads/CombinePlaneInfo.h"

namespace LightQz {

/// Hands out the ids of one list's quads and owns their slot records, which it reuses.
class CombinePlaneInfoBasePool {
public:
    static constexpr int32_t S_MAX_ID_LIMIT = 100000000;

    explicit CombinePlaneInfoBasePool(int32_t count) : m_iMAXCount(count) {}
    virtual ~CombinePlaneInfoBasePool() = default;
    CombinePlaneInfoBasePool(const CombinePlaneInfoBasePool&) = delete;
    CombinePlaneInfoBasePool& operator=(const CombinePlaneInfoBasePool&) = delete;

    /// Returns the id of a new, empty slot.
    virtual int32_t CreateCombineBase() = 0;
    virtual bool RemoveObject(int32_t id) = 0;
    /// The number of live slots that are drawn.
    virtual int32_t GetRenderCount() const = 0;
    /// Removes all ids.
    virtual void Reset() = 0;

    // These log a warning and return false for an unknown id.
    bool ResetObjectByID(int32_t id);
    bool SetVertex(int32_t id, float x, float y, float sizeX, float sizeY);
    bool SetOffsetXY(int32_t id, float x, float y);
    bool SetScaleXY(int32_t id, float sizeX, float sizeY);
    bool SetUV(int32_t id, float offsetX, float offsetY, float scaleX, float scaleY);
    bool SetRGBA(int32_t id, float r, float g, float b, float a);

    /// The slots to draw, in order.
    const std::vector<CombinePlaneInfo*>& GetList() const { return m_vData; }
    /// Returns null for an unknown id.
    CombinePlaneInfo* GetDataById(int32_t id) const;
    int32_t MAXCount() const { return m_iMAXCount; }

protected:
    int32_t m_iMaxId = 0;
    int32_t m_iMAXCount;
    std::deque<CombinePlaneInfo> m_records;  // Their addresses are stable.
    std::unordered_map<int32_t, CombinePlaneInfo*> m_dAllData;
    std::vector<CombinePlaneInfo*> m_vData;

private:
    template <class Write>
    bool Change(int32_t id, Write write);
};

/// A pool without a limit. Its list holds the live slots in the order of creation, and its count is only stored.
class CombinePlaneInfoFreePool final : public CombinePlaneInfoBasePool {
public:
    using CombinePlaneInfoBasePool::CombinePlaneInfoBasePool;

    int32_t CreateCombineBase() override;
    /// Always returns true.
    bool RemoveObject(int32_t id) override;
    int32_t GetRenderCount() const override { return static_cast<int32_t>(m_vData.size()); }
    void Reset() override;

private:
    std::vector<CombinePlaneInfo*> m_vfreeData;
};

/// A pool whose list is a fixed number of drawn slots. Further quads wait in overflow records, and the one that has
/// waited longest moves into the next slot that becomes free, keeping its id.
class CombinePlaneInfoLimitPool final : public CombinePlaneInfoBasePool {
public:
    explicit CombinePlaneInfoLimitPool(int32_t count);

    int32_t CreateCombineBase() override;
    /// Logs a warning and returns false for an unknown id.
    bool RemoveObject(int32_t id) override;
    int32_t GetRenderCount() const override { return m_iMAXCount - static_cast<int32_t>(m_vWait.size()); }
    void Reset() override;

private:
    CombinePlaneInfo& TakeRecord();
    void MakeSlots();

    // In each of these queues the next element is at the front.
    std::deque<int32_t> m_vWaitId;             // freed ids
    std::deque<CombinePlaneInfo*> m_vWait;     // free drawn slots
    std::deque<CombinePlaneInfo*> m_vOutUse;   // overflow records in use
    std::deque<CombinePlaneInfo*> m_vOutWait;  // free overflow records
};

}  // namespace LightQz
