/*
 * Merges several skinned equipment parts into one node with a single mesh and material, whose main
 * and third textures are atlases. MergeEquipments() reads all parts, while
 * CombinePartialEquipments() replaces some of those kept in m_parts; both end in StartMerge(),
 * which joins the geometry, on a worker thread if s_bUseParallel is set. CombineControl() then
 * runs MergerMesh() first, because the material and script steps use the node and material that it
 * sets. A finished merge hands its node to the callback, a refused one hands over null.
 */
#include "objects/equipment/DisplayEquipmentMerge.h"

#include <algorithm>
#include <utility>

#include "data/render/TextureManager.h"
#include "data/shader/ShaderIds.h"
#include "data/shader/ShaderManager.h"
#include "kernel/core/LDebug.h"
#include "kernel/parallel/ThreadPoolSingleton.h"
#include "objects/equipment/PlayerColorScript.h"
#include "runtime/core/Log.h"
#include "runtime/graphics/Graphics.h"

namespace LightQz {
namespace {

constexpr int32_t kAtlasSize = 512;

/// The values of "_UVPos1" to "_UVPos3" in the two modes. The shaders derive the cell of each part from them.
constexpr runtime::Vec4 kAtlasLayouts[2][3] = {
    {{0.390625f, 0.390625f, 0.390625f, 0.390625f}, {0.640625f, 0.296875f, 1, 0.43359375f}, {0.43359375f, 0, 0, 0}},
    {{0.511667f, 0.456667f, 0.511667f, 0.456667f}, {0.527778f, 0.263333f, 0.527778f, 0}, {1, 0.527778f, 0, 0}}};

void Refuse(const OnCombineMesh& done) {
    if (done) {
        done(nullptr);
    }
}

}  // namespace

// Reading the parts ---------------------------------------------------------------------------------------------

void DisplayEquipmentMerge::MergeEquipments(const PartNodes& parts, MergeSkeleton skeleton, OnCombineMesh done,
                                            int32_t modeUV) {
    // The old parts go before any check, so after a failed full merge CombinePartialEquipments()
    // refuses until another one has read its parts.
    m_parts.clear();
    // CheckShader() also makes sure that there are at least kMergeParts entries, which the loop
    // below indexes without a test.
    if (!CheckShader(parts) || !CreateMaterial()) {
        return Refuse(done);
    }
    std::vector<PartData> read;
    for (std::size_t index = 0; index < kMergeParts; ++index) {
        std::optional<PartData> part = ReadPart(parts[index].Get());
        if (!part) {
            return Refuse(done);
        }
        read.push_back(std::move(*part));
    }
    m_parts = std::move(read);
    // The second texture is not put into an atlas; the first part's texture serves the whole
    // merged material.
    m_texTwo = m_parts.front().material.m_texTwo;
    m_skeleton = std::move(skeleton);
    m_nUVMode = modeUV;
    StartMerge(std::move(done));
}

void DisplayEquipmentMerge::CombinePartialEquipments(const ChangedParts& parts, OnCombineMesh done) {
    if (m_parts.empty()) {
        return Refuse(done);
    }
    // Works on a copy, so an unreadable part or an index out of range leaves m_parts as it was.
    // Skeleton, UV mode and second texture stay those of the last full merge.
    std::vector<PartData> changed = m_parts;
    for (const auto& [index, node] : parts) {
        std::optional<PartData> part = ReadPart(node.Get());
        if (!part || index < 0 || std::cmp_greater_equal(index, kMergeParts)) {
            return Refuse(done);
        }
        changed[index] = std::move(*part);
    }
    m_parts = std::move(changed);
    StartMerge(std::move(done));
}

bool DisplayEquipmentMerge::CheckShader(const PartNodes& parts) {
    if (parts.size() < kMergeParts) {
        return false;
    }
    const auto* renderer = parts.front() ? parts.front()->Get<runtime::Renderer>() : nullptr;
    if (renderer == nullptr) {
        LDebug::Error("合并物体的renderer为空");
        return false;
    }
    const runtime::Material* material = renderer->SharedMaterial();
    if (material == nullptr) {
        LDebug::Error("合并物体的Material为空");
        return false;
    }
    if (!CustomMatDataSet::IsMergeable(*material)) {
        LDebug::Error("combine wrong shader + " + material->Shader()->Name() + " , require ",
                      CustomMatDataSet::s_strShaderName);
        return false;
    }
    return true;
}

bool DisplayEquipmentMerge::CreateMaterial() {
    if (!m_mergerMaterial) {
        runtime::Shader* shader = ShaderManager::Inst->GetShader(ShaderIds::SHADER_MERGE_PLAYER);
        // The second shader is not used here, but ComposeAtlas() relies on it later without a
        // test.
        if (shader == nullptr || ShaderManager::Inst->GetShader(ShaderIds::SHADER_PLAYER_COMBINE_TEXTRUE) == nullptr) {
            LDebug::Warning("Merge Shader Missing", {}, {}, 2);
            return false;
        }
        m_mergerMaterial = runtime::Make<runtime::Material>(shader);
        m_mergerMaterial->SetName("combinedMat");
        m_mergerMaterial->SetColor(runtime::kWhite);
    }
    return true;
}

std::optional<DisplayEquipmentMerge::PartData> DisplayEquipmentMerge::ReadPart(runtime::Node* node) {
    const auto* renderer = node != nullptr ? node->Get<runtime::SkinnedRenderer>() : nullptr;
    if (renderer == nullptr) {
        return std::nullopt;
    }
    if (renderer->SharedMesh() == nullptr) {
        LDebug::Warning("the mesh is null , sceneNode.name = ", node->Name(), {}, 2);
        return std::nullopt;
    }
    return PartData{EquipmentCombineData::Of(*renderer, *renderer->SharedMesh()),
                    CustomMatDataSet::Of(renderer->SharedMaterial()), EQUIPMENTEFFECT::Of(*node)};
}

void DisplayEquipmentMerge::StartMerge(OnCombineMesh done) {
    // The job owns all that the worker touches, so the merger may be destroyed while it runs.
    struct Job {
        std::vector<std::shared_ptr<const EquipMeshBuffer>> parts;
        MergedGeometry merged;
    };
    const auto job = std::make_shared<Job>();
    for (const PartData& part : m_parts) {
        // Sharing the buffers keeps them alive for the worker even if m_parts is replaced or
        // cleared in the meantime.
        job->parts.push_back(part.geometry.buffer);
    }
    const auto work = [job](const runtime::Value& /*state*/) { job->merged.MergerArray(job->parts); };
    const auto finish = [job, weak = weak_from_this()](int32_t /*result*/) {
        // The result is dropped if the merger is gone or if Destory() has reset the flag since the
        // start.
        if (const auto merger = weak.lock(); merger != nullptr && merger->m_bMerging) {
            merger->CombineControl(job->merged);
        }
    };
    // Callback and flag must be set before the work starts: without the thread pool, finish(0)
    // runs inside this function and needs both.
    m_onConbineFun = std::move(done);
    m_bMerging = true;
    if (s_bUseParallel) {
        ThreadPoolSingleton::Inst->QueueWorkItem(work, finish, eWorkerThreadType::eWorkerLogic);
    } else {
        work({});
        finish(0);
    }
}

// Building the result -------------------------------------------------------------------------------------------

void DisplayEquipmentMerge::CombineControl(MergedGeometry& geometry) {
    m_bMerging = false;
    // The callback is moved out of the field first, so one that starts another merge can store its
    // successor there without losing it.
    const OnCombineMesh done = std::exchange(m_onConbineFun, {});
    if (!CreateMaterial()) {
        return Refuse(done);
    }
    if (geometry.vertices.empty()) {
        runtime::Log::Error("m_nVerticesStart is error 0");
    }
    DestroyLastMeshAndMat();
    MergerMesh(geometry);
    MergerMaterial();
    MergeScript();
    if (done) {
        done(m_newObject.Get());
    } else {
        // Without a callback nobody takes over the node, so it is destroyed instead of staying in
        // the scene.
        runtime::Destroy(m_newObject.Get());
    }
}

void DisplayEquipmentMerge::DestroyLastMeshAndMat() {
    if (TextureManager::Inst != nullptr) {
        TextureManager::Inst->ReleaseTempRenderTexture(m_mainTex.Get());
        TextureManager::Inst->ReleaseTempRenderTexture(m_texThree.Get());
    }
    // Cleared so that a second call, such as the one from Destory(), does not release the same
    // textures twice.
    m_mainTex = nullptr;
    m_texThree = nullptr;
    // The material lasts until the end of the frame, so the next merge can still copy it.
    runtime::DestroyLater(m_lastMergeMesh.Get());
    runtime::DestroyLater(m_mergerMaterial.Get());
}

void DisplayEquipmentMerge::MergerMesh(MergedGeometry& geometry) {
    runtime::Mesh& mesh = *runtime::Make<runtime::Mesh>();
    m_lastMergeMesh = &mesh;
    mesh.SetName("newMesh");
    mesh.SetPositions(std::move(geometry.vertices));
    mesh.SetTriangles(std::move(geometry.triangles));
    mesh.SetNormals(std::move(geometry.normals));
    mesh.SetUvs(0, std::move(geometry.uv), 2);
    mesh.SetUvs(1, std::move(geometry.uv2), 2);
    mesh.SetUvs(2, std::move(geometry.uv3), 2);
    // Bind poses, weights and the list from MergeBones() must agree in order, because a weight
    // names its bone by index and the bind pose of a bone stands at the same index.
    mesh.SetBindPoses(std::move(geometry.bindPoses));
    mesh.SetBoneWeights(std::move(geometry.boneWeights));

    m_newObject = runtime::Node::Create(kNodeName);
    auto& renderer = *m_newObject->Add<runtime::SkinnedRenderer>();
    renderer.SetSharedMesh(&mesh);
    renderer.bones = MergeBones();
    renderer.rootBone = renderer.bones.empty() ? nullptr : renderer.bones.front();
    renderer.localBounds = mesh.Bounds();
    // The renderer makes its own copy of the material, and m_mergerMaterial must switch to that
    // copy: the later steps write to it, while the old one is already marked for destruction.
    renderer.SetSharedMaterial(m_mergerMaterial.Get());
    m_mergerMaterial = renderer.OwnMaterial();
    // The copied material may have the shader of an outline, which is applied to the new node again.
    runtime::Shader* shader = ShaderManager::Inst->GetShader(ShaderIds::SHADER_MERGE_PLAYER);
    if (shader != nullptr && m_mergerMaterial->Shader() != shader) {
        m_mergerMaterial->SetShader(shader);
    }
}

std::vector<runtime::Ref<runtime::Transform>> DisplayEquipmentMerge::MergeBones() const {
    std::vector<runtime::Ref<runtime::Transform>> bones;
    for (const PartData& part : m_parts) {
        // Names are taken part by part and repeats are kept, so a bone that two parts use gets two
        // entries.
        for (const std::string& name : part.geometry.boneNames) {
            const auto found = std::ranges::find(m_skeleton.names, name);
            const auto index = static_cast<std::size_t>(found - m_skeleton.names.begin());
            if (found != m_skeleton.names.end() && index < m_skeleton.bones.size()) {
                bones.push_back(m_skeleton.bones[index]);
            } else {
                LDebug::Error("Can not find bone: " + name + " for ", kNodeName);
                // An empty entry holds the place of a missing bone. Leaving it out would shift all
                // later bones by one and tie their weights to the wrong ones; this way the fourth
                // bone stays at index 3 even if the third is missing.
                bones.emplace_back();
            }
        }
    }
    return bones;
}

void DisplayEquipmentMerge::MergerMaterial() {
    m_mainTex = ComposeAtlas(&CustomMatDataSet::m_texMain);
    m_texThree = ComposeAtlas(&CustomMatDataSet::m_texThree);
    m_texThree->SetRepeat(true);
    runtime::PropertyBlock& values = m_mergerMaterial->Values();
    m_mergerMaterial->SetMainTexture(m_mainTex.Get());
    values.SetTexture(runtime::Shader::Id("_Texture2"), m_texTwo.Get());
    values.SetTexture(runtime::Shader::Id("_Texture3"), m_texThree.Get());
    // Sets a zero for each part, so no flash value is carried over from the material that was
    // copied.
    values.SetFloats(runtime::Shader::Id("_FlashCol"), std::array<float, kMergeParts>{});
    SetAtlasLayout(*m_mergerMaterial);
    SetPartValues(*m_mergerMaterial);
}

// Draws one texture of each part into a new render texture; the member pointer chooses which one.
// The material serves this single draw and is destroyed at once, while the atlas lasts until
// DestroyLastMeshAndMat() gives it back to the texture manager.
runtime::RenderTexture* DisplayEquipmentMerge::ComposeAtlas(
    runtime::Ref<runtime::Texture2D> CustomMatDataSet::*texture) const {
    auto* material =
        runtime::Make<runtime::Material>(ShaderManager::Inst->GetShader(ShaderIds::SHADER_PLAYER_COMBINE_TEXTRUE));
    SetAtlasLayout(*material);
    for (std::size_t index = 0; index < m_parts.size(); ++index) {
        // The shader's slots count from 1, so part 0 goes to "_Texture1".
        material->Values().SetTexture(runtime::Shader::Id("_Texture" + std::to_string(index + 1)),
                                      (m_parts[index].material.*texture).Get());
    }
    runtime::RenderTexture* atlas =
        TextureManager::Inst->CreateTempRenderTexture(kAtlasSize, kAtlasSize, 0, runtime::PixelFormat::Rgba32);
    runtime::Blit(nullptr, atlas, material);
    runtime::Destroy(material);
    return atlas;
}

// Serves both the drawing of the atlas and the merged material, which must use the same layout to
// agree on the cells. Mode 0 takes the first layout and any other value the second.
void DisplayEquipmentMerge::SetAtlasLayout(runtime::Material& material) const {
    const auto& layout = kAtlasLayouts[m_nUVMode == 0 ? 0 : 1];
    material.Values().SetVector(runtime::Shader::Id("_UVPos1"), layout[0]);
    material.Values().SetVector(runtime::Shader::Id("_UVPos2"), layout[1]);
    material.Values().SetVector(runtime::Shader::Id("_UVPos3"), layout[2]);
}

// Turns the data around: each part holds one vector per name, but the shader takes one array per
// name with an entry for each part. Entry 2 of every array thus belongs to part 2.
void DisplayEquipmentMerge::SetPartValues(runtime::Material& material) const {
    for (std::size_t vector = 0; vector < CustomMatDataSet::kVectorNames.size(); ++vector) {
        std::array<runtime::Vec4, kMergeParts> values{};
        for (std::size_t index = 0; index < m_parts.size(); ++index) {
            values[index] = m_parts[index].material.m_vectors[vector];
        }
        material.Values().SetVectors(runtime::Shader::Id(CustomMatDataSet::kVectorNames[vector]), values);
    }
}

void DisplayEquipmentMerge::MergeScript() {
    std::array<EQUIPMENTEFFECT, kMergeParts> effects;
    std::ranges::transform(m_parts, effects.begin(), &PartData::effect);
    m_scriptInst = m_newObject->Add<PlayerColorScript>();
    m_scriptInst->init(effects, m_mergerMaterial.Get());
}

void DisplayEquipmentMerge::ResetMaterial() {
    if (!m_newObject) {
        LDebug::Warning("找不到合并物体", {}, {}, 2);
        return;
    }
    // The material is fetched from the renderer and not from m_mergerMaterial, so the values reach
    // the one in use.
    if (runtime::Material* material = m_newObject->Get<runtime::Renderer>()->OwnMaterial()) {
        SetPartValues(*material);
        m_scriptInst->ResetMaterial(material);
    }
}

void DisplayEquipmentMerge::Destory() {
    // Has to run before the fields are cleared, since it finds the textures, mesh and material
    // through them. Resetting m_bMerging then cancels a running merge, whose callback is not
    // called. The merged node is only let go here, not destroyed.
    DestroyLastMeshAndMat();
    m_bMerging = false;
    m_parts.clear();
    m_skeleton = {};
    m_texTwo = nullptr;
    m_onConbineFun = {};
    m_newObject = nullptr;
    m_scriptInst = nullptr;
    m_lastMergeMesh = nullptr;
    m_mergerMaterial = nullptr;
}

}  // namespace LightQz
