#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "objects/equipment/MergeRecords.h"
#include "runtime/core/Delegate.h"

namespace runtime {
class RenderTexture;
class Transform;
}  // namespace runtime

namespace LightQz {

class PlayerColorScript;

/// Receives the merged node, which the receiver then owns, or null if the parts cannot be merged.
using OnCombineMesh = runtime::Delegate<void(runtime::Node*)>;
/// The nodes of the suit parts, from the chest to the shoes.
using PartNodes = std::vector<runtime::Ref<runtime::Node>>;
/// Part nodes by part index.
using ChangedParts = std::map<int32_t, runtime::Ref<runtime::Node>>;

/// The bones of a body and their names, in the same order.
struct MergeSkeleton {
    std::vector<std::string> names;
    std::vector<runtime::Ref<runtime::Transform>> bones;
};

/// Merges the five skinned parts of a character into one mesh with one material. It reads the parts on the main thread,
/// concatenates their geometry on a worker, and builds the atlases, the material and the node on the main thread again.
/// The shader finds the part of a vertex in the third uv set. Create it with `std::make_shared`.
class DisplayEquipmentMerge : public std::enable_shared_from_this<DisplayEquipmentMerge> {
public:
    static constexpr std::string_view kNodeName = "MergerEquip";
    /// False runs a whole merge inside the call that starts it.
    static inline bool s_bUseParallel = true;

    // Neither may be called while `IsMerging`. The part nodes are not needed after the call.
    /// The mode selects the layout of the atlases: 0 is the first, and any other value the second.
    void MergeEquipments(const PartNodes& parts, MergeSkeleton skeleton, OnCombineMesh done, int32_t modeUV);
    /// Merges again with some parts of the last merge replaced. The main colour of the material is kept.
    void CombinePartialEquipments(const ChangedParts& parts, OnCombineMesh done);
    bool IsMerging() const { return m_bMerging; }

    /// Sets the values of the parts on the merged node's material again.
    void ResetMaterial();
    /// Releases the atlases, the mesh and the materials. A merge that is under way then builds nothing.
    void Destory();

private:
    /// What is read from one part node.
    struct PartData {
        EquipmentCombineData geometry;
        CustomMatDataSet material;
        EQUIPMENTEFFECT effect;
    };

    static bool CheckShader(const PartNodes& parts);
    static std::optional<PartData> ReadPart(runtime::Node* node);
    bool CreateMaterial();
    void StartMerge(OnCombineMesh done);
    void CombineControl(MergedGeometry& geometry);
    void DestroyLastMeshAndMat();
    void MergerMaterial();
    runtime::RenderTexture* ComposeAtlas(runtime::Ref<runtime::Texture2D> CustomMatDataSet::*texture) const;
    void SetAtlasLayout(runtime::Material& material) const;
    void SetPartValues(runtime::Material& material) const;
    std::vector<runtime::Ref<runtime::Transform>> MergeBones() const;
    void MergerMesh(MergedGeometry& geometry);
    void MergeScript();

    std::vector<PartData> m_parts;  // empty, or all five
    MergeSkeleton m_skeleton;
    int32_t m_nUVMode = 0;
    runtime::Ref<runtime::Texture2D> m_texTwo;  // of the first part at the last full merge
    OnCombineMesh m_onConbineFun;
    bool m_bMerging = false;

    // What the last merge has built.
    runtime::Ref<runtime::Node> m_newObject;
    runtime::Ref<PlayerColorScript> m_scriptInst;
    runtime::Ref<runtime::RenderTexture> m_mainTex, m_texThree;
    runtime::Ref<runtime::Mesh> m_lastMergeMesh;
    runtime::Ref<runtime::Material> m_mergerMaterial;  // The next merge starts from a copy of it.
};

}  // namespace LightQz
