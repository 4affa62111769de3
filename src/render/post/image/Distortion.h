#pragma once

#include "render/post/image/PostEffectsBase.h"

namespace LightQz {

/// The post effect that displaces the image by the red and green of a map, in which middle grey means no displacement.
/// The service hands it the image of a `CameraPerRender` as its map.
class Distortion : public PostEffectsBase {
public:
    /// The default displaces by at most 1% of the image.
    float Power = 0.0015f;
    /// It is added to twice the map's value.
    float Offset = -1;
    runtime::Ref<runtime::Texture> distortionMap;

    static void Describe(runtime::TypeInfo<Distortion>& type);

protected:
    void CheckMaterials() override;
    void Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) override;

    runtime::Ref<runtime::Material> distortionMaterial;
};

/// A distortion whose map is a texture that covers the screen, such as the shock wave of a skill.
class SceneDistortion final : public Distortion {
public:
    /// Zooms the map around its centre. Values outside 0.1 to 5 keep the last zoom.
    float Scale = 1;

    static void Describe(runtime::TypeInfo<SceneDistortion>& type);

private:
    void CheckMaterials() override;
    void Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) override;
};

}  // namespace LightQz
