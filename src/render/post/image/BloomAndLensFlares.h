#pragma once

#include "render/post/image/PostEffectsBase.h"

namespace LightQz {

/// An image effect that scenes put on their camera: the brightest parts of the image get a halo that is drawn out into
/// a horizontal flare. `SpreadCamera` animates its spread.
class BloomAndLensFlares final : public PostEffectsBase {
public:
    /// The width of the round halo.
    float radius = 1;
    /// How much each horizontal pass of the flare is wider than the one before.
    float delta = 1;

    static void Describe(runtime::TypeInfo<BloomAndLensFlares>& type);

private:
    void CheckMaterials() override;
    void Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) override;

    runtime::Ref<runtime::Material> prefilterMaterial, blurMaterial, combineMaterial;
};

}  // namespace LightQz
