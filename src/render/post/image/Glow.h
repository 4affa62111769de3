#pragma once

#include "render/post/image/Bloom.h"

namespace LightQz {

/// The image step of the glow camera, which `Glow` creates and calls. It draws the glowing objects alone and adds
/// their bloom to the scene's image.
class GlowEffect final : public Bloom {
public:
    /// Call it from an image step of `sceneCamera`.
    void DrawGlow(const runtime::Camera& sceneCamera, runtime::RenderTexture& source,
                  runtime::RenderTexture* destination);

    static void Describe(runtime::TypeInfo<GlowEffect>& type);

private:
    void Wake() override;
    void Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) override;
    const runtime::ShaderPass* ChoosePass(const runtime::Material& material) const;

    runtime::Ref<runtime::Shader> m_GlowShader;
    runtime::Ref<runtime::RenderTexture> sourceTex;  // The scene's image, during `DrawGlow`.
};

/// The post effect that gives a halo to glowing objects only, however bright the others are. Two kinds of objects glow:
/// those with an additive shader, as fire and magic have, and those whose material sets the colour "_GlowColor", in
/// that colour times their texture. What is hidden behind the scene's geometry does not glow.
class Glow final : public PostEffectsBase, public BloomSettings {
public:
    static void Describe(runtime::TypeInfo<Glow>& type);

private:
    void OnEnable() override;
    void OnDisable() override;
    void Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) override;

    runtime::Ref<runtime::Node> m_effectObject;
    runtime::Ref<GlowEffect> m_effectScript;
};

}  // namespace LightQz
