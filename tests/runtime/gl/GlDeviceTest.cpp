/*
 * Draws small pictures through the OpenGL ES device and reads pixels back, so that each rule of
 * the renderer is checked by what reaches the screen or a render texture. Most tests build a mesh
 * and a material, hand them to the fixture's Draw, which draws on the whole screen over what is
 * already there, and compare Seen() with a colour worked out by hand. Where a target, a part of
 * the screen or a depth buffer matters, they call Begin and Clear on GraphicsDevice::Current()
 * first and then DrawIntoPresent, which keeps that view. Light, fog and ambient tests write to the
 * shared RenderSettings::Current() before they draw.
 */
#include <gtest/gtest.h>

#include "runtime/core/Log.h"
#include "runtime/gl/GlDevice.h"
#include "runtime/graphics/BuiltInShaders.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/platform/Device.h"
#include "tests/support/GlFixture.h"

namespace runtime {
namespace {

// The shader for tests that need a plain colour with depth. DrawsTheFrontOfTriangles relies on its
// first pass culling back faces, and the depth tests rely on it both testing and writing depth.
constexpr char kUnlit[] = "lightqz/3d/normal/opaque/texture";

class GlDeviceTest : public GlFixture {};

TEST_F(GlDeviceTest, TellsWhatItIs) {
    EXPECT_NE(Device::Current().graphicsVersion.find("OpenGL ES 3"), std::string::npos);
    EXPECT_NE(Device::Current().graphicsName, "Unknown");
    EXPECT_GE(Device::Current().maxTextureSize, 2048);
    EXPECT_EQ(Screen::Width(), kSize);
}

/// Each pass of each built-in shader compiles and changes the picture.
TEST_F(GlDeviceTest, EveryProgramDraws) {
    Texture2D* texture = Plain({1, 1, 0, 1});
    // The loop counts through the enum by number, so StandIn has to stay the last kind: one placed
    // after it would not be drawn here.
    for (int kind = 0; kind <= static_cast<int>(ShaderKind::StandIn); ++kind) {
        const BuiltInShader shader = MakeBuiltIn(static_cast<ShaderKind>(kind));
        for (const ShaderPass& pass : shader.passes) {
            SCOPED_TRACE(pass.program);
            Material* material = Make<Material>();
            PropertyBlock& values = material->Values();
            // The material is made without a shader, so the defaults of the properties are copied
            // into it by hand. Textures get the yellow one instead, which differs from the
            // background in every colour channel.
            for (const ShaderProperty& property : shader.properties) {
                if (property.kind == ShaderProperty::Kind::Float) {
                    values.SetFloat(property.id, property.value.x);
                } else if (property.kind == ShaderProperty::Kind::Vector) {
                    values.SetVector(property.id, property.value);
                } else if (property.kind == ShaderProperty::Kind::Texture) {
                    values.SetTexture(property.id, texture);
                }
            }
            // These draw nothing, or nothing new, until they are told what.
            values.SetFloat(Shader::Id("_contrast"), 1);
            values.SetFloat(Shader::Id("_alpha"), 1);
            values.SetColor(Shader::Id("_GlowColor"), kWhite);
            values.SetVector(Shader::Id("_SDirection"), {0, -1, 0.001f, 0});
            values.SetVectors(Shader::Id("_PosUV"),
                              std::vector<Vec4>{{-1, -1, 0, 0}, {-1, 1, 0, 1}, {1, 1, 1, 1}, {1, -1, 1, 0}});
            values.SetVectors(Shader::Id("_PosOffset"), std::vector<Vec4>(4, Vec4{0, 0, 1, 1}));

            Mesh* mesh = Square();
            View view = WholeScreen();
            if (pass.program == program::kQuadText) {
                // All four vertices lie on the z axis, so the mesh covers no area by itself. The
                // corners come from _PosUV above, with z from 0 to 3 telling which of its four
                // entries a vertex takes.
                mesh = Make<Mesh>();
                mesh->SetPositions({{0, 0, 0}, {0, 0, 1}, {0, 0, 2}, {0, 0, 3}});
                mesh->SetTriangles({0, 1, 2, 0, 2, 3});
            } else if (pass.program == program::kShadow || pass.program == program::kShadowFaded ||
                       pass.program == program::kGroundShadows) {  // seen from above
                // Turns (x, y, z) into (x, -z, y), so a square lying on the ground fills the
                // screen. Its corner (-1, 0, 1) lands at (-1, -1, 0), and the triangles still run
                // counter-clockwise for the viewer.
                view.view = Mat4{{1, 0, 0, 0, 0, 0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1}};
                mesh = Make<Mesh>();
                mesh->SetPositions({{-1, 0, -1}, {-1, 0, 1}, {1, 0, 1}, {1, 0, -1}});
                mesh->SetTriangles({0, 1, 2, 0, 2, 3});
            } else if (pass.program == program::kSpritesMerged) {
                mesh = Make<Mesh>();
                mesh->CopyFrom(*Square());
                mesh->SetUvs(1, std::vector<Vec2>(4, Vec2{1, 0}));  // the opacity
            } else if (pass.program == program::kSky) {
                mesh = Mesh::Primitive(Mesh::Kind::Cube);
                view.projection = Perspective(60, 1, 0.1f, 10);
            }
            const Color background{0.2f, 0.3f, 0.4f, 1};
            // Capturing starts before the first device call for this pass, so whatever is logged
            // while it is prepared or drawn ends up as a failure below, even if the picture did
            // change.
            Log::Capture log;
            GraphicsDevice& device = GraphicsDevice::Current();
            device.Begin(view);
            device.Clear(true, true, background);
            // The cleared pixel is read back rather than compared with the background colour. 0.3
            // has no exact value in eight bits, so a comparison with the constant could find a
            // difference although nothing was drawn.
            const Color before = Seen();
            DrawCall call;
            call.mesh = mesh;
            call.material = material;
            call.pass = &pass;
            device.Draw(call);
            EXPECT_NE(Seen(), before);
            for (const LogLine& line : log.Lines()) {
                ADD_FAILURE() << line.text;
            }
        }
    }
}

TEST_F(GlDeviceTest, AMissingShaderIsSeen) {
    Log::Capture log;
    Draw(Make<Material>(Shader::FindOrStandIn("no/such/shader")));
    EXPECT_EQ(Seen(), (Color{1, 0, 1, 1}));
    EXPECT_TRUE(log.Contains("no/such/shader"));
}

TEST_F(GlDeviceTest, DrawsTheFrontOfTriangles) {
    Material* material = Colored(kUnlit, kWhite);
    const ShaderPass& pass = material->Shader()->Passes().front();
    ASSERT_EQ(pass.cull, Cull::Back);
    // A negative scale on one axis reverses the winding on the screen. The device has to swap
    // which winding counts as the front for such a matrix, or mirrored objects would show their
    // insides.
    const Mat4 mirrored = Trs({}, kNoRotation, {-1, 1, 1});
    // (b-a)x(c-a) is +z. View space looks along -z, so a viewer that keeps left and right sees the front.
    Mesh* front = Make<Mesh>();
    // The triangle is symmetric in x and at height 0 spans -1.5 to 1.5, so mirroring it changes
    // the winding but not the pixels it covers.
    front->SetPositions({{-3, -3, 0}, {3, -3, 0}, {0, 3, 0}});
    front->SetTriangles({0, 1, 2});
    Mesh* back = Make<Mesh>();
    back->SetPositions(front->Positions());
    back->SetTriangles({0, 2, 1});

    for (const Mat4& world : {kIdentity, mirrored}) {
        Clear();
        Draw(material, front, world);
        EXPECT_EQ(Seen(), kWhite);
        Clear();
        Draw(material, back, world);
        EXPECT_EQ(Seen(), kBlack);
    }
}

TEST_F(GlDeviceTest, NearThingsCoverFarOnes) {
    Material* red = Colored(kUnlit, {1, 0, 0, 1});
    Material* blue = Colored(kUnlit, {0, 0, 1, 1});
    // Both orders are needed. With red first, blue must fail the depth test; with red last, red
    // must pass it. Either order alone could succeed without a working depth buffer or with a
    // reversed comparison.
    for (const bool redFirst : {true, false}) {
        Clear();
        const Mat4 near = Trs({0, 0, 0.5f}, kNoRotation, {1, 1, 1});
        redFirst ? Draw(red, Square(), near) : Draw(blue, Square());
        redFirst ? Draw(blue, Square()) : Draw(red, Square(), near);
        EXPECT_EQ(Seen(), (Color{1, 0, 0, 1}));
    }
}

/// The device clears the depth buffer of the screen only before something needs it.
TEST_F(GlDeviceTest, NothingOfTheLastFrameCoversTheNextOne) {
    // At z = 5 this square is nearer than everything drawn later at z = 0, so any depth left over
    // from it would hide the later squares.
    const Mat4 near = Trs({0, 0, 5}, kNoRotation, {1, 1, 1});
    Draw(Colored(kUnlit, {1, 0, 0, 1}), Square(), near);
    Clear();
    View left = WholeScreen();
    left.pixels.width = kSize / 2;
    GraphicsDevice::Current().Begin(left);
    DrawIntoPresent(Colored(kUnlit, {0, 1, 0, 1}));
    ExpectNear(Seen(1, 1), {0, 1, 0, 1});
    // The view was only the left half when depth was first needed after the clear. Blue on the
    // right shows that the postponed clear covered the whole screen and not just that view.
    Draw(Colored(kUnlit, {0, 0, 1, 1}));
    ExpectNear(Seen(kSize - 1, 1), {0, 0, 1, 1});

    // Clearing a part of the screen leaves the rest.
    Draw(Colored(kUnlit, {1, 0, 0, 1}), Square(), near);
    GraphicsDevice::Current().Begin(left);
    GraphicsDevice::Current().Clear(false, true, {});
    // Green is drawn over the whole screen but is farther away than red. It wins on the left,
    // where depth was cleared, and loses on the right, where red's depth must still stand.
    Draw(Colored(kUnlit, {0, 1, 0, 1}));
    ExpectNear(Seen(1, 1), {0, 1, 0, 1});
    ExpectNear(Seen(kSize - 1, 1), {1, 0, 0, 1});
}

/// The device changes the frame buffer when draw calls begin or cease to need depth.
TEST_F(GlDeviceTest, FlatAndSolidThingsShareThePicture) {
    Material* flat = Make<Material>(Shader::Find("Unlit/Transparent Colored"));
    // Halves a square that spans -1 to 1 and moves it, so that a centre of (-0.5, -0.5) fills
    // exactly the lower left quarter. kLow and kHigh are the middles of the quarters in pixels.
    const auto quarter = [](float x, float y, float z) { return Trs({x, y, z}, kNoRotation, {0.5f, 0.5f, 1}); };
    const auto colored = [](Color color) {
        Mesh* mesh = Square();
        mesh->SetColors(std::vector<Color>(4, color));
        return mesh;
    };
    constexpr int32_t kLow = kSize / 4, kHigh = kSize * 3 / 4;
    const auto expectPicture = [&] {
        ExpectNear(Seen(kLow, kLow), {0, 1, 0, 1});
        ExpectNear(Seen(kHigh, kLow), {1, 0, 0, 1});
        ExpectNear(Seen(kLow, kHigh), {0, 0, 0, 1});
        ExpectNear(Seen(kHigh, kHigh), {1, 1, 0, 1});
    };
    // Later frames start with whatever frame buffer and depth state the one before left behind,
    // which a single frame would not exercise.
    for (int frame = 0; frame < 3; ++frame) {
        SCOPED_TRACE(frame);
        Clear();
        Draw(flat, colored({0, 1, 0, 1}), quarter(-0.5f, -0.5f, 0));
        Draw(Colored(kUnlit, {1, 0, 0, 1}), Square(), quarter(0.5f, -0.5f, 1));
        // Blue lies behind the red square at z = 1 and must stay hidden: flat things still have to
        // respect depth that solid ones wrote earlier in the frame.
        Draw(flat, colored({0, 0, 1, 1}), quarter(0.5f, -0.5f, 0));
        GraphicsDevice::Current().Begin(WholeScreen());
        GraphicsDevice::Current().Clear(false, true, {});
        // Yellow comes after a clear of depth alone, so the colours of the other quarters must
        // survive the new Begin. They are checked again after Present, which must not disturb them
        // either.
        Draw(flat, colored({1, 1, 0, 1}), quarter(0.5f, 0.5f, -5));
        expectPicture();
        GraphicsDevice::Current().Present();
        expectPicture();
    }
}

TEST_F(GlDeviceTest, BlendsAsThePassSays) {
    const Color half{1, 0, 0, 0.5f};
    struct Case {
        Blend blend;
        Color seen;
    };
    // The source is (1, 0, 0) with alpha 0.5 over grey 0.5. Alpha gives red 1 * 0.5 + 0.5 * 0.5 =
    // 0.75 and green 0.25; Premultiplied adds the source unscaled, 1 + 0.25, which is cut to 1;
    // Multiply gives 0.5 * 1 and 0. Only Off leaves the source's alpha in the picture.
    for (const Case& one : {Case{Blend::Off, {1, 0, 0, 0.5f}}, Case{Blend::Alpha, {0.75f, 0.25f, 0.25f, 1}},
                            Case{Blend::Add, {1, 0.5f, 0.5f, 1}}, Case{Blend::Premultiplied, {1, 0.25f, 0.25f, 1}},
                            Case{Blend::Multiply, {0.5f, 0, 0, 1}}}) {
        ShaderPass pass;
        pass.program = program::kSprite;
        pass.blend = one.blend;
        Clear({0.5f, 0.5f, 0.5f, 1});
        Draw(Colored("Sprite", half), Square(), kIdentity, &pass);
        ExpectNear(Seen(), one.seen);
    }
}

TEST_F(GlDeviceTest, AFadedMeshShowsWhatIsBehindIt) {
    constexpr Color kBackground{0.5f, 0.5f, 0.5f, 1};
    MeshRenderer* renderer = Node::Create()->Add<MeshRenderer>();
    for (const Blend blend : {Blend::Off, Blend::Alpha, Blend::Add, Blend::Premultiplied, Blend::Multiply}) {
        SCOPED_TRACE(static_cast<int>(blend));
        ShaderPass pass;
        pass.program = program::kSprite;
        pass.blend = blend;
        const auto draw = [&](float opacity) {
            renderer->SetOpacity(opacity);
            Clear(kBackground);
            DrawCall call;
            call.mesh = Square();
            call.material = Colored("Sprite", {0.5f, 0, 0.2f, 0.5f});
            call.pass = &pass;
            call.renderer = renderer;
            call.overrides = renderer->GetPropertyBlock();
            GraphicsDevice::Current().Draw(call);
        };
        const auto seenWith = [&](float opacity) {
            draw(opacity);
            Color seen = Seen();
            // With Blend::Off the full picture carries the material's alpha of 0.5, while a faded
            // one is blended with what is behind it. Only the colours are meant to be compared.
            seen.a = 1;
            return seen;
        };
        // Whatever the blend mode, opacity must mix the finished picture with the background. For
        // Off the full green is 0, so at 0.25 it is 0.5 * 0.75 = 0.375, and blue is 0.5 + (0.2 -
        // 0.5) * 0.25 = 0.425.
        ExpectNear(seenWith(0.25f), Lerp(kBackground, seenWith(1), 0.25f));
        ExpectNear(seenWith(0.002f), kBackground);

        constexpr Color behind{0, 1, 0, 1};
        // A nearly invisible mesh must not write depth. If it did, the green square drawn
        // afterwards at z = -0.5 would be cut away by something nobody can see.
        draw(0.002f);
        ShaderPass opaque;
        opaque.program = program::kSprite;
        DrawIntoPresent(Colored("Sprite", behind), Square(), Trs({0, 0, -0.5f}, Quat{0, 0, 0, 1}, {1, 1, 1}), &opaque);
        ExpectNear(Seen(), behind);
    }
}

TEST_F(GlDeviceTest, MissingChannelsAreWhiteOrZero) {
    Mesh* mesh = Make<Mesh>();
    mesh->SetPositions({{-1, -1, 0}, {1, -1, 0}, {1, 1, 0}, {-1, 1, 0}});
    mesh->SetTriangles({0, 1, 2, 0, 2, 3, 1, 2, 9});  // the last one leads nowhere
    Texture2D* texture = Make<Texture2D>(2, 2);
    texture->SetSmooth(false);
    // The mesh has no texture coordinates, so they read as zero and pick this texel. It has no
    // colours either; if those read as zero instead of white, the result would be black.
    texture->SetPixel(0, 0, {0, 1, 1, 1});
    Material* material = Colored("Sprite", kWhite);
    material->SetMainTexture(texture);
    Log::Capture log;
    Draw(material, mesh);
    EXPECT_EQ(Seen(), (Color{0, 1, 1, 1}));
    // The triangle with index 9 points beyond the four vertices. It must be reported once, and the
    // two good triangles must still be drawn.
    EXPECT_EQ(log.Lines().size(), 1u);
}

TEST_F(GlDeviceTest, ChangesOfTexturesAndMeshesArrive) {
    Texture2D* texture = Plain({1, 0, 0, 1}, 8);
    Material* material = Colored(kUnlit, kWhite);
    material->SetMainTexture(texture);
    Mesh* mesh = Make<Mesh>();
    mesh->SetPositions({{-1, -1, 0}, {1, -1, 0}, {1, 1, 0}, {-1, 1, 0}});
    mesh->SetUvs(0, std::vector<Vec2>{{0, 0}, {1, 0}, {1, 1}, {0, 1}});
    mesh->SetTriangles({0, 1, 2, 0, 2, 3});
    Draw(material, mesh);
    EXPECT_EQ(Seen(kSize / 2, 1), (Color{1, 0, 0, 1}));

    for (int x = 0; x < 8; ++x) {
        texture->SetPixel(x, 0, {0, 1, 0, 1});  // row 0 is the bottom
    }
    // Drawn over the first picture without clearing, so a surface at equal depth has to pass the
    // depth test. Only the bottom row of texels changed; the top of the picture must stay red.
    Draw(material, mesh);
    EXPECT_EQ(Seen(kSize / 2, 1), (Color{0, 1, 0, 1}));
    EXPECT_EQ(Seen(kSize / 2, kSize - 1), (Color{1, 0, 0, 1}));

    texture->Resize(1, 1);
    texture->SetPixel(0, 0, {0, 0, 1, 1});
    mesh->SetPositions({{-1, -1, 0}, {0, -1, 0}, {0, 1, 0}, {-1, 1, 0}});
    // The new positions have not been drawn yet when the copy is dropped, so they must reach the
    // GPU all the same. The second round below shows that the mesh can be drawn again without the
    // copy.
    mesh->DropCpuCopy();
    for (int time = 0; time < 2; ++time) {
        Clear();
        Draw(material, mesh);
        EXPECT_EQ(Seen(2, kSize / 2), (Color{0, 0, 1, 1}));
        EXPECT_EQ(Seen(kSize - 2, kSize / 2), kBlack);
    }
}

TEST_F(GlDeviceTest, ReadsEveryPixelFormat) {
    using enum PixelFormat;
    for (const PixelFormat format : {Rgba32, Rgb24, Alpha8, Rgb565, Rgba4444, HalfRgba}) {
        SCOPED_TRACE(static_cast<int>(format));
        // OpenGL expects rows to start on multiples of four bytes unless told otherwise. A row of
        // Rgb24 is 9 bytes here and would be read as 12, shifting the middle texel, which is the
        // only green one.
        Texture2D* texture = Make<Texture2D>(3, 3, format);  // rows that do not end on four bytes
        for (int i = 0; i < 9; ++i) {
            texture->SetPixel(i % 3, i / 3, {1, 0, 0, 1});
        }
        texture->SetPixel(1, 1, {0, 1, 0, 1});
        texture->SetSmooth(false);
        Material* material = Colored("Sprite", kWhite);
        material->SetMainTexture(texture);
        Clear();
        Draw(material);
        // Compared with what the texture itself reports and not with green, since a format such as
        // Alpha8 cannot hold the colour that was set.
        EXPECT_EQ(Seen(), texture->Pixel(1, 1));
    }
}

TEST_F(GlDeviceTest, RenderTexturesAreDrawnIntoAndSampled) {
    RenderTexture* target = Make<RenderTexture>(8, 8);
    EXPECT_EQ(target->ToImage().At(0, 0)[3], 0);  // clear at first

    View view = WholeScreen();
    view.target = target;
    // Four of eight rows, so clearing must stop after row 3. That is why row 3 reads 255 and row 4
    // reads 0 below.
    view.pixels = {0, 0, 8, 4};  // the lower half
    GraphicsDevice::Current().Begin(view);
    GraphicsDevice::Current().Clear(true, true, {1, 1, 0, 1});
    Blit(target, nullptr);
    EXPECT_EQ(Seen(4, 4), (Color{1, 1, 0, 1}));
    EXPECT_EQ(Seen(4, kSize - 4).a, 0);
    EXPECT_EQ(target->ToImage().At(7, 3)[0], 255);
    EXPECT_EQ(target->ToImage().At(7, 4)[0], 0);

    // Out of bounds reads nothing.
    const Image beyond = GraphicsDevice::Current().Read(target, 6, -2, 4, 4);
    EXPECT_EQ(beyond.At(0, 2)[0], 255);
    EXPECT_EQ(beyond.At(0, 0)[0], 0);
    EXPECT_EQ(beyond.At(3, 3)[0], 0);

    target->Resize(4, 16);
    EXPECT_EQ(target->ToImage().height, 16);
    EXPECT_EQ(target->ToImage().At(3, 0)[3], 0);  // clear again
    Blit(Texture2D::White(), target);
    EXPECT_EQ(target->ToImage().At(3, 15)[3], 255);
}

TEST_F(GlDeviceTest, AForeignDepthBufferHides) {
    RenderTexture* scene = Make<RenderTexture>(8, 8);
    RenderTexture* glow = Make<RenderTexture>(8, 8, false);
    // The glow target is made without depth and borrows that of the scene. The near square drawn
    // into the scene then hides the left half of what is drawn into the glow.
    glow->SetDepthFrom(scene);
    Material* red = Colored(kUnlit, {1, 0, 0, 1});
    const Mat4 leftNear = Trs({-1, 0, 0.5f}, kNoRotation, {1, 1, 1});

    View view = WholeScreen();
    view.target = scene;
    view.pixels = {0, 0, 8, 8};
    GraphicsDevice& device = GraphicsDevice::Current();
    device.Begin(view);
    device.Clear(true, true, kBlack);
    DrawIntoPresent(red, Square(), leftNear);
    view.target = glow;
    device.Begin(view);
    // Depth must not be cleared here, because it belongs to the scene and holds the square that is
    // to hide things.
    device.Clear(true, false, kBlack);
    DrawIntoPresent(red);
    EXPECT_EQ(glow->ToImage().At(1, 4)[0], 0);
    EXPECT_EQ(glow->ToImage().At(6, 4)[0], 255);

    Destroy(scene);  // then it stands alone
    device.Begin(view);
    device.Clear(true, false, kBlack);
    DrawIntoPresent(red);
    EXPECT_EQ(glow->ToImage().At(1, 4)[0], 255);
}

TEST_F(GlDeviceTest, DepthsCanBeDrawnAndRead) {
    RenderTexture* depths = Make<RenderTexture>(8, 8, true, PixelFormat::Depth);
    View view = WholeScreen();
    view.target = depths;
    view.pixels = {0, 0, 8, 8};
    GraphicsDevice::Current().Begin(view);
    GraphicsDevice::Current().Clear(true, true, kBlack);
    DrawIntoPresent(Colored(kUnlit, kWhite), Square(), Trs({1, 0, 0}, kNoRotation, {1, 1, 1}));  // the right half
    const Image picture = depths->ToImage();
    EXPECT_EQ(picture.At(1, 4)[0], 255);
    // Cleared depth is 1 and reads 255. The square at z = 0 lies halfway through the depth range,
    // and 0.5 * 255 = 127.5 may round either way.
    EXPECT_NEAR(picture.At(6, 4)[0], 128, 1);
    EXPECT_EQ(picture.At(6, 4)[1], picture.At(6, 4)[0]);
}

TEST_F(GlDeviceTest, LightsReachWhatFacesThem) {
    RenderSettings::Current().ambientLight = {0.1f, 0.1f, 0.1f, 1};
    Mesh* mesh = Make<Mesh>();
    mesh->SetPositions(Square()->Positions());
    mesh->SetTriangles(Square()->Triangles());
    mesh->SetNormals(std::vector<Vec3>(4, {0, 0, 1}));
    struct Case {
        const char* what;
        LightSet::Entry light;
        float seen;
    };
    // With w = 0 the first vector is a direction, with w = 1 a position. Light that arrives adds
    // 0.5 to the ambient 0.1, giving 0.6; otherwise 0.1 remains. The number after the colour is
    // the reach, so a lamp 5 away with reach 2 adds nothing. The last is the least cosine between
    // the spot's axis and the way to the surface: the spot along x has cosine 0, below 0.9, while
    // -1 lets every direction through.
    for (const Case& one : {
             Case{"sun", {{0, 0, 1, 0}, {0.5f, 0.5f, 0.5f, 1}, 0, {}, -1}, 0.6f},
             Case{"sun from behind", {{0, 0, -1, 0}, {0.5f, 0.5f, 0.5f, 1}, 0, {}, -1}, 0.1f},
             Case{"near lamp", {{0, 0, 1, 1}, {0.5f, 0.5f, 0.5f, 1}, 100, {}, -1}, 0.6f},
             Case{"lamp out of reach", {{0, 0, 5, 1}, {0.5f, 0.5f, 0.5f, 1}, 2, {}, -1}, 0.1f},
             Case{"spot on it", {{0, 0, 1, 1}, {0.5f, 0.5f, 0.5f, 1}, 1000, {0, 0, -1}, 0.9f}, 0.6f},
             Case{"spot past it", {{0, 0, 1, 1}, {0.5f, 0.5f, 0.5f, 1}, 1000, {1, 0, 0}, 0.9f}, 0.1f},
         }) {
        SCOPED_TRACE(one.what);
        LightSet lights{{one.light}};
        Clear();
        Draw(Colored("runtime/diffuse", kWhite), mesh, kIdentity, nullptr, &lights);
        EXPECT_NEAR(Seen().r, one.seen, 0.02f);
    }
}

TEST_F(GlDeviceTest, LampsOfTheSceneReachAsFarAsTheySay) {
    RenderSettings::Current().ambientLight = kBlack;
    for (const char* at : {"_centerPos", "_centerPos3"}) {
        // The name is compared as a std::string because two char pointers would compare by address
        // and not by content.
        const std::string color = at == std::string("_centerPos") ? "_maskColor" : "_maskColor3";
        Material* material = Colored("Hidden/scene_light/sl_ground_surface", kWhite);
        material->Values().SetVector(Shader::Id(color), {1, 0, 0, 0.8f});
        material->Values().SetVector(Shader::Id(at), {0, 0, 1, 2});  // half its reach away
        Draw(material);
        // The lamp is 1 away with a reach of 2, which leaves half its light: 1 * 0.8 * 0.5 = 0.4,
        // where 0.8 is the alpha of its colour. At distance 3 it is out of reach and adds nothing.
        ExpectNear(Seen(), {0.4f, 0, 0, 1});
        material->Values().SetVector(Shader::Id(at), {0, 0, 3, 2});
        Draw(material);
        ExpectNear(Seen(), kBlack);
    }
}

TEST_F(GlDeviceTest, MergedMeshesKeepTheirColors) {
    Mesh* mesh = Square();
    // The first number of the third set picks an entry of _ArrColor: 0 on the left, 2 on the
    // right. Until the array is set, the mesh has to come out white.
    mesh->SetUvs(2, std::vector<Vec2>{{0, 0}, {2, 2}, {2, 2}, {0, 0}});
    Material* material = Make<Material>(Shader::Find("Hidden/merge/static/opaque/texture"));
    Draw(material, mesh);
    ExpectNear(Seen(kSize - 1), kWhite);
    material->Values().SetVectors(Shader::Id("_ArrColor"), std::vector<Vec4>{{1, 0, 0, 1}, {}, {0, 0, 1, 1}});
    Draw(material, mesh);
    EXPECT_GT(Seen(0).r, 0.95f);
    EXPECT_GT(Seen(kSize - 1).b, 0.95f);
}

TEST_F(GlDeviceTest, AmbientLightMayDifferFromAboveToBelow) {
    RenderSettings& settings = RenderSettings::Current();
    settings.ambientLight = {1, 0, 0, 1};
    settings.ambientEquator = {0, 1, 0, 1};
    settings.ambientGround = {0, 0, 1, 1};
    settings.ambientIntensity = 0.5f;
    const struct {
        Vec3 normal;
        Color seen;
    } cases[] = {{{0, 1, 0}, {0.5f, 0, 0, 1}}, {{0, 0, 1}, {0, 0.5f, 0, 1}}, {{0, -1, 0}, {0, 0, 0.5f, 1}}};
    for (const auto& one : cases) {
        Mesh* mesh = Square();
        mesh->SetNormals(std::vector<Vec3>(4, one.normal));
        settings.ambientMode = AmbientMode::Gradient;
        Draw(Colored("runtime/diffuse", kWhite), mesh);
        ExpectNear(Seen(), one.seen);
        settings.ambientMode = AmbientMode::Flat;
        Draw(Colored("runtime/diffuse", kWhite), mesh);
        ExpectNear(Seen(), {0.5f, 0, 0, 1});
    }
}

TEST_F(GlDeviceTest, FogThickensWithDistance) {
    RenderSettings& settings = RenderSettings::Current();
    settings.fog = true;
    settings.fogMode = FogMode::Linear;
    settings.fogStart = 0;
    settings.fogEnd = 2;
    settings.fogColor = {0, 0, 1, 1};
    Draw(Colored(kUnlit, {1, 0, 0, 1}), Square(), Trs({0, 0, -1}, kNoRotation, {1, 1, 1}));
    // The square is 1 away from the viewer in fog that runs from 0 to 2, so red and the blue of
    // the fog share the pixel equally.
    ExpectNear(Seen(), {0.5f, 0, 0.5f, 1});
}

TEST_F(GlDeviceTest, LevelsChangeNothingUntilToldTo) {
    Material* levels = Make<Material>(Shader::Find("Custom/Other/BrightnessContrastGamma"));
    levels->SetMainTexture(Plain({0.6f, 0.4f, 0.2f, 1}));
    Draw(levels);
    ExpectNear(Seen(), {0.6f, 0.4f, 0.2f, 1});
    levels->Values().SetFloat(Shader::Id("_contrast"), 1);
    levels->Values().SetFloat(Shader::Id("_brightness"), 0.1f);
    Draw(levels);
    // Contrast 1 doubles the distance from 0.5 and brightness is added afterwards: 0.6 becomes 0.7
    // and then 0.8, 0.4 becomes 0.3 and then 0.4, and 0.2 becomes -0.1 and then 0.
    ExpectNear(Seen(), {0.8f, 0.4f, 0, 1});
}

TEST_F(GlDeviceTest, ArraysPlaceRectangles) {
    Mesh* mesh = Make<Mesh>();
    // z is not a depth here but the number of the rectangle, which selects its entry in the
    // arrays: 0 for the first four vertices, 1 for the rest.
    mesh->SetPositions(
        {{-1, -1, 0}, {1, -1, 0}, {1, 1, 0}, {-1, 1, 0}, {-1, -1, 1}, {1, -1, 1}, {1, 1, 1}, {-1, 1, 1}});
    mesh->SetTriangles({0, 1, 2, 0, 2, 3, 4, 5, 6, 4, 6, 7});
    const BuiltInShader quads = MakeBuiltIn(ShaderKind::Quads);
    Material* material = Make<Material>();
    PropertyBlock& values = material->Values();
    values.SetVector(Shader::Id("_UVOffset"), {0, 0, 1, 1});
    // Each entry is an offset followed by a scale. The first takes x from -1..1 to -0.5 + 0.5 * x,
    // which is -1 to 0, the left half; the second fills the right half.
    values.SetVectors(Shader::Id("_PosOffset"), std::vector<Vec4>{{-0.5f, 0, 0.5f, 1}, {0.5f, 0, 0.5f, 1}});
    values.SetVectors(Shader::Id("_Color"), std::vector<Vec4>{{1, 0, 0, 1}, {0, 1, 0, 1}});
    Draw(material, mesh, kIdentity, &quads.passes.front());
    EXPECT_EQ(Seen(4, 4), (Color{1, 0, 0, 1}));
    EXPECT_EQ(Seen(kSize - 4, 4), (Color{0, 1, 0, 1}));

    values.SetColor(Shader::Id("_Color"), {0, 0, 1, 1});  // one for all
    Draw(material, mesh, kIdentity, &quads.passes.front());
    EXPECT_EQ(Seen(4, 4), (Color{0, 0, 1, 1}));
    EXPECT_EQ(Seen(kSize - 4, 4), (Color{0, 0, 1, 1}));
}

TEST_F(GlDeviceTest, TheUserInterfaceIsClipped) {
    const BuiltInShader ui = MakeBuiltIn(ShaderKind::Ui);
    Material* material = Make<Material>(Shader::Find("Unlit/Transparent Colored"));
    // The last two numbers scale a position and the first two are added to it; what ends up
    // between -1 and 1 is kept.
    material->Values().SetVector(Shader::Id("_ClipRange0"), {1, 0, 1, 1});  // keeps x from -2 to 0
    material->Values().SetVector(Shader::Id("_ClipArgs0"), {1000, 1000, 0, 1});
    Draw(material);
    EXPECT_EQ(Seen(4, kSize / 2), kWhite);
    EXPECT_EQ(Seen(kSize - 4, kSize / 2), kBlack);

    // Effects within it, by a rectangle in the world.
    Clear();
    Material* effect = Make<Material>(Shader::Find("lightqz/particle/particle_add_color"));
    // Given as two corners, (-1, 1) at the upper left and (0, 0) at the lower right. This differs
    // from the offset and scale that the interface shader reads under the same name.
    effect->Values().SetVector(Shader::Id("_ClipRange0"), {-1, 1, 0, 0});  // the upper left
    Draw(effect);
    EXPECT_EQ(Seen(4, kSize - 4).r, 1);
    EXPECT_EQ(Seen(4, 4), kBlack);
    EXPECT_EQ(Seen(kSize - 4, kSize - 4), kBlack);
}

TEST_F(GlDeviceTest, TheUserInterfaceFadesOnceAndTurnsGrey) {
    Texture2D* texture = Plain({1, 0, 0, 1}, 2);
    texture->SetPixel(0, 0, {0, 1, 0, 1});
    texture->SetPixel(1, 0, {0, 1, 0, 1});
    texture->SetSmooth(false);
    for (const char* shader : {"Unlit/Transparent Colored", "Hidden/Merger/Transparent Colored"}) {
        SCOPED_TRACE(shader);
        Material* material = Make<Material>(Shader::Find(shader));
        material->SetMainTexture(texture);
        Mesh* mesh = Square();
        mesh->SetColors(std::vector<Color>(4, Color{1, 1, 1, 0.5f}));  // a panel's alpha has reached the colours
        // The panel's 0.5 is passed a second time here. Applied on top of the colours it would
        // leave 0.25, so the expected 0.5 shows that it counts once.
        material->Values().SetVector(Shader::Id("_PanelAlphaMix"), {0.5f, 10, 0, 0});
        Clear();
        Draw(material, mesh);
        ExpectNear(Seen(4, kSize - 4), {0.5f, 0, 0, Seen().a});
        ExpectNear(Seen(4, 4), {0, 0.5f, 0, Seen().a});

        material->Values().SetFloat(Shader::Id("_GrayWidgets"), 1);
        // Moving v by 20 whole units must still show the same halves of the texture, red above and
        // green below, now in grey.
        mesh->SetUvs(0, std::vector<Vec2>{{0, 20}, {1, 20}, {1, 21}, {0, 21}});
        Clear();
        Draw(material, mesh);
        // Each grey is the weight of the channel in the brightness, times the alpha of 0.5 over
        // black: about 0.15 for red and 0.29 for green. Seen().a stands in for the expected alpha,
        // which leaves only the colours to be compared.
        const float red = 0.299f * 0.5f, green = 0.587f * 0.5f;
        ExpectNear(Seen(4, kSize - 4), {red, red, red, Seen().a});
        ExpectNear(Seen(4, 4), {green, green, green, Seen().a});
    }
}

}  // namespace
}  // namespace runtime
