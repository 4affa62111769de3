#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "data/stream/RecordArchive.h"
#include "runtime/core/Object.h"

namespace runtime {
class Material;
class Node;
class Renderer;
}  // namespace runtime

namespace LightQz {

/// Says how a model reacts to the scene's point lights, and collects the materials that do.
struct LightInfo {
    static constexpr uint32_t kSize = 19;
    void Fields(RecordArchive& field) { field(m_use, m_useAll, m_noLight, m_materialCount, m_position); }
    /// Adds the renderer's own material, unless there are `m_materialCount` already.
    void Push(runtime::Renderer& renderer);
    void Reset();

    bool m_use = false;
    bool m_useAll = false;  // The materials take all four lights, as the ground does.
    bool m_noLight = false;
    int32_t m_materialCount = 0;
    runtime::Vec3 m_position;  // The nearest light is searched from here.
    std::vector<runtime::Ref<runtime::Material>> m_materials;
    std::vector<runtime::Ref<runtime::Material>> m_lightMapped;  // The materials to which a light map was bound.
};

/// The light map of one node of a model.
struct LightMapInfo {
    static constexpr uint32_t kMinSize = 33;
    void Fields(RecordArchive& field) {
        field(m_lightmapIndex, m_lightmapScaleOffset, m_selfIndex, m_parentIndex, m_haveRenderer, m_nodeName);
        field(m_sceneLightCheck, m_sceneLightUseAll);
    }

    int32_t m_lightmapIndex = -1;  // -1 means none.
    runtime::Vec4 m_lightmapScaleOffset;
    int32_t m_selfIndex = -1, m_parentIndex = -1;
    bool m_haveRenderer = false;
    bool m_sceneLightCheck = false, m_sceneLightUseAll = false;
    std::string m_nodeName;
    std::vector<int32_t> m_childs;  // The indexes of its child records, the highest first.
};

/// The light-map records of one near entity. Record 0 is the root node of its model.
struct LightMapInfoCollection {
    static constexpr uint32_t kMinSize = 8 + LightInfo::kSize;
    void Fields(RecordArchive& field);

    /// Links the records. One whose parent is outside the list stays unlinked.
    void RebuildTree();
    /// Binds the light maps to the renderers' own materials, and collects those that react to scene lights. Nodes are
    /// matched by name, ignoring case.
    void ApplySetting(runtime::Node& root);

    int32_t m_entityIndex = 0;
    LightInfo m_lightInfo;
    std::vector<LightMapInfo> m_lightMapInfo;

private:
    void Apply(const LightMapInfo& record, runtime::Node& node);
};

}  // namespace LightQz
