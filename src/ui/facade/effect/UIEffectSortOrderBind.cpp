#include "ui/facade/effect/UIEffectSortOrderBind.h"

#include "runtime/core/Numbers.h"
#include "runtime/graphics/Renderer.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/facade/effect/EffectRenderers.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIEffectSortOrderBind>();

namespace LightQz {

static const runtime::Described<UIEffectSortOrderBind> describedUIEffectSortOrderBind;

void UIEffectSortOrderBind::Describe(runtime::TypeInfo<UIEffectSortOrderBind>& type) {
    type.Name("ZUroz.UI.UIEffectSortOrderBind")
        .Base<runtime::Behaviour>()
        .Field("m_TargetPanel", &UIEffectSortOrderBind::m_TargetPanel)
        .Field("m_SortOrder", &UIEffectSortOrderBind::m_SortOrder)
        .Field("isForce", &UIEffectSortOrderBind::isForce)
        .Field("orderOffset", &UIEffectSortOrderBind::orderOffset)
        .Message("UpdateRenderList", &UIEffectSortOrderBind::UpdateRenderList)
        .Message("ResetSortingOrder", &UIEffectSortOrderBind::ResetSortingOrder);
}

int32_t UIEffectSortOrderBind::OrderOf(const UIPanel& panel) {
    return panel.sortingOrder() != 0 ? panel.sortingOrder() : panel.mDCSortOrder;
}

const UIPanel* UIEffectSortOrderBind::Panel() const {
    return m_TargetPanel ? m_TargetPanel.Get() : GetNode().GetAbove<UIPanel>(true);
}

void UIEffectSortOrderBind::Start() {
    if (const UIPanel* panel = Panel()) {
        m_SortOrder = OrderOf(*panel);
        UpdateRenderList();
    }
}

void UIEffectSortOrderBind::OnEnable() {
    FollowPanel(true);
}

void UIEffectSortOrderBind::Update() {
    FollowPanel(isForce);
}

void UIEffectSortOrderBind::FollowPanel(bool isForced) {
    const UIPanel* panel = Panel();
    if (panel != nullptr && (isForced || OrderOf(*panel) != m_SortOrder)) {
        m_SortOrder = OrderOf(*panel);
        ResetSortingOrder();
    }
}

void UIEffectSortOrderBind::UpdateRenderList() {
    const std::vector<runtime::Renderer*> renderers = EffectRenderers(GetNode());
    list.assign(renderers.begin(), renderers.end());
    ResetSortingOrder();
}

void UIEffectSortOrderBind::ResetSortingOrder() {
    // An effect that has been moved elsewhere follows its new surroundings.
    std::erase_if(list, [this](const runtime::Ref<runtime::Renderer>& renderer) {
        return !renderer || !renderer->GetNode().IsBelow(GetNode());
    });
    const int32_t order = runtime::ToInt(static_cast<double>(m_SortOrder) + orderOffset);
    for (const runtime::Ref<runtime::Renderer>& renderer : list) {
        renderer->SetSortingOrder(order);
    }
}

}  // namespace LightQz
