// The record of a 2D skeleton, followed by that of a utility bone. What is accepted is built, cloned and stepped.

#include "fuzz/resources/SectionFuzzing.h"
#include "resources/loaders/templates/InstantiatedObjects.h"
#include "resources/loaders/templates/SkeletonConstructors.h"
#include "runtime/core/Scope.h"
#include "runtime/frame/FrameLoop.h"

// Reads two records one after the other from a single stream and goes on only when both load and
// the stream counts no short reads. The skeleton, the utility and the bone then build onto one
// template node, and a clone of it plays "run" for a step between two frames.
static const FuzzTarget skeletonRecordsTarget("SkeletonRecords", [](std::span<const uint8_t> bytes) {
    using namespace LightQz;
    FuzzedSection input(bytes);
    Skel2DResourceConstructor skeleton;
    SkeletonUtilityConstructor utility;
    SkeletonUtilityBoneConstructor bone;
    // Declared after the input, so it runs before the input clears its services. It also covers
    // the early return below.
    const runtime::ScopeExit cleanUp([] { runtime::FrameLoop::Reset(); });
    if (!skeleton.LoadData(input.stream) || !bone.LoadData(input.stream) || input.stream.ShortReads() > 0) {
        return;
    }
    runtime::Node& master = *runtime::Node::CreateTemplate();
    skeleton.Instantiate(master, {}, {});
    utility.Instantiate(master, {}, {});
    bone.Instantiate(*runtime::Node::Create("bone", &master), {}, {});

    auto& animation = *runtime::Clone(&master)->Get<runtime::SkeletonAnimation>();
    animation.SetAnimationName("run");
    runtime::FrameLoop::Frame();
    animation.Step(0.3f);
    runtime::FrameLoop::Frame();
    runtime::Destroy(&master);
    skeleton.Destroy();
});
