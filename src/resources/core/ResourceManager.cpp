#include "resources/core/ResourceManager.h"

#include <algorithm>
#include <utility>

#include "kernel/core/LDebug.h"

namespace LightQz {
namespace {

/// Whether the resource has failed or lacks a dependency, and nobody uses it. Such a resource is not revived, so the
/// next request fetches the files again.
bool IsAbandoned(const Resource& res) {
    return ((res.HasFailed() && !res.IsLoaded()) || res.LacksDependency()) && res.GetRef() <= 1;
}

}  // namespace

ResourceManager::ResourceManager(eResType eType, std::string strType, AutoUnload autoUnload, float cacheTime)
    : m_eType(eType),
      m_strType(std::move(strType)),
      m_bCanAutoUnload(autoUnload == AutoUnload::Yes),
      m_fCacheTime(cacheTime) {}

std::shared_ptr<Resource> ResourceManager::CreateResource(const std::shared_ptr<ResInfo>& /*resInfo*/) {
    throw runtime::ApplicationError("子类必须重载实现");
}

std::shared_ptr<Resource> ResourceManager::LoadResource(const std::shared_ptr<ResInfo>& resInfo,
                                                        OnResourceLoaded loadedCallBack, bool bLock) {
    if (m_bDestroyed) {
        throw runtime::ObjectDisposedError("The resource manager " + m_strType + " was destroyed!");
    }
    if (std::shared_ptr<Resource> known = GetResource(*resInfo)) {
        if (!known->IsLoaded()) {
            known->AddEvent(std::move(loadedCallBack));
        }
        return known;
    }

    std::shared_ptr<Resource> res = CreateResource(resInfo);
    res->SetLockResource(bLock);
    res->AddEvent(std::move(loadedCallBack));
    res->SetCacheTime(m_fCacheTime);
    m_mapResource.Set(resInfo->m_ResID, res);
    resInfo->m_DownLoadWeigth =
        std::clamp(resInfo->m_DownLoadWeigth, ResInfo::kMostUrgentWeight, ResInfo::kLeastUrgentWeight);
    res->LoadDependResource(resInfo->m_DownLoadWeigth);
    res->AddRef();
    return res;
}

std::shared_ptr<Resource> ResourceManager::GetResource(const ResInfo& resinfo) {
    const int32_t id = resinfo.m_ResID;
    const auto* found = m_mapResource.Find(id);
    const bool registered = found != nullptr;
    if (!registered) {
        _AddToUnLoad();
        found = m_mapUnLoad.Find(id);
    }
    if (found == nullptr) {
        return nullptr;
    }
    std::shared_ptr<Resource> res = *found;
    // A loaded resource of a type that is never unloaded may be in use without a reference.
    if (IsAbandoned(*res) && (m_bCanAutoUnload || !res->IsLoaded())) {
        DestroyEntry(registered ? m_mapResource : m_mapUnLoad, id);
        return nullptr;
    }
    res->AddRef();
    if (!registered) {
        m_mapUnLoad.Remove(id);
        m_mapResource.Set(id, res);
        res->SetCacheTime(m_fCacheTime);
        res->SetIsInWaitUnLoad(false);
    }
    return res;
}

bool ResourceManager::UnLoadResource(const std::shared_ptr<Resource>& res) {
    if (res == nullptr) {
        return false;
    }
    if (res->SubRef() > 1 || !m_bCanAutoUnload) {
        return true;
    }
    if (res->GetResState() == eResourceState::eLoading || res->GetResState() == eResourceState::eWaitNeedResources) {
        m_mapReleasedInLoad.Set(res->ResID(), res);
        return false;
    }
    std::shared_ptr<Resource> released = res;  // The argument may be the registry's own entry.
    m_mapResource.Remove(released->ResID());
    const bool cancelled = m_CanStopDownLoad && m_CanStopDownLoad(*released);
    if (!cancelled && !released->IsInWaitUnLoad()) {
        released->SetIsInWaitUnLoad(true);
        m_vWaitToUnLoad.push_back(std::move(released));
    }
    return true;
}

void ResourceManager::_AddToUnLoad() {
    if (m_bDestroyed) {
        LDebug::Error("m_vWaitToUnLoad is null");
        return;
    }
    for (const std::shared_ptr<Resource>& res : m_vWaitToUnLoad) {
        if (res->IsDestroyed()) {
            LDebug::Error("Resource has be destroyed that is impossble!");
        } else {
            m_mapUnLoad.Set(res->ResID(), res);
        }
    }
    m_vWaitToUnLoad.clear();
}

void ResourceManager::UpdateResourceLoadState(double /*fTime*/, float fDTime) {
    if (!m_bCanAutoUnload) {
        return;
    }
    for (const auto& [id, res] : m_mapResource) {
        if (res->IsNeedIOEnd()) {
            res->OnIOEnd();
        }
    }
    // Each release is repeated until the load has ended. It has no effect if the resource has users again.
    for (const auto& [id, res] : std::exchange(m_mapReleasedInLoad, {})) {
        if (!res->IsDestroyed()) {
            res->AddRef();
            UnLoadResource(res);
        }
    }
    _AddToUnLoad();
    m_vWaitDelete.clear();
    for (const auto& [id, res] : m_mapUnLoad) {
        if (IsAbandoned(*res) || res->UpdatingCacheTime(fDTime)) {
            m_vWaitDelete.push_back(id);
        }
    }
    for (const int32_t id : m_vWaitDelete) {
        DestroyEntry(m_mapUnLoad, id);
    }
}

void ResourceManager::UnLoadUnRefResource() {
    _AddToUnLoad();
    while (!m_mapUnLoad.Empty()) {
        DestroyEntry(m_mapUnLoad, m_mapUnLoad.begin()->first);
    }
}

/// The resource leaves the map before it is destroyed, because destroying it can call back into this manager.
void ResourceManager::DestroyEntry(Resources& resources, int32_t id) {
    if (const auto* found = resources.Find(id)) {
        const std::shared_ptr<Resource> res = *found;
        resources.Remove(id);
        res->Destroy();
    }
}

void ResourceManager::UnLoadAll(bool bTrueUnLoad) {
    if (bTrueUnLoad) {
        DestroyAll();
    } else if (m_bCanAutoUnload) {
        ReleaseAll();
    }
}

void ResourceManager::ReleaseAll() {
    for (const auto& [id, res] : Resources(m_mapResource)) {
        if (res->SubRef() <= 1) {
            res->SetCacheTime(m_fCacheTime);
            res->SetIsInWaitUnLoad(true);
            m_mapResource.Remove(id);
            m_mapUnLoad.Set(id, res);
        }
    }
}

void ResourceManager::DestroyAll() {
    LDebug::Log("Unload All--", m_strType, " Resources");
    _AddToUnLoad();
    // The loop works on copies, because each resource releases its dependencies into the maps.
    for (const Resources& resources : {m_mapResource, m_mapUnLoad}) {
        for (const auto& [id, res] : resources) {
            const auto instances = Resource::GetMapGame2Resource().find(id);
            if (instances != Resource::GetMapGame2Resource().end() && instances->second >= 2) {
                LDebug::Error("The game is exit but there are still objects not released!", res->GetOrgName());
            }
            res->Destroy();
        }
    }
    Destory();
}

void ResourceManager::Destory() {
    m_bDestroyed = true;
    m_mapResource.Clear();
    m_mapUnLoad.Clear();
    m_vWaitToUnLoad.clear();
    m_mapReleasedInLoad.Clear();
}

}  // namespace LightQz
