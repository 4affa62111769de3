#pragma once

#include "render/post/image/PostEffectsBase.h"

namespace LightQz {

/// The parameters of `Bloom` and `Glow`.
struct BloomSettings {
    /// Only what is brighter than this blooms.
    float threshold = 0.5f;
    /// From 0 to 1. The higher it is, the faster the bloom rises above the threshold.
    float exposure = 0.3f;
    float intensity = 1;
};

/// The post effect that lets the bright parts of the image bleed into their surroundings. The width of the bloom is a
/// fixed fraction of the image's height.
class Bloom : public PostEffectsBase, public BloomSettings {
public:
    static void Describe(runtime::TypeInfo<Bloom>& type);

protected:
    void CheckMaterials() override;
    void Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) override;
    /// Adds the bloom of `image` to `base`. Each step of `levelBias` doubles its width.
    void AddBloom(runtime::Texture& image, runtime::Texture& base, runtime::RenderTexture* destination,
                  float levelBias);

private:
    runtime::Ref<runtime::Material> m_Material;
};

}  // namespace LightQz
