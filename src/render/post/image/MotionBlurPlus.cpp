/*
 * Smears the image in a single blit, without a temporary texture, after passing its two parameters
 * to the shader.
 */
#include "render/post/image/MotionBlurPlus.h"

#include "runtime/graphics/Graphics.h"

namespace LightQz {

static const runtime::Described<MotionBlurPlus> describedMotionBlurPlus;

void MotionBlurPlus::Describe(runtime::TypeInfo<MotionBlurPlus>& type) {
    type.Name("LightQz.CommonSystem.Proxy.Component.MotionBlurPlus")
        .Base<PostEffectsBase>()
        .Field("density", &MotionBlurPlus::density)
        .Field("range", &MotionBlurPlus::range);
}

void MotionBlurPlus::CheckMaterials() {
    CheckMaterial(motionBlurMaterial, "lightqz/imageeffect/motion_blur");
}

void MotionBlurPlus::Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) {
    using runtime::Shader;
    static const int32_t distanceId = Shader::Id("_fSampleDist"), strengthId = Shader::Id("_fSampleStrength");
    // The fields and the shader properties have different names: the density is the sample
    // distance, and the range is the sample strength. Swapping them would still compile, as both
    // are floats.
    motionBlurMaterial->Values().SetFloat(distanceId, density);
    motionBlurMaterial->Values().SetFloat(strengthId, range);
    runtime::Blit(&source, destination, motionBlurMaterial.Get());
}

}  // namespace LightQz
