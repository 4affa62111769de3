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
    ReleaseMovedEffects();
    const std::vector<runtime::Renderer*> renderers = GetNode().GetAllBelow<runtime::Renderer>(true);
    m_renderers.assign(renderers.begin(), renderers.end());
}

void UIEffectClip::ReleaseMovedEffects() {
    constexpr float kFar = 1e6f;
    std::erase_if(m_renderers, [this](const runtime::Ref<runtime::Renderer>& renderer) {
        const bool hasMoved = renderer && !renderer->GetNode().IsBelow(GetNode());
        if (hasMoved) {
            SetClipRange(*renderer, {-kFar, kFar, kFar, -kFar});
        }
        return hasMoved || !renderer;
    });
}

void UIEffectClip::SetClipRange(runtime::Renderer& renderer, runtime::Vec4 range) {
    static const int32_t clipRangeId = runtime::Shader::Id("_ClipRange0");
    if (runtime::Material* material = renderer.OwnMaterial()) {
        material->Values().SetVector(clipRangeId, range);
    }
}

void UIEffectClip::Update() {
    ReleaseMovedEffects();
    const UIPanel* target = m_TargetPanel ? m_TargetPanel.Get() : GetNode().GetAbove<UIPanel>(true);
    if (target == nullptr) {
        return;
    }
    const runtime::Transform& panel = target->Transform();
    const auto [x, y, halfWidth, halfHeight] = target->drawCallClipRange;
    const runtime::Vec3 topLeft = panel.ToWorld({x - halfWidth, y + halfHeight, 0});
    const runtime::Vec3 bottomRight = panel.ToWorld({x + halfWidth, y - halfHeight, 0});
    for (const runtime::Ref<runtime::Renderer>& renderer : m_renderers) {
        SetClipRange(*renderer, {topLeft.x, topLeft.y, bottomRight.x, bottomRight.y});
    }
}

}  // namespace LightQz
