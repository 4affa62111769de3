#pragma once

#include <string>
#include <vector>

#include "runtime/scene/Component.h"

namespace runtime {

class SkeletonAnimation;
class SkeletonUtilityBone;

/// Stands on the node of a `SkeletonAnimation`, and updates the utility bones that refer to it after each step.
class SkeletonUtility final : public Behaviour {
public:
    void Start() override;
    static void Describe(TypeInfo<SkeletonUtility>& type);

private:
    friend class SkeletonUtilityBone;

    void UpdateBones(SkeletonAnimation& animation);

    std::vector<Ref<SkeletonUtilityBone>> bones_;
};

/// Ties the local placement of its node to that of a bone. The nodes must be nested like their bones.
class SkeletonUtilityBone final : public Behaviour {
public:
    enum class Mode : int32_t {
        Follow,    // The node follows the bone.
        Override,  // The node drives the bone.
    };

    Ref<SkeletonUtility> skeletonUtility;  // It must be set before the component starts.
    std::string boneName;
    Mode mode = Mode::Follow;
    // What is tied. A node that follows keeps its own z unless `zPosition` is set.
    bool position = true, rotation = true, scale = true, zPosition = true;

    /// Looks the bone up again at the next step. An unknown name is logged once.
    void Reset() { bone_ = kUnbound; }

    void Start() override;
    static void Describe(TypeInfo<SkeletonUtilityBone>& type);

private:
    friend class SkeletonUtility;
    static constexpr int32_t kUnbound = -2;

    void Synchronize(SkeletonAnimation& animation);

    int32_t bone_ = kUnbound;
};

}  // namespace runtime
