#pragma once

#include <vector>

#include "runtime/math/Vectors.h"
#include "runtime/scene/Component.h"

namespace runtime {
class Renderer;
}

namespace LightQz {

class UIPanel;

/// Clips an effect like the widgets around it: to its panel and those above, as far as they clip. It writes the visible
/// rectangle to the effect's materials in every frame.
class UIEffectClip : public runtime::Behaviour {
public:
    /// Collects the renderers at and below the node, including inactive ones.
    void UpdateMatList();

    void Update() override;
    static void Describe(runtime::TypeInfo<UIEffectClip>& type);

    /// The innermost panel. If it is not set, that is the nearest one at or above the node.
    runtime::Ref<UIPanel> m_TargetPanel;

protected:
    void Wake() override { UpdateMatList(); }

private:
    /// Effects that are no longer below the node must not stay cut to the panel.
    void ReleaseMovedEffects();
    static void SetClipRange(runtime::Renderer& renderer, runtime::Vec4 range);

    std::vector<runtime::Ref<runtime::Renderer>> m_renderers;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIEffectClip>();
