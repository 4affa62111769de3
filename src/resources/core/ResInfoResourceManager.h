#pragma once

#include <cstdint>
#include <memory>

#include "resources/core/ResinfoResource.h"
#include "resources/core/ResourceManager.h"

namespace LightQz {

/// The manager of the catalogue. The resource service asks it for the row of every id that it loads.
class ResInfoResourceManager : public ResourceManagerOf<ResinfoResource> {
public:
    ResInfoResourceManager() : ResourceManagerOf(eResType::eResInfo, "resinfo", AutoUnload::No, kCacheForever) {}

    /// The row of an id, or null. The ids of dynamic fetches get a row even before the catalogue is loaded.
    std::shared_ptr<ResInfo> CheckResInfo(int32_t id);
    // Both are null until the catalogue has been requested.
    std::shared_ptr<ResinfoResource> GetBaseResource() const;
    std::shared_ptr<AllResinfo_Csv> GetCsv() const;
    /// Replaces the catalogue table.
    void DynamicAddResInfo(std::shared_ptr<AllResinfo_Csv> csv);
};

}  // namespace LightQz
