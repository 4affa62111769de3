#include "ui/facade/effect/UIEffectSortOrderBind.h"

#include "runtime/core/Numbers.h"
#include "runtime/graphics/Renderer.h"
#include "ui/core/panel/UIPanel.h"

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

void UIEffectSortOrderBind::Start() {
    if (!m_TargetPanel) {
        m_TargetPanel = GetNode().GetAbove<UIPanel>(true);
    }
    if (m_TargetPanel) {
        m_SortOrder = OrderOf(*m_TargetPanel);
        UpdateRenderList();
    }
}

void UIEffectSortOrderBind::OnEnable() {
    if (m_TargetPanel) {
        FollowPanel();
    }
}

void UIEffectSortOrderBind::Update() {
    if (m_TargetPanel && (isForce || OrderOf(*m_TargetPanel) != m_SortOrder)) {
        FollowPanel();
    }
}

void UIEffectSortOrderBind::FollowPanel() {
    m_SortOrder = OrderOf(*m_TargetPanel);
    ResetSortingOrder();
}

void UIEffectSortOrderBind::UpdateRenderList() {
    const std::vector<runtime::Renderer*> renderers = GetNode().GetAllBelow<runtime::Renderer>(true);
    list.assign(renderers.begin(), renderers.end());
    ResetSortingOrder();
}

void UIEffectSortOrderBind::ResetSortingOrder() {
    const int32_t order = runtime::ToInt(static_cast<double>(m_SortOrder) + orderOffset);
    for (const runtime::Ref<runtime::Renderer>& renderer : list) {
        if (renderer) {
            renderer->SetSortingOrder(order);
        }
    }
}

}  // namespace LightQz
