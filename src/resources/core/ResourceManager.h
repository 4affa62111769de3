#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "resources/core/Resource.h"
#include "runtime/core/OrderedMap.h"

namespace LightQz {

/// Cancels the queued fetch of a released resource. Returns true if it did, in which case the resource is destroyed.
using CamStopDownload = runtime::Delegate<bool(Resource&)>;

/// Registry and cache of the resources of one type. The subsystem that owns the type registers its manager with
/// `ResourceSingleton`, which routes every load and release to it. Resources with users are in the registry; released
/// ones wait in the unload map until their cache time runs out or a new request revives them. Main thread only.
///
/// Most managers derive from `ResourceManagerOf` and only have a constructor.
class ResourceManager {
public:
    using Resources = runtime::OrderedMap<int32_t, std::shared_ptr<Resource>>;
    /// Whether released resources are unloaded, or stay registered until shutdown.
    enum class AutoUnload : bool { No, Yes };
    static constexpr float kDefaultCacheTime = 30, kCacheForever = 9999999;

    ResourceManager(eResType eType, std::string strType, AutoUnload autoUnload = AutoUnload::No,
                    float cacheTime = kDefaultCacheTime);
    virtual ~ResourceManager() = default;
    ResourceManager(const ResourceManager&) = delete;
    ResourceManager& operator=(const ResourceManager&) = delete;

    /// Finds or creates the resource and adds a reference. The callback is registered unless the resource is loaded.
    /// The lock applies only to a new resource.
    std::shared_ptr<Resource> LoadResource(const std::shared_ptr<ResInfo>& resInfo, OnResourceLoaded loadedCallBack,
                                           bool bLock);
    /// Finds or revives the resource and adds a reference. Returns null if there is none. A failed resource that nobody
    /// uses is destroyed, so that `LoadResource` creates a new one.
    std::shared_ptr<Resource> GetResource(const ResInfo& resinfo);
    /// Releases one reference. Returns false for null, and when the last user releases a resource that is still
    /// loading; that resource stays registered until its load has ended.
    bool UnLoadResource(const std::shared_ptr<Resource>& res);
    virtual std::shared_ptr<Resource> EditorAddResource(const std::shared_ptr<ResInfo>& /*resInfo*/) { return nullptr; }

    /// Once a frame: closes bundles that are no longer needed and destroys resources whose cache time has run out.
    void UpdateResourceLoadState(double fTime, float fDTime);
    /// Destroys all released resources, whatever their cache time and lock.
    void UnLoadUnRefResource();
    /// Takes one reference from every resource. A true unload destroys them all instead and ends with `Destory`.
    void UnLoadAll(bool bTrueUnLoad);
    /// Forgets all resources. The manager cannot load any afterwards.
    void Destory();

    /// Applies to resources that are created or revived from now on.
    void SetCacheTime(float seconds) { m_fCacheTime = seconds; }
    void SetCanStopFunction(CamStopDownload canStop) { m_CanStopDownLoad = std::move(canStop); }
    virtual bool CanUseErrorResource() const { return true; }
    const std::shared_ptr<Resource>& GetErrorResource() const { return m_ErrorResource; }
    eResType GetResType() const { return m_eType; }
    const std::string& GetResTypeString() const { return m_strType; }
    int32_t GetResourcesNums() const { return static_cast<int32_t>(m_mapResource.Size()); }
    int32_t GetReadyToUnloadResourcesNums() const { return static_cast<int32_t>(m_mapUnLoad.Size()); }
    /// The registry. Null after `Destory`.
    const Resources* GetMapResource() const { return m_bDestroyed ? nullptr : &m_mapResource; }

protected:
    /// Creates the resource of this manager's type for a row, with `Resource::Make`.
    virtual std::shared_ptr<Resource> CreateResource(const std::shared_ptr<ResInfo>& resInfo);
    /// Moves the resources that were released since the last call into the unload map.
    void _AddToUnLoad();

    Resources m_mapResource;
    Resources m_mapUnLoad;
    std::shared_ptr<Resource> m_ErrorResource;

private:
    static void DestroyEntry(Resources& resources, int32_t id);
    void ReleaseAll();
    void DestroyAll();

    eResType m_eType;
    std::string m_strType;
    bool m_bCanAutoUnload;
    float m_fCacheTime;
    bool m_bDestroyed = false;
    /// Released resources enter the unload map through this list, because destroying a resource of that map releases
    /// its dependencies.
    std::vector<std::shared_ptr<Resource>> m_vWaitToUnLoad;
    Resources m_mapReleasedInLoad;       // The last user has released them while they were loading.
    std::vector<int32_t> m_vWaitDelete;  // The ids that expired in the current ageing pass.
    CamStopDownload m_CanStopDownLoad;
};

/// A manager whose resources are all of class `T`.
template <class T>
class ResourceManagerOf : public ResourceManager {
public:
    using ResourceManager::ResourceManager;

protected:
    std::shared_ptr<Resource> CreateResource(const std::shared_ptr<ResInfo>& resInfo) override {
        return Resource::Make<T>(resInfo);
    }
};

}  // namespace LightQz
