/*
 * Checks how an Animator goes through a controller's states and poses the "arm" node below its
 * own. The fixture leaves the animator without a controller; a test fills the layers first and
 * then hands them over with SetController. Slide supplies the motion, and State pairs it with a
 * Witness whose shared log shows the order of entering and leaving. Time passes through Frames,
 * which runs whole frames, or through Step, which drives the animator directly.
 */
#include "runtime/animation/Animator.h"

#include "tests/support/SceneFixture.h"

namespace runtime {
namespace {

/// Writes down when its state is entered and left.
struct Witness : StateBehaviour {
    void OnEnter(Animator&) override { heard += "+" + Name(); }
    void OnExit(Animator& animator) override {
        heard += "-" + Name();
        if (endsAnimator) {
            Destroy(&animator);
        }
    }
    // Shared by all witnesses, since State hands out no pointer to the one it makes. The fixture's
    // constructor has to clear it, or a test would read what an earlier one wrote.
    inline static std::string heard;
    inline static bool endsAnimator;
};

class AnimatorTest : public SceneFixture {
protected:
    AnimatorTest() {
        Witness::heard.clear();
        Witness::endsAnimator = false;
        root = Node::Create("root");
        arm = Node::Create("arm", root);
        animator = root->Add<Animator>();
        controller = Make<AnimatorController>();
    }

    static AnimationClip* Slide(std::string_view name, float to, WrapMode mode = WrapMode::Once) {
        auto* clip = Make<AnimationClip>();
        clip->SetName(name);
        clip->wrapMode = mode;
        // The clip lasts one second, so normalized time equals seconds: with 10 as the goal, a
        // quarter of a second gives 2.5.
        clip->SetCurve("arm", TypeOf<Transform>(), "m_LocalPosition.x", AnimationCurve::Linear(0, 0, 1, to));
        return clip;
    }
    static AnimatorController::State State(std::string_view name, AnimationClip* clip) {
        auto* witness = Make<Witness>();
        witness->SetName(name);
        return {std::string(name), clip, 1, {}, {witness}};
    }
    Vec3 ArmPosition() const { return arm->Transform().LocalPosition(); }

    Node* root;
    Node* arm;
    Animator* animator;
    Ref<AnimatorController> controller;
};

TEST_F(AnimatorTest, PlaysFromAnyTimeInBothDirections) {
    controller->layers = {
        {{State("stand", nullptr), State("go", Slide("go", 10)), State("spin", Slide("spin", 20, WrapMode::Loop))}}};
    EXPECT_FALSE(animator->Play("go"));
    animator->SetController(controller.Get());
    EXPECT_FALSE(animator->Play("run"));
    EXPECT_FALSE(animator->Play("go", 1));

    EXPECT_TRUE(animator->Play("go"));
    Frames(1, 0.25);
    EXPECT_FLOAT_EQ(ArmPosition().x, 2.5f);
    animator->Play("go");  // goes on
    animator->Step(0);
    EXPECT_FLOAT_EQ(ArmPosition().x, 2.5f);
    animator->SetEnabled(false);
    Frames(1, 0.25);
    EXPECT_FLOAT_EQ(ArmPosition().x, 2.5f);

    animator->Play("go", 0, 1.0f);
    animator->speed = 2;
    // Step works on a disabled animator, too. Speed scales it: 1 - 0.25 * 2 = 0.5, which puts the
    // arm at 5.
    animator->Step(-0.25f);
    EXPECT_FLOAT_EQ(ArmPosition().x, 5);
    animator->Step(-9);
    EXPECT_EQ(animator->NormalizedTime(), 0);
    animator->Step(9);
    EXPECT_EQ(animator->NormalizedTime(), 1);

    animator->Play("spin", 0, 0.5f);
    // Speed 2 turns half a second into 1, added to the start at 0.5. The normalized time keeps
    // full laps (1.5), while the pose uses the remainder 0.5.
    animator->Step(0.5f);
    EXPECT_TRUE(animator->Current()->Loops());
    EXPECT_FLOAT_EQ(animator->NormalizedTime(), 1.5f);
    EXPECT_FLOAT_EQ(ArmPosition().x, 10);
}

TEST_F(AnimatorTest, ParametersAndEndsLeadToOtherStates) {
    controller->parameters = {{"playState", 0}};
    controller->layers = {{{State("stand", nullptr), State("attack", Slide("attack", 1))}}};
    controller->layers[0].states[0].transitions = {{1, 0, 1}};
    controller->layers[0].states[1].transitions = {{.to = 0, .atEnd = true}};
    animator->SetController(controller.Get());
    Frames();
    EXPECT_EQ(Witness::heard, "+stand");

    animator->SetInt("playState", 1);
    animator->SetInt("nothing", 1);
    EXPECT_EQ(animator->Int("playState"), 1);
    Frames();
    EXPECT_EQ(animator->Current()->name, "attack");
    // Set back before the attack ends, or stand would lead into attack again.
    animator->SetInt("playState", 0);
    Frames(1, 0.5);
    EXPECT_EQ(Witness::heard, "+stand-stand+attack");
    Frames(1, 0.6);
    EXPECT_EQ(Witness::heard, "+stand-stand+attack-attack+stand");

    // Leaving stand now destroys the animator in the middle of the change, so no "+attack" may
    // follow the last "-stand".
    Witness::endsAnimator = true;
    const Ref<Animator> held = animator;
    animator->Play("attack");
    Frames();
    EXPECT_FALSE(held);
    EXPECT_EQ(Witness::heard, "+stand-stand+attack-attack+stand-stand");

    controller->layers[0].states[0].transitions[0].to = 2;
    EXPECT_THROW(root->Add<Animator>()->SetController(controller.Get()), IndexError);
}

TEST_F(AnimatorTest, ControllersAreSharedAndTheirClipsReplaced) {
    controller->layers = {{{State("0", Slide("walk", 10))}}, {{State("wave", Slide("wave", 30))}, 0.5f}};
    animator->SetController(controller.Get());
    animator->Step(0.5f);
    EXPECT_FLOAT_EQ(ArmPosition().x, 10);  // half of 5, half of 15

    auto* other = Make<AnimatorOverrideController>(*controller);
    // Replacements go by the clip's name "walk", not by the state's name "0".
    other->SetClip("walk", Slide("ride", 50));
    Node* twin = Clone(root);
    EXPECT_EQ(twin->Get<Animator>()->Controller(), controller.Get());
    animator->SetController(other);
    EXPECT_EQ(animator->NormalizedTime(), 0);
    animator->Step(0.5f);
    EXPECT_FLOAT_EQ(ArmPosition().x, 20);

    // Null brings the original clip back without a restart: at 0.75 the halves of 7.5 and 22.5
    // make 15.
    other->SetClip("walk", nullptr);
    animator->Step(0.25f);
    EXPECT_FLOAT_EQ(ArmPosition().x, 15);

    Destroy(other);
    animator->Step(1);
    EXPECT_EQ(animator->Current(), nullptr);
}

TEST_F(AnimatorTest, ARecordingShowsAnyOfItsTimes) {
    controller->layers = {{{State("a", Slide("a", 10)), State("b", Slide("b", 100))}}};
    controller->layers[0].states[0].transitions = {{.to = 1, .atEnd = true}};
    animator->SetController(controller.Get());
    animator->SetEnabled(false);
    animator->Rebind();
    // Room for 17 poses: the starting one and 16 steps of 0.125, which is 2 seconds. The last four
    // steps are not kept.
    animator->StartRecording(17);
    for (int i = 0; i < 20; ++i) {
        animator->Step(0.125f);
    }
    animator->StopRecording();
    EXPECT_FLOAT_EQ(animator->RecordedSeconds(), 2);
    animator->StartPlayback();
    // State a fills the first second, so 1.5 shows b at its 0.5. The time 0.3125 lies between two
    // recorded poses and is blended; times outside the recording show its nearest end.
    const std::pair<float, float> shown[] = {{0.5f, 5}, {1.5f, 50}, {0.3125f, 3.125f}, {-1, 0}, {9, 100}};
    for (const auto& [time, x] : shown) {
        animator->SetPlaybackTime(time);
        animator->Step(0);
        EXPECT_FLOAT_EQ(ArmPosition().x, x) << time;
    }
    animator->StopPlayback();
    animator->Play("a", 0, 0.0f);
    animator->Step(0.5f);
    EXPECT_FLOAT_EQ(ArmPosition().x, 5);
}

}  // namespace
}  // namespace runtime
