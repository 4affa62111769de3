/*
 * Parses already loaded resources again, in place, from the cache files that the catalogue names
 * now. Ids without an existing resource, and resources whose file is unchanged or missing, are
 * skipped. A reload that returns false is logged and the loop goes on, while an exception ends it.
 */
#include "resources/update/CatalogueReload.h"

#include "data/stream/RuvoStream.h"
#include "kernel/core/LDebug.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/core/ResourceUse.h"
#include "resources/update/VersionManager.h"
#include "runtime/core/Scope.h"
#include "runtime/platform/Files.h"

namespace LightQz {

bool ReloadResource(Resource& res, std::shared_ptr<RuvoStream> stream) {
    res.SetForceReload(true);
    // Clears the flag on every way out, also when LoadCustom throws.
    const runtime::ScopeExit restore([&res] { res.SetForceReload(false); });
    stream->Seek(0);
    res.SetStream(std::move(stream));
    return res.LoadCustom();
}

void ReloadPreloadedResources(std::span<const int32_t> resIds) {
    ResourceSingleton& service = *ResourceSingleton::Inst;
    for (const int32_t id : resIds) {
        ResourceUse use;
        if (!use.TakeExisting(id)) {
            continue;
        }
        const std::shared_ptr<Resource>& res = use.Get();
        const std::string path = service.CheckResInfo(id)->GetWritablePath();
        // Equal paths mean that the resource's own entry already names the catalogue's file, so
        // parsing it again would change nothing.
        if (res->GetResInfo() == nullptr || path == res->GetResInfo()->GetWritablePath() ||
            !runtime::Files::Exists(path)) {
            continue;
        }
        const std::shared_ptr<RuvoStream> stream = VersionManager::LoadStreamSync(path);
        if (stream != nullptr && ReloadResource(*res, stream) && res->IsLoaded()) {
            LDebug::Log("eleRes is ok");
        } else {
            LDebug::Error("更新配置失败:", path);
        }
    }
}

}  // namespace LightQz
