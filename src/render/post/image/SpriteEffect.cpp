/*
 * Draws a sprite sheet over the image in one blit. The sheet's layout and timing go to the shader
 * as one vector, and no frame is counted here, so choosing the current frame is left to the
 * shader.
 */
#include "render/post/image/SpriteEffect.h"

#include "runtime/graphics/Graphics.h"

namespace LightQz {

static const runtime::Described<SpriteEffect> describedSpriteEffect;

void SpriteEffect::Describe(runtime::TypeInfo<SpriteEffect>& type) {
    type.Name("LightQz.CommonSystem.Proxy.Component.SpriteEffect")
        .Base<PostEffectsBase>()
        .Field("SpriteParameter", &SpriteEffect::SpriteParameter)
        .Field("SpriteTex", &SpriteEffect::SpriteTex);
}

void SpriteEffect::CheckMaterials() {
    CheckMaterial(spriteMaterial, "lightqz/imageeffect/screen_sprite");
}

void SpriteEffect::Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) {
    using runtime::Shader;
    static const int32_t parameterId = Shader::Id("_SpriteParameter"), sheetId = Shader::Id("_Texture1"),
                         imageId = Shader::Id("_Texture2");
    runtime::PropertyBlock& values = spriteMaterial->Values();
    values.SetVector(parameterId, SpriteParameter);
    // The sheet takes the first texture slot and the image the second, the reverse of the
    // distortion effect. Swapping them would make the shader cut the image into frames.
    values.SetTexture(sheetId, SpriteTex.Get());
    values.SetTexture(imageId, &source);
    runtime::Blit(&source, destination, spriteMaterial.Get());
}

}  // namespace LightQz
