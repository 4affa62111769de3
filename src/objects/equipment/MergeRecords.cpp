/*
 * Turns the parts' effects, materials and meshes into plain records, and joins the mesh records
 * into one geometry. Mesh data is copied once into a shared buffer, which EquipmentCombineData
 * pairs with the renderer's bone names and MergerArray appends to the buffers of the other parts.
 * Two alignments must hold throughout: the vertex channels of a buffer have equal length, and bone
 * names line up with bind poses.
 */
#include "objects/equipment/MergeRecords.h"

#include <algorithm>
#include <unordered_map>
#include <utility>

#include "components/effects/PlayerEffectControl.h"
#include "runtime/graphics/Renderer.h"

namespace LightQz {
namespace {

// A mesh may lack a channel, which is then filled with default values. If a part of 100 vertices
// had no uv2 and were not padded, the next part's uv2 would start at vertex 0 instead of 100.
template <class T>
std::vector<T> WithLength(std::vector<T> channel, std::size_t length) {
    channel.resize(length);
    return channel;
}

template <class T>
void AppendChannel(std::vector<T>& merged, const std::vector<T>& part) {
    merged.insert(merged.end(), part.begin(), part.end());
}

}  // namespace

EQUIPMENTEFFECT EQUIPMENTEFFECT::Of(const runtime::Node& part) {
    const auto* control = part.Get<PlayerEffectControl>();
    if (control == nullptr) {
        return {};
    }
    return {.listColor = {control->Color1, control->Color2, control->Color3},
            .nColorNumber = std::clamp(control->nColorNumber, 1, 3),
            .fSpeed = control->fSpeed};
}

bool CustomMatDataSet::IsMergeable(const runtime::Material& material) {
    return material.Shader() != nullptr && material.Shader()->Name() == s_strShaderName;
}

CustomMatDataSet CustomMatDataSet::Of(const runtime::Material* material) {
    CustomMatDataSet data;
    if (material == nullptr || !IsMergeable(*material)) {
        return data;
    }
    const auto texture = [material](std::string_view name) {
        // The result is null when the texture is missing or is not a Texture2D.
        return dynamic_cast<runtime::Texture2D*>(material->GetTexture(runtime::Shader::Id(name)));
    };
    data.m_texMain = texture("_MainTex");
    data.m_texTwo = texture("_Texture2");
    data.m_texThree = texture("_Texture3");
    for (std::size_t i = 0; i < kVectorNames.size(); ++i) {
        data.m_vectors[i] = material->Vector(runtime::Shader::Id(kVectorNames[i]));
    }
    return data;
}

// Returns the mesh's buffer, shared between callers for as long as one of them holds it. The map
// has only weak references and no lock, so calls must not overlap on different threads.
std::shared_ptr<const EquipMeshBuffer> EquipMeshBuffer::Of(const runtime::Mesh& mesh) {
    // The key is the mesh's id, because the meshes of different suits can have the same name.
    static std::unordered_map<int32_t, std::weak_ptr<const EquipMeshBuffer>> shared;
    // Expired entries go first, so an entry found below still has its buffer, and dead ones do not
    // count towards the limit.
    std::erase_if(shared, [](const auto& entry) { return entry.second.expired(); });
    if (const auto found = shared.find(mesh.Id()); found != shared.end()) {
        return found->second.lock();
    }
    auto buffer = std::make_shared<EquipMeshBuffer>();
    const std::size_t count = mesh.Positions().size();
    buffer->vertices = mesh.Positions();
    buffer->normals = WithLength(mesh.Normals(), count);
    buffer->uv = WithLength(mesh.Uvs(0), count);
    buffer->uv2 = WithLength(mesh.Uvs(1), count);
    buffer->boneWeights = WithLength(mesh.BoneWeights(), count);
    buffer->bindPoses = mesh.BindPoses();
    buffer->triangles = mesh.TrianglesToDraw();
    // Beyond the limit the buffer is still returned, but the next request for that mesh copies it
    // again.
    if (shared.size() < s_nMaxCount) {
        shared[mesh.Id()] = buffer;
    }
    return buffer;
}

EquipmentCombineData EquipmentCombineData::Of(const runtime::SkinnedRenderer& renderer, const runtime::Mesh& mesh) {
    EquipmentCombineData data{.buffer = EquipMeshBuffer::Of(mesh), .boneNames = {}};
    for (const runtime::Ref<runtime::Transform>& bone : renderer.bones) {
        // A missing bone keeps its place with an empty name, so that the bones after it do not
        // shift.
        data.boneNames.push_back(bone ? bone->GetNode().Name() : std::string());
    }
    // The bone indexes of the next part start after this part's bind poses, so its bones must start there too.
    data.boneNames.resize(data.buffer->bindPoses.size());
    return data;
}

void MergedGeometry::MergerArray(std::span<const std::shared_ptr<const EquipMeshBuffer>> parts) {
    for (std::size_t index = 0; index < parts.size(); ++index) {
        const EquipMeshBuffer& part = *parts[index];
        // Both offsets must be read before anything is appended. After a part with 100 vertices
        // and 20 bind poses, vertex 3 of the next part becomes 103 and its bone 4 becomes 24.
        const auto firstVertex = static_cast<uint32_t>(vertices.size());
        const auto firstBone = static_cast<int32_t>(bindPoses.size());
        AppendChannel(vertices, part.vertices);
        AppendChannel(normals, part.normals);
        AppendChannel(uv, part.uv);
        AppendChannel(uv2, part.uv2);
        AppendChannel(bindPoses, part.bindPoses);
        // Only the vertices just added are filled, with the index of their part: (1, 1, 0, 0) for
        // the second.
        uv3.resize(vertices.size(), {static_cast<float>(index), static_cast<float>(index), 0, 0});
        for (const uint32_t vertex : part.triangles) {
            triangles.push_back(firstVertex + vertex);
        }
        // The weight is copied, because the buffer is shared and must keep its own bone indexes.
        for (runtime::BoneWeight weight : part.boneWeights) {
            for (int32_t& bone : weight.bones) {
                // An invalid index stays invalid, and does not reach the bones of another part.
                bone = bone >= 0 && std::cmp_less(bone, part.bindPoses.size()) ? firstBone + bone : -1;
            }
            boneWeights.push_back(weight);
        }
    }
}

}  // namespace LightQz
