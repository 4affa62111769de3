#pragma once

#include "render/post/image/PostEffectsBase.h"

namespace LightQz {

/// The post effect that computes a velocity for every pixel, from a zoom and a pan, and blurs the image along it.
class MotionBlur final : public PostEffectsBase {
public:
    /// The centre of the zoom in xy, and its horizontal and vertical strength in zw.
    runtime::Vec4 UvCenter{0.5f, 0.5f, 1, 1};
    /// The pan in xy, where 0.5 is none.
    runtime::Vec4 UvDir{0.5f, 0.5f, 0, 0};
    /// The number of samples in x.
    runtime::Vec4 SampleNum{7, 8, 0, 0};
    /// The length of the blur at full velocity in xy, in thousandths of the image.
    runtime::Vec4 VelocityScale{50, 50, 50, 50};
    /// An optional mask: where it is transparent, the image stays sharp.
    runtime::Ref<runtime::Texture> BaseTexture;

    static void Describe(runtime::TypeInfo<MotionBlur>& type);

private:
    void CheckMaterials() override;
    void Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) override;

    runtime::Ref<runtime::Material> cameraMaterial, blurMaterial;
};

}  // namespace LightQz
