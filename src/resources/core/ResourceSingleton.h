#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "kernel/core/Singleton.h"
#include "resources/core/BuiltInResources.h"
#include "resources/core/FetchQueues.h"
#include "resources/core/ParseScheduler.h"
#include "resources/core/Resource.h"
#include "resources/core/ResourceManager.h"
#include "resources/download/DynamicFetches.h"

namespace runtime {
class Node;
class Transform;
}  // namespace runtime

namespace LightQz {

class AllResinfo_Csv;
class ResInfoResourceManager;

/// The resource service, through which every subsystem loads an asset by its resource id. It finds the catalogue row,
/// registers the resource with the manager of its type, has the download helpers fetch the file (`FetchQueues`) and
/// has the resource parse it (`ParseScheduler`). Main thread only.
///
/// Other folders load through a `ResourceUse`, which ends the use as well.
class ResourceSingleton : public Singleton {
public:
    static inline ResourceSingleton* Inst = nullptr;

    ResourceSingleton();
    ~ResourceSingleton() override;

    /// Registers the tables and the managers of this folder.
    void InitSingleton() override;
    /// Destroys all resources and managers.
    void UnInitSingleton() override;
    /// Creates the root nodes and loads the built-in resources.
    void OnEngineInitedAndProLoadResLoaded() override;
    void SingletonUpdate(double fTime, float fDTime) override;
    /// Destroys all released resources if the loaded files take up a quarter of the device's memory.
    void UpdateForDestroy(double fTime, float fDTime) override;
    void OnLowMemoryCallback() override { UnLoadUnRefResource(); }

    // Managers. They may be registered before the service starts.
    /// A second manager for a type is logged and dropped.
    void RegManager(eResType type, std::unique_ptr<ResourceManager> manager);
    /// Empties the slot and returns its manager with the resources it still has.
    std::unique_ptr<ResourceManager> UnRegManager(eResType type);
    ResourceManager* GetManager(eResType type) const;
    /// The manager of the type `eResInfo`, or null.
    ResInfoResourceManager* GetResInfoManager() const;

    // Loading. Each call that returns a resource adds a reference, which the caller releases with `UnLoadResource`.
    /// Returns null for an unknown id, a type without a manager and a resource whose file is known to be missing.
    /// `load` is not called if the resource is loaded already. The weight runs from 0, the most urgent, to 5.
    /// `nReplaceExr` and `objExr` overwrite the row's extra value and object if they are set; with `bResetReplaceExr`,
    /// 0 overwrites too. `bLock` stops the cache time of a new resource.
    std::shared_ptr<Resource> LoadResourceByID(int32_t id, OnResourceLoaded load = {}, int32_t uLoadWeigth = 2,
                                               int32_t nReplaceExr = 0, const runtime::Value& objExr = {},
                                               bool bLock = false, bool bResetReplaceExr = false);
    /// Loads the catalogue from a row that the caller has built. A catalogue that is loaded is fetched again.
    std::shared_ptr<Resource> LoadResource(const std::shared_ptr<ResInfo>& resinfo, OnResourceLoaded load);
    /// Parses a resource without fetching a file. For UI templates whose data is in the UI data resource.
    std::shared_ptr<Resource> _ImpLoadResourceByID(const std::shared_ptr<ResInfo>& resinfo, OnResourceLoaded load);
    /// Returns the resource only if it exists already.
    std::shared_ptr<Resource> GetResource(int32_t nResID);
    std::shared_ptr<Resource> EditorAddResource(int32_t iID, eResType type);
    /// Fetches every resource again that has failed and still has users, after new files have been installed.
    void FetchFailedAgain();
    /// The download helper pool calls it when a fetch has ended, whether it succeeded or failed.
    void OnDownLoadend(const std::shared_ptr<Resource>& res) { m_parser.OnFetched(res); }

    // Dynamic fetches of files outside the catalogue, one local and one over HTTP at a time. False means that the
    // request was refused and can be repeated later. Otherwise `notify` is called exactly once, possibly before the
    // call returns. Its stream is closed when it returns, unless `bPopStream` is set.
    /// Reads the file `strLocalResUrl`. The stream is null if that fails. `strLocalCache` is only for the log.
    bool DownDynamicResource(const std::string& strLocalCache, const std::string& strLocalResUrl, bool bCanStop,
                             OnDynamicResourceLoaded notify, int32_t uLoadWeigth, bool bPopStream) {
        return m_dynamicFetches.DownDynamicResource(strLocalCache, strLocalResUrl, bCanStop, std::move(notify),
                                                    uLoadWeigth, bPopStream);
    }
    /// Downloads into the file `strLocalCache`, given its URL on each server. The stream holds no bytes: the result is
    /// the file, and its digest in the resource's `m_strMD5`.
    bool DownHttpDyResource(const std::string& strLocalCache, std::vector<std::string> strHttpUrl, bool bCanStop,
                            OnDynamicResourceLoaded notify, int32_t uLoadWeigth, bool bPopStream,
                            int64_t listedSize = 0) {
        return m_dynamicFetches.DownHttpDyResource(strLocalCache, std::move(strHttpUrl), bCanStop, std::move(notify),
                                                   uLoadWeigth, bPopStream, listedSize);
    }
    /// The HTTP fetch in progress, or null. It is null again when `notify` runs, so callers keep it to read the digest.
    std::shared_ptr<DynamicResource> GetHttpDyRes() const { return m_dynamicFetches.GetHttpDyRes(); }

    // Releasing.
    /// Releases one reference, and removes the callback if one is given. Null and destroyed resources are ignored.
    void UnLoadResource(const std::shared_ptr<Resource>& res, const OnResourceLoaded& onloaded = {});
    /// Ends a load that was made with `bLock`: clears the lock and releases that load's reference.
    void UnLockResource(int32_t iresID);
    /// Keeps a fetched resource that is waiting for its turn from being parsed.
    void StopDownLoad(const Resource* res);
    /// Destroys the released resources of all managers. Does nothing while there is no service.
    static void UnLoadUnRefResource();
    /// Calls `UnLoadAll` on every manager. A true unload also drops the managers.
    void UnLoadAll(bool bTrueUnload);
    void Destory() { UnLoadAll(true); }

    // Catalogue queries.
    /// The row of an id, or null.
    std::shared_ptr<ResInfo> CheckResInfo(int32_t id) const;
    int32_t GetResourceExr(int32_t id) const;
    std::optional<std::string> GetResourceExrString(int32_t id) const;
    int32_t GetResourceSize(int32_t id) const;
    eResType GetResourceType(int32_t id) const;
    /// "nullres" for an unknown id.
    std::string GetResourceName(int32_t id) const;
    /// 0 for an unknown name. Meant for development mode.
    int32_t GetResourceID(const std::string& name) const;
    /// Looks the name up in the feature table.
    int32_t GetResIDByAttachName(const std::string& attachName) const;
    /// False for resources of an extra pack that is not installed yet. Without such a pack it is true for any id.
    bool HasResource(int32_t uID) const;
    /// Whether a resource that has failed may belong to the extra pack. The end of the update that installs the pack
    /// calls `FetchFailedAgain`.
    bool MayComeWithExtraPack(int32_t id) const;
    /// Replaces the catalogue table.
    void UpdateToMem(std::shared_ptr<AllResinfo_Csv> csv);

    // Built-in resources.
    const std::shared_ptr<Resource>& GetDefaultModelRes() const { return m_builtIn.DefaultModel(); }
    /// Null except on the platforms whose UI templates come from one UI data file.
    const std::shared_ptr<Resource>& GetUIDataResource() const { return m_builtIn.UIData(); }
    bool IsUIDataLoaded() const;
    /// 0 until every UI is loaded, then 1.
    float GetUIDataLoadProgress() const { return IsUIDataLoaded() ? 1.0f : 0.0f; }

    /// The next id for a texture that is embedded in another asset. Loaders on workers take ids too.
    std::atomic<int32_t> s_nTextureId = 50000000;
    // The node "ResourceRoot" and its children, under which loaded UI atlases and UI fonts are placed.
    runtime::Ref<runtime::Node> s_gResourceRootSceneNode;
    runtime::Ref<runtime::Transform> s_gUIAtlasRootTransform, s_gUIFontRootTransform;

private:
    void RegisterManagers();
    ResInfoResourceManager* NeedResInfoManager() const;
    std::shared_ptr<AllResinfo_Csv> Catalogue() const;
    bool _CanStopDownload(Resource& res);

    std::array<std::unique_ptr<ResourceManager>, ResTypeInfo::s_nMaxNum> m_arrResMgr;
    FetchQueues m_fetchQueues;
    ParseScheduler m_parser;
    DynamicFetches m_dynamicFetches;
    BuiltInResources m_builtIn{*this};
    uint32_t m_uFixedMaxMemoery;  // In megabytes.
    bool m_bStarted = false;
};

}  // namespace LightQz
