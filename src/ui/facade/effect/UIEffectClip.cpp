#include "ui/facade/effect/UIEffectClip.h"

#include <algorithm>

#include "runtime/graphics/Renderer.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/facade/effect/EffectRenderers.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIEffectClip>();

namespace LightQz {

static const runtime::Described<UIEffectClip> describedUIEffectClip;

/// A clip range: the left, top, right and bottom edge in world space.
static constexpr runtime::Vec4 kEverything{-1e6f, 1e6f, 1e6f, -1e6f};

void UIEffectClip::Describe(runtime::TypeInfo<UIEffectClip>& type) {
    type.Name("ZUroz.UI.UIEffectClip")
        .Base<runtime::Behaviour>()
        .Field("m_TargetPanel", &UIEffectClip::m_TargetPanel)
        .Message("UpdateMatList", &UIEffectClip::UpdateMatList);
}

void UIEffectClip::UpdateMatList() {
    ReleaseMovedEffects();
    const std::vector<runtime::Renderer*> renderers = EffectRenderers(GetNode());
    m_renderers.assign(renderers.begin(), renderers.end());
}

void UIEffectClip::ReleaseMovedEffects() {
    std::erase_if(m_renderers, [this](const runtime::Ref<runtime::Renderer>& renderer) {
        const bool hasMoved = renderer && !renderer->GetNode().IsBelow(GetNode());
        if (hasMoved) {
            SetClipRange(*renderer, kEverything);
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
    runtime::Vec4 visible = kEverything;
    const UIPanel* panel = m_TargetPanel ? m_TargetPanel.Get() : GetNode().GetAbove<UIPanel>(true);
    for (; panel != nullptr; panel = panel->parentPanel()) {
        if (panel->hasClipping()) {
            const auto [x, y, halfWidth, halfHeight] = panel->drawCallClipRange;
            const runtime::Vec3 topLeft = panel->Transform().ToWorld({x - halfWidth, y + halfHeight, 0});
            const runtime::Vec3 bottomRight = panel->Transform().ToWorld({x + halfWidth, y - halfHeight, 0});
            visible = {std::max(visible.x, topLeft.x), std::min(visible.y, topLeft.y),
                       std::min(visible.z, bottomRight.x), std::max(visible.w, bottomRight.y)};
        }
    }
    for (const runtime::Ref<runtime::Renderer>& renderer : m_renderers) {
        SetClipRange(*renderer, visible);
    }
}

}  // namespace LightQz
