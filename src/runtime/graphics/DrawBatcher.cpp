/*
 * Combines successive draw items into fewer device calls without changing their order. Items that
 * agree in pass, values and lighting wait in `pending_` until one differs or the caller flushes.
 * They then go out as instances of one mesh, as one merged mesh in world space, or one by one.
 * `channels_` holds the kind of batch: 0 means instances, anything else is the set of vertex
 * channels to merge. Waiting items are held by address, so they must stay in place until the
 * flush. Merged meshes are kept in streams, whose indexes and texture coordinates are rebuilt only
 * when the source meshes change.
 */
#include "runtime/graphics/DrawBatcher.h"

#include <algorithm>
#include <cstring>

namespace runtime {
namespace {

int32_t LightMapIndex(const Renderer* renderer) {
    return renderer != nullptr ? renderer->lightMapIndex : -1;
}

/// Each mesh has its own area of a light map, which instances know, but a merged mesh does not.
bool HasLightMap(const DrawItem& item) {
    static const int32_t lightMapId = Shader::Id("_LightMap");
    // A light map can come from the renderer's index, the material or the item's overrides, and
    // one of them is enough.
    return LightMapIndex(item.renderer) >= 0 || item.material->Values().Find(lightMapId) != nullptr ||
           (item.overrides != nullptr && item.overrides->Find(lightMapId) != nullptr);
}

/// The channels of the item's mesh that a batch must copy, one bit each, or 0 if the mesh cannot be merged.
uint32_t ChannelsToMerge(const DrawItem& item, const ShaderPass& pass) {
    const Mesh& mesh = *item.mesh;
    const std::size_t count = mesh.Positions().size();
    if (!pass.mergeable || !item.bones.empty() || !mesh.HasCpuCopy() || count > DrawBatcher::kMaxMeshVertices ||
        mesh.Triangles().size() > DrawBatcher::kMaxMeshIndexes || (pass.lit && HasLightMap(item))) {
        return 0;
    }
    // Positions are always in the result, so a mesh that can be merged never yields 0.
    uint32_t channels = ChannelBit(MeshChannel::Positions);
    bool complete = true;
    const auto add = [&](MeshChannel channel, std::size_t size) {
        if (size != 0) {
            channels |= ChannelBit(channel);
            // Merged channels share one vertex index, so a channel must be absent or have one
            // value for each position. A mesh with 4 positions and 3 colours is refused.
            complete = complete && size == count;
        }
    };
    // Normals matter only to lit passes. Leaving them out otherwise lets meshes with and without
    // normals share a batch.
    add(MeshChannel::Normals, pass.lit ? mesh.Normals().size() : 0);
    add(MeshChannel::Colors, mesh.Colors().size());
    for (int set = 0; set < Mesh::kUvSets; ++set) {
        add(UvChannel(set), mesh.Uvs(set).size());
    }
    return complete ? channels : 0;
}

/// Compares everything but the area of the light map.
bool SameValues(const PropertyBlock& a, const PropertyBlock& b) {
    static const int32_t areaId = Shader::Id("_LightMapOffset");
    return std::ranges::equal(a.Entries(), b.Entries(), [](const auto& one, const auto& other) {
        // The area must be present in both blocks, but its value may differ, because DrawInstances
        // passes it along for each instance.
        return one.first == other.first && (one.first == areaId || one.second == other.second);
    });
}

bool SameMaterial(const Material& a, const Material& b) {
    // Separate materials with equal shader, values and keywords count as the same, so copies of a
    // material can still share a batch.
    return &a == &b || (a.Shader() == b.Shader() && SameValues(a.Values(), b.Values()) && a.Keywords() == b.Keywords());
}

bool SameOverrides(const PropertyBlock* a, const PropertyBlock* b) {
    // Stands in for a missing block, so that null and an empty block compare as equal.
    static const PropertyBlock& none = *new PropertyBlock;
    return a == b || SameValues(a != nullptr ? *a : none, b != nullptr ? *b : none);
}

DrawCall MakeCall(const DrawItem& item, const ShaderPass& pass, const LightSet* lights) {
    return {item.mesh,  item.material, &pass,  item.overrides, item.world,
            item.color, item.renderer, lights, item.bones,     {}};
}

/// Applies the affine matrix to each point.
void TransformPoints(const Mat4& matrix, std::span<const Vec3> points, Vec3* result) {
    using Four [[gnu::vector_size(16)]] = float;
    // The matrix is stored by columns, and the fourth column is the translation. With a scale of 2
    // and an offset of (10, 0, 0), the point (1, 2, 3) becomes (12, 4, 6).
    const auto column = [&m = matrix.m](int c) { return Four{m[4 * c], m[4 * c + 1], m[4 * c + 2], m[4 * c + 3]}; };
    const Four x = column(0), y = column(1), z = column(2), offset = column(3);
    const auto moved = [&](Vec3 point) { return x * point.x + y * point.y + z * point.z + offset; };
    // The fourth value that is stored with a point is overwritten by the next one.
    for (; points.size() > 1; points = points.subspan(1)) {
        const Four four = moved(points.front());
        std::memcpy(static_cast<void*>(result++), &four, sizeof(four));
    }
    // The last point has no successor to overwrite a fourth value, which would land behind the end
    // of the result, so just three are written.
    if (!points.empty()) {
        const Four four = moved(points.front());
        *result = {four[0], four[1], four[2]};
    }
}

}  // namespace

// One instanced call has a single mesh, colour and winding for all its instances, so these must
// agree. Equal bone counts let the bones be laid out in blocks of one size.
bool DrawBatcher::ShareMesh(const DrawItem& a, const DrawItem& b) {
    return a.mesh == b.mesh && a.bones.size() == b.bones.size() && a.color == b.color &&
           Mirrors(a.world) == Mirrors(b.world);
}

bool DrawBatcher::LookAlike(const DrawItem& a, const DrawItem& b) {
    return SameMaterial(*a.material, *b.material) && SameOverrides(a.overrides, b.overrides);
}

bool DrawBatcher::Continues(const DrawItem& item, const ShaderPass& pass, const LightSet* lights,
                            uint32_t channels) const {
    // The comparison is with the first item, because its material and overrides are the ones that
    // the batch is drawn with.
    const DrawItem& first = *pending_.front();
    // Comparing the channels also keeps instanced and merged batches apart. Merged ones may mix
    // meshes, while instanced ones need the same mesh.
    if (&pass != pass_ || channels != channels_ || (channels == 0 && !ShareMesh(item, first)) ||
        !LookAlike(item, first)) {
        return false;
    }
    // An unlit pass ignores lights. For a lit one, a null set equals an empty one.
    return !pass.lit || (LightMapIndex(item.renderer) == LightMapIndex(first.renderer) &&
                         (lights != nullptr ? lights->lights == lights_.lights : lights_.lights.empty()));
}

void DrawBatcher::Draw(const DrawItem& item, const ShaderPass& pass, const LightSet* lights, bool mayMerge) {
    // The matrices of renderers are affine, unlike those that `DrawMesh` may get.
    mayMerge = mayMerge && (item.renderer != nullptr || item.world.Row(3) == Vec4{0, 0, 0, 1});
    // Most batches repeat one mesh with the same values, such as the quad of a sprite.
    if (mayMerge && !pending_.empty() && channels_ != 0 && item.mesh == pending_.back()->mesh && &pass == pass_ &&
        !pass.lit && item.bones.empty() && item.material == pending_.back()->material &&
        item.overrides == pending_.back()->overrides) {
        // The previous item was accepted with this same mesh, pass and values, so no further
        // comparison is needed. Instanced batches are excluded above, because colour and mirroring
        // would have to be compared for them.
        pending_.push_back(&item);
        return;
    }
    mayMerge = mayMerge && item.mesh->Placement() == VertexPlacement::Stored;
    // A 0 here does not prevent batching. It makes the item a candidate for instancing.
    const uint32_t channels = mayMerge ? ChannelsToMerge(item, pass) : 0;
    // An item that cannot wait also ends the batch, since the items before it must reach the
    // device first.
    if (!pending_.empty() && !(mayMerge && Continues(item, pass, lights, channels))) {
        Flush();
    }
    if (!mayMerge) {
        GraphicsDevice::Current().Draw(MakeCall(item, pass, lights));
        return;
    }
    if (pending_.empty()) {
        pass_ = &pass;
        channels_ = channels;
        // The lights are copied, because the caller reuses its set for the next item.
        lights_.lights.clear();
        if (lights != nullptr) {
            lights_ = *lights;
        }
    }
    pending_.push_back(&item);
}

void DrawBatcher::Flush() {
    // The list must be emptied even if the device throws, because its pointers are valid only during this frame.
    struct Reset {
        std::vector<const DrawItem*>& pending;
        ~Reset() { pending.clear(); }
    } reset{pending_};

    if (pending_.empty()) {
        return;
    }
    GraphicsDevice& device = GraphicsDevice::Current();
    const LightSet* lights = pass_->lit ? &lights_ : nullptr;
    // A single skinned mesh is an instance, too. Otherwise the device would have to compile a second program for it.
    if (channels_ == 0 && (pending_.size() > 1 || !pending_.front()->bones.empty())) {
        DrawCall call = MakeCall(*pending_.front(), *pass_, lights);
        DrawInstances(call);
        return;
    }
    // Below this count the items are drawn separately, without filling a stream.
    if (pending_.size() >= kMinMeshes) {
        if (nextStream_ == streams_.size()) {
            streams_.emplace_back();
        }
        // Each merged batch takes the next stream. If that stream last held the same meshes in the
        // same order, FillSources can be skipped.
        Stream& stream = streams_[nextStream_++];
        FillStream(stream);
        DrawCall call = MakeCall(*pending_.front(), *pass_, lights);
        call.mesh = stream.mesh.Get();
        // The merged positions are already in world space, so the first item's matrix must not be
        // applied again.
        call.world = kIdentity;
        device.Draw(call);
        return;
    }
    for (const DrawItem* item : pending_) {
        device.Draw(MakeCall(*item, *pass_, lights));
    }
}

void DrawBatcher::DrawInstances(DrawCall& call) {
    instances_.clear();
    bones_.clear();
    for (const DrawItem* item : pending_) {
        instances_.push_back({item->world, MakeCall(*item, *pass_, nullptr).LightMapScaleOffset()});
        // The bones of all instances follow one another. With 20 bones each, those of the second
        // instance begin at index 20.
        bones_.insert(bones_.end(), item->bones.begin(), item->bones.end());
    }
    call.instances = instances_;
    call.bones = bones_;
    GraphicsDevice::Current().Draw(call);
}

void DrawBatcher::FillStream(Stream& stream) {
    if (!stream.mesh) {
        stream.mesh = Make<Mesh>();
        stream.mesh->SetName("Batch");
        // An empty list differs in size from any batch, which forces FillSources to run for a new
        // mesh.
        stream.sources.clear();
    }
    const bool coloredMeshes = (channels_ & ChannelBit(MeshChannel::Colors)) != 0;
    bool anyColor = false;
    std::size_t vertexCount = 0;
    for (const DrawItem* item : pending_) {
        // One item that is not white makes the whole batch store colours. If all are white, none
        // are stored.
        anyColor = anyColor || item->color != kWhite;
        vertexCount += item->mesh->Positions().size();
    }
    positions_.resize(vertexCount);
    normals_.resize(channels_ & ChannelBit(MeshChannel::Normals) ? vertexCount : 0);
    colors_.resize(anyColor && !coloredMeshes ? vertexCount : 0);

    // Is compared before the resize below, which would make the sizes equal.
    bool sameSources = stream.sources.size() == pending_.size();
    stream.sources.resize(pending_.size());
    std::size_t first = 0;
    for (std::size_t i = 0; i < pending_.size(); ++i) {
        const Mesh& mesh = *pending_[i]->mesh;
        const Mat4& world = pending_[i]->world;
        const std::size_t count = mesh.Positions().size();
        TransformPoints(world, mesh.Positions(), positions_.data() + first);
        if (!normals_.empty()) {
            // Under uneven scaling the world matrix would tilt normals off their surface, so they
            // get a matrix of their own.
            const Mat4 turn = NormalMatrix(world);
            std::ranges::transform(mesh.Normals(), normals_.begin() + first,
                                   [&turn](Vec3 normal) { return turn.Direction(normal); });
        }
        if (!colors_.empty()) {
            std::fill_n(colors_.begin() + first, count, pending_[i]->color);
        }
        // Holds what the copied data depends on, including mirroring, which changes the index
        // order. The channels need no place in it: colours and texture coordinates follow from the
        // mesh, and normals are set each time.
        const Source source{mesh.Id(), mesh.Version(), Mirrors(world)};
        sameSources = sameSources && stream.sources[i] == source;
        stream.sources[i] = source;
        first += count;
    }
    stream.mesh->SetPositions(std::move(positions_));
    stream.mesh->SetNormals(std::move(normals_));
    // Colours that belong to the meshes are left to FillSources and must not be overwritten here.
    if (!coloredMeshes) {
        stream.mesh->SetColors(std::move(colors_));
    }
    if (!sameSources) {
        FillSources(stream, vertexCount);
    }
}

/// Copies what does not depend on the matrices and colours of the items.
void DrawBatcher::FillSources(Stream& stream, std::size_t vertexCount) {
    const auto sizeOf = [&](MeshChannel channel) { return channels_ & ChannelBit(channel) ? vertexCount : 0; };
    colors_.resize(sizeOf(MeshChannel::Colors));
    for (int set = 0; set < Mesh::kUvSets; ++set) {
        uvs_[set].resize(sizeOf(UvChannel(set)));
    }
    std::size_t indexCount = 0;
    for (const DrawItem* item : pending_) {
        indexCount += item->mesh->TrianglesToDraw().size();
    }
    triangles_.resize(indexCount);

    // The index of the current mesh's first vertex in the merged mesh. After a mesh with 4
    // vertices, index 2 of the next mesh becomes 6.
    uint32_t first = 0;
    uint32_t* index = triangles_.data();
    for (std::size_t i = 0; i < pending_.size(); ++i) {
        const Mesh& mesh = *pending_[i]->mesh;
        if (!colors_.empty()) {
            std::ranges::copy(mesh.Colors(), colors_.begin() + first);
        }
        for (int set = 0; set < Mesh::kUvSets; ++set) {
            if (!uvs_[set].empty()) {
                std::ranges::copy(mesh.Uvs(set), uvs_[set].begin() + first);
            }
        }
        // The device swaps front and back for a mirroring matrix. In a batch the winding must do that.
        const std::size_t swap = stream.sources[i].mirrored ? 1 : 0;
        const std::vector<uint32_t>& triangles = mesh.TrianglesToDraw();
        // For a mirrored item whose vertices start at 4, the triangle 0, 1, 2 becomes 5, 4, 6.
        for (std::size_t corner = 0; corner < triangles.size(); corner += 3) {
            *index++ = first + triangles[corner + swap];
            *index++ = first + triangles[corner + 1 - swap];
            *index++ = first + triangles[corner + 2];
        }
        first += static_cast<uint32_t>(mesh.Positions().size());
    }
    // If the meshes have no colours, FillStream has already set those of the items, and an empty
    // list would replace them.
    if (!colors_.empty()) {
        stream.mesh->SetColors(std::move(colors_));
    }
    for (int set = 0; set < Mesh::kUvSets; ++set) {
        // Empty sets are passed on too, so that the stream does not keep coordinates from an
        // earlier batch.
        stream.mesh->SetUvs(set, std::move(uvs_[set]), 4);
    }
    stream.mesh->SetTriangles(std::move(triangles_));
}

}  // namespace runtime
