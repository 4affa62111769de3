#pragma once

#include "runtime/core/Object.h"
#include "script/callbacks/CallbackId.h"

namespace runtime {
class Node;
}
namespace LightQz {
class UIEventListener;
class UIWidget;
}  // namespace LightQz

namespace luaBridge {

/// The full-screen layer that turns the next tap anywhere into one event for the scripts, so that they can dismiss an
/// alert. `UIShowFacade` owns it.
class AlertEventLayer {
public:
    AlertEventLayer() = default;
    ~AlertEventLayer();
    AlertEventLayer(const AlertEventLayer&) = delete;
    AlertEventLayer& operator=(const AlertEventLayer&) = delete;

    /// Deactivates the node. The widget below it will cover the screen while a tap is awaited.
    void Attach(runtime::Node& node);
    void WaitForTap(CallbackId callbackId);
    void Cancel();

private:
    void OnClick(runtime::Node* node, CallbackId userId);
    void OnPress(runtime::Node* node, bool isPressed, CallbackId userId);
    void RemoveHandlers();

    runtime::Ref<LightQz::UIEventListener> m_aleryClicklistener;
    runtime::Ref<LightQz::UIWidget> m_coliderWidget;
    CallbackId m_eventLayerCallId;
};

}  // namespace luaBridge
