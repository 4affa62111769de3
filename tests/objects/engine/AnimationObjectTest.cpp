#include "objects/engine/ModelObject.h"
#include "tests/support/ObjectFixture.h"

namespace LightQz {
namespace {

class AnimationObjectTest : public ObjectFixture {
protected:
    AnimationObjectTest() {
        AddFile({.id = kDamagedClip, .name = "damaged", .type = "anim", .extra = kStand << 24 | 1000}, {1, 2, 3});
        Start();
    }

    static constexpr int kDamagedClip = kFirstClip + 99;

    static ModelObject& PlayingFigure(int animation) {
        auto& figure = CreateObject<ModelObject>(kFigure);
        figure.PlayAnimationFade(animation, 0, true);
        FramesUntil([&] { return figure.IsAnimStarted(animation); });
        return figure;
    }
    static float HeadX(const ModelObject& figure) {
        return figure.GetBone(eBoneName::eHead)->Transform().LocalPosition().x;
    }
};

TEST_F(AnimationObjectTest, ALateClipStartsWhereItWouldHaveBeen) {
    ModelObject& figure = PlayingFigure(kStand);
    EXPECT_EQ(figure.HasAnimationByID(kRun), 0);
    const float requestedAt = GlobalConfig::Time();
    figure.PlayAnimationFade(kRun, 0, false, 0.25f);
    EXPECT_EQ(figure.HasAnimationByID(kRun), 1);
    EXPECT_FALSE(figure.LastAminEventPlayed());

    FramesUntil([&] { return figure.IsAnimStarted(kRun); });
    const float expected = std::fmod(0.25f + GlobalConfig::Time() - requestedAt, 1.0f);
    EXPECT_NEAR(figure.GetAnimTime(), expected, 1e-3);
    EXPECT_NEAR(HeadX(figure), kRun * expected, 1e-2);
}

TEST_F(AnimationObjectTest, OnlyAForcedRequestRestartsAndAMissingClipChangesNothing) {
    ModelObject& figure = PlayingFigure(kAttack);
    figure.PlayAnimationFade(kAttack, 0, true, 0.5f);
    figure.PlayAnimationFade(kAttack, 0, false);
    figure.PlayAnimationFade(0, 0, true);
    EXPECT_FLOAT_EQ(figure.GetAnimTime(), 0.5f);

    for (const int absent : {kMissing, 99, -1}) {
        figure.PlayAnimationFade(absent, 0, true);
        Frames();
        EXPECT_EQ(figure.GetAnimationID(), kAttack);
    }
    EXPECT_TRUE(log.Lines().empty()) << log.Lines().front().text;
    EXPECT_FLOAT_EQ(figure.GetAnimationLifeByAnimID(kAttack), 1);
    EXPECT_FLOAT_EQ(figure.GetAnimationLifeByAnimID(kRun), 10000000);
    EXPECT_EQ(figure.GetAnimationLifeByAnimID(kMissing), -1);
    EXPECT_EQ(log.Lines().size(), 1u);
}

TEST_F(AnimationObjectTest, TheSpeedIsTheRateTimesTheFactorOfTheClip) {
    ModelObject& figure = PlayingFigure(kAttack);
    figure.SetAnimationRateByID(kAttack, 0.5f);
    figure.SetAnimationRate(3);
    figure.PlayAnimationFade(kAttack, 0, true);
    Frames(10);
    EXPECT_FLOAT_EQ(figure.GetCurAniRate(), 1.5f);
    EXPECT_NEAR(figure.GetAnimTime(), 0.3f, 1e-3);

    Registry()._DeleteObject(figure.GetObjectHandle(), false, true);
    ASSERT_EQ(&PlayingFigure(kAttack), &figure);
    EXPECT_FLOAT_EQ(figure.GetCurAniRate(), 1);
}

TEST_F(AnimationObjectTest, APoseWaitsForItsClipAndThenStandsStill) {
    for (int i = 0; i < 2; ++i) {  // The second figure finds the resource of the clip loaded.
        ModelObject& figure = PlayingFigure(kStand);
        figure.SetAnimPercentByAnimName("attack", 0.5f);
        FramesUntil([&] { return figure.LastAminEventPlayed(); });
        Frames(5);
        EXPECT_NEAR(HeadX(figure), 1.5f, 1e-3) << i;
    }
}

TEST_F(AnimationObjectTest, APoseThatIsSetBeforeTheFigureHasLoadedIsKept) {
    auto& figure = CreateObject<ModelObject>(kFigure);
    figure.SetUseAnimationEventTree(true, 1);
    figure.SetAnimPercentByAnimName("attack", 0.5f);
    FramesUntil([&] { return figure.IsAnimStarted(kAttack); });
    Frames(5);
    EXPECT_NEAR(HeadX(figure), 1.5f, 1e-3);
    figure.PlayAnimationFade(kMissing, 0, true);
    Frames(30);
    EXPECT_NEAR(HeadX(figure), 1.5f, 1e-3);
}

TEST_F(AnimationObjectTest, APoseIsKeptWhetherOrNotTheRevivedFigureHasItsClip) {
    for (const int animation : {kAttack, kRun}) {
        ModelObject& figure = PlayingFigure(kAttack);
        Registry()._DeleteObject(figure.GetObjectHandle(), false, true);
        ASSERT_EQ(&CreateObject<ModelObject>(kFigure), &figure);
        figure.SetAnimPercentByAnimId(animation, 0.5f);
        Frames(30);
        EXPECT_NEAR(HeadX(figure), static_cast<float>(animation) * 0.5f, 1e-3);
        Registry()._DeleteObject(figure.GetObjectHandle(), false, false);
    }
}

TEST_F(AnimationObjectTest, TheDefaultAnimationPlaysUntilTheFirstRequestCanStart) {
    MoveToExtraPack({kFirstClip + kAttack});
    std::vector<ModelObject*> runners, statues;
    for (const int first : {kAttack, kMissing}) {
        for (std::vector<ModelObject*>* figures : {&runners, &statues}) {
            ModelObject& figure = *figures->emplace_back(&CreateObject<ModelObject>(kFigure));
            figure.SetUseAnimationEventTree(true, 1);
            if (figures == &runners) {
                figure.PlayAnimationFade(first, 0, true);
            } else {
                figure.SetAnimPercentByAnimId(first, 0.5f);
            }
            FramesUntil([&figure] {
                return figure.GetObject() && figure.GetObject()->Get<runtime::ClipPlayer>()->Playing("stand");
            });
        }
    }
    InstallExtraPack();
    FramesUntil([&] { return runners[0]->IsAnimStarted(kAttack) && statues[0]->IsAnimStarted(kAttack); });
    Frames(5);
    EXPECT_EQ(runners[0]->GetAnimationID(), kAttack);
    EXPECT_NEAR(HeadX(*statues[0]), kAttack * 0.5f, 1e-3);
    EXPECT_EQ(runners[1]->GetAnimationID(), kStand);
    EXPECT_EQ(statues[1]->GetAnimationID(), kStand);
}

TEST_F(AnimationObjectTest, ADefaultAnimationOfTheExtraPackPlaysInPlaceOfAMissingRequest) {
    MoveToExtraPack({kFirstClip + kStand});
    auto& figure = CreateObject<ModelObject>(kFigure);
    figure.PlayAnimationFade(kMissing, 0, true);
    Frames(30);
    EXPECT_EQ(figure.GetAnimationID(), 0);
    InstallExtraPack();
    FramesUntil([&figure] { return figure.GetAnimationID() == kStand; });
}

TEST_F(AnimationObjectTest, ANewRequestReplacesOneWhoseClipIsStillLoading) {
    ModelObject& figure = PlayingFigure(kStand);
    figure.PlayAnimationFade(kRun, 0, false);
    figure.PlayAnimationFade(kStand, 0, false);
    Frames(30);
    EXPECT_EQ(figure.HasAnimationByID(kRun), 2);
    EXPECT_EQ(figure.GetAnimationID(), kStand);

    figure.SetAnimPercentByAnimId(kAttack, 0.5f);
    figure.PlayAnimationFade(kRun, 0, true);
    Frames(30);
    figure.PlayAnimationFade(kStand, 0, false);
    EXPECT_EQ(figure.GetAnimationID(), kStand);
}

TEST_F(AnimationObjectTest, AChildFollowsItsParentForTwoStarts) {
    ModelObject& parent = PlayingFigure(kAttack);
    ModelObject& child = PlayingFigure(kAttack);
    parent.SetAnimationRate(2);
    parent.PlayAnimationFade(kAttack, 0, true, 0.4f);
    child.SetParentEntityHandle(parent.GetObjectHandle());
    for (const float expected : {0.42f, 0.42f, 0.0f}) {
        child.PlayAnimationFade(kAttack, 0, true);
        EXPECT_NEAR(child.GetAnimTime(), expected, 1e-4);
    }
    EXPECT_FLOAT_EQ(child.GetCurAniRate(), 2);

    // A rider's attack has nothing in common with the animation of the mount.
    FramesUntil([&] { return parent.QuestAnimationByAnimID(kRun) && child.QuestAnimationByAnimID(kStand); });
    parent.PlayAnimationFade(kRun, 0, true, 0.7f);
    for (const auto& [animation, expected] : {std::pair(kStand, 0.72f), std::pair(kAttack, 0.0f)}) {
        child.SetParentEntityHandle(parent.GetObjectHandle());
        child.PlayAnimationFade(animation, 0, true);
        EXPECT_NEAR(child.GetAnimTime(), expected, 1e-4);
    }
}

TEST_F(AnimationObjectTest, AChildRestartsOnceTheParentHasStartedOrCannotStart) {
    ModelObject& child = PlayingFigure(kStand);
    for (const int animation : {kRun, kMissing}) {  // The clip of the first is still to be loaded.
        ModelObject& parent = PlayingFigure(kStand);
        parent.PlayAnimationFade(animation, 0, true);
        child.SetParentEntityHandle(parent.GetObjectHandle());
        child.PlayAnimationFade(kStand, 0, true);
        EXPECT_EQ(child.LastAminEventPlayed(), animation == kMissing);
        FramesUntil([&] { return child.LastAminEventPlayed(); });
    }
}

TEST_F(AnimationObjectTest, ADisplayDoesNotWaitForAnAnimationThatCannotStart) {
    struct Case {
        std::string reason;
        int model;
        int standResID;
    };
    for (const Case& c :
         {Case{"no animations", kSuit, 0}, {"no skeleton", kSword, 0}, {"damaged", kSuit, kDamagedClip}}) {
        SCOPED_TRACE(c.reason);
        if (c.standResID != 0) {
            CsvWrapperManager::Inst->GetCsv<ObjectAnimationResidCsv>(eAllCSV::eObjectAnimationResID)
                ->Add(std::make_shared<OBJECTANIMTION>(
                    OBJECTANIMTION{c.model, "", {0, c.standResID, kFirstClip + kRun}}));
        }
        AddDisplayRow(10, c.model)._nAnimTree = 1;
        auto request = Take<DisplayObjectInfo>();
        request->_displayID = 10;
        request->_bNeedWaitAnim = true;
        const uint32_t handle = Registry().CreateDisplayObject(std::move(request), 0, {}, {}, {}, {});
        DisplayObjectQz& display = *Registry().GetDisplayObject(handle);
        FramesUntil([&display] { return display.IsShowing(); });
        if (c.standResID != 0) {  // Its other animations still play.
            display.PlayAnim(kRun, 0, true);
            FramesUntil([&display] { return display.IsPlayAnim(kRun); });
        }
    }
}

TEST_F(AnimationObjectTest, AQueuePlaysItsClipsInTurnAndDestructionReleasesThem) {
    ModelObject& figure = PlayingFigure(kRun);
    FramesUntil([&] { return figure.QuestAnimation("attack"); });
    figure.PlayAnimationQueued(std::make_shared<const std::vector<int32_t>>(std::vector{kAttack, kRun}), 0, false);
    const auto& player = *figure.GetObject()->Get<runtime::ClipPlayer>();
    Frames(25);
    EXPECT_TRUE(player.Playing("attack"));
    Frames(40);
    EXPECT_TRUE(player.Playing("run"));
    EXPECT_FALSE(player.Playing("attack"));

    const std::shared_ptr<Resource> clip = Load(kFirstClip + kAttack);
    Registry()._DeleteObject(figure.GetObjectHandle(), false, false);
    EXPECT_EQ(clip->GetRef(), 2);
}

}  // namespace
}  // namespace LightQz
