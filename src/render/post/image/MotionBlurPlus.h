#pragma once

#include "render/post/image/PostEffectsBase.h"

namespace LightQz {

/// The post effect that smears the image away from its centre in one pass, as when rushing forward.
class MotionBlurPlus final : public PostEffectsBase {
public:
    /// The length of the streaks.
    float density = 1;
    /// The higher it is, the closer to the centre the blur reaches its full strength.
    float range = 2;

    static void Describe(runtime::TypeInfo<MotionBlurPlus>& type);

private:
    void CheckMaterials() override;
    void Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) override;

    runtime::Ref<runtime::Material> motionBlurMaterial;
};

}  // namespace LightQz
