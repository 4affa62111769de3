#pragma once

#include "runtime/scene/Component.h"

namespace LightQz {

class UITexture;
class UIWidget;

/// The spotlight of the step-by-step guide. In every frame it maps the texture of a full-screen overlay so that the
/// texture's centre lies over a target widget. Scripts set its size through `FilterScriptBridge`.
class FilterScript : public runtime::Behaviour {
public:
    /// The size of the whole texture as a multiple of the target's size.
    float ScaleVal() const { return scaleVal; }
    void SetScaleVal(float value);
    void F_RefreshUVArea();

    void Update() override { F_RefreshUVArea(); }
    static void Describe(runtime::TypeInfo<FilterScript>& type);

    /// The overlay.
    runtime::Ref<UITexture> m_Texutre;
    /// The target.
    runtime::Ref<UIWidget> m_Filter;

private:
    float scaleVal = 1.2f;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::FilterScript>();
