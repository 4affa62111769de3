/*
 * Tests what a camera draws, in which order and into which target, without a graphics card. A
 * recording device of 200 x 100 pixels notes each draw with its view, values and lights, and the
 * tests compare that list. Drawn renders the fixture's camera alone and returns the names, while
 * Frames runs the frame loop with all enabled cameras. The device, the render settings and the log
 * outlive a single call, so tests either clear them or allow for what is already there.
 */
#include "runtime/graphics/Camera.h"

#include <functional>

#include "runtime/core/Clock.h"
#include "runtime/graphics/Graphics.h"
#include "tests/support/Allocations.h"
#include "tests/support/SceneFixture.h"

using namespace runtime;

namespace {

/// Does what its test says; without that, copies.
class TestStep final : public ImageStep {
public:
    // Runs in place of the copy. An image step that sets it but draws nothing leaves its
    // destination unwritten.
    std::function<void(RenderTexture&, RenderTexture*)> draw;
    void DrawImage(RenderTexture& source, RenderTexture* destination) override {
        draw ? draw(source, destination) : Blit(&source, destination);
    }
};

class CameraTest : public SceneFixture {
protected:
    CameraTest() {
        auto recorder = std::make_unique<RecordingDevice>(200, 100);
        // The installed device owns the recorder and this is only a pointer to it. It ends with
        // the next Install, so a test that installs another device must not call Drawn afterwards.
        device = recorder.get();
        GraphicsDevice::Install(std::move(recorder));
        RenderSettings::Current() = {};
        camera = Node::Create("camera")->Add<Camera>();
    }
    ~CameraTest() override {
        // The settings are shared by all tests in the process, so they are put back here as well
        // as before the test.
        RenderSettings::Current() = {};
        GraphicsDevice::Install(nullptr);
    }

    /// A cube that far in front of the camera.
    MeshRenderer* Cube(const char* name, float distance = 10, int32_t queue = 2000) {
        Node* node = Node::Create(name);
        node->Transform().SetPosition({0, 0, distance});
        node->Add<MeshFilter>()->SetSharedMesh(Mesh::Primitive(Mesh::Kind::Cube));
        auto* renderer = node->Add<MeshRenderer>();
        Material* material = Make<Material>(Shader::Find("runtime/diffuse"));
        material->SetQueue(queue);
        renderer->SetSharedMaterial(material);
        return renderer;
    }
    /// The names of what is drawn, in order.
    std::string Drawn() {
        device->drawn.clear();
        camera->Render();
        std::string names;
        for (const RecordingDevice::Drawn& drawn : device->drawn) {
            // Draws without a renderer, such as blits, the sky and meshes drawn by hand, appear
            // under the name of their shader: a blit without a material of its own reads "Copy".
            names += (names.empty() ? "" : " ") + (drawn.renderer ? drawn.renderer->GetNode().Name() : drawn.shader);
        }
        return names;
    }

    RecordingDevice* device;
    Camera* camera;
};

void ExpectNear(Vec3 a, Vec3 b) {
    EXPECT_LT(Length(a - b), 0.001f) << ToText(a) << " " << ToText(b);
}

}  // namespace

TEST_F(CameraTest, SortsByLayerOrderQueueDistanceAndId) {
    Cube("far", 20);
    Cube("near", 5);
    Cube("glassNear", 5, 3000);
    Cube("glassFar", 20, 3000);
    Cube("same1", 30);
    Cube("same2", 30);
    // Queue 2000 goes from near to far and queue 3000 from far to near, as blending needs. At
    // equal distance the older one comes first.
    EXPECT_EQ(Drawn(), "near far same1 same2 glassFar glassNear");

    Cube("above", 1, 1000)->SetSortingOrder(1);  // the order counts more than the queue
    Cube("below", 1, 4000)->SetSortingOrder(-1);
    Cube("terrain", 1, 4000)->SetSortingLayer(1);
    // The layer counts before the order: "terrain" has order 0 and still comes before "below" with
    // -1. The order in turn beats the queue, or "above" with queue 1000 would be among the first.
    EXPECT_EQ(Drawn(), "terrain below near far same1 same2 glassFar glassNear above");
}

TEST_F(CameraTest, AGroupIsPlacedAsOne) {
    Cube("back", 30, 3000);
    Cube("front", 10, 3000);
    Node* node = Node::Create("group");
    node->Transform().SetPosition({0, 0, 20});
    Cube("inner1", 40, 3000)->GetNode().SetParent(node, Keep::World);
    MeshRenderer* inner2 = Cube("inner2", 5, 3000);
    inner2->GetNode().SetParent(node, Keep::World);
    // Without a group the four sort by their own distances: 40, 30, 10, 5.
    EXPECT_EQ(Drawn(), "inner1 back front inner2");
    auto* group = node->Add<SortingGroup>();
    // The group stands at 20, between 30 and 10, so both inner things are drawn there in spite of
    // their own distances of 40 and 5.
    EXPECT_EQ(Drawn(), "back inner1 inner2 front");
    inner2->SetSortingOrder(-5);  // only counts within
    EXPECT_EQ(Drawn(), "back inner2 inner1 front");
    group->sortingOrder = 1;
    EXPECT_EQ(Drawn(), "back front inner2 inner1");
    DestroyLater(group);
    // When the old component finally goes, it must not take the new one's registration along. The
    // new group has order 0, so the things return to their place between back and front.
    group = node->Add<SortingGroup>();  // takes the place of the old one, which still lives until the frame ends
    FrameLoop::Frame();
    EXPECT_EQ(Drawn(), "back inner2 inner1 front");
    group->SetEnabled(false);
    // Without an active group the order of -5 counts among all things again, which brings "inner2"
    // to the front of the list.
    EXPECT_EQ(Drawn(), "inner2 inner1 back front");
}

TEST_F(CameraTest, DrawsWhatIsThereAndNothingIsCulledByBounds) {
    MeshRenderer* behind = Cube("behind", -50);
    MeshRenderer* other = Cube("other");
    other->GetNode().SetLayer(5);
    // The cube at -50 is behind the camera but is drawn all the same. It comes after the one at
    // 10, so sorting goes by how far away a thing is, without a sign.
    EXPECT_EQ(Drawn(), "other behind");
    camera->cullingMask = 1U << 5;
    EXPECT_EQ(Drawn(), "other");
    camera->cullingMask = ~0U;
    other->SetEnabled(false);
    behind->SetSharedMaterial(nullptr);
    EXPECT_EQ(Drawn(), "");
    other->SetEnabled(true);
    other->GetNode().SetActive(false);
    EXPECT_EQ(Drawn(), "");
}

TEST_F(CameraTest, HandlersRunBeforeSortingAndMayChangeAnything) {
    MeshRenderer* first = Cube("first", 5);
    MeshRenderer* second = Cube("second", 10);
    MeshRenderer* victim = Cube("victim", 1);
    std::string order;
    camera->beforeCull.Add([&](Camera&) { order += "cull "; });
    camera->afterRender.Add([&](Camera&) { order += "after" + std::to_string(device->drawn.size()); });
    first->BeforeDraw().Add([&](Renderer& renderer, Camera& by) {
        EXPECT_EQ(&by, camera);
        order += "draw ";
        renderer.SharedMaterial()->SetQueue(2500);
        if (victim != nullptr) {
            // The exchange makes this happen only once, as the handler runs again in the second
            // Drawn.
            Destroy(&std::exchange(victim, nullptr)->GetNode());
            Cube("newcomer");
        }
        throw ArgumentError("ends this handler only");
    });
    // The new queue of 2500 already counts, the destroyed cube is gone, and the one made in the
    // handler waits for the next render. The exception does not keep "first" from being drawn.
    EXPECT_EQ(Drawn(), "second first");
    EXPECT_EQ(order, "cull draw after2");
    EXPECT_TRUE(log.Contains("ends this handler only"));
    second->SetEnabled(false);
    EXPECT_EQ(Drawn(), "newcomer first");
}

TEST_F(CameraTest, BlocksOverrideTheMaterialForOneRenderer) {
    const int32_t color = Shader::Id("_Color");
    const int32_t texture = Shader::Id("_MainTex");
    MeshRenderer* renderer = Cube("cube");
    renderer->SharedMaterial()->SetColor(kWhite);
    renderer->SharedMaterial()->SetMainTexture(Texture2D::White());
    PropertyBlock block;
    block.SetColor(color, kBlack);
    block.SetTextureScale(texture, {2, 2});
    renderer->SetPropertyBlock(&block);
    // The renderer must have its own copy of the values, so emptying the block here changes
    // nothing.
    block.Clear();
    Drawn();
    const PropertyBlock& values = device->drawn.at(0).values;
    EXPECT_EQ(*values.Find<Vec4>(color), Vec4(kBlack));
    // The block sets only the scale of this texture. The texture itself has to come from the
    // material, so the two are merged part by part and not slot by slot.
    EXPECT_EQ(values.Find<PropertyBlock::TextureSlot>(texture)->texture, Texture2D::White());
    EXPECT_EQ(values.Find<PropertyBlock::TextureSlot>(texture)->scale, (Vec2{2, 2}));
    renderer->SetPropertyBlock(nullptr);
    Drawn();
    // Looked up anew, because Drawn clears the list and the reference above no longer points to a
    // live entry.
    EXPECT_EQ(*device->drawn.at(0).values.Find<Vec4>(color), Vec4(kWhite));
}

TEST_F(CameraTest, MeshesDrawnByHandLastOneFrame) {
    Material* material = Make<Material>(Shader::Find("runtime/diffuse"));
    Camera* other = Node::Create()->Add<Camera>();
    DrawMesh(Mesh::Primitive(Mesh::Kind::Quad), kIdentity, material, 3);
    DrawMesh(Mesh::Primitive(Mesh::Kind::Quad), kIdentity, material, 3, other);
    // The second mesh is meant for the other camera only, so one of the two is drawn here.
    // Rendering by hand does not use them up; they last until the frame ends.
    EXPECT_EQ(Drawn(), "runtime/diffuse");
    camera->cullingMask = 1;
    EXPECT_EQ(Drawn(), "");
    device->drawn.clear();
    Frames();
    // The fixture's camera still skips layer 3, so both draws come from the other camera. Another
    // frame without new calls adds nothing, which leaves the count at 2.
    EXPECT_EQ(device->drawn.size(), 2u);
    Frames();
    EXPECT_EQ(device->drawn.size(), 2u);
}

TEST_F(CameraTest, OnlyLightsThatReachAThingShineOnIt) {
    Cube("cube", 10)->GetNode().SetLayer(2);
    const auto light = [](Light::Kind kind, Vec3 position, float intensity) {
        auto* made = Node::Create()->Add<Light>();
        made->Transform().SetPosition(position);
        made->kind = kind;
        made->intensity = intensity;
        return made;
    };
    light(Light::Kind::Directional, {}, 0.5f);
    light(Light::Kind::Point, {0, 0, 12}, 2);
    light(Light::Kind::Point, {0, 0, 50}, 9);                      // too far
    light(Light::Kind::Directional, {}, 9)->cullingMask = 0;       // for nothing
    light(Light::Kind::Directional, {}, 9)->cullingMask = 1 << 3;  // for others
    Drawn();
    const std::vector<LightSet::Entry>& lights = device->drawn.at(0).lights;
    ASSERT_EQ(lights.size(), 2u);
    // The point light comes first although it was made later. A w of 1 marks a place and a w of 0
    // a direction.
    EXPECT_EQ(lights[0].position, (Vec4{0, 0, 12, 1}));
    EXPECT_EQ(lights[0].color.r, 2);
    EXPECT_EQ(lights[1].position.w, 0);
    // An unturned light shines along +z, and the entry holds the way back to the light, which is
    // -z.
    ExpectNear({lights[1].position.x, lights[1].position.y, lights[1].position.z}, {0, 0, -1});
}

TEST_F(CameraTest, ClearsAsItsFlagsSay) {
    RenderSettings::Current().skyBox = Make<Material>(Shader::Find("Sky"));
    const struct {
        ClearFlags flags;
        int32_t clears;
        const char* drawn;
    } cases[] = {{ClearFlags::SkyBox, 1, "Sky"},
                 {ClearFlags::Color, 1, ""},
                 {ClearFlags::Depth, 1, ""},
                 {ClearFlags::Nothing, 0, ""}};
    for (const auto& one : cases) {
        camera->clearFlags = one.flags;
        device->clears = 0;
        // The scene holds no renderers, so the sky can be the only thing drawn. It comes in
        // addition to the one clear, not instead of it.
        EXPECT_EQ(Drawn(), one.drawn);
        EXPECT_EQ(device->clears, one.clears);
    }
}

TEST_F(CameraTest, CamerasDrawByDepthAndTheFirstTaggedIsTheMainOne) {
    Camera* later = Node::Create()->Add<Camera>();
    Camera* earlier = Node::Create()->Add<Camera>();
    earlier->depth = -1;
    Camera* off = Node::Create()->Add<Camera>();
    off->SetEnabled(false);
    // Depth decides first, and cameras of equal depth keep the order in which they were made. The
    // disabled one is missing from the list.
    EXPECT_EQ(Camera::All(), (std::vector<Camera*>{earlier, camera, later}));
    EXPECT_EQ(Camera::Main(), nullptr);
    for (Camera* tagged : {later, earlier, off}) {
        tagged->GetNode().SetTag("MainCamera");
    }
    // The tag is looked for in the drawing order, so the camera with depth -1 wins although
    // "later" was tagged first.
    EXPECT_EQ(Camera::Main(), earlier);
    earlier->GetNode().SetActive(false);
    EXPECT_EQ(Camera::Main(), later);
    EXPECT_TRUE(off->Render());  // on request
}

TEST_F(CameraTest, ImageStepsHandTheirPictureOn) {
    Cube("cube");
    auto* first = camera->GetNode().Add<TestStep>();
    auto* second = camera->GetNode().Add<TestStep>();
    auto* failing = camera->GetNode().Add<TestStep>();
    RenderTexture *firstSource = nullptr, *firstTarget = nullptr, *secondSource = nullptr;
    first->draw = [&](RenderTexture& source, RenderTexture* destination) {
        EXPECT_EQ(Camera::InImageSteps(), camera);
        firstSource = &source;
        firstTarget = destination;
        Blit(&source, destination);
    };
    second->draw = [&](RenderTexture& source, RenderTexture*) { secondSource = &source; };
    failing->draw = [](RenderTexture&, RenderTexture*) { throw ArgumentError("no picture"); };
    // The cube goes into the first source, then the first step copies it. The second draws
    // nothing, and the camera itself makes the last copy to the screen in place of the step that
    // threw.
    EXPECT_EQ(Drawn(), "cube Copy Copy");  // the failed one is passed by
    EXPECT_NE(firstTarget, nullptr);
    EXPECT_EQ(firstSource->Width(), 200);
    EXPECT_EQ(secondSource, firstTarget);
    EXPECT_EQ(device->drawn[0].view.target, firstSource);
    EXPECT_EQ(device->drawn[1].view.scene, firstSource);
    EXPECT_EQ(device->drawn[2].view.target, nullptr);  // the screen
    EXPECT_EQ(Camera::InImageSteps(), nullptr);

    // A part of the screen gets its picture at the end.
    failing->SetEnabled(false);
    second->draw = nullptr;
    camera->SetViewport({0.5f, 0, 0.5f, 1});
    // One copy for each of the two enabled steps and one more to bring the result to its part of
    // the screen. The steps work on a picture 100 pixels wide, the right half of 200.
    EXPECT_EQ(Drawn(), "cube Copy Copy Copy");
    EXPECT_EQ(firstSource->Width(), 100);
    EXPECT_EQ(device->drawn[3].view.pixels, (Rect{100, 0, 100, 100}));
}

TEST_F(CameraTest, DrawsOnRequestInsideAnothersStepButNotWithinItself) {
    Cube("cube");
    Camera* other = Node::Create()->Add<Camera>();
    RenderTexture* target = Make<RenderTexture>(32, 32);
    other->SetTarget(target);
    // Both start with the opposite of what is expected, so the test also fails if the step does
    // not run.
    bool self = true, inside = false;
    camera->GetNode().Add<TestStep>()->draw = [&](RenderTexture& source, RenderTexture* destination) {
        target->SetDepthFrom(&source);
        // The camera is already rendering, so this call must refuse and return false instead of
        // calling the step again without end.
        self = camera->Render();
        inside = other->RenderWith([](const Material&) { return &Shader::StandIn()->Passes().front(); });
        Blit(target, destination);
    };
    EXPECT_EQ(Drawn(), "cube cube Copy");
    EXPECT_FALSE(self);
    EXPECT_TRUE(inside);
    EXPECT_EQ(device->drawn[1].view.target, target);
    EXPECT_EQ(device->drawn[1].view.pixels, (Rect{0, 0, 32, 32}));
}

TEST_F(CameraTest, ImageStepsGetEveryPixelOfTheViewport) {
    camera->clearFlags = ClearFlags::Depth;  // what lies there already is taken over, too
    int32_t width = 0;
    camera->GetNode().Add<TestStep>()->draw = [&](RenderTexture& source, RenderTexture*) { width = source.Width(); };
    // Tries widths from 1 to 199 at the right edge, because sizes that pass through fractions of
    // the screen can lose a pixel to rounding. At 1 the viewport starts at pixel 199.
    for (int32_t wanted = 1; wanted < 200; ++wanted) {
        const Rect pixels{float(200 - wanted), 0, float(wanted), 50};
        camera->SetPixelViewport(pixels);
        EXPECT_EQ(camera->PixelViewport(), pixels);
        camera->Render();
        EXPECT_EQ(width, wanted);
    }
    camera->SetPixelViewport({-20, 0, 100, 50});  // partly outside
    camera->Render();
    // The picture keeps the full width asked for, although only 80 of its pixels lie on the
    // screen.
    EXPECT_EQ(width, 100);
    EXPECT_TRUE(log.Lines().empty());
}

TEST_F(CameraTest, HandlersMayDestroyWhatIsBeingDrawn) {
    Ref<MeshRenderer> cube;
    Ref<TestStep> first, second;
    Ref<RenderTexture> target;
    // Crosses each way of destroying with four moments of a render: before culling, before a draw,
    // after the render and within an image step. At the last one the second act destroys the very
    // step that is running, which then still blits.
    const std::function<void()> acts[] = {
        [&] { Destroy(&camera->GetNode()); },
        [&] { Destroy(first.Get()), Destroy(second.Get()); },
        [&] { Destroy(cube->SharedMaterial()), Destroy(&cube->GetNode()); },
        [&] { Destroy(target.Get()); },
        [&] { Destroy(camera->Scene()); },
    };
    for (const auto& act : acts) {
        for (int place = 0; place < 4; ++place) {
            camera = Node::Create()->Add<Camera>();
            cube = Cube("cube");
            first = camera->GetNode().Add<TestStep>();
            second = camera->GetNode().Add<TestStep>();
            target = Make<RenderTexture>(16, 16);
            camera->SetTarget(target.Get());
            // The handlers share this one lambda by reference, and with it the flag. Two frames
            // are run, so without the flag the act would be repeated on things that are already
            // gone.
            auto when = [&, done = false](int here) mutable {
                if (here == place && !std::exchange(done, true)) {
                    act();
                }
            };
            camera->beforeCull.Add([&](Camera&) { when(0); });
            cube->BeforeDraw().Add([&](Renderer&, Camera&) { when(1); });
            camera->afterRender.Add([&](Camera&) { when(2); });
            first->draw = [&](RenderTexture& source, RenderTexture* destination) {
                when(3);
                Blit(&source, destination);
            };
            Frames(2);
            // The old camera may have been destroyed, so a new one does the check. "next" is
            // nearer than a surviving cube at 10 and must come first in the same queue.
            camera = Node::Create()->Add<Camera>();
            Cube("next", 1);
            EXPECT_TRUE(Drawn().starts_with("next")) << "after act " << &act - acts << " at place " << place;
            EXPECT_TRUE(log.Lines().empty()) << log.Lines().front().text;
            // Ends the round with an empty frame loop, so nothing that survived is drawn in the
            // following one.
            FrameLoop::Reset();
        }
    }
}

TEST_F(CameraTest, FramesThatRepeatAllocateNothing) {
    GraphicsDevice::Install(nullptr);  // the recorder does
    for (int i = 0; i < 20; ++i) {
        // The queues run from 2000 to 3900, so the list holds things that sort from near to far
        // and others that sort from far to near.
        Cube("cube", float(i), 2000 + 100 * i)->BeforeDraw().Add([](Renderer&, Camera&) {});
    }
    Node* group = Node::Create();
    group->Add<SortingGroup>();
    auto* sprite = group->Add<SpriteRenderer>();
    sprite->SetSprite(Make<Sprite>(Texture2D::White(), Rect{0, 0, 1, 1}, Vec2()));
    auto* skinned = Node::Create()->Add<SkinnedRenderer>();
    skinned->SetSharedMesh(Mesh::Primitive(Mesh::Kind::Capsule));
    skinned->SetSharedMaterial(sprite->SharedMaterial());
    Node::Create()->Add<Light>();
    camera->GetNode().Add<TestStep>();
    camera->GetNode().Add<TestStep>();
    const auto frame = [&] {
        // The colour and the place change from frame to frame, so the work of rebuilding them is
        // measured too and not just the reuse of old results.
        sprite->SetColor({Time::FrameNumber() % 2 == 0 ? 1.0f : 0.5f, 1, 1, 1});
        skinned->Transform().SetPosition({float(Time::FrameNumber()), 0, 0});
        DrawMesh(Mesh::Primitive(Mesh::Kind::Quad), kIdentity, sprite->SharedMaterial());
        Frames();
    };
    // Two frames let buffers grow to their size and cover both colours of the sprite, for an even
    // and an odd frame number. Only the third one is counted.
    frame();
    frame();
    const Allocations allocations;
    frame();
    EXPECT_EQ(allocations.Count(), 0);
}

TEST_F(CameraTest, PointsGoToTheScreenAndBack) {
    camera->Transform().SetPosition({1, 2, 3});
    camera->Transform().SetLocalEuler({10, 90, 0});
    camera->SetViewport({0.5f, 0, 0.5f, 1});  // pixels 100 to 200, 0 to 100
    const Vec4 back = camera->CameraToWorld().Column(2);
    // In the camera's own space the view goes along -z, as is usual in OpenGL, so the third column
    // points backwards. The z of a screen point, in contrast, is the positive distance ahead.
    ExpectNear({back.x, back.y, back.z}, -camera->Transform().Forward());

    const Vec3 ahead = camera->Transform().ToWorld({0, 0, 7});
    // The middle of pixels 100 to 200 and 0 to 100 is (150, 50), and the 7 is kept as the depth.
    ExpectNear(camera->WorldToScreen(ahead), {150, 50, 7});
    const Vec3 upperRight = camera->Transform().ToWorld({1, 2, 7});
    EXPECT_GT(camera->WorldToScreen(upperRight).x, 150);
    EXPECT_GT(camera->WorldToScreen(upperRight).y, 50);

    Mat4 skewed = Perspective(40, 2, 0.5f, 100);
    // Shifts the view sideways, so its middle is no longer straight ahead. Conversions that assume
    // a symmetric view fail with this projection.
    skewed.At(0, 2) = 0.3f;
    // Round 0 uses perspective, round 1 the orthographic view and round 2 the skewed projection.
    for (int kind = 0; kind < 3; ++kind) {
        camera->orthographic = kind == 1;
        if (kind == 2) {
            camera->SetProjection(skewed);
        }
        ExpectNear(camera->ScreenToWorld(camera->WorldToScreen(upperRight)), upperRight);
        ExpectNear(camera->ViewportToWorld(camera->WorldToViewport(upperRight)), upperRight);
        const Vec3 screen = camera->WorldToScreen(upperRight);
        const Ray ray = camera->ScreenRay({screen.x, screen.y});
        // The dot product is the distance along the ray to the place nearest to the point, so the
        // two agree only if the ray passes through it. This needs a direction of length 1, which
        // is checked next.
        ExpectNear(ray.At(Dot(upperRight - ray.origin, ray.direction)), upperRight);
        EXPECT_NEAR(Length(ray.direction), 1, 0.0001f);
    }
}
