#pragma once

#include <atomic>

#include "resources/core/ResourceManager.h"

namespace LightQz {

/// The csv pack, resource id 2. It has no content of its own: its tables go to `CsvWrapperManager`.
class CsvListResource : public Resource {
public:
    using Resource::Resource;

    bool IsLoadBytes() const override { return true; }
    bool IsLoaded() const override { return m_Loaded; }
    std::vector<int32_t> GetNeedResources() override { return {}; }
    bool IsSupportParallel() const override;
    void LoadCustomByParallel(const runtime::Value& state) override;
    bool LoadCustom() override;

protected:
    void _DestoryRes() override {}

private:
    std::atomic<bool> m_Loaded = false;
};

/// The manager of the csv pack, which is never unloaded.
class CsvListResourceManager : public ResourceManagerOf<CsvListResource> {
public:
    CsvListResourceManager() : ResourceManagerOf(eResType::eCsvList, "csvlist", AutoUnload::No, kCacheForever) {}
};

}  // namespace LightQz
