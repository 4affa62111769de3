/*
 * Carries placements between skeleton bones and scene nodes after an animation step. A bone
 * component adds itself to its utility when it starts, and the utility subscribes to the
 * `SkeletonAnimation` on its own node; without one there, its bones are not synchronized.
 * Depending on the mode, the pose is written to the node or the node's values are written into the
 * pose.
 */
#include "runtime/skeleton/SkeletonUtility.h"

#include "runtime/core/Log.h"
#include "runtime/scene/Node.h"
#include "runtime/scene/Transform.h"
#include "runtime/skeleton/SkeletonAnimation.h"

namespace runtime {

static const Described<SkeletonUtility> describedSkeletonUtility;
static const Described<SkeletonUtilityBone> describedSkeletonUtilityBone;

void SkeletonUtility::Describe(TypeInfo<SkeletonUtility>& type) {
    type.Name("NativeEngine.SkeletonUtility").Base<Behaviour>();
}

void SkeletonUtility::Start() {
    if (auto* animation = GetNode().Get<SkeletonAnimation>()) {
        animation->afterStep.Add(Bind<&SkeletonUtility::UpdateBones>(this));
    }
}

void SkeletonUtility::UpdateBones(SkeletonAnimation& animation) {
    if (!ActiveAndEnabled()) {
        return;
    }
    for (const Ref<SkeletonUtilityBone>& bone : bones_) {
        // Disabled bones stay in the list, so they take part again once they are enabled.
        if (bone && bone->ActiveAndEnabled()) {
            bone->Synchronize(animation);
        }
    }
}

void SkeletonUtilityBone::Describe(TypeInfo<SkeletonUtilityBone>& type) {
    type.Name("NativeEngine.SkeletonUtilityBone")
        .Base<Behaviour>()
        .Field("skeletonUtility", &SkeletonUtilityBone::skeletonUtility)
        .Field("boneName", &SkeletonUtilityBone::boneName)
        .Field("mode", &SkeletonUtilityBone::mode)
        .Field("position", &SkeletonUtilityBone::position)
        .Field("rotation", &SkeletonUtilityBone::rotation)
        .Field("scale", &SkeletonUtilityBone::scale)
        .Field("zPosition", &SkeletonUtilityBone::zPosition);
}

void SkeletonUtilityBone::Start() {
    if (skeletonUtility) {
        skeletonUtility->bones_.emplace_back(this);
    }
}

void SkeletonUtilityBone::Synchronize(SkeletonAnimation& animation) {
    const SkeletonData& data = animation.Data();
    // A failed lookup is stored too, so neither the search nor the error repeats at every step
    // until `Reset`.
    if (bone_ == kUnbound) {
        bone_ = data.FindBone(boneName);
        if (bone_ < 0 && animation.valid()) {
            Log::Error("The 2D skeleton of " + animation.Name() + " has no bone " + boneName);
        }
    }
    // The index is kept between steps, so it is checked against the data of this step.
    if (bone_ < 0 || bone_ >= std::ssize(data.bones)) {
        return;
    }
    // The node of a root bone carries the flips of the skeleton.
    const bool isRoot = data.bones[bone_].parent < 0;
    // Each factor is its own inverse, so the same ones serve both directions. With only the x
    // flip, a root rotation of 30 becomes -30; with both flips it stays 30.
    const float flipX = isRoot && animation.options.initialFlipX ? -1.0f : 1.0f;
    const float flipY = isRoot && animation.options.initialFlipY ? -1.0f : 1.0f;
    BonePose& pose = animation.Bones()[bone_];
    runtime::Transform& node = Transform();

    if (mode == Mode::Override) {
        // Channels that are not tied keep the value they already have in the pose.
        if (position) {
            pose.x = node.LocalPosition().x * flipX;
            pose.y = node.LocalPosition().y * flipY;
        }
        if (rotation) {
            pose.rotation = node.LocalEuler().z * flipX * flipY;
        }
        if (scale) {
            pose.scaleX = node.LocalScale().x * flipX;
            pose.scaleY = node.LocalScale().y * flipY;
        }
        return;
    }
    if (position) {
        node.SetLocalPosition({pose.x * flipX, pose.y * flipY, zPosition ? 0 : node.LocalPosition().z});
    }
    if (rotation) {
        // Any rotation of the node about x or y is reset to 0 here.
        node.SetLocalEuler({0, 0, pose.rotation * flipX * flipY});
    }
    if (scale) {
        node.SetLocalScale({pose.scaleX * flipX, pose.scaleY * flipY, 1});
    }
}

}  // namespace runtime
