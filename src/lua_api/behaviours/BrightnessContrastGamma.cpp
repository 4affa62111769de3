/*
 * Draws the camera image through a material that carries six adjustment values. Start either
 * disables the component or prepares the material, and DrawImage fetches it through Mat, which
 * makes it again after OnDisable has destroyed it. The fields are copied into the material at each
 * draw, so a changed value shows in the next image.
 */
#include "lua_api/behaviours/BrightnessContrastGamma.h"

#include "runtime/graphics/Graphics.h"
#include "runtime/platform/Device.h"

namespace luaBridge {

static const runtime::Described<BrightnessContrastGamma> describedBrightnessContrastGamma;

void BrightnessContrastGamma::Describe(runtime::TypeInfo<BrightnessContrastGamma>& type) {
    type.Name("luaBridge.BrightnessContrastGamma")
        .Base<ImageStep>()
        .Field("redCoeff", &BrightnessContrastGamma::redCoeff)
        .Field("greenCoeff", &BrightnessContrastGamma::greenCoeff)
        .Field("blueCoeff", &BrightnessContrastGamma::blueCoeff)
        .Field("brightness", &BrightnessContrastGamma::brightness)
        .Field("contrast", &BrightnessContrastGamma::contrast)
        .Field("gamma", &BrightnessContrastGamma::gamma)
        .Field("shader", &BrightnessContrastGamma::shader);
}

void BrightnessContrastGamma::Start() {
    if (!runtime::Device::Current().supportsImageEffects) {
        SetEnabled(false);
    } else if (!m_material) {
        InitMaterial();
    }
}

void BrightnessContrastGamma::InitMaterial() {
    if (!shader) {
        // The shader found here stays in the public field, so a material made later reuses it
        // without another lookup.
        shader = runtime::Shader::Find("Custom/Other/BrightnessContrastGamma");
    }
    m_material = runtime::Make<runtime::Material>(shader.Get());
}

runtime::Material& BrightnessContrastGamma::Mat() {
    // OnDisable destroys the material but does not reset m_material, so this test counts on the
    // reference reading as empty once its object is gone.
    if (!m_material) {
        InitMaterial();
    }
    return *m_material;
}

void BrightnessContrastGamma::DrawImage(runtime::RenderTexture& source, runtime::RenderTexture* destination) {
    using runtime::Shader;
    static const int32_t redId = Shader::Id("_rCoeff"), greenId = Shader::Id("_gCoeff"), blueId = Shader::Id("_bCoeff"),
                         brightnessId = Shader::Id("_brightness"), contrastId = Shader::Id("_contrast"),
                         gammaId = Shader::Id("_gamma");
    runtime::Material& material = Mat();
    runtime::PropertyBlock& values = material.Values();
    values.SetFloat(redId, redCoeff);
    values.SetFloat(greenId, greenCoeff);
    values.SetFloat(blueId, blueCoeff);
    values.SetFloat(brightnessId, brightness);
    values.SetFloat(contrastId, contrast);
    values.SetFloat(gammaId, gamma);
    runtime::Blit(&source, destination, &material);
}

}  // namespace luaBridge
