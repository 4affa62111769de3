#pragma once

#include "render/post/image/PostEffectsBase.h"

namespace LightQz {

/// The post effect that plays a sprite sheet over the whole image, such as rain on the lens.
class SpriteEffect final : public PostEffectsBase {
public:
    /// The columns and rows of the sheet, the first frame, and the frames per second.
    runtime::Vec4 SpriteParameter{4, 4, 0, 5};
    runtime::Ref<runtime::Texture2D> SpriteTex;

    static void Describe(runtime::TypeInfo<SpriteEffect>& type);

private:
    void CheckMaterials() override;
    void Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) override;

    runtime::Ref<runtime::Material> spriteMaterial;
};

}  // namespace LightQz
