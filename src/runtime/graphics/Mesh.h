#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "runtime/core/Types.h"
#include "runtime/math/Shapes.h"

namespace runtime {

/// The bones that move a vertex, as places in the renderer's list, and how much each of them counts.
struct BoneWeight {
    std::array<int32_t, 4> bones{};
    std::array<float, 4> weights{};
    bool operator==(const BoneWeight&) const = default;
};

/// Triangles for the device. Channels may be set in any order and lengths; a missing one draws as white or zero.
/// The front of a triangle a, b, c is where (b-a)x(c-a) points.
class Mesh final : public Object {
public:
    enum class Kind { Sphere, Capsule, Cylinder, Cube, Plane, Quad };
    /// A shared mesh of a simple form, one unit in size (the plane 10 by 10, capsule and cylinder 2 high).
    static Mesh* Primitive(Kind kind);
    /// The same form as a mesh of the caller's own.
    static Mesh* NewPrimitive(Kind kind);

    // Reading gives what was set; take a copy to change it.
    const std::vector<Vec3>& Positions() const { return positions_; }
    const std::vector<Vec3>& Normals() const { return normals_; }
    const std::vector<Vec4>& Tangents() const { return tangents_; }
    const std::vector<Color>& Colors() const { return colors_; }
    const std::vector<Vec4>& Uvs(int set = 0) const { return uvs_.at(set).values; }
    int UvWidth(int set = 0) const { return uvs_.at(set).width; }  // 2 to 4
    const std::vector<BoneWeight>& BoneWeights() const { return boneWeights_; }
    const std::vector<Mat4>& BindPoses() const { return bindPoses_; }
    const std::vector<uint32_t>& Triangles() const { return triangles_; }

    /// All channels, bounds included.
    void CopyFrom(const Mesh& other);

    // A list that the caller keeps is copied into the memory that the mesh already has: for meshes that change each
    // frame.
    void SetPositions(std::vector<Vec3>&& positions);
    void SetPositions(const std::vector<Vec3>& positions);
    void SetNormals(std::vector<Vec3>&& normals);
    void SetNormals(const std::vector<Vec3>& normals);
    void SetTangents(std::vector<Vec4>&& tangents);
    void SetTangents(const std::vector<Vec4>& tangents);
    void SetColors(std::vector<Color>&& colors);
    void SetColors(const std::vector<Color>& colors);
    void SetUvs(int set, const std::vector<Vec4>& uvs, int width);
    void SetUvs(int set, std::span<const Vec2> uvs);
    void SetBoneWeights(std::vector<BoneWeight> weights);
    void SetBindPoses(std::vector<Mat4> poses);
    /// Indexes past the vertices draw nothing; that is logged once for the mesh.
    void SetTriangles(std::vector<uint32_t>&& triangles);
    void SetTriangles(const std::vector<uint32_t>& triangles);

    /// Follow the positions until set by hand, then stay until `RecalculateBounds` or `Clear`.
    const runtime::Bounds& Bounds() const;
    void SetBounds(const runtime::Bounds& bounds);
    void RecalculateBounds();
    void RecalculateNormals();

    int32_t VertexCount() const { return vertexCount_; }
    void Clear();
    /// Drops the channels once the device has them; vertex count and bounds stay. Later writes start afresh.
    void DropCpuCopy();
    bool HasCpuCopy() const { return hasCpuCopy_; }

    // For devices.
    /// The triangles whose corners all exist.
    const std::vector<uint32_t>& TrianglesToDraw() const;
    /// The device has its own copy of this version of the channels.
    void OnUploaded();

    /// Counts the changes, so that the device knows when to take the channels again.
    uint32_t Version() const { return version_; }
    mutable uint32_t handle = 0;

    static void Describe(TypeInfo<Mesh>& type);

private:
    friend class MeshFilter;

    struct UvSet {
        std::vector<Vec4> values;
        int width = 2;
    };

    void OnDestroyed() override;
    void Touch();
    void PositionsChanged();
    void ClearChannels();

    std::vector<Vec3> positions_;
    std::vector<Vec3> normals_;
    std::vector<Vec4> tangents_;
    std::vector<Color> colors_;
    std::array<UvSet, 4> uvs_;
    std::vector<BoneWeight> boneWeights_;
    std::vector<Mat4> bindPoses_;
    std::vector<uint32_t> triangles_;
    mutable std::vector<uint32_t> soundTriangles_;  // only when some of the others are not
    mutable runtime::Bounds bounds_;
    int32_t vertexCount_ = 0;
    int32_t owner_ = 0;  // the filter whose own copy it is
    uint32_t version_ = 1;
    mutable bool boundsStale_ = false;
    mutable bool unsoundLogged_ = false;
    bool boundsByHand_ = false;
    bool hasCpuCopy_ = true;
    bool channelsGone_ = false;
};

extern template const Type& TypeOf<Mesh>();

}  // namespace runtime
