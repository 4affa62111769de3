#pragma once

#include "render/post/image/PostEffectsBase.h"

namespace LightQz {

/// The post effect that keeps what lies at one distance sharp and blurs what is nearer or further.
class DepthOfField final : public PostEffectsBase {
public:
    /// The width of the blur.
    float offset = 0.5f;
    /// The distance from the camera that is in focus.
    float depth = 0;

    static void Describe(runtime::TypeInfo<DepthOfField>& type);

private:
    void CheckMaterials() override;
    void Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) override;
    /// The focus as a fraction from the near plane (0) to the far plane (1).
    float FocalDepth() const;

    runtime::Ref<runtime::Material> downsampleMaterial, lerpMaterial;
};

}  // namespace LightQz
