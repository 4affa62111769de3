#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "data/shader/StaticMeshShaderConfig.h"

namespace runtime {
class Node;
}

namespace LightQz {

/// Combines the meshes of static nodes into a few merged ones, for an authoring tool that then saves them. Nodes are
/// grouped by shader family (the slots of `StaticMeshShaderConfig`), light map and main texture. Values that differ
/// within a group go into arrays of its material, which the third uv set indexes. The source nodes are not changed.
class StaticMeshMerger {
public:
    using Nodes = std::vector<runtime::Node*>;
    static constexpr std::size_t m_nMaxMergeNum = 10;

    /// Appends to the lists: to `listOutObject` one new root for each group; to `listFilteredPref` the roots that are
    /// left whole, because they are animated, use a shader that cannot be merged, or have nothing to merge with; and to
    /// `listFilteredObject`, if it is given, single nodes that were not merged.
    void MergeStaticObject(std::span<runtime::Node* const> listInObject, Nodes& listOutObject, Nodes& listFilteredPref,
                           Nodes* listFilteredObject = nullptr);

private:
    /// A node with a mesh renderer.
    struct Member {
        runtime::Node* node = nullptr;
        runtime::Node* root = nullptr;
        int32_t family = -1;
        int32_t lightMapIndex = -1;
    };
    using Group = std::vector<Member>;
    using Groups = std::vector<Group>;

    void SelectRenderObject(runtime::Node& node, runtime::Node& root, Group& found);
    /// Returns the nodes of each family, and gives back the roots that cannot be merged.
    std::array<Group, StaticMeshShaderConfig::ShaderNum> AnalyseMaterial(const Nodes& roots);
    static Groups SplitObjectList(Group members);
    static Groups ResplitObjectByObjectName(const Groups& groups);
    static Groups ResplitObjectByTexture(Groups groups);
    /// Gives back the roots that have no node in a group of two or more.
    void CleanSingleObjectList();
    void MergePartialObjects(const Group& group, int32_t family);

    // The state of one run.
    std::array<Groups, StaticMeshShaderConfig::ShaderNum> m_dicListObjects;
    Nodes m_listOutObject, m_listFilteredOPref, m_listFilteredObject;
};

}  // namespace LightQz
