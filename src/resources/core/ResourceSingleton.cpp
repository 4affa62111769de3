/*
 * Turns resource ids into shared, reference-counted resources and takes them through loading,
 * release and shutdown. A load by id finds the catalogue row, passes it to the manager of the
 * row's type and then goes by the state of the resource: a loaded one is returned, a missing file
 * is replaced or refused, and only an unstarted one is sent to the fetch queues or straight to the
 * parser. SingletonUpdate drives these helpers and the managers. The managers sit in an array
 * indexed by type, have to be registered before a load, and are dropped by a true unload.
 */
#include "resources/core/ResourceSingleton.h"

#include <algorithm>

#include "data/csv/CsvWrapperManager.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/core/SingletonDeclare.h"
#include "resources/core/AllResinfo_Csv.h"
#include "resources/core/AnimationCsv.h"
#include "resources/core/AnimationResource.h"
#include "resources/core/CsvListResource.h"
#include "resources/core/CustomResource.h"
#include "resources/core/ResInfoResourceManager.h"
#include "resources/core/ResourceRelationshipCsv.h"
#include "resources/core/ShaderResource.h"
#include "resources/core/TextureResource.h"
#include "resources/core/VideoResource.h"
#include "resources/download/DynamicResource.h"
#include "resources/download/PackageManager.h"
#include "resources/loaders/JointResource.h"
#include "resources/loaders/MaterialResource.h"
#include "resources/loaders/MergerResource.h"
#include "resources/loaders/MeshResource.h"
#include "resources/tables/FeatureCsv.h"
#include "resources/update/VersionManager.h"
#include "runtime/core/Log.h"
#include "runtime/platform/Device.h"
#include "runtime/scene/Node.h"

namespace LightQz {
namespace {

void MarkFirstRes(ResInfo& row) {
    row.m_bIsFirstRes = PackageManager::Inst->IsFirstRes(row.m_ResID);
}

// Takes the resource out of eNone, the state in which the loads start a fetch or a parse. A
// further request for the same resource then joins the one under way.
void MarkLoading(Resource& res) {
    res._SetResState(res.IsNeedOtherResourceLoaded() ? eResourceState::eWaitNeedResources : eResourceState::eLoading);
}

/// Answers a request for a resource whose file is missing. The caller does not get that resource and so cannot release
/// it; the request's reference and callback are taken back here.
std::shared_ptr<Resource> ReplaceMissing(ResourceManager& manager, const std::shared_ptr<Resource>& res,
                                         const OnResourceLoaded& load) {
    if (load) {
        res->RemoveEvent(load);
    }
    manager.UnLoadResource(res);
    if (!GlobalConfig::s_bErrorResourceCompatibility || manager.GetErrorResource() == nullptr) {
        return nullptr;
    }
    // The caller releases whatever a load returns, so the shared error resource needs a new
    // reference each time it is handed out.
    manager.GetErrorResource()->AddRef();
    return manager.GetErrorResource();
}

}  // namespace

// A device with 4096 megabytes gets a limit of 1024, which UpdateForDestroy compares with the
// loaded size.
ResourceSingleton::ResourceSingleton()
    : Singleton(true, eSingletonInitDeclare::eResourceSingleton, eSingletonDeclare::eResourceSingleton),
      m_uFixedMaxMemoery(static_cast<uint32_t>(runtime::Device::Current().memoryMegabytes / 4)) {}

ResourceSingleton::~ResourceSingleton() = default;

// Life cycle.

void ResourceSingleton::InitSingleton() {
    m_bStarted = true;
    ResType::Init();
    if (GlobalConfig::s_EngineMode == 0) {
        CsvWrapperManager::Inst->AddCSVCreate<AllResinfo_Csv>(eAllCSV::eResinfo);
        CsvWrapperManager::Inst->AddCSVCreate<ResourceRelationshipCsv>(eAllCSV::eResourceReleaseship);
        CsvWrapperManager::Inst->AddCSVCreate<AnimationCsv>(eAllCSV::eAnimation);
    }
    RegisterManagers();
}

// RegManager keeps the first manager of a type, so one that was registered before the service
// started stays and the one listed here is dropped. Rows of a type whose slot is empty cannot be
// loaded.
void ResourceSingleton::RegisterManagers() {
    RegManager(eResType::eAnim, std::make_unique<AnimationResourceManager>());
    if (!GlobalConfig::s_UseLuaScript) {
        RegManager(eResType::eCsvList, std::make_unique<CsvListResourceManager>());
    }
    RegManager(eResType::eMesh, std::make_unique<MeshResourceManager>());
    RegManager(eResType::eBone, std::make_unique<JointResourceManager>());
    RegManager(eResType::eMaterial, std::make_unique<MaterialResourceManager>());
    RegManager(eResType::eTex, std::make_unique<TextureResourceManager>());
    RegManager(eResType::eUITex, std::make_unique<UITextureResourceManager>());
    RegManager(eResType::eResInfo, std::make_unique<ResInfoResourceManager>());
    RegManager(eResType::eShader, std::make_unique<ShaderResourceManager>());
    RegManager(eResType::eMerger, std::make_unique<MergerResourceManager>());
    RegManager(eResType::eDynamic, std::make_unique<DynamicResourceManager>());
    RegManager(eResType::eCustom, std::make_unique<CustomResourceManager>());
    RegManager(eResType::eVideo, std::make_unique<VideoResourceManager>());
}

// The root node doubles as the mark that this has run: a second call returns before it creates
// nodes or loads the built-in resources again.
void ResourceSingleton::OnEngineInitedAndProLoadResLoaded() {
    if (s_gResourceRootSceneNode) {
        return;
    }
    runtime::Node* root = runtime::Node::Create("ResourceRoot");
    s_gResourceRootSceneNode = root;
    s_gUIAtlasRootTransform = runtime::Node::Create("UIAtlasRoot", root)->Get<runtime::Transform>();
    s_gUIFontRootTransform = runtime::Node::Create("UIFontsRoot", root)->Get<runtime::Transform>();
    m_builtIn.Load();
}

// The queues run before the parser, so a file whose fetch ends during their update can get parsing
// time in the same frame.
void ResourceSingleton::SingletonUpdate(double fTime, float fDTime) {
    m_fetchQueues.Update();
    m_parser.Update();
    for (const auto& manager : m_arrResMgr) {
        if (manager != nullptr) {
            manager->UpdateResourceLoadState(fTime, fDTime);
        }
    }
    m_builtIn.Update(fDTime);
}

void ResourceSingleton::UpdateForDestroy(double /*fTime*/, float /*fDTime*/) {
    // With a limit of 1024, unloading starts at a total of 1,024,000,000. Resources in use stay,
    // so the total can remain above the limit afterwards.
    if (Resource::s_uTotalSize / 1000000 >= m_uFixedMaxMemoery) {
        UnLoadUnRefResource();
    }
}

// The order matters. The built-in resources are released while the managers still exist, because
// UnLoadResource finds no manager after a true unload. The helpers are cleared before UnLoadAll so
// that they keep no work for resources it destroys.
void ResourceSingleton::UnInitSingleton() {
    m_builtIn.Release();
    m_dynamicFetches.Clear();
    m_parser.Clear();
    m_fetchQueues.Clear();
    UnLoadAll(true);
    runtime::Destroy(s_gResourceRootSceneNode.Get());
    m_bStarted = false;
}

// Managers.

void ResourceSingleton::RegManager(eResType type, std::unique_ptr<ResourceManager> manager) {
    std::unique_ptr<ResourceManager>& slot = m_arrResMgr.at(static_cast<std::size_t>(type));
    if (slot != nullptr) {
        LDebug::Error("RegManager duplicate ");
        return;
    }
    slot = std::move(manager);
    slot->SetCanStopFunction(runtime::Bind<&ResourceSingleton::_CanStopDownload>(this));
}

std::unique_ptr<ResourceManager> ResourceSingleton::UnRegManager(eResType type) {
    // Moving the pointer out leaves the slot null, so RegManager accepts a successor. From here on
    // the caller owns the manager.
    return std::move(m_arrResMgr.at(static_cast<std::size_t>(type)));
}

ResourceManager* ResourceSingleton::GetManager(eResType type) const {
    return m_arrResMgr.at(static_cast<std::size_t>(type)).get();
}

ResInfoResourceManager* ResourceSingleton::GetResInfoManager() const {
    // The cast also gives null if a manager of another class was registered in this slot.
    return dynamic_cast<ResInfoResourceManager*>(GetManager(eResType::eResInfo));
}

// For loads, which report a missing catalogue manager; queries use the silent GetResInfoManager.
// Despite the message nothing exits here, and callers must handle null.
ResInfoResourceManager* ResourceSingleton::NeedResInfoManager() const {
    ResInfoResourceManager* manager = GetResInfoManager();
    if (manager == nullptr) {
        runtime::Log::Error("MapResMgr is null, u sister,game exit");
    }
    return manager;
}

// Loading.

std::shared_ptr<Resource> ResourceSingleton::LoadResourceByID(int32_t id, OnResourceLoaded load, int32_t uLoadWeigth,
                                                              int32_t nReplaceExr, const runtime::Value& objExr,
                                                              bool bLock, bool bResetReplaceExr) {
    ResInfoResourceManager* catalogue = NeedResInfoManager();
    if (catalogue == nullptr) {
        return nullptr;
    }
    const std::shared_ptr<ResInfo> row = catalogue->CheckResInfo(id);
    if (row == nullptr) {
        runtime::Log::Error("错误的资源ID,资源不存在--" + std::to_string(id));
        return nullptr;
    }
    // If the row holds 7 and nReplaceExr is 0, the row keeps 7 unless bResetReplaceExr is set. The
    // row is changed before the manager receives it.
    if (nReplaceExr != 0 || bResetReplaceExr) {
        row->m_ResExr = nReplaceExr;
    }
    if (!objExr.IsNone()) {
        row->m_ResExrobj = objExr;
    }
    MarkFirstRes(*row);
    ResourceManager* manager = GetManager(row->m_Type);
    if (manager == nullptr) {
        LDebug::Error("resMgr 不存在 ", ResType::Type2String(row->m_Type));
        return nullptr;
    }
    // Weights outside the range move to its nearer end: -1 becomes 0 and 9 becomes 5.
    row->m_DownLoadWeigth = std::clamp(uLoadWeigth, ResInfo::kMostUrgentWeight, ResInfo::kLeastUrgentWeight);

    // The manager gets the callback too, so a resource that is already loading needs nothing more:
    // it passes the checks below and is returned as it is.
    std::shared_ptr<Resource> res = manager->LoadResource(row, load, bLock);
    if (res->IsLoaded()) {
        return res;
    }
    if (res->GetResState() == eResourceState::eNoFile) {
        return ReplaceMissing(*manager, res, load);
    }
    if (res->GetResState() == eResourceState::eNone) {
        // The state is set first because Request can finish the load before it returns; setting it
        // afterwards would overwrite the result.
        MarkLoading(*res);
        m_fetchQueues.Request(res);
        if (load && res->IsLoaded()) {
            res->RemoveEvent(load);
        }
    }
    return res;
}

std::shared_ptr<Resource> ResourceSingleton::LoadResource(const std::shared_ptr<ResInfo>& resinfo,
                                                          OnResourceLoaded load) {
    ResInfoResourceManager* catalogue = NeedResInfoManager();
    if (catalogue == nullptr) {
        return nullptr;
    }
    std::shared_ptr<Resource> res = catalogue->LoadResource(resinfo, std::move(load), false);
    // Relies on the order of eResourceState: eLoading and eWaitNeedResources are 0 and 1, while
    // eLoaded, eNone and eNoFile are 2, 3 and 4. A new state has to keep to this split.
    if (res->GetResState() >= eResourceState::eLoaded) {  // No fetch is under way.
        res->SetFailed(false);
        m_fetchQueues.Add(res);
    }
    return res;
}

// Works like LoadResourceByID once the row is known, but hands the resource to the parser instead
// of the fetch queues and leaves the row's weight and extra values alone.
std::shared_ptr<Resource> ResourceSingleton::_ImpLoadResourceByID(const std::shared_ptr<ResInfo>& resinfo,
                                                                  OnResourceLoaded load) {
    MarkFirstRes(*resinfo);
    ResourceManager* manager = GetManager(resinfo->m_Type);
    if (manager == nullptr) {
        LDebug::Error("resMgr 不存在 ", std::to_string(static_cast<int32_t>(resinfo->m_Type)));
        return nullptr;
    }
    std::shared_ptr<Resource> res = manager->LoadResource(resinfo, load, false);
    if (res->IsLoaded()) {
        return res;
    }
    if (res->GetResState() == eResourceState::eNoFile) {
        return ReplaceMissing(*manager, res, load);
    }
    if (res->GetResState() == eResourceState::eNone) {
        MarkLoading(*res);  // Otherwise a second request would have it parsed twice.
        m_parser.Defer(res);
    }
    return res;
}

// A resource that is found carries a new reference, which the caller has to release, as
// UnLockResource does.
std::shared_ptr<Resource> ResourceSingleton::GetResource(int32_t nResID) {
    const std::shared_ptr<ResInfo> row = CheckResInfo(nResID);
    ResourceManager* manager = row != nullptr ? GetManager(row->m_Type) : nullptr;
    return manager != nullptr ? manager->GetResource(*row) : nullptr;
}

std::shared_ptr<Resource> ResourceSingleton::EditorAddResource(int32_t iID, eResType /*type*/) {
    const std::shared_ptr<ResInfo> row = NeedResInfoManager() != nullptr ? CheckResInfo(iID) : nullptr;
    ResourceManager* manager = row != nullptr ? GetManager(row->m_Type) : nullptr;
    return manager != nullptr ? manager->EditorAddResource(row) : nullptr;
}

void ResourceSingleton::FetchFailedAgain() {
    // The resources are collected first, so that no load starts while the managers' maps are being
    // walked.
    std::vector<std::shared_ptr<Resource>> failed;
    for (const auto& manager : m_arrResMgr) {
        if (manager == nullptr) {
            continue;
        }
        for (const auto& [id, res] : *manager->GetMapResource()) {
            // A count of 1 is not enough: it means that no user is waiting for the resource any
            // more.
            if (res->HasFailed() && !res->IsLoaded() && !res->IsDynamicRes() && res->GetRef() > 1) {
                failed.push_back(res);
            }
        }
    }
    // All are reset before the first one requests its dependencies, because these can be among them.
    for (const auto& res : failed) {
        res->ForgetFailure();
    }
    for (const auto& res : failed) {
        res->LoadDependResource(res->GetDownLoadWeigth());
    }
    // Say A needs B and both had failed. Loading A's dependencies can already start B, which has
    // then left eNone and is skipped here instead of being fetched twice.
    for (const auto& res : failed) {
        if (res->GetResState() == eResourceState::eNone) {
            MarkLoading(*res);
            m_fetchQueues.Request(res);
        }
    }
}

// Releasing.

void ResourceSingleton::UnLoadResource(const std::shared_ptr<Resource>& res, const OnResourceLoaded& onloaded) {
    if (res == nullptr || res->IsDestroyed()) {
        return;
    }
    if (onloaded) {
        res->RemoveEvent(onloaded);
    }
    if (ResourceManager* manager = GetManager(res->GetResInfo()->m_Type)) {
        manager->UnLoadResource(res);
    }
}

// With two references before the call, the lookup makes three and the two releases leave one. The
// lock is cleared first, so the resource is already unlocked when they happen.
void ResourceSingleton::UnLockResource(int32_t iresID) {
    if (const std::shared_ptr<Resource> res = GetResource(iresID)) {
        res->SetLockResource(false);
        UnLoadResource(res);  // The reference of the lookup above.
        UnLoadResource(res);  // The reference of the load that set the lock.
    }
}

// Managers call this through the function set in RegManager. It succeeds only for a resource that
// is still in the fetch queues, which is taken out and destroyed; otherwise the resource is left
// alone.
bool ResourceSingleton::_CanStopDownload(Resource& res) {
    const std::shared_ptr<Resource> queued = res.IsLoaded() ? nullptr : m_fetchQueues.Remove(res.ResID());
    if (queued != nullptr) {
        queued->Destroy();
    }
    return queued != nullptr;
}

// Touches only the parser's deferred list, not the fetch queues. Before the start and after
// shutdown it just logs.
void ResourceSingleton::StopDownLoad(const Resource* res) {
    if (res == nullptr || !m_bStarted) {
        runtime::Log::Error("u 妹,game exit");
    } else {
        m_parser.RemoveDeferred(*res);
    }
}

void ResourceSingleton::UnLoadUnRefResource() {
    if (Inst == nullptr) {
        return;
    }
    for (const auto& manager : Inst->m_arrResMgr) {
        if (manager != nullptr) {
            manager->UnLoadUnRefResource();
        }
    }
}

// Deferred resources are dropped first, so that none is parsed after its manager has unloaded it.
// After a true unload the slots are null and can be registered again.
void ResourceSingleton::UnLoadAll(bool bTrueUnload) {
    m_parser.ClearDeferred();
    for (std::unique_ptr<ResourceManager>& manager : m_arrResMgr) {
        if (manager != nullptr) {
            manager->UnLoadAll(bTrueUnload);
        }
        if (bTrueUnload) {
            manager = nullptr;
        }
    }
}

// Catalogue queries.

std::shared_ptr<ResInfo> ResourceSingleton::CheckResInfo(int32_t id) const {
    ResInfoResourceManager* catalogue = GetResInfoManager();
    return catalogue != nullptr ? catalogue->CheckResInfo(id) : nullptr;
}

std::shared_ptr<AllResinfo_Csv> ResourceSingleton::Catalogue() const {
    const ResInfoResourceManager* catalogue = GetResInfoManager();
    return catalogue != nullptr ? catalogue->GetCsv() : nullptr;
}

// 0 can also be a stored value, so it does not prove that the row is missing. GetResourceExrString
// can tell the two apart.
int32_t ResourceSingleton::GetResourceExr(int32_t id) const {
    const std::shared_ptr<ResInfo> row = CheckResInfo(id);
    return row != nullptr ? row->m_ResExr : 0;
}

std::optional<std::string> ResourceSingleton::GetResourceExrString(int32_t id) const {
    const std::shared_ptr<ResInfo> row = CheckResInfo(id);
    return row != nullptr ? std::optional(row->m_ExtString) : std::nullopt;
}

int32_t ResourceSingleton::GetResourceSize(int32_t id) const {
    const std::shared_ptr<ResInfo> row = CheckResInfo(id);
    return row != nullptr ? row->m_Size : 0;
}

eResType ResourceSingleton::GetResourceType(int32_t id) const {
    const std::shared_ptr<ResInfo> row = CheckResInfo(id);
    return row != nullptr ? row->m_Type : eResType::eUnDefine;
}

std::string ResourceSingleton::GetResourceName(int32_t id) const {
    const std::shared_ptr<AllResinfo_Csv> table = Catalogue();
    return table != nullptr ? table->GetNameById(id) : "nullres";
}

int32_t ResourceSingleton::GetResourceID(const std::string& name) const {
    const std::shared_ptr<AllResinfo_Csv> table = Catalogue();
    return table != nullptr ? table->GetIdByName(name) : 0;
}

int32_t ResourceSingleton::GetResIDByAttachName(const std::string& attachName) const {
    const auto features = CsvWrapperManager::Inst->GetCsv<FeatureCsv>(eAllCSV::eFeatureInfo);
    return features != nullptr ? features->GetFeatureIdByName(attachName) : 0;
}

// While the pack is outstanding, an id needs both a row and a yes from IsFirstRes; without a
// PackageManager the answer is false.
bool ResourceSingleton::HasResource(int32_t uID) const {
    if (!GlobalConfig::s_bHasExtraPack || GlobalConfig::s_bExtraPackDownloaded) {
        return true;
    }
    return CheckResInfo(uID) != nullptr && PackageManager::Inst != nullptr && PackageManager::Inst->IsFirstRes(uID);
}

// HasResource turns true once the pack is downloaded, although its update may still be running.
// The second condition covers that gap. Both bounds are exclusive, so eReadyExtra and eDone
// themselves do not count as updating.
bool ResourceSingleton::MayComeWithExtraPack(int32_t id) const {
    const bool isUpdating = VersionManager::Inst != nullptr &&
                            VersionManager::Inst->State() > eUpdateState::eReadyExtra &&
                            VersionManager::Inst->State() < eUpdateState::eDone;
    return !HasResource(id) || (GlobalConfig::s_bExtraPackDownloaded && isUpdating);
}

void ResourceSingleton::UpdateToMem(std::shared_ptr<AllResinfo_Csv> csv) {
    if (ResInfoResourceManager* catalogue = GetResInfoManager()) {
        catalogue->DynamicAddResInfo(std::move(csv));
    }
}

bool ResourceSingleton::IsUIDataLoaded() const {
    return GlobalConfig::UseDevelop() || (GetUIDataResource() != nullptr && GetUIDataResource()->IsLoaded());
}

}  // namespace LightQz
