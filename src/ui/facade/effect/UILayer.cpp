#include "ui/facade/effect/UILayer.h"

#include "runtime/graphics/Renderer.h"
#include "ui/core/image/UIBasicSprite.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/facade/effect/EffectRenderers.h"
#include "ui/facade/effect/UIEffectSortOrderBind.h"

template const runtime::Type& runtime::TypeOf<LightQz::UILayer>();

namespace LightQz {

static const runtime::Described<UILayer> describedUILayer;

void UILayer::Describe(runtime::TypeInfo<UILayer>& type) {
    type.Name("ZUroz.UI.UILayer")
        .Base<runtime::Behaviour>()
        .Field("m_BackUI", &UILayer::m_BackUI)
        .Message("F_InitMatList", &UILayer::F_InitMatList);
}

void UILayer::Start() {
    F_InitMatList();
    const runtime::Node* parent = GetNode().Parent();
    F_SetBackUI(m_BackUI || parent == nullptr ? m_BackUI.Get() : parent->GetAbove<UIBasicSprite>(true));
}

void UILayer::F_InitMatList() {
    m_renderers.clear();
    for (runtime::Renderer* renderer : EffectRenderers(GetNode())) {
        if (renderer->SharedMaterial() != nullptr && dynamic_cast<runtime::SpriteRenderer*>(renderer) == nullptr) {
            m_renderers.emplace_back(renderer);
            renderer->OwnMaterial()->SetQueue(kInitialQueue);
        }
    }
}

void UILayer::F_SetBackUI(UIBasicSprite* sprite) {
    const OnRenderCallback own = runtime::Bind<&UILayer::UpdateDepth>(this);
    if (m_BackUI) {
        m_BackUI->RemoveOnRender(own);
    }
    m_BackUI = sprite;
    if (sprite != nullptr) {
        sprite->AddOnRender(own);
    }
}

void UILayer::UpdateDepth(runtime::Material* material) {
    if (material == nullptr) {
        return;
    }
    // An effect that has been moved elsewhere follows its new surroundings.
    std::erase_if(m_renderers, [this](const runtime::Ref<runtime::Renderer>& renderer) {
        return !renderer || !renderer->GetNode().IsBelow(GetNode());
    });
    const UIPanel* panel = m_BackUI ? m_BackUI->panel.Get() : nullptr;
    for (const runtime::Ref<runtime::Renderer>& renderer : m_renderers) {
        if (runtime::Material* own = renderer->OwnMaterial()) {
            own->SetQueue(material->Queue() + 1);
        }
        if (panel != nullptr) {  // Cameras compare queues only within one sorting order.
            renderer->SetSortingOrder(UIEffectSortOrderBind::OrderOf(*panel));
        }
    }
}

}  // namespace LightQz
