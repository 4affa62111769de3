#include "lua_api/ui/WidgetBridge.h"
#include "ui/core/panel/UIRoot.h"

namespace luaBridge {

namespace {

using LightQz::UIRoot;

/// Gives scripts the scaling settings of a UI root.
const auto kUIRootBridge =
    WidgetBridge<UIRoot>("UIRootBridge")
        .Property("manualWidth", &UIRoot::manualWidth)
        .Property("manualHeight", &UIRoot::manualHeight)
        .Property("minimumHeight", &UIRoot::minimumHeight)
        .Property("maximumHeight", &UIRoot::maximumHeight)
        .Property("fitWidth", &UIRoot::fitWidth)
        .Property("fitHeight", &UIRoot::fitHeight)
        .Property("adjustByDPI", &UIRoot::adjustByDPI)
        .Property("shrinkPortraitUI", &UIRoot::shrinkPortraitUI)
        // The height of the screen in UI units.
        .Function("activeHeight", &UIRoot::activeHeight)
        // The number of UI units in one pixel. The next function takes the height of another screen.
        .Function("pixelSizeAdjustment", &UIRoot::pixelSizeAdjustment)
        .Function("GetPixelSizeAdjustment", &UIRoot::GetPixelSizeAdjustment)
        .Function("UpdateScale", [](UIRoot& root, bool /*updateAnchors*/) { root.UpdateScale(); })
        // (message): calls the named operation on all nodes of the UI. The next function also passes a value.
        .Static("Broadcast", &UIRoot::Broadcast)
        .Static("BroadcastParam", &UIRoot::BroadcastParam);

}  // namespace

}  // namespace luaBridge
