#include "render/effects/animation/Spread.h"

#include "render/effects/animation/DescribedAnimation.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/platform/Device.h"

namespace LightQz {
namespace {

struct SpreadIds {
    int32_t intensity = runtime::Shader::Id("_Intensity");
    int32_t grabTexture = runtime::Shader::Id("_GrabTexture");
    int32_t radius = runtime::Shader::Id("_R");
    int32_t delta = runtime::Shader::Id("_Delta");
    int32_t red = runtime::Shader::Id("_rCoeff");
    int32_t green = runtime::Shader::Id("_gCoeff");
    int32_t blue = runtime::Shader::Id("_bCoeff");
    int32_t brightness = runtime::Shader::Id("_brightness");
    int32_t contrast = runtime::Shader::Id("_contrast");
    int32_t gamma = runtime::Shader::Id("_gamma");
};

}  // namespace

static const DescribedAnimation<Spread> describedSpread("Spread");

void Spread::Describe(runtime::TypeInfo<Spread>& type) {
    type.Name("Talo.EffectMake.Spread")
        .Base<ImageStep>()
        .Field("shader", &Spread::shader)
        .Field("m_intensity", &Spread::m_intensity)
        .Field("V_R", &Spread::V_R)
        .Field("V_Delta", &Spread::V_Delta)
        .Field("redCoeff", &Spread::redCoeff)
        .Field("greenCoeff", &Spread::greenCoeff)
        .Field("blueCoeff", &Spread::blueCoeff)
        .Field("brightness", &Spread::brightness)
        .Field("contrast", &Spread::contrast)
        .Field("gamma", &Spread::gamma);
}

bool Spread::IsSupported() const {
    return runtime::Device::Current().supportsImageEffects && shader && shader != runtime::Shader::StandIn();
}

void Spread::Start() {
    if (!IsSupported()) {
        SetEnabled(false);
    }
}

void Spread::OnDisable() {
    runtime::Destroy(_material.Get());
}

void Spread::DrawImage(runtime::RenderTexture& source, runtime::RenderTexture* destination) {
    if (!IsSupported()) {  // Start checks only once, and a camera may render before it.
        runtime::Blit(&source, destination);
        return;
    }
    if (!_material) {
        _material = runtime::Make<runtime::Material>(shader.Get());
    }
    static const SpreadIds ids;
    runtime::PropertyBlock& values = _material->Values();
    values.SetVector(ids.intensity, m_intensity);
    values.SetTexture(ids.grabTexture, &source);
    values.SetFloat(ids.radius, V_R);
    values.SetFloat(ids.delta, V_Delta);
    values.SetFloat(ids.red, redCoeff);
    values.SetFloat(ids.green, greenCoeff);
    values.SetFloat(ids.blue, blueCoeff);
    values.SetFloat(ids.brightness, (brightness + 100) * 0.01f);
    values.SetFloat(ids.contrast, (contrast + 100) * 0.01f);
    values.SetFloat(ids.gamma, gamma);
    runtime::Blit(&source, destination, _material.Get());
}

}  // namespace LightQz
