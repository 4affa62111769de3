#include "ui/facade/effect/UIEffectClip.h"

#include "runtime/graphics/Renderer.h"
#include "ui/core/panel/UIPanel.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIEffectClip>();

namespace LightQz {

static const runtime::Described<UIEffectClip> describedUIEffectClip;

void UIEffectClip::Describe(runtime::TypeInfo<UIEffectClip>& type) {
    type.Name("ZUroz.UI.UIEffectClip")
        .Base<runtime::Behaviour>()
        .Field("m_TargetPanel", &UIEffectClip::m_TargetPanel)
        .Message("UpdateMatList", &UIEffectClip::UpdateMatList);
}

void UIEffectClip::Wake() {
    if (!m_TargetPanel) {
        m_TargetPanel = GetNode().GetAbove<UIPanel>(true);
    }
    UpdateMatList();
}

void UIEffectClip::UpdateMatList() {
    matList.clear();
    for (runtime::Renderer* renderer : GetNode().GetAllBelow<runtime::Renderer>()) {
        if (renderer->SharedMaterial() != nullptr) {
            matList.emplace_back(renderer->OwnMaterial());
        }
    }
}

void UIEffectClip::Update() {
    if (!m_TargetPanel) {
        return;
    }
    const runtime::Transform& panel = m_TargetPanel->Transform();
    const auto [x, y, halfWidth, halfHeight] = m_TargetPanel->drawCallClipRange;
    const runtime::Vec3 topLeft = panel.ToWorld({x - halfWidth, y + halfHeight, 0});
    const runtime::Vec3 bottomRight = panel.ToWorld({x + halfWidth, y - halfHeight, 0});

    static const int32_t clipRangeId = runtime::Shader::Id("_ClipRange0");
    for (const runtime::Ref<runtime::Material>& material : matList) {
        if (material) {
            material->Values().SetVector(clipRangeId, {topLeft.x, topLeft.y, bottomRight.x, bottomRight.y});
        }
    }
}

}  // namespace LightQz
