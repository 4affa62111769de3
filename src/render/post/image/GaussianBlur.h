#pragma once

#include "render/post/image/PostEffectsBase.h"

namespace LightQz {

/// The post effect that blurs the whole image evenly.
class GaussianBlur final : public PostEffectsBase {
public:
    /// The number of repetitions. There is always at least one.
    int32_t Times = 1;

    /// One pass, for all effects that blur. The material has the shader `kShaderName`; `spacing` is the horizontal and
    /// vertical distance of the samples in pixels.
    static void Blur(runtime::Texture* source, runtime::RenderTexture* destination, runtime::Material& material,
                     runtime::Vec2 spacing);
    static constexpr std::string_view kShaderName = "lightqz/imageeffect/dof_gaussian";

    static void Describe(runtime::TypeInfo<GaussianBlur>& type);

private:
    void CheckMaterials() override;
    void Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) override;

    runtime::Ref<runtime::Material> blurMaterial;
};

}  // namespace LightQz
