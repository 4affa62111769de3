#include "runtime/graphics/Light.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/sound/AudioSource.h"
#include "tests/support/Allocations.h"
#include "tests/support/UIInputFixture.h"
#include "ui/controls/tween/AnimatedAlpha.h"
#include "ui/controls/tween/AnimatedColor.h"
#include "ui/controls/tween/AnimatedWidget.h"
#include "ui/controls/tween/SpringPosition.h"
#include "ui/controls/tween/TweenAlpha.h"
#include "ui/controls/tween/TweenColor.h"
#include "ui/controls/tween/TweenFOV.h"
#include "ui/controls/tween/TweenFill.h"
#include "ui/controls/tween/TweenHeight.h"
#include "ui/controls/tween/TweenOrthoSize.h"
#include "ui/controls/tween/TweenPosition.h"
#include "ui/controls/tween/TweenScale.h"
#include "ui/controls/tween/TweenTransform.h"
#include "ui/controls/tween/TweenVolume.h"
#include "ui/controls/tween/TweenWidth.h"
#include "ui/controls/tween/UIPlayTween.h"
#include "ui/core/image/UISprite.h"

namespace {

using namespace LightQz;
using Method = UIEnum::eUITweenerMethod;
using Style = UIEnum::eUITweenerStyle;

class TweenTest : public UIInputFixture {
protected:
    /// Adds a tween that waits to move the node from x = 0 to 1 in one second.
    TweenPosition* AddSlide(int group = 0) {
        auto* tween = node->Add<TweenPosition>();
        tween->SetEnabled(false);
        tween->to = {1, 0, 0};
        tween->tweenGroup = group;
        return tween;
    }
    float X() const { return node->Transform().LocalPosition().x; }
    EventCallback CountFinish() {
        return [this](int32_t) { ++finishes; };
    }

    runtime::Node* node = AddTarget();
    int finishes = 0;
};

TEST_F(TweenTest, EasingMethodsAndCurves) {
    const struct {
        Method method;
        bool steeper;
        float at, expected;
    } cases[] = {
        {Method::eLinear, false, 7, 1},
        {Method::eEaseIn, false, 0.5f, 0.29289f},
        {Method::eEaseIn, true, 0.5f, 0.08579f},
        {Method::eEaseOut, false, 0.5f, 0.70711f},
        {Method::eEaseOut, true, 0.5f, 0.91421f},
        {Method::eEaseInOut, false, 0.25f, 0.09085f},
        {Method::eEaseInOut, true, 0.25f, 0.01651f},
        {Method::eBounceIn, false, 0.2f, 0.30274f},
        {Method::eBounceIn, false, 0.8f, 0.94f},
        {Method::eBounceOut, false, 0.5f, 0.23437f},
    };
    TweenPosition* tween = AddSlide();
    for (const auto& [method, steeper, at, expected] : cases) {
        tween->method = method;
        tween->steeperCurves = steeper;
        tween->Sample(at, false);
        EXPECT_NEAR(X(), expected, 1e-4) << static_cast<int>(method);
    }

    tween->method = Method::eLinear;
    tween->SetanimationCurve(runtime::AnimationCurve::Linear(0, 0, 1, 4));
    runtime::Node* clone = runtime::Clone(node);
    clone->Get<TweenPosition>()->Sample(0.5f, false);
    EXPECT_FLOAT_EQ(clone->Transform().LocalPosition().x, 2);
}

TEST_F(TweenTest, StylesHandleTheEnds) {
    const struct {
        Style style;
        std::vector<float> positions;
    } cases[] = {
        {Style::eOnce, {0.3f, 0.6f, 0.9f, 1, 1}},
        {Style::eLoop, {0.3f, 0.6f, 0.9f, 0.2f, 0.5f}},
        {Style::ePingPong, {0.3f, 0.6f, 0.9f, 0.8f, 0.5f, 0.2f, 0.1f, 0.4f}},
    };
    for (const auto& [style, positions] : cases) {
        TweenPosition* tween = AddSlide();
        tween->style = style;
        tween->SetOnFinished(CountFinish());
        tween->SetEnabled(true);
        for (const float position : positions) {
            Frames(1, 0.3);
            EXPECT_NEAR(X(), position, 1e-4);
        }
        EXPECT_EQ(tween->Enabled(), style != Style::eOnce);
        runtime::Destroy(tween);
    }
    EXPECT_EQ(finishes, 1);

    TweenPosition* loop = AddSlide();
    loop->style = Style::eLoop;
    loop->PlayReverse();
    Frames(10, 0.3);
    EXPECT_EQ(X(), 0);
    loop->PlayForward();
    Frames(1, 0.3);
    EXPECT_GT(X(), 0.25f);
}

TEST_F(TweenTest, DelayAndTimeScale) {
    TweenAlpha* unscaled = TweenAlpha::Begin(*node, 0.1f, 0, 0.5f);
    TweenPosition* scaled = AddSlide();
    scaled->PlayForward();
    Frames(2, 0.03);
    scaled->useFixedUpdate = true;
    scaled->ResetToBeginning();
    runtime::Time::SetScale(0);
    Frames(20);
    EXPECT_EQ(unscaled->value(), 1);
    Frames(20);
    EXPECT_EQ(unscaled->value(), 0);
    EXPECT_EQ(X(), 0);
    runtime::Time::SetScale(1);
    Frames(60);
    EXPECT_EQ(X(), 1);
}

TEST_F(TweenTest, BeginReusesOnlyItsOwnTweenAndMayBeCalledFromItsFinish) {
    TweenPosition* own = AddSlide();
    TweenPosition* tween = TweenPosition::Begin(*node, 0, {5, 0, 0});
    EXPECT_NE(tween, own);
    EXPECT_EQ(X(), 5);
    EXPECT_FALSE(tween->Enabled());

    EXPECT_EQ(TweenPosition::Begin(*node, 0.1f, {}), tween);
    const auto again = [&](int32_t) {
        EXPECT_EQ(UITweener::current, tween);
        TweenPosition::Begin(*node, 0.5f, {9, 0, 0})->SetOnFinished(CountFinish());
    };
    EventDelegate::AddCallShot(tween->onFinished, again, {}, true);
    Frames(10);
    EXPECT_EQ(finishes, 0);
    Frames(30);
    EXPECT_EQ(std::pair(finishes, X()), std::pair(1, 9.0f));
}

TEST_F(TweenTest, ATweenWithoutDurationJumpsToTheEndOfItsDirection) {
    TweenPosition* tween = AddSlide();
    auto* player = node->Add<UIPlayTween>();
    player->ifDisabledOnPlay = UIEnum::eEnableCondition::eEnableThenPlay;
    player->disableWhenFinished = UIEnum::eDisableCondition::eDisableAfterReverse;
    const auto xAfter = [&](float duration, bool forward) {
        tween->duration = duration;
        player->Play(forward);
        Frames();
        return X();
    };
    for (const bool forward : {true, false, true}) {
        EXPECT_EQ(xAfter(0, forward), forward ? 1 : 0);
        EXPECT_EQ(node->Active(), forward);
        EXPECT_NEAR(xAfter(1, !forward), forward ? 1 : 0, 0.1f);
    }

    xAfter(0, true);
    tween->style = Style::ePingPong;
    tween->PlayForward();
    for (int i = 0; i < 5; ++i) {
        Frames();
        EXPECT_EQ(X(), 1);
    }
}

TEST_F(TweenTest, KindsFindTheirTargets) {
    auto* widget = node->Get<UIWidget>();
    runtime::Node* group = WgtTools::AddChildStepLayer(root);
    node->SetParent(group, runtime::Keep::Local);
    node->SetActive(false);
    TweenAlpha::Begin(*group, 0, 0.5f);  // There is nothing to fade yet.
    TweenColor::Begin(*group, 0, runtime::kBlack);
    node->SetActive(true);
    TweenColor::Begin(*group, 0, runtime::kWhite * 0.5f);
    TweenAlpha::Begin(*group, 0, 0.25f);
    EXPECT_EQ(widget->color(), (runtime::Color{0.5f, 0.5f, 0.5f, 0.25f}));

    TweenWidth::Begin(*widget, 1, 105)->Sample(0.5f, false);
    EXPECT_EQ(widget->width(), 102);
    node->Add<AnimatedWidget>()->height = 30.6f;
    Frames();
    EXPECT_EQ(widget->height(), 31);

    auto* light = Add<runtime::Light>();
    TweenColor::Begin(light->GetNode(), 0, runtime::kBlack);
    EXPECT_FALSE(light->Enabled());
    EXPECT_EQ(TweenColor::Begin(*runtime::Node::Create(), 0, runtime::kWhite)->value(), runtime::kBlack);

    light->Transform().SetLocalPosition({30, 0, 0});
    TweenTransform::BeginNoFrom(*node, 0.1f, &light->Transform())->parentWhenFinished = true;
    Frames(10);
    EXPECT_EQ(node->Parent(), &light->GetNode());
    EXPECT_NEAR(X(), 0, 1e-3);
}

TEST_F(TweenTest, TheVolumeTweenDisablesASourceThatItHasSilenced) {
    runtime::Node& speaker = *runtime::Node::Create("Speaker");
    EXPECT_FALSE(TweenVolume::Begin(speaker, 1, 0)->Enabled());
    EXPECT_TRUE(log.Contains("TweenVolume needs"));
    auto& source = *speaker.Add<runtime::AudioSource>();
    TweenVolume::Begin(speaker, 0.2f, 0);
    Frames(15);
    EXPECT_FALSE(source.Enabled());
    TweenVolume::Begin(speaker, 0.2f, 0.5f);
    Frames(15);
    EXPECT_TRUE(source.Enabled());
    EXPECT_FLOAT_EQ(source.volume, 0.5f);
}

TEST_F(TweenTest, AnAnchoredWidgetStaysWhereTheTweenMovedIt) {
    auto* widget = node->Get<UIWidget>();
    widget->SetAnchorTransform(&AddQuad()->Transform());
    Frames();
    TweenPosition::Begin(*node, 0, {40, 0, 0});
    widget->ResetAndUpdateAnchors();
    EXPECT_NEAR(X(), 40, 0.01f);
}

TEST_F(TweenTest, ASpringArrivesAndCanBeRestartedByItsListener) {
    SpringPosition::Begin(*node, {100, 0, 0}, 10)->onFinished = [&] {
        EXPECT_EQ(X(), 100);
        ++finishes;
        SpringPosition::Begin(*node, {-50, 0, 0}, 10);
    };
    Frames(60);
    EXPECT_EQ(std::pair(finishes, X()), std::pair(1, -50.0f));
    EXPECT_FALSE(node->Get<SpringPosition>()->Enabled());
}

TEST_F(TweenTest, ASpringArrivesWhereItsStepsAreTooSmallForAFloat) {
    node->Transform().SetLocalPosition({100000, 0, 0});
    SpringPosition::Begin(*node, {100000.05f, 0, 0}, 10)->onFinished = [&] { ++finishes; };
    Frames(60);
    EXPECT_EQ(std::pair(finishes, X()), std::pair(1, 100000.05f));
}

TEST_F(TweenTest, APlayTriggerPlaysItsGroupAndAnnouncesTheLastFinish) {
    AddSlide(2);
    TweenScale* otherGroup = TweenScale::Begin(*node, 0, {1, 1, 1});
    auto* fade = node->Add<TweenAlpha>();
    fade->SetEnabled(false);
    fade->tweenGroup = 2;
    fade->duration = 0.1f;
    auto* play = node->Add<UIPlayTween>();
    play->tweenGroup = 2;
    play->resetOnPlay = true;
    play->ifDisabledOnPlay = UIEnum::eEnableCondition::eEnableThenPlay;
    play->disableWhenFinished = UIEnum::eDisableCondition::eDisableAfterReverse;
    EventDelegate::SetCallback(play->onFinished, CountFinish());

    Tap();
    Frames(20);
    EXPECT_FALSE(otherGroup->Enabled());
    EXPECT_EQ(finishes, 0);
    play->Play(false);
    EXPECT_EQ(X(), 1) << "A reverse play begins at the far end.";
    Frames(60);
    EXPECT_EQ(std::pair(finishes, X()), std::pair(1, 0.0f));
    EXPECT_FALSE(node->Active());

    play->Play(true);
    Frames(60);
    EXPECT_EQ(std::pair(finishes, X()), std::pair(2, 1.0f));
    EXPECT_TRUE(node->Active());

    play->playDirection = UIEnum::eDirection::eToggle;
    Tap();
    Frames(60);
    EXPECT_EQ(X(), 0);
}

TEST_F(TweenTest, AHoverTriggerStaysActiveOverItsChildren) {
    TweenPosition* tween = AddSlide();
    node->Add<UIPlayTween>()->trigger = UIEnum::eTrigger::eOnHover;
    AddTarget({100, 0, 0}, 1, node);
    MoveMouse({});
    MoveMouse({100, 0});
    Frames(60);
    EXPECT_EQ(X(), 1);
    MoveMouse({300, 0});
    EXPECT_EQ(tween->direction(), UIEnum::eDirection::eReverse);
}

TEST_F(TweenTest, RunningTweensAllocateNothing) {
    TweenPosition::Begin(*node, 5, {100, 0, 0});
    TweenColor::Begin(*node, 5, runtime::kBlack);
    Frames(5);
    const Allocations allocations;
    Frames(5);
    EXPECT_EQ(allocations.Count(), 0);
}

TEST_F(TweenTest, AStoredDelegateCanNameAnOperationOfATween) {
    TweenPosition* tween = AddSlide();
    EventDelegate entry;
    entry.Set(tween, "PlayForward");
    EXPECT_TRUE(entry.Execute());
    Frames(15, 0.1);
    EXPECT_EQ(X(), 1);
}

TEST_F(TweenTest, TheOtherKindsReachTheirProperties) {
    TweenFOV::Begin(camera->GetNode(), 0, 30);
    TweenOrthoSize::Begin(camera->GetNode(), 0, 7);
    EXPECT_EQ(std::pair(camera->fieldOfView, camera->orthographicSize), std::pair(30.0f, 7.0f));

    auto* sprite = Add<UISprite>();
    TweenFill::Begin(sprite->GetNode(), 0, 0.25f);
    TweenHeight::Begin(*sprite, 0, 42);
    EXPECT_EQ(std::pair(sprite->fillAmount(), sprite->height()), std::pair(0.25f, 42));

    auto* picture = Add<runtime::SpriteRenderer>();
    TweenColor::Begin(picture->GetNode(), 0, runtime::kBlack);
    TweenAlpha::Begin(picture->GetNode(), 0, 0.5f);
    EXPECT_EQ(picture->Color(), (runtime::Color{0, 0, 0, 0.5f}));

    node->Add<AnimatedColor>()->color = runtime::kBlack;
    panel->GetNode().Add<AnimatedAlpha>()->alpha = 0.5f;
    Frames();
    EXPECT_EQ(node->Get<UIWidget>()->color(), runtime::kBlack);
    EXPECT_EQ(panel->GetAlpha(), 0.5f);
}

TEST_F(TweenTest, APressTriggerPlaysBackWhenTheFingerLeavesOrLifts) {
    AddSlide();
    node->Add<UIPlayTween>()->trigger = UIEnum::eTrigger::eOnPress;
    for (const runtime::Vec2 end : {runtime::Vec2{200, 0}, runtime::Vec2{}}) {
        Touch(Phase::Began, {});
        Frames(60);
        EXPECT_EQ(X(), 1);
        Touch(end == runtime::Vec2{} ? Phase::Ended : Phase::Moved, end);
        Frames(60);
        EXPECT_EQ(X(), 0);
        Touch(Phase::Ended, end);
        Pause();
    }
}

}  // namespace
