/*
 * Checks that drawing several renderers in one call changes the number of calls but not the
 * picture. DrawCallsWithSameImage renders the scene twice, first without and then with batching,
 * compares the pixels and returns the calls of the second pass. The tests build twelve overlapping
 * nodes, count the calls, change something and count again. They cover sprites, merged meshes,
 * instances, skinned characters, and the cases in which batches must split or keep their order.
 */
#include <functional>

#include "runtime/core/Log.h"
#include "runtime/graphics/BuiltInShaders.h"
#include "tests/support/GlFixture.h"

namespace runtime {
namespace {

/// Renders the same scene with and without batching and compares the images.
class GlBatchingTest : public GlFixture {
protected:
    // With number 5 as the odd one out, five renderers come before it and six after, which the
    // expected counts below rely on.
    static constexpr int kCount = 12;

    void SetUp() override {
        GlFixture::SetUp();
        target = Make<RenderTexture>(64, 64);
        camera = Node::Create("Camera")->Add<Camera>();
        camera->clearFlags = ClearFlags::Color;
        camera->orthographic = true;
        camera->orthographicSize = 2;
        camera->SetTarget(target);
        camera->Transform().SetLocalPosition({0, 0, -10});
        texture = Make<Texture2D>(2, 2);
        // Four different texels make wrong texture coordinates visible. Two of them are partly
        // transparent, so blended shaders also show a wrong order of drawing.
        texture->SetRaw(std::vector<uint8_t>{255, 0, 0, 255, 0, 255, 0, 90, 0, 0, 255, 200, 255, 255, 255, 255});
    }
    void TearDown() override {
        // The device outlives the test, so a test that stopped halfway must not leave batching off
        // for the next one.
        GraphicsDevice::Current().batching = true;
        GlFixture::TearDown();
    }

    /// The nodes overlap, and are rotated and scaled unevenly. Every third one is mirrored.
    static Node* NodeNumber(int i) {
        Node* node = Node::Create("Thing");
        // Four columns and three rows, each node 0.3 farther from the camera than the one before.
        // Number 5 is therefore in the middle by depth as well as by index.
        node->Transform().SetLocalPosition({float(i % 4) * 0.7f - 1, float(i / 4) * 0.7f - 0.7f, float(i) * 0.3f});
        node->Transform().SetLocalEuler({20, float(i) * 4, float(i) * 17});
        // A negative scale on one axis reverses the winding of the triangles. This applies to
        // numbers 0, 3, 6 and 9.
        node->Transform().SetLocalScale({i % 3 == 0 ? -1.2f : 1.2f, 0.8f, 0.3f});
        return node;
    }
    static std::vector<Renderer*> AddMeshes(Mesh* mesh, Material* material) {
        // Kept in the order of the nodes, so that tests can pick one by its number.
        std::vector<Renderer*> renderers;
        for (int i = 0; i < kCount; ++i) {
            Node* node = NodeNumber(i);
            node->Add<MeshFilter>()->SetSharedMesh(mesh);
            renderers.push_back(node->Add<MeshRenderer>());
            renderers.back()->SetSharedMaterial(material);
        }
        return renderers;
    }
    Material* Textured(std::string_view shader) const {
        Material* material = Make<Material>(Shader::Find(shader));
        material->SetMainTexture(texture);
        return material;
    }

    /// Expects the same image both ways, and returns the number of draw calls with batching.
    int DrawCallsWithSameImage() const {
        GraphicsDevice& device = GraphicsDevice::Current();
        Image images[2];
        // Batching comes second on purpose: the draw calls returned below, and the image left in
        // the target, then belong to the batched pass.
        for (const bool batching : {false, true}) {
            device.batching = batching;
            // Starts a new frame in the statistics, so that the calls of the first pass are not
            // added to those of the second.
            device.Present();
            camera->Render();
            images[batching] = target->ToImage();
        }
        // The CPU and the shader may round differently, which can move an edge across the centre of a pixel.
        int different = 0, covered = 0;
        for (std::size_t i = 0; i < images[0].pixels.size(); ++i) {
            different += std::abs(images[0].pixels[i] - images[1].pixels[i]) > 1;
            // Compares each byte with the same channel of the first pixel, which stands for the
            // background. The count is therefore in bytes, not pixels.
            covered += images[0].pixels[i] != images[0].pixels[i % 4];
        }
        EXPECT_LE(different, 8);
        // Two empty images would also be equal, so something has to have been drawn.
        EXPECT_GT(covered, 300);
        return device.ThisFrame().drawCalls;
    }

    Camera* camera = nullptr;
    RenderTexture* target = nullptr;
    Texture2D* texture = nullptr;
};

TEST_F(GlBatchingTest, ASpriteDrawsItsTextureInItsColor) {
    auto* renderer = Node::Create("Sprite")->Add<SpriteRenderer>();
    renderer->SetSprite(Make<Sprite>(Plain({1, 1, 0, 1}), Rect{0, 0, 1, 1}, Vec2{0.5f, 0.5f}, 1));
    renderer->SetColor({0.4f, 1, 1, 1});
    // Without a target the camera draws to the screen, which is where Seen reads from.
    camera->SetTarget(nullptr);
    camera->Render();
    ExpectNear(Seen(), {0.4f, 1, 0, 1});
    // Changes the texture inside a sprite that has already been drawn. The next image must show
    // it: magenta times the color gives 0.4, 0, 1.
    renderer->Sprite()->texture = Plain({1, 0, 1, 1});
    camera->Render();
    ExpectNear(Seen(), {0.4f, 0, 1, 1});
}

TEST_F(GlBatchingTest, SpritesMergeUntilTheTextureChanges) {
    std::vector<SpriteRenderer*> sprites;
    for (int i = 0; i < kCount; ++i) {
        sprites.push_back(NodeNumber(i)->Add<SpriteRenderer>());
        // Heights, colors and flips differ from sprite to sprite, but the texture is shared, and
        // that is enough for a single call. Each renderer gets a Sprite of its own, so that one
        // can be changed later without the others.
        sprites[i]->SetSprite(Make<Sprite>(texture, Rect{0, 0, 2, float(1 + i % 2)}, Vec2{0.3f, 0.5f}, 2));
        sprites[i]->SetColor({1, float(i) / kCount, 1, 0.8f});
        sprites[i]->flipY = i % 5 == 0;
    }
    EXPECT_EQ(DrawCallsWithSameImage(), 1);
    // Splits the row into the sprites on one side, this one, and those on the other side, which
    // makes three calls.
    sprites[5]->Sprite()->texture = Plain(kWhite, 2);
    EXPECT_EQ(DrawCallsWithSameImage(), 3);

    // A sprite with a property block still draws its own texture.
    PropertyBlock block;
    // White leaves the color as it is, so the picture must stay the same although the sprite now
    // needs a call of its own. That is the fourth.
    block.SetColor(Shader::Id("_Color"), kWhite);
    const Image before = target->ToImage();
    sprites[0]->SetPropertyBlock(&block);
    EXPECT_EQ(DrawCallsWithSameImage(), 4);
    EXPECT_TRUE(
        std::ranges::equal(before.pixels, target->ToImage().pixels, [](int a, int b) { return std::abs(a - b) <= 1; }));
}

/// Programs that read positions in object space cannot draw merged meshes, but they can draw instances. Every third
/// cube mirrors, so there are eight sets of instances.
TEST_F(GlBatchingTest, EveryKindOfShaderKeepsItsImage) {
    Light* sun = Node::Create("Sun")->Add<Light>();
    sun->kind = Light::Kind::Directional;
    sun->Transform().SetLocalEuler({40, 30, 0});
    RenderSettings::Current().fog = true;
    RenderSettings::Current().fogDensity = 0.05f;
    const struct {
        const char* shader;
        const char* program;
        int drawCalls;
    } cases[] = {
        {"runtime/diffuse", program::kLit, 1},
        {"Hidden/scene_light/sl_diffuse", program::kLampLit, 1},
        {"lightqz/3d/normal/opaque/texture", program::kUnlit, 1},
        {"lightqz/3d/normal/transparent/texture", program::kUnlit, 1},
        {"Hidden/merge/static/transparent/texture", program::kUnlitMerged, 1},
        {"lightqz/particle/particle_uv_add", program::kParticleFiltered, 1},
        {"Text", program::kText, 1},
        {"Unlit/Transparent Colored", program::kUi, 8},
        {"Hidden/merge/particle/particle_alpha_color", program::kParticleMerged, 8},
        {"lightqz/specific/talo/player_flow_light_phone", program::kCharacter, 1 + 8},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.shader);
        Material* material = Textured(one.shader);
        // Stops the case if the shader resolves to another program, because the expected number of
        // calls holds only for the program named in the table.
        ASSERT_EQ(material->Shader()->Passes().front().program, one.program);
        PropertyBlock& values = material->Values();
        values.SetVector(Shader::Id("_SDirection"), {0.3f, -1, 0.2f, -1.5f});
        values.SetVector(Shader::Id("_TransRow0"), {0.5f, 0, 0, 0.3f});
        // This is a rectangle in world space for particles, and an offset and scale in object space for widgets.
        values.SetVector(Shader::Id("_ClipRange0"), {-0.8f, 1, 2, -1});
        values.SetVector(Shader::Id("_ClipArgs0"), {5, 5, 0, 1});
        const std::vector<Renderer*> renderers = AddMeshes(Mesh::Primitive(Mesh::Kind::Cube), material);
        // Where 8 is expected, the mirrored cubes 0, 3, 6 and 9 stand alone and alternate with the
        // pairs 1-2, 4-5, 7-8 and 10-11.
        EXPECT_EQ(DrawCallsWithSameImage(), one.drawCalls);
        for (Renderer* renderer : renderers) {
            // Clears the scene for the next case, whose count would otherwise include these cubes.
            Destroy(&renderer->GetNode());
        }
    }
}

/// Each case makes one renderer in the middle differ, which splits the batch in two.
TEST_F(GlBatchingTest, ADifferenceInStateSplitsTheBatch) {
    Light* lamp = Node::Create("Lamp")->Add<Light>();
    // The lamp lights layer 7 only. The "lights" case moves one renderer to that layer, which
    // gives it other lights than its neighbours.
    lamp->cullingMask = 1 << 7;
    lamp->Transform().SetLocalPosition({0, 0, -2});
    RenderSettings::Current().ambientLight = {0.5f, 0.5f, 0.5f, 1};
    RenderSettings::Current().lightMaps = {Plain({0.5f, 0.1f, 0.1f, 1})};
    Mesh* cube = Mesh::Primitive(Mesh::Kind::Cube);
    // Gives the renderer a mesh of its own before it is altered. The cube itself is shared by the
    // other renderers and by the cases that follow.
    const auto ownMesh = [](Renderer& renderer) { return renderer.GetNode().Get<MeshFilter>()->OwnMesh(); };
    PropertyBlock green, red;
    green.SetColor(Shader::Id("_Color"), {0.3f, 1, 0.3f, 1});
    red.SetColor(Shader::Id("_Color"), {1, 0, 0, 1});
    const std::pair<const char*, std::function<void(Renderer&)>> cases[] = {
        {"material", [](Renderer& r) { r.OwnMaterial()->Values().SetTexture(Shader::Id("_MainTex"), nullptr); }},
        {"other property block", [&](Renderer& r) { r.SetPropertyBlock(&red); }},
        {"no property block", [](Renderer& r) { r.SetPropertyBlock(nullptr); }},
        {"lights", [](Renderer& r) { r.GetNode().SetLayer(7); }},
        {"light map", [](Renderer& r) { r.lightMapIndex = 0; }},
        {"missing channel", [&](Renderer& r) { ownMesh(r)->SetNormals(std::vector<Vec3>()); }},
        {"short channel",
         [&](Renderer& r) {
             // Two normals are fewer than the cube has vertices, so the channel exists but does
             // not cover the mesh.
             ownMesh(r)->SetNormals(std::vector<Vec3>(2, Vec3{0, 1, 0}));
         }},
        {"no copy in memory", [&](Renderer& r) { ownMesh(r)->DropCpuCopy(); }},
        {"large mesh", [&](Renderer& r) { ownMesh(r)->CopyFrom(*Mesh::Primitive(Mesh::Kind::Sphere)); }},
    };
    for (const auto& [name, change] : cases) {
        SCOPED_TRACE(name);
        const std::vector<Renderer*> renderers = AddMeshes(cube, Textured("runtime/diffuse"));
        for (Renderer* renderer : renderers) {
            // All start with the same block, so the block alone does not split the batch. The
            // first count confirms this.
            renderer->SetPropertyBlock(&green);
        }
        EXPECT_EQ(DrawCallsWithSameImage(), 1);
        change(*renderers[5]);
        // Five before, the changed one, and six after.
        EXPECT_EQ(DrawCallsWithSameImage(), 3);
        renderers[1]->SetPropertyBlock(&red);  // The first five are now too few to merge.
        // Number 1 cuts the first five into 0, 1 and 2 to 4. These are drawn one by one, which
        // makes five calls, plus one for number 5 and one for the last six.
        EXPECT_EQ(DrawCallsWithSameImage(), 7);
        for (Renderer* renderer : renderers) {
            Destroy(&renderer->GetNode());
        }
    }
}

TEST_F(GlBatchingTest, ARepeatedBatchFollowsTheChangesOfItsMeshes) {
    RenderSettings::Current().ambientLight = kWhite;
    // A new mesh and not the shared primitive, because its channels are changed below.
    Mesh* cube = Mesh::NewPrimitive(Mesh::Kind::Cube);
    const std::vector<Renderer*> renderers = AddMeshes(cube, Textured("runtime/diffuse"));
    EXPECT_EQ(DrawCallsWithSameImage(), 1);
    // Number 4 was not mirrored before. The flip must appear in the merged image without splitting
    // the batch.
    renderers[4]->Transform().SetLocalScale({-1.2f, 0.8f, 0.3f});
    EXPECT_EQ(DrawCallsWithSameImage(), 1);
    // After each change the batch looks the same from outside: same renderers, same material. Data
    // kept from the earlier draw would show up as a difference from the unbatched image, which is
    // drawn anew.
    cube->SetUvs(0, std::vector<Vec2>(cube->Positions().size(), {0.25f, 0.75f}));
    EXPECT_EQ(DrawCallsWithSameImage(), 1);
    cube->SetColors(std::vector<Color>(cube->Positions().size(), {1, 0.5f, 1, 1}));
    EXPECT_EQ(DrawCallsWithSameImage(), 1);
}

/// Characters that stand in any pose, each with a material of its own, as the engine gives them.
TEST_F(GlBatchingTest, SkinnedMeshesThatLookAlikeAreInstances) {
    RenderSettings::Current().ambientLight = kWhite;
    Mesh* mesh = Mesh::NewPrimitive(Mesh::Kind::Capsule);
    std::vector<BoneWeight> weights;
    for (const Vec3 point : mesh->Positions()) {
        // The upper half follows bone 0 and the lower half bone 1. The second influence names bone
        // 7, which these renderers do not have, and the weights add up to more than 1. Both ways
        // of drawing must treat this alike.
        weights.push_back({{point.y > 0 ? 0 : 1, 7, 0, 0}, {1, 0.5f, 0, 0}});
    }
    mesh->SetBoneWeights(weights);
    Material* look = Textured("lightqz/specific/talo/player_flow_light_phone");
    look->Values().SetVector(Shader::Id("_SDirection"), {0.3f, -1, 0.2f, -1.5f});
    std::vector<Renderer*> renderers;
    for (int i = 0; i < kCount; ++i) {
        Node* node = NodeNumber(i);
        auto* renderer = node->Add<SkinnedRenderer>();
        for (int bone = 0; bone < 2; ++bone) {
            renderer->bones.emplace_back(&Node::Create("Bone", node)->Transform());
            // Bone 0 stays straight and bone 1 turns by 9 degrees more for each character, so no
            // two share a pose.
            renderer->bones.back()->SetLocalEuler({0, 0, float(i * bone * 9)});
        }
        renderer->SetSharedMesh(mesh);
        renderer->SetSharedMaterial(look);
        // Makes a copy of the material with equal values. Instances have to be matched by content
        // and not by the identity of the material.
        renderer->OwnMaterial();
        renderers.push_back(renderer);
    }
    EXPECT_EQ(DrawCallsWithSameImage(), 2) << "One for the bodies and one for their shadows.";

    renderers[5]->OwnMaterial()->SetColor({0, 1, 0, 1});
    EXPECT_EQ(DrawCallsWithSameImage(), 6);
    renderers[5]->OwnMaterial()->SetPassEnabled("Vertex", false);
    // Two calls fewer: the character's own draw in this pass, and the split it caused between its
    // neighbours.
    EXPECT_EQ(DrawCallsWithSameImage(), 4);
}

TEST_F(GlBatchingTest, SolidMeshesAreGroupedAcrossTheirOrder) {
    camera->orthographic = false;
    camera->fieldOfView = 24;
    Material* look = Textured("runtime/diffuse");
    look->Values().SetTexture(Shader::Id("_LightMap"), texture);
    Mesh* meshes[] = {Mesh::Primitive(Mesh::Kind::Sphere), Mesh::Primitive(Mesh::Kind::Capsule)};
    const std::vector<Renderer*> renderers = AddMeshes(meshes[0], look);
    for (int i = 0; i < kCount; ++i) {
        Node& node = renderers[i]->GetNode();
        node.Transform().SetLocalScale({0.8f, 0.8f, 0.3f});
        // The two meshes alternate. Drawn strictly in order, no two neighbours could share a call,
        // so the expected two calls require grouping across the order.
        node.Get<MeshFilter>()->SetSharedMesh(meshes[i % 2]);
        // Every renderer has a different offset into the light map, and this must not keep them
        // apart.
        renderers[i]->OwnMaterial()->Values().SetVector(Shader::Id("_LightMapOffset"),
                                                        {0.2f, 0.3f, float(i) / kCount, 0.2f});
    }
    EXPECT_EQ(DrawCallsWithSameImage(), 2);
}

TEST_F(GlBatchingTest, OfTwoMeshesAtTheSamePlaceTheSecondIsSeen) {
    camera->orthographic = false;
    Material* red = Colored("lightqz/3d/normal/opaque/texture", {1, 0, 0, 1});
    Material* green = Colored("lightqz/3d/normal/opaque/texture", {0, 1, 0, 1});
    const auto put = [](Material* material, Vec3 position) {
        Node* node = Node::Create("Ball");
        node->Transform().SetLocalPosition(position);
        node->Add<MeshFilter>()->SetSharedMesh(Mesh::Primitive(Mesh::Kind::Sphere));
        node->Add<MeshRenderer>()->SetSharedMaterial(material);
    };
    put(red, {1, 0, -6});
    put(green, {0, 0, -5});
    // Lies exactly where the green ball lies and comes after it. Grouping it with the first red
    // ball would draw it before the green one and change which of them is seen, so all three need
    // their own call.
    put(red, {0, 0, -5});
    EXPECT_EQ(DrawCallsWithSameImage(), 3);
    // At points to the first channel of the pixel in the centre, which is red.
    EXPECT_EQ(*target->ToImage().At(32, 32), 255) << "The red one is the later one.";
}

TEST_F(GlBatchingTest, InvalidTrianglesDoNotReachTheNextMesh) {
    Log::Capture log;
    Mesh* mesh = Square();
    // The second triangle names vertex 5, which the square does not have, and the last index
    // belongs to no complete triangle. In a merged buffer such an index would land on a vertex of
    // the mesh that follows.
    mesh->SetTriangles({0, 1, 2, 0, 2, 5, 3});
    AddMeshes(mesh, Textured("Sprite"));
    EXPECT_EQ(DrawCallsWithSameImage(), 1);
    // Twelve renderers are drawn twice, but the mesh is reported only once.
    EXPECT_EQ(log.Lines().size(), 1u);
}

}  // namespace
}  // namespace runtime
