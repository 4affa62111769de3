/*
 * Draws small scenes through the real graphics device and compares single pixels with expected
 * colours, to show that components and shaders agree on the data between them. A test builds its
 * objects, calls Render and then asks At for the colour at a point of the scene. The merged meshes
 * carry the number of their part in a uv set, by which the shaders pick an entry from the arrays
 * that the components supply.
 */
#include "render/effects/billboard/CombinedBillBoard.h"
#include "render/effects/lights/SceneCombinedObjectColorSet.h"
#include "render/effects/lights/SceneLightChecker.h"
#include "render/effects/lights/SceneLightInfo.h"
#include "tests/support/GlFixture.h"

namespace {

using namespace LightQz;
using namespace runtime;

/// Renders merged meshes and lit objects with a camera that looks at the origin from the front and from above.
class StaticScenePictureTest : public GlFixture {
protected:
    void SetUp() override {
        camera = Node::Create("camera")->Add<Camera>();
        camera->GetNode().SetTag("MainCamera");
        camera->background = kBlack;
        camera->SetTarget(Make<RenderTexture>(256, 256));
        LookFrom({0, 6, -9});
    }
    void LookFrom(Vec3 position) {
        camera->Transform().SetPosition(position);
        camera->Transform().LookAt({});
    }
    // The picture is read after a second frame, so values that a component writes late in the
    // first one are drawn as well.
    void Render() {
        FrameLoop::Frame();
        FrameLoop::Frame();
        picture = camera->Target()->ToImage();
    }
    // The point is projected with the camera as it stands now, so Render has to follow each
    // LookFrom before this is called. The point must lie in view, because the pixel position is
    // not clamped.
    Color At(Vec3 point) const {
        const Vec3 seen = camera->WorldToScreen(point);
        const uint8_t* pixel = picture.At(static_cast<int32_t>(seen.x), static_cast<int32_t>(seen.y));
        return Color{pixel[0] / 255.0f, pixel[1] / 255.0f, pixel[2] / 255.0f, 1};
    }

    static Node& Show(Mesh* mesh, std::string_view shader) {
        Node* node = Node::Create("object");
        node->Add<MeshFilter>()->SetSharedMesh(mesh);
        node->Add<MeshRenderer>()->SetSharedMaterial(Make<Material>(Shader::Find(shader)));
        return *node;
    }
    /// Upright squares of side 2 that face -z, numbered in one of the uv sets.
    static Mesh* MergedSquares(const std::vector<Vec3>& centers, int32_t indexSet) {
        std::vector<Vec3> positions;
        std::vector<Vec2> uvs, indexes;
        Mesh* mesh = Make<Mesh>();
        for (uint32_t i = 0; i < centers.size(); ++i) {
            for (const Vec2 corner : {Vec2{0, 0}, {0, 1}, {1, 1}, {1, 0}}) {
                // A corner runs from 0 to 1 and is stretched to -1 to 1 around the centre, which
                // gives the side of 2.
                positions.push_back(centers[i] + Vec3{corner.x * 2 - 1, corner.y * 2 - 1, 0});
                uvs.push_back(corner);
                indexes.push_back({float(i), float(i)});
            }
        }
        // The new mesh has no triangles yet, so this copy is just an empty list of the right type.
        auto triangles = mesh->Triangles();
        for (uint32_t first = 0; first < positions.size(); first += 4) {
            // Two triangles share the diagonal from corner 0 to corner 2. The second square starts
            // at vertex 4 and gets 4, 5, 6 and 4, 6, 7.
            for (const uint32_t corner : {0, 1, 2, 0, 2, 3}) {
                triangles.push_back(first + corner);
            }
        }
        mesh->SetNormals(std::vector<Vec3>(positions.size(), {0, 0, -1}));
        mesh->SetPositions(positions);
        mesh->SetUvs(0, uvs);
        mesh->SetUvs(1, std::vector<Vec2>(uvs.size(), {1, 1}));  // Light-map coordinates.
        // This has to come after the light-map coordinates: with an indexSet of 1 the part numbers
        // replace them.
        mesh->SetUvs(indexSet, indexes);
        mesh->SetTriangles(triangles);
        return mesh;
    }

    const std::vector<Vec3> kTwo{{-2, 1, 0}, {2, 1, 0}};
    Camera* camera = nullptr;
    Image picture;
};

TEST_F(StaticScenePictureTest, SceneLightsColourTheGroundAndTheWater) {
    Show(Mesh::Primitive(Mesh::Kind::Plane), "lightqz/terrain/ground_surface").Add<SceneLightChecker>();
    Node& water = Show(Mesh::Primitive(Mesh::Kind::Cube), "lightqz/water/surface_water_flow");
    water.Transform().SetPosition({3, 0, 1.5f});
    water.Add<SceneLightChecker>();
    for (const auto& [x, color] : {std::pair{-3.0f, Color{1, 0, 0, 1}}, {3.0f, Color{0, 1, 0, 1}}}) {
        auto* lamp = Node::Create("lamp")->Add<SceneLightInfo>();
        lamp->Transform().SetPosition({x, 0.6f, 0});
        lamp->LightColor = color;
        lamp->LightRange = 3;
    }
    Render();
    EXPECT_GT(At({-3, 0, 0}).r, 0.95f);
    EXPECT_GT(At({3, 0, 0}).g, 0.95f);
    // The point on top of the water is 1.5 from the green lamp, half its range of 3, so the green
    // lies between the full colour and the 0.2 of unlit ground.
    EXPECT_NEAR(At({3, 0.5f, 1.5f}).g, 0.7f, 0.03f);
    // This point is about 4.2 from both lamps and out of their range, so it shows the plain
    // ground.
    ExpectNear(At({0, 0, -3}), {0.2f, 0.2f, 0.2f, 1});
}

TEST_F(StaticScenePictureTest, CombinedBillboardsTurnAboutTheirOwnPositions) {
    // The squares are apart in x and in z, so neither hides the other from the front or from the
    // side.
    const std::vector<Vec3> centers{{-2, 1, -2}, {1, 1, 3}};
    Node& node = Show(MergedSquares(centers, 2), "Hidden/merge/particle/merge_static_add_color_billboard");
    Render();
    ExpectNear(At(centers[1] + Vec3{0.8f, 0, 0}), kWhite);  // Without the arrays, the mesh is drawn as it is.

    node.Add<CombinedBillBoard>()->m_arrPos = centers;
    // Seen along the x axis, squares that still faced -z would be mere lines. Turned to the camera
    // they extend 1 to each side in z, so an offset of 0.8 hits them and 1.2 misses.
    LookFrom({9, 6, 0});
    Render();
    for (const Vec3 center : centers) {
        ExpectNear(At(center + Vec3{0, 0.8f, 0.8f}), kWhite);
        ExpectNear(At(center + Vec3{0, -0.8f, -0.8f}), kWhite);
        ExpectNear(At(center + Vec3{0, 0, 1.2f}), kBlack);
    }
}

TEST_F(StaticScenePictureTest, EachPartOfAMergedMeshHasItsOwnColour) {
    auto* set = Show(MergedSquares(kTwo, 2), "Hidden/merge/static/opaque/texture").Add<SceneCombinedObjectColorSet>();
    set->m_nShaderType = 2;
    set->m_arrColor = {{1, 0, 0, 1}, {0, 0, 1, 1}};
    Render();
    ExpectNear(At(kTwo[0]), {1, 0, 0, 1});
    ExpectNear(At(kTwo[1]), {0, 0, 1, 1});
}

TEST_F(StaticScenePictureTest, MergedFoliageIsLitByItsFiveArrays) {
    for (const auto& [shader, indexSet] : {std::pair{"Hidden/merge/scenelight/shadow_branch_opaque", 2},
                                           {"Hidden/merge/scenelight/shadow_branch_transparent", 1}}) {
        Node& node = Show(MergedSquares(kTwo, indexSet), shader);
        auto* set = node.Add<SceneCombinedObjectColorSet>();
        set->m_nShaderType = 5;
        set->m_arrColor = {{0, 0.5f, 0, 1}, {1, 0, 0, 1}};
        set->m_arrShadowColor = {{1, 1, 1, 1}, {0, 0, 1, 1}};
        set->m_arrRotX = {{0, 0, -1, 0}, {0, 0, 1, 0}};  // The second is lit from behind.
        set->m_arrShadowIntensity = {1, 0.75f};
        set->m_arrAmbientIntensity = {1, 0};
        Render();
        // The light direction matches the normal, so the first square keeps its colour and gains
        // 0.2 of ambient light: 0 + 0.2, 0.5 + 0.2, 0 + 0.2.
        ExpectNear(At(kTwo[0]), {0.2f, 0.7f, 0.2f, 1});
        // The second square lies in shadow, and its intensity of 0.75 mixes a quarter of red with
        // three quarters of the blue shadow colour. Its ambient intensity of 0 adds nothing.
        ExpectNear(At(kTwo[1]), {0.25f, 0, 0.75f, 1});
        // Without this, the squares of the first shader would still be drawn in the picture of the
        // second.
        Destroy(&node);
    }
}

TEST_F(StaticScenePictureTest, TheOffsetsOfScrollingParticlesSelectPartsOfBothTextures) {
    Node& node = Show(MergedSquares(kTwo, 2), "lightqz/particle/particle_uv_add");
    Texture2D* texture = Plain({1, 1, 0, 1}, 2);
    texture->SetPixel(1, 1, {0, 1, 1, 1});
    Material& material = *node.Get<Renderer>()->SharedMaterial();
    material.SetMainTexture(texture);
    material.Values().SetTexture(Shader::Id("_Texture2"), texture);
    auto* set = node.Add<SceneCombinedObjectColorSet>();
    set->m_nShaderType = 4;
    set->m_mainUvOffset = {0, 0, 0.25f, 0.25f};
    set->m_secondUvOffset = {0, 0, 0.75f, 0.75f};
    Render();
    // The middle of the square has the coordinate 0.5. Adding 0.25 gives 0.75, the centre of the
    // cyan pixel, and adding 0.75 gives 1.25, which wraps to 0.25, the centre of a yellow one.
    // Cyan times yellow is green.
    ExpectNear(At(kTwo[0]), {0, 1, 0, 1});
}

}  // namespace
