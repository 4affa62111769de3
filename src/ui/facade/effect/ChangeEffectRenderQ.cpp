#include "ui/facade/effect/ChangeEffectRenderQ.h"

#include "runtime/core/Numbers.h"
#include "runtime/graphics/Renderer.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/facade/effect/EffectRenderers.h"

namespace LightQz {

static const runtime::Described<ChangeEffectRenderQ> describedChangeEffectRenderQ;

void ChangeEffectRenderQ::Describe(runtime::TypeInfo<ChangeEffectRenderQ>& type) {
    type.Name("LightQz.CommonSystem.Proxy.ChangeEffectRenderQ")
        .Base<RuvoBehaviour>()
        .Field("m_Target", &ChangeEffectRenderQ::m_Target)
        .Field("m_StepQ", &ChangeEffectRenderQ::m_StepQ)
        .Message("SetStep", &ChangeEffectRenderQ::SetStep);
}

void ChangeEffectRenderQ::Start() {
    if (!m_Target) {
        m_Target = GetNode().GetAbove<UIPanel>(true);
    }
    ChangeRenderQ(GetNode());
}

void ChangeEffectRenderQ::ChangeRenderQ(runtime::Node& node) const {
    if (!m_Target) {
        return;
    }
    const int32_t panelOrder = m_Target->sortingOrder() != 0 ? m_Target->sortingOrder() : 1;
    const int32_t order = runtime::ToInt(static_cast<double>(panelOrder) + m_StepQ);
    for (runtime::Renderer* renderer : EffectRenderers(node)) {
        renderer->SetSortingOrder(order);
    }
}

}  // namespace LightQz
