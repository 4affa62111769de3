#pragma once

#include "render/post/image/PostEffectsBase.h"

namespace LightQz {

/// The post effect that turns the image grey.
class Gray final : public PostEffectsBase {
public:
    /// The weights of red, green and blue.
    runtime::Vec4 ColorToIlluminance{0.299f, 0.587f, 0.114f, 0};

    static void Describe(runtime::TypeInfo<Gray>& type);

private:
    void CheckMaterials() override;
    void Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) override;

    runtime::Ref<runtime::Material> grayMaterial;
};

}  // namespace LightQz
