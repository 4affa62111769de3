/*
 * Takes bolts, beams and chains, the effects that span two end points, from template bytes to
 * mesh, material and transform. Each test builds a record, spawns a component from it, sets srcPos
 * and destPos and runs updates, which is when new ends take effect. Bolts and beams hand the
 * values of their lines to the shader in arrays, while a chain stretches its own transform over
 * child nodes.
 */
#include "render/camera/RenderSingleton.h"
#include "runtime/graphics/Camera.h"
#include "tests/render/effects/trails/TrailFixture.h"

namespace LightQz {
namespace {

using Links = TrailFixture;

TEST_F(Links, TheRecordsGiveTheMeshAndTheShaderArrays) {
    const LinesData data{.lines = 3,
                         .segments = 25,
                         .uvSpeed = 2,
                         .height = 3,
                         .center = 0.25f,
                         .width = 4,
                         .minAngle = 90,
                         .maxAngle = 90,
                         .jitter = -5};
    auto& bolt = Spawn<LightingBoltBehaviour>(BoltRecord(kMissing, data));
    auto& beam = Spawn<LinkTargetBehaviour>(BeamRecord(kMissing, data));
    bolt.destPos = beam.destPos = {0, 0, 7};
    Frames(1, kStep);

    const runtime::Mesh& mesh = *MeshOf(bolt);
    EXPECT_EQ(mesh.VertexCount(), 3 * 2 * 21);  // A bolt has at most 20 segments.
    EXPECT_EQ(MeshOf(beam)->VertexCount(), 3 * 2 * 26);
    EXPECT_EQ(mesh.Positions()[53], (Vec3{1, 5, 0.5f}));
    EXPECT_EQ(mesh.Uvs()[53], (Vec4{1, 0.25f, 0, 0}));
    EXPECT_EQ(std::vector(mesh.Triangles().begin() + 120, mesh.Triangles().begin() + 126),
              (std::vector<uint32_t>{42, 43, 44, 44, 43, 45}));
    for (const auto& [vertex, inner] : {std::pair(41, 0), {42, 0}, {44, 1}, {81, 1}}) {
        EXPECT_EQ(mesh.Normals()[vertex].x, inner);
    }

    // Entry 2 belongs to the last of the three lines. Entry 3 has no line and holds default
    // values.
    EXPECT_EQ(ArrayOf(bolt, "_LineInfo")[2], (Vec4{20, 2, 4, 0.25f}));
    EXPECT_EQ(ArrayOf(bolt, "_LineInfo")[3], (Vec4{1, 0, 0, 0.5f}));
    EXPECT_EQ(ArrayOf(beam, "_LineInfo")[2], (Vec4{25, 2, 3, 0.25f}));
    EXPECT_EQ(ArrayOf(beam, "_LineSize")[2], (Vec4{4, 0, 0, 0}));
    // The jitter of -5 arrives as -5 and 10, twice its size. The fourth component is left out
    // here; the next test shows that this entry changes with time.
    const Vec4 vertical = ArrayOf(bolt, "_LineRandY")[2];
    EXPECT_EQ((Vec3{vertical.x, vertical.y, vertical.z}), (Vec3{3, -5, 10}));
    EXPECT_TRUE(Near(ArrayOf<runtime::Mat4>(beam, "_RotMatrix")[2].Direction({1, 0, 0}), {0, 1, 0}));
}

TEST_F(Links, ABoltFollowsItsEndsAndRestartsWhenItIsToggled) {
    auto& bolt = Spawn<LightingBoltBehaviour>(BoltRecord(kMissing, {}, {FloatField("randomInterval", 0.1f)}));
    bolt.srcPos = {1, 0, 0};
    bolt.destPos = {4, 2, 0};
    const Vec4 seeded = ArrayOf(bolt, "_LineRandY")[0];
    Frames(1, kStep);
    EXPECT_EQ(bolt.Transform().Position(), bolt.srcPos);
    EXPECT_EQ(VectorOf(bolt, "_Direction"), (Vec4{3, 2, 0, 1}));
    EXPECT_EQ(VectorOf(bolt, "_UpDir"), (Vec4{0, 2, 1, 0}));

    // A shift of 0.03 is too small to reach the shader, while 0.031 is enough.
    bolt.destPos.z = 0.03f;
    Frames(1, kStep);
    EXPECT_EQ(VectorOf(bolt, "_Direction").z, 0);
    bolt.destPos.z = 0.031f;
    Frames(1, 0.01);  // Updates are at least 0.02 seconds apart.
    EXPECT_EQ(VectorOf(bolt, "_Direction").z, 0);
    // This makes 0.01 + 0.015 = 0.025 seconds since the last update, which is over the minimum.
    Frames(1, 0.015);
    EXPECT_EQ(VectorOf(bolt, "_Direction").z, 0.031f);
    // The frames so far add up to less than randomInterval = 0.1, so the random values must be the
    // initial ones. The next frame passes the interval.
    EXPECT_EQ(ArrayOf(bolt, "_LineRandY")[0], seeded);
    Frames(1, kStep);
    EXPECT_NE(ArrayOf(bolt, "_LineRandY")[0], seeded);

    const runtime::Ref<runtime::Mesh> mesh = MeshOf(bolt);
    const uint32_t version = mesh->Version();
    // Toggling clears destPos and the direction but leaves the mesh alone, so its version stays
    // the same. The mesh goes when the node is destroyed.
    bolt.SetEnabled(false);
    bolt.SetEnabled(true);
    EXPECT_EQ(bolt.destPos, Vec3());
    EXPECT_EQ(VectorOf(bolt, "_Direction"), Vec4());
    EXPECT_EQ(mesh->Version(), version);
    runtime::Destroy(&bolt.GetNode());
    EXPECT_FALSE(mesh);
}

TEST_F(Links, OddListsAndForeignMeshesAreHarmless) {
    // With -4 segments one point per line remains, hence 12 * 2 = 24 vertices, and v is 0 instead
    // of 0 / 0. The mesh has all 12 lines, but the shader array stops at 10.
    auto& many = Spawn<LightingBoltBehaviour>(BoltRecord(kMissing, {.lines = 12, .segments = -4}));
    EXPECT_EQ(MeshOf(many)->VertexCount(), 24);
    EXPECT_EQ(MeshOf(many)->Uvs().back(), (Vec4{1, 0, 0, 0}));
    EXPECT_EQ(ArrayOf(many, "_LineRandY").size(), 10u);

    // Five empty lists follow the segment count, which is all that a beam reads; the values they
    // lack count as 0. A bolt reads two more lists for its jitter, so the same bytes are too short
    // for it.
    const Bytes onlySegments = Bytes().Int(kMissing).Short(1).Int(3).Short(0).Short(0).Short(0).Short(0).Short(0);
    const std::string beam = "RenderSystem.SpeEffect.LinkTargetBehaviour";
    EXPECT_EQ(ArrayOf(Spawn<LinkTargetBehaviour>(SpecialScript(548, beam, {}, onlySegments)), "_LineInfo")[0],
              (Vec4{3, 0, 0, 0}));
    // A bolt's data is not applied to a beam. Data that ends too early fails the template.
    EXPECT_TRUE(Spawn<LinkTargetBehaviour>(SpecialScript(547, beam, {}, LinesData().Bolt(1))).segementNum.empty());
    EXPECT_FALSE(Parse(TemplateSection{.nodes = {{1, "", -1, SpecialScript(547, beam, {}, onlySegments)}}}.Write()));

    // With a renderer record ahead of the beam, the node's mesh keeps its stored placement, and
    // srcPos does not move the node as it moved the bolt above.
    auto& onMesh =
        Spawn<LinkTargetBehaviour>(RendererRecord(8, 0, Bytes().Int(201, 203)).Add(BeamRecord(kMissing, {})));
    onMesh.srcPos = {1, 2, 3};
    Frames(1, kStep);
    EXPECT_EQ(MeshOf(onMesh)->Placement(), runtime::VertexPlacement::Stored);
    EXPECT_EQ(onMesh.Transform().Position(), Vec3());
}

TEST_F(Links, AChainGrowsToItsDestinationAndFacesTheCameraOfItsWorld) {
    auto& chain = Spawn<ChainBehaviour>(ChainRecord(std::vector(12, kMissing), 0.5f, 0.3f));
    const runtime::Node& node = chain.GetNode();
    EXPECT_EQ(chain.mSubChainNum, 12);
    ASSERT_EQ(node.ChildCount(), 10);
    EXPECT_EQ(node.ChildAt(9)->Layer(), node.Layer());
    EXPECT_EQ(MeshOf(node.ChildAt(0)->Transform()), MeshOf(node.ChildAt(9)->Transform()));
    EXPECT_EQ(&MaterialOf(node.ChildAt(9)->Transform()), chain.mMaterial[9].Get());
    EXPECT_EQ(chain.mMaterial[9]->Shader()->Name(), "lightqz/other/chain_alpha_uvanim");
    EXPECT_TRUE(log.Contains("Fail to get related resource :5"));

    chain.srcPos = {1, 0, 0};
    chain.destPos = {7, 0, 0};
    // The length of 6 is covered in linkTime = 0.3, which is 2 per frame of 0.1 seconds: 1 + 2 =
    // 3, then 5, then 7, where it stays. Local y runs along the chain and local z across its width
    // of 0.5.
    for (const float tip : {3, 5, 7, 7}) {  // There is no camera yet.
        Frames(1, 0.1);
        EXPECT_TRUE(Near(chain.Transform().ToWorld({0, 1, 1}), {tip, 0.5f, 0}));
    }

    RenderSingleton& render = AddService<RenderSingleton>();
    const auto world = std::make_shared<CameraWorld>(eWorldType::eTrueWorld);
    world->Init();
    render.AddCameraWorld(world);
    world->GetRoot()->Transform().SetPosition({1, 10, 0});
    // Toggling restarts the growth, so one update puts the tip at 3 again. Unlike the bolt, the
    // chain keeps its end points. The camera is now above, so the width lies along z.
    chain.SetEnabled(false);
    chain.SetEnabled(true);
    chain.LateUpdate();
    EXPECT_TRUE(Near(chain.Transform().ToWorld({0, 1, 1}), {3, 0, -0.5f}));
    EXPECT_EQ(node.ChildCount(), 10);

    const auto photoWorld = std::make_shared<CameraWorld>(eWorldType::eBigPhotoWorld);
    photoWorld->Init();
    render.AddCameraWorld(photoWorld);
    photoWorld->GetRoot()->Transform().SetPosition({1, 0, 10});
    // Both worlds exist now, and the node's layer decides whose camera the chain faces. This one
    // looks from z = 10, so the width lies along y again.
    chain.GetNode().SetLayer(static_cast<int32_t>(eCullLayerDefine::eCL_BigPhotoWorld));
    chain.SetEnabled(false);
    chain.SetEnabled(true);
    chain.LateUpdate();
    EXPECT_TRUE(Near(chain.Transform().ToWorld({0, 1, 1}), {3, 0.5f, 0}));

    // Equal ends give no direction. The transform keeps its last position, 1, and does not jump to
    // 7.
    chain.srcPos = chain.destPos;
    chain.LateUpdate();
    EXPECT_EQ(chain.Transform().Position(), (Vec3{1, 0, 0}));
}

TEST_F(Links, CloneToCopiesTheSettings) {
    auto& bolt = Spawn<LightingBoltBehaviour>(BoltRecord(kMissing, {.height = 3}, {FloatField("randomInterval", 1)}));
    auto& copy = dynamic_cast<LightingBoltBehaviour&>(*bolt.NewEmpty());
    bolt.CloneTo(&copy);
    EXPECT_EQ(copy.height, bolt.height);
    EXPECT_EQ(copy.segementNum, bolt.segementNum);
    // The interval of 1 is not carried over; the copy has its default of 0.03.
    EXPECT_EQ(copy.randomInterval, 0.03f);
    EXPECT_FALSE(copy.material);
    EXPECT_THROW(Spawn<TrailBehaviour>(TrailRecord(kMissing)).CloneTo(&copy), runtime::NullReferenceError);
    runtime::Destroy(&copy);
}

}  // namespace
}  // namespace LightQz
