/*
 * Poses a mesh by its bones. `FillPalette` turns the current bone transforms into one matrix per
 * bone plus a last one for vertices that no bone moves, all relative to `DrawMatrix`. For drawing,
 * `MeshToDraw` stores this palette in `palette_`, from where `FillDrawItem` passes it on and
 * `LocalBounds` reads it, so both see the pose of the latest `MeshToDraw`. `Bake` fills a palette
 * of its own and applies it to the vertices on the CPU.
 */
#include <optional>

#include "runtime/graphics/DrawItem.h"
#include "runtime/graphics/Renderer.h"

namespace runtime {

static const Described<SkinnedRenderer> describedSkinnedRenderer;

namespace {

/// Adds `a` x `weight`; the last row stays.
void Mix(Mat4& sum, const Mat4& a, float weight) {
    // Matrices are stored by columns: row 1 of column 3, a part of the translation, is m[13].
    for (int column = 0; column < 4; ++column) {
        for (int row = 0; row < 3; ++row) {
            sum.m[row + 4 * column] += a.m[row + 4 * column] * weight;
        }
    }
}

// Blending and scaling change the length of a direction, so it is made a unit vector again. A zero
// vector is returned as it is, to avoid dividing by zero.
Vec3 Turned(const Mat4& matrix, Vec3 direction) {
    const Vec3 turned = matrix.Direction(direction);
    const float length = Length(turned);
    return length > 0 ? turned / length : turned;
}

/// Whether the entry `k` of a vertex's weights refers to one of the bones. skin.glsl applies the same rule.
bool Moves(const BoneWeight& weight, int k, std::size_t bones) {
    return weight.weights[k] != 0 && weight.bones[k] >= 0 && static_cast<std::size_t>(weight.bones[k]) < bones;
}

// The palette must hold at least its last matrix, which serves the vertices without a usable
// weight. The channels are copies, so `source` stays in its bind pose.
void Deform(const Mesh& source, const std::vector<Mat4>& palette, Mesh& target) {
    std::vector<Vec3> positions = source.Positions();
    std::vector<Vec3> normals = source.Normals();
    std::vector<Vec4> tangents = source.Tangents();
    const std::vector<BoneWeight>& weights = source.BoneWeights();
    for (std::size_t i = 0; i < positions.size(); ++i) {
        Mat4 blended;
        float sum = 0;
        for (int k = 0; k < 4 && i < weights.size(); ++k) {
            // The last matrix is not a bone, hence the `- 1`. An index that points at it is
            // ignored like any other index out of range.
            if (Moves(weights[i], k, palette.size() - 1)) {
                Mix(blended, palette[weights[i].bones[k]], weights[i].weights[k]);
                sum += weights[i].weights[k];
            }
        }
        const Mat4& matrix = sum > 0 ? blended : palette.back();
        positions[i] = matrix.AffinePoint(positions[i]);
        if (i < normals.size()) {
            normals[i] = Turned(matrix, normals[i]);
        }
        if (i < tangents.size()) {
            const Vec3 turned = Turned(matrix, {tangents[i].x, tangents[i].y, tangents[i].z});
            tangents[i] = {turned.x, turned.y, turned.z, tangents[i].w};
        }
    }
    target.SetPositions(std::move(positions));
    target.SetNormals(std::move(normals));
    target.SetTangents(std::move(tangents));
}

}  // namespace

// Leaves out the scale of the node, which `FillPalette` puts into the palette instead. For an
// unparented node scaled by 2, `toNode * World()` is just that scale of 2, so the product with the
// draw matrix is the full transform again.
Mat4 SkinnedRenderer::DrawMatrix() const {
    return Trs(Transform().Position(), Transform().Rotation(), {1, 1, 1});
}

// Needs a mesh. The result has `bones.size() + 1` entries in the order of `bones`. An empty bone
// slot moves its vertices with the node, and a bone beyond the end of the bind poses is used as if
// its bind pose were the identity.
void SkinnedRenderer::FillPalette(std::vector<Mat4>& palette) const {
    const Mat4 toNode = Inverse(DrawMatrix());
    const Mat4 unbound = toNode * Transform().World();
    const std::vector<Mat4>& bindPoses = mesh_->BindPoses();
    palette.clear();
    for (std::size_t i = 0; i < bones.size(); ++i) {
        const runtime::Transform* bone = bones[i].Get();
        palette.push_back(bone == nullptr        ? unbound
                          : i < bindPoses.size() ? toNode * (bone->World() * bindPoses[i])
                                                 : toNode * bone->World());
    }
    palette.push_back(unbound);
}

// The vertices come out relative to `DrawMatrix`, with the node's scale already applied. `target`
// must not be the renderer's own mesh, since it is cleared before the source is read. Without a
// mesh it stays empty.
void SkinnedRenderer::Bake(Mesh& target) const {
    target.Clear();
    if (!mesh_) {
        return;
    }
    std::vector<Mat4> palette;
    FillPalette(palette);
    Deform(*mesh_, palette, target);
    target.SetColors(mesh_->Colors());
    for (int set = 0; set < 4; ++set) {
        target.SetUvs(set, mesh_->Uvs(set), mesh_->UvWidth(set));
    }
    target.SetTriangles(mesh_->Triangles());
}

Mesh* SkinnedRenderer::MeshToDraw() {
    if (!mesh_) {
        return nullptr;
    }
    mesh_->KeepCpuCopy();  // `Bake` and the palette read the channels after they have been uploaded.
    // Moving bones does not require a new measurement, as the boxes are kept in the space of the
    // unposed mesh. Another mesh, a changed mesh or a different number of bones does.
    if (measuredId_ != mesh_->Id() || measuredVersion_ != mesh_->Version() || palette_.size() != bones.size() + 1) {
        MeasureBones();
    }
    FillPalette(palette_);
    return mesh_.Get();
}

void SkinnedRenderer::FillDrawItem(DrawItem& item) {
    Renderer::FillDrawItem(item);
    item.bones = palette_;
}

// Collects for each bone a box around the unposed vertices that it moves, with an additional last
// box for the unbound ones. A vertex goes into the box of each of its bones: its posed position is
// a weighted mean of what those bones make of it, so with weights that add up to 1 it lies within
// the union of the posed boxes.
void SkinnedRenderer::MeasureBones() {
    std::vector<std::optional<runtime::Bounds>> boxes(bones.size() + 1);
    const std::vector<BoneWeight>& weights = mesh_->BoneWeights();
    const std::vector<Vec3>& positions = mesh_->Positions();
    for (std::size_t i = 0; i < positions.size(); ++i) {
        const auto include = [point = positions[i]](std::optional<runtime::Bounds>& box) {
            // The first point starts the box, so that the origin is not included by accident.
            box = box.value_or(runtime::Bounds{point, {}});
            box->Include(point);
        };
        bool bound = false;
        for (int k = 0; k < 4 && i < weights.size(); ++k) {
            if (Moves(weights[i], k, bones.size())) {
                include(boxes[weights[i].bones[k]]);
                bound = true;
            }
        }
        if (!bound) {
            include(boxes.back());
        }
    }
    boneBoxes_.clear();
    for (std::size_t i = 0; i < boxes.size(); ++i) {
        if (boxes[i]) {
            boneBoxes_.push_back({i, *boxes[i]});
        }
    }
    measuredId_ = mesh_->Id();
    measuredVersion_ = mesh_->Version();
}

// Moves the few boxes by the palette instead of posing every vertex. Until the current mesh has
// been measured there is no matching palette, and the bounds of the unposed mesh are returned.
Bounds SkinnedRenderer::LocalBounds() const {
    if (!mesh_ || measuredId_ != mesh_->Id() || boneBoxes_.empty()) {
        return mesh_ ? mesh_->Bounds() : Bounds();
    }
    const auto posed = [this](const BoneBox& one) { return Transformed(palette_[one.bone], one.box); };
    Bounds all = posed(boneBoxes_.front());
    for (const BoneBox& one : std::span(boneBoxes_).subspan(1)) {
        all.Include(posed(one));
    }
    return all;
}

void SkinnedRenderer::Describe(TypeInfo<SkinnedRenderer>& type) {
    type.Name("NativeEngine.SkinnedMeshRenderer")
        .Base<Renderer>()
        .Field("sharedMesh", &SkinnedRenderer::mesh_)
        .Field("bones", &SkinnedRenderer::bones)
        .Field("rootBone", &SkinnedRenderer::rootBone)
        .Field("localBounds", &SkinnedRenderer::localBounds);
}

}  // namespace runtime
