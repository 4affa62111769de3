/*
 * Keeps one node's track state and bone pose in step with the data its asset provides. Build
 * creates data, state and pose together, either from Initialize or at the first call of State, so
 * callers reach the data through State. Each step then runs from the setup pose through the tracks
 * to the handlers of afterStep, which see the finished pose.
 */
#include "runtime/skeleton/SkeletonAnimation.h"

#include "runtime/graphics/Renderer.h"
#include "runtime/skeleton/SkeletonRenderer.h"

namespace runtime {

static const Described<SkeletonAnimation> describedSkeletonAnimation;

void SkeletonOptions::Describe(TypeInfo<SkeletonOptions>& type) {
    type.Name("NativeEngine.SkeletonOptions")
        .Field("loop", &SkeletonOptions::loop)
        .Field("timeScale", &SkeletonOptions::timeScale)
        .Field("initialFlipX", &SkeletonOptions::initialFlipX)
        .Field("initialFlipY", &SkeletonOptions::initialFlipY)
        .Field("zSpacing", &SkeletonOptions::zSpacing)
        .Field("clearStateOnDisable", &SkeletonOptions::clearStateOnDisable)
        .Field("addNormals", &SkeletonOptions::addNormals)
        .Field("calculateTangents", &SkeletonOptions::calculateTangents)
        .Field("order", &SkeletonOptions::order);
}

void SkeletonAnimation::Describe(TypeInfo<SkeletonAnimation>& type) {
    type.Name("NativeEngine.SkeletonAnimation")
        .Base<Animated>()
        .Field("skeletonDataAsset", &SkeletonAnimation::skeletonDataAsset)
        .Field("options", &SkeletonAnimation::options);
}

void SkeletonAnimation::Initialize(bool overwrite) {
    if (state_ && !overwrite) {
        return;
    }
    // With overwrite, this replaces an existing state, so its tracks are lost and the pose starts
    // again from setup.
    Build();
    Node& node = GetNode();
    node.GetOrAdd<MeshFilter>();
    auto* renderer = node.GetOrAdd<MeshRenderer>();
    renderer->SetSharedMaterial(skeletonDataAsset ? skeletonDataAsset->GetMaterial() : nullptr);
    renderer->SetSortingOrder(options.order);
    node.GetOrAdd<SkeletonRenderer>();
}

void SkeletonAnimation::Build() {
    // Without an asset, empty data stands in, so data_ is not null after Build and the pose has no
    // bones.
    data_ = skeletonDataAsset ? skeletonDataAsset->Data() : std::make_shared<const SkeletonData>();
    state_.emplace(skeletonDataAsset.Get());
    pose_.resize(data_->bones.size());
    SetToSetupPose();
}

void SkeletonAnimation::SetToSetupPose() {
    for (std::size_t i = 0; i < pose_.size(); ++i) {
        pose_[i] = data_->bones[i].setup;
    }
}

SkeletonState& SkeletonAnimation::State() {
    if (!state_) {
        Build();
    }
    return *state_;
}

const SkeletonData& SkeletonAnimation::Data() {
    State();
    return *data_;
}

void SkeletonAnimation::Step(float seconds) {
    State().Update(seconds * options.timeScale);
    // Tracks need not drive all channels. Without this reset, an undriven channel would keep what
    // an earlier step or handler wrote.
    SetToSetupPose();
    state_->Apply(pose_);
    afterStep(*this);
}

void SkeletonAnimation::OnDisable() {
    Animated::OnDisable();
    if (options.clearStateOnDisable && state_) {
        state_->ClearTracks();
        SetToSetupPose();
    }
}

}  // namespace runtime
