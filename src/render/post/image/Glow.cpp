/*
 * Draws the glowing objects with a second camera and adds their bloom to the scene's image. The
 * outer effect owns a child node with that camera and the inner effect, and on each draw hands
 * over its settings and the scene's camera. The inner effect renders into a temporary texture,
 * choosing a shader pass for each material. Its own image step then combines the result with the
 * scene's image, which is kept in a field only for that time.
 */
#include "render/post/image/Glow.h"

#include "runtime/graphics/Graphics.h"
#include "runtime/graphics/TemporaryTexture.h"

namespace LightQz {

static const runtime::Described<GlowEffect> describedGlowEffect;
static const runtime::Described<Glow> describedGlow;

void GlowEffect::Describe(runtime::TypeInfo<GlowEffect>& type) {
    type.Name("LightQz.CommonSystem.Proxy.Component.GlowEffect").Base<Bloom>();
}

void GlowEffect::Wake() {
    m_GlowShader = runtime::Shader::Find("Hidden/lightqz/3d/normal/glow_sample");
}

void GlowEffect::DrawGlow(const runtime::Camera& sceneCamera, runtime::RenderTexture& source,
                          runtime::RenderTexture* destination) {
    runtime::Camera* camera = GetNode().Get<runtime::Camera>();
    // CheckResources comes last, so materials are created only if the camera and the shader are
    // there.
    if (camera == nullptr || !m_GlowShader || !CheckResources()) {
        runtime::Blit(&source, destination);
        return;
    }
    const runtime::TemporaryTexture tmpRt(source);
    runtime::View whole;
    whole.target = tmpRt.Get();
    whole.pixels = {0, 0, static_cast<float>(source.Width()), static_cast<float>(source.Height())};
    runtime::GraphicsDevice::Current().Begin(whole);
    // Black adds nothing to the bloom, so pixels without a glowing object leave the scene
    // unchanged.
    runtime::GraphicsDevice::Current().Clear(true, false, runtime::kBlack);
    // The source has no depth buffer if it is the result of an earlier step.
    tmpRt.Get()->SetDepthFrom(sceneCamera.Scene());

    // The copy comes first because it would overwrite the settings below. Clearing has to be off,
    // or the camera could wipe the depth that hides glowing objects behind the scene.
    camera->CopyFrom(sceneCamera);
    camera->clearFlags = runtime::ClearFlags::Nothing;
    camera->SetViewport({0, 0, 1, 1});
    camera->SetTarget(tmpRt.Get());
    // Render reads this field while the camera renders, so it must be set before RenderWith and
    // can be reset only after it.
    sourceTex = &source;
    camera->RenderWith(runtime::Bind<&GlowEffect::ChoosePass>(this));
    sourceTex = nullptr;
    runtime::Blit(tmpRt.Get(), destination);
}

const runtime::ShaderPass* GlowEffect::ChoosePass(const runtime::Material& material) const {
    static const int32_t glowColorId = runtime::Shader::Id("_GlowColor");
    // An additive object is drawn with its own first pass and keeps its look. This test precedes
    // the one for the glow colour, so a material that meets both uses its own pass.
    if (material.PassCount() > 0 && material.Shader()->Passes().front().blend == runtime::Blend::Add) {
        return &material.Shader()->Passes().front();
    }
    return material.Values().Find(glowColorId) != nullptr ? &m_GlowShader->Passes().front() : nullptr;
}

void GlowEffect::Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) {
    // Here the source holds only the glowing objects; the scene's image comes from the field.
    AddBloom(source, *sourceTex, destination, 2);
}

void Glow::Describe(runtime::TypeInfo<Glow>& type) {
    type.Name("LightQz.CommonSystem.Proxy.Component.Glow")
        .Base<PostEffectsBase>()
        .Field("threshold", &Glow::threshold)
        .Field("exposure", &Glow::exposure)
        .Field("intensity", &Glow::intensity);
}

void Glow::OnEnable() {
    PostEffectsBase::OnEnable();
    m_effectObject = runtime::Node::Create("GlowEffectCamera", &GetNode());
    m_effectObject->Add<runtime::Camera>()->SetEnabled(false);  // It renders on request.
    m_effectScript = m_effectObject->Add<GlowEffect>();
}

void Glow::OnDisable() {
    PostEffectsBase::OnDisable();
    runtime::Destroy(m_effectObject.Get());
}

void Glow::Render(runtime::RenderTexture& source, runtime::RenderTexture* destination) {
    const runtime::Camera* camera = GetNode().Get<runtime::Camera>();
    if (camera == nullptr || !m_effectScript) {
        runtime::Blit(&source, destination);
        return;
    }
    // Only the bloom settings are copied, not the component's state. Doing so on each draw lets
    // changed fields take effect at once.
    static_cast<BloomSettings&>(*m_effectScript) = *this;
    m_effectScript->DrawGlow(*camera, source, destination);
}

}  // namespace LightQz
