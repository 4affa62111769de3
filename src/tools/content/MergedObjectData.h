#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/graphics/Renderer.h"

namespace LightQz {

/// What one node contributes to a merged mesh: its geometry, ready to be appended, and its material's values.
/// `StaticMeshMerger` makes one for each node of a group.
class MergedObjectData {
public:
    /// Takes the node's geometry. Unless it is skinned, that is converted to world space and numbered from
    /// `nVerticesStart`. A node without a mesh is logged and leaves `originMesh` null.
    MergedObjectData(runtime::Node& node, int32_t nIndex, int32_t nVerticesStart, bool bObjSkinned, bool bLightmaped);

    // These do nothing for a node without a renderer.
    void RetrieveColor(const runtime::Node& node);
    /// Takes the five lighting values of the foliage shaders.
    void RetrieveCustomData(const runtime::Node& node);
    void RetrieveBone(const runtime::Node& node);

    // These read the material of `originRenderer`, and throw NullReferenceError if there is none.
    void RetriveTexture();
    void RetriveTexture2();
    runtime::Vec4 RetrieveVector(std::string_view property) const;
    float RetrieveFloat(std::string_view property) const;

    void ConverUV(std::vector<runtime::Vec2> values) { uv = std::move(values); }
    void ConverUV2Skinned(std::vector<runtime::Vec2> values) { uv2 = std::move(values); }
    void ConvertColor(std::vector<runtime::Color> values) { color = std::move(values); }

    std::string _strObjName;
    int32_t _nMergeID = 0;  // the node's index within the merged mesh
    int32_t _nVertNum = 0;
    int32_t _nTrianglesNum = 0;  // the number of indexes
    int32_t nStratPoint = 0;     // the index of its first vertex in the merged mesh
    bool bSkinned = false;
    runtime::Vec4 _vLightmapOffset;
    int32_t _nLightmapIndex = 0;

    runtime::Color _vColor;
    runtime::Ref<runtime::Texture2D> _texture, _texture2;
    runtime::Vec4 _vLightingColor, _vShadowColor, _vRotX;
    float _fShadowIntensity = 0, _fAmbientIntensity = 0;

    std::vector<runtime::Vec3> vertices, normals;
    std::vector<runtime::Vec2> uv, uv2, uv3;  // texture, light map, and `_nMergeID` twice
    std::vector<runtime::Color> color;
    std::vector<uint32_t> triangles;
    std::vector<std::string> boneNames;
    std::vector<runtime::BoneWeight> boneWeight;
    std::vector<runtime::Mat4> binePoses;

    runtime::Ref<runtime::Renderer> originRenderer;
    runtime::Ref<runtime::Mesh> originMesh;
    runtime::Ref<runtime::Transform> originTrans;

protected:
    /// Takes the node's channels as they are.
    MergedObjectData(runtime::Node& node, int32_t nIndex, int32_t nVerticesStart, bool bObjSkinned);

    runtime::Material& OriginMaterial() const;
    void MoveVerticesToWorld();
    /// Shifts the triangles by `nStratPoint` and fills `uv3`.
    void NumberVertices();

private:
    void ConverUV2();
};

/// The same for a node of an effect, whose placement and material values are kept so that they can be animated.
class MergedEffectObjectData final : public MergedObjectData {
public:
    /// With both flags set, the node's local rotation is reset and stays so. Throws NullReferenceError if the node has
    /// no material.
    MergedEffectObjectData(runtime::Node& node, int32_t nIndex, int32_t nVerticesStart, bool worldPosition,
                           bool billBoard);

    void ConvertPosition() { _vPosition = originTrans->Position(); }
    bool HaveTextureTwo() const { return bHaveTexTwo; }

    runtime::Vec3 _vLocalTrans, _vLocalRot, _vLocalSca;
    runtime::Quat _qLocalRot;
    runtime::Mat4 _mTransMatrix;
    runtime::Vec4 _vUVTrans, _vUV2Trans, _vTintColor;
    runtime::Vec3 _vPosition, _vScrollSpeed;
    float _fMultiplier = 2;
    int32_t _nRenderQueue = 3000;
    bool _bVisible = true;
    bool bWorldPosition, bBillBoard;
    bool bHaveTexTwo = false;

private:
    void ConvertLocalMatrix();
    void ConvertMaterialValues();
};

}  // namespace LightQz
