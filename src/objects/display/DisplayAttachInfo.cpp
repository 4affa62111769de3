/*
 * Lends attachment requests out of one shared pool and takes them back. `all` owns them in a
 * deque, whose elements stay in place as it grows, so the raw pointers that callers and `idle`
 * hold remain valid. `m_bDestroy` tells whether a request lies in `idle` and keeps it from being
 * listed there twice.
 */
#include "objects/display/DisplayAttachInfo.h"

#include <deque>
#include <vector>

#include "resources/core/ResourceSingleton.h"

namespace LightQz {

namespace {

// It never frees a request, because a caller may return one again after the display has done so. Only a few requests
// are in use at a time.
struct DisplayAttachInfoPool {
    static DisplayAttachInfoPool& Shared() {
        static DisplayAttachInfoPool pool;
        return pool;
    }

    DisplayAttachInfo* Create() {
        if (idle.empty()) {
            return &all.emplace_back();
        }
        // The assignment of a fresh request below also resets `m_bDestroy`; without that, the next
        // `Destroy` would do nothing and the request would not come back to the pool.
        DisplayAttachInfo* request = idle.back();
        idle.pop_back();
        *request = DisplayAttachInfo();
        return request;
    }

    std::deque<DisplayAttachInfo> all;
    std::vector<DisplayAttachInfo*> idle;
};

}  // namespace

DisplayAttachInfo* DisplayAttachInfo::NewEmpty(eBoneName bone, const std::string& name, bool isDisplay, uint32_t mask,
                                               int32_t id) {
    DisplayAttachInfo* request =
        NewEmpty_Engine(bone, isDisplay ? id : ResourceSingleton::Inst->GetResIDByAttachName(name), isDisplay, mask);
    request->strResName = name;
    return request;
}

DisplayAttachInfo* DisplayAttachInfo::NewEmpty_Engine(eBoneName bone, int32_t id, bool isDisplay, uint32_t mask) {
    DisplayAttachInfo* request = DisplayAttachInfoPool::Shared().Create();
    request->ebone = bone;
    request->uResID = id;
    request->bIsDisplay = isDisplay;
    request->uRov = mask;
    return request;
}

void DisplayAttachInfo::Destroy() {
    if (!std::exchange(m_bDestroy, true)) {
        onCreated = nullptr;
        onGobjCreated = nullptr;
        gobjCreatedData = 0;
        DisplayAttachInfoPool::Shared().idle.push_back(this);
    }
}

DisplayAttachInfo* DisplayAttachInfo::Clone() const {
    // The mask 0 does not last, since `CloneTo` copies `uRov`. The name is set by hand because
    // `CloneTo` keeps that of its target.
    DisplayAttachInfo* copy = NewEmpty_Engine(ebone, uResID, bIsDisplay, 0);
    copy->strResName = strResName;
    CloneTo(*copy);
    return copy;
}

void DisplayAttachInfo::CloneTo(DisplayAttachInfo& other) const {
    // Copying everything and then putting back the target's own fields means that a newly added
    // field is copied unless it is listed here.
    DisplayAttachInfo copy = *this;
    copy.ebone = other.ebone;
    copy.uResID = other.uResID;
    copy.strResName = other.strResName;
    copy.bIsDisplay = other.bIsDisplay;
    copy.fScaleDelta = other.fScaleDelta;
    copy.bIsScaleOffset = other.bIsScaleOffset;
    copy.m_bDestroy = other.m_bDestroy;
    other = std::move(copy);
}

}  // namespace LightQz
