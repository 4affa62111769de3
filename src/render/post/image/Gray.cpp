/*
 * Turns the image grey in one blit, with the weights of the three colours passed to the shader
 * anew on each draw, so that a changed field shows in the next image.
 */
#include "render/post/image/Gray.h"

#include "runtime/graphics/Graphics.h"

namespace LightQz {

static const runtime::Described<Gray> describedGray;

void Gray::Describe(runtime::TypeInfo<Gray>& type) {
    type.Name("LightQz.CommonSystem.Proxy.Component.Gray")
        .Base<PostEffectsBase>()
        .Field("ColorToIlluminance", &Gray::ColorToIlluminance);
}

void Gray::CheckMaterials() {
    CheckMaterial(grayMaterial, "lightqz/imageeffect/screen_gray");
}

void Gray::Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) {
    // The id is looked up once, on the first draw, and then shared by all instances.
    static const int32_t weightsId = runtime::Shader::Id("_hide_ColorToIlluminance");
    grayMaterial->Values().SetVector(weightsId, ColorToIlluminance);
    runtime::Blit(&source, destination, grayMaterial.Get());
}

}  // namespace LightQz
