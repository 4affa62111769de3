#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "runtime/animation/Animated.h"
#include "runtime/core/Delegate.h"
#include "runtime/skeleton/SkeletonState.h"

namespace runtime {

/// The settings of a `SkeletonAnimation`.
struct SkeletonOptions {
    bool loop = false;  // of the animation that `SetAnimationName` starts
    float timeScale = 1;
    bool initialFlipX = false, initialFlipY = false;
    float zSpacing = 0;  // between one slot and the next
    bool clearStateOnDisable = false;
    bool addNormals = false, calculateTangents = false;
    int32_t order = 0;  // the sorting order that `Initialize` gives the mesh renderer

    // These are only stored, because a skeleton has no skins, clipping or dark colour, and is always one mesh with
    // straight alpha.
    std::string initialSkinName;
    std::vector<std::string> separatorSlotNames;
    bool useClipping = false, immutableTriangles = false, pmaVertexColors = false, tintBlack = false;
    bool singleSubmesh = false, logErrors = false, disableRenderingOnOverride = false;

    static void Describe(TypeInfo<SkeletonOptions>& type);
};

/// Animates a 2D skeleton in the x and y of its node. The `SkeletonRenderer` on the same node draws the pose.
class SkeletonAnimation final : public Animated {
public:
    Ref<SkeletonDataAsset> skeletonDataAsset;
    SkeletonOptions options;

    /// Builds the skeleton from the asset and adds the components that draw it. Without `overwrite`, a skeleton that
    /// exists already is kept. A clone has those components, and builds its skeleton at first use.
    void Initialize(bool overwrite);
    /// Whether the skeleton has been built and has bones.
    bool valid() const { return !pose_.empty(); }

    SkeletonState& State();
    /// Starts an animation on track 0.
    void SetAnimationName(std::string_view name) { State().SetAnimation(0, name, options.loop); }
    const SkeletonData& Data();
    /// The pose of each bone.
    std::span<BonePose> Bones() { return pose_; }

    /// Advances by `seconds` times the time scale and poses the bones; 0 only applies the state.
    void Step(float seconds) override;
    /// Raised at the end of each step. Handlers may change the poses.
    DelegateList<void(SkeletonAnimation&)> afterStep;

    static void Describe(TypeInfo<SkeletonAnimation>& type);

private:
    void OnDisable() override;
    void Build();
    void SetToSetupPose();

    std::shared_ptr<const SkeletonData> data_;
    std::optional<SkeletonState> state_;
    std::vector<BonePose> pose_;
};

}  // namespace runtime
