#include "objects/display/attach/AttachFeature.h"
#include "runtime/animation/ClipPlayer.h"
#include "tests/support/CutSceneFixture.h"

namespace {

using namespace LightQz;
using runtime::Vec3;

class CutSceneKeysTest : public CutSceneFixture {
protected:
    /// Plays one statue with these tracks as role 1.
    DisplayObjectQz& PlayRole(const cut::Tracks& tracks) {
        AddCut("a", {.length = 20, .items = {cut::Object(0, 20, 1, kStatue, tracks)}});
        Start();
        Play("a");
        return LoadedRole(1);
    }
    void PlayCamera(const cut::Tracks& tracks, Context context = nullptr) {
        AddCut("a", {.length = 20, .items = {cut::Camera(0, 20, tracks)}});
        Start();
        Play("a", std::move(context));
    }
    static DisplayObjectQz* FindDisplay(int displayID) {
        return Registry().GetDisplayObject(Registry().LookUpObjectWithDisplayId(displayID));
    }
};

TEST_F(CutSceneKeysTest, PositionKeysFollowLinesCurvesAndStops) {
    PlayRole({{cut::kPosition,
               {cut::Position(0, 2, {{0, 0, 0}}), cut::Position(2, 1, {{4, 0, 0}}, cut::kImmediately),
                cut::Position(3, 1, {{5, 0, 0}}, cut::kLazy), cut::Position(4, 2, {{0, 0, 0}, {4, 8, 0}}, cut::kLazy),
                cut::Position(6, 2, {{8, 0, 0}, {8, 8, 0}, {0, 8, 0}}),
                cut::Position(8, 6, {{0, 0, 0}}, cut::kSmooth, {{9, 1}, {11, 0.5f}, {12, 0.5f}}),
                cut::Position(14, 0, {{0, 0, 4}})}}});
    const std::pair<float, Vec3> expected[] = {
        {0.5f, {1, 0, 0}},    {2.5f, {5, 0, 0}}, {3.5f, {5, 0, 0}},     {4.5f, {2, 3, 0}}, {7, {4, 6, 0}},
        {8.5f, {0, 0, 0.5f}}, {9.5f, {0, 0, 1}}, {10.5f, {0, 0, 1.5f}}, {13, {0, 0, 3}},   {15, {0, 0, 4}}};
    for (const auto& [time, position] : expected) {
        RunTo(time);
        EXPECT_THAT(RoleNode(1).Position(), IsAt(position)) << time;
    }
}

TEST_F(CutSceneKeysTest, RotationAndScaleKeys) {
    PlayRole({{cut::kRotation,
               {cut::Euler(0, 2, {0, 350, 0}), cut::Euler(2, 1, {0, 10, 0}, cut::kImmediately),
                cut::Euler(3, 1, {0, 90, 0}), cut::Tangent(4, cut::kTangent), cut::Tangent(5, cut::kLevelTangent)}},
              {cut::kPosition, {cut::Position(0, 6, {{0, 0, 0}}), cut::Position(6, 0, {{-3, 4, 0}})}},
              {cut::kScale, {cut::Scale(1, 2, 1), cut::Scale(3, 1, 3, cut::kLazy), cut::Scale(4, 0, 0.5f)}}});
    const std::tuple<float, Vec3, float> expected[] = {
        {1, {0, 0, -1}, 1},  // Each angle is blended alone, so it turns the long way.
        {2.5f, {1, 0, 0}, 2.5f},  {3.5f, {1, 0, 0}, 3}, {4.5f, {-0.6f, 0.8f, 0}, 0.5f},
        {5.5f, {-1, 0, 0}, 0.5f}, {7, {-1, 0, 0}, 0.5f}};
    for (const auto& [time, forward, scale] : expected) {
        RunTo(time);
        EXPECT_THAT(RoleNode(1).Forward(), IsAt(forward)) << time;
        EXPECT_FLOAT_EQ(RoleNode(1).LocalScale().y, scale) << time;
    }
}

TEST_F(CutSceneKeysTest, TheCameraLooksAtARoleBeforeDuringAndAfterItsWindow) {
    const cut::Tracks walk = {
        {cut::kPosition, {cut::Position(1, 2, {{5, -1, 0}}), cut::Position(3, 0, {{-5, -1, 10}})}}};
    const cut::Tracks watch = {{cut::kPosition, {cut::Position(0, 0, {{}})}},
                               {cut::kRotation, {cut::LookAt(0, 1, {0, 1, 0})}}};
    AddCut("a", {.length = 9, .items = {cut::Camera(0, 9, watch), cut::Object(1, 3, 1, kStatue, walk)}});
    Start();
    Play("a");
    EXPECT_THAT(CutView().Forward(), IsAt(Vec3{1, 0, 0}));
    RunTo(2);
    EXPECT_THAT(CutView().Forward(), IsAt(Vec3{0, 0, 1}));
    RunTo(4);
    EXPECT_THAT(CutView().Forward(), IsAt(Normalize(Vec3{-5, 0, 10})));
    EXPECT_FALSE(log.Contains("Should NOT Happen"));
}

TEST_F(CutSceneKeysTest, TheCameraLooksWhereARoleStartsAndKeepsItsViewWhenTheRoleIsRemoved) {
    const cut::Tracks stand = {{cut::kPosition, {cut::Position(0, 0, {{5, 0, 0}})}}};
    const cut::Tracks watch = {{cut::kPosition, {cut::Position(0, 0, {{}})}}, {cut::kRotation, {cut::LookAt(0, 1)}}};
    AddCut("a", {.length = 9, .items = {cut::Object(0, 9, 1, kStatue, stand), cut::Camera(0, 9, watch)}});
    Start();
    Play("a");  // The camera is updated first.
    EXPECT_THAT(CutView().Forward(), IsAt(Vec3{1, 0, 0}));
    RunTo(1);
    Registry().DeleteDisplayObject(LoadedRole(1).GetDisplayHandle());
    RunTo(3);
    EXPECT_THAT(CutView().Forward(), IsAt(Vec3{1, 0, 0}));
    EXPECT_EQ(std::ranges::count_if(log.Lines(),
                                    [](const auto& line) { return line.text.find("Should NOT") != std::string::npos; }),
              1);
}

TEST_F(CutSceneKeysTest, AClipIsLedIntoPlayedPausedAndLeft) {
    const cut::Clip clip{.time = 2,
                         .id = kCameraClip,
                         .outSpan = 2,
                         .beginPos = {0, 4, 0},
                         .endPos = {8, 4, 0},
                         .beginAngle = {0, 60, 0},
                         .endAngle = {0, 60, 0}};
    PlayCamera({{cut::kCamClip, {clip.Write()}},
                {cut::kPosition, {cut::Position(0, 2, {{0, 0, 0}}), cut::Position(5, 0, {{8, 4, 6}})}},
                {cut::kRotation, {cut::Euler(0, 2, {}), cut::Euler(5, 0, {0, 20, 0})}}});
    RunTo(1);
    EXPECT_THAT(CutView().Position(), IsAt(Vec3{0, 2, 0}));
    EXPECT_NEAR(CutView().Euler().y, 30, 0.01f);
    RunTo(2.5f);
    EXPECT_NEAR(CutView().Position().x, 4, 0.01f);
    Cuts().Pause();
    Cuts().Pause();
    Frames(4, kStep);
    EXPECT_TRUE(Cuts().IsPaused());
    EXPECT_NEAR(CutView().Position().x, 4, 0.01f);
    Cuts().Resume();
    RunTo(2.75f);
    EXPECT_NEAR(CutView().Position().x, 6, 0.01f);
    RunTo(4);
    EXPECT_THAT(CutView().Position(), IsAt(Vec3{8, 4, 3}));
    EXPECT_NEAR(CutView().Euler().y, 40, 0.01f);
    RunTo(6);
    EXPECT_THAT(CutView().Position(), IsAt(Vec3{8, 4, 6}));
    EXPECT_EQ(Users(kCameraClip), 1);
}

TEST_F(CutSceneKeysTest, TheKeysAfterAClipTakeTheCameraOverInAnyOrderOfTheTracks) {
    const auto clip = [](float time) {
        return cut::Clip{.time = time, .id = kCameraClip, .endPos = {8, 0, 0}}.Write();
    };
    // The last key leads into a second clip, which begins at the origin.
    cut::Tracks tracks = {{cut::kPosition, {cut::Position(0, 2, {{}}), cut::Position(5, 2, {{8, 4, 6}})}},
                          {cut::kRotation, {cut::Euler(0, 2, {}), cut::Euler(5, 2, {0, 20, 0})}},
                          {cut::kCamClip, {clip(2), clip(7)}}};
    AddCut("last", {.length = 9, .items = {cut::Camera(0, 9, tracks)}});
    std::ranges::reverse(tracks);
    AddCut("first", {.length = 9, .items = {cut::Camera(0, 9, tracks)}});
    Start();
    for (const char* name : {"first", "last"}) {
        Play(name);
        RunTo(6);
        EXPECT_THAT(CutView().Position(), IsAt(Vec3{4, 2, 3})) << name;
        EXPECT_NEAR(CutView().Euler().y, 10, 0.01f) << name;
        Cuts().Stop(true);
    }
}

TEST_F(CutSceneKeysTest, ControlDataMovesTheWholePathOfTheCamera) {
    const cut::Clip clip{.time = 2,
                         .id = kCameraClip,
                         .outSpan = 2,
                         .endPos = {8, 0, 0},
                         .beginAngle = {0, 60, 0},
                         .endAngle = {0, 60, 0},
                         .offset = Vec3{0, 0, 1}};
    AddCut(
        "a",
        {.length = 20,
         .items = {cut::Camera(0, 20,
                               {{cut::kCamClip, {clip.Write()}},
                                {cut::kPosition, {cut::Position(0, 2, {{-4, 0, 0}}), cut::Position(5, 0, {{8, 0, 6}})}},
                                {cut::kRotation, {cut::Euler(0, 2, {}), cut::Euler(5, 0, {0, 20, 0})}}})}});
    Start();
    const Context placed = NewContext();
    placed->mbUseCtrlData = true;
    placed->mCutScenePivot = {5, 0, 0};
    placed->mOffset = {20, 0, 0};
    placed->mYRotAngle = 90;
    for (const float time : {1.0f, 2.5f, 4.0f, 6.0f}) {
        Play("a");
        RunTo(time);
        const Vec3 position = CutView().Position(), forward = CutView().Forward();
        Cuts().Stop(true);
        Play("a", placed);
        RunTo(time);
        EXPECT_THAT(CutView().Position(), IsAt(Vec3{20 + position.z, 0, 5 - position.x})) << time;
        EXPECT_THAT(CutView().Forward(), IsAt(Vec3{forward.z, 0, -forward.x})) << time;
        Cuts().Stop(true);
    }
}

TEST_F(CutSceneKeysTest, ControlDataMovesAClipAndTheCameraHoldsItsLastPose) {
    const Context context = NewContext();
    context->mbUseCtrlData = true;
    context->mOffset = {10, 0, 0};
    context->mYRotAngle = 45;
    PlayCamera({{cut::kCamClip, {cut::Clip{.id = kCameraClip, .offset = Vec3{0, 0, 1}, .yAngle = 45}.Write()}}},
               context);
    const runtime::Node* base = CutCamera().GetNode().Parent();
    ASSERT_NE(base, nullptr);
    EXPECT_THAT(base->Transform().Position(), IsAt(Vec3{10.70711f, 0, 0.70711f}));
    EXPECT_NEAR(base->Transform().Euler().y, 90, 0.01f);
    RunTo(0.5f);
    EXPECT_NEAR(CutView().Position().z, 0.7071f - 4, 0.01f);
    RunTo(1);
    const Vec3 last = CutView().Position();
    EXPECT_LT(last.z, -6);
    RunTo(3);
    EXPECT_THAT(CutView().Position(), IsAt(last));
    EXPECT_EQ(CutCamera().GetNode().Parent(), nullptr);
    Cuts().Stop(true);
    EXPECT_EQ(CutCamera().GetNode().Get<runtime::ClipPlayer>(), nullptr);
    EXPECT_EQ(Users(kCameraClip), 0);
}

TEST_F(CutSceneKeysTest, AnimationKeysPlayAndRide) {
    DisplayObjectQz& rider =
        PlayRole({{cut::kPosition, {cut::Position(0, 8, {{0, 0, 0}}), cut::Position(8, 0, {{8, 0, 0}})}},
                  {cut::kAnim,
                   {cut::Anim{0, kRun}.Write(), cut::Anim{1, 0, "", kHero, kRun}.Write(),
                    cut::Anim{2, 0, "", 0, kAttack}.Write(), cut::Anim{3, kStand, "", kProp}.Write(),
                    cut::Anim{4, 0, "", kHero, kStand, "", 1}.Write(), cut::Anim{6, 0, "", 999}.Write(),
                    cut::Anim{7}.Write()}}});
    Await([&] { return rider.GetCurAnim() == kRun; });
    RunTo(1);
    Await([] { return FindDisplay(kHero)->GetCurAnim() == kRun; });
    RunTo(2);
    EXPECT_THAT(FindDisplay(kHero)->GetNode()->Transform().Position(), IsAt(Vec3{2, 0, 0}));
    Await([] { return FindDisplay(kHero)->GetCurAnim() == kAttack; });
    EXPECT_EQ(rider.GetCurAnim(), kRun);

    RunTo(3);
    Await([] { return FindDisplay(kHero) == nullptr; });
    EXPECT_THAT(FindDisplay(kProp)->GetNode()->Transform().Position(), IsAt(Vec3{3, 0, 0}));
    RunTo(5);  // The play length of the key at 4 has run out.
    EXPECT_EQ(Registry().DisplayObjectQzNums(), 1);

    RunTo(6);
    EXPECT_TRUE(log.Contains("坐骑形象信息没找到 999"));
    EXPECT_NE(runtime::Node::Find("_FakeHouse 999"), nullptr);
    RunTo(7);
    EXPECT_EQ(runtime::Node::Find("_FakeHouse 999"), nullptr);
}

TEST_F(CutSceneKeysTest, EquipmentKeysAreEnteredOnceAtTheirTime) {
    constexpr int kHand = static_cast<int>(eBoneName::eWeapon_r), kHead = static_cast<int>(eBoneName::eHead);
    catalogue.AddTable("featureinfo", "si", {{"sword", std::to_string(kSword)}});
    DisplayObjectQz& role = PlayRole(
        {{cut::kEquip,
          {cut::Equip(0, cut::kAttachRes, kHand, kSword), cut::Equip(1, cut::kAttachDisplay, kHead, kProp),
           cut::Equip(2, cut::kDetachDisplay, kHead, kProp), cut::Equip(3, cut::kChangePart, 17, kSuit, "suit"),
           cut::Equip(4, cut::kChangePart, 17, 0), cut::Equip(5, cut::kDetachRes, kHand, kSword, "sword")}}});
    const AttachFeature& attached = *role.GetAttachFeature();
    const auto wearsSuit = [&role] {
        return std::ranges::any_of(role.GetLoadedEquipRes(),
                                   [](const auto& part) { return part.first->ResID() == kSuit; });
    };
    RunTo(0.5f);
    ASSERT_EQ(attached.GetBoneAttachInfo(eBoneName::eWeapon_r)->size(), 1u);
    EXPECT_EQ(attached.FindDisplayInfo(eBoneName::eHead), nullptr);
    RunTo(1.5f);
    EXPECT_EQ(attached.GetAttachedDisplay(eBoneName::eHead)->worldType(), eWorldType::eCutSceneWorld);
    RunTo(2.5f);
    EXPECT_EQ(attached.FindDisplayInfo(eBoneName::eHead), nullptr);
    RunTo(3.5f);
    EXPECT_TRUE(wearsSuit());
    RunTo(5.5f);
    EXPECT_FALSE(attached.GetBoneAttachInfo(eBoneName::eWeapon_r)->front()->m_obj->IsVisible());
}

}  // namespace
