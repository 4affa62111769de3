#include <gmock/gmock.h>

#include "objects/animevent/AEvent.h"
#include "objects/animevent/AnimationEventNode.h"
#include "objects/animevent/AnimationEventTree.h"
#include "objects/animevent/LQzAnimationEvent.h"
#include "objects/engine/AnimationObject.h"
#include "tests/support/ObjectFixture.h"

namespace LightQz {
namespace {

class LQzAnimationEventTest : public ObjectFixture {
protected:
    LQzAnimationEventTest() {
        Start();
        Load(kFirstClip + kAttack);  // The tests count frames, so the clip must not arrive late.
        hero = &ReadyDisplay();
        FramesUntil([this] { return Leaf() == kStand; });
    }
    ~LQzAnimationEventTest() override {
        StopServices();  // It interrupts the running event.
        AEvent::Reset();
    }

    static AnimationEventNode& Node(int event) { return *AnimationEventNode::s_AllAnimationNodes[event]; }
    static AnimationEventNode& AddNode(int event, int level, std::vector<int32_t> animations = {kAttack}) {
        auto node = std::make_shared<AnimationEventNode>();
        node->m_AnimEventID = event;
        node->m_uBreakLevel = level;
        node->m_uAnimationID = std::move(animations);
        AnimationEventNode::AddExrAnimationNode(node);
        return *node;
    }
    LQzAnimationEvent& Machine() const { return *hero->GetAnimationObject()->AnimEvent(); }
    int Leaf() const { return hero->GetCurAniEventLeaf() != nullptr ? hero->GetCurAniEventLeaf()->m_nNodeID : -1; }

    /// Passes the event and runs the frame that applies it. The callbacks record the use id.
    void Pass(int event, int useId = 0, runtime::Value extra = {}) {
        auto usd = Take<UseEventData>();
        usd->nEvent = event;
        usd->exrn = luaBridge::CallbackId(useId);
        usd->exr = std::move(extra);
        usd->onAnimEnd = [this](const runtime::Value&, int32_t id) { ended.push_back(id); };
        usd->onInterrupt = [this](const runtime::Value&, int32_t id) { interrupted.push_back(id); };
        hero->PassEvent(std::move(usd));
        Frames();
    }

    DisplayObjectQz* hero = nullptr;
    std::vector<int> ended, interrupted;
};

TEST_F(LQzAnimationEventTest, AnEventPlaysItsClipsInTurnAndReturnsToTheRoot) {
    Node(kAttack).m_uAnimationID = {kAttack, kAttack};
    Pass(kAttack, 7);
    EXPECT_EQ(Leaf(), kAttack);
    Frames(75);
    EXPECT_NEAR(hero->GetAnimationProcess(), 0.75f, 0.001f);
    EXPECT_NEAR(hero->GetAnimTime(), 0.5f, 0.05f);  // of the second clip
    EXPECT_TRUE(ended.empty());
    Frames(26);
    EXPECT_EQ(ended, std::vector({7}));
    EXPECT_EQ(Leaf(), kStand);
    EXPECT_EQ(hero->GetAnimationObject()->GetCurrentAnimId(), kStand);
    EXPECT_EQ(hero->GetAnimationProcess(), 2);
}

TEST_F(LQzAnimationEventTest, TheStartOfTheTreeLeavesWhatWasRequestedOfTheLoadingFigure) {
    DisplayObjectQz& runner = *Registry().GetDisplayObject(CreateDisplay(kHero));
    DisplayObjectQz& statue = *Registry().GetDisplayObject(CreateDisplay(kHero));
    runner.PlayAnim(kRun, 0, true);
    DisplayObjectQz& awakened = *Registry().GetDisplayObject(CreateDisplay(kHero));
    statue.SetAnimPercentByAnimId(kStand, 0.5f);
    awakened.SetAnimPercentByAnimId(kStand, 0.5f);
    awakened.FastPassEvent(kAttack, {}, {}, {});
    awakened.ReSetEvent(0);
    FramesUntil([&] { return runner.GetCurAniEventLeaf() != nullptr && statue.GetCurAniEventLeaf() != nullptr; });
    Frames(5);
    EXPECT_TRUE(awakened.GetNode()->Get<runtime::ClipPlayer>()->Playing());
    EXPECT_EQ(runner.GetCurAnim(), kRun);
    EXPECT_FALSE(statue.GetNode()->Get<runtime::ClipPlayer>()->Playing());
    runner.ReSetEvent(0);
    Frames(2);
    EXPECT_EQ(runner.GetCurAnim(), kStand);
}

TEST_F(LQzAnimationEventTest, ABodyThatStandsForWeeksStaysVisible) {
    Frames(2, 12 * 86400.0);
    EXPECT_TRUE(hero->GetAnimationObject()->IsNeedShow());
}

TEST_F(LQzAnimationEventTest, ALowerLevelIsRefusedButStillInterrupts) {
    Node(kAttack).m_uBreakLevel = 2;
    Pass(kAttack, 1);
    Pass(kRun, 2);
    Pass(99);
    EXPECT_EQ(Leaf(), kAttack);
    EXPECT_EQ(interrupted, std::vector({1}));
    EXPECT_TRUE(log.Contains("无效的动画事件99"));
    Frames(50);
    EXPECT_EQ(ended, std::vector({1}));
    Pass(kRun);
    EXPECT_EQ(Leaf(), kRun);
}

TEST_F(LQzAnimationEventTest, TheSameEventReplaysOrContinuesByItsRule) {
    Pass(kAttack, 1);
    Frames(25);
    Pass(kAttack, 2);  // A replay keeps the callbacks of the first event.
    EXPECT_EQ(Machine().GetAnimTime(), 0);

    Node(kAttack).m_sameBreak = AnimationEventNode::kContinue;
    Node(kAttack).m_endReturn = 2;
    Frames(25);
    Pass(kAttack, 3);
    EXPECT_NEAR(Machine().GetAnimTime(), 0.52f, 0.001f);
    Frames(26);
    EXPECT_EQ(Leaf(), kAttack);
    EXPECT_EQ(ended, std::vector({3, 3, 3}));  // A leaf that stays reports its end in every frame.
}

TEST_F(LQzAnimationEventTest, TheLastEventOfAFrameWinsAlsoIfItIsTheOneThatPlays) {
    Pass(kAttack, 1);
    hero->FastPassEvent(kRun, {}, {}, {});
    Pass(kAttack, 2);
    Frames(2);
    EXPECT_EQ(Leaf(), kAttack);
    Frames(50);
    EXPECT_EQ(ended, std::vector({2}));
    EXPECT_EQ(Leaf(), kStand);
}

TEST_F(LQzAnimationEventTest, TheEndOfAnEventIsNotReportedToTheNextOne) {
    Node(kAttack).m_endReturn = 2;
    Pass(kAttack, 1);
    Frames(51);
    EXPECT_THAT(ended, testing::Contains(1));
    Pass(kRun, 2);
    EXPECT_EQ(Leaf(), kRun);
    EXPECT_THAT(ended, testing::Not(testing::Contains(2)));
}

TEST_F(LQzAnimationEventTest, AReturnToTheRootCancelsAReplay) {
    Machine().SetRootAnimClip(kRun);
    Pass(kAttack);
    hero->FastPassEvent(kAttack, {}, {}, {});
    hero->ReSetEvent(0);
    Frames(2);
    EXPECT_EQ(Leaf(), kStand);
    EXPECT_EQ(Machine().GetCurAnimId(), kRun);
}

TEST_F(LQzAnimationEventTest, ASkillIsProtectedAndGetsItsAnimationFromTheHandler) {
    AddNode(10, 5, {}).m_fProtectedTime = 0.5f;
    AddNode(11, 5, {kRun});
    AEvent::RegSpecialEvent(10, [](int32_t, const runtime::Value& extra) { return extra.As<int32_t>(); });
    Pass(10, 0, kAttack);
    EXPECT_EQ(Machine().GetCurAnimId(), kAttack);
    Pass(11);
    EXPECT_FALSE(Machine().ReturnRootState(false, 0));
    EXPECT_EQ(Leaf(), 10);
    Frames(25);
    Pass(11);
    EXPECT_EQ(Leaf(), 11);
    // A looping skill phase has no protection.
    Pass(10, 0, kAttack);
    EXPECT_EQ(Leaf(), 10);
}

TEST_F(LQzAnimationEventTest, AnEventBeforeTheBodyIsReadyIsPlayedAndAnUnknownStateKeepsTheLeaf) {
    hero = Registry().GetDisplayObject(CreateDisplay());
    Pass(kRun);
    FramesUntil([this] { return Leaf() == kRun; });
    for (const int state : {4, -1}) {
        hero->SetCurGameState(state);
        Pass(kAttack);
        hero->ReSetEvent(0);
        EXPECT_EQ(Leaf(), kStand);
    }
    EXPECT_TRUE(log.Contains("figure没有对应的动画状态4请检查！"));
}

TEST_F(LQzAnimationEventTest, CallbacksMayReplaceTheMachineAndPassEvents) {
    auto usd = Take<UseEventData>();
    usd->nEvent = kRun;
    usd->onInterrupt = [this](const runtime::Value&, int32_t) { hero->FastPassEvent(kRun, {}, {}, {}); };
    hero->PassEvent(std::move(usd));
    Frames();
    hero->FastPassEvent(kAttack, {},
                        [this](const runtime::Value&, int32_t) { hero->SetUseAnimationEventTree(true, 9); }, {});
    FramesUntil([this] { return hero->GetAnimationTreeID() == 9; });
    Frames(3);
    EXPECT_EQ(Leaf(), -1);
}

}  // namespace
}  // namespace LightQz
