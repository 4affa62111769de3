#pragma once

#include <vector>

#include "runtime/scene/Component.h"

namespace runtime {
class Renderer;
}

namespace LightQz {

class UIPanel;

/// Keeps the renderers of an effect at the sorting order of their panel, so that the effect is covered by the same
/// views as the panel. It comes with a template, or a script adds it.
class UIEffectSortOrderBind : public runtime::Behaviour {
public:
    /// The sorting order at which the panel is drawn.
    static int32_t OrderOf(const UIPanel& panel);

    /// Collects the renderers at and below the node, including inactive ones, and applies the order.
    void UpdateRenderList();
    void ResetSortingOrder();

    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<UIEffectSortOrderBind>& type);

    /// If it is not set, the effect follows the nearest panel at or above the node.
    runtime::Ref<UIPanel> m_TargetPanel;
    /// Applies the order in every frame, even if the panel's has not changed.
    bool isForce = false;
    /// Added to the panel's order. With 0, the panel's own widgets usually cover the effect, because their materials
    /// have later render queues. With 1, it is above them. An effect in a panel of its own needs no offset.
    int32_t orderOffset = 0;

protected:
    void OnEnable() override;

private:
    const UIPanel* Panel() const;
    /// Applies the order if the panel's has changed, or in any case.
    void FollowPanel(bool isForced);

    std::vector<runtime::Ref<runtime::Renderer>> list;
    int32_t m_SortOrder = 0;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIEffectSortOrderBind>();
