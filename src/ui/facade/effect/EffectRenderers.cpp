#include "ui/facade/effect/EffectRenderers.h"

#include "runtime/core/Clock.h"
#include "runtime/graphics/Renderer.h"
#include "ui/core/UIRect.h"

namespace LightQz {

/// An effect may have been moved to another window, or out of the UI, so the rectangle is looked up each time.
static void FadeWithUI(runtime::Renderer& renderer, runtime::Camera& /*camera*/) {
    auto* rect = renderer.GetNode().GetAbove<UIRect>(true);
    renderer.SetOpacity(rect != nullptr ? rect->CalculateFinalAlpha(runtime::Time::FrameNumber()) : 1);
}

std::vector<runtime::Renderer*> EffectRenderers(const runtime::Node& node) {
    std::vector<runtime::Renderer*> renderers = node.GetAllBelow<runtime::Renderer>(true);
    for (runtime::Renderer* renderer : renderers) {
        renderer->BeforeDraw().Remove(&FadeWithUI);
        renderer->BeforeDraw().Add(&FadeWithUI);
    }
    return renderers;
}

}  // namespace LightQz
