/*
 * Checks the meshes of trails and smoke trails, which record where their node has been. Each test
 * spawns a ribbon from a template record and moves its node frame by frame. The mesh has a fixed
 * number of vertex pairs, laid out oldest first: normals hold the recorded points, tangents the
 * direction across the ribbon with half the width in w, and colours the fade. Pairs without a
 * point of their own repeat the newest position, so the vertex count stays the same as points come
 * and go.
 */
#include "kernel/core/LDebug.h"
#include "runtime/graphics/Camera.h"
#include "tests/render/effects/trails/TrailFixture.h"

namespace LightQz {
namespace {

using Ribbons = TrailFixture;

TEST_F(Ribbons, PointsAreLaidOutOldestFirstWithTheStoredColoursAndWidths) {
    auto& trail = Spawn<TrailBehaviour>(TrailRecord(kMissing));
    Move(trail, {0.5f, 0, 0}, 3);
    Move(trail, {0.05f, 0, 0});  // This is too short for a point.

    const runtime::Mesh& mesh = *MeshOf(trail);
    ASSERT_EQ(mesh.VertexCount(), 22);
    EXPECT_EQ(mesh.Triangles().size(), 60u);
    // Ten segments need 11 vertex pairs. Vertex 7 is the second one of pair 3, so its u is 3 / 10.
    EXPECT_EQ(mesh.Positions()[7], (Vec3{3, 1, 0}));
    EXPECT_EQ(mesh.Uvs()[7], (Vec4{0.3f, 1, 0, 0}));
    for (int vertex = 0; vertex < 22; ++vertex) {
        const int pair = vertex / 2;
        // The three points have life 1, 2/3 and 1/3 from the oldest to the newest. Life 1 gives
        // the tail's values: blue, alpha 0.5 and width 0. The unused pairs from 3 on have full
        // width but a colour of zero.
        const float life = pair < 3 ? 1 - pair / 3.0f : 0;
        EXPECT_TRUE(Near(mesh.Normals()[vertex], {0.5f * std::min(pair + 1, 3), 0, 0})) << vertex;
        EXPECT_TRUE(Near(mesh.Tangents()[vertex], {0, 1, 0, (1 - life) / 2})) << vertex;
        EXPECT_TRUE(Near<Vec4>(mesh.Colors()[vertex], pair < 3 ? Vec4{1 - life, 0, life, 1 - life / 2} : Vec4()));
    }
    // Three points fill 2 of the 10 segments, so u is scaled by 10 / 2 = 5 to fit the whole
    // texture on them. With 11 points the factor is 10 / 10 = 1.
    EXPECT_EQ(VectorOf(trail, "_Params"), (Vec4{5, 1, 0, 0}));

    Move(trail, {0.5f, 0, 0}, 12);  // Only the newest 11 points stay.
    // The short move above counts for the node's position: the newest point is at 1.55 + 12 * 0.5
    // = 7.55, and the oldest is ten steps behind it, at 2.55.
    EXPECT_TRUE(Near(mesh.Normals().front(), {2.55f, 0, 0}));
    EXPECT_TRUE(Near(mesh.Normals().back(), {7.55f, 0, 0}));
    EXPECT_EQ(VectorOf(trail, "_Params").x, 1);

    Move(trail, {}, 17);  // All points expire, and the empty list receives the node's position.
    EXPECT_TRUE(Near(mesh.Normals().front(), {7.55f, 0, 0}));
    EXPECT_EQ(mesh.Normals().front(), mesh.Normals().back());
}

TEST_F(Ribbons, AJumpRestartsTheTrailWithANewMesh) {
    auto& trail = Spawn<TrailBehaviour>(TrailRecord(kMissing));
    const runtime::Ref<runtime::Mesh> first = MeshOf(trail);
    // A move of 1.875 in one frame still belongs to the trail, while the move of 2 below restarts
    // it.
    Move(trail, {1.875f, 0, 0}, 2);
    ASSERT_TRUE(first);
    Move(trail, {2, 0, 0});
    EXPECT_FALSE(first);
    Move(trail, {0, 0, 0.5f}, 3);
    // The oldest point is at z = 1, not 0.5, so the first of the three moves after the restart
    // leaves no point.
    EXPECT_EQ(MeshOf(trail)->Normals().front(), (Vec3{5.75f, 0, 1}));
}

TEST_F(Ribbons, ABillboardTrailFacesTheCameraOnceThereIsOne) {
    auto& trail = Spawn<TrailBehaviour>(TrailRecord(kMissing, {BoolField("billBoard", true)}));
    // Taking away 0.5, half of the head's width of 1, from w leaves the bare direction to compare.
    const auto newestDirection = [&] { return Vec4(MeshOf(trail)->Tangents().back()) - Vec4{0, 0, 0, 0.5f}; };
    Move(trail, {0.5f, 0, 0}, 2);
    EXPECT_TRUE(Near(newestDirection(), {0, 1, 0, 0}));

    runtime::Node& camera = *runtime::Node::Create("camera");
    camera.SetTag("MainCamera");
    camera.Add<runtime::Camera>();
    Move(trail, {0, 0.5f, 0});
    EXPECT_TRUE(Near(newestDirection(), {-1, 0, 0, 0}));
    Move(trail, {0, 0, 0.5f});  // The motion is along the view, so the camera's right axis is used.
    EXPECT_TRUE(Near(newestDirection(), {1, 0, 0, 0}));
    // Without a camera the direction must return to the one used before there was one.
    runtime::Destroy(&camera);
    Move(trail, {0.5f, 0, 0});
    EXPECT_TRUE(Near(newestDirection(), {0, 1, 0, 0}));
}

TEST_F(Ribbons, EachClassHasItsOwnLimit) {
    // The pass level is static, so it is saved here and put back after the loop.
    const int passLevel = LDebug::LogPassLevel();
    LDebug::SetLogPassLevel(-1);
    std::vector<RibbonBehaviour*> trails, smokes;
    for (int i = 0; i < 11; ++i) {
        trails.push_back(&Spawn<RibbonBehaviour>(TrailRecord(kMissing)));
        smokes.push_back(&Spawn<RibbonBehaviour>(SmokeRecord(kMissing)));
        EXPECT_EQ(MeshOf(*trails.back()) != nullptr, i < 10);
        EXPECT_EQ(MeshOf(*smokes.back()) != nullptr, i < 5);
    }
    LDebug::SetLogPassLevel(passLevel);
    EXPECT_TRUE(log.Contains("Smoke条带拖尾超过使用上限！！"));

    // This frees a place among the trails, but the refused trail does not take it while it merely
    // moves. It tries again when it is enabled. The smoke stays refused, because no smoke has
    // given up its place.
    runtime::Destroy(&trails[0]->GetNode());
    Move(*trails[10], {0.5f, 0, 0}, 2);
    EXPECT_EQ(MeshOf(*trails[10]), nullptr);
    for (RibbonBehaviour* refused : {trails[10], smokes[10]}) {
        refused->SetEnabled(false);
        refused->SetEnabled(true);
    }
    EXPECT_NE(MeshOf(*trails[10]), nullptr);
    EXPECT_EQ(MeshOf(*smokes[10]), nullptr);
}

TEST_F(Ribbons, AutoDestructRemovesTheComponentWithItsMeshAndMaterial) {
    const runtime::Ref<TrailBehaviour> trail =
        &Spawn<TrailBehaviour>(TrailRecord(kMissing, {BoolField("AutoDestruct", true)}));
    const runtime::Ref<runtime::Node> node = &trail->GetNode();
    const runtime::Ref<runtime::Mesh> mesh = MeshOf(*trail);
    const runtime::Ref<runtime::Material> material = &MaterialOf(*trail);
    // The ribbon draws with a material of its own, not with the one from its settings.
    EXPECT_NE(material, trail->material);
    // Code that tints the effect through its renderer must not take the material away from the trail.
    EXPECT_EQ(node->Get<runtime::Renderer>()->OwnMaterial(), material.Get());
    // Sixteen steps of 1/32 second make 0.5 seconds, so the component outlives step 15 and goes at
    // step 16. Its node stays.
    Frames(15, kStep);
    EXPECT_TRUE(trail);
    Frames(1, kStep);
    EXPECT_FALSE(trail || mesh || material);
    EXPECT_TRUE(node);
}

TEST_F(Ribbons, OddSettingsAreRepairedAndGiveNoNaN) {
    const struct {
        int segments;
        float time;
        int trailVertices, smokeVertices;
    } cases[] = {{0, 0.5f, 2, 2}, {0, 0, 2, 2}, {-3, -1, 4, 4}, {5, 0, 12, 12}, {1000, 9, 82, 42}};
    // No segments leave one vertex pair, and -3 counts as one segment, with 4 vertices. The count
    // of 1000 is cut to 40 for trails, 2 * 41 = 82 vertices, and to 20 for smoke, 2 * 21 = 42.
    for (const auto& [segments, time, trailVertices, smokeVertices] : cases) {
        const std::vector fields{IntField("segementNum", segments), FloatField("Time", time),
                                 FloatField("minVertexDistance", 0), FloatField("AutoResetDistance", 0)};
        for (const auto& [record, vertices] : {std::pair(TrailRecord(kMissing, fields), trailVertices),
                                               std::pair(SmokeRecord(kMissing, fields), smokeVertices)}) {
            auto& trail = Spawn<RibbonBehaviour>(record);
            Move(trail, {0, 0.5f, 0}, 3);
            Move(trail, {}, 2);
            // Frames of zero length must not bring a division by zero into the values checked
            // below.
            Frames(2, 0);
            const runtime::Mesh& mesh = *MeshOf(trail);
            ASSERT_EQ(mesh.VertexCount(), vertices);
            // With a time of 0 the newest position stays at the start. Otherwise, even for -1, it
            // is at 3 * 0.5 = 1.5.
            EXPECT_EQ(mesh.Normals().back().y, time == 0 ? 0 : 1.5f);
            for (int i = 0; i < vertices; ++i) {
                // A NaN or an infinity in one component survives both the sum and the length, so
                // one check covers them all.
                EXPECT_TRUE(std::isfinite(Length(mesh.Tangents()[i] + mesh.Uvs()[i] + VectorOf(trail, "_Params"))));
            }
            runtime::Destroy(&trail.GetNode());
        }
    }
}

TEST_F(Ribbons, SmokeIsShakenAlongASineAndFadesWithAge) {
    auto& smoke = Spawn<SmokeTrailBehaviour>(
        SmokeRecord(kMissing, {FloatField("WidthShakeStrong", 3), IntField("WidthSinCycle", 0),
                               FloatField("WidthShakeSpeed", 2), FloatField("SegmentAlphaDecline", 8)}));
    Move(smoke, {0, 0, 0.5f}, 6);  // The offsets exceed the reset distance, which applies only to the node's motion.
    const runtime::Mesh& mesh = *MeshOf(smoke);
    for (int pair = 0; pair < 6; ++pair) {
        // The phase grows by a quarter of pi per point, a period of 8 points even though
        // WidthSinCycle is 0. The newest point, pair 5, has age 0.
        const float sine = std::sin(runtime::kPi / 4 * (pair + 1)), age = (5 - pair) * kStep;
        EXPECT_TRUE(Near(mesh.Normals()[2 * pair], {3 * sine, 0, 0.5f * (pair + 1)})) << pair;
        // The second uv set holds the sign of the sine, which is the side to drift to, and the
        // distance, speed 2 times age.
        EXPECT_TRUE(Near(mesh.Uvs(1)[2 * pair + 1], {pair < 3 ? 1.0f : pair == 3 ? 0 : -1.0f, 0, 0, 2 * age})) << pair;
        // For pair 3 the age is 2/32, so the alpha is (0.5 + 0.25) * (1 - 8 * 2/32) = 0.375. From
        // an age of 4/32 on it is 0.
        EXPECT_NEAR(mesh.Colors()[2 * pair].a, (0.5f + pair / 12.0f) * std::max(1 - 8 * age, 0.0f), 0.001f) << pair;
    }
    EXPECT_EQ(mesh.Uvs(1).back(), Vec4());
    EXPECT_TRUE(Near(mesh.Tangents().back(), {1, 0, 0, 0.5f}));
}

TEST_F(Ribbons, SmokeFreezesAtZeroWidthUntilItIsEnabledAgain) {
    auto& smoke = Spawn<SmokeTrailBehaviour>(SmokeRecord(kMissing, {FloatField("WidthDecline", 4)}));
    // The loss grows with each step of 1/32 second: 4 * 1/32 = 0.125, then 0.25, 0.375 and 0.5.
    // This gives 0.875, 0.625, 0.25 and, cut off at zero, 0.
    for (const float factor : {0.875f, 0.625f, 0.25f, 0.0f}) {
        Move(smoke, {0.5f, 0, 0});
        EXPECT_EQ(MeshOf(smoke)->Tangents().back().w, factor / 2);
    }
    const uint32_t version = MeshOf(smoke)->Version();
    // Even moves far beyond the reset distance must not touch the mesh now. Enabling the smoke
    // again starts from full width.
    Move(smoke, {5, 0, 0}, 30);
    EXPECT_EQ(MeshOf(smoke)->Version(), version);

    smoke.SetEnabled(false);
    smoke.SetEnabled(true);
    Move(smoke, {0.5f, 0, 0});
    EXPECT_EQ(MeshOf(smoke)->Tangents().back().w, 0.875f / 2);
}

}  // namespace
}  // namespace LightQz
