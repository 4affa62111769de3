/*
 * Lets Lua switch a model's sine motion on or off and set a render item's alpha, through two
 * bridges built during static initialisation.
 */
#include "lua_api/engine/model/ModelSinMotion.h"
#include "lua_api/engine/model/MyRenderItem.h"
#include "lua_api/ui/WidgetBridge.h"

namespace luaBridge {

namespace {

const auto kMotionSinModelBridge =
    WidgetBridge<ModelSinMotion>("MotionSinModelBridge")
        .GetSet("ModelMotionEnabled", &ModelSinMotion::Enabled, &ModelSinMotion::SetEnabled, Checked::Component);

// Alpha is write-only here, as no getter is registered.
const auto kMyRenderItemBridge =
    WidgetBridge<MyRenderItem>("MyRenderItemBridge").Function("SetAlpha", &MyRenderItem::SetAlpha, Checked::Component);

}  // namespace

}  // namespace luaBridge
