// The Lua modules `CustomResourceBridgeManager`, which passes the bytes of a custom resource to the scripts, and
// `UIObjectBridgeManager`, which releases UI templates.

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
#include "ui/resources/UIObjectSingleton.h"

namespace luaBridge::resource_bridges {
namespace {

LightQz::ResourceSingleton& Resources() {
    return runtime::Required(LightQz::ResourceSingleton::Inst);
}

// Called by the loader when the load ends, or directly by LoadCustomResource for a resource that
// is loaded already.
void OnCustomResourceLoaded(LightQz::Resource& resource) {
    // Declared first, so the resource is unloaded on every way out, also when the cast or the
    // script call throws. The captured shared pointer keeps the resource alive until then.
    const runtime::ScopeExit release([held = resource.shared_from_this()] { Resources().UnLoadResource(held); });
    const auto& stream = runtime::Required(dynamic_cast<LightQz::CustomResource*>(&resource)).GetStream();
    std::optional<std::string_view> bytes;
    // No stream leaves `bytes` without a value, which the receiver can tell from a stream of zero
    // bytes.
    if (stream != nullptr) {
        bytes.emplace(reinterpret_cast<const char*>(stream->GetByteBuffer().data()), stream->GetByteBuffer().size());
    }
    // The view borrows the stream's buffer without a copy, so this call has to come before
    // `release` unloads the resource.
    ZUroz::CsCallLuaMgr::CsCallCustomResLoaded(resource.GetOrgName(), bytes);
}

bool LoadCustomResource(const std::string& name) {
    const auto resource =
        Resources().LoadResourceByID(Resources().GetResIDByAttachName(name), &OnCustomResourceLoaded, 1);
    // `resource` may be null here, and one that is not loaded yet is left to the callback.
    if (resource != nullptr && resource->IsLoaded()) {
        OnCustomResourceLoaded(*resource);
    }
    // The result is true in each case, so it does not tell whether bytes will follow.
    return true;
}

void DestroyUIByName(const std::string& uiName, bool unloadResource) {
    runtime::Required(LightQz::UIObjectSingleton::Inst).DestroyUIByName(uiName, nullptr, unloadResource);
}

const auto kCustomResources = runtime::lua::Module("luaBridge.manager.CustomResourceBridgeManager")
                                  .Function("LoadCustomResource", &LoadCustomResource);
const auto kUIObjects =
    runtime::lua::Module("luaBridge.manager.UIObjectBridgeManager").Function("DestroyUIByName", &DestroyUIByName);

}  // namespace
}  // namespace luaBridge::resource_bridges
