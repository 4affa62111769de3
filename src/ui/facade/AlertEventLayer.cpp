#include "ui/facade/AlertEventLayer.h"

#include "runtime/platform/Device.h"
#include "script/callbacks/CallBackManager.h"
#include "ui/core/UIWidget.h"
#include "ui/facade/RootParts.h"
#include "ui/input/UIEventListener.h"

namespace luaBridge {

AlertEventLayer::~AlertEventLayer() {
    RemoveHandlers();
}

void AlertEventLayer::Attach(runtime::Node& node) {
    m_aleryClicklistener = node.GetOrAdd<LightQz::UIEventListener>();
    m_eventLayerCallId = 0;
    RequireRootComponent<LightQz::UIWidget>(RequireRootNode(node, "coliderWidget"))
        .SetDimensions(runtime::Screen::Width(), runtime::Screen::Height());
    node.SetActive(false);
}

void AlertEventLayer::WaitForTap(int32_t callbackId) {
    m_eventLayerCallId = callbackId;
    m_aleryClicklistener->RegistonClick(runtime::Bind<&AlertEventLayer::OnClick>(this));
    m_aleryClicklistener->RegistOnPress(runtime::Bind<&AlertEventLayer::OnPress>(this));
    m_aleryClicklistener->GetNode().SetActive(true);
}

void AlertEventLayer::Cancel() {
    m_eventLayerCallId = 0;
    RemoveHandlers();
    if (m_aleryClicklistener) {
        m_aleryClicklistener->GetNode().SetActive(false);
    }
}

void AlertEventLayer::OnClick(runtime::Node* /*node*/, int32_t /*userId*/) {
    if (m_eventLayerCallId > 0) {
        CallBackManager::CallEventCallback(m_eventLayerCallId);
    }
    Cancel();
}

void AlertEventLayer::OnPress(runtime::Node* node, bool isPressed, int32_t userId) {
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
