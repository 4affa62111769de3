#include <algorithm>

#include "runtime/graphics/Renderer.h"

namespace runtime {

static const Described<SkinnedRenderer> describedSkinnedRenderer;

namespace {

/// Adds `a` x `weight`; the last row stays.
void Mix(Mat4& sum, const Mat4& a, float weight) {
    for (int column = 0; column < 4; ++column) {
        for (int row = 0; row < 3; ++row) {
            sum.m[row + 4 * column] += a.m[row + 4 * column] * weight;
        }
    }
}

Vec3 Turned(const Mat4& matrix, Vec3 direction) {
    const Vec3 turned = matrix.Direction(direction);
    const float length = Length(turned);
    return length > 0 ? turned / length : turned;
}

}  // namespace

Mat4 SkinnedRenderer::DrawMatrix() const {
    return Trs(Transform().Position(), Transform().Rotation(), {1, 1, 1});
}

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

void SkinnedRenderer::Pose(const Mesh& source, const std::vector<Mat4>& palette, Mesh& target) {
    // Kept from call to call: characters are posed each frame.
    static std::vector<Vec3>& positions = *new std::vector<Vec3>;
    static std::vector<Vec3>& normals = *new std::vector<Vec3>;
    static std::vector<Vec4>& tangents = *new std::vector<Vec4>;
    positions = source.Positions();
    normals = source.Normals();
    tangents = source.Tangents();

    const std::vector<BoneWeight>& weights = source.BoneWeights();
    const std::size_t bones = palette.size() - 1;
    for (std::size_t i = 0; i < positions.size(); ++i) {
        Mat4 blended;
        float sum = 0;
        if (i < weights.size()) {
            for (int k = 0; k < 4; ++k) {
                const float weight = weights[i].weights[k];
                const auto bone = static_cast<std::size_t>(weights[i].bones[k]);  // a negative one is far outside
                if (weight != 0 && bone < bones) {
                    Mix(blended, palette[bone], weight);
                    sum += weight;
                }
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
    target.SetPositions(positions);
    target.SetNormals(normals);
    target.SetTangents(tangents);
}

void SkinnedRenderer::Bake(Mesh& target) const {
    target.Clear();
    if (!mesh_) {
        return;
    }
    std::vector<Mat4> palette;
    FillPalette(palette);
    Pose(*mesh_, palette, target);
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
    FillPalette(palette_);
    const bool sameMesh = posed_ && posedSource_ == mesh_ && posedVersion_ == mesh_->Version();
    if (sameMesh && palette_ == posedPalette_) {
        return posed_.Get();
    }
    if (!posed_) {
        posed_ = Make<Mesh>();
        posed_->SetName(mesh_->Name());
    }
    if (sameMesh) {
        Pose(*mesh_, palette_, *posed_);
    } else {
        Bake(*posed_);
    }
    posedSource_ = mesh_;
    posedVersion_ = mesh_->Version();
    std::swap(posedPalette_, palette_);
    return posed_.Get();
}

Bounds SkinnedRenderer::LocalBounds() const {
    return posed_ ? posed_->Bounds() : mesh_ ? mesh_->Bounds() : Bounds();
}

void SkinnedRenderer::OnNodeDestroyed() {
    Destroy(posed_.Get());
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
