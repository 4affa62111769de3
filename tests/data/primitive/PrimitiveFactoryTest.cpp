/*
 * Checks the built-in meshes of PrimitiveFactory against exact vertices and against geometric
 * rules that hold for a whole shape. The helpers compare one vertex, count distinct positions or
 * check one contiguous patch. The first test empties the factory's static slots, calls
 * InitPrimitiveMesh and reads the shared meshes back through GetPrimitive, so within it the order
 * of calls matters. The later tests build their own meshes with the Create functions and do not
 * need the slots to be filled.
 */
#include "data/primitive/PrimitiveFactory.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>
#include <set>
#include <tuple>

#include "tests/support/SceneFixture.h"

namespace LightQz {
namespace {

using runtime::Mesh;
using runtime::Vec2;
using runtime::Vec3;

class PrimitiveFactoryTest : public SceneFixture {};

Vec2 Uv(const Mesh& mesh, std::size_t index) {
    return {mesh.Uvs()[index].x, mesh.Uvs()[index].y};
}

// The tolerance bounds the length of the whole difference, not each component. Because the
// comparison is "less or equal", a tolerance of 0 can pass and then asks for an exact match.
void ExpectVertex(const Mesh& mesh, std::size_t index, Vec3 position, Vec3 normal, Vec2 uv, float tolerance) {
    SCOPED_TRACE(mesh.Name() + " " + std::to_string(index));
    EXPECT_LE(Length(mesh.Positions()[index] - position), tolerance);
    EXPECT_LE(Length(mesh.Normals()[index] - normal), tolerance);
    EXPECT_LE(Length(Uv(mesh, index) - uv), tolerance);
}

// Vertices that were split for normals or texture coordinates count once here, but only if their
// copies have exactly equal coordinates, since the set compares without a tolerance.
std::size_t DistinctPositions(const Mesh& mesh) {
    std::set<std::tuple<float, float, float>> positions;
    for (const Vec3 p : mesh.Positions()) {
        positions.emplace(p.x, p.y, p.z);
    }
    return positions.size();
}

/// The triangles use exactly these consecutive vertices, and their normals point to the side `facing`.
void ExpectPatch(const Mesh& mesh, std::size_t firstVertex, std::size_t vertices, std::size_t firstTriangle,
                 std::size_t triangles, Vec3 facing) {
    SCOPED_TRACE(mesh.Name() + " patch at vertex " + std::to_string(firstVertex));
    // The set is sorted, so its first and last elements are the lowest and highest index. Together
    // with the size they prove that there are no gaps: 92 different indices from 0 to 91 must be
    // all of them. At least one triangle is required, as begin() is dereferenced.
    std::set<uint32_t> used;
    for (std::size_t i = firstTriangle * 3; i < (firstTriangle + triangles) * 3; ++i) {
        used.insert(mesh.Triangles()[i]);
    }
    EXPECT_EQ(*used.begin(), firstVertex);
    EXPECT_EQ(*used.rbegin(), firstVertex + vertices - 1);
    EXPECT_EQ(used.size(), vertices);
    for (const uint32_t index : used) {
        // The limit lies just under 1/√3 = 0.5774, which is the component of a normal at the
        // corner where three patches meet.
        EXPECT_GT(Dot(mesh.Normals()[index], facing), 0.57f);
    }
}

TEST_F(PrimitiveFactoryTest, EachMeshIsSharedAndKnownByItsType) {
    // The slots are static and may have been filled by an earlier test, so they are emptied to
    // make the null result before initialization certain.
    for (const auto slot : {&PrimitiveFactory::s_mCube, &PrimitiveFactory::s_mSphere, &PrimitiveFactory::s_mCapsule,
                            &PrimitiveFactory::s_mCylinder, &PrimitiveFactory::s_mPlane, &PrimitiveFactory::s_mQuad}) {
        *slot = nullptr;
    }
    EXPECT_EQ(PrimitiveFactory::GetPrimitive(eMeshType::ePrimitiveCube), nullptr);

    PrimitiveFactory::InitPrimitiveMesh();
    // Vertices and triangle indices for the types 1 to 6, in that order. The plane, for example,
    // has 11 * 11 = 121 vertices and 10 * 10 squares of 6 indices = 600.
    constexpr std::size_t kCounts[][2] = {{24, 36}, {515, 2304}, {550, 2496}, {88, 240}, {121, 600}, {4, 6}};
    for (int32_t type = 1; type <= 6; ++type) {
        const Mesh* mesh = PrimitiveFactory::GetPrimitive(static_cast<eMeshType>(type));
        ASSERT_NE(mesh, nullptr);
        // A second request must return the same object, not an equal copy.
        EXPECT_EQ(PrimitiveFactory::GetPrimitive(static_cast<eMeshType>(type)), mesh);
        SCOPED_TRACE(mesh->Name());
        EXPECT_EQ(mesh->Name(), MeshType::TypeToName(static_cast<eMeshType>(type)));
        EXPECT_EQ(mesh->Positions().size(), kCounts[type - 1][0]);
        EXPECT_EQ(mesh->Triangles().size(), kCounts[type - 1][1]);
        EXPECT_EQ(mesh->TrianglesToDraw().size(), mesh->Triangles().size());
        EXPECT_TRUE(mesh->Tangents().empty() && mesh->Colors().empty() && mesh->Uvs(1).empty());
        for (std::size_t i = 0; i < mesh->Triangles().size(); i += 3) {
            const auto at = [&](std::size_t corner) { return mesh->Positions()[mesh->Triangles()[i + corner]]; };
            // The cross product of two edges gives the side from which the corners run in order.
            // It must agree with the normals of all three corners, so reversed triangles fail, and
            // so do triangles without area, whose product is zero.
            const Vec3 front = Cross(at(1) - at(0), at(2) - at(0));
            for (std::size_t corner = 0; corner < 3; ++corner) {
                EXPECT_GT(Dot(front, mesh->Normals()[mesh->Triangles()[i + corner]]), 0);
            }
        }
    }
    EXPECT_TRUE(log.Lines().empty());

    for (const eMeshType type : {eMeshType::eNormalMesh, eMeshType::eUndefine}) {
        log.Clear();
        EXPECT_EQ(PrimitiveFactory::GetPrimitive(type), nullptr);
        EXPECT_TRUE(log.Contains("Normal Mesh should not use Primitive Factory"));
    }
    // A direct call builds a new mesh with the same positions, so changing that one leaves the
    // shared mesh alone.
    EXPECT_NE(PrimitiveFactory::CreateSphere(), PrimitiveFactory::s_mSphere.Get());
    EXPECT_EQ(PrimitiveFactory::CreateSphere()->Positions(), PrimitiveFactory::s_mSphere->Positions());
}

TEST_F(PrimitiveFactoryTest, FlatFormsHaveTheirExactVertices) {
    const Mesh& cube = *PrimitiveFactory::CreateCubeMesh();
    ExpectVertex(cube, 1, {-0.5f, -0.5f, 0.5f}, {0, 0, 1}, {1, 0}, 0);
    ExpectVertex(cube, 4, {0.5f, 0.5f, -0.5f}, {0, 1, 0}, {0, 1}, 0);
    ExpectVertex(cube, 7, {-0.5f, -0.5f, -0.5f}, {0, 0, -1}, {1, 1}, 0);
    ExpectVertex(cube, 9, {-0.5f, 0.5f, 0.5f}, {0, 1, 0}, {1, 0}, 0);
    ExpectVertex(cube, 13, {0.5f, -0.5f, 0.5f}, {0, -1, 0}, {0, 1}, 0);
    ExpectVertex(cube, 18, {-0.5f, 0.5f, -0.5f}, {-1, 0, 0}, {1, 1}, 0);
    ExpectVertex(cube, 23, {0.5f, -0.5f, 0.5f}, {1, 0, 0}, {1, 0}, 0);
    // A face is not always four consecutive vertices: the top uses 4, 5, 8 and 9, the back 6, 7,
    // 10 and 11. Vertices 4 and 9 above accordingly share the upward normal.
    EXPECT_EQ(cube.Triangles(),
              (std::vector<uint32_t>{0,  2,  3,  0,  3,  1,  8,  4,  5,  8,  5,  9,  10, 6,  7,  10, 7,  11,
                                     12, 13, 14, 12, 14, 15, 16, 17, 18, 16, 18, 19, 20, 21, 22, 20, 22, 23}));

    const Mesh& plane = *PrimitiveFactory::CreatePlaneMesh();
    ExpectVertex(plane, 0, {5, 0, 5}, {0, 1, 0}, {0, 0}, 0);
    // With 11 vertices in a row, 13 is row 1, column 2: x = 5 - 2, z = 5 - 1, and the texture
    // coordinates are 2/10 and 1/10.
    ExpectVertex(plane, 13, {3, 0, 4}, {0, 1, 0}, {0.2f, 0.1f}, 0);
    ExpectVertex(plane, 120, {-5, 0, -5}, {0, 1, 0}, {1, 1}, 0);

    const Mesh& quad = *PrimitiveFactory::CreateQuadMesh();
    ExpectVertex(quad, 1, {0.5f, 0.5f, 0}, {0, 0, -1}, {1, 1}, 0);
    ExpectVertex(quad, 3, {-0.5f, 0.5f, 0}, {0, 0, -1}, {0, 1}, 0);
    EXPECT_EQ(quad.Triangles(), (std::vector<uint32_t>{0, 1, 2, 1, 0, 3}));
}

TEST_F(PrimitiveFactoryTest, TheCylinderWrapsItsTextureTwice) {
    const Mesh& cylinder = *PrimitiveFactory::CreateCylinderMesh();
    constexpr float kNear = 1e-6f;
    // Twenty directions, 18 degrees apart, starting at -162. So k = 9 is the direction +x (0
    // degrees) and k = 19 is -x (180 degrees).
    const auto ring = [](int k) {
        const double angle = (-162 + 18 * k) * 3.14159265358979 / 180;
        return Vec3{static_cast<float>(std::cos(angle)), 0, static_cast<float>(std::sin(angle))};
    };
    for (int k = 0; k < 20; ++k) {
        const Vec3 out = ring(k);
        // The factor runs from 1 to 10 twice around the ring, so u climbs from about 0.1 to 1 and
        // starts again at k = 10.
        const float u = 0.000694f + 0.099905f * static_cast<float>(k % 10 + 1);
        ExpectVertex(cylinder, k, out * 0.5f - Vec3{0, 1, 0}, out, {u, 0.000454f}, kNear);
        ExpectVertex(cylinder, 20 + k, out * 0.5f + Vec3{0, 1, 0}, out, {u, 0.999431f}, kNear);
        // The bottom cap stores its first two rim points in swapped order: vertex 48 is point 1
        // and vertex 49 is point 0.
        const Vec3 low = ring(k == 0 ? 1 : k == 1 ? 0 : k) * 0.5f;
        ExpectVertex(cylinder, 48 + k, low - Vec3{0, 1, 0}, {0, -1, 0},
                     {0.500224f + 0.992233f * low.x, 0.499944f - 0.992233f * low.z}, kNear);
        // The top cap mirrors u compared with the bottom one. The direction has length 1, so it is
        // halved here to get the radius of 0.5 that `low` already has.
        ExpectVertex(cylinder, 68 + k, out * 0.5f + Vec3{0, 1, 0}, {0, 1, 0},
                     {0.500224f - 0.992233f * out.x / 2, 0.499944f - 0.992233f * out.z / 2}, kNear);
    }
    ExpectVertex(cylinder, 41, {0, 1, 0}, {0, 1, 0}, {0.500224f, 0.499944f}, 0);
    // Points 9 and 19 have u near 1, while the next strip needs to begin near 0. They are
    // therefore repeated as 42 and 44 with a small u; otherwise that strip would squeeze the
    // texture backwards.
    ExpectVertex(cylinder, 42, cylinder.Positions()[9], {1, 0, 0}, {0.000694f, 0.000454f}, 0);
    ExpectVertex(cylinder, 44, cylinder.Positions()[19], {-1, 0, 0}, {0.000694f, 0.000454f}, 0);
    ExpectVertex(cylinder, 46, cylinder.Positions()[20], cylinder.Normals()[20], Uv(cylinder, 20), 0);
    ExpectVertex(cylinder, 47, cylinder.Positions()[0], cylinder.Normals()[0], Uv(cylinder, 0), 0);

    // Both arguments count triangles, hence the factor 3 to reach the indices.
    const auto triangles = [&](std::size_t first, std::size_t count) {
        const auto from = cylinder.Triangles().begin() + static_cast<std::ptrdiff_t>(first * 3);
        return std::vector<uint32_t>(from, from + static_cast<std::ptrdiff_t>(count * 3));
    };
    EXPECT_EQ(triangles(16, 5), (std::vector<uint32_t>{8, 28, 29, 8, 29, 9, 42, 43, 30, 42, 30, 10, 10, 30, 31}));
    // Triangles 38 and 39 close the side with the copies 44 to 47; from 40 on the bottom cap fans
    // around vertex 40.
    EXPECT_EQ(triangles(38, 4), (std::vector<uint32_t>{44, 45, 46, 44, 46, 47, 48, 40, 49, 50, 40, 48}));
    EXPECT_EQ(triangles(58, 3), (std::vector<uint32_t>{67, 40, 66, 49, 40, 67, 68, 41, 69}));
    EXPECT_EQ(triangles(79, 1), (std::vector<uint32_t>{87, 41, 68}));
}

TEST_F(PrimitiveFactoryTest, TheSphereIsSixPatchesWithOneSeam) {
    const Mesh& sphere = *PrimitiveFactory::CreateSphere();
    // A cube with 8 * 8 squares on each face has 6 * 64 + 2 = 386 points. The mesh holds 515
    // vertices because patches do not share their borders.
    EXPECT_EQ(DistinctPositions(sphere), 386u);
    EXPECT_LT(Length(sphere.Bounds().extents - Vec3{0.5f, 0.5f, 0.5f}), 1e-6f);
    ExpectVertex(sphere, 0, {0.2878f, -0.2878f, -0.2878f}, {0.5774f, -0.5774f, -0.5774f}, {0.3738f, 0.3182f}, 0.001f);
    ExpectPatch(sphere, 0, 92, 0, 128, {0, -1, 0});
    ExpectPatch(sphere, 92, 90, 128, 128, {0, 1, 0});
    // A plain patch is a grid of 9 * 9 = 81 vertices. The -x patch has 9 more, a second copy of
    // its seam column.
    ExpectPatch(sphere, 182, 81, 256, 128, {1, 0, 0});
    ExpectPatch(sphere, 263, 81, 384, 128, {0, 0, 1});
    ExpectPatch(sphere, 344, 90, 512, 128, {-1, 0, 0});
    ExpectPatch(sphere, 434, 81, 640, 128, {0, 0, -1});

    int poles[2] = {}, seams[2] = {};
    for (std::size_t i = 0; i < sphere.Positions().size(); ++i) {
        const Vec3 p = sphere.Positions()[i];
        const Vec2 uv = Uv(sphere, i);
        EXPECT_GE(Length(p), 0.4985f);
        EXPECT_LE(Length(p), 0.5003f);
        EXPECT_GT(Dot(sphere.Normals()[i], p / Length(p)), 0.99994f);
        // At a pole the longitude is undefined, so only v is checked there.
        if (p.x == 0 && p.z == 0) {
            ++poles[p.y > 0];
            EXPECT_NEAR(uv.y, p.y > 0 ? 0.974f : 0.02f, 0.002f);
            continue;
        }
        const float longitude = std::atan2(p.x, p.z) * runtime::kRadToDeg;
        const float latitude = std::asin(p.y / Length(p)) * runtime::kRadToDeg;
        const float u = 0.75f - longitude / 360;
        // The remainder folds the difference into -0.5 to 0.5, so coordinates a full turn apart
        // agree. On the seam, -0.0009 against an expected 1 leaves just -0.0009.
        EXPECT_NEAR(std::remainder(uv.x - u, 1.0f), 0, 0.01f);
        EXPECT_NEAR(uv.y, 0.5f + latitude / 180, std::abs(latitude) > 46 ? 0.04f : 0.03f);
        // The seam is the half circle towards -x. Its vertices come in pairs, one with u near 1
        // and one with u near 0, which the two counters below must confirm.
        if (p.z == 0 && p.x < 0) {
            ++seams[uv.x > 0.5f];
            EXPECT_NEAR(uv.x, uv.x > 0.5f ? 0.9983f : -0.0009f, 0.001f);
        }
    }
    EXPECT_THAT(poles, testing::ElementsAre(6, 6));
    EXPECT_EQ(seams[0], seams[1]);
    EXPECT_EQ(seams[0], 9 + 4 + 4);  // of the side and both caps
}

TEST_F(PrimitiveFactoryTest, TheCapsuleIsTheSphereTurnedAndPulledApart) {
    const Mesh& capsule = *PrimitiveFactory::CreateCapsuleMesh();
    // These are the 386 points of the sphere plus 32, because the ring at the equator exists twice
    // once the halves are apart.
    EXPECT_EQ(DistinctPositions(capsule), 418u);
    EXPECT_LT(Length(capsule.Bounds().extents - Vec3{0.5f, 1, 0.5f}), 1e-6f);
    ExpectVertex(capsule, 0, {-0.2886f, -0.7887f, 0.2886f}, {-0.5774f, -0.5774f, 0.5774f}, {0.3747f, 0.1116f}, 0.001f);
    ExpectPatch(capsule, 0, 90, 0, 128, {0, -1, 0});
    ExpectPatch(capsule, 90, 90, 128, 128, {0, 1, 0});
    // A side has one row of 8 squares more than on the sphere: 128 + 16 = 144 triangles on 9 * 10
    // vertices.
    ExpectPatch(capsule, 180, 90, 256, 144, {-1, 0, 0});
    ExpectPatch(capsule, 270, 90, 400, 144, {0, 0, -1});
    ExpectPatch(capsule, 460, 90, 687, 144, {0, 0, 1});
    // The patch with vertices 360 to 459 has triangles 544 to 686 and one more at the very end,
    // after the patch that starts at vertex 460. It is not one run, so ExpectPatch cannot be used
    // for it.
    EXPECT_GE(capsule.Triangles()[831 * 3], 360u);
    EXPECT_LT(capsule.Triangles()[831 * 3], 460u);

    int poles[2][2] = {};
    int band = 0;
    for (std::size_t i = 0; i < capsule.Positions().size(); ++i) {
        const Vec3 p = capsule.Positions()[i];
        const Vec2 uv = Uv(capsule, i);
        // Subtracts the nearest point of the inner axis from -0.5 to 0.5, so one radius check
        // serves the caps and the straight part. Vertex 0 with y = -0.7887 gives y = -0.2887 and a
        // length of about 0.5.
        const Vec3 out = p - Vec3{0, std::clamp(p.y, -0.5f, 0.5f), 0};
        EXPECT_NEAR(Length(out), 0.5f, 0.00015f);
        EXPECT_GT(Dot(capsule.Normals()[i], out / Length(out)), 0.9986f);
        EXPECT_NEAR(Length(capsule.Normals()[i]), 1, 0.0001f);
        EXPECT_NEAR(uv.y, (p.y + 1) / 2, 0.008f);
        if (p.x == 0 && p.z == 0) {
            ++poles[p.y > 0][uv.x > 0.5f];
            EXPECT_NEAR(uv.x, uv.x > 0.5f ? 0.75f : 0.25f, 0.002f);
            continue;
        }
        const float longitude = std::atan2(p.x, p.z) * runtime::kRadToDeg;
        EXPECT_NEAR(std::remainder(uv.x - (0.25f - longitude / 360), 1.0f), 0, 0.006f);
        // Selects the two rings where the caps meet the side; the margin above 0.5 absorbs
        // rounding. Their normals tilt slightly towards the caps instead of being level.
        if (std::abs(p.y) < 0.501f) {
            ++band;
            EXPECT_NEAR(capsule.Normals()[i].y, p.y > 0 ? 0.0507f : -0.0507f, 0.0001f);
            EXPECT_NEAR(uv.y, p.y > 0 ? 0.7463f : 0.2537f, 0.0001f);
        }
    }
    for (const auto& pole : poles) {
        EXPECT_THAT(pole, testing::ElementsAre(3, 3));
    }
    // Two rings, each with 9 vertices on four sides and one extra copy at the seam, 74 in all.
    EXPECT_EQ(band, 2 * (4 * 9 + 1));
}

}  // namespace
}  // namespace LightQz
