#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "objects/engine/ObjectWrapper.h"
#include "runtime/core/OrderedMap.h"
#include "runtime/core/Scope.h"

namespace LightQz {

/// Creates, owns and updates the engine objects of one kind. A removed object may be parked in a cache, from which the
/// next request for the same resource revives it without loading or instantiating anything.
///
/// A subclass implements `CreateObject` and sets the cache size in its constructor.
class ObjectFactory {
public:
    ObjectFactory(eObjectType type, std::string typeName) : m_Type(type), m_strType(std::move(typeName)) {}
    /// Destroys the objects that are still live or cached.
    virtual ~ObjectFactory();
    ObjectFactory(const ObjectFactory&) = delete;
    ObjectFactory& operator=(const ObjectFactory&) = delete;

    eObjectType GetFactoryType() const { return m_Type; }
    const std::string& GetTypeName() const { return m_strType; }

    /// Returns null if there is no such object.
    ObjectWrapper* GetOrCreateObject(Pooled<ObjectBaseInfo> info, OnCreated notify, uint32_t handle);
    void AddObject(uint32_t handle, ObjectWrapper& object);
    /// Raises the object's destroy listeners, and then parks it if `cache` is set and there is room, or destroys it.
    void RemoveObject(uint32_t handle, bool cache);
    /// Forgets the live objects without destroying them. The registry destroys them itself at shutdown.
    void _ClearFastFindMap();

    virtual void UpdateObjects(double fTime, float fDTime);
    virtual void LateUpdateObjects(double fTime, float fDTime);
    /// Visits the live objects in the order of their handles. An object that is added meanwhile is not visited, and
    /// neither is one that has been removed.
    template <class Visit>
    void ForEachObject(Visit visit) {
        DropRemovedEntries();
        const runtime::ScopedAssign iterating(m_inMapLoop, true);
        for (std::size_t i = 0, count = m_objects.size(); i < count; ++i) {
            if (ObjectWrapper* object = m_objects[i].object.Get()) {
                visit(*object);
            }
        }
    }

    /// The size is doubled on devices with much memory.
    void SetcacheMax(int32_t size);
    int32_t GetCacheObjectNums() const { return m_uCurCacheNums; }
    /// Evicts a few objects that have been cached for three minutes, but none of the given resource. It runs at most
    /// once in 20 seconds. Returns whether it evicted any.
    bool Reduction(int32_t sparedResID);
    void ReleaseCache();

protected:
    /// Creates the object with `runtime::Make`. Returns null, and leaves the record alone, if it cannot.
    virtual ObjectWrapper* CreateObject(Pooled<ObjectBaseInfo>& info, OnCreated notify, uint32_t handle) = 0;
    /// Parks a removed object. Returns false if it cannot be cached.
    virtual bool PushToPool(ObjectWrapper& object);
    /// Hides an object that is about to be parked.
    virtual void HideForCache(ObjectWrapper& object) { object.SetActive(false); }

private:
    struct LiveEntry {
        uint32_t handle = 0;
        runtime::Ref<ObjectWrapper> object;  // null once the object has been removed
    };
    struct ObjectCacheNode {
        double mTimeStamp = 0;  // when it was cached, in milliseconds
        runtime::Ref<ObjectWrapper> mObj;
    };
    using ObjectCacheQueue = std::vector<ObjectCacheNode>;  // The oldest comes first.

    /// Takes the record only if there is a cached object.
    ObjectWrapper* TryGetObjectFromCache(Pooled<ObjectBaseInfo>& info, uint32_t handle, const OnCreated& notify);
    std::vector<LiveEntry>::iterator LowerBound(uint32_t handle);
    void DropRemovedEntries();

    const eObjectType m_Type;
    const std::string m_strType;
    std::vector<LiveEntry> m_objects;  // sorted by handle
    bool m_hasRemovedEntries = false;
    bool m_inMapLoop = false;

    runtime::OrderedMap<int32_t, ObjectCacheQueue> m_mapCache;  // by resource id
    int32_t m_uCacheMax = 60;
    int32_t m_uCurCacheNums = 0;
    int32_t cMaxReductionNum = 1;  // the most objects that one call of `Reduction` evicts
    double mLastReductionTime = 0;
};

/// The factory of a kind that needs nothing but its constructor.
template <class Object>
class ObjectFactoryOf : public ObjectFactory {
public:
    using ObjectFactory::ObjectFactory;

protected:
    ObjectWrapper* CreateObject(Pooled<ObjectBaseInfo>& info, OnCreated notify, uint32_t handle) override {
        return runtime::Make<Object>(handle, std::move(info), std::move(notify));
    }
};

}  // namespace LightQz
