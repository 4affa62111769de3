#include "runtime/graphics/DrawBatcher.h"

#include <algorithm>

namespace runtime {
namespace {

/// The channels of the call's mesh that a batch must copy, one bit each, or 0 if the call cannot be merged.
uint32_t ChannelsToMerge(const DrawCall& call) {
    const Mesh& mesh = *call.mesh;
    const std::size_t count = mesh.Positions().size();
    if (!call.pass->mergeable || !call.bones.empty() || mesh.Placement() != VertexPlacement::Stored ||
        !mesh.HasCpuCopy() || count > DrawBatcher::kMaxMeshVertices ||
        mesh.Triangles().size() > DrawBatcher::kMaxMeshIndexes || call.world.Row(3) != Vec4{0, 0, 0, 1}) {
        return 0;
    }
    uint32_t channels = ChannelBit(MeshChannel::Positions);
    bool complete = true;
    const auto add = [&](MeshChannel channel, std::size_t size) {
        if (size != 0) {
            channels |= ChannelBit(channel);
            complete = complete && size == count;
        }
    };
    add(MeshChannel::Normals, call.pass->lit ? mesh.Normals().size() : 0);
    add(MeshChannel::Colors, mesh.Colors().size());
    for (int set = 0; set < Mesh::kUvSets; ++set) {
        add(UvChannel(set), mesh.Uvs(set).size());
    }
    return complete ? channels : 0;
}

bool SameOverrides(const PropertyBlock* a, const PropertyBlock* b) {
    return a != nullptr && b != nullptr ? a == b || *a == *b
                                        : (a == nullptr || a->Empty()) && (b == nullptr || b->Empty());
}

bool SameLightMap(const Renderer* a, const Renderer* b) {
    const auto index = [](const Renderer* renderer) { return renderer != nullptr ? renderer->lightMapIndex : -1; };
    return index(a) == index(b) && (index(a) < 0 || a->lightMapScaleOffset == b->lightMapScaleOffset);
}

}  // namespace

bool DrawBatcher::SharesState(const DrawCall& call) const {
    if (call.material != state_.material || call.pass != state_.pass ||
        !SameOverrides(call.overrides, state_.overrides)) {
        return false;
    }
    if (!call.pass->lit) {
        return true;
    }
    return SameLightMap(call.renderer, state_.renderer) &&
           (call.lights != nullptr ? call.lights->lights == lights_.lights : lights_.lights.empty());
}

void DrawBatcher::Add(const DrawCall& call) {
    const uint32_t channels = ChannelsToMerge(call);
    if (!pending_.empty() && (channels != channels_ || !SharesState(call))) {
        Flush();
    }
    if (channels == 0) {
        GraphicsDevice::Current().Draw(call);
        return;
    }
    if (pending_.empty()) {
        state_ = call;
        channels_ = channels;
        anyColor_ = false;
        vertexCount_ = indexCount_ = 0;
        lights_.lights.clear();
        if (call.lights != nullptr) {
            lights_ = *call.lights;
            state_.lights = &lights_;
        }
    }
    pending_.push_back({call.mesh, call.renderer, call.world, call.color});
    anyColor_ = anyColor_ || call.color != kWhite;
    vertexCount_ += call.mesh->Positions().size();
    indexCount_ += call.mesh->TrianglesToDraw().size();
}

void DrawBatcher::Flush() {
    // The list must be emptied even if the device throws, because its pointers are valid only during this frame.
    struct Reset {
        std::vector<Pending>& pending;
        ~Reset() { pending.clear(); }
    } reset{pending_};

    GraphicsDevice& device = GraphicsDevice::Current();
    DrawCall call = state_;
    if (pending_.size() >= kMinMeshes) {
        FillStream();
        call.mesh = stream_.Get();
        call.world = kIdentity;
        device.Draw(call);
        return;
    }
    for (const Pending& one : pending_) {
        call.mesh = one.mesh;
        call.renderer = one.renderer;
        call.world = one.world;
        call.color = one.color;
        device.Draw(call);
    }
}

void DrawBatcher::FillStream() {
    const auto sizeOf = [this](MeshChannel channel) { return channels_ & ChannelBit(channel) ? vertexCount_ : 0; };
    positions_.resize(vertexCount_);
    normals_.resize(sizeOf(MeshChannel::Normals));
    colors_.resize(anyColor_ ? vertexCount_ : sizeOf(MeshChannel::Colors));
    for (int set = 0; set < Mesh::kUvSets; ++set) {
        uvs_[set].resize(sizeOf(UvChannel(set)));
    }
    triangles_.resize(indexCount_);

    uint32_t first = 0;
    uint32_t* index = triangles_.data();
    for (const Pending& one : pending_) {
        const Mesh& mesh = *one.mesh;
        const Mat4 world = one.world;
        std::ranges::transform(mesh.Positions(), positions_.begin() + first,
                               [&world](Vec3 position) { return world.AffinePoint(position); });
        if (!normals_.empty()) {
            const Mat4 turn = NormalMatrix(world);
            std::ranges::transform(mesh.Normals(), normals_.begin() + first,
                                   [&turn](Vec3 normal) { return turn.Direction(normal); });
        }
        if (!mesh.Colors().empty()) {
            std::ranges::copy(mesh.Colors(), colors_.begin() + first);
        } else if (anyColor_) {
            std::fill_n(colors_.begin() + first, mesh.Positions().size(), one.color);
        }
        for (int set = 0; set < Mesh::kUvSets; ++set) {
            if (!uvs_[set].empty()) {
                std::ranges::copy(mesh.Uvs(set), uvs_[set].begin() + first);
            }
        }
        // The device swaps front and back for a mirroring matrix. In a batch the winding must do that.
        const std::size_t swap = Mirrors(world) ? 1 : 0;
        const std::vector<uint32_t>& triangles = mesh.TrianglesToDraw();
        for (std::size_t i = 0; i < triangles.size(); i += 3) {
            *index++ = first + triangles[i + swap];
            *index++ = first + triangles[i + 1 - swap];
            *index++ = first + triangles[i + 2];
        }
        first += static_cast<uint32_t>(mesh.Positions().size());
    }

    if (!stream_) {
        stream_ = Make<Mesh>();
        stream_->SetName("Batch");
    }
    stream_->SetPositions(positions_);
    stream_->SetNormals(normals_);
    stream_->SetColors(colors_);
    for (int set = 0; set < Mesh::kUvSets; ++set) {
        stream_->SetUvs(set, uvs_[set], 4);
    }
    stream_->SetTriangles(triangles_);
}

}  // namespace runtime
