/*
 * Checks the photo stages, which show displays in front of a background, either in a texture of
 * their own or directly on the screen. The first tests parse table cells without any service. The
 * others fill a catalogue with nine equal stages, start the services and then go through
 * PhotoSingleton: a stage has to be active before displays can be put on its places, and its
 * picture is read back as pixels.
 */
#include "data/shader/ShaderIds.h"
#include "objects/display/EmptyDisplayObject.h"
#include "objects/photo/PhotoSingleton.h"
#include "objects/photo/PhotoStageBase.h"
#include "objects/photo/PhotoStageCsv.h"
#include "tests/support/BundleWriter.h"
#include "tests/support/DrawnObjectFixture.h"

namespace LightQz {
namespace {

using runtime::Color;
using runtime::Vec3;

TEST(PhotoStageDataTest, TheCellsAreParsed) {
    const runtime::Log::Capture log;
    PhotoStageData stage;
    stage.ReadBackgroundId("7\\8;0;0.5;1;0.25\\9;1");
    ASSERT_EQ(stage.backgrounds.size(), 3u);
    EXPECT_EQ(stage.backgrounds[1].rectangle, (runtime::Vec4{0, 0.5f, 1, 0.25f}));
    // Backslashes separate the backgrounds and semicolons their numbers. An incomplete rectangle,
    // as in "9;1", is replaced by the whole picture, from -1 to 1 on both axes.
    EXPECT_EQ(stage.backgrounds[2].rectangle, (runtime::Vec4{-1, -1, 2, 2}));

    // Seven numbers are a position, three angles and the animation tree; eight hold a quaternion
    // instead of the angles. The entry "1_2" is too short and is skipped.
    stage.ReadPhotoPositions("1_2_3_0_-179_0_4|1_2|0_0_0_0_1_0_0_5");
    ASSERT_EQ(stage.places.size(), 2u);
    // The angle becomes -179 + 180 = 1, taken in radians, and a quaternion holds the sine of half
    // of it.
    EXPECT_NEAR(stage.places[0].rotation.y, std::sin(0.5f), 1e-5f);
    EXPECT_EQ(stage.places[1].rotation.y, 1);
    EXPECT_EQ(stage.places[1].animationTree, 5);
    EXPECT_THROW(stage.ReadPhotoPositions("a_0_0_0_0_0_0"), runtime::ParseError);

    stage.ReadCameraParam("1_2_3_10_20_30_128_45");
    const runtime::ScopedAssign develop(GlobalConfig::s_UseDevelop, false);
    // Outside development mode the short form with four numbers is only reported, and the values
    // read before stay.
    stage.ReadCameraParam("90_30_2_64");
    EXPECT_TRUE(log.Contains("拍照系统数据结构已修改"));
    EXPECT_EQ(stage.cameraRotation, (Vec3{10, 20, 30}));
    EXPECT_EQ(stage.fieldOfView, 45);
    GlobalConfig::s_UseDevelop = true;
    stage.ReadCameraParam("90_30_2_64");
    // The short form holds two angles and a distance: with 90, 30 and 2 the camera is at x = -2
    // cos 30 = -1.732 and y = 2 sin 30 = 1.
    EXPECT_LT(runtime::Length(stage.cameraPosition - Vec3{-1.7320508f, 1, 0}), 1e-4f);
    EXPECT_LT(runtime::Length(stage.cameraRotation - Vec3{30, 90, 0}), 1e-2f);
}

TEST(PhotoStageDataTest, AnInvalidNumberSpoilsNoOtherStage) {
    runtime::Log::Capture log;
    PhotoStageCsv table;
    table.LoadByString(
        "控制列,a,b,c,d,e,f,g,h,i,j\n,a,b,c,d,e,f,g,h,i,j\n,int,string,int,int,bool,string,string,string,string,"
        "string\n"
        "-\n,1,damaged,64,64,1,,,1O_0_0_0_0_0_0,,\n,2,whole,64,64,1,,,10_0_0_0_0_0_0,,\n");
    EXPECT_TRUE(log.Contains("\"1O\" is not a valid number (Row 1 of the table"));
    // Stages are found by the position of their row, counted from 0, and not by the number in the
    // row. Stage 1 is therefore "whole", the second row.
    ASSERT_NE(table.Find(1), nullptr);
    EXPECT_EQ(table.Find(1)->places.size(), 1u);
}

class PhotoStageTest : public DrawnObjectFixture {
protected:
    static constexpr int kSky = 40000001;
    static constexpr Color kRed{1, 0, 0, 1}, kGreen{0, 1, 0, 1}, kBlue{0, 0, 1, 1};

    /// Nine stages of 64 pixels, which show x and y from -4 to 4. The image is green below and blue above; it fills the
    /// picture as background 0, and its right half as background 1.
    void StartStages(bool renderTarget = true) {
        // The flag returns to its old value at the end of this method, so the services have to
        // read it while they start here.
        const runtime::ScopedAssign kind(GlobalConfig::s_PhotoStageUseRenderTarget, renderTarget);
        AddService<PhotoSingleton>().InitSingleton();
        const std::string sky = std::to_string(kSky);
        // The backgrounds are the whole picture, its right half and a resource that does not
        // exist. Place 0 is at the origin and place 1 at (2, 2).
        catalogue.AddTable(
            "photostage", "isiibsssss",
            std::vector<CataloguePack::Cells>(
                9, {"1", "stage", "64", "64", "1", "sky\\half\\lost", sky + "\\" + sky + ";0;-1;1;2\\404",
                    "0_0_0_0_0_0_1_0|2_2_0_0_0_0_1_0", "", "0_0_-5_0_0_0_16_60"}));
        runtime::Image image(1, 2);
        image.pixels = {0, 255, 0, 255, 0, 0, 255, 255};
        AddFile({.id = kSky, .name = "sky", .type = "tex"},
                BundleWriter().Add("sky", runtime::AssetKind::Image, runtime::EncodePng(image)).Bytes());
        Start();
        AddShader(ShaderIds::SHADER_PHOTO_BACKGROUND, "test/background");
    }
    static PhotoSingleton& Photos() { return *PhotoSingleton::Inst; }
    static int World(int stage) { return static_cast<int>(Photos().GetStageWorldType(stage)); }
};

TEST_F(PhotoStageTest, StagesTakeTheFreeWorldsAndAtMostSevenAreActive) {
    StartStages();
    for (int stage = 1; stage <= 7; ++stage) {
        EXPECT_EQ(Photos().ActiveStage(stage), stage - 1);
        EXPECT_EQ(World(stage), stage + 3);
    }
    // Activating an active stage again only returns its position among the active ones.
    EXPECT_EQ(Photos().ActiveStage(3), 2);
    EXPECT_EQ(Photos().ActiveStage(8), -1);
    EXPECT_TRUE(log.Contains("最多7个"));
    // The world of stage 2 becomes free and goes to stage 8, the next one activated.
    Photos().DeactiveStage(2);
    EXPECT_EQ(World(2), 33);
    EXPECT_EQ(Photos().GetTarget(2), nullptr);
    Photos().ActiveStage(8);
    EXPECT_EQ(World(8), 5);

    // A switch hands over the world and the texture, and the count stays.
    runtime::RenderTexture* texture = Photos().GetTarget(1);
    // The first argument is a position among the active stages, not a stage. The list closes up
    // when a stage ends and new ones join at its end, so position 0 is stage 1 here and stage 3 in
    // the next switch. That is why stage 1 later gets world 6, which stage 3 had.
    Photos().SwitchStage(0, 2);
    EXPECT_EQ(World(2), 4);
    EXPECT_EQ(Photos().GetPhotoStage(2)->GetCamera()->Target(), texture);
    EXPECT_EQ(Photos().ActiveStage(1), -1);
    Photos().SwitchStage(0, 2);  // It is active already, so stage 3 only ends.
    EXPECT_EQ(Photos().ActiveStage(1), 6);
    EXPECT_EQ(World(1), 6);

    // The stages are numbered 0 to 8. Reading from an unknown one gives zero without a message,
    // while activating it is reported.
    for (const int unknown : {-1, 9, 2000000000}) {
        log.Clear();
        EXPECT_EQ(Photos().GetStageCameraPosition(unknown), Vec3{});
        EXPECT_TRUE(log.Lines().empty());
        EXPECT_EQ(Photos().ActiveStage(unknown), -1);
        EXPECT_TRUE(log.Contains("不存在此photoStage"));
    }
}

TEST_F(PhotoStageTest, OnlyTheStageShowsItsDisplayInFrontOfTheBackground) {
    StartStages();
    LookFromTheFront();
    // The front camera sees only the true world, so it must stay black although the statue is
    // being drawn on the stage.
    runtime::Node::Find("Front")->Get<runtime::Camera>()->cullingMask =
        WorldMask::GetWorldCullMask(eWorldType::eTrueWorld);
    Photos().ActiveStage(0);
    Photos().SetDisplayObject(0, &ReadyDisplay(kStatue), 1);
    Load(kSky);
    Frames();
    runtime::RenderTexture* picture = Photos().GetTarget(0);
    EXPECT_EQ(picture->Name(), "stagetar");
    // The picture shows -4 to 4, so place 1 at (2, 2) appears at (0.5, 0.5).
    EXPECT_TRUE(IsNear(Seen({0.5f, 0.5f}, picture), kRed));
    EXPECT_TRUE(IsNear(Seen({-0.5f, 0.9f}, picture), kBlue));
    EXPECT_TRUE(IsNear(Seen({-0.5f, -0.9f}, picture), kGreen));
    EXPECT_TRUE(IsNear(Seen({0.5f, 0.5f}), runtime::kBlack));

    Photos().SetStageCameraPosition(0, {2, 0, -5});
    Photos().SetStageCameraRotate(0, {0, 0, 180});
    Frames();
    // Seen from x 2 the statue is straight above the centre, and the roll by 180 degrees puts it
    // below. The background does not turn with the camera.
    EXPECT_TRUE(IsNear(Seen({0, -0.5f}, picture), kRed));
    EXPECT_TRUE(IsNear(Seen({0.5f, 0.5f}, picture), kBlue));

    Photos().UseBackground(0, 1);
    // The stage has backgrounds 0 to 2, so 3 changes nothing and the right half stays. In
    // contrast, -1 takes the background away.
    Photos().UseBackground(0, 3);
    Frames();
    EXPECT_TRUE(IsNear(Seen({-0.5f, -0.9f}, picture), {}));
    EXPECT_TRUE(IsNear(Seen({0.5f, -0.9f}, picture), kGreen));
    Photos().UseBackground(0, -1);
    EXPECT_TRUE(log.Contains("拍照背景 m_tBackTex 为空"));
    Frames();
    EXPECT_TRUE(IsNear(Seen({0.5f, -0.9f}, picture), {}));

    Photos().UseBackground(0, 0);
    Photos().DeactiveStage(0);
    EXPECT_EQ(runtime::Node::Find("StageBackground1"), nullptr);
}

TEST_F(PhotoStageTest, PlacesTurnWhatStandsOnThemAndForgetDeletedObjects) {
    StartStages();
    DisplayObjectQz& statue = ReadyDisplay(kStatue);
    // A stage that is not active refuses the display with a message.
    Photos().SetDisplayObject(0, &statue, 0);
    EXPECT_TRUE(log.Contains("unactive stage"));
    Photos().ActiveStage(0);
    const uint32_t anchor = Registry().CreateEmptyDisplayObject(eWorldType::eTrueWorld, {}, {}, 1);
    Photos().SetEmptyDisplayObject(0, Registry().GetEmptyDisplayObject(anchor), 0);
    // Both motions are still running when the statue is put on the stage, and they must not carry
    // it away from its place.
    statue.MoveTo({50, 0, 50}, 2);
    statue.RotateByAngle(90, 3);
    Photos().SetDisplayObject(0, &statue, 0);
    Frames(2);
    EXPECT_EQ(statue.GetNode()->Transform().Position(), Vec3{});  // Its motion in the world has ended.
    Photos().SetDirection(0, 0, 0.5f);
    Photos().SetDirection(0, 0, 0.5f);
    // The calls add up: twice 0.5 radians is 1 radian, or 57.2958 degrees. The empty object on the
    // same place turns too.
    EXPECT_NEAR(statue.GetRotation(), 57.2958f, 0.01f);
    EXPECT_NEAR(Registry().GetEmptyDisplayObject(anchor)->GetNode()->Transform().Euler().y, 57.2958f, 0.01f);
    Photos().ResetDisplay(0, 0);
    EXPECT_NEAR(statue.GetRotation(), 0, 0.01f);
    Photos().SetWorldRotation(0, 0, {0, 20, 0});
    // The world rotation is applied with a half turn: 20 + 180 = 200.
    EXPECT_NEAR(statue.GetRotation(), 200, 0.01f);

    Registry().DeleteDisplayObject(statue.GetDisplayHandle());
    Registry().DeleteEmptyDisplayObject(anchor);
    Frames(2);
    // Place 0 has lost its objects, and the places 2 and -1 do not exist; the calls must cope with
    // each.
    for (const int place : {0, 2, -1}) {
        Photos().ResetDisplay(0, place);
        Photos().SetDirection(0, place, 1);
    }
    EXPECT_TRUE(log.Contains("has no place 2"));
}

TEST_F(PhotoStageTest, AStageOnTheScreenMovesItsDisplayAndItsBackgroundTogether) {
    const runtime::ScopedAssign width(RenderConfig::Width, kScreenSize), height(RenderConfig::Height, kScreenSize);
    const runtime::ScopedAssign aspect(RenderConfig::AspectRatio, 1.0f);
    StartStages(false);
    // With the main camera off, what is seen on the screen comes from the stage, and the last
    // check can show that its camera stops as well.
    RenderSingleton::Inst->GetMainCamera()->SetEnabled(false);
    Photos().ActiveStage(0);
    Photos().SetDisplayObject(0, &ReadyDisplay(kStatue), 0);
    Photos().SetLayer(0, 3);
    Photos().SetStagePosition(0, 0.5f, 0);
    Load(kSky);
    Frames();
    EXPECT_EQ(Photos().GetTarget(0), nullptr);
    EXPECT_TRUE(IsNear(Seen({0.5f, 0}), kRed));
    // Moved by 0.5, the stage covers x 0 to 1 and y -0.5 to 0.5 of the screen. The three points
    // lie just inside its upper left corner, left of it and above it.
    EXPECT_TRUE(IsNear(Seen({0.1f, 0.45f}), kBlue));
    EXPECT_EQ(Seen({-0.1f, 0.45f}).b, 0);
    EXPECT_EQ(Seen({0.1f, 0.55f}).b, 0);
    Photos().DeactiveStage(0);
    EXPECT_FALSE(runtime::Camera::AnyDrawsToScreen());
}

}  // namespace
}  // namespace LightQz
