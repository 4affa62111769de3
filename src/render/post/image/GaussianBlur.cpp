/*
 * Blurs the image with one shader in alternating horizontal and vertical passes, which go back and
 * forth between the source and a temporary texture of half its size. The single pass is static so
 * that other effects can use it with their own material.
 */
#include "render/post/image/GaussianBlur.h"

#include "runtime/graphics/Graphics.h"
#include "runtime/graphics/TemporaryTexture.h"

namespace LightQz {

static const runtime::Described<GaussianBlur> describedGaussianBlur;

void GaussianBlur::Describe(runtime::TypeInfo<GaussianBlur>& type) {
    type.Name("LightQz.CommonSystem.Proxy.Component.GaussianBlur")
        .Base<PostEffectsBase>()
        .Field("Times", &GaussianBlur::Times);
}

void GaussianBlur::Blur(runtime::Texture* source, runtime::RenderTexture* destination, runtime::Material& material,
                        runtime::Vec2 spacing) {
    static const int32_t offsetsId = runtime::Shader::Id("_Offsets");
    material.Values().SetVector(offsetsId, {spacing.x, spacing.y, 0, 0});
    runtime::Blit(source, destination, &material);
}

void GaussianBlur::CheckMaterials() {
    CheckMaterial(blurMaterial, kShaderName);
}

void GaussianBlur::Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) {
    const runtime::TemporaryTexture half(source, 2);
    Blur(&source, half.Get(), *blurMaterial, {1, 0});
    // The passes outside the loop make up the first repetition, so 1, 0 or a negative count gives
    // two passes and 3 gives six. From 2 on, the source's contents are overwritten.
    for (int32_t i = 1; i < Times; ++i) {  // The source serves as the buffer of full size.
        Blur(half.Get(), &source, *blurMaterial, {0, 1});
        Blur(&source, half.Get(), *blurMaterial, {1, 0});
    }
    Blur(half.Get(), destination, *blurMaterial, {0, 1});
}

}  // namespace LightQz
