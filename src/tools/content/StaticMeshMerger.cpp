/*
 * Turns the rendered nodes of static trees into a few merged nodes. The trees are walked into
 * members, which are sorted by shader family, split by light map and group size, and then
 * regrouped by main texture or, for one family, by node name. Once the groups of all families are
 * known, the roots that share nothing are given back, and each remaining group becomes one mesh,
 * one material and one component with the values of its nodes. The stages hand their results on
 * through the lists of the class, so their order in `MergeStaticObject` matters.
 */
#include "tools/content/StaticMeshMerger.h"

#include <algorithm>
#include <string>

#include "kernel/core/LDebug.h"
#include "render/effects/lights/SceneCombinedObjectColorSet.h"
#include "runtime/animation/Animator.h"
#include "runtime/animation/ClipPlayer.h"
#include "runtime/core/Log.h"
#include "runtime/core/OrderedMap.h"
#include "runtime/core/TypeInfo.h"
#include "tools/content/MergedObjectData.h"

namespace LightQz {

using runtime::Material;
using runtime::MeshRenderer;
using runtime::Node;
using runtime::Shader;

namespace {

constexpr int32_t kEffectFamily = 4;

// For these families `MergePartialObjects` reads one colour from each node and `AddMergerScrip`
// stores it. Both ask this function, so that what is stored has been read before.
constexpr bool HasColorArray(int32_t family) {
    return family == 2 || family == 3;
}

constexpr bool HasLightingArrays(int32_t family) {
    return family == 5 || family == 6;
}

// Returns -1 without a material or shader, and `AnalyseMaterial` refuses the whole root for a
// negative family. A branch shader's name takes precedence over the name of the material's own
// shader.
int32_t FamilyOf(const Material* material) {
    if (material == nullptr || material->Shader() == nullptr) {
        return -1;
    }
    const std::string_view branch = StaticMeshShaderConfig::GetBranchShader(material);
    return StaticMeshShaderConfig::ShaderNameToIndex(branch.empty() ? material->Shader()->Name() : branch);
}

bool IsAnimated(const Node& root) {
    return root.GetBelow<runtime::Animator>(true) != nullptr || root.GetBelow<runtime::ClipPlayer>(true) != nullptr;
}

// The node must have a renderer with a material. Grouped members do, because a missing material
// gives family -1 and such members never reach a group.
const runtime::Texture* MainTextureOf(const Node& node) {
    return node.Get<MeshRenderer>()->SharedMaterial()->MainTexture();
}

template <class T>
void AppendAll(std::vector<T>& target, const std::vector<T>& more) {
    target.insert(target.end(), more.begin(), more.end());
}

// The triangles can be joined unchanged because each record has already shifted its own by its
// first vertex. This holds only if the records come in the order in which their vertices were
// counted.
runtime::Mesh* MergerMesh(const std::vector<MergedObjectData>& records) {
    std::vector<runtime::Vec3> vertices, normals;
    std::vector<runtime::Vec2> uv, uv2, uv3;
    std::vector<uint32_t> triangles;
    for (const MergedObjectData& record : records) {
        AppendAll(vertices, record.vertices);
        AppendAll(normals, record.normals);
        AppendAll(uv, record.uv);
        // Resizing after each record, not once at the end, keeps the later ones aligned. If a
        // first record of 4 vertices has no uv, 4 default entries are put in, and the uv of the
        // second record starts at index 4 like its vertices.
        uv.resize(vertices.size());  // The first set may be missing or have another length.
        AppendAll(uv2, record.uv2);
        AppendAll(uv3, record.uv3);
        AppendAll(triangles, record.triangles);
    }
    auto* mesh = runtime::Make<runtime::Mesh>();
    mesh->SetName("newMesh");
    mesh->SetPositions(std::move(vertices));
    mesh->SetNormals(std::move(normals));
    mesh->SetTriangles(std::move(triangles));
    mesh->SetUvs(0, uv);
    mesh->SetUvs(1, uv2);
    mesh->SetUvs(2, uv3);
    return mesh;
}

/// Makes the material with the values that a group shares, which are those of its first node.
Material* MergerMaterial(Shader& shader, MergedObjectData& first, int32_t family) {
    auto* material = runtime::Make<Material>(&shader);
    // Fills `first._texture`, which is not set before this call.
    first.RetriveTexture();
    if (first._texture) {
        material->SetMainTexture(first._texture.Get());
    }
    if (family == kEffectFamily) {
        runtime::PropertyBlock& values = material->Values();
        first.RetriveTexture2();
        if (first._texture2) {
            values.SetTexture(Shader::Id("_Texture2"), first._texture2.Get());
        }
        for (const char* property : {"_Scroll_X_Y_2X_2Y", "_Color"}) {
            values.SetVector(Shader::Id(property), first.RetrieveVector(property));
        }
        values.SetFloat(Shader::Id("_MMultiplier"), first.RetrieveFloat("_MMultiplier"));
    }
    return material;
}

/// Adds the component that stores the values of the single nodes, and lets it write them into the material.
void AddMergerScrip(Node& merged, const std::vector<MergedObjectData>& records, int32_t family) {
    auto* set = merged.Add<SceneCombinedObjectColorSet>();
    set->m_nShaderType = family;
    // The entries follow the order of the records, so entry i belongs to the node whose
    // `_nMergeID` is i, the number that its vertices carry in the third uv set.
    for (const MergedObjectData& record : records) {
        if (HasColorArray(family)) {
            set->m_arrColor.push_back(record._vColor);
        } else if (HasLightingArrays(family)) {
            set->m_arrColor.push_back(record._vLightingColor);
            set->m_arrShadowColor.push_back(record._vShadowColor);
            set->m_arrRotX.push_back(record._vRotX);
            set->m_arrShadowIntensity.push_back(record._fShadowIntensity);
            set->m_arrAmbientIntensity.push_back(record._fAmbientIntensity);
        }
    }
    if (family == kEffectFamily) {
        set->m_mainUvOffset = records.front().RetrieveVector("_MainTex_ST");
        set->m_secondUvOffset = records.front().RetrieveVector("_Texture2_ST");
    }
    // Comes last, since the arrays and offsets have to be complete when they are written into the
    // material.
    set->Apply();
}

}  // namespace

void StaticMeshMerger::MergeStaticObject(std::span<Node* const> listInObject, Nodes& listOutObject,
                                         Nodes& listFilteredPref, Nodes* listFilteredObject) {
    *this = {};
    Nodes staticRoots;
    for (Node* root : listInObject) {
        (IsAnimated(runtime::Required(root)) ? m_listFilteredOPref : staticRoots).push_back(root);
    }
    // From here on only roots without animation are considered, and the refused ones among them
    // join the animated ones in `m_listFilteredOPref`.
    const auto members = AnalyseMaterial(staticRoots);
    for (int32_t family = 0; family < StaticMeshShaderConfig::ShaderNum; ++family) {
        const Groups byLightMap = SplitObjectList(members[family]);
        m_dicListObjects[family] =
            family == kEffectFamily ? ResplitObjectByObjectName(byLightMap) : ResplitObjectByTexture(byLightMap);
    }
    // Needs the groups of all families, because a root that is alone in one family may share a
    // group in another.
    CleanSingleObjectList();
    for (int32_t family = 0; family < StaticMeshShaderConfig::ShaderNum; ++family) {
        for (const Group& group : m_dicListObjects[family]) {
            MergePartialObjects(group, family);
        }
    }

    AppendAll(listOutObject, m_listOutObject);
    AppendAll(listFilteredPref, m_listFilteredOPref);
    if (listFilteredObject != nullptr) {
        AppendAll(*listFilteredObject, m_listFilteredObject);
    }
}

// Goes through the tree with each parent before its children. A root that has a renderer is
// therefore the first entry of `found`, which `AnalyseMaterial` relies on. Children are visited
// even if their parent has no renderer.
void StaticMeshMerger::SelectRenderObject(Node& node, Node& root, Group& found) {
    if (const auto* renderer = node.Get<MeshRenderer>()) {
        found.push_back({&node, &root, FamilyOf(renderer->SharedMaterial()), renderer->lightMapIndex});
    } else {
        m_listFilteredObject.push_back(&node);
    }
    for (Node* child : node.Children()) {
        SelectRenderObject(*child, root, found);
    }
}

std::array<StaticMeshMerger::Group, StaticMeshShaderConfig::ShaderNum> StaticMeshMerger::AnalyseMaterial(
    const Nodes& roots) {
    // The members are kept apart by root at first, because a single unusable one refuses all the
    // others of its root.
    Groups byRoot(roots.size());
    for (std::size_t i = 0; i < roots.size(); ++i) {
        SelectRenderObject(*roots[i], *roots[i], byRoot[i]);
    }
    std::array<Group, StaticMeshShaderConfig::ShaderNum> byFamily;
    Nodes refusedWithoutRenderer;
    for (const Group& members : byRoot) {
        const bool refused = std::ranges::any_of(members, [](const Member& member) { return member.family < 0; });
        for (const Member& member : members) {
            if (refused) {
                m_listFilteredObject.push_back(member.node);
            } else {
                byFamily[member.family].push_back(member);
            }
        }
        if (refused) {
            // There is a first member here, since a root without renderers cannot be refused.
            // Refused roots that have no renderer themselves are held back and listed after those
            // that have one.
            const Member& first = members.front();
            (first.node == first.root ? m_listFilteredOPref : refusedWithoutRenderer).push_back(first.root);
        }
    }
    AppendAll(m_listFilteredOPref, refusedWithoutRenderer);
    return byFamily;
}

StaticMeshMerger::Groups StaticMeshMerger::SplitObjectList(Group members) {
    // The stable sort puts equal light maps side by side and keeps the members of each in the
    // order of the walk. Nodes with the indexes 0, 1, 0 become the groups {1} and {0, 0}, and 25
    // nodes of one light map become groups of 10, 10 and 5.
    std::stable_sort(members.begin(), members.end(),
                     [](const Member& a, const Member& b) { return a.lightMapIndex > b.lightMapIndex; });
    Groups groups;
    for (const Member& member : members) {
        if (groups.empty() || groups.back().size() == m_nMaxMergeNum ||
            groups.back().back().lightMapIndex != member.lightMapIndex) {
            groups.emplace_back();
        }
        groups.back().push_back(member);
    }
    return groups;
}

StaticMeshMerger::Groups StaticMeshMerger::ResplitObjectByObjectName(const Groups& groups) {
    // Names are collected across all the given groups, so nodes of the same name come together
    // even from different ones. Each name is then cut again by the limit of this family.
    runtime::OrderedMap<std::string, Groups> byName;
    for (const Group& group : groups) {
        for (const Member& member : group) {
            Groups& named = byName[member.node->Name()];
            if (named.empty() || std::ssize(named.back()) == StaticMeshShaderConfig::s_nMaxEffectMergeNum) {
                named.emplace_back();
            }
            named.back().push_back(member);
        }
    }
    Groups result;
    for (const auto& [name, named] : byName) {
        AppendAll(result, named);
    }
    return result;
}

// Splits each group by texture but never joins two groups. Suppose 12 nodes of one light map
// alternate between textures A and B. They arrive as groups of 10 and 2, and leave as 5 A, 1 A, 5
// B and 1 B.
StaticMeshMerger::Groups StaticMeshMerger::ResplitObjectByTexture(Groups groups) {
    Groups splitOff;
    for (Group& group : groups) {
        if (group.size() < 2) {
            continue;
        }
        const runtime::Texture* reference = MainTextureOf(*group.front().node);
        if (reference == nullptr) {
            runtime::Log::Error("物体找不到主贴图，合并错误");
            continue;
        }
        runtime::OrderedMap<const runtime::Texture*, Group> others;  // Nodes without a texture form one group too.
        // Going backwards, an erased entry moves only those already visited. Index 0 is left out
        // because it supplied the reference texture.
        for (auto i = std::ssize(group) - 1; i > 0; --i) {
            if (const runtime::Texture* texture = MainTextureOf(*group[i].node); texture != reference) {
                others[texture].push_back(group[i]);
                group.erase(group.begin() + i);
            }
        }
        // Collected separately, because adding to `groups` inside the loop could invalidate the
        // reference to the current group.
        for (const auto& [texture, members] : others) {
            splitOff.push_back(members);
        }
    }
    AppendAll(groups, splitOff);
    return groups;
}

void StaticMeshMerger::CleanSingleObjectList() {
    runtime::OrderedMap<Node*, bool> sharesAGroup;
    for (const Groups& groups : m_dicListObjects) {
        for (const Group& group : groups) {
            for (const Member& member : group) {
                // One shared group is enough to keep a root, whatever its other nodes do.
                sharesAGroup[member.root] |= group.size() > 1;
            }
        }
    }
    for (const auto& [root, shares] : sharesAGroup) {
        if (!shares) {
            m_listFilteredOPref.push_back(root);
        }
    }
    for (Groups& groups : m_dicListObjects) {
        // Looking at the first member is enough: in a group of two or more every root shares, and
        // otherwise there is only one. A lone node whose root shares elsewhere stays and is merged
        // by itself, since that root is not given back whole.
        std::erase_if(groups, [&](const Group& group) { return !sharesAGroup.At(group.front().root); });
    }
}

void StaticMeshMerger::MergePartialObjects(const Group& group, int32_t family) {
    Shader* shader = StaticMeshShaderConfig::IdToShader(family);
    if (shader == nullptr) {
        LDebug::Warning("Merge Shader Missing", {}, {}, 2);
        // The nodes are given back singly and not as roots, because other nodes of the same roots
        // may still be merged in another family.
        for (const Member& member : group) {
            m_listFilteredObject.push_back(member.node);
        }
        return;
    }
    std::vector<MergedObjectData> records;
    int32_t vertexCount = 0;
    for (const Member& member : group) {
        // The index and the first vertex count only accepted records, so a skipped node leaves no
        // gap. For nodes with 4 vertices, no mesh and 3 vertices, the accepted ones get the
        // indexes 0 and 1 and start at the vertices 0 and 4.
        MergedObjectData record(*member.node, static_cast<int32_t>(records.size()), vertexCount, false, true);
        if (!record.originMesh) {
            m_listFilteredObject.push_back(member.node);
            continue;
        }
        if (HasColorArray(family)) {
            record.RetrieveColor(*member.node);
        } else if (HasLightingArrays(family)) {
            record.RetrieveCustomData(*member.node);
        }
        vertexCount += record._nVertNum;
        records.push_back(std::move(record));
    }
    // The code below takes shared values from the first record, so there must be one.
    if (records.empty()) {
        return;
    }

    Node* merged = Node::Create("merger");
    merged->Add<runtime::MeshFilter>()->SetSharedMesh(MergerMesh(records));
    auto* renderer = merged->Add<MeshRenderer>();
    // The material has to be on the renderer before `AddMergerScrip` runs, whose component writes
    // into it.
    renderer->SetSharedMaterial(MergerMaterial(*shader, records.front(), family));
    renderer->lightMapIndex = records.front()._nLightmapIndex;
    AddMergerScrip(*merged, records, family);
    m_listOutObject.push_back(merged);
}

}  // namespace LightQz
