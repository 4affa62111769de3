/*
 * Runs scene authoring behaviours on live nodes and checks what they leave behind: drawn lines,
 * transforms, label texts, animator times and a saved record. Components are mostly added to the
 * fixture's node, fed with reported input, sent messages or changed fields, and then given frames
 * in which to react. Input, time, DebugDraw and the recorder are static state that a test and its
 * component share, so the order of the steps is part of what is tested.
 */
#include <gmock/gmock.h>

#include "kernel/config/RenderConfig.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/animation/Animator.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/TypeInfo.h"
#include "runtime/input/Input.h"
#include "runtime/physics/Collider.h"
#include "runtime/screen/DebugDraw.h"
#include "runtime/screen/ScreenText.h"
#include "tests/support/EngineFixture.h"
#include "tests/support/PluginRecorder.h"
#include "tools/qa/RuntimeRecorder.h"
#include "tools/scenes/DisplayCameraController.h"
#include "tools/scenes/EditorExtensions.h"
#include "tools/scenes/Gizmos.h"
#include "tools/scenes/TestBrightness.h"
#include "tools/scenes/TriggerAreaDrawer.h"
#include "tools/scenes/test_camera_follow.h"

using namespace LightQz;
using namespace runtime;

namespace {

// Compares positions by distance, because rotations and projections in float are seldom exact. A
// NaN in either vector makes the comparison false and so fails the match.
MATCHER_P(IsAt, wanted, "") {
    return Length(arg - wanted) < 0.01f;
}

using AuthoringBehavioursTest = HostFixture;

TEST_F(AuthoringBehavioursTest, ATriggerAreaIsDrawnForOneFrame) {
    auto* drawer = game->Add<TriggerAreaDrawer>();
    // The box is centred on the node, so its corners lie at half the scale: 2, 4, 6 gives 1, 2, 3
    // and, opposite, -1, -2, -3. Its 12 edges make the 12 lines.
    drawer->m_scale = {2, 4, 6};
    drawer->Draw();
    Frames();
    ASSERT_EQ(DebugDraw::Shown().size(), 12u);
    EXPECT_EQ(DebugDraw::Shown()[0].from, (Vec3{1, 2, 3}));
    EXPECT_EQ(DebugDraw::Shown()[9].to, (Vec3{-1, -2, -3}));
    // The node has also turned by one degree about x by now, yet the corners above are exact.
    EXPECT_NEAR(game->Transform().Euler().x, 1, 0.01f);

    drawer->m_visible = false;
    drawer->Draw();
    Frames();
    EXPECT_TRUE(DebugDraw::Shown().empty());
}

TEST_F(AuthoringBehavioursTest, TheShadowGizmoWorksOnlyWhileGizmosAreShown) {
    game->Add<MeshFilter>()->SetSharedMesh(Mesh::Primitive(Mesh::Kind::Quad));
    auto* gizmo = game->Add<ShadowGizmo>();
    int draws = 0;
    // Counts the handler's calls, which must stay at 0 until showGizmos is set.
    game->Add<GizmoHandler>()->Draw = [&draws] { ++draws; };
    Node* follower = Node::Create();
    const Ref<Material> material = Make<Material>();
    gizmo->Initialization(2.5f);
    gizmo->BindWith(follower, {material});
    EXPECT_EQ(gizmo->ShaderMessage(),
              "_Dir:(0.0, 1.0, 0.0)\r\n_Color:RGBA(0.000, 0.000, 0.000, 1.000)\r\n_SceneHeight:2.5");
    game->Transform().SetPosition({3, 9, 4});
    // A quarter turn about x takes the initial _Dir of (0, 1, 0) to (0, 0, 1), hence the z of 1
    // expected below.
    gizmo->SetRotation(FromEuler({90, 0, 0}));
    Frames();
    EXPECT_EQ(draws, 0);

    DebugDraw::showGizmos = true;
    Frames();
    EXPECT_EQ(draws, 1);
    // The follower takes x and z from the node but its height from Initialization, so the node's y
    // of 9 has no effect here.
    EXPECT_THAT(follower->Transform().Position(), IsAt(Vec3{3, 2.5f, 4}));
    EXPECT_NEAR(material->Vector(Shader::Id("_Dir")).z, 1, 0.001f);
    ASSERT_EQ(DebugDraw::Shown().size(), 7u);
    // The first line starts 5 units from the follower along the turned direction: z is 4 + 5 = 9.
    EXPECT_THAT(DebugDraw::Shown()[0].from, IsAt(Vec3{3, 2.5f, 9}));
}

TEST_F(AuthoringBehavioursTest, AClickMovesTheFollowedNodeToTheHighestGroundOrAcrossItsPlane) {
    auto* camera = Node::Create()->Add<Camera>();
    camera->GetNode().SetTag("MainCamera");
    camera->Transform().SetPosition({0, 20, 0});
    camera->Transform().SetEuler({90, 0, 0});
    // A slab is 1 high, so its top lies half a unit above its position: at 0.5 for low_hm and at 2
    // for the other two.
    const auto slab = [](std::string_view name, Vec3 position) {
        Node* node = Node::Create(name);
        node->SetLayer(8);
        node->Transform().SetPosition(position);
        node->Add<BoxCollider>()->size = {3, 1, 3};
    };
    slab("low_hm", {4, 0, 0});
    slab("high_hm", {4, 1.5f, 0});
    slab("crate", {0, 1.5f, 4});
    game->Add<test_camera_follow>();
    Frames();
    // The pixel is worked out anew for each click, because the camera moves along with the node
    // and the same point then lies elsewhere on the screen.
    const auto click = [&](Vec3 point) {
        const Vec3 pixel = camera->WorldToScreen(point);
        Input::ReportMouse({pixel.x, pixel.y});
        Input::ReportKey(Key::Mouse0, true);
        Input::ReportKey(Key::Mouse0, false);
        Frames(3);
        return game->Transform().Position();
    };
    // Both _hm slabs lie under this point, and the higher top wins.
    EXPECT_THAT(click({4, 2, 0}), IsAt(Vec3{4, 2, 0}));
    // The crate has the same layer and height but no _hm in its name, so a click on it leaves the
    // node where it was.
    EXPECT_THAT(click({0, 2, 4}), IsAt(Vec3{4, 2, 0}));
    // No slab is hit here, so the target is the point on the plane at the node's current height, y
    // = 2. The camera keeps its first offset of 20 above the node, which gives 22.
    EXPECT_THAT(click({4, 2, -6}), IsAt(Vec3{4, 2, -6}));
    EXPECT_THAT(camera->Transform().Position(), IsAt(Vec3{4, 22, -6}));
}

TEST_F(AuthoringBehavioursTest, TheBrightnessPanelShowsWhatThePluginReports) {
    PluginRecorder plugin("com.lightqz.nativeplugin.Brightness");
    plugin.Stub("getScreenBrightness", 0.25f);
    plugin.Stub("setScreenBrightness");
    plugin.Stub("registerBrightnessChange");
    plugin.Stub("unRegisterBirghtnessChange");
    const auto* label = Node::Create("Text", game)->Add<ScreenText>();
    game->Add<TestBrightness>();

    game->Send("SetBrightness");
    EXPECT_THAT(plugin.Take(), testing::ElementsAre("setScreenBrightness(0.5)"));
    game->Send("RegisterChange");
    // Stands in for the plugin's callback: the message makes the panel ask for the brightness
    // again, and the stub answers 0.25.
    Node::Find("BrightnessSetting")->Send("OnBrightnessChange");
    EXPECT_EQ(label->text, "0.25");
    game->Send("UnRgisterChange");
    EXPECT_EQ(label->text, "RegisterChange");
}

TEST_F(AuthoringBehavioursTest, EnablingRestartsTheAnimatorsOfTheTreeOrOfTheNodeAlone) {
    auto* controller = Make<AnimatorController>();
    controller->layers.emplace_back().states.emplace_back().name = "idle";
    auto *own = game->Add<Animator>(), *below = Node::Create("", game)->Add<Animator>();
    own->SetController(controller);
    below->SetController(controller);
    Frames(10);
    auto* restart = game->Add<AnimatorRestart>();
    // No frame runs after the restart is added, so enabling alone must have reset both. Times are
    // not negative here, so a sum of 0 means that each is 0.
    EXPECT_EQ(own->NormalizedTime() + below->NormalizedTime(), 0);

    Frames(10);
    restart->resetChild = false;
    restart->SetEnabled(false);
    restart->SetEnabled(true);
    EXPECT_EQ(own->NormalizedTime(), 0);
    EXPECT_GT(below->NormalizedTime(), 0.1f);
}

TEST_F(AuthoringBehavioursTest, TheRecorderSavesTheTimesBetweenMilestonesOnce) {
    const runtime::ScopedAssign<std::string> folder(ResInfo::s_writablePath, writable);
    // The records are static, so those of earlier code have to be dropped first.
    RuntimeRecorder::Reset();
    Time::SetUtc(1772694489000, 0);  // 5 March 2026, 07:08:09
    RuntimeRecorder::OnGameStart();
    Time::Advance(0.25);
    RuntimeRecorder::Record("x");
    RuntimeRecorder::OnAfterFirstEnterScene();
    RuntimeRecorder::FlushRecord();  // in the same second
    const std::string now = ToText(static_cast<float>(Time::Now()));
    // The file name strings the date and time together without padding: 2026, 3, 5, 7, 8, 9. All
    // three lines carry the same time, and only elapsedMsec shows the 0.25 seconds between the
    // milestones.
    EXPECT_EQ(Files::ReadText(writable + "/runtime_record_202635789.txt"),
              "*************time=" + now + " :游戏开始启动 elapsedMsec=0\n*time=" + now +
                  " :x\n*************time=" + now + " :第一次进入场景完成 elapsedMsec=250\n");
    Time::Advance(1);
    RuntimeRecorder::FlushRecord();
    // A second later the name ends in 10 instead of 9, and there is nothing left to save, as the
    // lines went into the first file.
    EXPECT_EQ(Files::ReadText(writable + "/runtime_record_2026357810.txt"), "");
}

using DisplayCameraControllerTest = EngineFixture;

TEST_F(DisplayCameraControllerTest, ZoomsOrbitsAndResets) {
    const runtime::ScopedAssign<float> distance(RenderConfig::s_fDefaultCameraDis, -1);
    CreateEngine(false).EndAddSingleton();
    auto* controller = game->Add<DisplayCameraController>();
    Camera& camera = *engine->GetMainCamera();
    Frames();
    EXPECT_EQ(RenderConfig::s_fDefaultCameraDis, 5);

    camera.orthographic = false;
    camera.fieldOfView = 60;
    Input::ReportScroll(1);
    Frames();
    EXPECT_FLOAT_EQ(camera.fieldOfView, 58);
    camera.orthographic = true;
    camera.orthographicSize = 1.2f;
    Input::ReportScroll(1);
    Frames();
    EXPECT_FLOAT_EQ(camera.orthographicSize, 1);

    // Only the left button ends a drag.
    Input::ReportMouse({100, 100});
    Input::ReportKey(Key::Mouse0 + 1, true);
    Input::ReportKey(Key::Mouse0 + 1, false);
    Frames(3);
    Input::ReportMouse({400, 100});
    Frames();
    EXPECT_NEAR(Length(camera.Transform().Position() - controller->Target), 5, 0.01f);
    EXPECT_NEAR(camera.Transform().Position().z, -5, 0.05f);
    Input::ReportKey(Key::Mouse0 + 2, true);
    Frames();
    EXPECT_THAT(camera.Transform().Position(), IsAt(Vec3{0, 4, 4}));

    // Relative to the centre the point is (0, 0, 2). A quarter turn about y makes that (2, 0, 0),
    // and adding the centre gives (3, 0, 0).
    EXPECT_THAT(DisplayCameraController::RotateRoundPoint({1, 0, 2}, {1, 0, 0}, {0, 1, 0}, 90), IsAt(Vec3{3, 0, 0}));
    // A plain quarter turn about this axis would move the point, but it is expected back
    // unchanged.
    EXPECT_THAT(DisplayCameraController::RotateRoundPoint({1, 0, 2}, {}, {-1, 0, 0.1f}, 90), IsAt(Vec3{1, 0, 2}));
}

}  // namespace
