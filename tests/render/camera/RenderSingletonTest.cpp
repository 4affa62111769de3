#include "components/collision/world/PhysicsWorld.h"
#include "data/shader/ShaderIds.h"
#include "kernel/core/EngineErrors.h"
#include "render/camera/CameraFrustum.h"
#include "runtime/gl/GlDevice.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/graphics/Renderer.h"
#include "tests/render/camera/CameraFixture.h"
#include "tests/support/Allocations.h"

namespace {

using namespace LightQz;
using runtime::Camera;
using runtime::RenderTexture;
using runtime::Vec3;

class RenderSingletonTest : public CameraFixture {
protected:
    ~RenderSingletonTest() override {
        runtime::GraphicsDevice::Install(nullptr);
        PhysicsWorld::Reset();
    }

    static runtime::RecordingDevice& Record() {
        runtime::GraphicsDevice::Install(std::make_unique<runtime::RecordingDevice>(64, 32));
        return static_cast<runtime::RecordingDevice&>(runtime::GraphicsDevice::Current());
    }
    Vec3 Placed() {
        render.UpdateMainCameraPos();
        return MainCamera().Transform().Position();
    }
};

TEST_F(RenderSingletonTest, StartsWithOneMainCamera) {
    Camera* camera = render.GetMainCamera();
    EXPECT_EQ(Camera::All(), std::vector{camera});
    EXPECT_EQ(Camera::Main(), camera);
    EXPECT_EQ(camera->Name(), "trueworld");
    EXPECT_EQ(camera->clearFlags, runtime::ClearFlags::Color);
    EXPECT_EQ(camera->background, runtime::Color{});
    EXPECT_EQ(camera->cullingMask, 275u);

    render.OnlyRenderScene();
    EXPECT_EQ(camera->cullingMask, 272u);
    render.CloseRender();
    EXPECT_EQ(camera->cullingMask, 4u);
    render.OpenRender();
    EXPECT_EQ(camera->cullingMask, 275u);

    AddWorld(World::eCutSceneWorld);
    render.UnInitSingleton();
    EXPECT_TRUE(Camera::All().empty());
    EXPECT_THROW(render.UpdateMainCameraPos(), runtime::NullReferenceError);
}

TEST_F(RenderSingletonTest, EmptyAndInvalidSlots) {
    EXPECT_EQ(render.GetCameraWorld(World{32}), nullptr);
    EXPECT_THROW(render.GetCameraWorld(World{33}), OutOfRanceError);
    EXPECT_THROW(render.GetCameraRotationByType(World{-1}), OutOfRanceError);
    EXPECT_THROW(AddWorld(World::eUIWorld3D), OutOfRanceError);
    EXPECT_EQ(Camera::All().size(), 1u);

    EXPECT_EQ(render.GetRenderTexture(World::eCutSceneWorld), nullptr);
    EXPECT_TRUE(log.Contains("找不到目标cameraWorld"));
    EXPECT_EQ(render.GetCameraRotationByType(World::eCutSceneWorld), Vec3{});
    EXPECT_TRUE(log.Contains("找不到该类型相机cutsceneworld"));
    EXPECT_FALSE(render.AppendRenderObject(game, World::eCutSceneWorld, eLayerDefine::eUI));
    EXPECT_TRUE(render.AppendRenderObject(game, World::eTrueWorld, eLayerDefine::eUI));

    const runtime::Ref replaced = AddWorld(World::eCutSceneWorld).GetCamera();
    CameraWorld& world = AddWorld(World::eCutSceneWorld);
    EXPECT_TRUE(replaced);
    EXPECT_EQ(world.GetCamera()->depth, 3);
    EXPECT_THROW(render.AppendRenderObject(game, World::eCutSceneWorld, eLayerDefine::eUI), AbstractMethodError);
    world.SetFar(0.5f);
    EXPECT_FLOAT_EQ(world.GetFar(), 1.3f);

    render.SetCurActiveSceneCamera(world.GetCamera());
    world.Destroy();
    Frames();
    Vec3 point;
    EXPECT_FALSE(world.GetScreenPosByWorldPos({}, point));
    EXPECT_EQ(render.GetCurActiveSceneCamera(), render.GetMainCamera());
    render.GetCameraRotationByType(World::eCutSceneWorld);
    EXPECT_TRUE(log.Contains("相机为空"));
}

TEST_F(RenderSingletonTest, ACaptureHasTheScreensSizeAndLeavesTheTargetAsItWas) {
    runtime::RecordingDevice& device = Record();
    auto* stage = runtime::Make<RenderTexture>(8, 8);
    AddWorld(World::eSmallPhotoWorld).SetTarget(stage);
    const RenderTexture* capture = render.GetRenderTexture(World::eSmallPhotoWorld);
    EXPECT_EQ(capture->Width(), 64);
    EXPECT_EQ(capture->Height(), 32);
    EXPECT_EQ(device.clears, 1);
    EXPECT_EQ(render.GetCamera(World::eSmallPhotoWorld)->Target(), stage);
}

TEST_F(RenderSingletonTest, ACaptureHidesWhatIsBehindOtherThings) {
    runtime::GraphicsDevice::Install(runtime::MakeGlDevice({8, 8, "", false}));
    MainCamera().Transform().SetPosition({});
    MainCamera().Transform().SetRotation(runtime::kNoRotation);
    for (const auto& [distance, color] : {std::pair{5.0f, runtime::kWhite}, {20.0f, runtime::kBlack}}) {
        auto* material = runtime::Make<runtime::Material>(runtime::Shader::Find("lightqz/3d/normal/opaque/texture"));
        material->SetColor(color);
        runtime::Node* cube = runtime::Node::Create();
        cube->Transform().SetPosition({0, 0, distance});
        cube->Transform().SetLocalScale({distance, distance, 1});
        cube->Add<runtime::MeshFilter>()->SetSharedMesh(runtime::Mesh::Primitive(runtime::Mesh::Kind::Cube));
        cube->Add<runtime::MeshRenderer>()->SetSharedMaterial(material);
    }
    EXPECT_EQ(render.GetRenderTexture(World::eTrueWorld)->ToImage().At(4, 4)[0], 255);
}

TEST_F(RenderSingletonTest, BlursInPairsOfPassesAndLeavesNoMaterial) {
    runtime::RecordingDevice& device = Record();
    auto* texture = runtime::Make<RenderTexture>(1, 9);
    EXPECT_THROW(render.BlurTexture(*texture, 1), runtime::NullReferenceError);

    ShaderManager::Inst->m_mats[ShaderIds::SHADER_DOF_GUSSIAN] =
        runtime::Shader::Find("lightqz/imageeffect/dof_gaussian");
    for (const auto& [times, passes] : {std::pair{0, 0u}, {3, 6u}, {5, 10u}, {9, 2u}}) {
        device.drawn.clear();
        render.BlurTexture(*texture, times);
        ASSERT_EQ(device.drawn.size(), passes);
        EXPECT_EQ(log.Contains("模糊次数上限为5次"), times > 5);
    }
    EXPECT_EQ(device.drawn[0].view.pixels.height, 4);
    EXPECT_EQ(device.drawn[1].view.target, texture);
    EXPECT_EQ(device.drawn[1].values.Find<runtime::Vec4>(runtime::Shader::Id("_Offsets"))->y, 1);
    EXPECT_FALSE(device.drawn[1].material);
}

TEST_F(RenderSingletonTest, PlacesTheCameraFromTheFocus) {
    int placements = 0;
    render._SetCameraUpdateed([&] { ++placements; });
    render.SetLookAtPos({1, 2, 3});
    render.SetCameraBias({10, 0, 0});
    EXPECT_TRUE(Near(Placed(), {1, 12, -7}));
    render.SetLookAtPosBias({0, 0, 100});
    render.SetLookAtPosBias({0, 0, 100});
    EXPECT_TRUE(Near(Placed(), {11, 12, 93}));

    const runtime::ScopedAssign yaw(Config::CameraRotateAngle, 90);
    const runtime::ScopedAssign height(Config::LookPosHeightOffset, 4);
    render.SetLookAtPosXZ(0, 5);
    render.SetCameraEffectPosOffset({0, 6, 0});
    EXPECT_TRUE(Near(Placed(), {10, 10, 5}));
    EXPECT_EQ(render.FocusPosOffset(), (Vec3{0, 10, 5}));
    EXPECT_TRUE(Near(MainCamera().Transform().Forward(), {-1, 0, 0}));

    GlobalConfig::s_GameType = 0;
    Config::CameraRotateAngle = 0;
    MainWorld().SetFar(100);
    EXPECT_TRUE(Near(Placed(), {0, 0, -46}));
    EXPECT_EQ(placements, 4);
}

TEST_F(RenderSingletonTest, AMoveTakesItsTimeFromTheBiasAndTheWayBackHasTheSameSpeed) {
    render.SetCameraBiasAndDis({{}, 20, 30, 1});
    EXPECT_EQ(Config::CameraHeight, 20);

    render.SetCameraBiasAndDis({{4, 0, 0}, 40, 50, 2});
    render.SingletonUpdate(0, 1);
    EXPECT_EQ(render.GetCameraBias().x, 2);
    EXPECT_EQ(Config::CameraHeight, 30);
    EXPECT_EQ(Config::CameraLookAngle, 40);
    render.SingletonUpdate(0, 5);
    EXPECT_EQ(render.GetCameraBias().x, 4);

    render.RestoreCamera();
    render.SingletonUpdate(0, 1);
    EXPECT_EQ(render.GetCameraBias().x, 2);
    EXPECT_EQ(Config::CameraHeight, 40);  // There is no default distance.
    EXPECT_EQ(Config::CameraLookAngle, 25);

    render.SetCameraDistance(20, 2);
    render.SingletonUpdate(0, 1);
    EXPECT_EQ(Config::CameraHeight, 30);  // The distance change wins over the move.
    EXPECT_EQ(MainCamera().orthographicSize, 30);
}

TEST_F(RenderSingletonTest, ALongerMoveThatRunsAlreadyKeepsTheNewDistance) {
    render.SetCameraBiasAndDis({{4, 0, 0}, 40, 50, 2});
    render.SingletonUpdate(0, 0.5f);
    render.SetCameraDistance(20, 0.5f);
    for (const float seconds : {0.5f, 0.5f, 5.0f}) {
        render.SingletonUpdate(0, seconds);
        EXPECT_EQ(Config::CameraHeight, 20);
    }
    EXPECT_EQ(Config::CameraLookAngle, 50);
    EXPECT_EQ(render.GetCameraBias().x, 4);
}

TEST_F(RenderSingletonTest, ADistanceChangeWithoutDurationEndsInAFrameOfNoTime) {
    for (const float seconds : {0.0f, -1.0f}) {
        render.SetCameraDistance(7, seconds);
        render.SingletonUpdate(0, 0);
        EXPECT_EQ(Config::CameraHeight, 7);
        Config::CameraHeight = 8;
        render.SingletonUpdate(0, 1);
        EXPECT_EQ(Config::CameraHeight, 8);
    }
}

TEST_F(RenderSingletonTest, AShakeMovesTheNodeAlongItsOwnAxesUntilItsScaledTimeIsOver) {
    MainCamera().Transform().SetLocalEuler({0, 90, 0});
    MainWorld().StartShake({._fDuration = 0.1f, ._fXSpeed = 0, ._fYSpeed = 0, ._fZSpeed = 10}, 0.5f);
    Frames();
    const Vec3 offset{std::sin(0.5f), 0, 0};
    EXPECT_TRUE(Near(render.GetCameraShakeBias(), offset));
    EXPECT_TRUE(Near(MainCamera().Transform().Position(), offset));

    render.CloseRender();
    Frames(20);
    render.OpenRender();
    Frames(8);
    EXPECT_TRUE(MainWorld().IsInCameraShake());
    Frames(2);
    EXPECT_FALSE(MainWorld().IsInCameraShake());
    EXPECT_EQ(render.GetCameraShakeBias(), Vec3{});

    MainWorld().StartShakeDuration(10, 1, 20);
    Frames(3);
    EXPECT_FALSE(MainWorld().IsInCameraShake());
}

TEST_F(RenderSingletonTest, APausedShakeOfTheFocusCanBeScrubbedPastItsDecayAndBack) {
    Vec3 focusOffset;
    PhysicsWorld::s_SetFocusOffset = [&](float x, float y, float z) { focusOffset = {x, y, z}; };
    CameraWorld& world = AddWorld(World::eCutSceneWorld);
    world.StartShake({true, 5, 10, 0, 0, 10, 0, 0}, 1);
    world.PauseShake();
    world.SetShakeTime(2);
    world.SetShakeTime(0.5f);
    Frames(3);
    EXPECT_TRUE(world.IsInCameraShake());
    EXPECT_NE(focusOffset.x, 0);
    EXPECT_EQ(render.GetCameraEffectPosOffset(), focusOffset);
    EXPECT_EQ(world.GetRoot()->Transform().Position(), Vec3{});

    world.SetShakeTime(6);
    EXPECT_FALSE(world.IsInCameraShake());
    EXPECT_EQ(focusOffset, Vec3{});
    EXPECT_EQ(render.GetCameraEffectPosOffset(), Vec3{});
}

TEST_F(RenderSingletonTest, MovesShakesAndCullingAllocateNothing) {
    render.SetCameraBiasAndDis({{100, 0, 0}, 20, 30, 1});
    render.SetCameraDistance(5, 100);
    const Allocations allocations;
    MainWorld().StartShakeDuration(100, 1, 0);
    render.SingletonUpdate(0, 0.02f);
    render.PrepareRender();
    render.UpdateMainCameraPos();
    CameraFrustumCuller::IsInFrustumAABB({}, {1, 1, 1});
    EXPECT_EQ(allocations.Count(), 0);
}

}  // namespace
