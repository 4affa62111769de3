// The Lua module `CustomResourceBridgeManager`, which passes the bytes of a custom resource to the scripts.

#include <optional>
#include <string>
#include <string_view>

#include "data/stream/RuvoStream.h"
#include "resources/core/CustomResource.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Required.h"
#include "runtime/core/Scope.h"
#include "runtime/lua/Module.h"
#include "script/calls/CsCallLuaMgr.h"

namespace luaBridge::custom_resources {
namespace {

LightQz::ResourceSingleton& Resources() {
    return runtime::Required(LightQz::ResourceSingleton::Inst);
}

void OnCustomResourceLoaded(LightQz::Resource& resource) {
    const runtime::ScopeExit release([held = resource.shared_from_this()] { Resources().UnLoadResource(held); });
    const auto& stream = runtime::Required(dynamic_cast<LightQz::CustomResource*>(&resource)).GetStream();
    std::optional<std::string_view> bytes;
    if (stream != nullptr) {
        bytes.emplace(reinterpret_cast<const char*>(stream->GetByteBuffer().data()), stream->GetByteBuffer().size());
    }
    ZUroz::CsCallLuaMgr::CsCallCustomResLoaded(resource.GetOrgName(), bytes);
}

bool LoadCustomResource(const std::string& name) {
    const auto resource =
        Resources().LoadResourceByID(Resources().GetResIDByAttachName(name), &OnCustomResourceLoaded, 1);
    if (resource != nullptr && resource->IsLoaded()) {
        OnCustomResourceLoaded(*resource);
    }
    return true;
}

const auto kModule = runtime::lua::Module("luaBridge.manager.CustomResourceBridgeManager")
                         .Function("LoadCustomResource", &LoadCustomResource);

}  // namespace
}  // namespace luaBridge::custom_resources
