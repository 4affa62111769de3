#include "tools/content/MergedObjectData.h"

#include <utility>

#include "kernel/core/LDebug.h"
#include "runtime/core/Required.h"

namespace LightQz {

using runtime::Material;
using runtime::Node;
using runtime::Shader;
using runtime::Vec2;
using runtime::Vec3;
using runtime::Vec4;

namespace {

std::vector<Vec2> UvPairsOf(const runtime::Mesh& mesh, int set) {
    std::vector<Vec2> pairs;
    pairs.reserve(mesh.Uvs(set).size());
    for (const Vec4& value : mesh.Uvs(set)) {
        pairs.push_back({value.x, value.y});
    }
    return pairs;
}

const Material* SharedMaterialOf(const Node& node) {
    const auto* renderer = node.Get<runtime::Renderer>();
    return renderer != nullptr ? renderer->SharedMaterial() : nullptr;
}

}  // namespace

MergedObjectData::MergedObjectData(Node& node, int32_t nIndex, int32_t nVerticesStart, bool bObjSkinned)
    : _strObjName(node.Name()),
      _nMergeID(nIndex),
      nStratPoint(nVerticesStart),
      bSkinned(bObjSkinned),
      originTrans(&node.Transform()) {
    const runtime::Mesh* mesh = nullptr;
    if (!bSkinned) {
        originRenderer = node.Get<runtime::MeshRenderer>();
        const auto* filter = node.Get<runtime::MeshFilter>();
        mesh = (originMesh = filter != nullptr ? filter->SharedMesh() : nullptr).Get();
    } else if (auto* skinned = node.Get<runtime::SkinnedRenderer>()) {
        originRenderer = skinned;
        mesh = (originMesh = skinned->SharedMesh()).Get();
    }
    // A mesh that has freed its channels would vanish from the merged one.
    if (mesh == nullptr || std::ssize(mesh->Positions()) != mesh->VertexCount()) {
        originMesh = nullptr;
        LDebug::Error("the mesh is null , sceneNode.name = " + _strObjName);
        return;
    }
    vertices = mesh->Positions();
    triangles = mesh->TrianglesToDraw();
    uv = UvPairsOf(*mesh, 0);
    uv2 = UvPairsOf(*mesh, 1);
    _nVertNum = static_cast<int32_t>(vertices.size());
    _nTrianglesNum = static_cast<int32_t>(triangles.size());
}

MergedObjectData::MergedObjectData(Node& node, int32_t nIndex, int32_t nVerticesStart, bool bObjSkinned,
                                   bool bLightmaped)
    : MergedObjectData(node, nIndex, nVerticesStart, bObjSkinned) {
    if (!originMesh) {
        return;
    }
    if (bLightmaped && originRenderer) {
        _vLightmapOffset = originRenderer->lightMapScaleOffset;
        _nLightmapIndex = originRenderer->lightMapIndex;
    }
    normals = originMesh->Normals();
    if (bSkinned) {
        boneWeight = originMesh->BoneWeights();
        binePoses = originMesh->BindPoses();
        return;
    }
    MoveVerticesToWorld();
    normals.resize(vertices.size());
    for (Vec3& normal : normals) {
        normal = originTrans->DirectionToWorld(normal);
    }
    NumberVertices();
    ConverUV2();
}

void MergedObjectData::MoveVerticesToWorld() {
    const runtime::Mat4& world = originTrans->World();
    for (Vec3& vertex : vertices) {
        vertex = world.AffinePoint(vertex);
    }
    // A mirrored node would otherwise show its back faces, since the merged node is not mirrored.
    if (Mirrors(world)) {
        for (std::size_t i = 0; i + 2 < triangles.size(); i += 3) {
            std::swap(triangles[i + 1], triangles[i + 2]);
        }
    }
}

void MergedObjectData::NumberVertices() {
    for (uint32_t& index : triangles) {
        index += static_cast<uint32_t>(nStratPoint);
    }
    const auto id = static_cast<float>(_nMergeID);
    uv3.assign(vertices.size(), {id, id});
}

void MergedObjectData::ConverUV2() {
    if (uv2.size() < vertices.size()) {
        uv2.assign(vertices.size(), {});
        return;
    }
    uv2.resize(vertices.size());
    for (Vec2& value : uv2) {
        value = {value.x * _vLightmapOffset.x + _vLightmapOffset.z, value.y * _vLightmapOffset.y + _vLightmapOffset.w};
    }
}

void MergedObjectData::RetrieveColor(const Node& node) {
    if (const Material* material = SharedMaterialOf(node)) {
        _vColor = material->Color();
    }
}

void MergedObjectData::RetrieveCustomData(const Node& node) {
    if (const Material* material = SharedMaterialOf(node)) {
        _vLightingColor = material->Vector(Shader::Id("_lightingColor"));
        _vShadowColor = material->Vector(Shader::Id("_shadowColor"));
        _vRotX = material->Vector(Shader::Id("_rotX"));
        _fShadowIntensity = material->Float(Shader::Id("_shadowColorIntensity"));
        _fAmbientIntensity = material->Float(Shader::Id("_ambientColorIntensity"));
    }
}

void MergedObjectData::RetrieveBone(const Node& node) {
    if (const auto* skinned = node.Get<runtime::SkinnedRenderer>()) {
        boneNames.clear();
        for (const runtime::Ref<runtime::Transform>& bone : skinned->bones) {
            boneNames.push_back(bone ? bone->Name() : "");
        }
    }
}

Material& MergedObjectData::OriginMaterial() const {
    return runtime::Required(originRenderer->SharedMaterial());
}

void MergedObjectData::RetriveTexture() {
    _texture = dynamic_cast<runtime::Texture2D*>(OriginMaterial().MainTexture());
}

void MergedObjectData::RetriveTexture2() {
    _texture2 = dynamic_cast<runtime::Texture2D*>(OriginMaterial().GetTexture(Shader::Id("_Texture2")));
}

Vec4 MergedObjectData::RetrieveVector(std::string_view property) const {
    return OriginMaterial().Vector(Shader::Id(property));
}

float MergedObjectData::RetrieveFloat(std::string_view property) const {
    return OriginMaterial().Float(Shader::Id(property));
}

MergedEffectObjectData::MergedEffectObjectData(Node& node, int32_t nIndex, int32_t nVerticesStart, bool worldPosition,
                                               bool billBoard)
    : MergedObjectData(node, nIndex, nVerticesStart, false), bWorldPosition(worldPosition), bBillBoard(billBoard) {
    _bVisible = originRenderer && originRenderer->Enabled() && node.Active();
    ConvertLocalMatrix();
    ConvertMaterialValues();
    if (!originMesh) {
        return;
    }
    if (bWorldPosition) {
        if (bBillBoard) {
            originTrans->SetLocalRotation(runtime::kNoRotation);
        }
        MoveVerticesToWorld();
    }
    NumberVertices();
    color = originMesh->Colors();
}

void MergedEffectObjectData::ConvertLocalMatrix() {
    _vLocalTrans = originTrans->LocalPosition();
    _qLocalRot = originTrans->LocalRotation();
    _vLocalRot = originTrans->LocalEuler();
    _vLocalSca = originTrans->LocalScale();
    _mTransMatrix = Trs(_vLocalTrans, _qLocalRot, _vLocalSca);
}

void MergedEffectObjectData::ConvertMaterialValues() {
    const Material& material = OriginMaterial();
    const auto has = [&material](std::string_view property) { return material.Has(Shader::Id(property)); };
    _vUVTrans = RetrieveVector("_MainTex_ST");
    _vTintColor = RetrieveVector(has("_TintColor") ? "_TintColor" : "_Color");
    if (has("_Scroll_X_Y_2X_2Y")) {
        const Vec4 scroll = RetrieveVector("_Scroll_X_Y_2X_2Y");
        _vScrollSpeed = {scroll.x, scroll.y, scroll.z};
    }
    if (has("_MMultiplier")) {
        _fMultiplier = RetrieveFloat("_MMultiplier");
    }
    _nRenderQueue = material.Queue();
    RetriveTexture();
    bHaveTexTwo = has("_Texture2");
    if (bHaveTexTwo) {
        _vUV2Trans = RetrieveVector("_Texture2_ST");
        RetriveTexture2();
    }
}

}  // namespace LightQz
