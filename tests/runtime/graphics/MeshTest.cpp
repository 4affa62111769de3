/*
 * Checks the built-in shapes, the bounds, the filtering of triangles and the release of vertex
 * data after upload. A mesh stores its channels as they are given, in any order, and sorts out
 * what fits together only when asked for TrianglesToDraw. Bounds and vertex count must outlive the
 * channels they were computed from.
 */
#include "runtime/graphics/Mesh.h"

#include "tests/support/SceneFixture.h"

using namespace runtime;

namespace {

class MeshTest : public SceneFixture {};

}  // namespace

TEST_F(MeshTest, PrimitivesHaveTheirSizeAndFaceOutward) {
    const struct {
        Mesh::Kind kind;
        Vec3 size;
    } cases[] = {
        {Mesh::Kind::Sphere, {1, 1, 1}}, {Mesh::Kind::Capsule, {1, 2, 1}}, {Mesh::Kind::Cylinder, {1, 2, 1}},
        {Mesh::Kind::Cube, {1, 1, 1}},   {Mesh::Kind::Plane, {10, 0, 10}}, {Mesh::Kind::Quad, {1, 1, 0}},
    };
    for (const auto& one : cases) {
        const Mesh& mesh = *Mesh::Primitive(one.kind);
        SCOPED_TRACE(mesh.Name());
        EXPECT_EQ(&mesh, Mesh::Primitive(one.kind));
        EXPECT_LT(Length(mesh.Bounds().Size() - one.size), 0.001f);
        EXPECT_LT(Length(mesh.Bounds().center), 0.001f);
        ASSERT_EQ(mesh.Normals().size(), mesh.Positions().size());
        ASSERT_EQ(mesh.Uvs().size(), mesh.Positions().size());
        const std::vector<uint32_t>& triangles = mesh.Triangles();
        ASSERT_FALSE(triangles.empty());
        for (std::size_t i = 0; i < triangles.size(); i += 3) {
            const Vec3 a = mesh.Positions().at(triangles[i]);
            const Vec3 b = mesh.Positions().at(triangles[i + 1]);
            const Vec3 c = mesh.Positions().at(triangles[i + 2]);
            // The order of the corners decides the front: (0,0,0), (0,1,0), (1,1,0) gives
            // (0,0,-1), towards negative z. A triangle without area gives zero and fails the next
            // check.
            const Vec3 front = Cross(b - a, c - a);
            EXPECT_GT(Length(front), 0);
            EXPECT_GT(Dot(front, mesh.Normals()[triangles[i]]), 0);
            // The sum of the corners points from the origin to the triangle's middle, so a solid's
            // faces must look the same way. Plane and quad pass through the origin, where the
            // product would be zero.
            if (one.size.y > 0 && one.size.z > 0) {
                EXPECT_GT(Dot(front, a + b + c), 0);
            }
        }
    }
    EXPECT_EQ(Mesh::Primitive(Mesh::Kind::Plane)->VertexCount(), 121);
    EXPECT_EQ(Mesh::Primitive(Mesh::Kind::Plane)->Normals()[0], (Vec3{0, 1, 0}));
    EXPECT_EQ(Mesh::Primitive(Mesh::Kind::Quad)->Normals()[0], (Vec3{0, 0, -1}));
}

TEST_F(MeshTest, BoundsFollowThePositionsUntilSetByHand) {
    Mesh* mesh = Make<Mesh>();
    mesh->SetPositions({{1, 1, 1}, {3, 1, 1}});
    // Bounds hold a centre and half the size: x from 1 to 3 gives centre 2 and extent 1.
    EXPECT_EQ(mesh->Bounds(), (Bounds{{2, 1, 1}, {1, 0, 0}}));
    const Bounds own{{0, 0, 0}, {9, 9, 9}};
    mesh->SetBounds(own);
    mesh->SetPositions({{5, 5, 5}});
    EXPECT_EQ(mesh->Bounds(), own);
    mesh->RecalculateBounds();
    EXPECT_EQ(mesh->Bounds().center, (Vec3{5, 5, 5}));
    mesh->SetBounds(own);
    // Clear also forgets that the bounds were set by hand, so the next positions count again.
    mesh->Clear();
    EXPECT_EQ(mesh->Bounds(), Bounds());
    mesh->SetPositions({{5, 5, 5}});
    EXPECT_EQ(mesh->Bounds().center, (Vec3{5, 5, 5}));
}

TEST_F(MeshTest, TrianglesBeyondTheVerticesDrawNothingAndAreLoggedOnce) {
    Mesh* mesh = Make<Mesh>();
    mesh->SetTriangles({0, 1, 2, 1, 2, 3, 0, 1});  // channels come in any order
    mesh->SetPositions({{0, 0, 0}, {0, 1, 0}, {1, 1, 0}});
    for (int i = 0; i < 3; ++i) {
        // With three vertices, 1, 2, 3 refers to a missing one and the trailing 0, 1 is no whole
        // triangle; only the first three indices remain.
        EXPECT_EQ(mesh->TrianglesToDraw(), (std::vector<uint32_t>{0, 1, 2}));
    }
    EXPECT_EQ(log.Lines().size(), 1u);
    EXPECT_EQ(mesh->Triangles().size(), 8u);  // stored as they came

    // Long lists are checked in blocks.
    for (const std::size_t invalid : {0, 70, 119}) {
        // All corners are 2, which is in range, so such flat triangles are kept. One bad index
        // costs its whole triangle, 120 - 3 = 117, whether it is the first corner, a middle one
        // (70 lies in 69 to 71) or the last.
        std::ranges::fill(mesh->EditTriangles(120), 2);
        mesh->EditTriangles(120)[invalid] = invalid == 0 ? 3 : UINT32_MAX;
        EXPECT_EQ(mesh->TrianglesToDraw().size(), 117u);
    }
}

TEST_F(MeshTest, ChannelsGoOnlyOnceTheDeviceHasThem) {
    Mesh* mesh = Make<Mesh>();
    mesh->SetPositions({{0, 0, 0}, {2, 0, 0}});
    mesh->OnUploaded();
    EXPECT_EQ(mesh->Positions().size(), 2u);
    // This is only a request: the positions stay readable until the next OnUploaded.
    mesh->DropCpuCopy();
    EXPECT_FALSE(mesh->HasCpuCopy());
    EXPECT_EQ(mesh->Positions().size(), 2u);
    mesh->OnUploaded();
    EXPECT_TRUE(mesh->Positions().empty());
    EXPECT_EQ(mesh->VertexCount(), 2);
    EXPECT_EQ(mesh->Bounds().center, (Vec3{1, 0, 0}));
    mesh->SetNormals({{0, 1, 0}});
    EXPECT_TRUE(mesh->HasCpuCopy());
    // New normals bring back a CPU copy, but the dropped positions are gone, so the count falls to
    // 0.
    EXPECT_EQ(mesh->VertexCount(), 0);
}
