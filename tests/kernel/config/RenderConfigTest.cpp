#include "kernel/config/RenderConfig.h"

#include <gtest/gtest.h>

#include "kernel/config/GlobalConfig.h"
#include "runtime/graphics/Camera.h"
#include "runtime/scene/Node.h"

namespace LightQz {
namespace {

class View : public testing::Test {
protected:
    ~View() override {
        GlobalConfig::s_GameType = 2;
        RenderConfig::OnSize(1280, 640);
    }
};

TEST_F(View, FollowsTheScreensSize) {
    RenderConfig::OnSize(1920.9f, 1080);
    EXPECT_EQ(RenderConfig::StatgeSizeString(), "1920_1080");
    EXPECT_FLOAT_EQ(RenderConfig::AspectRatio, 16.0f / 9);
    EXPECT_EQ(RenderConfig::WidthMorePow2, 2048);
    EXPECT_EQ(RenderConfig::HeightMorePow2, 2048);
    EXPECT_EQ(RenderConfig::ValildVisibleWidth, 30);
    EXPECT_EQ(RenderConfig::ValildVisibleHeightScale, 1);
    EXPECT_EQ(RenderConfig::ValildVisibleWidthtScale, 1);
}

TEST_F(View, TiltsTheMapOnlyInAngledGames) {
    GlobalConfig::s_GameType = 1;
    RenderConfig::OnSize(1280, 640);
    EXPECT_NEAR(RenderConfig::ValildVisibleHeightScale, 1, 1e-6);
    EXPECT_NEAR(RenderConfig::ValildVisibleWidthtScale, 0.70710678, 1e-6);
    runtime::Vec3 point{2, 3, 4};
    RenderConfig::Pos2TrueWorld(point);
    EXPECT_NEAR(point.x, 1.4142135, 1e-6);
    RenderConfig::Pos2MapWorld(point);
    EXPECT_NEAR(point.x, 2, 1e-6);
    EXPECT_NEAR(point.z, 4, 1e-6);
}

TEST_F(View, PlacesACameraAroundItsPoint) {
    auto* node = runtime::Node::Create("camera");
    auto* camera = node->Add<runtime::Camera>();
    const runtime::Vec3 point{1, 2, 3};
    RenderConfig::SetCameraLookAt(*camera, point, 10, 30, 90);
    const runtime::Vec3 offset = node->Transform().Position() - point;
    EXPECT_NEAR(offset.x, 0, 1e-5);
    EXPECT_NEAR(offset.y, 5, 1e-5);           // 30 degrees up
    EXPECT_NEAR(offset.z, -8.6602540, 1e-5);  // and turned from x to -z
    EXPECT_NEAR(Dot(node->Transform().Forward(), offset), -10, 1e-4);
    runtime::Destroy(node);
}

TEST_F(View, AnswersOnlyForItsTextureSlots) {
    RenderConfig::s_nArrTexId = {5, 6, 7, 8};
    EXPECT_EQ(RenderConfig::TextureID2ID(3), 8);
    EXPECT_EQ(RenderConfig::TextureID2ID(4), -1);
    EXPECT_EQ(RenderConfig::TextureID2ID(-1), -1);
    RenderConfig::s_nArrTexId = {};
}

}  // namespace
}  // namespace LightQz
