/*
 * Supplies the varying size and colour of grass quads and manages the texture of each kind of
 * grass. Filling an object, by SetData or by either stored form, ends with InitData, because the
 * walk must start inside the ranges just set. GetWidth, GetHeight and GetColor then each move
 * their own value by one small step.
 */
#include "scene/world3d/grass/DetailPrototype.h"

#include "data/stream/RecordArchive.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/math/MathEx.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/graphics/Texture.h"

namespace LightQz {

static float RandomGrassSize(float min, float max) {
    return MathConsts::NumberEqual(min, max) ? max : MathEx::RandomMinMax(min, max);
}

void DetailPrototype::SetData(const DetailSource& source) {
    // Copies just the ranges of the base. The texture is handled separately, because its name and
    // id have to be stored as well.
    DetailLook::operator=(source);
    m_prototypeTexture = source.texture;
    m_textureName = source.texture ? source.texture->Name() : "";
    m_textureId = source.texture ? ResourceSingleton::Inst->GetResourceID(m_textureName) : 0;
    InitData();
}

void DetailPrototype::InitData() {
    m_lastWidth = RandomGrassSize(m_minWidth, m_maxWidth);
    m_lastHeight = RandomGrassSize(m_minHeight, m_maxHeight);
    m_colorAlpha = MathEx::RandomMinMax(0, 1);
}

float DetailPrototype::Step(float& value, float min, float max) const {
    // With equal limits the value stays as InitData set it. Otherwise, with limits 1 and 2 and a
    // spread of 0.1, a value of 1.95 can move to 2.05 and is cut to 2.
    if (!MathConsts::NumberEqual(min, max)) {
        value = MathEx::ClampNumber(value + MathEx::RandomMinMax(-m_noiseSpread, m_noiseSpread), min, max);
    }
    return value;
}

runtime::Color DetailPrototype::GetColor() {
    return runtime::Lerp(m_cHealthyColor, m_cDryColor, Step(m_colorAlpha, 0, 1));
}

runtime::Texture2D* DetailPrototype::GrassTexture() {
    // Keeps the loaded texture, so later calls skip the resource. A texture given to SetData takes
    // precedence for the same reason.
    if (!m_prototypeTexture) {
        m_prototypeTexture = m_rTexResource.Content<runtime::Texture2D>();
    }
    return m_prototypeTexture.Get();
}

const std::string& DetailPrototype::GrassTextureName() const {
    return m_prototypeTexture ? m_prototypeTexture->Name() : m_textureName;
}

void DetailPrototype::OnDataLoaded() {
    if (m_textureId != 0 && GlobalConfig::s_EngineInited) {
        m_rTexResource.Request(m_textureId, {}, 1);
    }
}

void DetailPrototype::Unload() {
    // Without this the kept reference would still be returned by GrassTexture after the release.
    m_prototypeTexture = nullptr;
    m_rTexResource.Release();
}

void DetailPrototypeQz::Fields(RecordArchive& field) {
    if (!field.Reading()) {
        // The name must be refreshed first, since the id is looked up by it.
        m_textureName = GrassTextureName();
        m_textureId = ResourceSingleton::Inst->GetResourceID(m_textureName);
    }
    field(m_textureName, m_textureId, m_minWidth, m_maxWidth, m_minHeight, m_maxHeight, m_noiseSpread, m_bendFactor);
    field(m_cHealthyColor, m_cDryColor, m_renderMode);
    if (field.Reading()) {
        OnDataLoaded();
        InitData();
    }
}

void SceneDetailPrototype::ReadBlockData(RuvoStream& stream, int32_t version) {
    RecordArchive field(stream, RecordArchive::Read, version);
    field(m_textureName);
    // In older data the id stays at its initial 0, for which OnDataLoaded requests nothing.
    if (field.Since(4)) {
        field(m_textureId);
    }
    field(m_minWidth, m_maxWidth, m_minHeight, m_maxHeight, m_noiseSpread, m_cHealthyColor, m_cDryColor);
    OnDataLoaded();
    InitData();
}

}  // namespace LightQz
