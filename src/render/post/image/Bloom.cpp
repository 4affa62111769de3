/*
 * Draws bloom with one material, whose passes 0 to 4 are the five steps of a `BloomPyramid`.
 * `AddBloom` uses the material unchecked, so `CheckMaterials` must have created it first.
 */
#include "render/post/image/Bloom.h"

#include <algorithm>
#include <cmath>

#include "render/post/image/BloomPyramid.h"
#include "runtime/core/Numbers.h"
#include "runtime/platform/Device.h"

namespace LightQz {

static const runtime::Described<Bloom> describedBloom;

// `PostEffectSingleton::SetFloat` addresses fields by these strings, so they must stay as its
// callers spell them even if a member is renamed.
void Bloom::Describe(runtime::TypeInfo<Bloom>& type) {
    type.Name("LightQz.CommonSystem.Proxy.Component.Bloom")
        .Base<PostEffectsBase>()
        .Field("threshold", &Bloom::threshold)
        .Field("exposure", &Bloom::exposure)
        .Field("intensity", &Bloom::intensity);
}

void Bloom::CheckMaterials() {
    if (m_Material) {
        return;
    }
    CheckMaterial(m_Material, "Hidden/Image Effects/Cinematic/Bloom");
    if (m_Material) {
        m_Material->SetKeyword("GAMMA_COLOR", true);  // The runtime always renders in gamma space.
    }
}

void Bloom::Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) {
    AddBloom(source, source, destination, 1);
}

void Bloom::AddBloom(runtime::Texture& image, runtime::Texture& base, runtime::RenderTexture* destination,
                     float levelBias) {
    using runtime::Shader;
    static const int32_t thresholdId = Shader::Id("_Threshold"), cutoffId = Shader::Id("_Cutoff"),
                         prefilterOffsetId = Shader::Id("_PrefilterOffs"), sampleScaleId = Shader::Id("_SampleScale"),
                         intensityId = Shader::Id("_Intensity"), baseId = Shader::Id("_BaseTex");
    // At least 1, because the logarithm of 0 is not finite.
    const int32_t height = std::max(base.Height() / 2, 1);
    // An image 1080 high gives log2(540) = 9.08, and with a bias of 1 that makes 4.08 levels: 4
    // halvings, and a sample scale of 0.58 for the remaining fraction.
    const float levels = std::log2(static_cast<float>(height)) + levelBias - 6;

    runtime::Material* material = m_Material.Get();
    runtime::PropertyBlock& values = material->Values();
    values.SetFloat(thresholdId, threshold);
    // The lower end of 0.01 keeps the logarithm finite. An exposure of 0 puts the cutoff 20 above
    // the threshold, 0.3 about 5.1 above it, and 1 practically on it.
    values.SetFloat(cutoffId,
                    threshold - 10 * std::log10(std::lerp(0.01f, 0.99999f, std::clamp(exposure, 0.0f, 1.0f))));
    values.SetFloat(prefilterOffsetId, 0);
    values.SetFloat(sampleScaleId, levels + 0.5f - std::trunc(levels));
    values.SetFloat(intensityId, intensity);

    const bool mobile = runtime::Device::Current().platform != runtime::RunningPlatform::Editor;
    const BloomPyramid pyramid{
        .prefilter = {material, 0},
        .firstDownsample = {material, 1},
        .downsample = {material, 2},
        .upsample = {material, 3},
        .combine = {material, 4},
        .baseProperty = baseId,
        .width = base.Width() / 2,
        .height = height,
        .format = mobile ? runtime::PixelFormat::Rgba32 : runtime::PixelFormat::HalfRgba,
        .halvings = runtime::ToInt(levels),
    };
    pyramid.Draw(image, base, destination);
}

}  // namespace LightQz
