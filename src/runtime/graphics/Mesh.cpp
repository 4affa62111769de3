/*
 * Holds the vertex and index arrays of a mesh and records which of them a device must upload
 * again. Setters compare new content with the old and do nothing if it is equal, while the `Edit`
 * methods and the bone setters count as a change without comparing. Both ways lead to
 * `MarkChanged`, which raises the version, collects channel bits for `TakeChanged` and voids the
 * triangle check. Bounds and drawable triangles are worked out late, when something asks for them,
 * and are kept in mutable members. After `DropCpuCopy`, the next `OnUploaded` frees the arrays,
 * and a later write starts again from an empty mesh.
 */
#include "runtime/graphics/Mesh.h"

#include <algorithm>
#include <cstring>

#include "runtime/core/Log.h"
#include "runtime/graphics/Graphics.h"

namespace runtime {

// The header declares this instantiation extern, so code that includes it links to the one made
// here.
template const Type& TypeOf<Mesh>();
static const Described<Mesh> describedMesh;

// Collects failures in a mask over whole blocks and checks the remainder one by one. With 100
// indexes, two blocks of 48 are scanned and 4 indexes are left for the last line. An empty list
// passes.
static bool AllIndexesBelow(std::span<const uint32_t> indexes, uint32_t count) {
    // The compiler vectorises a loop of fixed length without an early exit.
    constexpr std::size_t kBlock = 48;
    uint32_t beyond = 0;
    for (; indexes.size() >= kBlock; indexes = indexes.subspan(kBlock)) {
        for (std::size_t i = 0; i < kBlock; ++i) {
            beyond |= indexes[i] >= count ? ~0U : 0;
        }
    }
    return beyond == 0 && std::ranges::all_of(indexes, [count](uint32_t index) { return index < count; });
}

// Call this for each write. It also cancels a pending `DropCpuCopy`, since the new content has not
// been uploaded yet.
void Mesh::MarkChanged(uint32_t channels) {
    ++version_;
    hasCpuCopy_ = true;
    // The arrays were freed, so the channels that this write does not fill are now empty. Marking
    // them all keeps the device from combining its old copies with the new content.
    if (channelsFreed_) {
        channelsFreed_ = false;
        vertexCount_ = 0;
        channels = kAllChannels;
    }
    changed_ |= channels;
    if (channels & ChannelBit(MeshChannel::Triangles)) {
        trianglesValid_ = false;
    }
}

/// Returns false if the channel already has this content. Comparing is far cheaper than uploading, and it usually
/// stops at the first element if the content differs.
template <class T, class Values>
bool Mesh::Assign(MeshChannel channel, std::vector<T>& target, Values&& values) {
    // The comparison is by bytes: 0 and -0 differ, and a NaN equals itself if its bits match.
    // Without a CPU copy it is skipped, because the write must then go through `MarkChanged` even
    // for equal content. The test for empty keeps null pointers away from memcmp.
    if (hasCpuCopy_ && target.size() == values.size() &&
        (target.empty() || std::memcmp(target.data(), values.data(), target.size() * sizeof(T)) == 0)) {
        return false;
    }
    MarkChanged(ChannelBit(channel));
    // `Values` is a plain vector type only if the caller passed an rvalue. For an lvalue it is a
    // const reference, and the assignment copies into the storage that `target` already has.
    if constexpr (std::is_same_v<Values, std::vector<T>>) {
        target.swap(values);  // The caller may use the old storage for the next fill.
    } else {
        target = values;
    }
    return true;
}

// Runs after `positions_` has its new size. If the count stays the same, the triangle check
// remains valid, as it depends on the count and not on the coordinates.
void Mesh::PositionsChanged() {
    const auto count = static_cast<int32_t>(positions_.size());
    if (count != vertexCount_) {
        MarkChanged(kAllChannels);  // The count decides how channels are padded and which triangles are valid.
        vertexCount_ = count;
    }
    // Only a flag is set here, so several writes before the next `Bounds` call cost one
    // computation.
    boundsStale_ = !boundsFixed_;
}

void Mesh::SetPositions(std::vector<Vec3>&& positions) {
    if (Assign(MeshChannel::Positions, positions_, std::move(positions))) {
        PositionsChanged();
    }
}

void Mesh::SetPositions(const std::vector<Vec3>& positions) {
    if (Assign(MeshChannel::Positions, positions_, positions)) {
        PositionsChanged();
    }
}

void Mesh::SetNormals(std::vector<Vec3>&& normals) {
    Assign(MeshChannel::Normals, normals_, std::move(normals));
}

void Mesh::SetNormals(const std::vector<Vec3>& normals) {
    Assign(MeshChannel::Normals, normals_, normals);
}

void Mesh::SetTangents(std::vector<Vec4>&& tangents) {
    Assign(MeshChannel::Tangents, tangents_, std::move(tangents));
}

void Mesh::SetTangents(const std::vector<Vec4>& tangents) {
    Assign(MeshChannel::Tangents, tangents_, tangents);
}

void Mesh::SetColors(std::vector<Color>&& colors) {
    Assign(MeshChannel::Colors, colors_, std::move(colors));
}

void Mesh::SetColors(const std::vector<Color>& colors) {
    Assign(MeshChannel::Colors, colors_, colors);
}

void Mesh::SetTriangles(std::vector<uint32_t>&& triangles) {
    Assign(MeshChannel::Triangles, triangles_, std::move(triangles));
}

void Mesh::SetTriangles(const std::vector<uint32_t>& triangles) {
    Assign(MeshChannel::Triangles, triangles_, triangles);
}

void Mesh::SetUvWidth(int set, int width) {
    if (width < 2 || width > 4) {
        throw ArgumentError("Texture coordinates have 2 to 4 components!");
    }
    // `at` throws for a set outside 0 to 3. The callers run this first and may then index `uvs_`
    // without a check.
    uvWidths_.at(set) = width;
}

void Mesh::SetUvs(int set, std::vector<Vec4>&& uvs, int width) {
    SetUvWidth(set, width);
    Assign(UvChannel(set), uvs_[set], std::move(uvs));
}

void Mesh::SetUvs(int set, const std::vector<Vec4>& uvs, int width) {
    SetUvWidth(set, width);
    Assign(UvChannel(set), uvs_[set], uvs);
}

// Widens each pair with zeros, so {0.25, 0.5} is stored as {0.25, 0.5, 0, 0}. The comparison
// applies the same widening to the input and needs no temporary vector.
void Mesh::SetUvs(int set, std::span<const Vec2> uvs) {
    uvWidths_.at(set) = 2;
    std::vector<Vec4>& target = uvs_[set];
    const auto widen = [](Vec2 uv) { return Vec4{uv.x, uv.y, 0, 0}; };
    if (hasCpuCopy_ && std::ranges::equal(target, uvs, {}, {}, widen)) {
        return;
    }
    MarkChanged(ChannelBit(UvChannel(set)));
    target.resize(uvs.size());
    std::ranges::transform(uvs, target.begin(), widen);
}

template <class T>
std::span<T> Mesh::Edit(MeshChannel channel, std::vector<T>& target, std::size_t count) {
    // The new content is not known yet, so the channel counts as changed even if the caller writes
    // the same values again.
    MarkChanged(ChannelBit(channel));
    target.resize(count);
    return target;
}

std::span<Vec3> Mesh::EditPositions(std::size_t count) {
    Edit(MeshChannel::Positions, positions_, count);
    // This marks the bounds as stale before the caller has filled the span. Calling `Bounds` too
    // early would compute and keep the bounds of the old content.
    PositionsChanged();
    return positions_;
}

std::span<Color> Mesh::EditColors(std::size_t count) {
    return Edit(MeshChannel::Colors, colors_, count);
}

std::span<Vec4> Mesh::EditUvs(int set, std::size_t count, int width) {
    SetUvWidth(set, width);
    return Edit(UvChannel(set), uvs_[set], count);
}

std::span<uint32_t> Mesh::EditTriangles(std::size_t indexCount) {
    return Edit(MeshChannel::Triangles, triangles_, indexCount);
}

void Mesh::SetBoneWeights(std::vector<BoneWeight> weights) {
    MarkChanged(ChannelBit(MeshChannel::Bones));
    boneWeights_ = std::move(weights);
}

void Mesh::SetBindPoses(std::vector<Mat4> poses) {
    // Bind poses have no channel bit. Passing 0 raises the version without asking for an upload,
    // unless the arrays had been freed.
    MarkChanged(0);
    bindPoses_ = std::move(poses);
}

void Mesh::CopyFrom(const Mesh& other) {
    MarkChanged(kAllChannels);
    positions_ = other.positions_;
    normals_ = other.normals_;
    tangents_ = other.tangents_;
    colors_ = other.colors_;
    uvs_ = other.uvs_;
    uvWidths_ = other.uvWidths_;
    boneWeights_ = other.boneWeights_;
    bindPoses_ = other.bindPoses_;
    triangles_ = other.triangles_;
    vertexCount_ = other.vertexCount_;
    placement_ = other.placement_;
    // `Bounds()` first brings the other mesh's bounds up to date, so the copy is not stale. The
    // handle and the version remain this mesh's own.
    bounds_ = other.Bounds();
    boundsFixed_ = other.boundsFixed_;
    boundsStale_ = false;
}

// Returns `triangles_` itself if it is valid, otherwise a filtered copy. In the second case
// `trianglesValid_` stays false, so each later call filters again and refills the vector that was
// returned before.
const std::vector<uint32_t>& Mesh::CheckTriangles() const {
    const auto count = static_cast<uint32_t>(positions_.size());
    const auto exists = [count](uint32_t index) { return index < count; };
    if (triangles_.size() % 3 == 0 && AllIndexesBelow(triangles_, count)) {
        trianglesValid_ = true;
        return triangles_;
    }
    if (!invalidTrianglesLogged_) {
        invalidTrianglesLogged_ = true;
        Log::Error("The mesh \"" + Name() + "\" has triangles beyond its " + std::to_string(count) + " vertices!");
    }
    validTriangles_.clear();
    // With 4 vertices, the indexes 0 1 2 0 2 9 leave only 0 1 2. One or two indexes left over at
    // the end are dropped by the loop's condition.
    for (std::size_t i = 0; i + 2 < triangles_.size(); i += 3) {
        if (exists(triangles_[i]) && exists(triangles_[i + 1]) && exists(triangles_[i + 2])) {
            validTriangles_.insert(validTriangles_.end(), {triangles_[i], triangles_[i + 1], triangles_[i + 2]});
        }
    }
    return validTriangles_;
}

// The span points into the mesh's own storage, so it is valid only until that channel is written
// or freed.
std::span<const std::byte> Mesh::Bytes(MeshChannel channel) const {
    const auto bytes = [](const auto& values) { return std::as_bytes(std::span(values)); };
    switch (channel) {
        case MeshChannel::Positions: return bytes(positions_);
        case MeshChannel::Normals: return bytes(normals_);
        case MeshChannel::Tangents: return bytes(tangents_);
        case MeshChannel::Colors: return bytes(colors_);
        case MeshChannel::Uv0: return bytes(uvs_[0]);
        case MeshChannel::Uv1: return bytes(uvs_[1]);
        case MeshChannel::Uv2: return bytes(uvs_[2]);
        case MeshChannel::Uv3: return bytes(uvs_[3]);
        case MeshChannel::Bones: return bytes(boneWeights_);
        case MeshChannel::Triangles: return bytes(TrianglesToDraw());
    }
    return {};
}

void Mesh::ComputeBounds() const {
    boundsStale_ = false;
    bounds_ = {};
    if (!positions_.empty()) {
        Vec3 min = positions_.front();
        Vec3 max = min;
        for (const Vec3 position : positions_) {
            min = Min(min, position);
            max = Max(max, position);
        }
        bounds_ = runtime::Bounds::FromMinMax(min, max);
    }
}

// Does not go through `MarkChanged`: neither the version nor the channel bits change.
void Mesh::SetBounds(const runtime::Bounds& bounds) {
    bounds_ = bounds;
    boundsFixed_ = true;
    boundsStale_ = false;
}

void Mesh::RecalculateBounds() {
    boundsFixed_ = false;
    // Once the positions are freed there is nothing to compute from, so the last bounds are kept.
    boundsStale_ = !channelsFreed_;
}

void Mesh::Clear() {
    // The placement is not reset, and the vectors keep their capacity.
    MarkChanged(kAllChannels);
    positions_.clear();
    normals_.clear();
    tangents_.clear();
    colors_.clear();
    for (std::vector<Vec4>& uvs : uvs_) {
        uvs.clear();
    }
    uvWidths_.fill(2);
    boneWeights_.clear();
    bindPoses_.clear();
    triangles_.clear();
    vertexCount_ = 0;
    bounds_ = {};
    boundsFixed_ = false;
    boundsStale_ = false;
}

void Mesh::DropCpuCopy() {
    // Nothing is freed yet; `OnUploaded` does that, provided that no write comes in between.
    hasCpuCopy_ = false;
}

void Mesh::OnUploaded() {
    if (hasCpuCopy_ || channelsFreed_) {
        return;
    }
    Bounds();  // They must be computed while the positions still exist.
    // Assigns new empty objects, because `clear` would keep the memory.
    const auto release = [](auto&... channels) { ((channels = std::remove_reference_t<decltype(channels)>()), ...); };
    release(positions_, normals_, tangents_, colors_, uvs_, boneWeights_, bindPoses_, triangles_, validTriangles_);
    channelsFreed_ = true;
}

void Mesh::ForgetHandle() {
    // The handle belongs to the former device, so it is forgotten without a call to `DropMesh`.
    handle = 0;
    changed_ = kAllChannels;
}

void Mesh::OnDestroyed() {
    // Without a handle there is nothing to drop, and no device is asked for.
    if (handle != 0) {
        GraphicsDevice::Current().DropMesh(handle);
        handle = 0;
    }
}

void Mesh::Describe(TypeInfo<Mesh>& type) {
    type.Name("NativeEngine.Mesh").Property("name", &Mesh::Name, &Mesh::SetName);
}

}  // namespace runtime
