/*
 * Builds a runtime material from a section whose material record holds a header and then a run of
 * properties. A subclass may ask for a stop after a property; the base class then delivers the
 * same token again, and the record continues at the saved property index without a second header.
 * An error makes the loader invalid, which also ends the property loop.
 */
#include "resources/loaders/MaterialLoaderBase.h"

#include <utility>

#include "data/shader/ShaderManager.h"
#include "data/stream/ReadCount.h"
#include "kernel/config/GlobalConfig.h"
#include "resources/core/ErrorTextures.h"

namespace LightQz {

MaterialLoaderBase::MaterialLoaderBase(std::string resourceName, RuvoStream* stream, bool parseAtOnce)
    : ResourceLoaderBase(std::move(resourceName), stream), m_bParseAtOnce(parseAtOnce) {}

void MaterialLoaderBase::Destroy() {
    ResourceLoaderBase::Destroy();
    runtime::Destroy(m_resultMaterial.Get());
    m_resultMaterial = nullptr;
}

runtime::Texture* MaterialLoaderBase::ErrorTexture() {
    return ErrorTextures::GetErrorTex(GlobalConfig::s_PINKERROR);
}

void MaterialLoaderBase::_Parse(int32_t token) {
    if (token != FLAG_MATERIAL_DATA_TOKEN) {
        FailOnUnknownToken(token);
        return;
    }
    // The first flag tells the next call to skip the header, and the second keeps the base class
    // from reading a new token in the middle of the record.
    m_bParsingMaterial = !LoadMaterialData();
    m_bParsePause = m_bParsingMaterial;
}

bool MaterialLoaderBase::LoadMaterialData() {
    if (!m_bParsingMaterial) {
        ReadHeader();
    }
    // A failed header leaves the loader invalid, so neither this loop nor the step after it
    // touches the material, which may be null.
    while (m_bIsVaild && m_nPropertyIndex < m_nPropertyNum) {
        ReadProperty();
        // Advancing before the check lets a resumed call start at the next property. After a stop
        // at the last one, it goes straight on to the final step.
        ++m_nPropertyIndex;
        if (!m_bParseAtOnce && _MaterialDataNeedBreak()) {
            return false;
        }
    }
    if (m_bIsVaild) {
        m_resultMaterial->AddPropertiesToShader();
    }
    return true;
}

void MaterialLoaderBase::ReadHeader() {
    const std::string materialName = m_stream->ReadASCIIString();
    const int32_t shaderId = m_stream->ReadInt();
    runtime::Shader* shader = ShaderManager::Inst->GetShader(shaderId);
    if (shader == nullptr) {
        Fail("错误的shaderid " + std::to_string(shaderId) + " 资源" + m_sResourceName);
        return;
    }
    runtime::Destroy(m_resultMaterial.Get());  // A second record replaces the first.
    m_resultMaterial = runtime::Make<runtime::Material>(shader);
    m_resultMaterial->SetName(materialName);
    // Only versions above 1 store this flag. For older files nothing may be read here, or the
    // queue after it would be read from the wrong place.
    if (m_version > 1 ? m_stream->ReadBool() : m_resultMaterial->FindPass("SHADOW") >= 0) {
        m_resultMaterial->SetPassEnabled("Vertex", false);
    }
    m_resultMaterial->SetQueue(m_stream->ReadInt());

    constexpr uint32_t kMinPropertySize = 4 + 4 + 4;  // The id, the type and a float.
    m_nPropertyNum = ReadCountOrZero(*m_stream, kMinPropertySize);
    m_nPropertyIndex = 0;
}

void MaterialLoaderBase::ReadProperty() {
    const int32_t storedId = m_stream->ReadInt();
    const auto& ids = ShaderManager::Inst->m_dicProEngineID2NativeID;
    const auto found = ids.find(storedId);
    if (found == ids.end()) {
        Fail("The material " + m_sResourceName + " has the property " + std::to_string(storedId) +
             ", which is not in the table of shader properties");
        return;
    }
    const int32_t id = found->second;
    runtime::PropertyBlock& values = m_resultMaterial->Values();
    switch (static_cast<eLightQzShaderPropertyType>(m_stream->ReadInt())) {
        case eLightQzShaderPropertyType::eVector: values.SetVector(id, m_stream->ReadVector4()); break;
        case eLightQzShaderPropertyType::eFloat: values.SetFloat(id, m_stream->ReadFloat()); break;
        case eLightQzShaderPropertyType::eTexEnv:
            // Each value is read in a statement of its own, because the stream holds scale, offset
            // and texture reference in this order.
            values.SetTextureScale(id, ReadVector2());
            values.SetTextureOffset(id, ReadVector2());
            values.SetTexture(id, LoadSingleTexture());
            break;
        default: Fail("无法识别的材质属性" + std::to_string(id) + " 资源" + m_sResourceName);
    }
}

}  // namespace LightQz
