/*
 * Converts bone poses into vertex positions once per late update. LateUpdate finds the sibling
 * components, has BuildMesh create the constant channels when the data is new, and then lets
 * WritePositions place the corners. Both walk the slots in the same order with four vertices each,
 * and must continue to agree on that.
 */
#include "runtime/skeleton/SkeletonRenderer.h"

#include <cmath>
#include <numbers>

#include "runtime/graphics/Renderer.h"
#include "runtime/skeleton/SkeletonAnimation.h"

namespace runtime {

static const Described<SkeletonRenderer> describedSkeletonRenderer;

void SkeletonRenderer::Describe(TypeInfo<SkeletonRenderer>& type) {
    type.Name("NativeEngine.SkeletonRenderer").Base<Behaviour>();
}

void SkeletonRenderer::OnNodeDestroyed() {
    Destroy(mesh_.Get());
}

void SkeletonRenderer::LateUpdate() {
    // The lookup repeats on each update until both components exist.
    if (!animation_ || !renderer_) {
        animation_ = GetNode().Get<SkeletonAnimation>();
        renderer_ = GetNode().Get<MeshRenderer>();
        if (!animation_ || !renderer_) {
            return;
        }
    }
    const SkeletonData& data = animation_->Data();
    if (!mesh_ || meshData_ != &data) {
        BuildMesh(data);
    }
    WritePositions(data);
    if (afterLateUpdate) {
        afterLateUpdate(*renderer_);
    }
}

void SkeletonRenderer::BuildMesh(const SkeletonData& data) {
    std::vector<Vec2> uvs;
    std::vector<Color> colors;
    std::vector<uint32_t> triangles;
    for (const SkeletonData::Slot& slot : data.slots) {
        const auto first = static_cast<uint32_t>(uvs.size());
        // Two triangles share the diagonal from the first to the third corner. The second slot
        // starts at vertex 4 and gets 4, 5, 6 and 4, 6, 7.
        triangles.insert(triangles.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
        uvs.insert(uvs.end(), slot.uvs.begin(), slot.uvs.end());
        colors.insert(colors.end(), slot.corners.size(), slot.color);
    }
    Destroy(mesh_.Get());
    mesh_ = Make<Mesh>();
    mesh_->SetName("Skeleton");
    mesh_->SetUvs(0, uvs);
    mesh_->SetColors(std::move(colors));
    mesh_->SetTriangles(std::move(triangles));
    // Normals and tangents are chosen only when the mesh is built, so changing these options later
    // does not alter an existing mesh.
    if (animation_->options.addNormals) {
        mesh_->SetNormals(std::vector<Vec3>(uvs.size(), {0, 0, -1}));
    }
    if (animation_->options.calculateTangents) {
        mesh_->SetTangents(std::vector<Vec4>(uvs.size(), {1, 0, 0, -1}));
    }
    GetNode().GetOrAdd<MeshFilter>()->SetSharedMesh(mesh_.Get());
    meshData_ = &data;
}

void SkeletonRenderer::WritePositions(const SkeletonData& data) {
    const SkeletonOptions& options = animation_->options;
    // Acts as the parent of bones without one. A flip negates an axis here and so mirrors the
    // whole skeleton.
    const BoneFrame node{{options.initialFlipX ? -1.0f : 1.0f, 0}, {0, options.initialFlipY ? -1.0f : 1.0f}, {}};
    const std::span<const BonePose> pose = animation_->Bones();
    frames_.resize(pose.size());
    for (std::size_t i = 0; i < pose.size(); ++i) {
        const BonePose& bone = pose[i];
        // Parents precede their children in the data, so the parent's frame is already computed
        // for this pose.
        const BoneFrame& parent = data.bones[i].parent >= 0 ? frames_[data.bones[i].parent] : node;
        const float angle = bone.rotation * (std::numbers::pi_v<float> / 180);
        const float cosine = std::cos(angle), sine = std::sin(angle);
        // Scale is part of the axes, so children inherit it. Under an unscaled root at the origin,
        // a bone at (0.2, 0.5) turned by 90 degrees gets axes (0, 1) and (-1, 0), and its corner
        // (0.3, 0.05) lands at (0.15, 0.8).
        frames_[i] = {parent.Direction(Vec2{cosine, sine} * bone.scaleX),
                      parent.Direction(Vec2{-sine, cosine} * bone.scaleY),
                      parent.origin + parent.Direction({bone.x, bone.y})};
    }

    Vec3* vertex = mesh_->EditPositions(4 * data.slots.size()).data();
    float z = 0;
    for (const SkeletonData::Slot& slot : data.slots) {
        const BoneFrame& frame = frames_[slot.bone];
        for (const Vec2 corner : slot.corners) {
            const Vec2 point = frame.origin + frame.Direction(corner);
            *vertex++ = {point.x, point.y, z};
        }
        // Spacing accumulates by slot: the first lies at 0, the third at twice zSpacing.
        z += options.zSpacing;
    }
}

}  // namespace runtime
