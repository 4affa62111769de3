/*
 * Keeps the live objects in a list sorted by handle and the parked ones in queues by resource id.
 * A request first tries to revive a parked object and otherwise creates one; a removal goes the
 * other way and parks or destroys. Both containers are brought up to date before listeners run,
 * since those may call back into the factory. Removed live entries are only nulled and are erased
 * later, so a running pass keeps its indexes.
 */
#include "objects/registry/ObjectFactory.h"

#include <algorithm>

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "render/effects/animation/OnTimeDestroy.h"
#include "runtime/platform/Device.h"

namespace LightQz {
namespace {

constexpr float cReductionFreq = 20000;   // milliseconds between two eviction passes
constexpr float cReductionTime = 180000;  // milliseconds in the cache before an object may be evicted

}  // namespace

ObjectFactory::~ObjectFactory() {
    ReleaseCache();
    ForEachObject([](ObjectWrapper& object) { object.Destroy(); });
}

ObjectWrapper* ObjectFactory::GetOrCreateObject(Pooled<ObjectBaseInfo> info, OnCreated notify, uint32_t handle) {
    // On a miss the record and the callback are still intact, so CreateObject can take them. It
    // leaves the record alone on failure too, which the error message below depends on.
    ObjectWrapper* object = TryGetObjectFromCache(info, handle, notify);
    if (object == nullptr) {
        object = CreateObject(info, std::move(notify), handle);
    }
    if (object == nullptr) {
        LDebug::Error("object1 createfaild" + info->m_strName);
        return nullptr;
    }
    AddObject(handle, *object);
    return object;
}

ObjectWrapper* ObjectFactory::TryGetObjectFromCache(Pooled<ObjectBaseInfo>& info, uint32_t handle,
                                                    const OnCreated& notify) {
    ObjectCacheQueue* queue = m_mapCache.Find(info->m_uResID);
    if (m_uCacheMax == 0 || queue == nullptr || queue->empty()) {
        return nullptr;
    }
    // Takes the newest entry, so the front stays the oldest, as Reduction expects.
    ObjectWrapper& object = *queue->back().mObj;
    queue->pop_back();
    --m_uCurCacheNums;
    if (!object.CanRevive()) {
        object.Destroy();
        // The queue is looked up again because Destroy may have changed the cache. The recursion
        // ends, as each call has removed one entry.
        return TryGetObjectFromCache(info, handle, notify);
    }
    object.Revive(handle, std::move(info), notify);
    return &object;
}

std::vector<ObjectFactory::LiveEntry>::iterator ObjectFactory::LowerBound(uint32_t handle) {
    return std::ranges::lower_bound(m_objects, handle, {}, &LiveEntry::handle);
}

void ObjectFactory::AddObject(uint32_t handle, ObjectWrapper& object) {
    // The registry's handles only grow, so this appends and does not disturb a running pass.
    const auto entry = LowerBound(handle);
    if (entry != m_objects.end() && entry->handle == handle) {
        entry->object = &object;
    } else {
        m_objects.insert(entry, {handle, &object});
    }
}

void ObjectFactory::RemoveObject(uint32_t handle, bool cache) {
    const auto entry = LowerBound(handle);
    if (entry == m_objects.end() || entry->handle != handle || !entry->object) {
        return;
    }
    // The entry is nulled before the listeners run, so a nested removal of the same handle returns
    // at the check above.
    ObjectWrapper& object = *std::exchange(entry->object, nullptr);
    m_hasRemovedEntries = true;
    object.OnDestroy();
    if (!cache || !PushToPool(object)) {
        object.Destroy();
    }
}

void ObjectFactory::DropRemovedEntries() {
    // A pass started inside another one finds the flag set and leaves the entries in place,
    // because erasing would shift the outer pass's indexes.
    if (m_hasRemovedEntries && !m_inMapLoop) {
        std::erase_if(m_objects, [](const LiveEntry& entry) { return !entry.object; });
        m_hasRemovedEntries = false;
    }
}

void ObjectFactory::_ClearFastFindMap() {
    for (LiveEntry& entry : m_objects) {
        entry.object = nullptr;
    }
    m_hasRemovedEntries = true;
}

void ObjectFactory::UpdateObjects(double fTime, float fDTime) {
    ForEachObject([=](ObjectWrapper& object) {
        if (object.NeedAutoUpdate()) {
            object.Update(fTime, fDTime);
        }
    });
}

void ObjectFactory::LateUpdateObjects(double fTime, float fDTime) {
    ForEachObject([=](ObjectWrapper& object) {
        if (object.NeedAutoUpdate()) {
            object.LateUpdate(fTime, fDTime);
        }
    });
}

void ObjectFactory::SetcacheMax(int32_t size) {
    m_uCacheMax = std::max(size, 0);
    if (runtime::Device::Current().memoryMegabytes >= GlobalConfig::s_MemorySizeThreshold) {
        m_uCacheMax *= 2;
    }
    // A limit of 60 gives 60 * 0.15 + 1 = 10 evictions per pass, and a doubled limit of 120 gives
    // 19.
    cMaxReductionNum = m_uCacheMax == 0 ? 0 : static_cast<int32_t>(static_cast<float>(m_uCacheMax) * 0.15f + 1);
}

bool ObjectFactory::PushToPool(ObjectWrapper& object) {
    // An object has lost its node if it hung under a node that was destroyed.
    if (!GlobalConfig::s_EngineIsRuning || !object.IsInited() || object.GetObject() == nullptr) {
        return false;
    }
    // The time of the present use would end the next one.
    if (object.GetObject()->GetBelow<OnTimeDestroy>(true) != nullptr) {
        return false;
    }
    const int32_t resID = object.GetObjectBaseInfo()->m_uResID;
    // A full cache tries to make room at the cost of other resources. If that fails, the caller
    // destroys the object.
    if (m_uCurCacheNums >= m_uCacheMax && !Reduction(resID)) {
        return false;
    }
    HideForCache(object);
    object.SetDeepSleep(true);
    // Appending with the current time keeps each queue ordered by age.
    m_mapCache[resID].push_back({GlobalConfig::Time_Ms(), &object});
    ++m_uCurCacheNums;
    return true;
}

bool ObjectFactory::Reduction(int32_t sparedResID) {
    const double now = GlobalConfig::Time_Ms();
    // After a pass at 100000, a call at 120000 is refused and one at 120001 runs. A pass that
    // evicts nothing also restarts the wait.
    if (now <= mLastReductionTime + cReductionFreq) {
        return false;
    }
    mLastReductionTime = now;

    std::vector<ObjectWrapper*> evicted;
    std::vector<int32_t> emptied;
    for (auto& [resID, queue] : m_mapCache) {
        // Each queue gives up at most its oldest object per pass. At 400000, one parked at 220000
        // may go and one parked at 220001 stays.
        if (resID == sparedResID || queue.empty() || queue.front().mTimeStamp > now - cReductionTime) {
            continue;
        }
        evicted.push_back(&*queue.front().mObj);
        queue.erase(queue.begin());
        --m_uCurCacheNums;
        if (queue.empty()) {
            emptied.push_back(resID);
        }
        if (std::ssize(evicted) >= cMaxReductionNum) {
            break;
        }
    }
    // Emptied queues are removed here, since removing them above would disturb the iteration.
    for (const int32_t resID : emptied) {
        m_mapCache.Remove(resID);
    }
    // The listeners run last, because they may use the cache.
    for (ObjectWrapper* object : evicted) {
        object->Destroy();
    }
    return !evicted.empty();
}

void ObjectFactory::ReleaseCache() {
    m_uCurCacheNums = 0;
    // The map is swapped out first, so listeners find an empty cache and cannot alter the queues
    // being walked.
    for (auto& [resID, queue] : std::exchange(m_mapCache, {})) {
        for (auto node = queue.rbegin(); node != queue.rend(); ++node) {
            ObjectWrapper& object = *node->mObj;
            object.OnDestroy();
            object.Destroy();
        }
    }
}

}  // namespace LightQz
