#include "lua_api/engine/display/PickResultBridge.h"

#include "runtime/core/TypeInfo.h"
#include "runtime/lua/Module.h"

namespace luaBridge {

const runtime::Type& PickResultBridge::ExactType() const {
    return runtime::TypeOf<PickResultBridge>();
}

void PickResultBridge::Describe(runtime::TypeInfo<PickResultBridge>& type) {
    type.Name("luaBridge.manager.PickResultBridge")
        .Field("type", &PickResultBridge::type)
        .Field("handleId", &PickResultBridge::handleId)
        .Field("pos", &PickResultBridge::pos)
        .Field("animationID", &PickResultBridge::animationID)
        .Field("index", &PickResultBridge::index);
}

namespace {

const auto kPickResultBridge = runtime::lua::Module("luaBridge.manager.PickResultBridge")
                                   .Constant("INTERACTIVEITEM", PickResultBridge::INTERACTIVEITEM)
                                   .Constant("DP_ITEM", PickResultBridge::DP_ITEM);

}  // namespace

}  // namespace luaBridge
