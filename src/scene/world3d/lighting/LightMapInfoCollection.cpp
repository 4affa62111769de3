#include "scene/world3d/lighting/LightMapInfoCollection.h"

#include <algorithm>

#include "runtime/core/Text.h"
#include "runtime/graphics/Renderer.h"
#include "scene/core/BlockLists.h"
#include "scene/world3d/lighting/LightMapTextures.h"

namespace LightQz {

void LightInfo::Read(RuvoStream& stream) {
    m_use = stream.ReadBool();
    m_useAll = stream.ReadBool();
    m_noLight = stream.ReadBool();
    m_materialCount = stream.ReadInt();
    m_position = stream.ReadVector3();
}

void LightInfo::Save(RuvoStream& stream) const {
    stream.WriteBool(m_use);
    stream.WriteBool(m_useAll);
    stream.WriteBool(m_noLight);
    stream.WriteInt(m_materialCount);
    stream.WriteVector3(m_position);
}

void LightInfo::Push(runtime::Renderer& renderer) {
    if (std::ssize(m_materials) < m_materialCount) {
        m_materials.emplace_back(renderer.OwnMaterial());
    }
}

void LightInfo::Reset() {
    m_materials.clear();
    m_lightMapped.clear();
}

void LightMapInfo::Load(RuvoStream& stream) {
    m_lightmapIndex = stream.ReadInt();
    m_lightmapScaleOffset = stream.ReadVector4();
    m_selfIndex = stream.ReadInt();
    m_parentIndex = stream.ReadInt();
    m_haveRenderer = stream.ReadBool();
    m_nodeName = stream.ReadString();
    m_sceneLightCheck = stream.ReadBool();
    m_sceneLightUseAll = stream.ReadBool();
}

void LightMapInfo::Save(RuvoStream& stream) const {
    stream.WriteInt(m_lightmapIndex);
    stream.WriteVector4(m_lightmapScaleOffset);
    stream.WriteInt(m_selfIndex);
    stream.WriteInt(m_parentIndex);
    stream.WriteBool(m_haveRenderer);
    stream.WriteString(m_nodeName);
    stream.WriteBool(m_sceneLightCheck);
    stream.WriteBool(m_sceneLightUseAll);
}

void LightMapInfoCollection::Load(RuvoStream& stream) {
    m_entityIndex = stream.ReadInt();
    m_lightMapInfo.resize(ReadCountOrZero(stream, LightMapInfo::kMinSize));
    m_lightInfo.Read(stream);
    for (LightMapInfo& record : m_lightMapInfo) {
        record.Load(stream);
    }
}

void LightMapInfoCollection::Save(RuvoStream& stream) const {
    stream.WriteInt(m_entityIndex);
    stream.WriteInt(static_cast<int32_t>(m_lightMapInfo.size()));
    m_lightInfo.Save(stream);
    for (const LightMapInfo& record : m_lightMapInfo) {
        record.Save(stream);
    }
}

void LightMapInfoCollection::RebuildTree() {
    for (LightMapInfo& record : m_lightMapInfo) {
        record.m_childs.clear();
    }
    for (auto index = static_cast<int32_t>(m_lightMapInfo.size()) - 1; index > 0; --index) {
        const LightMapInfo& record = m_lightMapInfo[index];
        LightMapInfo* parent = ElementOrNull(m_lightMapInfo, record.m_parentIndex);
        if (record.m_selfIndex != 0 && parent != nullptr) {
            parent->m_childs.push_back(index);
        }
    }
}

void LightMapInfoCollection::ApplySetting(runtime::Node& root) {
    m_lightInfo.Reset();
    if (!m_lightMapInfo.empty()) {
        Apply(m_lightMapInfo.front(), root);
    }
}

void LightMapInfoCollection::Apply(const LightMapInfo& record, runtime::Node& node) {
    static const int32_t lightMap = runtime::Shader::Id("_LightMap"), offset = runtime::Shader::Id("_LightMapOffset");
    runtime::Renderer* renderer = record.m_haveRenderer ? node.Get<runtime::Renderer>() : nullptr;
    if (renderer != nullptr && renderer->SharedMaterial() != nullptr) {
        if (record.m_lightmapIndex != -1 && renderer->SharedMaterial()->Has(lightMap)) {
            runtime::Material& material = *renderer->OwnMaterial();
            if (material.Has(offset)) {
                material.Values().SetVector(offset, record.m_lightmapScaleOffset);
            }
            LightMapTextures::Bind(material, record.m_lightmapIndex);
            m_lightInfo.m_lightMapped.emplace_back(&material);
        }
        if (record.m_sceneLightCheck) {
            m_lightInfo.Push(*renderer);
        }
    }
    for (const int32_t index : record.m_childs) {
        const std::string name = runtime::text::ToLower(m_lightMapInfo[index].m_nodeName);
        const auto children = node.Children();
        const auto child = std::ranges::find_if(children, [&](const runtime::Node* candidate) {
            return runtime::text::ToLower(candidate->Name()) == name;
        });
        if (child != children.end()) {
            Apply(m_lightMapInfo[index], **child);
        }
    }
}

}  // namespace LightQz
