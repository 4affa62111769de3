#pragma once

#include <vector>

#include "runtime/core/Delegate.h"
#include "runtime/math/Vectors.h"
#include "runtime/scene/Component.h"

namespace runtime {

class Mesh;
class MeshRenderer;
class SkeletonAnimation;
struct SkeletonData;

/// Writes the pose of the node's `SkeletonAnimation` into a mesh with a quad for each slot, which the node's mesh
/// renderer draws. `SkeletonAnimation::Initialize` adds it.
class SkeletonRenderer final : public Behaviour {
public:
    void LateUpdate() override;
    /// Called after each late update, so that the owner can set values on the material.
    Delegate<void(MeshRenderer&)> afterLateUpdate;

    static void Describe(TypeInfo<SkeletonRenderer>& type);

private:
    /// The axes and the origin of a bone in the space of the node.
    struct BoneFrame {
        Vec2 x, y, origin;
        Vec2 Direction(Vec2 v) const { return x * v.x + y * v.y; }
    };

    void OnNodeDestroyed() override;
    /// Creates the mesh and fills the channels that do not change with the pose.
    void BuildMesh(const SkeletonData& data);
    void WritePositions(const SkeletonData& data);

    Ref<SkeletonAnimation> animation_;
    Ref<MeshRenderer> renderer_;
    Ref<Mesh> mesh_;
    const SkeletonData* meshData_ = nullptr;  // from which the mesh was built; it is only compared
    std::vector<BoneFrame> frames_;
};

}  // namespace runtime
