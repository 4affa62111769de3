/*
 * Finds catalogue rows through the catalogue resource, which is itself an entry of
 * `m_mapResource`, and makes up rows for dynamic ids that it lacks.
 */
#include "resources/core/ResInfoResourceManager.h"

#include "kernel/config/DataConfig.h"
#include "resources/core/AllResinfo_Csv.h"

namespace LightQz {

std::shared_ptr<ResinfoResource> ResInfoResourceManager::GetBaseResource() const {
    const auto* res = m_mapResource.Find(DataConfig::s_Resinfo);
    // The cast is unchecked, so nothing but a `ResinfoResource` may be stored under this id.
    return res != nullptr ? std::static_pointer_cast<ResinfoResource>(*res) : nullptr;
}

std::shared_ptr<AllResinfo_Csv> ResInfoResourceManager::GetCsv() const {
    const std::shared_ptr<ResinfoResource> catalogue = GetBaseResource();
    return catalogue != nullptr ? catalogue->GetCsv() : nullptr;
}

std::shared_ptr<ResInfo> ResInfoResourceManager::CheckResInfo(int32_t id) {
    if (const auto catalogue = GetBaseResource(); catalogue != nullptr && catalogue->IsLoaded()) {
        if (std::shared_ptr<ResInfo> row = catalogue->GetResInfoByID(id)) {
            return row;
        }
    }
    // Both ends of the range count as dynamic; any other unknown id gives null.
    if (id < DataConfig::s_DynamicRes || id > DataConfig::s_DynamicResEnd) {
        return nullptr;
    }
    auto row = std::make_shared<ResInfo>("dynamic" + std::to_string(id), "dynamic", 0, eResType::eDynamic, 0, id);
    // Adding the row lets later lookups share it. Without a table the row is still returned, but
    // the next call makes another.
    if (const std::shared_ptr<AllResinfo_Csv> table = GetCsv()) {
        table->AddRes(row);
    }
    return row;
}

void ResInfoResourceManager::DynamicAddResInfo(std::shared_ptr<AllResinfo_Csv> csv) {
    // Without a catalogue resource the new table is dropped silently.
    if (const std::shared_ptr<ResinfoResource> catalogue = GetBaseResource()) {
        catalogue->SetNewData(std::move(csv));
    }
}

}  // namespace LightQz
