/*
 * Draws the image through a shader that reads a second texture as its distortion map. Once the
 * base class has seen to the material, the rendering method fills the material's property block
 * and blits. The derived effect differs in two ways: it gets its shader from the shader manager
 * rather than by name, and it zooms the map before its parent draws.
 */
#include "render/post/image/Distortion.h"

#include "data/shader/ShaderIds.h"
#include "data/shader/ShaderManager.h"
#include "runtime/graphics/Graphics.h"

namespace LightQz {

static const runtime::Described<Distortion> describedDistortion;
static const runtime::Described<SceneDistortion> describedSceneDistortion;

void Distortion::Describe(runtime::TypeInfo<Distortion>& type) {
    type.Name("LightQz.CommonSystem.Proxy.Component.Distortion")
        .Base<PostEffectsBase>()
        .Field("Power", &Distortion::Power)
        .Field("Offset", &Distortion::Offset)
        .Field("distortionMap", &Distortion::distortionMap);
}

void Distortion::CheckMaterials() {
    CheckMaterial(distortionMaterial, "lightqz/imageeffect/distortion");
}

void Distortion::Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) {
    using runtime::Shader;
    static const int32_t powerId = Shader::Id("_Power"), offsetId = Shader::Id("_Offset"),
                         imageId = Shader::Id("_Texture1"), mapId = Shader::Id("_Texture2");
    runtime::PropertyBlock& values = distortionMaterial->Values();
    // The shader receives a third of the field, so the default 0.0015 arrives as 0.0005.
    values.SetFloat(powerId, Power / 3);
    values.SetFloat(offsetId, Offset);
    values.SetTexture(imageId, &source);
    values.SetTexture(mapId, distortionMap.Get());
    runtime::Blit(&source, destination, distortionMaterial.Get());
}

void SceneDistortion::Describe(runtime::TypeInfo<SceneDistortion>& type) {
    type.Name("LightQz.CommonSystem.Proxy.Component.SceneDistortion")
        .Base<Distortion>()
        .Field("Scale", &SceneDistortion::Scale);
}

void SceneDistortion::CheckMaterials() {
    // This override does without CheckMaterial, so it needs its own test; otherwise each draw
    // would create another material.
    if (!distortionMaterial) {
        ShaderManager* shaders = ShaderManager::Inst;
        distortionMaterial = CheckShaderAndCreateMaterial(
            shaders != nullptr ? shaders->GetShader(ShaderIds::SHADER_DISTORTION) : nullptr);
    }
}

void SceneDistortion::Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) {
    static const int32_t mapId = runtime::Shader::Id("_Texture2");
    if (Scale >= 0.1f && Scale <= 5) {
        // The margin keeps the zoom centred. A scale of 2 gives tiling 0.5 and margin 0.25, so the
        // screen shows the map from 0.25 to 0.75.
        const float tiling = 1 / Scale, margin = (1 - tiling) / 2;
        distortionMaterial->Values().SetTextureScale(mapId, {tiling, tiling});
        distortionMaterial->Values().SetTextureOffset(mapId, {margin, margin});
    }
    Distortion::Render(source, destination);
}

}  // namespace LightQz
