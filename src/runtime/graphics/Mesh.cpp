#include "runtime/graphics/Mesh.h"

#include <algorithm>

#include "runtime/core/Log.h"
#include "runtime/graphics/Graphics.h"

namespace runtime {

template const Type& TypeOf<Mesh>();
static const Described<Mesh> describedMesh;

void Mesh::Touch() {
    ++version_;
    if (!hasCpuCopy_) {
        hasCpuCopy_ = true;
        if (channelsGone_) {
            channelsGone_ = false;
            vertexCount_ = 0;
        }
    }
}

void Mesh::PositionsChanged() {
    vertexCount_ = static_cast<int32_t>(positions_.size());
    boundsStale_ = !boundsByHand_;
}

void Mesh::SetPositions(std::vector<Vec3>&& positions) {
    Touch();
    positions_ = std::move(positions);
    PositionsChanged();
}

void Mesh::SetPositions(const std::vector<Vec3>& positions) {
    Touch();
    positions_ = positions;
    PositionsChanged();
}

void Mesh::SetNormals(std::vector<Vec3>&& normals) {
    Touch();
    normals_ = std::move(normals);
}

void Mesh::SetNormals(const std::vector<Vec3>& normals) {
    Touch();
    normals_ = normals;
}

void Mesh::SetTangents(std::vector<Vec4>&& tangents) {
    Touch();
    tangents_ = std::move(tangents);
}

void Mesh::SetTangents(const std::vector<Vec4>& tangents) {
    Touch();
    tangents_ = tangents;
}

void Mesh::SetColors(std::vector<Color>&& colors) {
    Touch();
    colors_ = std::move(colors);
}

void Mesh::SetColors(const std::vector<Color>& colors) {
    Touch();
    colors_ = colors;
}

void Mesh::SetUvs(int set, const std::vector<Vec4>& uvs, int width) {
    if (width < 2 || width > 4) {
        throw ArgumentError("Texture coordinates have 2 to 4 components!");
    }
    UvSet& target = uvs_.at(set);
    Touch();
    target.values = uvs;
    target.width = width;
}

void Mesh::SetUvs(int set, std::span<const Vec2> uvs) {
    UvSet& target = uvs_.at(set);
    Touch();
    target.width = 2;
    target.values.resize(uvs.size());
    std::ranges::transform(uvs, target.values.begin(), [](Vec2 uv) { return Vec4{uv.x, uv.y, 0, 0}; });
}

void Mesh::SetBoneWeights(std::vector<BoneWeight> weights) {
    Touch();
    boneWeights_ = std::move(weights);
}

void Mesh::SetBindPoses(std::vector<Mat4> poses) {
    Touch();
    bindPoses_ = std::move(poses);
}

void Mesh::SetTriangles(std::vector<uint32_t>&& triangles) {
    Touch();
    triangles_ = std::move(triangles);
}

void Mesh::SetTriangles(const std::vector<uint32_t>& triangles) {
    Touch();
    triangles_ = triangles;
}

void Mesh::CopyFrom(const Mesh& other) {
    Touch();
    positions_ = other.positions_;
    normals_ = other.normals_;
    tangents_ = other.tangents_;
    colors_ = other.colors_;
    uvs_ = other.uvs_;
    boneWeights_ = other.boneWeights_;
    bindPoses_ = other.bindPoses_;
    triangles_ = other.triangles_;
    vertexCount_ = other.vertexCount_;
    bounds_ = other.Bounds();
    boundsByHand_ = other.boundsByHand_;
    boundsStale_ = false;
}

const std::vector<uint32_t>& Mesh::TrianglesToDraw() const {
    const auto corners = static_cast<uint32_t>(positions_.size());
    const auto exists = [corners](uint32_t index) { return index < corners; };
    if (triangles_.size() % 3 == 0 && std::ranges::all_of(triangles_, exists)) {
        return triangles_;
    }
    if (!unsoundLogged_) {
        unsoundLogged_ = true;
        Log::Error("The mesh \"" + Name() + "\" has triangles beyond its " + std::to_string(corners) + " vertices!");
    }
    soundTriangles_.clear();
    for (std::size_t i = 0; i + 2 < triangles_.size(); i += 3) {
        if (exists(triangles_[i]) && exists(triangles_[i + 1]) && exists(triangles_[i + 2])) {
            soundTriangles_.insert(soundTriangles_.end(), {triangles_[i], triangles_[i + 1], triangles_[i + 2]});
        }
    }
    return soundTriangles_;
}

const Bounds& Mesh::Bounds() const {
    if (boundsStale_) {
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
    return bounds_;
}

void Mesh::SetBounds(const runtime::Bounds& bounds) {
    bounds_ = bounds;
    boundsByHand_ = true;
    boundsStale_ = false;
}

void Mesh::RecalculateBounds() {
    boundsByHand_ = false;
    boundsStale_ = !channelsGone_;
}

void Mesh::RecalculateNormals() {
    std::vector<Vec3> normals(positions_.size());
    const std::vector<uint32_t>& triangles = TrianglesToDraw();
    for (std::size_t i = 0; i + 2 < triangles.size(); i += 3) {
        const uint32_t a = triangles[i], b = triangles[i + 1], c = triangles[i + 2];
        // Its length is twice the triangle's area: larger ones count more.
        const Vec3 normal = Cross(positions_[b] - positions_[a], positions_[c] - positions_[a]);
        normals[a] += normal;
        normals[b] += normal;
        normals[c] += normal;
    }
    for (Vec3& normal : normals) {
        const float length = Length(normal);  // may be far below what `Normalize` takes for a direction
        normal = length > 0 ? normal / length : Vec3();
    }
    SetNormals(std::move(normals));
}

void Mesh::ClearChannels() {
    // Swapped, so that the memory goes, too.
    std::vector<Vec3>().swap(positions_);
    std::vector<Vec3>().swap(normals_);
    std::vector<Vec4>().swap(tangents_);
    std::vector<Color>().swap(colors_);
    uvs_ = {};
    std::vector<BoneWeight>().swap(boneWeights_);
    std::vector<Mat4>().swap(bindPoses_);
    std::vector<uint32_t>().swap(triangles_);
    std::vector<uint32_t>().swap(soundTriangles_);
}

void Mesh::Clear() {
    Touch();
    ClearChannels();
    vertexCount_ = 0;
    bounds_ = {};
    boundsByHand_ = false;
    boundsStale_ = false;
}

void Mesh::DropCpuCopy() {
    hasCpuCopy_ = false;
}

void Mesh::OnUploaded() {
    if (!hasCpuCopy_ && !channelsGone_) {
        Bounds();
        ClearChannels();
        channelsGone_ = true;
    }
}

void Mesh::OnDestroyed() {
    if (handle != 0) {
        GraphicsDevice::Current().DropMesh(handle);
        handle = 0;
    }
}

void Mesh::Describe(TypeInfo<Mesh>& type) {
    type.Name("NativeEngine.Mesh").Property("name", &Mesh::Name, &Mesh::SetName);
}

}  // namespace runtime
