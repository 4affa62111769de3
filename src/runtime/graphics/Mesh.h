#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "runtime/core/Types.h"
#include "runtime/math/Shapes.h"

namespace runtime {

/// The bones that move a vertex, as indexes into the renderer's bone list, and the weight of each.
struct BoneWeight {
    std::array<int32_t, 4> bones{};
    std::array<float, 4> weights{};
    bool operator==(const BoneWeight&) const = default;
};

/// The arrays of a mesh that a device uploads. The value of a vertex channel is its attribute location in shaders;
/// `Bones` has two, for the indexes and the weights.
enum class MeshChannel : uint32_t { Positions, Normals, Tangents, Colors, Uv0, Uv1, Uv2, Uv3, Bones, Triangles };
constexpr uint32_t kMeshChannelCount = 10;
constexpr MeshChannel UvChannel(int set) {
    return static_cast<MeshChannel>(static_cast<int>(MeshChannel::Uv0) + set);
}
constexpr uint32_t ChannelBit(MeshChannel channel) {
    return 1U << static_cast<uint32_t>(channel);
}

/// How the vertices of a mesh get their positions. Except for `Stored`, the device computes world positions and uvs
/// from the other channels and from material properties, before the program of any shader runs. The geometry is
/// described in gl/shaders/ribbon.glsl and gl/shaders/link_lines.glsl.
enum class VertexPlacement : uint8_t { Stored, Ribbon, Bolt, Beam };

/// A triangle list with its vertex channels, as renderers draw it. Channels may be set in any order and with any
/// length; a missing channel draws as white or zero. The front of a triangle a, b, c faces along (b-a)x(c-a).
///
/// To refill a mesh every frame, pass vectors that you keep: they are copied into the mesh's existing storage, and only
/// channels whose content differs are uploaded again. A vector that is moved in receives the old storage of its
/// channel.
class Mesh final : public Object {
public:
    static constexpr int kUvSets = 4;

    enum class Kind { Sphere, Capsule, Cylinder, Cube, Plane, Quad };
    /// The shared mesh of a primitive. It is one unit in size; the plane is 10 by 10, capsule and cylinder are 2 high.
    static Mesh* Primitive(Kind kind);
    /// A new mesh of that primitive, which the caller may change.
    static Mesh* NewPrimitive(Kind kind);

    const std::vector<Vec3>& Positions() const { return positions_; }
    const std::vector<Vec3>& Normals() const { return normals_; }
    const std::vector<Vec4>& Tangents() const { return tangents_; }
    const std::vector<Color>& Colors() const { return colors_; }
    const std::vector<Vec4>& Uvs(int set = 0) const { return uvs_.at(set); }
    /// The number of components in use, from 2 to 4.
    int UvWidth(int set = 0) const { return uvWidths_.at(set); }
    const std::vector<BoneWeight>& BoneWeights() const { return boneWeights_; }
    const std::vector<Mat4>& BindPoses() const { return bindPoses_; }
    const std::vector<uint32_t>& Triangles() const { return triangles_; }

    /// Copies all channels and the bounds.
    void CopyFrom(const Mesh& other);

    void SetPositions(std::vector<Vec3>&& positions);
    void SetPositions(const std::vector<Vec3>& positions);
    void SetNormals(std::vector<Vec3>&& normals);
    void SetNormals(const std::vector<Vec3>& normals);
    void SetTangents(std::vector<Vec4>&& tangents);
    void SetTangents(const std::vector<Vec4>& tangents);
    void SetColors(std::vector<Color>&& colors);
    void SetColors(const std::vector<Color>& colors);
    void SetUvs(int set, std::vector<Vec4>&& uvs, int width);
    void SetUvs(int set, const std::vector<Vec4>& uvs, int width);
    void SetUvs(int set, std::span<const Vec2> uvs);
    void SetBoneWeights(std::vector<BoneWeight> weights);
    void SetBindPoses(std::vector<Mat4> poses);
    /// Triangles with an index beyond the vertices are not drawn, which is logged once for the mesh.
    void SetTriangles(std::vector<uint32_t>&& triangles);
    void SetTriangles(const std::vector<uint32_t>& triangles);

    // For large meshes that change every frame. Each resizes a channel, marks it as changed and returns its storage,
    // which keeps the old content and must be filled before any other use of the mesh.
    std::span<Vec3> EditPositions(std::size_t count);
    std::span<Color> EditColors(std::size_t count);
    std::span<Vec4> EditUvs(int set, std::size_t count, int width);
    std::span<uint32_t> EditTriangles(std::size_t indexCount);

    /// The bounds follow the positions. After `SetBounds` they stay fixed until `RecalculateBounds` or `Clear`.
    const runtime::Bounds& Bounds() const {
        if (boundsStale_) {
            ComputeBounds();
        }
        return bounds_;
    }
    void SetBounds(const runtime::Bounds& bounds);
    void RecalculateBounds();

    VertexPlacement Placement() const { return placement_; }
    void SetPlacement(VertexPlacement placement) { placement_ = placement; }

    int32_t VertexCount() const { return vertexCount_; }
    /// Empties all channels and keeps their storage for the next fill.
    void Clear();
    /// Frees the channels as soon as the device has uploaded them. Vertex count and bounds stay readable. A write after
    /// that starts from an empty mesh.
    void DropCpuCopy();
    /// Cancels `DropCpuCopy`, unless the channels have already been freed.
    void KeepCpuCopy() { hasCpuCopy_ = !channelsFreed_; }
    bool HasCpuCopy() const { return hasCpuCopy_; }
    /// Increases whenever the content changes.
    uint32_t Version() const { return version_; }

    // The following members are for devices.
    /// The triangles whose three indexes are all valid.
    const std::vector<uint32_t>& TrianglesToDraw() const { return trianglesValid_ ? triangles_ : CheckTriangles(); }
    /// The content of a channel. For the triangles it is that of `TrianglesToDraw`.
    std::span<const std::byte> Bytes(MeshChannel channel) const;
    /// Returns the `ChannelBit`s of the channels that changed since the last call.
    uint32_t TakeChanged() { return std::exchange(changed_, 0); }
    /// Reports that the device has a copy of the current content.
    void OnUploaded();
    /// Called when another device is installed, which must upload everything again.
    void ForgetHandle();
    /// The device's handle for this mesh, or 0 before the first upload.
    uint32_t handle = 0;

    static void Describe(TypeInfo<Mesh>& type);

private:
    friend class MeshFilter;

    static constexpr uint32_t kAllChannels = (1U << kMeshChannelCount) - 1;

    void OnDestroyed() override;
    void MarkChanged(uint32_t channels);
    template <class T, class Values>
    bool Assign(MeshChannel channel, std::vector<T>& target, Values&& values);
    template <class T>
    std::span<T> Edit(MeshChannel channel, std::vector<T>& target, std::size_t count);
    void PositionsChanged();
    void ComputeBounds() const;
    void SetUvWidth(int set, int width);
    const std::vector<uint32_t>& CheckTriangles() const;

    // What every draw reads comes first, so that it shares few cache lines.
    uint32_t version_ = 1;
    uint32_t changed_ = kAllChannels;
    int32_t vertexCount_ = 0;
    bool hasCpuCopy_ = true;
    bool channelsFreed_ = false;
    mutable bool trianglesValid_ = true;  // False if they are invalid or have not been checked since they changed.
    mutable bool boundsStale_ = false;
    VertexPlacement placement_ = VertexPlacement::Stored;
    std::vector<Vec3> positions_;
    std::vector<Color> colors_;
    std::vector<uint32_t> triangles_;
    std::array<std::vector<Vec4>, kUvSets> uvs_;
    std::vector<Vec3> normals_;
    std::vector<Vec4> tangents_;
    std::array<int, kUvSets> uvWidths_{2, 2, 2, 2};
    std::vector<BoneWeight> boneWeights_;
    std::vector<Mat4> bindPoses_;
    mutable std::vector<uint32_t> validTriangles_;  // Filled only if some triangles are invalid.
    mutable runtime::Bounds bounds_;
    int32_t owner_ = 0;  // The id of the filter whose own copy this is.
    mutable bool invalidTrianglesLogged_ = false;
    bool boundsFixed_ = false;
};

extern template const Type& TypeOf<Mesh>();

}  // namespace runtime
