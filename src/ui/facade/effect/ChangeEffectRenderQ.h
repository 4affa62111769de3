#pragma once

#include "kernel/core/RuvoBehaviour.h"

namespace LightQz {

class UIPanel;

/// Draws an effect above its panel. When it starts, it gives every renderer at and below its node the panel's sorting
/// order plus a step. Unlike `UIEffectSortOrderBind`, it does not follow later changes.
class ChangeEffectRenderQ : public RuvoBehaviour {
public:
    /// A panel with the sorting order 0 counts as 1.
    void ChangeRenderQ(runtime::Node& node) const;
    /// Takes effect at the next `ChangeRenderQ`.
    void SetStep(int32_t step) { m_StepQ = step; }

    void Start() override;
    static void Describe(runtime::TypeInfo<ChangeEffectRenderQ>& type);

    /// By default it is the nearest panel at or above the node.
    runtime::Ref<UIPanel> m_Target;
    int32_t m_StepQ = 1;
};

}  // namespace LightQz
