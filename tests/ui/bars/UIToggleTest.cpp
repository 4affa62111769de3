/*
 * Checks toggles and what follows them: radio groups, sprites, switched objects, tweens,
 * animations and saved settings; the later tests also run UIPlayAnimation on its own. AddToggle
 * records announcements as text, so the tests compare both states and the order in which handlers
 * heard of them. Movement is read from a node's x: the slide covers 100 pixels in a second, and a
 * default frame is about 0.02 seconds, so 25 frames make 50 pixels.
 */
#include "ui/controls/toggle/UIToggle.h"

#include <gmock/gmock.h>

#include "runtime/animation/Animator.h"
#include "runtime/animation/ClipPlayer.h"
#include "runtime/platform/Settings.h"
#include "tests/support/UIInputFixture.h"
#include "ui/controls/bar/UIProgressBar.h"
#include "ui/controls/play/UIPlayAnimation.h"
#include "ui/controls/popup/UIPopupList.h"
#include "ui/controls/toggle/UISavedOption.h"
#include "ui/controls/toggle/UIToggledObjects.h"
#include "ui/controls/tween/TweenPosition.h"
#include "ui/controls/tween/UIPlayTween.h"

namespace {

using namespace LightQz;
using runtime::Node;
using testing::ElementsAre;
using testing::IsEmpty;

class UIToggleTest : public UIInputFixture {
protected:
    // Saved options write to the shared settings, which would otherwise carry over into the next
    // test.
    ~UIToggleTest() override { runtime::Settings::Clear(); }

    UIToggle* AddToggle(const std::string& name, int32_t group = 0, bool on = false, Node* parent = nullptr) {
        auto* toggle = Add<UIToggle>(parent);
        toggle->GetNode().SetName(name);
        toggle->GetNode().Add<BoxCollider2DQuick>();
        toggle->group = group;
        toggle->startsActive = on;
        EventDelegate::SetCallback(toggle->onChange, [this](int32_t) {
            heard.push_back(UIToggle::current->Name() + (UIToggle::current->value() ? " on" : " off"));
        });
        return toggle;
    }
    // Hands over the record and empties it, so the next call returns what was heard since.
    std::vector<std::string> Heard() { return std::exchange(heard, {}); }

    /// Moves its node from x = 0 to 100 in a second.
    static runtime::AnimationClip* MakeSlide(runtime::WrapMode mode = runtime::WrapMode::Once) {
        auto* clip = runtime::Make<runtime::AnimationClip>();
        clip->SetName("slide");
        clip->wrapMode = mode;
        clip->SetCurve("", runtime::TypeOf<runtime::Transform>(), "m_LocalPosition.x",
                       runtime::AnimationCurve::Linear(0, 0, 1, 100));
        return clip;
    }
    static runtime::Animator* AddAnimator(Node& node, runtime::AnimationClip* clip) {
        auto* controller = runtime::Make<runtime::AnimatorController>();
        controller->layers = {{{{"slide", clip, 1, {}, {}}}, 1}};
        auto* animator = node.Add<runtime::Animator>();
        animator->SetController(controller);
        return animator;
    }
    static float XOf(const Node& node) { return node.Transform().LocalPosition().x; }

    std::vector<std::string> heard;
};

TEST_F(UIToggleTest, ARadioGroupSwitchesTheOthersOffFirst) {
    AddToggle("a", 2, true);
    UIToggle* b = AddToggle("b", 2);
    AddToggle("other", 3, true);
    Frames();
    // At the start a toggle announces its state, whether on or off. "other" is in group 3 and
    // stays on beside "a".
    EXPECT_THAT(Heard(), ElementsAre("a on", "b off", "other on"));
    b->OnClick();
    EXPECT_THAT(Heard(), ElementsAre("a off", "b on"));
    EXPECT_EQ(UIToggle::GetActiveToggle(2), b);
    // The active button of a group cannot be clicked off unless optionCanBeNone is set.
    b->OnClick();
    EXPECT_THAT(Heard(), IsEmpty());
    b->optionCanBeNone = true;
    b->OnClick();
    EXPECT_EQ(UIToggle::GetActiveToggle(2), nullptr);
}

TEST_F(UIToggleTest, AHiddenPageKeepsOneRadioButtonOn) {
    Node* pages[] = {&Add<UIWidgetContainer>()->GetNode(), &Add<UIWidgetContainer>()->GetNode()};
    const UIToggle* other = AddToggle("other", 1, true, pages[0]);
    Frames();
    // `other` is hidden while it is on, so it keeps its state although the second page uses the
    // same group.
    pages[0]->SetActive(false);
    const UIToggle* a = AddToggle("a", 1, true, pages[1]);
    UIToggle* b = AddToggle("b", 1, false, pages[1]);
    Frames();
    pages[1]->SetActive(false);
    // Chosen while its page is hidden: when the page opens, b must win over a.
    b->Setvalue(true);
    pages[1]->SetActive(true);
    EXPECT_TRUE(b->value());
    EXPECT_FALSE(a->value());
    EXPECT_TRUE(other->value());
}

TEST_F(UIToggleTest, ARadioButtonThatIsChosenBeforeTheStartWinsOverTheTemplate) {
    for (const bool opensLater : {false, true}) {
        // The template switches toggle 1 on, so the choice falls once on either side of it.
        for (const int chosen : {0, 2}) {
            Node* rows[] = {Node::Create("", root), Node::Create("", root), Node::Create("", root)};
            UIToggle* toggles[3];
            for (int i = 0; i < 3; ++i) {
                rows[i]->SetActive(!opensLater);
                toggles[i] = AddToggle(std::to_string(i), 1, i == 1, rows[i]);
            }
            // 2 - chosen is the toggle at the opposite end. Of two choices made before the start,
            // the later one counts.
            toggles[2 - chosen]->Setvalue(true);
            toggles[chosen]->Setvalue(true);
            for (Node* row : rows) {
                row->SetActive(true);
            }
            Frames();
            EXPECT_EQ(UIToggle::GetActiveToggle(1), toggles[chosen]);
            // The toggle of the template must not be on even for a moment, since its handlers
            // would be called.
            EXPECT_THAT(Heard(), testing::Not(testing::Contains("1 on")));
            for (Node* row : rows) {
                runtime::Destroy(row);
            }
        }
    }
}

TEST_F(UIToggleTest, AHiddenRadioButtonStartsAsItsTemplateSays) {
    UIToggle* shown = AddToggle("shown", 1, true);
    UIToggle* hidden = AddToggle("hidden", 1, true);
    // Hidden before its first frame, so it starts later. Its startsActive then takes effect and
    // switches `shown` off.
    hidden->GetNode().SetActive(false);
    Frames();
    EXPECT_TRUE(shown->value());
    hidden->GetNode().SetActive(true);
    Frames();
    EXPECT_TRUE(hidden->value());
    EXPECT_FALSE(shown->value());
}

TEST_F(UIToggleTest, AHandlerMayDestroyTogglesOfTheGroup) {
    UIToggle* first = AddToggle("first", 1);
    UIToggle* a = AddToggle("a", 1, true);
    UIToggle* b = AddToggle("b", 4, true);
    UIToggle* c = AddToggle("c", 1);
    Frames();
    // b was switched on in group 4 and joins group 1 afterwards, so that group now has two active
    // toggles.
    b->group = 1;
    // Called while c switches the others off, this removes two members of the group, the
    // announcing one included. The pass through the group must still reach b.
    EventDelegate::SetCallback(a->onChange, [=](int32_t) {
        runtime::Destroy(&first->GetNode());
        runtime::Destroy(&a->GetNode());
    });
    Heard();
    c->Setvalue(true);
    EXPECT_THAT(Heard(), ElementsAre("b off", "c on"));
}

TEST_F(UIToggleTest, RefusedClicksChangeNothing) {
    UIToggle* toggle = AddToggle("a");
    Frames();
    // Switching on is refused by the validator, then for the right button, then for the disabled
    // collider. The one entry heard comes from the start.
    toggle->validator = [](bool state) { return !state; };
    toggle->OnClick();
    toggle->validator = nullptr;
    UICamera::currentTouchID = UICamera::kRightButton;
    toggle->OnClick();
    UICamera::currentTouchID = 0;
    toggle->GetNode().Get<BoxCollider2DQuick>()->SetEnabled(false);
    toggle->OnClick();
    EXPECT_THAT(Heard(), ElementsAre("a off"));
}

TEST_F(UIToggleTest, TheSpriteFadesAndAnInstantChangeEndsTheFade) {
    UIToggle* toggle = AddToggle("a");
    toggle->activeSprite = AddQuad(&toggle->GetNode());
    Frames();
    EXPECT_EQ(toggle->activeSprite->GetAlpha(), 0);
    toggle->Setvalue(true);
    Frames(5);
    EXPECT_NEAR(toggle->activeSprite->GetAlpha(), 0.55f, 0.15f);
    toggle->GetNode().SetActive(false);
    // On an inactive node the change is instant, and the fade that began earlier must not resume
    // when the node is active again.
    toggle->Setvalue(false);
    toggle->GetNode().SetActive(true);
    Frames(10);
    EXPECT_EQ(toggle->activeSprite->GetAlpha(), 0);
}

TEST_F(UIToggleTest, DrivesObjectsTweensAndAnimators) {
    UIToggle* toggle = AddToggle("a", 0, true);
    Node *page = Node::Create("page", root), *hint = Node::Create("hint", root), *knob = Node::Create("knob", root);
    auto* objects = toggle->GetNode().Add<UIToggledObjects>();
    // The null entry has to be skipped.
    objects->activate = {page, nullptr};
    objects->deactivate = {hint};
    toggle->animator = AddAnimator(*knob, MakeSlide());
    QuadWidget* shade = AddQuad();
    auto* components = toggle->GetNode().Add<UIToggledComponents>();
    components->deactivate = {shade};
    auto* tween = Add<TweenPosition>();
    tween->to = {50, 0, 0};
    tween->SetEnabled(false);
    auto* trigger = toggle->GetNode().Add<UIPlayTween>();
    trigger->trigger = UIEnum::eTrigger::eOnActivate;
    trigger->tweenTarget = &tween->GetNode();
    Frames(2);
    EXPECT_FALSE(hint->Active() || shade->Enabled());
    // At the start the animator jumps to the end of the slide; two frames of playing would reach
    // about 4.
    EXPECT_EQ(XOf(*knob), 100);
    Frames(60);
    EXPECT_EQ(XOf(tween->GetNode()), 50);

    toggle->Setvalue(false);
    Frames(25);
    EXPECT_TRUE(hint->Active() && shade->Enabled() && !page->Active());
    // Switching off plays backward: half a second takes the knob from 100 to 50 and the tween from
    // 50 to 25.
    EXPECT_NEAR(XOf(*knob), 50, 3);
    EXPECT_NEAR(XOf(tween->GetNode()), 25, 3);
}

TEST_F(UIToggleTest, SavedOptionsRestoreTogglesBarsAndGroups) {
    UIToggle* check = AddToggle("opt");
    check->GetNode().Add<UISavedOption>();
    Node* choices = Node::Create("choices", root);
    UIToggle *a = AddToggle("a", 1, false, choices), *c = AddToggle("c", 1, false, choices);
    choices->Add<UISavedOption>();
    // Without a keyName the settings key contains the node's name. The value is stored before the
    // bar starts, which then picks it up.
    runtime::Settings::SetFloat("Wgt State: ProgressBar", 0.5f);
    auto* bar = Add<UIProgressBar>();
    bar->GetNode().Add<UISavedOption>();
    Frames();
    EXPECT_EQ(bar->Value(), 0.5f);
    bar->SetValue(0.25f);
    EXPECT_EQ(runtime::Settings::Float("Wgt State: ProgressBar"), 0.25f);

    runtime::Settings::SetText("language", "b");
    auto* list = Add<UIPopupList>();
    list->keepValue = true;
    // The node is inactive while the option is added, so the key name is in place when activation
    // loads the value.
    list->GetNode().SetActive(false);
    list->GetNode().Add<UISavedOption>()->keyName = "language";
    list->GetNode().SetActive(true);
    EXPECT_EQ(list->Value(), "b");
    list->SetValue("a");
    EXPECT_EQ(runtime::Settings::Text("language"), "a");

    check->Setvalue(true);
    EXPECT_EQ(runtime::Settings::Int("Wgt State: opt"), 1);
    // The silent change is not saved, so activating the node again brings back the stored 1.
    check->Set(false, false);
    check->GetNode().SetActive(false);
    check->GetNode().SetActive(true);
    EXPECT_TRUE(check->value());

    // Here the option sits on the parent and remembers which child is on, so c comes back after
    // the silent swap.
    c->Setvalue(true);
    choices->SetActive(false);
    c->Set(false, false);
    a->Set(true, false);
    choices->SetActive(true);
    EXPECT_TRUE(c->value());
    EXPECT_FALSE(a->value());
}

TEST_F(UIToggleTest, PlayAnimationTurnsRoundAnnouncesAndDeactivates) {
    for (const bool withAnimator : {false, true}) {
        SCOPED_TRACE(withAnimator);
        auto* play = Add<UIPlayAnimation>();
        Node& node = play->GetNode();
        if (withAnimator) {
            AddAnimator(node, MakeSlide());
        } else {
            node.Add<runtime::ClipPlayer>()->clip = MakeSlide();
        }
        play->ifDisabledOnPlay = UIEnum::eEnableCondition::eEnableThenPlay;
        play->disableWhenFinished = UIEnum::eDisableCondition::eDisableAfterReverse;
        EventDelegate::SetCallback(play->onFinished, [this](int32_t) { heard.push_back("finished"); });
        play->OnClick();
        Frames(5);
        EXPECT_EQ(XOf(node), 0);

        play->PlayForward();
        Frames(25);
        play->PlayReverse();
        Frames(10);
        // The forward play reached about 50 and turned round there; 10 frames take off 20.
        EXPECT_NEAR(XOf(node), 30, 3);
        Frames(20);
        EXPECT_FALSE(node.Active());
        // The forward play that was cut short is not announced.
        EXPECT_THAT(Heard(), ElementsAre("finished"));

        // Playing activates the hidden node again, and the end of a forward play does not hide it.
        // Playing forward once more at the end neither moves it nor announces a second finish.
        play->PlayForward();
        Frames(60);
        play->PlayForward();
        Frames(5);
        EXPECT_TRUE(node.Active());
        EXPECT_EQ(XOf(node), 100);
        EXPECT_THAT(Heard(), ElementsAre("finished"));

        play->onFinished.clear();
        play->resetOnPlay = true;
        play->PlayReverse();
        Frames(10);
        play->PlayForward();
        Frames(10);
        // The reverse play went from 100 to about 80. The reset then starts the forward play at 0,
        // so 10 frames give 20.
        EXPECT_NEAR(XOf(node), 20, 3) << "A play that starts over does not turn round.";
    }
}

TEST_F(UIToggleTest, APlayThatAFinishCallbackStartsIsNotHiddenByTheEndedOne) {
    auto* play = Add<UIPlayAnimation>();
    Node& node = play->GetNode();
    node.Add<runtime::ClipPlayer>()->clip = MakeSlide();
    play->disableWhenFinished = UIEnum::eDisableCondition::eDisableAfterForward;
    EventDelegate::SetCallback(play->onFinished, [&](int32_t) {
        heard.push_back("finished");
        // Starts over once. The play that has just ended must not hide the node while the new one
        // runs, which is halfway after 75 frames.
        if (heard.size() == 1) {
            play->Play(true, false);
        }
    });
    play->Play(true, false);
    Frames(75);
    EXPECT_TRUE(node.Active());
    EXPECT_NEAR(XOf(node), 50, 10);
    Frames(50);
    EXPECT_FALSE(node.Active());
    EXPECT_THAT(Heard(), ElementsAre("finished", "finished"));
}

TEST_F(UIToggleTest, ALoopingStateEndsOnlyWithoutLoopEnable) {
    auto* play = Add<UIPlayAnimation>();
    AddAnimator(play->GetNode(), MakeSlide(runtime::WrapMode::Loop));
    EventDelegate::SetCallback(play->onFinished, [this](int32_t) { heard.push_back("finished"); });
    play->loopEnable = true;
    play->Play(true, false);
    // 80 frames cover more than one and a half passes, and with loopEnable none of them counts as
    // an end.
    Frames(80);
    EXPECT_THAT(Heard(), IsEmpty());
    play->loopEnable = false;
    play->Play(true, false);
    Frames(60);
    EXPECT_THAT(Heard(), ElementsAre("finished"));
}

TEST_F(UIToggleTest, AGroupOfTweensFollowsTheToggle) {
    UIToggle* toggle = AddToggle("a");
    auto* outer = Add<TweenPosition>();
    auto* inner = Add<TweenPosition>(&outer->GetNode());
    for (TweenPosition* tween : {outer, inner}) {
        tween->to = {50, 0, 0};
        tween->tweenGroup = 2;
        tween->SetEnabled(false);
    }
    // The toggle names the outer tween alone; the inner one follows because it lies below that
    // node and shares tweenGroup 2.
    toggle->tween = outer;
    Frames(2);
    toggle->Setvalue(true);
    Frames(25);
    EXPECT_NEAR(XOf(outer->GetNode()), 25, 3);
    EXPECT_NEAR(XOf(inner->GetNode()), 25, 3);
    toggle->instantTween = true;
    toggle->Setvalue(false);
    Frames();
    EXPECT_EQ(std::pair(XOf(outer->GetNode()), XOf(inner->GetNode())), std::pair(0.0f, 0.0f));
}

TEST_F(UIToggleTest, APressTriggerPlaysForwardWhileTheFingerIsOnTheNode) {
    Node& button = *AddTarget();
    Node& knob = *Node::Create("knob", root);
    auto* play = button.Add<UIPlayAnimation>();
    play->trigger = UIEnum::eTrigger::eOnPress;
    play->target = knob.Add<runtime::ClipPlayer>();
    play->target->clip = MakeSlide();
    Frames();
    Touch(Phase::Began, {});
    Frames(25);
    EXPECT_NEAR(XOf(knob), 50, 4);
    Touch(Phase::Moved, {200, 0});
    Frames(10);
    // Leaving the node with the finger down plays backward from 50 to 30, and returning plays
    // forward to 50 again.
    EXPECT_NEAR(XOf(knob), 30, 4);
    Touch(Phase::Moved, {});
    Frames(10);
    EXPECT_NEAR(XOf(knob), 50, 6);
    Touch(Phase::Ended, {});
    Frames(60);
    EXPECT_EQ(XOf(knob), 0);

    play->trigger = UIEnum::eTrigger::eOnDoubleClick;
    Tap();
    // A single tap must not start the slide; the second one, five frames later, completes the
    // double click.
    Frames(5);
    EXPECT_EQ(XOf(knob), 0);
    Tap();
    Frames(60);
    EXPECT_EQ(XOf(knob), 100);
}

}  // namespace
