/*
 * Checks how RandTransform scatters copies of a template inside a box: how many there are, where
 * they lie, when they are replaced and when they disappear. The fixture builds a template named
 * spark next to the node that scatters it, and the tests change fields of the component before or
 * between intervals. Positions are random, so they are compared with ranges and with each other
 * and not with fixed values.
 */
#include "render/effects/control/RandTransform.h"

#include "runtime/core/Random.h"
#include "tests/support/EffectFixture.h"

namespace LightQz {
namespace {

using namespace runtime;

class RandTransformTest : public EffectFixture {
protected:
    // The nodes below are built before this body runs, and the seed is set before a test runs its
    // frames, so the draws are the same in every run.
    RandTransformTest() { Random::Seed(7); }
    /// One interval is three frames of 0.125 s.
    void Intervals(int count) { Frames(3 * count, 0.125); }
    std::vector<Ref<Node>> Copies() const { return {node.Children().begin(), node.Children().end()}; }

    Node& node = *Instantiate(R"({"children": [
        {"name": "spark"},
        {"name": "scatter", "position": [10, 20, 30], "components": [
            {"type": "Talo.EffectMake.RandTransform", "fields": {
                "v_ObjList": ["spark"], "v_CreateObjNum": 3, "v_CreateTime": 1, "v_xWidth": 2, "v_yWidth": 0,
                "v_zWidth": 8, "v_xRotMax": 0, "v_yRotMax": 40, "v_zRotMax": 0, "v_bHangCurObj": true,
                "v_bRandIndexAlways": false, "v_bRandPosAlways": false, "v_bRandRotAlways": false,
                "m_fDestroyTime": 1}}]}]})")
                      .Child("scatter");
    RandTransform& scatter = *node.Get<RandTransform>();
};

TEST_F(RandTransformTest, CreatesOneCopyPerIntervalInsideTheBoxAndThenMovesThem) {
    std::string counts;
    for (int i = 0; i < 9; ++i) {
        Frames(1, 0.125);
        counts += std::to_string(node.ChildCount());
    }
    EXPECT_EQ(counts, "111222333");
    const std::vector<Ref<Node>> copies = Copies();
    const Quat rotation = copies[0]->Transform().Rotation();
    EXPECT_GT(Angle(rotation, kNoRotation), 0.1f);
    EXPECT_LE(Angle(rotation, kNoRotation), 40);
    for (const Ref<Node>& copy : copies) {
        // The widths 2, 0 and 8 are full sizes of the box, so an offset from its centre is at most
        // 1, 0 and 4.
        const Vec3 offset = copy->Transform().LocalPosition();
        EXPECT_LE(std::abs(offset.x), 1);
        EXPECT_EQ(offset.y, 0);
        EXPECT_LE(std::abs(offset.z), 4);
        EXPECT_LT(Angle(copy->Transform().Rotation(), rotation), 0.01f);  // The angles are drawn only once.
    }
    const Vec3 last = copies[2]->Transform().Position();
    EXPECT_FALSE(IsNear(copies[0]->Transform().Position(), last));

    // The three copies exist by now, so further intervals move the same nodes. The first copy ends
    // up at the position that was drawn last, which is the one the third copy received.
    Intervals(20);
    EXPECT_EQ(Copies(), copies);
    EXPECT_TRUE(IsNear(copies[0]->Transform().Position(), last));  // No new position is drawn.
    scatter.v_bRandPosAlways = true;
    Intervals(20);
    EXPECT_FALSE(IsNear(copies[0]->Transform().Position(), last));
}

TEST_F(RandTransformTest, ReplacesTheOldestCopyAndThoseThatWereDestroyed) {
    Intervals(3);
    const std::vector<Ref<Node>> before = Copies();
    scatter.v_bRandIndexAlways = true;
    Intervals(1);
    // A Ref turns false when its node is destroyed, so the old list shows which copy had to go.
    EXPECT_FALSE(before[0]);
    EXPECT_EQ(Copies().front(), before[1]);
    EXPECT_EQ(node.ChildCount(), 3);

    scatter.v_bRandIndexAlways = false;
    Destroy(before[1].Get());
    Intervals(5);
    EXPECT_EQ(node.ChildCount(), 3);
    EXPECT_TRUE(log.Lines().empty());
}

TEST_F(RandTransformTest, LooseCopiesAreDestroyedOneAfterAnotherWithTheComponent) {
    scatter.v_bHangCurObj = false;
    // The scatter node itself is taken off, because it is destroyed before the count is used.
    const std::size_t others = All<Transform>().size() - 1;
    Intervals(3);
    EXPECT_EQ(node.ChildCount(), 0);
    Destroy(&node);
    // The first copy goes in the next frame and the others follow 8 frames of 0.125 s apart, which
    // is the m_fDestroyTime of 1 s.
    for (const std::size_t left : {2, 1, 0}) {
        Frames(1, 0.125);
        EXPECT_EQ(All<Transform>().size() - others, left);
        Frames(7, 0.125);
    }
}

TEST_F(RandTransformTest, SpeedShortensTheIntervalAndAZeroScaleGivesNoNaN) {
    node.Transform().SetLocalScale({});
    scatter.F_SetSpeedZoom(3);
    // At speed 3 the interval shrinks from 1/3 s to 1/9 s, less than a frame, so three frames make
    // three copies.
    Frames(3, 0.125);
    ASSERT_EQ(node.ChildCount(), 3);
    for (const float value : node.ChildAt(0)->Transform().World().m) {
        EXPECT_TRUE(std::isfinite(value));
    }
}

TEST_F(RandTransformTest, TemplatesThatScatterThemselvesOrEachOtherLetTheFrameEnd) {
    scatter.v_ObjList = {&node};
    // A copy of the node brings its own RandTransform along, which could copy again without end,
    // so it matters here that the call returns at all.
    Frames();
    EXPECT_EQ(node.ChildCount(), 0);

    Node* spark = node.Parent()->Child("spark");
    spark->Add<RandTransform>()->v_ObjList = {&node};
    scatter.v_ObjList = {spark};
    scatter.F_Play();
    Frames();
    EXPECT_GT(node.ChildCount(), 0);
}

}  // namespace
}  // namespace LightQz
