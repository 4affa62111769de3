/*
 * Filters the bright parts of the source into a temporary texture, blurs them once vertically and
 * three times horizontally, and combines them with the source. It borrows its shaders from
 * `BloomPlus` and `GaussianBlur` but has its own materials, so its values do not disturb those
 * effects.
 */
#include "render/post/image/BloomAndLensFlares.h"

#include "render/post/image/BloomPlus.h"
#include "render/post/image/GaussianBlur.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/graphics/TemporaryTexture.h"

namespace LightQz {

static const runtime::Described<BloomAndLensFlares> describedBloomAndLensFlares;

void BloomAndLensFlares::Describe(runtime::TypeInfo<BloomAndLensFlares>& type) {
    type.Name("LightQz.CommonSystem.Proxy.Component.BloomAndLensFlares")
        .Base<PostEffectsBase>()
        .Field("radius", &BloomAndLensFlares::radius)
        .Field("delta", &BloomAndLensFlares::delta);
}

void BloomAndLensFlares::CheckMaterials() {
    CheckMaterial(prefilterMaterial, BloomPlus::kPrefilterShader);
    CheckMaterial(blurMaterial, GaussianBlur::kShaderName);
    CheckMaterial(combineMaterial, BloomPlus::kUpsampleFinalShader);
}

void BloomAndLensFlares::Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) {
    using runtime::Shader;
    static const int32_t thresholdId = Shader::Id("_Threshold"), exposureId = Shader::Id("_Exposure"),
                         baseId = Shader::Id("_Texture2");
    const runtime::TemporaryTexture flare(source, 4), scratch(source, 4);
    prefilterMaterial->Values().SetFloat(thresholdId, 0.75f);
    // What exceeds the threshold is multiplied, so white gives (1 - 0.75) * 4 = 1.
    prefilterMaterial->Values().SetFloat(exposureId, 4);  // White keeps its full brightness.
    runtime::Blit(&source, flare.Get(), prefilterMaterial.Get());

    // Each pass reads one texture and writes the other. With the defaults the horizontal widths
    // are 1, 2 and 3. The number of passes is even, so the result ends up in `flare`, which the
    // last step reads.
    GaussianBlur::Blur(flare.Get(), scratch.Get(), *blurMaterial, {0, radius});
    GaussianBlur::Blur(scratch.Get(), flare.Get(), *blurMaterial, {radius, 0});
    GaussianBlur::Blur(flare.Get(), scratch.Get(), *blurMaterial, {radius + delta, 0});
    GaussianBlur::Blur(scratch.Get(), flare.Get(), *blurMaterial, {radius + 2 * delta, 0});

    combineMaterial->Values().SetTexture(baseId, &source);
    runtime::Blit(flare.Get(), destination, combineMaterial.Get());
}

}  // namespace LightQz
