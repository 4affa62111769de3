#pragma once

#include <cstdint>

#include "runtime/core/Object.h"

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
    void WaitForTap(int32_t callbackId);
    void Cancel();

private:
    void OnClick(runtime::Node* node, int32_t userId);
    void OnPress(runtime::Node* node, bool isPressed, int32_t userId);
    void RemoveHandlers();

    runtime::Ref<LightQz::UIEventListener> m_aleryClicklistener;
    runtime::Ref<LightQz::UIWidget> m_coliderWidget;
    int32_t m_eventLayerCallId = 0;
};

}  // namespace luaBridge
