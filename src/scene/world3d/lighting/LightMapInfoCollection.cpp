/*
 * Carries the baked light-map settings of a model from a flat list of records to its nodes.
 * `Fields` reads or writes the records, `RebuildTree` turns their parent indexes into child lists,
 * and `ApplySetting` walks those lists and the node tree together. It needs the links, so
 * `RebuildTree` has to come first. The materials met on the way are gathered in `m_lightInfo`.
 */
#include "scene/world3d/lighting/LightMapInfoCollection.h"

#include <algorithm>

#include "runtime/core/Text.h"
#include "runtime/graphics/Renderer.h"
#include "scene/core/BlockLists.h"
#include "scene/world3d/lighting/LightMapTextures.h"

namespace LightQz {

void LightInfo::Push(runtime::Renderer& renderer) {
    // The limit is checked first, so a renderer beyond it is not asked for its own material here.
    if (std::ssize(m_materials) < m_materialCount) {
        m_materials.emplace_back(renderer.OwnMaterial());
    }
}

void LightInfo::Reset() {
    m_materials.clear();
    m_lightMapped.clear();
}

void LightMapInfoCollection::Fields(RecordArchive& field) {
    field(m_entityIndex);
    // The count comes before the light info and the records after it; this order is the stored
    // layout.
    m_lightMapInfo.resize(field.Count(m_lightMapInfo.size(), LightMapInfo::kMinSize));
    m_lightInfo.Fields(field);
    for (LightMapInfo& record : m_lightMapInfo) {
        record.Fields(field);
    }
}

void LightMapInfoCollection::RebuildTree() {
    // Without this, a second call would link each child twice.
    for (LightMapInfo& record : m_lightMapInfo) {
        record.m_childs.clear();
    }
    // Record 0 is the root, so the loop ends before it. Counting down is what puts the highest
    // index first.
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
        // Independent of the light map: a renderer without one can still react to scene lights.
        if (record.m_sceneLightCheck) {
            m_lightInfo.Push(*renderer);
        }
    }
    for (const int32_t index : record.m_childs) {
        const std::string name = runtime::text::ToLower(m_lightMapInfo[index].m_nodeName);
        const auto children = node.Children();
        // The first child with the name wins. If there is none, the record's whole branch is
        // skipped.
        const auto child = std::ranges::find_if(children, [&](const runtime::Node* candidate) {
            return runtime::text::ToLower(candidate->Name()) == name;
        });
        if (child != children.end()) {
            Apply(m_lightMapInfo[index], **child);
        }
    }
}

}  // namespace LightQz
