#include "ui/facade/effect/EffectRenderers.h"

#include "runtime/core/Clock.h"
#include "runtime/graphics/Renderer.h"
#include "ui/core/panel/UIPanel.h"

namespace LightQz {

/// An effect may have been moved to another window, or out of the UI, so the panel is looked up each time.
static void FadeWithPanel(runtime::Renderer& renderer, runtime::Camera& /*camera*/) {
    auto* panel = renderer.GetNode().GetAbove<UIPanel>(true);
    renderer.SetOpacity(panel != nullptr ? panel->CalculateFinalAlpha(runtime::Time::FrameNumber()) : 1);
}

std::vector<runtime::Renderer*> EffectRenderers(const runtime::Node& node) {
    std::vector<runtime::Renderer*> renderers = node.GetAllBelow<runtime::Renderer>(true);
    for (runtime::Renderer* renderer : renderers) {
        renderer->BeforeDraw().Remove(&FadeWithPanel);
        renderer->BeforeDraw().Add(&FadeWithPanel);
    }
    return renderers;
}

}  // namespace LightQz
