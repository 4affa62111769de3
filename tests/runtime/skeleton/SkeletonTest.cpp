/*
 * Builds small skeletons from JSON and atlas text, plays animations on them and checks bones and
 * mesh corners. The text goes into an asset, Initialize makes the skeleton from it, the state
 * chooses what plays on each track, and a frame or a Step poses the bones. The corners are read
 * from the mesh that the MeshFilter on the same node shares. A hundred units of the source are one
 * unit in the scene.
 */
#include "runtime/graphics/Renderer.h"
#include "runtime/skeleton/SkeletonAnimation.h"
#include "runtime/skeleton/SkeletonUtility.h"
#include "tests/support/Allocations.h"
#include "tests/support/SceneFixture.h"

namespace runtime {
namespace {

class SkeletonTest : public SceneFixture {
protected:
    // In the setup pose the arm starts at (100, 100) and is stretched to twice its length. The
    // quad begins at the arm's origin, as its center is 50 along and it is 100 wide.
    static constexpr const char* kLever = R"({
        "bones": [{"name": "root", "y": 100}, {"name": "arm", "parent": "root", "x": 100, "scaleX": 2}],
        "slots": [{"bone": "arm", "region": "skin", "x": 50, "width": 100, "height": 20}],
        "animations": [
            {"name": "raise", "curves": [{"bone": "root", "channel": "rotation", "keys": [[0, 0], [1, 90], [2, 0]]}]},
            {"name": "slide", "curves": [{"bone": "root", "channel": "x", "keys": [[0, 400], [1, 400]]}]}]})";

    static SkeletonAnimation& NewSkeleton(std::string source = kLever, std::string atlas = "skin 0 0.5 0.25 1") {
        auto* asset = Make<SkeletonDataAsset>();
        asset->SeletonJSON().Settext(std::move(source));
        asset->atlasAssets = {Make<SkeletonAtlasAsset>()};
        asset->atlasAssets[0]->text = std::move(atlas);
        auto* animation = Node::Create("skeleton")->Add<SkeletonAnimation>();
        animation->skeletonDataAsset = asset;
        // Comes last, as it builds the skeleton from the asset and atlas set above.
        animation->Initialize(true);
        return *animation;
    }
    static const Mesh& MeshOf(const Component& skeleton) { return *skeleton.GetNode().Get<MeshFilter>()->SharedMesh(); }
    static void ExpectAt(Vec3 point, Vec3 wanted) {
        EXPECT_LT(Length(point - wanted), 1e-3f) << point.x << ", " << point.y << ", " << point.z;
    }
};

TEST_F(SkeletonTest, QuadsFollowTheirBonesBetweenLinearKeysAndClonesPlayOnTheirOwn) {
    SkeletonAnimation& skeleton = NewSkeleton();
    Frames();
    // Across, the quad goes from 100 to 100 + 2 * 100 = 300, and upwards from 90 to 110. Corner 0
    // is the bottom left and corner 2 the top right.
    ExpectAt(MeshOf(skeleton).Positions()[0], {1, 0.9f, 0});
    ExpectAt(MeshOf(skeleton).Positions()[2], {3, 1.1f, 0});
    EXPECT_EQ(MeshOf(skeleton).Uvs()[1], (Vec4{0, 1, 0, 0}));

    // Taken before an animation is set, so the clone stays in the setup pose; the flip then turns
    // its x from 3 to -3 and must leave the first skeleton alone.
    auto& clone = *Clone(&skeleton.GetNode())->Get<SkeletonAnimation>();
    clone.options.initialFlipX = true;
    skeleton.State().SetAnimation(0, "raise", true);
    Frames(1, 0.25);
    // A quarter of the way from 0 to 90 degrees.
    EXPECT_NEAR(skeleton.Bones()[0].rotation, 22.5f, 1e-3f);
    Frames(11, 0.25);  // One second into the second pass.
    // The corner is (300, 10) from the root. Turned by 90 degrees that is (-10, 300), and the
    // root's height of 100 brings it to (-10, 400).
    ExpectAt(MeshOf(skeleton).Positions()[2], {-0.1f, 4, 0});
    ExpectAt(MeshOf(clone).Positions()[2], {-3, 1.1f, 0});

    // Counts from here on, when the frames before have already made what the skeletons need:
    // playing on must not allocate.
    const Allocations allocations;
    Frames(3);
    EXPECT_EQ(allocations.Count(), 0);
}

TEST_F(SkeletonTest, AQueuedAnimationMixesInAsThePreviousPassEnds) {
    SkeletonAnimation& skeleton = NewSkeleton();
    SkeletonState& state = skeleton.State();
    const auto first = state.SetAnimation(0, "slide", true);
    skeleton.Step(1.25f);
    const auto second = state.AddAnimation(0, "raise", false, 0);
    // The pass under way ends at 2 seconds, and a mix of 0.5 has to begin at 1.5 to be done by
    // then. So the first is still current at 1.25 and the second takes over at 1.5.
    second->mixDuration = 0.5f;
    skeleton.Step(0);
    EXPECT_EQ(state.Current(0), first);
    skeleton.Step(0.25f);
    EXPECT_EQ(state.Current(0), second);

    skeleton.Step(0.25f);
    EXPECT_NEAR(skeleton.Bones()[0].x, 2, 1e-3f);  // Halfway back to the setup pose.
    // After 0.25 seconds the animation itself is at 22.5 degrees, and half of the mix has passed.
    EXPECT_NEAR(skeleton.Bones()[0].rotation, 11.25f, 1e-3f);
    // The animation moves on by 3 * 0.25 to exactly 1 second, its peak, while the mix reaches its
    // end and nothing of the slide is left.
    second->timeScale = 3;
    skeleton.Step(0.25f);
    EXPECT_EQ(skeleton.Bones()[0].x, 0);
    EXPECT_NEAR(skeleton.Bones()[0].rotation, 90, 1e-3f);

    // A higher track is laid over the lower one and changes only what it has keys for, so x comes
    // from here and the rotation still from track 0.
    state.SetAnimation(1, "slide", true);
    skeleton.Step(0);
    EXPECT_NEAR(skeleton.Bones()[0].x, 4, 1e-3f);
    EXPECT_NEAR(skeleton.Bones()[0].rotation, 90, 1e-3f);

    state.AddAnimation(0, "slide", false, 0);
    const auto last = state.SetAnimation(0, "raise", false);
    skeleton.Step(5);
    EXPECT_EQ(state.Current(0), last) << "Setting an animation empties the queue.";
}

TEST_F(SkeletonTest, AnUnreadableSourceLogsOnceDrawsNothingAndHasAnimationsOfOneSecond) {
    // In order: no JSON, no bones, a bone that is its own parent, a name used twice, a number too
    // large for a float, two keys at one time, an atlas without the region, and a region that
    // lacks a number.
    const std::pair<const char*, const char*> cases[] = {
        {"\x01\x02 binary", ""},
        {R"({"skeleton": {}})", ""},
        {R"({"bones": [{"name": "a", "parent": "a"}]})", ""},
        {R"({"bones": [{"name": "a"}, {"name": "a"}]})", ""},
        {R"({"bones": [{"name": "a", "x": 1e300}]})", ""},
        {R"({"bones": [{"name": "a"}], "animations": [{"name": "b", "curves": [
             {"bone": "a", "channel": "x", "keys": [[1, 0], [1, 2]]}]}]})",
         ""},
        {kLever, "other 0 0 1 1"},
        {kLever, "skin 0 0 1"},
    };
    for (const auto& [source, atlas] : cases) {
        log.Clear();
        SkeletonAnimation& skeleton = NewSkeleton(source, atlas);
        // The clone uses the same asset, and still the log may have only one line in the end.
        Clone(&skeleton.GetNode());
        // Even an animation that cannot be found gives an entry with a duration, so callers that
        // wait for its end go on.
        EXPECT_EQ(skeleton.State().SetAnimation(0, "raise", false)->Duration(), 1) << source;
        Frames(2);
        EXPECT_FALSE(skeleton.valid());
        EXPECT_EQ(MeshOf(skeleton).VertexCount(), 0);
        EXPECT_EQ(log.Lines().size(), 1U) << source;
    }
}

TEST_F(SkeletonTest, UtilityBonesFollowOrDriveTheirBones) {
    SkeletonAnimation& skeleton = NewSkeleton();
    auto* utility = skeleton.GetNode().Add<SkeletonUtility>();
    // Makes a node that is tied to the bone of the same name, under the given parent.
    const auto tie = [utility](const char* name, Node& parent, SkeletonUtilityBone::Mode mode) -> Node& {
        auto* bone = Node::Create(name, &parent)->Add<SkeletonUtilityBone>();
        bone->skeletonUtility = utility;
        bone->boneName = name;
        bone->mode = mode;
        return bone->GetNode();
    };
    Node& root = tie("root", skeleton.GetNode(), SkeletonUtilityBone::Mode::Follow);
    Node& arm = tie("arm", root, SkeletonUtilityBone::Mode::Override);
    arm.Transform().SetLocalPosition({5, 0, 0});
    skeleton.options.initialFlipX = true;
    skeleton.State().SetAnimation(0, "raise", false);
    Frames(2, 0.25);

    const std::vector<Vec3>& corners = MeshOf(skeleton).Positions();
    // After half a second the root is turned by 45 degrees. The 5 along it become (3.5355,
    // 3.5355), the root's height adds 1, and the flip negates x.
    ExpectAt(arm.Transform().Position(), {-3.5355f, 4.5355f, 0});
    // The middle of the quad's left edge is the arm's origin, so the mesh shows that the bone went
    // where its node was put.
    ExpectAt((corners[0] + corners[1]) * 0.5f, arm.Transform().Position());
}

}  // namespace
}  // namespace runtime
