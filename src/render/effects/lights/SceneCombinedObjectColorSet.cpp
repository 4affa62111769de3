/*
 * Copies the arrays or texture transforms of a merged mesh into the material that the node's
 * renderer shares, chosen by the shader slot. `Start` calls `Apply` once, and
 * `SceneLightChecker::Start` calls it again once the material may have been replaced. No state is
 * kept between calls, so a repeated call simply writes the current fields to whichever material is
 * in place then.
 */
#include "render/effects/lights/SceneCombinedObjectColorSet.h"

#include "runtime/graphics/Renderer.h"

namespace LightQz {

static const runtime::Described<SceneCombinedObjectColorSet> describedSceneCombinedObjectColorSet;

void SceneCombinedObjectColorSet::Describe(runtime::TypeInfo<SceneCombinedObjectColorSet>& type) {
    using Self = SceneCombinedObjectColorSet;
    type.Name("LightQz.CommonSystem.Proxy.Component.SceneCombinedObjectColorSet")
        .Base<RuvoBehaviour>()
        .Field("m_nShaderType", &Self::m_nShaderType)
        .Field("m_arrColor", &Self::m_arrColor)
        .Field("m_arrShadowColor", &Self::m_arrShadowColor)
        .Field("m_arrRotX", &Self::m_arrRotX)
        .Field("m_arrShadowIntensity", &Self::m_arrShadowIntensity)
        .Field("m_arrAmbientIntensity", &Self::m_arrAmbientIntensity)
        .Field("m_mainUvOffset", &Self::m_mainUvOffset)
        .Field("m_secondUvOffset", &Self::m_secondUvOffset);
}

void SceneCombinedObjectColorSet::Apply() {
    using runtime::Shader;

    const auto* renderer = GetNode().Get<runtime::Renderer>();
    if (renderer == nullptr || renderer->SharedMaterial() == nullptr) {
        return;
    }
    // The block belongs to the shared material, so the values reach every renderer that uses this
    // material, not just this one.
    runtime::PropertyBlock& values = renderer->SharedMaterial()->Values();
    // A slot without a branch, such as the default -1, writes nothing. Slots 2 and 3 without
    // colours also leave the material as it is.
    if ((m_nShaderType == 2 || m_nShaderType == 3) && !m_arrColor.empty()) {
        values.SetVectors(Shader::Id("_ArrColor"), m_arrColor);
    } else if (m_nShaderType == 4) {
        values.SetVector(Shader::Id("_MainTex_ST"), m_mainUvOffset);
        values.SetVector(Shader::Id("_Texture2_ST"), m_secondUvOffset);
    } else if ((m_nShaderType == 5 || m_nShaderType == 6) && !m_arrShadowColor.empty()) {
        values.SetVectors(Shader::Id("_lightingColorArr"), m_arrColor);
        values.SetVectors(Shader::Id("_shadowColorArr"), m_arrShadowColor);
        values.SetVectors(Shader::Id("_rotXArr"), m_arrRotX);
        values.SetFloats(Shader::Id("_shadowColorIntensityArr"), m_arrShadowIntensity);
        values.SetFloats(Shader::Id("_ambientColorIntensityArr"), m_arrAmbientIntensity);
    }
}

}  // namespace LightQz
