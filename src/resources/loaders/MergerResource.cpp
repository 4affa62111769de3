/*
 * Defines the constructors of the retired type. Its manager still gets a cache time, 60 or, with
 * merger caching off, 0.
 */
#include "resources/loaders/MergerResource.h"

#include <utility>

#include "kernel/config/GlobalConfig.h"
#include "runtime/core/Log.h"

namespace LightQz {

MergerResource::MergerResource(std::shared_ptr<ResInfo> row) : Resource(std::move(row)) {
    runtime::Log::Error("逻辑错误已经被删除的资源");
}

MergerResourceManager::MergerResourceManager()
    : ResourceManagerOf(eResType::eMerger, "merge", AutoUnload::Yes, GlobalConfig::s_CacheMerger ? 60 : 0) {}

}  // namespace LightQz
