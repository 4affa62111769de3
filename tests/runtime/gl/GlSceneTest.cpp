/*
 * Renders whole frames and compares pixels of the screen with colours worked out by hand. The
 * fixture's camera stands at z = -10 and looks towards larger z, so a greater z is further away.
 * Put adds coloured rectangles, and the image steps are added to a camera's node, where they turn
 * its finished picture into another one. Several steps on a node run in the order in which they
 * were added, each reading what the one before it wrote.
 */
#include "runtime/graphics/Camera.h"
#include "runtime/scene/Scene.h"
#include "tests/support/GlFixture.h"

namespace runtime {
namespace {

/// Whole frames: nodes, cameras and image steps, seen on the screen.
class GlSceneTest : public GlFixture {
protected:
    void SetUp() override {
        GlFixture::SetUp();
        camera = Node::Create("Camera")->Add<Camera>();
        camera->clearFlags = ClearFlags::Color;
        camera->background = kBlack;
        camera->orthographic = true;
        camera->orthographicSize = 1;
        camera->Transform().SetLocalPosition({0, 0, -10});
    }

    /// A rectangle that faces the camera.
    static MeshRenderer* Put(const char* shader, Color color, Vec3 place, Vec3 size = {2, 2, 1}) {
        Node* node = Node::Create("Thing");
        node->Transform().SetLocalPosition(place);
        node->Transform().SetLocalScale(size);
        node->Add<MeshFilter>()->SetSharedMesh(Mesh::Primitive(Mesh::Kind::Quad));
        MeshRenderer* renderer = node->Add<MeshRenderer>();
        renderer->SetSharedMaterial(Colored(shader, color));
        return renderer;
    }

    Camera* camera = nullptr;
};

constexpr char kSolid[] = "lightqz/3d/normal/opaque/texture";
constexpr char kClear[] = "lightqz/3d/normal/transparent/texture";

TEST_F(GlSceneTest, TransparentThingsLieOverWhatIsBehindThem) {
    Put(kClear, {0, 1, 0, 0.5f}, {0, 0, 1});  // nearer, made first, drawn last
    Put(kClear, {1, 0, 0, 0.5f}, {0, 0, 2});
    Put(kSolid, {0, 0, 1, 1}, {0, 0, 3});
    Put(kClear, {1, 1, 1, 0.5f}, {0, 0, 4});  // hidden
    FrameLoop::Frame();
    // Red over blue gives (0.5, 0, 0.5), and green over that gives (0.25, 0.5, 0.25). Any other
    // order of the two changes the result, and so would the white sheet if the solid one did not
    // hide it.
    ExpectNear(Seen(), {0.25f, 0.5f, 0.25f, 1});
}

TEST_F(GlSceneTest, RightAndUpStayWhereTheyAre) {
    Put(kSolid, {1, 0, 0, 1}, {0.5f, 0.5f, 0}, {0.5f, 0.5f, 1});
    FrameLoop::Frame();
    // Pixel rows count from the bottom. A picture turned upside down would show the square at the
    // third place, and a mirrored one at the second.
    EXPECT_EQ(Seen(kSize * 3 / 4, kSize * 3 / 4), (Color{1, 0, 0, 1}));
    EXPECT_EQ(Seen(kSize / 4, kSize * 3 / 4), kBlack);
    EXPECT_EQ(Seen(kSize * 3 / 4, kSize / 4), kBlack);
}

/// Swaps red and blue, by way of the picture itself.
class Swap final : public ImageStep {
public:
    void DrawImage(RenderTexture& source, RenderTexture* destination) override {
        // Taking the picture out and drawing it again as a texture also tests that both ways agree
        // on which row comes first. Swapping twice restores the colours, which a later test relies
        // on.
        Image picture = source.ToImage();
        for (std::size_t i = 0; i < picture.pixels.size(); i += 4) {
            std::swap(picture.pixels[i], picture.pixels[i + 2]);
        }
        Texture2D* changed = Texture2D::From(picture);
        Blit(changed, destination);
        Destroy(changed);
    }
    static void Describe(TypeInfo<Swap>& type) { type.Name("Test.Swap").Base<ImageStep>(); }
};

class Gray final : public ImageStep {
public:
    void DrawImage(RenderTexture& source, RenderTexture* destination) override {
        Blit(&source, destination, Make<Material>(Shader::Find("lightqz/imageeffect/screen_gray")));
    }
    static void Describe(TypeInfo<Gray>& type) { type.Name("Test.Gray").Base<ImageStep>(); }
};

class DepthShown final : public ImageStep {
public:
    void DrawImage(RenderTexture& source, RenderTexture* destination) override {
        Blit(&source, destination, Make<Material>(Shader::Find("lightqz/imageeffect/render_depth")));
    }
    static void Describe(TypeInfo<DepthShown>& type) { type.Name("Test.DepthShown").Base<ImageStep>(); }
};

TEST_F(GlSceneTest, ImageStepsChangeThePicture) {
    Put(kSolid, {1, 0, 0, 1}, {0, 0.5f, 0}, {2, 1, 1});  // the upper half
    camera->GetNode().Add<Swap>();
    FrameLoop::Frame();
    EXPECT_EQ(Seen(4, kSize - 4), (Color{0, 0, 1, 1}));
    EXPECT_EQ(Seen(4, 4), kBlack);

    camera->GetNode().Add<Gray>();
    FrameLoop::Frame();
    // The swap has turned red into blue, which weighs 0.114 in the gray. If the gray step ran
    // first or the swap were skipped, red would give 0.299 instead.
    ExpectNear(Seen(4, kSize - 4), {0.114f, 0.114f, 0.114f, 1});
    EXPECT_EQ(Seen(4, 4), kBlack);
}

TEST_F(GlSceneTest, ImageStepsMayGetColorsBrighterThanOne) {
    Put(kSolid, {3, 0, 0, 1}, {});
    camera->GetNode().Add<Gray>();
    FrameLoop::Frame();
    // Without hdr the picture cuts the red of 3 down to 1, so the gray is 0.299. With hdr the step
    // gets the full value and writes 3 * 0.299 = 0.897.
    ExpectNear(Seen(), {0.299f, 0.299f, 0.299f, 1});
    camera->hdr = true;
    FrameLoop::Frame();
    ExpectNear(Seen(), {0.897f, 0.897f, 0.897f, 1});
}

/// Runs the bloom shader's passes: it keeps what is bright, blurs that through smaller textures and adds it back.
class Bloom final : public ImageStep {
public:
    void DrawImage(RenderTexture& source, RenderTexture* destination) override {
        // The values serve as indexes of the shader's passes, so their order matters: kDown must
        // stay 2 and kAdd must stay 4.
        enum Pass { kFilter, kFirstDown, kDown, kUp, kAdd };
        Material* material = Make<Material>(Shader::Find("Hidden/Image Effects/Cinematic/Bloom"));
        material->SetKeyword("ANTI_FLICKER", true);
        PropertyBlock& values = material->Values();
        values.SetFloat(Shader::Id("_Threshold"), 0.7f);
        values.SetFloat(Shader::Id("_Cutoff"), 1);
        values.SetFloat(Shader::Id("_SampleScale"), 1);
        values.SetFloat(Shader::Id("_Intensity"), 2);

        RenderTexture* bright = Make<RenderTexture>(source.Width() / 2, source.Height() / 2);
        RenderTexture* small = Make<RenderTexture>(source.Width() / 4, source.Height() / 4);
        RenderTexture* blurred = Make<RenderTexture>(bright->Width(), bright->Height());
        Blit(&source, bright, material, kFilter);
        Blit(bright, small, material, kDown);
        // The upward pass combines the small picture with the bright one, and the last pass
        // combines the blur with the source. Both read the same property, so it has to be changed
        // between the two blits and not before them.
        values.SetTexture(Shader::Id("_BaseTex"), bright);
        Blit(small, blurred, material, kUp);
        values.SetTexture(Shader::Id("_BaseTex"), &source);
        Blit(blurred, destination, material, kAdd);
    }
    static void Describe(TypeInfo<Bloom>& type) { type.Name("Test.Bloom").Base<ImageStep>(); }
};

TEST_F(GlSceneTest, OnlyBrightThingsBloomBeyondTheirEdges) {
    Put(kSolid, {1, 0, 0, 1}, {-0.5f, 0, 0}, {0.5f, 0.5f, 1});
    Put(kSolid, {0, 0.2f, 0, 1}, {0.5f, 0, 0}, {0.5f, 0.5f, 1});
    camera->GetNode().Add<Bloom>();
    FrameLoop::Frame();
    // Row 21 lies just above both squares and row 16 runs through them. The threshold of 0.7 lets
    // the red of 1 through and holds back the green of 0.2, so only red may spread upwards.
    EXPECT_GT(Seen(8, 21).r, 0.05f);
    ExpectNear(Seen(24, 21), kBlack);
    ExpectNear(Seen(24, 16), {0, 0.2f, 0, 1});
}

TEST_F(GlSceneTest, AMirroredCloneStillFacesTheCamera) {
    Node* shore = Node::Create("Shore");
    Put(kSolid, {1, 0, 0, 1}, {0, 0.5f, 0}, {1, 0.5f, 1})->GetNode().SetParent(shore, Keep::Local);
    Node* reflection = Clone(shore);
    // A negative scale turns the order of each triangle's corners around. Unless drawing makes up
    // for that, the reflection counts as seen from behind and vanishes.
    reflection->Transform().SetLocalScale({1, -1, 1});
    // The clone needs a material of its own here, or the original would turn blue as well.
    reflection->GetBelow<MeshRenderer>()->OwnMaterial()->SetColor({0, 0, 1, 1});
    FrameLoop::Frame();
    ExpectNear(Seen(16, 24), {1, 0, 0, 1});
    ExpectNear(Seen(16, 8), {0, 0, 1, 1});
}

/// Shows what a second camera sees of layer 3 behind the things of the picture.
class Behind final : public ImageStep {
public:
    void DrawImage(RenderTexture& source, RenderTexture* destination) override {
        RenderTexture* seen = RenderTexture::GetTemporary(source.Width(), source.Height());
        // Borrowing the depth of the finished picture is what lets its things hide those drawn
        // next.
        seen->SetDepthFrom(&source);
        View view;
        view.target = seen;
        view.pixels = {0, 0, float(seen->Width()), float(seen->Height())};
        GraphicsDevice::Current().Begin(view);
        // Clears the colour but keeps the depth, which belongs to the source.
        GraphicsDevice::Current().Clear(true, false, kBlack);
        // The copy brings along the first camera's settings, so the changes below must come after
        // it. Above all the second camera must clear nothing, or the borrowed depth would be lost.
        second->CopyFrom(*GetNode().Get<Camera>());
        second->clearFlags = ClearFlags::Nothing;
        second->cullingMask = 1U << 3;
        second->SetTarget(seen);
        second->RenderWith([](const Material&) { return &Shader::Find(kSolid)->Passes().front(); });
        Blit(seen, destination);
        // The texture may go back only after the blit has read it.
        RenderTexture::ReleaseTemporary(seen);
    }
    static void Describe(TypeInfo<Behind>& type) { type.Name("Test.Behind").Base<ImageStep>(); }
    // Must be set before the first frame, since DrawImage uses it without a check.
    Camera* second = nullptr;
};

TEST_F(GlSceneTest, ACameraWithinAStepDrawsBehindWhatIsThere) {
    Put(kSolid, {1, 0, 0, 1}, {0.5f, 0, 0}, {1, 2, 1});  // the right half
    Put(kSolid, {0, 1, 0, 1}, {0, 0, 3})->GetNode().SetLayer(3);
    auto* step = camera->GetNode().Add<Behind>();
    step->second = Node::Create("Second")->Add<Camera>();
    step->second->SetEnabled(false);  // draws on request
    step->second->Transform().SetLocalPosition({0, 0, -10});
    const auto expectHidden = [] {
        FrameLoop::Frame();
        EXPECT_EQ(Seen(kSize * 3 / 4, 4), kBlack);
    };
    expectHidden();
    EXPECT_EQ(Seen(4, 4), (Color{0, 1, 0, 1}));
    // Green and black look the same after swapping red and blue, so the expected colours stay.
    // What is tested is that the borrowed depth still hides the right half on this longer way.
    step->second->GetNode().Add<Swap>();  // now it draws into a picture of its own first
    expectHidden();
    EXPECT_EQ(Seen(4, 4), (Color{0, 1, 0, 1}));
}

TEST_F(GlSceneTest, ACameraThatClearsNothingDrawsOverThePictureAndThenChangesIt) {
    MeshRenderer* near = Put(kSolid, {1, 0, 0, 1}, {0, 0, -5});  // fills the screen, in the first frame only
    camera->GetNode().Add<Swap>();
    FrameLoop::Frame();
    near->SetEnabled(false);
    camera->clearFlags = ClearFlags::Nothing;
    Put(kSolid, {0, 1, 0, 1}, {0, 0.5f, 0}, {2, 1, 1});  // the upper half
    // The screen holds blue, which is the red of the first frame after its swap. This frame takes
    // that over, draws green on the upper half and swaps again, so the lower half turns red.
    FrameLoop::Frame();
    EXPECT_EQ(Seen(4, kSize - 4), (Color{0, 1, 0, 1}));
    EXPECT_EQ(Seen(4, 4), (Color{1, 0, 0, 1}));  // red and blue swapped twice
}

TEST_F(GlSceneTest, ImageStepsSeeTheDepthOfTheScene) {
    camera->orthographic = false;
    camera->nearClip = 1;
    camera->farClip = 21;
    Put(kSolid, kWhite, {0, 0, 1}, {100, 100, 1});  // 11 away: half way
    camera->GetNode().Add<DepthShown>();
    FrameLoop::Frame();
    // (11 - 1) / (21 - 1) = 0.5 holds for depth that grows evenly with distance. The value a
    // perspective depth buffer stores for this place is about 0.95, so the step must convert it.
    ExpectNear(Seen(), {0.5f, 0.5f, 0.5f, 1});
}

TEST_F(GlSceneTest, OneCameraDrawsForTheNextOne) {
    RenderTexture* between = Make<RenderTexture>(16, 16);
    Put(kSolid, {1, 1, 0, 1}, {0.5f, 0, 0}, {1, 2, 1});  // the right half
    camera->SetTarget(between);

    Camera* second = Node::Create("Second")->Add<Camera>();
    second->CopyFrom(*camera);
    // The copied camera would otherwise draw into the same texture as the first one. Its greater
    // depth makes it draw second, when that texture is ready.
    second->SetTarget(nullptr);
    second->depth = 1;
    second->cullingMask = 1U << 5;
    second->Transform().SetLocalPosition({0, 0, -10});
    MeshRenderer* sheet = Put(kSolid, kWhite, {});
    sheet->GetNode().SetLayer(5);
    // Keeps the sheet out of the first camera's view. It shows the texture which that camera is
    // drawing into, and a texture must not be read while it is being written.
    camera->cullingMask = 1;
    sheet->SharedMaterial()->SetMainTexture(between);
    FrameLoop::Frame();
    EXPECT_EQ(Seen(kSize - 4, kSize / 2), (Color{1, 1, 0, 1}));
    EXPECT_EQ(Seen(4, kSize / 2), kBlack);
}

}  // namespace
}  // namespace runtime
