/*
 * Stores controllers, clips, timelines and meshes in bundles built in memory and reads them back
 * through Bundle. Sound assets are checked by using them: an animator moves a node, and a mesh
 * returns its lists. Damaged ones have to come back as null, and for the JSON kinds a log entry is
 * required too.
 */
#include <gtest/gtest.h>

#include "runtime/animation/Animator.h"
#include "runtime/bundle/Bundle.h"
#include "runtime/graphics/Mesh.h"
#include "tests/support/BundleWriter.h"
#include "tests/support/Bytes.h"
#include "tests/support/SceneFixture.h"

namespace {

using namespace runtime;

class AssetReadersTest : public SceneFixture {
protected:
    // The tests leave bundles open, so the reset sits in the destructor, where a failed ASSERT
    // cannot skip it.
    ~AssetReadersTest() override { Bundle::Reset(); }
};

TEST_F(AssetReadersTest, AStoredControllerPlaysItsStoredClips) {
    // The tree names the controller and the controller names the clip, each stored after the asset
    // that refers to it.
    Bundle* bundle = Bundle::FromBytes(BundleWriter()
                                           .Add("tree", AssetKind::Tree, R"({"children": [{"name": "arm"}],
        "components": [{"type": "NativeEngine.Animator", "fields": {"controller": {"asset": "states"}}}]})")
                                           .Add("states", AssetKind::Controller, R"({"parameters": [["mood", 0]],
        "layers": [{"states": [{"name": "idle", "transitions": [{"to": 1, "parameter": 0, "value": 2}]},
                               {"name": "wave", "clip": {"asset": "wave"}, "speed": 2}]}]})")
                                           .Add("wave", AssetKind::Clip, R"({"wrapMode": "Loop", "curves": [
        {"path": "arm", "type": "NativeEngine.Transform", "property": "m_LocalPosition.x",
         "keys": [[0, 0, 4, 4], [1, 4, 4, 4]]}]})")
                                           .Bytes());
    Node* node = Clone(bundle->Load<Node>("tree"));
    Animator& animator = *node->Get<Animator>();
    // The value 2 meets the condition of the transition from "idle" to state 1, which is "wave".
    animator.SetInt("mood", 2);
    animator.Step(0);
    // At speed 2 the step of 0.625 counts as 1.25, which the loop wraps to 0.25. The curve climbs
    // by 4 per second, so x is 1. This needs the whole step to count for "wave", hence the step of
    // zero before it.
    animator.Step(0.625f);
    EXPECT_EQ(animator.Current()->name, "wave");
    EXPECT_NEAR(node->Child("arm")->Transform().LocalPosition().x, 1, 1e-4f);

    bundle->Unload(true);
    // The animator outlives its controller, and the frame after that must pass without a log
    // entry.
    EXPECT_EQ(animator.Controller(), nullptr);
    Frames();
    EXPECT_TRUE(log.Lines().empty());
}

TEST_F(AssetReadersTest, AMeshIsReadWholeOrNotAtAll) {
    Bytes file;
    // Each list is preceded by its count, and a zero stands for an empty list. Here there are
    // three positions and one UV pair.
    file.Int(3).Float(0, 0, 0, 1, 0, 0, 0, 2, 0).Int(0, 0, 0).Int(1).Float(0.25, 0.75).Int(0, 0);
    // One vertex weight (four bones, then four weights) and one matrix, whose last four numbers
    // hold the translation 7, 8, 9.
    file.Int(1).Int(5, 0, 0, 0).Float(1, 0, 0, 0).Int(1).Float(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 7, 8, 9, 1);
    file.Int(3).Int(0, 2, 1);
    // The bundle around the mesh is always well formed, so its pointer can be used directly and a
    // null can come just from the mesh.
    const auto load = [](std::span<const uint8_t> bytes) {
        return Bundle::FromBytes(BundleWriter().Add("mesh", AssetKind::Mesh, bytes).Bytes())->Load<Mesh>("mesh");
    };
    const Mesh* mesh = load(file.all);
    ASSERT_NE(mesh, nullptr);
    EXPECT_EQ(mesh->Positions().back(), (Vec3{0, 2, 0}));
    EXPECT_EQ(mesh->Uvs().front().y, 0.75f);
    EXPECT_EQ(mesh->BoneWeights().front().bones[0], 5);
    EXPECT_EQ(mesh->BindPoses().front().AffinePoint({}), (Vec3{7, 8, 9}));
    EXPECT_EQ(mesh->Triangles(), (std::vector<uint32_t>{0, 2, 1}));

    // Tries each proper prefix, from no bytes to one byte short of the whole.
    for (std::size_t size = 0; size < file.all.size(); ++size) {
        EXPECT_EQ(load(std::span(file.all).first(size)), nullptr) << size;
    }
    // A negative count must be refused rather than used as a size.
    EXPECT_EQ(load(Bytes().Int(-1).all), nullptr);
}

TEST_F(AssetReadersTest, DamagedClipsAndControllersAreLoggedAndGiveNull) {
    // The asset is itself named "it", so a reference to "it" finds an asset of the wrong kind. The
    // transition to 1 fails because the sole state has index 0, and a mesh is neither a behaviour
    // nor a timeline clip.
    const std::pair<AssetKind, const char*> cases[] = {
        {AssetKind::Clip, R"({"curves": [{"type": "Nothing"}]})"},
        {AssetKind::Clip, R"({"curves": [{"type": "NativeEngine.Transform", "objects": [[1], [0]]}]})"},
        {AssetKind::Controller, R"({"layers": [{"states": [{"transitions": [{"to": 1}]}]}]})"},
        {AssetKind::Controller, R"({"layers": [{"states": [{"behaviours": ["NativeEngine.Mesh"]}]}]})"},
        {AssetKind::Controller, R"({"layers": [{"states": [{"clip": {"asset": "it"}}]}]})"},
        {AssetKind::Controller, R"({"layers": [{"states": [{"clip": "path"}]}]})"},
        {AssetKind::Timeline, R"({"clips": [{"clip": {"asset": "it"}}]})"},
        {AssetKind::Timeline, R"({"clips": [{"clip": {"type": "NativeEngine.Mesh"}}]})"},
    };
    for (const auto& [kind, text] : cases) {
        // Without clearing, the message of an earlier case would satisfy the check for this one.
        log.Clear();
        EXPECT_EQ(Bundle::FromBytes(BundleWriter().Add("it", kind, text).Bytes())->Load("it"), nullptr) << text;
        EXPECT_TRUE(log.Contains("cannot be loaded")) << text;
    }
}

}  // namespace
