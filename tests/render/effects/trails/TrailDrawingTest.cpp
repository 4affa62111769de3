/*
 * Renders the effects with OpenGL and checks the pixels, which covers the shaders as well as the
 * meshes. The fixture installs a device and an orthographic camera. A test spawns an effect from a
 * template record, runs frames to update it, calls Look to draw it, and then reads the picture
 * with ColorAt and MiddleAt. Both see only the latest Look, so a change to an effect needs another
 * one before it shows. The last test measures memory allocations and draws without a device.
 */
#include "runtime/gl/GlDevice.h"
#include "runtime/graphics/Camera.h"
#include "runtime/graphics/Graphics.h"
#include "tests/render/effects/trails/TrailFixture.h"
#include "tests/support/Allocations.h"

namespace LightQz {
namespace {

/// Draws with OpenGL. The camera looks along z and shows -4 to 4 in x and y.
class TrailDrawing : public TrailFixture {
protected:
    // The view is 8 units wide, so one unit is 16 pixels.
    static constexpr int kSize = 128;

    TrailDrawing() {
        runtime::GraphicsDevice::Install(runtime::MakeGlDevice({kSize, kSize, "", false}));
        camera.Transform().SetPosition({0, 0, -10});
        camera.orthographic = true;
        camera.orthographicSize = 4;
        camera.clearFlags = runtime::ClearFlags::Color;
        camera.background = runtime::kBlack;
        camera.SetEnabled(false);  // Only `Look` renders.
    }
    // The device is global. It is taken out here, before the base class is torn down, and does not
    // stay installed for the tests that follow.
    ~TrailDrawing() override { runtime::GraphicsDevice::Install(nullptr); }

    /// Renders and returns the number of draw calls.
    int Look() {
        runtime::GraphicsDevice& device = runtime::GraphicsDevice::Current();
        // The counter covers the whole frame, which may contain several calls of Look, so only the
        // difference belongs to this one.
        const int before = device.ThisFrame().drawCalls;
        camera.Render();
        picture = device.Read(nullptr, 0, 0, kSize, kSize);
        return device.ThisFrame().drawCalls - before;
    }
    // For example, 2.8 gives 6.8 * 16 = 108.8 and so pixel 108. The position must be at least -4
    // and below 4, because 4 itself would be pixel 128, outside the picture.
    static int PixelOf(float position) { return static_cast<int>((position + 4) * kSize / 8); }
    int ColorAt(float x, float y) const {
        const uint8_t* pixel = picture.At(PixelOf(x), PixelOf(y));
        return pixel[0] << 16 | pixel[1] << 8 | pixel[2];
    }
    /// The mean y of what is drawn at this x, or NaN if nothing is.
    float MiddleAt(float x) const {
        // Samples one point per pixel row. Black counts as background. An empty column gives NaN
        // and not 0, since 0 would pass for a line through the middle; NaN also fails every
        // EXPECT_NEAR.
        float sum = 0, count = 0;
        for (float y = -4; y < 4; y += 8.0f / kSize) {
            if (ColorAt(x, y) != 0) {
                sum += y;
                ++count;
            }
        }
        return count > 0 ? sum / count : NAN;
    }
    static void Connect(LinkLinesBehaviour& lines, Vec3 source, Vec3 destination) {
        lines.srcPos = source;
        lines.destPos = destination;
        // The new ends reach the shader in an update, so one frame has to run before the next
        // Look.
        Frames(1, kStep);
    }
    /// A texture of two pixels: red at the left or the bottom, then green.
    static runtime::Texture2D* RedThenGreen(int width, int height) {
        auto* texture = runtime::Make<runtime::Texture2D>(width, height);
        texture->SetPixel(0, 0, {1, 0, 0, 1});
        texture->SetPixel(width - 1, height - 1, {0, 1, 0, 1});
        // Without smoothing the two colours stay exact and can be compared for equality. Repeating
        // lets a scrolled texture wrap around.
        texture->SetSmooth(false);
        texture->SetRepeat(true);
        return texture;
    }

    // Members are initialised before the constructor's body runs, so the camera exists when the
    // body sets it up.
    runtime::Camera& camera = *runtime::Node::Create("camera")->Add<runtime::Camera>();
    runtime::Image picture;
};

TEST_F(TrailDrawing, ARibbonStaysWhereItsNodeHasBeenAndShowsTheWholeTexture) {
    auto& trail = Spawn<TrailBehaviour>(TrailRecord(kMissing), {-4, 1, 0});
    // The node's scale must not reach the ribbon. Three times the width would cover the points at
    // y = 1.55 and y = 1.2, which have to stay black.
    trail.Transform().SetLocalScale({3, 3, 3});
    Move(trail, {1, 0, 0}, 7);
    EXPECT_EQ(Look(), 1);
    EXPECT_GT(ColorAt(2.8f, 1.3f) >> 16, 180);  // The head is wide and red.
    EXPECT_EQ(ColorAt(2.8f, 1.55f), 0);
    EXPECT_GT(ColorAt(-2, 1) & 0xFF, 100);  // The tail is narrow and blue.
    EXPECT_EQ(ColorAt(-2, 1.2f), 0);
    EXPECT_EQ(ColorAt(3.2f, 1), 0);

    trail.colors = {};
    // This move along the view changes nothing in x and y but adds an eighth point at x = 3. The
    // texture's middle falls at 3.5 of the 7 intervals, which is x = 0.5, between the two samples
    // below.
    Move(trail, {0, 0, 0.5f});
    MaterialOf(trail).SetMainTexture(RedThenGreen(2, 1));
    // The clip range ends at x = 2, so the ribbon must be cut off before 2.2 although it reaches
    // 3.
    MaterialOf(trail).Values().SetVector(runtime::Shader::Id("_ClipRange0"), {-4, 4, 2, -4});
    Look();
    EXPECT_EQ(ColorAt(0.3f, 1), 0xFF0000);
    EXPECT_EQ(ColorAt(0.7f, 1), 0x00FF00);
    EXPECT_EQ(ColorAt(2.2f, 1), 0);
}

TEST_F(TrailDrawing, SmokeDriftsAsItAges) {
    // The camera looks straight down, so y in the picture is z in the world, the axis in which
    // this smoke drifts.
    camera.Transform().SetPosition({0, 10, 0});
    camera.Transform().SetEuler({90, 0, 0});
    auto& smoke = Spawn<SmokeTrailBehaviour>(
        SmokeRecord(kMissing, {FloatField("WidthShakeSpeed", 16), IntField("WidthSinCycle", 100)}), {-4, 0, 0});
    // The points lie at x = -3 to 3. The one at -1 is four steps old, so it has drifted 16 * 4/32
    // = 2 units. A cycle of 100 keeps the sine's sign the same for all seven points.
    Move(smoke, {1, 0, 0}, 7);
    EXPECT_EQ(Look(), 1);
    EXPECT_NEAR(MiddleAt(2.9f), 0, 0.1f);
    EXPECT_NEAR(MiddleAt(-1), -2, 0.1f);
}

TEST_F(TrailDrawing, ABeamIsAnArcWhateverShaderItsMaterialNames) {
    // The peak is at a quarter of the length, -3 + 0.25 * 6 = -1.5, with y = -1 + 2 = 1. Halfway
    // from there to the end, at 0.75, the parabola has lost a quarter of its height: -1 + 2 * 0.75
    // = 0.5.
    const LinesData arc{.uvSpeed = 1, .height = 2, .center = 0.25f, .minAngle = -90, .maxAngle = -90};
    auto& beam = Spawn<LinkTargetBehaviour>(BeamRecord(kMissing, arc));
    Connect(beam, {-3, -1, 0}, {3, -1, 0});
    for (const char* shader : {"lightqz/other/trail_add", "lightqz/particle/particle_uv_alpha",
                               "lightqz/3d/normal/transparent/texture", "lightqz/other/link_beam_add"}) {
        SCOPED_TRACE(shader);
        MaterialOf(beam).SetShader(runtime::Shader::Register(shader));
        EXPECT_EQ(Look(), 1);
        EXPECT_NEAR(MiddleAt(-1.5f), 1, 0.1f);
        EXPECT_NEAR(MiddleAt(0.75f), 0.5f, 0.1f);
        EXPECT_EQ(ColorAt(-3, -0.95f), 0xFFFFFF);
        EXPECT_EQ(ColorAt(2.95f, -1), 0xFFFFFF);
        EXPECT_EQ(ColorAt(-1.5f, 1.35f), 0);
    }

    MaterialOf(beam).SetShader(runtime::Shader::Find("lightqz/other/trail_add"));
    MaterialOf(beam).SetMainTexture(RedThenGreen(1, 2));
    Look();
    const int before = ColorAt(-1.5f, 1);
    Frames(16, kStep);  // The texture moves by half its length.
    Look();
    // The exclusive or swaps red and green, 0xFF0000 ^ 0xFFFF00 = 0x00FF00, so the test does not
    // depend on which colour was there first.
    EXPECT_EQ(ColorAt(-1.5f, 1), before ^ 0xFFFF00);

    beam.randomHeight.clear();
    Connect(beam, {2, -3, 0}, {2, 3, 0});  // A vertical line has no horizontal direction to bend into.
    Look();
    EXPECT_NE(ColorAt(2.2f, 0), 0);
    // A line without length has no direction and must draw nothing.
    Connect(beam, {1, 1, 1}, {1, 1, 1});
    Look();
    EXPECT_TRUE(std::isnan(MiddleAt(1)));
}

TEST_F(TrailDrawing, ABoltZigzagsBetweenFixedEndsAndFlickers) {
    // The angle of 90 degrees turns the jitter into the picture's plane. The limit of 0.6 below is
    // the jitter of 0.5 plus half the width, 0.1.
    const LinesData jagged{.width = 0.2f, .minAngle = 90, .maxAngle = 90, .jitter = 0.5f};
    auto& bolt = Spawn<LightingBoltBehaviour>(BoltRecord(kMissing, jagged));
    Connect(bolt, {-3, 0, 0}, {3, 0, 0});
    EXPECT_EQ(Look(), 1);
    int turns = 0;
    // Each of the 20 segments is 6 / 20 = 0.3 long, so the samples fall on the bolt's points. A
    // turn is where the slopes on both sides have opposite signs, which makes their product
    // negative.
    for (float x = -2.4f; x < 2.5f; x += 0.3f) {
        EXPECT_LT(std::abs(MiddleAt(x)), 0.6f) << x;
        turns += (MiddleAt(x) - MiddleAt(x - 0.3f)) * (MiddleAt(x + 0.3f) - MiddleAt(x)) < 0;
    }
    EXPECT_GE(turns, 6);
    EXPECT_NEAR(MiddleAt(-2.99f), 0, 0.12f);
    EXPECT_NEAR(MiddleAt(2.99f), 0, 0.12f);

    // Look overwrites the picture, so the first one is copied. One step of 1/32 second is longer
    // than the default random interval of 0.03, so the shape must change.
    const runtime::Image first = picture;
    Frames(1, kStep);
    Look();
    EXPECT_NE(picture.pixels, first.pixels);
}

TEST_F(TrailDrawing, EffectsAreNeverMergedEvenIfTheyShareAMaterial) {
    auto& upper = Spawn<TrailBehaviour>(TrailRecord(kMissing), {0, 2, 0});
    auto& lower = Spawn<TrailBehaviour>(TrailRecord(kMissing), {0, -2, 0});
    Move(upper, {1, 0, 0}, 3);
    Move(lower, {1, 0, 0}, 3);
    // With one material for both ribbons they could be merged, and there would be one draw call
    // instead of two.
    lower.GetNode().Get<runtime::Renderer>()->SetSharedMaterial(&MaterialOf(upper));
    EXPECT_EQ(Look(), 2);
    EXPECT_NE(ColorAt(2.5f, 2), 0);
    EXPECT_NE(ColorAt(2.5f, -2), 0);
}

TEST_F(TrailDrawing, EffectsTakeTheirMaterialsFromTheTemplatesDependencies) {
    constexpr int kEffect = 20000001, kMaterial = 60000001, kTint = 3;
    ShaderManager::Inst->m_dicProEngineID2NativeID[kTint] = runtime::Shader::Id("_TintColor");
    // This tint of 0.5 is drawn as full green, 0xFF, in the checks below.
    const MaterialSection green{
        .shaderId = kParticleShader, .queue = 3000, .properties = {MaterialSection::Vector(kTint, {0, 0.5f, 0, 0.5f})}};
    const TemplateSection effect{.nodes = {{1, "effect"},
                                           {2, "beam", 1, BeamRecord(kMaterial, {})},
                                           {3, "chain", 1, ChainRecord({kMaterial}, 1, 0)}}};
    AddFile({.id = kMaterial, .name = "green", .type = "material"}, green.Write().all);
    AddFile({.id = kEffect, .name = "effect", .type = "model"}, effect.Write().all);
    catalogue.AddDependencies(kEffect, {kMaterial});
    LoadCatalogue();

    auto& node = dynamic_cast<runtime::Node&>(*Load(kEffect)->InstantiateSceneNodeAndCombine(kLayer));
    auto& chain = *node.GetBelow<ChainBehaviour>(false);
    chain.srcPos = {-3, -2, 0};
    chain.destPos = {3, -2, 0};
    // Connect runs a frame, which also applies the chain's ends set above. With a link time of 0
    // the chain has its full length at once.
    Connect(*node.GetBelow<LinkTargetBehaviour>(false), {-3, 2, 0}, {3, 2, 0});
    EXPECT_EQ(Look(), 2);
    EXPECT_EQ(ColorAt(2.9f, 2.2f), 0x00FF00);
    EXPECT_EQ(ColorAt(2.9f, -2.4f), 0x00FF00);
    // An empty log shows that the material was found for both effects without a complaint.
    EXPECT_TRUE(log.Lines().empty()) << log.Lines().front().text;
}

TEST_F(TrailDrawing, WarmEffectsAllocateNothing) {
    runtime::GraphicsDevice::Install(nullptr);  // The driver's own allocations would be counted.
    // With the camera enabled, the frames that Move runs include its rendering.
    camera.SetEnabled(true);
    auto& trail = Spawn<RibbonBehaviour>(TrailRecord(kMissing));
    auto& smoke = Spawn<RibbonBehaviour>(SmokeRecord(kMissing, {FloatField("SegmentAlphaDecline", 1)}));
    auto& bolt = Spawn<LinkLinesBehaviour>(BoltRecord(kMissing, {.lines = 10}));
    auto& beam = Spawn<LinkLinesBehaviour>(BeamRecord(kMissing, {.lines = 10}));
    auto& chain = Spawn<ChainBehaviour>(ChainRecord({kMissing}, 1, 1));
    const auto run = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            bolt.destPos = beam.destPos = chain.destPos = trail.Transform().Position();
            // Moved by hand, because a second call of Move would run a second frame.
            smoke.Transform().SetPosition(bolt.destPos);
            Move(trail, {0.5f, 0, 0});
        }
    };
    // The first frames may allocate while buffers grow. Counting starts after them, and the 40
    // frames that follow last 1.25 seconds, long enough for trail points to expire and be
    // replaced.
    run(3);
    const Allocations allocations;
    run(40);
    EXPECT_EQ(allocations.Count(), 0);
}

}  // namespace
}  // namespace LightQz
