/*
 * Clears, copies and recycles the pooled records that carry a game event. A record is emptied on
 * its way back to the pool, so an idle one holds no event. `CloneTo` leaves the callbacks and the
 * end parameter of its target as they are, whereas `_CloneTo` also hands over the end callback
 * with its parameter.
 */
#include "objects/animevent/UseEventData.h"

#include <utility>

#include "kernel/core/CloneTarget.h"

namespace LightQz {

void UseEventData::Initialize() {
    nEvent = 0;
    nState = 0;
    exr = {};
    exrn = {};
    onAnimEnd = {};
    onEndPrm = {};
    fFadeTime = -1;
    fEndTime = 0;
    onInterrupt = {};
}

std::unique_ptr<LeakTracker> UseEventData::NewEmpty() const {
    return std::unique_ptr<LeakTracker>(Take<UseEventData>().release());
}

void UseEventData::CloneTo(LeakTracker* other, bool bShallowCopy) const {
    UseEventData& copy = CloneTarget<UseEventData>(other);
    copy.exr = exr;
    copy.exrn = exrn;
    copy.nEvent = nEvent;
    copy.nState = nState;
    copy.fFadeTime = fFadeTime;
    copy.fEndTime = fEndTime;
    PoolObject::CloneTo(other, bShallowCopy);
}

void UseEventData::_CloneTo(UseEventData* other) const {
    if (other == nullptr) {
        return;
    }
    other->nEvent = nEvent;
    other->nState = nState;
    other->exr = exr;
    other->exrn = exrn;
    other->onAnimEnd = onAnimEnd;
    other->onEndPrm = onEndPrm;
    other->fFadeTime = fFadeTime;
    other->fEndTime = fEndTime;
}

void UseEventData::OnInterrupt() {
    // The callback may recycle this record, so nothing is read or written after it.
    if (const OnAEventInterrupt callback = std::exchange(onInterrupt, {})) {
        // A copy of the parameter is passed, because recycling the record clears `onEndPrm` while
        // the callback may still be reading it.
        callback(runtime::Value(onEndPrm), {});
    }
}

void UseEventDataPool::Delete(PoolObject* obj) {
    if (obj != nullptr) {
        obj->Initialize();
    }
    PoolBase::Delete(obj);
}

}  // namespace LightQz
