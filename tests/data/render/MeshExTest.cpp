/*
 * Checks the wrappers around runtime meshes and the small lookup types beside them. MakeMeshEx
 * builds each wrapper; the tests then read the generated vertices and indices back and change the
 * per-quad vectors through the setters. Slot numbers, counts and disabled channels are taken past
 * their limits to fix which misuse is ignored and which throws. The last two tests need no scene
 * and cover the type names and the primitive data records.
 */
#include "data/render/MeshEx.h"

#include "data/render/MeshType.h"
#include "data/render/PRIMITIVEDATADEFINE.h"
#include "data/render/ScreenCombineQuad.h"
#include "data/render/ScreenCombineWord.h"
#include "data/render/ScreenQuad.h"
#include "kernel/core/EngineErrors.h"
#include "tests/support/SceneFixture.h"

namespace LightQz {
namespace {

using runtime::Vec2;
using runtime::Vec3;
using runtime::Vec4;

class MeshExTest : public SceneFixture {};

TEST_F(MeshExTest, TheWrapperOwnsItsMesh) {
    const auto quad = MakeMeshEx<ScreenQuad>();
    // This reference watches the mesh: it turns false as soon as the mesh is destroyed, even
    // though the wrapper still exists.
    const runtime::Ref<runtime::Mesh> mesh = quad->Mesh();
    ASSERT_TRUE(mesh);
    quad->SetNormals({{0, 0, 1}});  // lengths are not compared
    quad->SetUV3s({{3, 4}});
    EXPECT_EQ(quad->GetNormals(), (std::vector<Vec3>{{0, 0, 1}}));
    EXPECT_EQ(quad->GetUV3(), (std::vector<Vec2>{{3, 4}}));
    EXPECT_TRUE(quad->GetUV2s().empty());

    LeakTracker& base = *quad;
    // Destroy, called through the base type, leaves the mesh alive. Whoever wants to be rid of the
    // mesh must call DestroyMesh.
    base.Destroy();
    EXPECT_TRUE(mesh);
    quad->DestroyMesh();
    EXPECT_FALSE(mesh);
    EXPECT_TRUE(quad->Mesh().WasSet());
    EXPECT_THROW(quad->NewEmpty(), AbstractMethodError);
}

TEST_F(MeshExTest, AScreenQuadIsPlacedByItsVectors) {
    const auto quad = MakeMeshEx<ScreenQuad>();
    EXPECT_EQ(quad->GetVertices(), (std::vector<Vec3>{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {1, 1, 0}}));
    // v runs against y: the corner at y = 0 has v = 1.
    EXPECT_EQ(quad->GetUVs(), (std::vector<Vec2>{{0, 1}, {1, 1}, {0, 0}, {1, 0}}));
    EXPECT_EQ(quad->GetTriangles(), (std::vector<uint32_t>{0, 2, 3, 0, 3, 1}));
    // Held as a reference, so the later setter calls must show up in this same object.
    const CusVec& place = quad->GetQuadOffset();
    EXPECT_EQ(place.val, (Vec4{0, 0, 1, 1}));
    EXPECT_EQ(quad->GetQuadUV().val, (Vec4{0, 0, 1, 1}));
    EXPECT_EQ(quad->GetQuadRGBA().val, (Vec4{1, 1, 1, 1}));
    quad->SetVertex(-1, -1, 2, 2);
    quad->SetOffset(5, 6);
    EXPECT_EQ(place.val, (Vec4{5, 6, 2, 2}));
    // Despite its name it replaces only the last two components; the offset 5, 6 stays.
    quad->SetOffsetScale(7, 8);
    EXPECT_EQ(place.val, (Vec4{5, 6, 7, 8}));
}

/// A mesh with positions only, without texture coordinates and colours.
class PlacesOnly : public ScreenCombineQuad {
public:
    // The flags are members of the base class, so they can only be assigned in the body, after the
    // base constructor has run.
    PlacesOnly() : ScreenCombineQuad(2, "places") { m_bHasUV = m_bHasColor = false; }
};

TEST_F(MeshExTest, CombinedQuadsHaveASlotEach) {
    const auto quads = MakeMeshEx<ScreenCombineQuad>(3, "three");
    ASSERT_EQ(quads->GetVertices().size(), 12u);
    for (int i = 0; i < 12; ++i) {
        // The integer division makes z the number of the quad: vertices 4 to 7 all have z = 1.
        EXPECT_EQ(quads->GetVertices()[i].z, static_cast<float>(i / 4));
    }
    EXPECT_EQ(quads->GetVertices()[5], (Vec3{1, -1, 1}));
    EXPECT_EQ(quads->GetUVs()[5], (Vec2{1, 0}));
    // Each quad repeats the pattern 0, 1, 3, 3, 1, 2 with 4 added per slot.
    EXPECT_EQ(quads->GetTriangles(), (std::vector<uint32_t>{0, 1, 3, 3, 1, 2, 4, 5, 7, 7, 5, 6, 8, 9, 11, 11, 9, 10}));
    quads->SetVertex(2, 1, 2, 3, 4);
    // Slot 3 is one past the end of three quads and is ignored without an error. A negative slot,
    // as below, throws instead.
    quads->SetVertex(3, 9, 9, 9, 9);
    quads->SetRGBA(0, 1, 0, 0, 1);
    EXPECT_EQ(quads->GetQuadOffset()[0], Vec4());
    EXPECT_EQ(quads->GetQuadOffset()[2], (Vec4{1, 2, 3, 4}));
    EXPECT_EQ(quads->GetRGBA()[0], (Vec4{1, 0, 0, 1}));
    EXPECT_THROW(quads->SetUV(-1, 0, 0, 1, 1), runtime::IndexError);

    const auto places = MakeMeshEx<PlacesOnly>();
    places->SetUV(0, 1, 1, 1, 1);
    // With the channel switched off even a negative slot is accepted, since there is no array to
    // write to.
    places->SetRGBA(-1, 1, 1, 1, 1);
    EXPECT_EQ(places->GetQuadOffset().Length(), 2);
    EXPECT_FALSE(places->GetUVOffset() || places->GetRGBA());

    const auto none = MakeMeshEx<ScreenCombineQuad>(0, "none");
    none->SetVertex(0, 1, 1, 1, 1);
    EXPECT_TRUE(none->GetVertices().empty());
    EXPECT_THROW(MakeMeshEx<ScreenCombineQuad>(-1, ""), runtime::ArgumentError);
}

TEST_F(MeshExTest, CombinedWordsNumberTheirVertices) {
    const auto words = MakeMeshEx<ScreenCombineWord>(192, "words");
    ASSERT_EQ(words->GetVertices().size(), 192u);
    EXPECT_EQ(words->GetVertices()[191], (Vec3{0, 0, 191}));
    EXPECT_EQ(words->GetTriangles().size(), 48u * 6);
    // The count is cut down to whole quads: 6 / 4 = 1 quad, so 4 vertices.
    EXPECT_EQ(MakeMeshEx<ScreenCombineWord>(6, "")->GetVertices().size(), 4u);
    // Integer division rounds towards zero, so -3 / 4 is 0 quads and valid, while -4 / 4 is -1 and
    // throws.
    EXPECT_TRUE(MakeMeshEx<ScreenCombineWord>(-3, "")->GetVertices().empty());
    EXPECT_THROW(MakeMeshEx<ScreenCombineWord>(-4, ""), runtime::ArgumentError);
}

TEST(MeshTypeTest, NamesAndNumbers) {
    // The entry at i - 1 is the native number of type i, so type 1 has the native number 3.
    constexpr int32_t kNative[] = {3, 0, 1, 2, 4, 5};
    for (int32_t i = 1; i <= 6; ++i) {
        const auto type = static_cast<eMeshType>(i);
        EXPECT_EQ(MeshType::NameToType(MeshType::TypeToName(type)), type);
        EXPECT_EQ(MeshType::NativeTypeToType(kNative[i - 1]), type);
    }
    EXPECT_EQ(MeshType::TypeToName(eMeshType::ePrimitiveCapsule), "Capsule");
    for (const int32_t type : {-1, 0, 7, 100}) {
        EXPECT_EQ(MeshType::TypeToName(static_cast<eMeshType>(type)), "");
    }
    // Names must match exactly; a different case or a trailing space yields the normal mesh.
    for (const char* name : {"capsule", "", "Cube "}) {
        EXPECT_EQ(MeshType::NameToType(name), eMeshType::eNormalMesh);
    }
    EXPECT_EQ(MeshType::NativeTypeToType(6), eMeshType::eNormalMesh);
    EXPECT_EQ(MeshType::NativeTypeToType(-1), eMeshType::eNormalMesh);
}

TEST(PRIMITIVEDATADEFINETest, RecordsComeFromTheirFactories) {
    const auto cube = CUBEDATA::GetCubeData(2, 3, 4);
    EXPECT_EQ(cube->_nLength, 2);
    EXPECT_EQ(cube->_nWidth, 3);
    EXPECT_EQ(cube->_nHeight, 4);
    EXPECT_EQ(cube->_uSection, 0);
    const auto cone = CONEDATA::GetConeData(1, 2, 16);
    EXPECT_EQ(cone->_nHeight, 1);
    EXPECT_EQ(cone->_nRadius, 2);
    EXPECT_EQ(cone->_uSection, 16);
    EXPECT_EQ(cone->name(), "none");
    try {
        PLANEDATA plane("");
        // FAIL records the failure and returns from the test, so the handler below cannot swallow
        // it.
        FAIL();
    } catch (const runtime::ApplicationError& error) {
        EXPECT_STREQ(error.what(), "不准自己new");
    }
}

}  // namespace
}  // namespace LightQz
