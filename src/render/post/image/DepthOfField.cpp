/*
 * Blurs a copy of the source in a single pass and hands the sharp and the blurred image to a
 * material that mixes them according to the focal distance. That distance is worked out anew for
 * each render, so it follows changes of the camera's clip planes.
 */
#include "render/post/image/DepthOfField.h"

#include <algorithm>

#include "render/post/image/GaussianBlur.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/graphics/TemporaryTexture.h"

namespace LightQz {

static const runtime::Described<DepthOfField> describedDepthOfField;

void DepthOfField::Describe(runtime::TypeInfo<DepthOfField>& type) {
    type.Name("LightQz.CommonSystem.Proxy.Component.DepthOfField")
        .Base<PostEffectsBase>()
        .Field("offset", &DepthOfField::offset)
        .Field("depth", &DepthOfField::depth);
}

void DepthOfField::CheckMaterials() {
    CheckMaterial(downsampleMaterial, GaussianBlur::kShaderName);
    CheckMaterial(lerpMaterial, "lightqz/imageeffect/dof_lerp");
}

// Gives the place of `depth` between the clip planes, from 0 to 1. With planes at 0.3 and 100.3, a
// depth of 10.3 gives 0.1. Without a camera or a positive span it is 0, which also avoids a
// division by zero.
float DepthOfField::FocalDepth() const {
    const runtime::Camera* camera = GetNode().Get<runtime::Camera>();
    const float span = camera != nullptr ? camera->farClip - camera->nearClip : 0;
    return span > 0 ? std::clamp(depth - camera->nearClip, 0.0f, span) / span : 0;
}

void DepthOfField::Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) {
    static const int32_t focusId = runtime::Shader::Id("_FocalDistance"), blurredId = runtime::Shader::Id("_BlurTex");
    const runtime::TemporaryTexture blurred(source, 2);
    GaussianBlur::Blur(&source, blurred.Get(), *downsampleMaterial, {offset, offset});
    lerpMaterial->Values().SetFloat(focusId, FocalDepth());
    lerpMaterial->Values().SetTexture(blurredId, blurred.Get());
    runtime::Blit(&source, destination, lerpMaterial.Get());
}

}  // namespace LightQz
