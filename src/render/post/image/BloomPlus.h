#pragma once

#include "render/post/image/PostEffectsBase.h"

namespace LightQz {

/// The bloom post effect that filters at full resolution and has a fixed number of levels.
class BloomPlus final : public PostEffectsBase {
public:
    /// Multiplies what exceeds the threshold.
    float exposure = 0.74f;
    float threshold = 0.33f;
    /// Widens the blur of every level.
    float radius = 0.1f;
    float intensity = 0.8f;
    /// The number of levels. Less than 2 counts as 2.
    int32_t iteration = 4;

    static constexpr std::string_view kPrefilterShader = "lightqz/imageeffect/bloom_plus__prefilter";
    static constexpr std::string_view kUpsampleFinalShader = "lightqz/imageeffect/bloom_plus_upsample_final";
    static void Describe(runtime::TypeInfo<BloomPlus>& type);

private:
    void CheckMaterials() override;
    void Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) override;

    runtime::Ref<runtime::Material> prefilterMaterial, downsampleMaterial, upsampleMaterial, upsampleFinalMaterial;
};

}  // namespace LightQz
