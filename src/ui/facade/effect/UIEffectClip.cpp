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
    const std::vector<runtime::Renderer*> renderers = GetNode().GetAllBelow<runtime::Renderer>(true);
    m_renderers.assign(renderers.begin(), renderers.end());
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

    std::erase_if(m_renderers, [&](const runtime::Ref<runtime::Renderer>& renderer) {
        // An effect that has been moved elsewhere must not stay cut to the old panel.
        constexpr float kFar = 1e6f;
        const bool hasLeft = !renderer || !renderer->GetNode().IsBelow(GetNode());
        if (runtime::Material* material = renderer ? renderer->OwnMaterial() : nullptr) {
            static const int32_t clipRangeId = runtime::Shader::Id("_ClipRange0");
            material->Values().SetVector(clipRangeId,
                                         hasLeft ? runtime::Vec4{-kFar, kFar, kFar, -kFar}
                                                 : runtime::Vec4{topLeft.x, topLeft.y, bottomRight.x, bottomRight.y});
        }
        return hasLeft;
    });
}

}  // namespace LightQz
