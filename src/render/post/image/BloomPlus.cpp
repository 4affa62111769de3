/*
 * Sets up a `BloomPyramid` with a separate material for each kind of step and lets it draw. Each
 * pass uses the default index 0 of its material. All values must be in the materials before
 * `Draw`, which itself sets only the base texture.
 */
#include "render/post/image/BloomPlus.h"

#include "render/post/image/BloomPyramid.h"

namespace LightQz {

static const runtime::Described<BloomPlus> describedBloomPlus;

void BloomPlus::Describe(runtime::TypeInfo<BloomPlus>& type) {
    type.Name("LightQz.CommonSystem.Proxy.Component.BloomPlus")
        .Base<PostEffectsBase>()
        .Field("exposure", &BloomPlus::exposure)
        .Field("threshold", &BloomPlus::threshold)
        .Field("radius", &BloomPlus::radius)
        .Field("intensity", &BloomPlus::intensity)
        .Field("iteration", &BloomPlus::iteration);
}

void BloomPlus::CheckMaterials() {
    CheckMaterial(prefilterMaterial, kPrefilterShader);
    CheckMaterial(downsampleMaterial, "lightqz/imageeffect/bloom_plus_downsample");
    CheckMaterial(upsampleMaterial, "lightqz/imageeffect/bloom_plus_upsample");
    CheckMaterial(upsampleFinalMaterial, kUpsampleFinalShader);
}

void BloomPlus::Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) {
    using runtime::Shader;
    static const int32_t thresholdId = Shader::Id("_Threshold"), exposureId = Shader::Id("_Exposure"),
                         maxValueId = Shader::Id("_Hide_MaxValue"), radiusId = Shader::Id("_Radius"),
                         intensityId = Shader::Id("_Intensity"), baseId = Shader::Id("_Texture2");
    // With the default threshold and exposure, white gives (1 - 0.33) * 0.74, or about 0.5.
    prefilterMaterial->Values().SetFloat(thresholdId, threshold);
    prefilterMaterial->Values().SetFloat(exposureId, exposure);
    prefilterMaterial->Values().SetFloat(maxValueId, 0.98f);
    // The radius goes into three materials because a material sees only its own values.
    downsampleMaterial->Values().SetFloat(radiusId, radius);
    upsampleMaterial->Values().SetFloat(radiusId, radius);
    upsampleFinalMaterial->Values().SetFloat(radiusId, radius);
    upsampleFinalMaterial->Values().SetFloat(intensityId, intensity);

    // The first level has the full size of the source. With 4 iterations, a source of 1920 by 1080
    // is therefore reduced to 120 by 67, and the cost depends mostly on the first levels.
    const BloomPyramid pyramid{
        .prefilter = {prefilterMaterial.Get()},
        .firstDownsample = {downsampleMaterial.Get()},
        .downsample = {downsampleMaterial.Get()},
        .upsample = {upsampleMaterial.Get()},
        .combine = {upsampleFinalMaterial.Get()},
        .baseProperty = baseId,
        .width = source.Width(),
        .height = source.Height(),
        .format = source.Format(),
        .halvings = iteration,
    };
    pyramid.Draw(source, source, destination);
}

}  // namespace LightQz
