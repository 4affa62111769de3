/*
 * Blurs the image in two blits. The first writes a velocity for each pixel into a temporary
 * texture, computed from the zoom and the pan; the second reads that texture and smears the image
 * along it. Each step has its own material, and both must exist before drawing.
 */
#include "render/post/image/MotionBlur.h"

#include "runtime/graphics/Graphics.h"
#include "runtime/graphics/TemporaryTexture.h"

namespace LightQz {

static const runtime::Described<MotionBlur> describedMotionBlur;

void MotionBlur::Describe(runtime::TypeInfo<MotionBlur>& type) {
    type.Name("LightQz.CommonSystem.Proxy.Component.MotionBlur")
        .Base<PostEffectsBase>()
        .Field("UvCenter", &MotionBlur::UvCenter)
        .Field("UvDir", &MotionBlur::UvDir)
        .Field("SampleNum", &MotionBlur::SampleNum)
        .Field("VelocityScale", &MotionBlur::VelocityScale)
        .Field("BaseTexture", &MotionBlur::BaseTexture);
}

void MotionBlur::CheckMaterials() {
    CheckMaterial(cameraMaterial, "lightqz/imageeffect/camera_velocity");
    CheckMaterial(blurMaterial, "lightqz/imageeffect/motion_blur_by_velocity");
}

void MotionBlur::Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) {
    using runtime::Shader;
    static const int32_t centerId = Shader::Id("_UvCenter"), directionId = Shader::Id("_UvDir"),
                         samplesId = Shader::Id("_SampleNum"), scaleId = Shader::Id("_VelocityScale"),
                         imageId = Shader::Id("_Texture1"), maskId = Shader::Id("_Texture2");
    // The texture has the size of the source, so each pixel has its own velocity. It is needed
    // only until the second blit.
    const runtime::TemporaryTexture velocity(source);
    cameraMaterial->Values().SetVector(centerId, UvCenter);
    cameraMaterial->Values().SetVector(directionId, UvDir);
    runtime::Blit(&source, velocity.Get(), cameraMaterial.Get());

    runtime::PropertyBlock& values = blurMaterial->Values();
    values.SetVector(samplesId, SampleNum);
    values.SetVector(scaleId, VelocityScale);
    values.SetTexture(imageId, &source);
    values.SetTexture(maskId, BaseTexture.Get());
    // The blit's source is the velocity, not the image, which is why the image has to be bound as
    // a texture of its own above.
    runtime::Blit(velocity.Get(), destination, blurMaterial.Get());
}

}  // namespace LightQz
