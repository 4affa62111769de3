#include "ui/facade/AlertEventLayer.h"

#include <algorithm>
#include <cmath>

#include "runtime/core/Numbers.h"
#include "runtime/platform/Device.h"
#include "script/callbacks/CallBackManager.h"
#include "ui/core/UIWidget.h"
#include "ui/core/panel/UIRoot.h"
#include "ui/facade/RootParts.h"
#include "ui/input/UIEventListener.h"

namespace luaBridge {

AlertEventLayer::~AlertEventLayer() {
    RemoveHandlers();
}

void AlertEventLayer::Attach(runtime::Node& node) {
    m_aleryClicklistener = node.GetOrAdd<LightQz::UIEventListener>();
    m_eventLayerCallId = {};
    m_coliderWidget = &RequireRootComponent<LightQz::UIWidget>(RequireRootNode(node, "coliderWidget"));
    node.SetActive(false);
}

void AlertEventLayer::WaitForTap(CallbackId callbackId) {
    m_eventLayerCallId = callbackId;
    // The widget has units of the UI. On a small screen they are smaller than pixels.
    const float scale =
        std::max(1.0f, LightQz::UIRoot::GetPixelSizeAdjustmentForSceneNode(&m_coliderWidget->GetNode()));
    const auto size = [scale](int pixels) { return runtime::ToInt(std::ceil(static_cast<float>(pixels) * scale)); };
    m_coliderWidget->SetDimensions(size(runtime::Screen::Width()), size(runtime::Screen::Height()));
    m_aleryClicklistener->RegistonClick(runtime::Bind<&AlertEventLayer::OnClick>(this));
    m_aleryClicklistener->RegistOnPress(runtime::Bind<&AlertEventLayer::OnPress>(this));
    m_aleryClicklistener->GetNode().SetActive(true);
}

void AlertEventLayer::Cancel() {
    m_eventLayerCallId = {};
    RemoveHandlers();
    if (m_aleryClicklistener) {
        m_aleryClicklistener->GetNode().SetActive(false);
    }
}

void AlertEventLayer::OnClick(runtime::Node* /*node*/, CallbackId /*userId*/) {
    if (m_eventLayerCallId > 0) {
        CallBackManager::CallEventCallback(m_eventLayerCallId);
    }
    Cancel();
}

void AlertEventLayer::OnPress(runtime::Node* node, bool isPressed, CallbackId userId) {
    if (!isPressed) {
        OnClick(node, userId);
    }
}

void AlertEventLayer::RemoveHandlers() {
    if (m_aleryClicklistener) {
        m_aleryClicklistener->RemoveonClick(runtime::Bind<&AlertEventLayer::OnClick>(this));
        m_aleryClicklistener->RemoveOnPress(runtime::Bind<&AlertEventLayer::OnPress>(this));
    }
}

}  // namespace luaBridge
