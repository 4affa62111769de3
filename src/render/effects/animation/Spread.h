#pragma once

#include "runtime/graphics/Camera.h"

namespace LightQz {

/// An image effect on a camera: a shock wave that spreads from the centre of the screen as a clip animates `V_R`,
/// followed by a colour correction. `program::kSpread` describes the shader.
class Spread final : public runtime::ImageStep {
public:
    /// Disables the component if the device or the shader cannot run it.
    void Start() override;
    void DrawImage(runtime::RenderTexture& source, runtime::RenderTexture* destination) override;
    static void Describe(runtime::TypeInfo<Spread>& type);

    runtime::Ref<runtime::Shader> shader;
    runtime::Vec4 m_intensity{0.02f, 0.02f, 0.4f, 0};
    float V_R = 1;         // The outer radius of the wave.
    float V_Delta = 0.7f;  // The width of the wave.
    // The colour that a change of contrast leaves as it is.
    float redCoeff = 0.5f, greenCoeff = 0.5f, blueCoeff = 0.5f;
    // Changes in percent.
    float brightness = 0, contrast = 0;
    float gamma = 1;

private:
    void OnDisable() override;
    bool IsSupported() const;

    runtime::Ref<runtime::Material> _material;
};

}  // namespace LightQz
