/*
 * Keeps the dependency ids of one resource and the references obtained for them. The ids are
 * looked up first, and the resources are then added one by one. `HasNeedResourceLoaded` tells when
 * waiting can end, `DropFailed` then reduces the list to usable entries, and `Unload` returns the
 * rest to the service.
 */
#include "resources/core/DependResources.h"

#include <algorithm>
#include <utility>

#include "data/csv/CsvWrapperManager.h"
#include "kernel/core/LDebug.h"
#include "resources/core/ResourceRelationshipCsv.h"
#include "resources/core/ResourceSingleton.h"

namespace LightQz {

const std::vector<int32_t>& DependResources::GetNeedResources(int32_t nResID) {
    // Ids that were found are kept for later calls, while an empty result is looked up again each
    // time.
    if (m_listNeedResourceID.empty()) {
        const auto table = CsvWrapperManager::Inst->GetCsv<ResourceRelationshipCsv>(eAllCSV::eResourceReleaseship);
        m_bHasRelationship = table != nullptr && table->GetRelationship(nResID) != nullptr;
        if (m_bHasRelationship) {
            m_listNeedResourceID = table->GetNeedResource(nResID);
        }
    }
    return m_listNeedResourceID;
}

void DependResources::OnAddNeedResLoaded(std::shared_ptr<Resource> res, const std::string& ownerName) {
    if (res == nullptr) {
        // The position counts from 1: with two entries stored, the message names the third.
        LDebug::Error(ownerName + " 依赖的第" + std::to_string(Count() + 1), "个资源为空");
    }
    m_listNeedResource.push_back(std::move(res));
}

std::shared_ptr<Resource> DependResources::GetNeedResource(int32_t uID) const {
    const auto found =
        std::ranges::find_if(m_listNeedResource, [uID](const auto& res) { return res && res->ResID() == uID; });
    return found != m_listNeedResource.end() ? *found : nullptr;
}

// True for an empty list as well.
bool DependResources::HasNeedResourceLoaded() const {
    return std::ranges::all_of(m_listNeedResource,
                               [](const auto& res) { return !res || res->IsLoaded() || res->HasFailed(); });
}

void DependResources::DropFailed(const std::string& ownerName) {
    // Everything not loaded counts as failed here, even a resource that is still loading, so
    // `HasNeedResourceLoaded` must be true before this call. The survivors keep their order.
    const auto failed = std::stable_partition(m_listNeedResource.begin(), m_listNeedResource.end(),
                                              [](const auto& res) { return res != nullptr && res->IsLoaded(); });
    // Copied before the erase, which would otherwise drop the pointers still needed for the log
    // and the release.
    const std::vector<std::shared_ptr<Resource>> dropped(failed, m_listNeedResource.end());
    m_listNeedResource.erase(failed, m_listNeedResource.end());
    m_hasDroppedAny = !dropped.empty();
    for (const auto& res : dropped) {
        if (res != nullptr) {
            LDebug::Error(ownerName + " is loaded without " + res->name(), ", which is missing or damaged");
            ResourceSingleton::Inst->UnLoadResource(res);
        }
    }
}

void DependResources::SetLock(bool bLock) {
    for (const auto& res : m_listNeedResource) {
        if (res != nullptr) {
            res->SetLockResource(bLock);
        }
    }
}

void DependResources::Unload() {
    for (const auto& res : std::exchange(m_listNeedResource, {})) {
        ResourceSingleton::Inst->UnLoadResource(res);
    }
}

}  // namespace LightQz
