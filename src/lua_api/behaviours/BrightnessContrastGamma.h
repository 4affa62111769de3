#pragma once

#include "runtime/graphics/Camera.h"

namespace luaBridge {

/// An image step that scenes put on their camera to adjust brightness, contrast and gamma. The defaults change nothing.
/// It disables itself on a device without image effects.
class BrightnessContrastGamma final : public runtime::ImageStep {
public:
    /// The colour that stays the same when the contrast changes.
    float redCoeff = 0.5f, greenCoeff = 0.5f, blueCoeff = 0.5f;
    float brightness = 0;
    float contrast = 0;
    /// Values above 1 brighten the middle tones.
    float gamma = 1;
    /// Null selects the built-in shader.
    runtime::Ref<runtime::Shader> shader;

    /// Creates the material if it is missing. It lasts until the component is disabled.
    runtime::Material& Mat();

    void Start() override;
    void DrawImage(runtime::RenderTexture& source, runtime::RenderTexture* destination) override;
    static void Describe(runtime::TypeInfo<BrightnessContrastGamma>& type);

private:
    void InitMaterial();
    void OnDisable() override { runtime::Destroy(m_material.Get()); }

    runtime::Ref<runtime::Material> m_material;
};

}  // namespace luaBridge
