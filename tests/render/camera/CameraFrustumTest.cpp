#include <random>

#include "render/camera/CameraFrustum.h"
#include "tests/render/camera/CameraFixture.h"

namespace {

using namespace LightQz;
using runtime::Vec3;

using CameraFrustumTest = CameraFixture;

TEST_F(CameraFrustumTest, APointIsInsideExactlyIfTheActiveCameraProjectsItIntoItsView) {
    runtime::Camera& camera = *AddWorld(World::eCutSceneWorld).GetCamera();
    camera.Transform().SetPosition({3, -2, 5});
    camera.Transform().SetLocalEuler({20, 130, 40});
    camera.SetAspect(1.7f);
    camera.nearClip = 4;
    camera.farClip = 15;
    render.SetCurActiveSceneCamera(&camera);
    Frames();

    std::mt19937 random(1);
    std::uniform_real_distribution<float> coordinate(-20, 20);
    int inside = 0;
    for (int i = 0; i < 3000; ++i) {
        const Vec3 point{coordinate(random), coordinate(random), coordinate(random)};
        const Vec3 seen = camera.WorldToViewport(point);
        const bool expected = seen.x > 0 && seen.x < 1 && seen.y > 0 && seen.y < 1 && seen.z > 4 && seen.z < 15;
        ASSERT_EQ(CameraFrustumCuller::IsInFrustumAABB(point, {}), expected) << ToText(point);
        inside += expected;
    }
    EXPECT_GT(inside, 50);
}

TEST_F(CameraFrustumTest, ABoxNeedsToTouchTheFrustumAndASphereToLieInIt) {
    MainCamera().fieldOfView = 90;
    MainCamera().SetAspect(1);
    MainCamera().farClip = 100;
    Frames();
    EXPECT_TRUE(CameraFrustumCuller::IsInFrustumAABB({11.9f, 0, 10}, {1, 1, 1}));
    EXPECT_FALSE(CameraFrustumCuller::IsInFrustumAABB({12.1f, 0, 10}, {1, 1, 1}));
    EXPECT_TRUE(CameraFrustumCuller::IsInFrustumSphere({0, 0, 10}, {1, 7, 1}));
    EXPECT_FALSE(CameraFrustumCuller::IsInFrustumSphere({0, 0, 10}, {1, 7.1f, 1}));
    EXPECT_FALSE(CameraFrustumCuller::IsInFrustumSphere({0, 0, 98}, {2, 0, 0}));
}

TEST_F(CameraFrustumTest, ShapesAgainstTheRectangleOfAnOrthographicCamera) {
    using enum eIntersection;
    using Test2D = CameraFrustumHandler;
    runtime::Camera& camera = MainCamera();  // It sees x from 2 to 18, and y from -4 to 4.
    camera.orthographic = true;
    camera.orthographicSize = 4;
    camera.SetAspect(2);
    camera.Transform().SetPosition({10, 0, -5});
    EXPECT_EQ(Test2D::Is2DPointInFrustum(camera, 17.9f, -3.9f), Full);
    EXPECT_EQ(Test2D::Is2DPointInFrustum(camera, 18, 0), None);
    EXPECT_EQ(Test2D::Is2DRectInFrustum(camera, 10, 0, 8, 4), Full);
    EXPECT_EQ(Test2D::Is2DRectInFrustum(camera, 10, 1, 1, 4), Intersect);
    EXPECT_EQ(Test2D::Is2DRectInFrustum(camera, 1, 0, 1, 1), None);
    EXPECT_EQ(Test2D::Is2DCycleInFrustum(camera, 10, 0, 3), Full);
    EXPECT_EQ(Test2D::Is2DCycleInFrustum(camera, 10, 0, 5), Intersect);
    EXPECT_EQ(Test2D::Is2DCycleInFrustum(camera, 21, 8, 5.1f), Intersect);
    EXPECT_EQ(Test2D::Is2DCycleInFrustum(camera, 21, 8, 4.9f), None);
}

}  // namespace
