#include "render/effects/control/FaceCamera.h"

#include "render/effects/control/CameraRotation.h"
#include "render/effects/control/PlatCamera.h"
#include "tests/support/EffectFixture.h"

namespace LightQz {
namespace {

using namespace runtime;
using FaceCameraTest = EffectFixture;

TEST_F(FaceCameraTest, FollowsTheMainCameraOnceItExistsOrTheChosenOne) {
    Transform& facing = Node::Create()->Add<FaceCamera>()->Transform();
    Node& camera = AddMainCamera({});
    camera.Transform().SetEuler({30, 70, 10});
    Frames(2);
    EXPECT_EQ(facing.Rotation(), kNoRotation);

    camera.Add<CameraRotation>();
    Frames(2);
    EXPECT_TRUE(IsNear(facing.Forward(), -camera.Transform().Forward()));
    EXPECT_TRUE(IsNear(facing.Up(), camera.Transform().Up()));
    EXPECT_TRUE(IsNear(Node::Create()->Add<FaceCamera>()->Transform().Forward(), facing.Forward()));

    Node* rig = Node::Create();
    FaceCamera::SetCameraRot(*rig);
    EXPECT_EQ(FaceCamera::V_CameraRote(), camera.Get<CameraRotation>());
    Node* lens = Node::Create("lens", rig);
    lens->Add<Camera>();
    lens->Add<CameraRotation>();
    FaceCamera::SetCameraRot(*rig);
    Frames(2);
    EXPECT_TRUE(IsNear(facing.Forward(), {0, 0, -1}));

    Destroy(rig);
    Frames(2);
    EXPECT_TRUE(IsNear(facing.Forward(), -camera.Transform().Forward()));
}

TEST_F(FaceCameraTest, PlatCameraStaysUprightWhereverTheCameraJumps) {
    Transform& camera = AddMainCamera({0, 5, -10}).Transform();
    Transform& facing = Node::Create()->Add<PlatCamera>()->Transform();
    EXPECT_TRUE(IsNear(facing.Right(), {-1, 0, 0}));
    const std::pair<Vec3, Vec3> rightByCamera[] = {
        {{-10, 5, 0}, {0, 0, 1}}, {{10, 5, 0}, {0, 0, -1}}, {{0, 5, 0}, {0, 0, -1}}, {{3, -1, 4}, {0.8f, 0, -0.6f}}};
    for (const auto& [position, right] : rightByCamera) {
        camera.SetPosition(position);
        Frames();
        EXPECT_TRUE(IsNear(facing.Right(), right));
        EXPECT_TRUE(IsNear(facing.Up(), {0, 1, 0}));
    }
}

}  // namespace
}  // namespace LightQz
