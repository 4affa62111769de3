/*
 * Writes mesh and joint sections in memory, whole, damaged or cut short, and checks what the
 * loaders make of them. To get a mesh, a test calls ProceedParsing until it returns true, then
 * FinishProcess, and only then asks for the result; joints need no FinishProcess. With a budget of
 * 0, the stream's positions after each call show where a time-sliced loader gives control back.
 */
#include <gmock/gmock.h>

#include "kernel/core/EngineErrors.h"
#include "resources/loaders/JointLoader.h"
#include "resources/loaders/MeshLoader.h"
#include "resources/loaders/RendererType.h"
#include "tests/support/SceneFixture.h"
#include "tests/support/TokenWriter.h"

using namespace LightQz;
using runtime::Vec3;
using testing::ElementsAre;

namespace {

class SectionLoaders : public SceneFixture {
protected:
    /// Runs a loader with a budget of 0, and returns the stream's position after each call.
    static std::vector<int32_t> Stops(ResourceLoaderBase& loader, const RuvoStream& stream) {
        std::vector<int32_t> stops;
        // A budget of 0 is spent at once, so a time-sliced loader returns at each check point. An
        // exception leaves the loop.
        for (bool done = false; !done;) {
            done = loader.ProceedParsing(0, 0);
            stops.push_back(stream.GetOffset());
        }
        return stops;
    }
    /// Null if the section is refused.
    static runtime::Mesh* ReadMesh(const Bytes& section, bool atOnce = true) {
        RuvoStream stream = section.Stream();
        MeshLoader loader("rock", &stream, atOnce);
        Stops(loader, stream);
        // FinishProcess also follows a refused section and must leave the result null. Destroy()
        // is not called, so the mesh outlives the loader.
        loader.FinishProcess();
        return loader.GetResult();
    }
    static std::shared_ptr<JointConstructor> ReadJoints(const Bytes& section) {
        RuvoStream stream = section.Stream();
        JointLoader loader("hero", &stream, true);
        loader.ProceedParsing(0, 0);
        return loader.IsComplete() ? loader.GetResult() : nullptr;
    }
    /// A mesh with every channel, in which no two elements are equal.
    static MeshSection FullMesh(int vertices) {
        MeshSection mesh;
        for (int i = 0; i < vertices; ++i) {
            const auto f = static_cast<float>(i);
            mesh.positions.push_back({f, 1, 2});
            mesh.normals.push_back({3, f, 4});
            for (int set = 0; set < 3; ++set) {
                mesh.uvs[set].push_back({f, static_cast<float>(set + 5)});
            }
            // The count goes from 0 to 4 although two bones are stored: vertex 1201 has 1201 % 5 =
            // 1 and keeps one pair, vertex 1199 has 4 and keeps both.
            mesh.weights.push_back({.count = i % 5, .bone0 = i, .weight0 = 0.75f, .bone1 = -i, .weight1 = 0.25f});
            mesh.colors.push_back({f, 0.25f, 0.5f, 1});
            mesh.indexes.insert(mesh.indexes.end(), {i, 0, vertices - 1 - i});
        }
        mesh.bindPoses.assign(70, {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15});
        return mesh;
    }
};

TEST_F(SectionLoaders, AMeshHasEveryStoredChannelWhetherReadAtOnceOrInSlices) {
    MeshSection stored = FullMesh(1203);
    // Positions reach from 0 to 1202 along x, so bounds computed from them would not match these.
    stored.max = {3, 2, 1};
    stored.min = {1, -2, -1};
    for (const bool atOnce : {true, false}) {
        const runtime::Mesh* mesh = ReadMesh(stored.Write(), atOnce);
        ASSERT_NE(mesh, nullptr);
        EXPECT_EQ(mesh->Name(), "mesh");
        EXPECT_EQ(mesh->Positions(), stored.positions);
        EXPECT_EQ(mesh->Normals(), stored.normals);
        EXPECT_EQ(mesh->Colors(), stored.colors);
        EXPECT_TRUE(std::ranges::equal(mesh->Triangles(), stored.indexes, std::cmp_equal<uint32_t, int>));
        for (int set = 0; set < 3; ++set) {
            EXPECT_EQ(mesh->Uvs(set).at(1202), (runtime::Vec4{1202, set + 5.0f, 0, 0}));
        }
        EXPECT_EQ(mesh->BoneWeights().at(1201), (runtime::BoneWeight{{1201}, {0.75f}}));
        EXPECT_EQ(mesh->BoneWeights().at(1199), (runtime::BoneWeight{{1199, -1199}, {0.75f, 0.25f}}));
        // Poses are stored row by row, so the last column holds every fourth number.
        EXPECT_EQ(mesh->BindPoses().at(69).Column(3), (runtime::Vec4{3, 7, 11, 15}));
        EXPECT_EQ(mesh->Bounds().Min(), stored.min);
        EXPECT_EQ(mesh->Bounds().Max(), stored.max);
    }
}

TEST_F(SectionLoaders, MeshCheckPointsCountElementsAcrossChannelsAndRecords) {
    MeshSection mesh;
    mesh.positions.resize(600);
    mesh.normals.resize(600);
    mesh.indexes.resize(1800);
    mesh.bindPoses.resize(64);
    RuvoStream stream = Bytes()
                            .Add(mesh.Definition())
                            .Add(mesh.Vertices())
                            .Add(mesh.Triangles())
                            .Add(mesh.BindPoses())
                            .Int(399)
                            .Stream();
    MeshLoader loader("rock", &stream, false);
    // The definition takes 13 bytes, and 8 bytes precede the elements of each of the next three
    // records.
    const int vertices = 13 + 8, indexes = vertices + 1200 * 12 + 8, poses = indexes + 1800 * 2 + 8;
    // The count carries on across records: 600 positions and 400 normals make the first 1000, 200
    // normals and 800 indexes the second, 1000 indexes the third. The third ends with the record,
    // whose own stop follows at the same position.
    EXPECT_THAT(Stops(loader, stream),
                ElementsAre(13, vertices + 1000 * 12, vertices + 1200 * 12, indexes + 800 * 2, indexes + 1800 * 2,
                            indexes + 1800 * 2, poses + 63 * 64, poses + 64 * 64, poses + 64 * 64 + 4));

    // Within its budget, a time-sliced loader passes the check points.
    stream.Seek(0);
    MeshLoader unhurried("rock", &stream, false);
    EXPECT_TRUE(unhurried.ProceedParsing(runtime::Time::Real(), 0.001f));
    EXPECT_TRUE(unhurried.IsComplete());
}

TEST_F(SectionLoaders, AMeshIsBuiltOnceAndDestroyedWithItsLoader) {
    MeshSection quad = MeshSection::Quad();
    quad.uvs[0].clear();
    quad.positions.resize(40000);
    quad.indexes.back() = 39999;  // Indexes are unsigned.
    // There is no definition record, and the triangles come first.
    RuvoStream stream = Bytes().Add(quad.Triangles()).Int(16, 7).Add(quad.Vertices()).Int(399).Stream();
    MeshLoader loader("rock", &stream, true);
    EXPECT_TRUE(loader.ProceedParsing(0, 0));
    loader.FinishProcess();
    const runtime::Ref<runtime::Mesh> mesh = loader.GetResult();
    // A second mesh would replace the first, which nobody would then destroy.
    loader.FinishProcess();
    EXPECT_EQ(loader.GetResult(), mesh.Get());
    EXPECT_EQ(mesh->Triangles().back(), 39999U);
    EXPECT_FALSE(mesh->HasCpuCopy());
    loader.Destroy();
    EXPECT_FALSE(mesh);

    EXPECT_EQ(ReadMesh(Bytes().Int(399))->VertexCount(), 0);
    EXPECT_TRUE(ReadMesh(MeshSection::Quad().Write())->HasCpuCopy());
    MeshSection skinned = FullMesh(3);
    // A skinned mesh keeps its CPU copy even if the flag asks for its release.
    skinned.releaseAfterUpload = true;
    EXPECT_TRUE(ReadMesh(skinned.Write())->HasCpuCopy());
}

TEST_F(SectionLoaders, DamagedMeshesAreRefused) {
    EXPECT_EQ(ReadMesh(Bytes().Int(252, 399)), nullptr);
    EXPECT_TRUE(log.Contains("未知Token252 资源rock"));

    MeshSection quad = MeshSection::Quad();
    quad.indexes[4] = 4;
    EXPECT_EQ(ReadMesh(quad.Write()), nullptr);
    EXPECT_TRUE(log.Contains("A triangle of rock uses vertex 4"));

    // A count beyond the stream must throw, but a negative one is an empty record and parsing goes
    // on to the end token.
    for (const int token : {250, 251, 253}) {
        EXPECT_THROW(ReadMesh(Bytes().Int(token, INT32_MAX, 399)), OutOfRanceError);
        EXPECT_NE(ReadMesh(Bytes().Int(token, -5, 399)), nullptr);
    }
}

TEST_F(SectionLoaders, ATruncatedSectionThrowsOnceAndLeavesTheLoaderInvalid) {
    MeshSection mesh = FullMesh(3);
    mesh.bindPoses.resize(1);
    const std::vector<uint8_t> whole = mesh.Write().all;
    // The longest prefix lacks just the four bytes of the end token.
    for (std::size_t size = 0; size <= whole.size() - 4; ++size) {
        RuvoStream stream(std::vector(whole.begin(), whole.begin() + size), true);
        MeshLoader loader("rock", &stream, false);
        EXPECT_THROW(Stops(loader, stream), runtime::ApplicationError) << size;
        // A failed loader still reports that it is done, or a caller's loop would not end; IsVaild
        // tells failure from success.
        EXPECT_TRUE(loader.ProceedParsing(0, 0));
        EXPECT_FALSE(loader.IsVaild());
    }
    EXPECT_THAT([] { ReadMesh(Bytes().Int(221)); }, testing::ThrowsMessage<runtime::Error>("Unexpected end of file"));
}

TEST_F(SectionLoaders, JointsFormATreeInEveryVersion) {
    for (const int version : {0, 1, 2}) {
        // Both lost and hips have no parent. The root is hips, the later one and the one with
        // children.
        const JointSection section{version,
                                   {{"lost"},
                                    {"hand", 3, {1, 2, 3}, {1, 0, 0}, {4, 5, 6}},  // Its parent comes later.
                                    {"hips"},
                                    {"arm", 2}}};
        const auto joints = ReadJoints(section.Write());
        ASSERT_NE(joints, nullptr);
        EXPECT_EQ(joints->nRootBoneNode()->name, "hips");
        EXPECT_EQ(joints->nRootBoneNode()->rotation, runtime::kNoRotation);
        const BoneNodeData& hand = joints->Bones().at(1);
        EXPECT_EQ(hand.position, (Vec3{1, 2, 3}));
        EXPECT_EQ(hand.scale, (Vec3{4, 5, 6}));
        EXPECT_FLOAT_EQ(hand.rotation.x, 0.70710677f);
        EXPECT_FLOAT_EQ(hand.rotation.w, 0.70710677f);
        // Paths come in the order of the bones and leave out the root: hand lies under arm and
        // hips, which gives "|arm|hand". The root and the unattached bone get an empty path.
        EXPECT_THAT(joints->Instantiate(*runtime::Node::Create()).vPaths, ElementsAre("", "|arm|hand", "", "|arm"));
    }
    // A skeleton without bones is accepted, but has no root.
    EXPECT_EQ(ReadJoints(JointSection().Write())->nRootBoneNode(), nullptr);
}

TEST_F(SectionLoaders, JointsAreReadTenAtATime) {
    JointSection section;
    section.bones.resize(25);
    RuvoStream stream = section.Write().Stream();
    JointLoader loader("hero", &stream, false);
    // The first 8 bytes end in a stop, 8 more precede the bones, and the 25 bones come as 10, 10
    // and 5 of 42 bytes each. The end token is the last 4.
    EXPECT_THAT(Stops(loader, stream), ElementsAre(8, 16 + 10 * 42, 16 + 20 * 42, 16 + 25 * 42, 20 + 25 * 42));
    EXPECT_EQ(loader.BoneNum(), 25);
}

TEST_F(SectionLoaders, DamagedJointsAreRefused) {
    EXPECT_EQ(ReadJoints(Bytes().Int(1001, 1099)), nullptr);
    EXPECT_TRUE(log.Contains("未知Token1001资源hero"));
    for (const int parent : {-2, 2}) {
        EXPECT_EQ(ReadJoints(JointSection{.bones = {{"hips"}, {"arm", parent}}}.Write()), nullptr);
    }
    EXPECT_THROW(ReadJoints(Bytes().Int(1000, INT32_MAX, 1099)), OutOfRanceError);
}

TEST_F(SectionLoaders, AnUnknownRendererKindIsAMeshRenderer) {
    EXPECT_EQ(RendererType::Int2Type(2), eRendererType::eSpriteRenderer);
    EXPECT_THAT(log.Lines(), testing::IsEmpty());
    // Numbers above and below the known kinds fall back instead of failing.
    EXPECT_EQ(RendererType::Int2Type(3), eRendererType::eMeshRenderer);
    EXPECT_EQ(RendererType::Int2Type(-1), eRendererType::eMeshRenderer);
    EXPECT_TRUE(log.Contains("错误的Renderer类型-1"));
}

}  // namespace
