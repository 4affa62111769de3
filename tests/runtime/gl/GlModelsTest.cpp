/*
 * Draws balls, planes, quads and a skinned capsule with the character, sprite and mask shaders and
 * compares pixels with expected colours, or whole images with each other in the skinning test.
 * Look makes a material, Put places a mesh with it, and At and Frame run a new frame before they
 * read it back, so a change to a node or material shows in the next sample. Tests that loop over
 * shader kinds destroy their nodes at the end of a round, because leftovers would stay in the
 * picture.
 */
#include <algorithm>
#include <cmath>

#include "runtime/core/Clock.h"
#include "runtime/graphics/BuiltInShaders.h"
#include "runtime/graphics/Camera.h"
#include "tests/support/GlFixture.h"

namespace runtime {
namespace {

/// Skinning and the looks of characters, seen by a camera that shows x and y from -1 to 1 on blue.
class GlModelsTest : public GlFixture {
protected:
    static constexpr Color kBackground{0, 0, 1, 1};
    static constexpr Color kRedBody{1, 0, 0, 1};

    void SetUp() override {
        GlFixture::SetUp();
        camera = Node::Create("Camera")->Add<Camera>();
        camera->clearFlags = ClearFlags::Color;
        camera->background = kBackground;
        camera->orthographic = true;
        camera->orthographicSize = 1;
        camera->Transform().SetLocalPosition({0, 0, -10});
        RenderSettings::Current().ambientMode = AmbientMode::Flat;
        RenderSettings::Current().ambientLight = kWhite;
    }

    // The name is built from the look alone, so calls with the same look register under the same
    // name. The colour belongs to the new material, which a test can change without touching those
    // of earlier calls.
    static Material* Look(ShaderLook look, Color color = kRedBody) {
        const std::string name = "look " + std::to_string(int(look.kind)) + " " + std::to_string(int(look.extra));
        Material* material = Make<Material>(Shader::Register(name, look));
        material->SetColor(color);
        return material;
    }
    static Node* Put(Mesh* mesh, Material* material, Vec3 position = {}, Vec3 scale = {1, 1, 1}) {
        Node* node = Node::Create("Model");
        node->Transform().SetLocalPosition(position);
        node->Transform().SetLocalScale(scale);
        node->Add<MeshFilter>()->SetSharedMesh(mesh);
        node->Add<MeshRenderer>()->SetSharedMaterial(material);
        return node;
    }
    static Mesh* Ball() { return Mesh::Primitive(Mesh::Kind::Sphere); }
    /// The colour at a point of the view in a new frame.
    static Color At(float x, float y) {
        // x = 0 gives pixel kSize / 2, and x = 1 would give kSize, one past the last pixel. Both
        // coordinates must therefore be at least -1 and below 1.
        FrameLoop::Frame();
        return Seen(int32_t((x + 1) * kSize / 2), int32_t((y + 1) * kSize / 2));
    }
    static Image Frame() {
        FrameLoop::Frame();
        return GraphicsDevice::Current().Read(nullptr, 0, 0, kSize, kSize);
    }

    Camera* camera = nullptr;
};

TEST_F(GlModelsTest, SkinningInTheShaderGivesTheImageOfTheBakedMeshAndUploadsNoVertices) {
    // So many bones need indexes wider than a byte. Cut to eight bits, 300, 699 and 256 would
    // become 44, 187 and 0, which this test leaves at rest, and the pose would be lost.
    constexpr int32_t kBones = 700;
    Node* body = Node::Create("Body");
    body->Transform().SetLocalScale({0.7f, 0.7f, 0.7f});
    auto* skin = body->Add<SkinnedRenderer>();
    for (int32_t i = 0; i < kBones; ++i) {
        skin->bones.emplace_back(i == 5 ? nullptr : &Node::Create("Bone", body)->Transform());
    }
    Mesh* mesh = Mesh::NewPrimitive(Mesh::Kind::Capsule);
    std::vector<BoneWeight> weights;
    for (const Vec3 point : mesh->Positions()) {
        // The lower half refers to an empty bone and to indexes out of range.
        weights.push_back(point.y > 0   ? BoneWeight{{1, 300, 699, 256}, {0.4f, 0.3f, 0.2f, 0.1f}}
                          : point.x > 0 ? BoneWeight{{-3, kBones, 0, 0}, {0.5f, 0.5f, 0, 0}}
                                        : BoneWeight{{5, 1 << 30, 0, 0}, {1, 0.5f, 0, 0}});
    }
    // Leaves one weight fewer than there are vertices, so the shader and the bake must also agree
    // on a vertex without any.
    weights.pop_back();
    mesh->SetBoneWeights(weights);
    // The first draw and the later bake both come after this call, so both have to cope with a
    // mesh whose copy was given up.
    mesh->DropCpuCopy();
    skin->SetSharedMesh(mesh);
    Material* material = Look({ShaderKind::Character, ShaderLook::Extra::Outline});
    material->Values().SetFloat(Shader::Id("_OutLineWidth"), 12);
    skin->SetSharedMaterial(material);
    RenderSettings::Current().ambientMode = AmbientMode::Gradient;

    // The first frame uploads the mesh. Only bones move before the second one, which must then
    // upload nothing. The resting image is compared at the end to prove that the pose is visible
    // at all.
    const Image resting = Frame();
    skin->bones[300]->SetLocalEuler({0, 0, 70});
    skin->bones[699]->SetLocalPosition({-2, 0, 0});
    const Image skinned = Frame();
    EXPECT_EQ(GraphicsDevice::Current().LastFrame().uploadedBytes, 0u);

    Mesh* baked = Make<Mesh>();
    skin->Bake(*baked);
    // The skinned body must be off, or it would be drawn together with the baked mesh. Put uses a
    // scale of 1 while the body has 0.7, so the images agree only if the bake has worked that
    // scale in.
    skin->SetEnabled(false);
    Put(baked, material);
    const auto differences = [&skinned](const Image& other) {
        int32_t count = 0;
        for (std::size_t i = 0; i < other.pixels.size(); ++i) {
            // This counts colour channels, not pixels, and lets a difference of up to 3 in 255
            // pass as rounding. The limit of 6 leaves room for about two wrong pixels.
            count += std::abs(other.pixels[i] - skinned.pixels[i]) > 3;
        }
        return count;
    };
    EXPECT_LE(differences(Frame()), 6);
    EXPECT_GT(differences(resting), 100);
}

TEST_F(GlModelsTest, PlanarShadowsDarkenGroundThatIsDrawnLaterOnlyOnce) {
    camera->Transform().SetLocalPosition({0, 10, 0});
    camera->Transform().SetLocalEuler({90, 0, 0});
    Put(Mesh::Primitive(Mesh::Kind::Plane), Look({ShaderKind::Unlit}, kWhite));
    Material* material = Look({ShaderKind::Character});
    material->Values().SetVector(Shader::Id("_SDirection"), {1, -1, 0, 0});
    // Along (1, -1) the ball at x = -0.5 and height 1 throws its shadow to x = 0.5, and so does
    // the one at x = -1.5 and height 2, which is itself out of view. Darkened once, white becomes
    // 0.5; twice would give 0.25.
    Put(Ball(), material, {-0.5f, 1, 0}, {0.5f, 0.5f, 0.5f});
    Put(Ball(), material, {-1.5f, 2, 0}, {0.5f, 0.5f, 0.5f});
    ExpectNear(At(0.5f, 0), {0.5f, 0.5f, 0.5f, 1});
    ExpectNear(At(-0.5f, 0), kRedBody);
    material->SetPassEnabled("Vertex", false);
    ExpectNear(At(0.5f, 0), kWhite);
}

TEST_F(GlModelsTest, ShadowsAreAsTransparentAsTheirModels) {
    camera->Transform().SetLocalPosition({0, 10, 0});
    camera->Transform().SetLocalEuler({90, 0, 0});
    Put(Mesh::Primitive(Mesh::Kind::Plane), Look({ShaderKind::Unlit}, kWhite));
    const auto put = [](ShaderKind kind, float alpha, Vec3 position) {
        Material* material = Look({kind}, {1, 0, 0, alpha});
        material->Values().SetVector(Shader::Id("_SDirection"), {1, -1, 0, 0});
        return Put(Ball(), material, position, {0.5f, 0.5f, 0.5f});
    };
    for (const ShaderKind kind : {ShaderKind::CharacterTransparent, ShaderKind::CharacterCutout}) {
        Node* faint = put(kind, 0.5f, {-0.5f, 1, 0});
        // A full shadow leaves half of the white, and half the alpha takes away half as much: 1 -
        // 0.5 * 0.5 = 0.75.
        ExpectNear(At(0.5f, 0), {0.75f, 0.75f, 0.75f, 1});
        Destroy(faint);
        Node* invisible = put(kind, 0, {-0.5f, 1, 0});
        ExpectNear(At(0.5f, 0), kWhite);
        // The invisible ball is still there on purpose. If its shadow of no strength claimed the
        // pixels, the rule that darkens them only once would keep the second shadow out and leave
        // the ground white.
        Node* other = put(ShaderKind::CharacterTransparent, 1, {-1.5f, 2, 0});  // Its shadow falls on the same place.
        ExpectNear(At(0.5f, 0), {0.5f, 0.5f, 0.5f, 1});
        Destroy(invisible);
        Destroy(other);
    }
}

TEST_F(GlModelsTest, OutlinesSurroundTheModelInTwoRings) {
    for (const ShaderKind kind : {ShaderKind::Character, ShaderKind::UnlitTransparent}) {
        Material* material = Look({kind, ShaderLook::Extra::Outline});
        material->Values().SetColor(Shader::Id("_OutLineColor1"), {0, 1, 0, 1});
        material->Values().SetColor(Shader::Id("_OutLineColor2"), {1, 1, 0, 1});
        material->Values().SetFloat(Shader::Id("_OutLineWidth"), 37.5f);  // 0.3 units
        Node* ball = Put(Ball(), material);
        // The ball ends at 0.5 and its outline 0.3 further out, at 0.8. The samples at 0.57 and
        // 0.72 fall into the inner and the outer ring, and 0.88 lies beyond both.
        ExpectNear(At(0.4f, 0), kRedBody);
        ExpectNear(At(0.57f, 0), {0, 1, 0, 1});
        ExpectNear(At(0.72f, 0), {1, 1, 0, 1});
        ExpectNear(At(0.88f, 0), kBackground);
        Destroy(ball);
    }
}

TEST_F(GlModelsTest, CharactersCycleTheirColoursAndFlash) {
    Time::Freeze();
    Material* material = Look({ShaderKind::Character}, kWhite);
    PropertyBlock& values = material->Values();
    values.SetColor(Shader::Id("_Color1"), {1, 0, 0, 1});
    values.SetColor(Shader::Id("_Color2"), {0, 1, 0, 1});
    values.SetFloat(Shader::Id("_ChangeSpeed"), 0.5f);
    Put(Ball(), material);
    Time::Advance(0.3);
    const Color seen = At(0, 0);
    // The clock is frozen, so the time read after the frame is the one it was drawn with. A time
    // of 0.3 would give 0.7 red and 0.3 green.
    const auto blend = static_cast<float>(std::fmod(Time::Now(), 1.0));
    ExpectNear(seen, {1 - blend, blend, 0, 1});

    values.SetTexture(Shader::Id("_Texture3"), Plain(kBlack));
    // With the black texture the cycling colours drop out of the expected result. What remains is
    // the red body, moved a quarter of the way to white.
    material->SetColor(kRedBody);
    ASSERT_TRUE(material->Has(Shader::Id("_FlashCol")));
    values.SetFloat(Shader::Id("_FlashCol"), 0.25f);
    ExpectNear(At(0, 0), {1, 0.25f, 0.25f, 1});
    Time::Thaw();
}

TEST_F(GlModelsTest, TheFiguresOf2DGamesFlash) {
    for (const ShaderKind kind : {ShaderKind::Sprite, ShaderKind::SpriteOutline, ShaderKind::Skeleton}) {
        Material* material = Look({kind});
        material->SetMainTexture(Plain(kRedBody));
        ASSERT_TRUE(material->Has(Shader::Id("_FlashCol")));
        material->Values().SetFloat(Shader::Id("_FlashCol"), 0.25f);
        Node* figure = Put(Mesh::Primitive(Mesh::Kind::Quad), material);
        ExpectNear(At(0, 0), {1, 0.25f, 0.25f, 1});
        Destroy(figure);
    }
}

TEST_F(GlModelsTest, XRayShowsOnlyTheHiddenPartsAsASilhouette) {
    Put(Mesh::Primitive(Mesh::Kind::Quad), Look({ShaderKind::Unlit}, kBlack), {0.5f, 0, -2});
    Put(Ball(), Look({ShaderKind::Character, ShaderLook::Extra::XRay}));
    ExpectNear(At(-0.3f, 0), kRedBody);
    // The quad covers x from 0 to 1 in front of the ball. It is black, so blue at this point can
    // come only from the silhouette and not from the blue background.
    EXPECT_GT(At(0.3f, 0).b, 0.3f);
    ExpectNear(At(0.8f, 0), kBlack);
}

TEST_F(GlModelsTest, TheViewMaskFadesOutTowardsItsRadius) {
    camera->background = kWhite;
    Material* material = Make<Material>(Shader::Find("lightqz/2d/effect/view_mask"));
    material->Values().SetVector(Shader::Id("_Param"), {0.5f, 2, 1, 0});  // radius 1, fade 0.5
    // Sample points lie at pixel centres, half a pixel or 1 / kSize beyond the nominal place.
    // Moving the quad by as much makes the distances exact: 0.75 is half way through the fade from
    // 0.5 to 1, and (0.9, 0.9) is about 1.27 away, outside the radius.
    Put(Mesh::Primitive(Mesh::Kind::Quad), material, {1.0f / kSize, 1.0f / kSize, 0}, {2, 2, 2});
    ExpectNear(At(0.25f, 0), kBlack);
    ExpectNear(At(0.75f, 0), {0.5f, 0.5f, 0.5f, 1});
    ExpectNear(At(0.9f, 0.9f), kWhite);
}

TEST_F(GlModelsTest, SpriteOutlinesFillTheTransparentTexelsNearby) {
    Texture2D* dot = Plain({0, 0, 0, 0}, kSize);
    for (int32_t i = 0; i < 64; ++i) {
        // Fills the texels 12 to 19 in both directions. The quad covers the view with one texel to
        // a pixel, so a thickness of 4 reaches from 20 to 23: the material's colour beside the
        // block, white at the outer end, and background at 25.
        dot->SetPixel(12 + i % 8, 12 + i / 8, kRedBody);
    }
    Material* material = Look({ShaderKind::SpriteOutline}, {0, 1, 0, 1});
    material->SetMainTexture(dot);
    material->Values().SetFloat(Shader::Id("_Thickness"), 4);
    Put(Mesh::Primitive(Mesh::Kind::Quad), material, {}, {2, 2, 2});
    FrameLoop::Frame();
    ExpectNear(Seen(16, 16), kRedBody);
    ExpectNear(Seen(20, 16), {0, 1, 0, 1});
    ExpectNear(Seen(23, 16), kWhite);
    ExpectNear(Seen(25, 16), kBackground);
}

}  // namespace
}  // namespace runtime
