// The Lua module `CustomResourceBridgeManager`, which passes the bytes of a custom resource to the scripts.

#include <list>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "data/stream/RuvoStream.h"
#include "resources/core/CustomResource.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/core/ResourceUse.h"
#include "runtime/core/Required.h"
#include "runtime/lua/Module.h"
#include "script/callbacks/CallbackId.h"
#include "script/calls/CsCallLuaMgr.h"

namespace luaBridge::custom_resources {
namespace {

void PassToScripts(const LightQz::Resource& resource) {
    const auto& stream = runtime::Required(dynamic_cast<const LightQz::CustomResource*>(&resource)).GetStream();
    std::optional<std::string_view> bytes;
    if (stream != nullptr) {
        bytes.emplace(reinterpret_cast<const char*>(stream->GetByteBuffer().data()), stream->GetByteBuffer().size());
    }
    ZUroz::CsCallLuaMgr::CsCallCustomResLoaded(resource.GetOrgName(), bytes);
}

bool LoadCustomResource(const std::string& name) {
    static std::list<LightQz::ResourceUse> loads;
    const auto load = loads.emplace(loads.end());
    const CallbackId request(0);  // The scripts give no id, but they may restart during the load.
    const auto onEnded = [load, request](bool loaded) {
        const LightQz::ResourceUse ended = std::move(*load);
        loads.erase(load);
        if (loaded && request.IsCurrent()) {
            PassToScripts(*ended.Get());
        }
    };
    load->Request(runtime::Required(LightQz::ResourceSingleton::Inst).GetResIDByAttachName(name), onEnded, 1);
    return true;
}

const auto kModule = runtime::lua::Module("luaBridge.manager.CustomResourceBridgeManager")
                         // Takes a name of the table `featureinfo`. The Lua function
                         // `LuaCustomResourceMgr.CsCallCustomResLoaded` receives the name and the bytes. A load that
                         // fails sends no answer.
                         .Function("LoadCustomResource", &LoadCustomResource);

}  // namespace
}  // namespace luaBridge::custom_resources
