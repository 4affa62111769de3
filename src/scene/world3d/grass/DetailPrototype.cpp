#include "scene/world3d/grass/DetailPrototype.h"

#include "data/stream/RuvoStream.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/math/MathEx.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/graphics/Texture.h"

namespace LightQz {

static float RandomGrassSize(float min, float max) {
    return MathConsts::NumberEqual(min, max) ? max : MathEx::RandomMinMax(min, max);
}

void DetailPrototype::SetData(const DetailSource& source) {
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
    if (!MathConsts::NumberEqual(min, max)) {
        value = MathEx::ClampNumber(value + MathEx::RandomMinMax(-m_noiseSpread, m_noiseSpread), min, max);
    }
    return value;
}

runtime::Color DetailPrototype::GetColor() {
    return runtime::Lerp(m_cHealthyColor, m_cDryColor, Step(m_colorAlpha, 0, 1));
}

runtime::Texture2D* DetailPrototype::GrassTexture() {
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
    m_prototypeTexture = nullptr;
    m_rTexResource.Release();
}

void DetailPrototype::ReadSizes(RuvoStream& stream) {
    for (float* field : {&m_minWidth, &m_maxWidth, &m_minHeight, &m_maxHeight, &m_noiseSpread}) {
        *field = stream.ReadFloat();
    }
}

void DetailPrototypeQz::Read(RuvoStream& stream) {
    m_textureName = stream.ReadString();
    m_textureId = stream.ReadInt();
    ReadSizes(stream);
    m_bendFactor = stream.ReadFloat();
    m_cHealthyColor = stream.ReadNativeColor();
    m_cDryColor = stream.ReadNativeColor();
    m_renderMode = stream.ReadInt();
    OnDataLoaded();
    InitData();
}

void DetailPrototypeQz::Write(RuvoStream& stream) const {
    stream.WriteString(GrassTextureName());
    stream.WriteInt(ResourceSingleton::Inst->GetResourceID(GrassTextureName()));
    for (const float field : {m_minWidth, m_maxWidth, m_minHeight, m_maxHeight, m_noiseSpread, m_bendFactor}) {
        stream.WriteFloat(field);
    }
    stream.WriteNativeColor(m_cHealthyColor);
    stream.WriteNativeColor(m_cDryColor);
    stream.WriteInt(m_renderMode);
}

void SceneDetailPrototype::ReadBlockData(RuvoStream& stream, int32_t version) {
    m_textureName = stream.ReadString();
    if (version > 3) {
        m_textureId = stream.ReadInt();
    }
    ReadSizes(stream);
    m_cHealthyColor = stream.ReadNativeColor();
    m_cDryColor = stream.ReadNativeColor();
    OnDataLoaded();
    InitData();
}

}  // namespace LightQz
