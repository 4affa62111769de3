#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/graphics/Mesh.h"

namespace runtime {
class Material;
class Node;
class SkinnedRenderer;
class Texture2D;
}  // namespace runtime

namespace LightQz {

/// The number of suit parts in a merged mesh.
inline constexpr std::size_t kMergeParts = 5;

/// The colours through which one part cycles.
struct EQUIPMENTEFFECT {
    /// Reads the node's `PlayerEffectControl`. A node without one stays white.
    static EQUIPMENTEFFECT Of(const runtime::Node& part);

    std::array<runtime::Color, 3> listColor{runtime::kWhite, runtime::kWhite, runtime::kWhite};
    int32_t nColorNumber = 2;  // from 1 to 3
    float fSpeed = 0;
};

/// What merging needs of one part's material. It is empty unless the material has the mergeable shader.
struct CustomMatDataSet {
    static constexpr std::string_view s_strShaderName = "lightqz/specific/talo/player_flow_light_phone";
    /// The vectors of a part, which become arrays of the same names in the merged material.
    static constexpr std::array<std::string_view, 10> kVectorNames{
        "_FlowLightColor", "_ColorReinforce", "_FlowLightColor2", "_FlowLightColor3",  "_FlowLight1",
        "_FlowLight2",     "_FlowLight3",     "_Tiling",          "_ReflectFlowLight", "_Reflection"};

    static bool IsMergeable(const runtime::Material& material);
    static CustomMatDataSet Of(const runtime::Material* material);

    runtime::Ref<runtime::Texture2D> m_texMain, m_texTwo, m_texThree;
    std::array<runtime::Vec4, kVectorNames.size()> m_vectors;
};

/// A copy of the geometry of one mesh, which workers may read. Every vertex channel has one entry for each vertex.
struct EquipMeshBuffer {
    /// Returns the buffer of the mesh. Up to `s_nMaxCount` buffers are shared for as long as they have a user.
    static std::shared_ptr<const EquipMeshBuffer> Of(const runtime::Mesh& mesh);
    static constexpr std::size_t s_nMaxCount = 25;

    std::vector<runtime::Vec3> vertices, normals;
    std::vector<runtime::Vec4> uv, uv2;
    std::vector<runtime::BoneWeight> boneWeights;
    std::vector<runtime::Mat4> bindPoses;
    std::vector<uint32_t> triangles;
};

/// The geometry of one part and the names of its bones, one for each bind pose.
struct EquipmentCombineData {
    static EquipmentCombineData Of(const runtime::SkinnedRenderer& renderer, const runtime::Mesh& mesh);

    std::shared_ptr<const EquipMeshBuffer> buffer;
    std::vector<std::string> boneNames;
};

/// The geometry of all parts in one set of channels.
struct MergedGeometry : EquipMeshBuffer {
    /// Concatenates the parts. It uses no runtime object, so it may run on a worker.
    void MergerArray(std::span<const std::shared_ptr<const EquipMeshBuffer>> parts);

    std::vector<runtime::Vec4> uv3;  // x and y hold the part index
};

}  // namespace LightQz
