// The source of a 2D skeleton and, after the first zero byte, its atlas text. All its animations are set, queued and
// mixed, and the mesh must have a quad for each slot.

#include <cstdlib>

#include "fuzz/Driver.h"
#include "runtime/frame/FrameLoop.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/skeleton/SkeletonAnimation.h"
#include "runtime/skeleton/SkeletonRenderer.h"

static const FuzzTarget skeletonsTarget("Skeletons", [](std::span<const uint8_t> bytes) {
    using namespace runtime;
    const std::string input(bytes.begin(), bytes.end());
    const std::size_t end = input.find('\0');
    auto* asset = Make<SkeletonDataAsset>();
    asset->SeletonJSON().Settext(input.substr(0, end));
    asset->atlasAssets = {Make<SkeletonAtlasAsset>()};
    asset->atlasAssets[0]->text = end != std::string::npos ? input.substr(end + 1) : "";
    asset->defaultMix = 0.2f;

    Node& node = *Node::Create("skeleton");
    SkeletonAnimation& skeleton = *node.Add<SkeletonAnimation>();
    skeleton.skeletonDataAsset = asset;
    skeleton.Initialize(true);
    for (const SkeletonData::Animation& animation : skeleton.Data().animations) {
        skeleton.State().SetAnimation(0, animation.name, true);
        skeleton.State().AddAnimation(1, animation.name, false, 0);
        skeleton.Step(0.15f);
    }
    skeleton.Step(3);
    node.Get<SkeletonRenderer>()->LateUpdate();
    if (node.Get<MeshFilter>()->SharedMesh()->TrianglesToDraw().size() != 6 * skeleton.Data().slots.size()) {
        std::abort();
    }
    FrameLoop::Reset();
});
