/*
 * Measures what a frame costs when little or nothing in the scene changes: uploaded bytes, draw
 * calls and memory allocations. SetUp builds the scene that the tests start from, with a camera, a
 * text panel, ten sprites on two textures and a canvas image. A test first installs its graphics
 * device and then runs frames, because the counts come from whichever device is current.
 */
#include "runtime/graphics/Graphics.h"
#include "runtime/screen/ScreenCanvas.h"
#include "runtime/screen/ScreenImage.h"
#include "tests/support/Allocations.h"
#include "tests/support/SceneFixture.h"

namespace runtime {
namespace {

/// Tests of the cost of a frame once all buffers have reached their size.
class SteadyFrameTest : public SceneFixture {
protected:
    void SetUp() override {
        SceneFixture::SetUp();
        Node::Create("Camera")->Add<Camera>();
        Node* panel = Node::Create("Panel");
        mesh = Make<Mesh>();
        panel->Add<MeshFilter>()->SetSharedMesh(mesh);
        panel->Add<MeshRenderer>()->SetSharedMaterial(Make<Material>(Shader::Find("Unlit/Text")));
        panel->Get<MeshRenderer>()->SharedMaterial()->SetMainTexture(Make<Texture2D>(4, 4));
        Refill();
        for (int i = 0; i < 10; ++i) {
            // Sprites 0 and 5 get a new texture and the four after each reuse it, so ten sprites
            // form two groups for batching. Index 0 has to take the first branch, since the list
            // is still empty then.
            Sprite* sprite =
                i % 5 == 0 ? Make<Sprite>(Make<Texture2D>(4, 4), Rect{0, 0, 4, 4}, Vec2()) : sprites.back()->Sprite();
            sprites.push_back(Node::Create("Sprite")->Add<SpriteRenderer>());
            sprites.back()->SetSprite(sprite);
        }
        Node* canvas = Node::Create("Canvas");
        canvas->Add<ScreenCanvas>();
        Node::Create("Image", canvas)->Add<ScreenImage>();
    }
    void TearDown() override {
        GraphicsDevice::Install(nullptr);
        SceneFixture::TearDown();
    }
    void Refill() {
        mesh->Clear();
        mesh->SetPositions(positions);
        mesh->SetUvs(0, uvs);
        mesh->SetTriangles(triangles);
    }

    // Kept as members so that a refill builds no vectors in the test itself. The 450 indices are
    // all 0, which is in range for 300 vertices.
    const std::vector<Vec3> positions = std::vector<Vec3>(300);
    const std::vector<Vec2> uvs = std::vector<Vec2>(300);
    const std::vector<uint32_t> triangles = std::vector<uint32_t>(450);
    Mesh* mesh = nullptr;
    std::vector<SpriteRenderer*> sprites;
};

TEST_F(SteadyFrameTest, AnUnchangedSceneUploadsNothing) {
    GraphicsDevice::Install(std::make_unique<RecordingDevice>());
    GraphicsDevice& device = GraphicsDevice::Current();
    for (const bool batching : {false, true}) {
        device.batching = batching;
        Frames(1);
        EXPECT_GT(device.LastFrame().uploadedBytes, 0u);
        Frames(1);
        EXPECT_EQ(device.LastFrame().uploadedBytes, 0u);
        // Unbatched, one panel, ten sprites and one image make 12 draws. Batched, the sprites
        // shrink to two draws: 1 + 2 + 1 = 4.
        EXPECT_EQ(device.LastFrame().drawCalls, batching ? 4 : 12);

        // The alpha differs between the passes, so the colour really changes both times. Batched,
        // the five sprites on that texture go up again as 5 * 4 = 20 colours; unbatched, nothing
        // does.
        sprites[0]->SetColor({1, 1, 1, batching ? 0.2f : 0.5f});
        Frames(1);
        EXPECT_EQ(device.LastFrame().uploadedBytes, (batching ? 20 : 0) * sizeof(Color));
    }
}

TEST_F(SteadyFrameTest, TheRecorderShowsEveryInstance) {
    auto recorder = std::make_unique<RecordingDevice>();
    // Stays valid after the move below, which hands over ownership but leaves the recorder where
    // it is.
    const RecordingDevice& device = *recorder;
    recorder->batching = true;
    GraphicsDevice::Install(std::move(recorder));
    Material* material = Make<Material>(Shader::Find("runtime/diffuse"));
    for (int i = 0; i < 3; ++i) {
        Node* ball = Node::Create("Ball");
        ball->Transform().SetLocalPosition({0, 0, float(i + 5)});
        ball->Add<MeshFilter>()->SetSharedMesh(Mesh::Primitive(Mesh::Kind::Sphere));
        ball->Add<MeshRenderer>()->SetSharedMaterial(material);
    }
    Frames(1);
    // Four batched draws for the scene from SetUp, plus one for the three balls, which share a
    // mesh and a material.
    EXPECT_EQ(device.LastFrame().drawCalls, 5);
    std::vector<float> distances;
    for (const RecordingDevice::Drawn& drawn : device.drawn) {
        if (drawn.material == material) {
            // Row 2, column 3 of the world matrix holds the z position.
            distances.push_back(drawn.world.At(2, 3));
        }
    }
    EXPECT_EQ(distances, (std::vector<float>{5, 6, 7}));
}

TEST_F(SteadyFrameTest, RefillingAndDrawingAllocateNothing) {
    GraphicsDevice::Install(nullptr);  // The recorder allocates for every call.
    GraphicsDevice::Current().batching = true;
    sprites[1]->SetColor(kBlack);
    // Lets the buffers grow with one recoloured sprite before counting starts.
    Frames(2);
    const Allocations allocations;
    Refill();
    sprites[0]->SetColor(kBlack);
    Frames(1);
    // Read first, so that neither the flag nor the expectation can add to the count.
    const int count = allocations.Count();
    GraphicsDevice::Current().batching = false;
    EXPECT_EQ(count, 0);
}

}  // namespace
}  // namespace runtime
