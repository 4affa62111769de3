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

void UIEffectClip::UpdateMatList() {
    matList.clear();
    for (runtime::Renderer* renderer : GetNode().GetAllBelow<runtime::Renderer>(true)) {
        if (renderer->SharedMaterial() != nullptr) {
            matList.emplace_back(renderer->OwnMaterial());
        }
    }
}

void UIEffectClip::Update() {
    const UIPanel* target = m_TargetPanel ? m_TargetPanel.Get() : GetNode().GetAbove<UIPanel>(true);
    if (target == nullptr) {
        return;
    }
    const runtime::Transform& panel = target->Transform();
    const auto [x, y, halfWidth, halfHeight] = target->drawCallClipRange;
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
