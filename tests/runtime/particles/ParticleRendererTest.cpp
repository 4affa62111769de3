/*
 * Checks the mesh that the renderer builds from live particles: the place, size and orientation of
 * the quads, their texture tiles, order, normals and custom data, and the order in which whole
 * systems are drawn. The tests change settings, run some frames and then read MeshToDraw, which
 * picks up changed renderer and texture settings without another frame. ExpectQuad and Tile decode
 * its four vertices per quad. NewSystem replaces both the system and its renderer, so settings
 * made before it are lost.
 */
#include <set>

#include "runtime/core/Json.h"
#include "runtime/core/Numbers.h"
#include "tests/runtime/particles/ParticleFixture.h"
#include "tests/support/Allocations.h"

namespace runtime {
namespace {

class ParticleRendererTest : public ParticleFixture {
protected:
    using Mode = ParticleRenderer::Mode;

    /// Checks the centre of the first quad, and its edges along the u and the v of the texture.
    void ExpectQuad(Vec3 center, Vec3 alongU, Vec3 alongV) {
        // The corners run from the lower left to the upper left, the upper right and the lower
        // right. Corners 0 and 2 are therefore opposite, and their mean is the centre.
        const std::vector<Vec3>& corners = renderer->MeshToDraw()->Positions();
        EXPECT_THAT((corners[0] + corners[2]) / 2, IsNear(center));
        EXPECT_THAT(corners[3] - corners[0], IsNear(alongU));
        EXPECT_THAT(corners[1] - corners[0], IsNear(alongV));
    }
    /// The lower left and the upper right texture coordinates of a quad.
    Vec4 Tile(int quad = 0) {
        const std::vector<Vec4>& uvs = renderer->MeshToDraw()->Uvs();
        return {uvs[quad * 4].x, uvs[quad * 4].y, uvs[quad * 4 + 2].x, uvs[quad * 4 + 2].y};
    }
};

TEST_F(ParticleRendererTest, ModesAndAlignmentsOrientTheQuad) {
    // The camera looks along x and 30 degrees down, past the particle, which flies along -z.
    camera->Transform().SetLocalPosition({-10, 0, 0});
    camera->Transform().SetLocalEuler({30, 90, 0});
    // The size is 1 by 2. The pivot is a fraction of it, so 0.25 in y moves the quad by 0.5.
    // Facing ignores the tilt of the camera, while the default alignment follows it: 2 * cos 30 is
    // 1.732. Local turns v over with the node. Stretch is 2 * 2 from the length plus 0.5 * 4 from
    // the speed, 6 in all, and lies behind the particle, from z = 0 to 6.
    const struct {
        const char* renderer;
        Vec3 center, alongU, alongV;
    } cases[] = {
        {R"({})", {}, {0, 0, -1}, {1, 1.732f, 0}},
        {R"({"alignment": "Facing"})", {}, {0, 0, -1}, {0, 2, 0}},
        {R"({"alignment": "World"})", {}, {1, 0, 0}, {0, 2, 0}},
        {R"({"alignment": "World", "pivot": {"x": 1, "y": 0.25}})", {1, 0.5f, 0}, {1, 0, 0}, {0, 2, 0}},
        {R"({"alignment": "Local"})", {}, {1, 0, 0}, {0, -2, 0}},
        {R"({"alignment": "Velocity"})", {}, {-1, 0, 0}, {0, 2, 0}},
        {R"({"renderMode": "HorizontalBillboard"})", {}, {1, 0, 0}, {0, 0, 2}},
        {R"({"renderMode": "VerticalBillboard"})", {}, {0, 0, -1}, {0, 2, 0}},
        {R"({"renderMode": "Stretch", "lengthScale": 2, "velocityScale": 0.5})", {0, 0, 3}, {0, 0, 6}, {0, -1, 0}},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.renderer);
        // A fresh renderer for each case keeps the JSON of one case from leaking into the next, as
        // FromJson changes just the fields it names.
        NewSystem();
        node->Transform().SetLocalEuler({180, 0, 0});
        Edit().main.startSize = {true, 0, 1, 2, 1};
        Edit().main.startSpeed = 4;
        FromJson(one.renderer, *renderer);
        Burst();
        ExpectQuad(one.center, one.alongU, one.alongV);
    }
    renderer->renderMode = Mode::None;
    EXPECT_EQ(renderer->MeshToDraw(), nullptr);
}

TEST_F(ParticleRendererTest, AMovingCameraStretchesRestingParticles) {
    renderer->renderMode = Mode::Stretch;
    renderer->lengthScale = 0;
    renderer->velocityScale = renderer->cameraVelocityScale = 1;
    Burst();
    // A frame lasts 0.02 seconds, so the camera moves at 0.06 / 0.02 = 3 units per second. The
    // length scale is 0, which leaves 3 as the whole length of the quad.
    camera->Transform().Translate({0.06f, 0, 0});
    Frames(1);
    ExpectQuad({1.5f, 0, 0}, {3, 0, 0}, {0, 1, 0});
}

TEST_F(ParticleRendererTest, SizeAndRotationFollowTheLife) {
    Edit().main.startLifetime = 2;
    Edit().main.startRotation.all = kPi / 4;
    Edit().rotationOverLifetime.enabled = true;
    Edit().rotationOverLifetime.values.all = kPi / 4;
    // After 1 of 2 seconds, the ramps give a width of 2 and a height of 0.5. The rotation is then
    // kPi / 4 at the start plus kPi / 4 from one second of turning, a quarter turn.
    Edit().sizeOverLifetime = {true, {true, 0, Ramp(1, 3), Ramp(1, 0), 1}};
    Burst();
    Frames(50);
    ExpectQuad({}, {0, -2, 0}, {0.5f, 0, 0});  // It has turned clockwise.
}

TEST_F(ParticleRendererTest, AlignedParticlesFaceAlongTheirStartDirection) {
    for (const ParticleSpace space : {ParticleSpace::Local, ParticleSpace::World}) {
        NewSystem();
        node->Transform().SetLocalEuler({20, 50, 70});
        Edit().main.simulationSpace = space;
        Edit().main.startRotation.all = 1;
        Edit().shape.enabled = Edit().shape.alignToDirection = true;
        Edit().shape.kind = ShapeModule::Kind::Sphere;
        Burst();
        const std::vector<Vec3>& corners = renderer->MeshToDraw()->Positions();
        // The edges have length 1, so their cross product is already a unit vector. The sum of
        // opposite corners points to the centre of the quad, which lies in the start direction
        // from the origin. The start rotation of 1 turns the quad about that axis and must not
        // tilt it.
        EXPECT_THAT(Cross(corners[3] - corners[0], corners[1] - corners[0]),
                    IsNear(Normalize(corners[0] + corners[2])));
    }
}

TEST_F(ParticleRendererTest, ScalingModesChooseWhatIsScaled) {
    using enum MainModule::Scaling;
    Node* parent = Node::Create("Parent");
    parent->Transform().SetLocalScale({2, 2, 2});
    // start scales the place of emission, and scale the speed and the size. Hierarchy takes 2 *
    // 1.5 = 3 for both, Local takes the node's own 1.5, and Shape takes 3 for the place but 1 for
    // the rest.
    for (const auto& [mode, start, scale] : {std::tuple{Hierarchy, 3.0f, 3.0f}, {Local, 1.5f, 1.5f}, {Shape, 3, 1}}) {
        for (const ParticleSpace space : {ParticleSpace::Local, ParticleSpace::World}) {
            NewSystem();
            node->SetParent(parent, Keep::Local);
            node->Transform().SetLocalScale({1.5f, 1.5f, 1.5f});
            Edit().main.scalingMode = mode;
            Edit().main.simulationSpace = space;
            Edit().main.startSpeed = 1;
            Edit().shape.enabled = true;
            Edit().shape.kind = ShapeModule::Kind::SingleSidedEdge;
            Edit().shape.radiusSweep.mode = ShapeModule::Sweep::Mode::BurstSpread;
            Burst();
            Frames(1, 1);
            // A single particle of a burst spread starts at the left end of the edge and then
            // flies up for one second at speed 1. Both simulation spaces must give the same
            // picture.
            ExpectQuad({-start, scale, 0}, {scale, 0, 0}, {0, scale, 0});
        }
    }
}

TEST_F(ParticleRendererTest, SizeLimitsAreFractionsOfTheViewport) {
    renderer->minParticleSize = 0.1f;
    renderer->maxParticleSize = 0.25f;
    for (const bool orthographic : {false, true}) {
        camera->orthographic = orthographic;
        for (const auto& [size, wanted] : {std::pair{0.001f, 0.1f}, {1000, 0.25f}}) {
            // Restarting keeps the renderer and its limits, which NewSystem would discard. Clear
            // removes the particle of the last size, so the first four corners belong to the new
            // one.
            system->Stop();
            system->Clear();
            system->Play();
            Edit().main.startSize.all = size;
            Burst();
            const std::vector<Vec3>& corners = renderer->MeshToDraw()->Positions();
            EXPECT_NEAR((camera->WorldToViewport(corners[3]) - camera->WorldToViewport(corners[0])).x, wanted, 0.001f);
        }
    }
}

TEST_F(ParticleRendererTest, TextureSheetsPlayFromTheTopLeft) {
    Edit().main.startLifetime = 1;
    Burst(40);
    Frames(15);
    // Starts from the defaults each time, then lays the common 4 by 2 sheet and the case's own
    // settings over them.
    const auto use = [this](const char* settings) {
        Edit().textureSheet = {};
        Edit().textureSheet.frameOverTime = Ramp(0, 1);
        FromJson(R"({"enabled": true, "tilesX": 4, "tilesY": 2})", Edit().textureSheet);
        FromJson(settings, Edit().textureSheet);
    };
    // The particles are at 0.3 of their life, so frame 0.3 * 8 = 2.4 shows tile 2, the third in
    // the top row. Two cycles give 4.8 and tile 4, the first in the bottom row. A start frame of
    // 0.875 adds 7 tiles, and 9 wraps to 1. A curve value of 1 stays on the last tile instead of
    // wrapping. Tile counts below 1 act as 1.
    const std::pair<const char*, Vec4> cases[] = {
        {R"({"enabled": false})", {0, 0, 1, 1}},
        {R"({})", {0.5f, 0.5f, 0.75f, 1}},
        {R"({"cycleCount": 2})", {0, 0, 0.25f, 0.5f}},
        {R"({"startFrame": {"constantMax": 0.875}})", {0.25f, 0.5f, 0.5f, 1}},
        {R"({"frameOverTime": {"mode": "Constant", "constantMax": 1}})", {0.75f, 0, 1, 0.5f}},
        {R"({"singleRow": true, "useRandomRow": false, "rowIndex": 1})", {0.25f, 0, 0.5f, 0.5f}},
        {R"({"flipU": 1, "flipV": 1})", {0.75f, 1, 0.5f, 0.5f}},
        {R"({"tilesX": 0, "tilesY": -3})", {0, 0, 1, 1}},
        {R"({"enabled": false})", {0, 0, 1, 1}},
    };
    for (const auto& [settings, tile] : cases) {
        use(settings);
        EXPECT_THAT(Tile(), IsNear(tile)) << settings;
    }

    use(R"({"singleRow": true, "flipU": 0.5})");
    std::set<std::pair<float, float>> corners;
    for (int quad = 0; quad < 40; ++quad) {
        corners.emplace(Tile(quad).x, Tile(quad).y);
    }
    // With 40 particles, it is very unlikely that one of the four combinations is missing.
    EXPECT_EQ(corners.size(), 4u);  // Two rows, mirrored or not.
}

TEST_F(ParticleRendererTest, SortModesOrderTheQuadsWithTheirCustomData) {
    using enum ParticleRenderer::Sort;
    Edit().main.startSpeed = Ramp(1, 100);  // The middle one of three particles gets farthest.
    // One particle appears at 0, 0.4 and 0.8 seconds. After one second they have flown for 1, 0.6
    // and 0.2 seconds and are about 1, 5.4 and 3.4 units away.
    Edit().emission.bursts = {{0, 1, 1, 3, 0.4f}};
    renderer->streamsCustomData = true;
    Frames(50);
    for (int i = 0; i < 3; ++i) {
        system->CustomData()[i].x = float(i);
    }
    // Quads that come later are drawn over earlier ones. Distance therefore puts the farthest
    // first, and OldestInFront puts the oldest last.
    for (const auto& [mode, wanted] :
         {std::pair{None, "012"}, {Distance, "120"}, {OldestInFront, "210"}, {YoungestInFront, "012"}}) {
        renderer->sortMode = mode;
        const Mesh& mesh = *renderer->MeshToDraw();
        std::string order;
        for (int quad = 0; quad < 3; ++quad) {
            // The custom data follows the texture coordinates in z. It holds the particle's index,
            // which identifies the quad after sorting.
            const int32_t particle = ToInt(mesh.Uvs()[quad * 4].z);
            EXPECT_EQ(mesh.Positions()[quad * 4].z, Live()[particle].position.z);
            order += ToText(particle);
        }
        EXPECT_EQ(order, wanted);
    }
}

TEST_F(ParticleRendererTest, MeshParticlesKeepTheirFacesOutwardsWhenMirrored) {
    Burst(2);
    // Builds a billboard mesh first, so that the switches to Mesh and back have to replace
    // existing contents.
    renderer->MeshToDraw();
    renderer->renderMode = Mode::Mesh;
    EXPECT_EQ(renderer->MeshToDraw(), nullptr);
    renderer->SetParticleMesh(Mesh::Primitive(Mesh::Kind::Cube));
    // A negative scale on one axis mirrors the cube, which turns its triangles inside out unless
    // their winding is reversed.
    node->Transform().SetLocalScale({-2, 1, 3});
    const Mesh& mesh = *renderer->MeshToDraw();
    EXPECT_EQ(mesh.VertexCount(), 2 * renderer->ParticleMesh()->VertexCount());
    EXPECT_THAT(mesh.Bounds().Size(), IsNear(Vec3{2, 1, 3}));
    for (std::size_t i = 0; i < mesh.Triangles().size(); i += 3) {
        const auto corner = [&](std::size_t offset) { return mesh.Positions()[mesh.Triangles()[i + offset]]; };
        const Vec3 front = Normalize(Cross(corner(1) - corner(0), corner(2) - corner(0)));
        // Both cubes are centred on the origin, so an outward face points the same way as its
        // corner's position.
        EXPECT_GT(Dot(front, corner(0)), 0);
        EXPECT_THAT(mesh.Normals()[mesh.Triangles()[i]], IsNear(front));
    }

    renderer->renderMode = Mode::Billboard;
    EXPECT_THAT(renderer->MeshToDraw()->Triangles(), testing::ElementsAre(0, 1, 2, 0, 2, 3, 4, 5, 6, 4, 6, 7));
    EXPECT_EQ(Tile(1), (Vec4{0, 0, 1, 1}));
}

TEST_F(ParticleRendererTest, LitBillboardsGetNormals) {
    renderer->SetSharedMaterial(Make<Material>(Shader::Find("Hidden/merge/static/diffuse")));
    Burst();
    EXPECT_THAT(renderer->MeshToDraw()->Normals(), testing::Each(IsNear(Vec3{0, 0, -1})));
    renderer->normalDirection = 0;
    // At 0 the normals point away from the centre of the quad; corner 2 is the upper right one.
    EXPECT_THAT(renderer->MeshToDraw()->Normals().at(2), IsNear(Normalize(Vec3{1, 1, 0})));
}

TEST_F(ParticleRendererTest, TheSortingFudgeReordersSystems) {
    // The cast below is valid only while this device is installed; the fixture's destructor
    // removes it.
    GraphicsDevice::Install(std::make_unique<RecordingDevice>());
    auto& device = static_cast<RecordingDevice&>(GraphicsDevice::Current());
    Burst(500);
    Clone(node.Get())->Transform().SetLocalPosition({0, 0, 3});
    for (const float fudge : {0.0f, 4.0f}) {
        renderer->sortingFudge = fudge;
        device.drawn.clear();
        Frames(1);
        ASSERT_EQ(device.drawn.size(), 2u);  // There is one draw call for each system.
        // The camera is 10 units from this system and 13 from the clone, so the clone is drawn
        // first. A fudge of 4 makes the 10 count as 14, and this system goes first.
        EXPECT_EQ(device.drawn[fudge > 0 ? 0 : 1].renderer.Get(), renderer);
    }
}

TEST_F(ParticleRendererTest, AWarmSystemAllocatesNothingAndItsMeshGoesWithIt) {
    FromJson(R"({"main": {"duration": 0.3, "maxParticles": 100}, "shape": {"enabled": true},
        "emission": {"rateOverTime": {"constantMax": 400}, "bursts": [{}]}, "textureSheet": {"enabled": true},
        "colorOverLifetime": {"enabled": true, "color": {"mode": "TwoGradients"}}})",
             Edit());
    Edit().main.startLifetime = Between(0.1f, 0.3f);
    renderer->sortMode = ParticleRenderer::Sort::Distance;
    renderer->streamsCustomData = true;
    // One second covers more than three loops of 0.3 seconds, so the buffers reach their working
    // size before the counting starts.
    Frames(50);
    const Allocations allocations;
    Edit().emission.rateOverTime = 300;
    Frames(50);
    system->Stop();
    system->Play();
    Frames(5);
    EXPECT_EQ(allocations.Count(), 0);

    // The Ref does not keep the mesh alive; it turns false once the mesh is destroyed along with
    // the node.
    const Ref<Mesh> mesh = renderer->MeshToDraw();
    Destroy(node.Get());
    EXPECT_FALSE(mesh);
}

}  // namespace
}  // namespace runtime
