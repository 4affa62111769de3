#include "ui/controls/button/UIButton.h"

#include "kernel/config/GlobalConfig.h"
#include "runtime/core/Scope.h"
#include "runtime/graphics/Light.h"
#include "runtime/physics/Collider.h"
#include "runtime/physics/Collider2D.h"
#include "tests/support/UIInputFixture.h"
#include "ui/controls/button/UIButtonActivate.h"
#include "ui/controls/button/UIButtonMessage.h"
#include "ui/controls/button/UIButtonOffset.h"
#include "ui/controls/button/UIButtonRotation.h"
#include "ui/controls/button/UIButtonScale.h"
#include "ui/controls/button/UIEventTrigger.h"
#include "ui/controls/button/UIForwardEvents.h"
#include "ui/controls/button/UIImageButton.h"
#include "ui/controls/tween/TweenScale.h"
#include "ui/core/image/UI2DSprite.h"
#include "ui/core/image/UIAtlas.h"
#include "ui/core/image/UISprite.h"
#include "ui/input/UIGlobaleEventManager.h"

namespace {

using namespace LightQz;
using runtime::Node;
using runtime::Vec2;
using runtime::Vec3;
using UIEnum::eState;

class UIButtonTest : public UIInputFixture {
protected:
    UIButtonTest() {
        button->tweenTarget = node;
        EventDelegate::SetCallback(button->onClick, [this](int32_t) { clicks += UIButton::current == button; });
    }
    ~UIButtonTest() override { UIGlobaleEventManager::s_onButtonPress.Clear(); }
    UISprite* AddSprite() {
        auto* atlas = Add<UIAtlas>();
        std::vector<UISpriteData> sprites(3);
        sprites[0].name = "up";
        sprites[1].name = "down";
        sprites[2].name = "off";
        atlas->SetspriteMaterial(material.Get());
        atlas->SetspriteList(sprites);
        return WgtTools::AddSprite(node, atlas, "up");
    }

    Node* node = AddTarget();
    UIWidget* widget = node->Get<UIWidget>();
    UIButton* button = node->Add<UIButton>();
    int clicks = 0;
};

TEST_F(UIButtonTest, ATapTintsAnnouncesAndClicks) {
    int announced = 0;
    UIGlobaleEventManager::s_onButtonPress.Add(
        [&](UIButton* pressed) { announced += pressed == button && clicks == 0 && UIButton::current == nullptr; });
    EventDelegate::AddCallShot(
        button->onClick, [&](int32_t) { button->OnClick(); }, {}, false);
    button->pressGray = true;
    Touch(Phase::Began, {});
    EXPECT_EQ(widget->color(), button->pressed);
    EXPECT_TRUE(widget->grayState());
    Touch(Phase::Ended, {});
    EXPECT_EQ(widget->color(), runtime::kWhite);
    EXPECT_EQ(std::pair(announced, clicks), std::pair(1, 1));

    Frames();
    MoveMouse({});
    EXPECT_EQ(widget->color(), button->hover);
    TypeKey(runtime::Key::Mouse0 + 1);
    EXPECT_EQ(clicks, 1);
}

TEST_F(UIButtonTest, AButtonThatIsSwitchedBeforeItIsShownKeepsItsColour) {
    Node* view = Node::Create("view", root);
    view->SetActive(false);
    QuadWidget* hidden = AddQuad(view);
    AddCollider(hidden->GetNode());
    hidden->Setcolor({0, 0, 1, 1});
    auto* hiddenButton = hidden->GetNode().Add<UIButton>();
    hiddenButton->tweenTarget = &hidden->GetNode();
    hiddenButton->SetIsEnabled(false);
    view->SetActive(true);
    Frames();
    EXPECT_EQ(hidden->color(), hiddenButton->disabledColor);
    hiddenButton->SetIsEnabled(true);
    EXPECT_EQ(hidden->color(), (runtime::Color{0, 0, 1, 1}));
}

TEST_F(UIButtonTest, DraggingOutReleasesTheLookAndGivesNoClick) {
    Touch(Phase::Began, {});
    Touch(Phase::Moved, {200, 0});
    EXPECT_EQ(button->state(), eState::eNormal);
    Touch(Phase::Moved, {});
    EXPECT_EQ(button->state(), eState::ePressed);
    Touch(Phase::Ended, {});
    EXPECT_EQ(clicks, 0);
}

TEST_F(UIButtonTest, WithoutQuickCollidersInUseTheRuntimeCollidersSwitchTheButton) {
    const runtime::ScopedAssign runtimeColliders(GlobalConfig::s_bUIUseSelfBoxCollider, false);
    Tap();
    EXPECT_EQ(clicks, 0);
    for (const runtime::Type* type :
         {&runtime::TypeOf<runtime::BoxCollider>(), &runtime::TypeOf<runtime::BoxCollider2D>()}) {
        auto* collider = static_cast<runtime::Switchable*>(node->Add(*type));
        clicks = 0;
        button->SetIsEnabled(false);
        EXPECT_FALSE(collider->Enabled());
        Tap();
        EXPECT_EQ(widget->color(), button->disabledColor);
        button->SetIsEnabled(true);
        Tap();
        EXPECT_EQ(clicks, 1);
        runtime::Destroy(collider);
    }
}

TEST_F(UIButtonTest, ADurationTweensTheColourAndDisablingEndsIt) {
    button->duration = 0.2f;
    button->pressed = runtime::kBlack;
    button->pressGray = true;
    Touch(Phase::Began, {});
    Frames(4);
    EXPECT_NEAR(widget->color().r, 0.5f, 0.01f);
    EXPECT_FALSE(widget->grayState());
    button->SetEnabled(false);
    Frames(2);
    EXPECT_EQ(widget->color(), runtime::kWhite);
}

TEST_F(UIButtonTest, ACallbackMayDestroyTheTweeningButton) {
    button->duration = 0.2f;
    node->Add<UIButtonScale>();
    MoveMouse({});
    EventDelegate::SetCallback(button->onClick, [&](int32_t) { runtime::Destroy(node); });
    EventDelegate::AddCallShot(
        button->onClick, [&](int32_t) { ++clicks; }, {}, true);
    Tap();
    Pause();
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(UIButton::current, nullptr);
    EXPECT_TRUE(log.Lines().empty());
}

TEST_F(UIButtonTest, SpritesFollowTheState) {
    UISprite* sprite = AddSprite();
    button->tweenTarget = &sprite->GetNode();
    button->pressedSprite = "down";
    button->disabledSprite = "off";
    for (const auto& [state, name] :
         {std::pair(eState::ePressed, "down"), {eState::eHover, "up"}, {eState::eDisabled, "off"}}) {
        button->SetState(state, true);
        EXPECT_EQ(sprite->spriteName(), name);
    }
    button->SetnormalSprite("down");
    EXPECT_EQ(sprite->spriteName(), "off");
    button->SetState(eState::eNormal, true);
    EXPECT_EQ(sprite->spriteName(), "down");
    button->SetdefaultColor(runtime::kBlack);
    EXPECT_EQ(sprite->color(), runtime::kBlack);
}

TEST_F(UIButtonTest, AnImageButtonShowsOnlySpritesOfItsAtlas) {
    UISprite* sprite = AddSprite();
    node->Add<runtime::BoxCollider>();
    auto* image = node->Add<UIImageButton>();
    image->normalSprite = "missing";
    image->pressedSprite = "down";
    image->disabledSprite = "off";
    Tap();
    EXPECT_EQ(sprite->spriteName(), "down");
    image->SetisEnabled(false);
    EXPECT_EQ(sprite->spriteName(), "off");
}

TEST_F(UIButtonTest, AShortTapPlaysTheWholeScaleEffect) {
    node->Add<UIButtonScale>()->pressed = {2, 2, 2};
    Tap();
    float largest = 0;
    for (int i = 0; i < 25; ++i) {
        Frames();
        largest = std::max(largest, node->Transform().LocalScale().x);
    }
    EXPECT_NEAR(largest, 2, 0.01f);
    EXPECT_EQ(node->Transform().LocalScale(), (Vec3{1, 1, 1}));
}

TEST_F(UIButtonTest, AClickedButtonKeepsItsHoverScaleUntilThePointerLeaves) {
    node->Add<UIButtonScale>()->hover = {1.5f, 1.5f, 1.5f};
    const auto xAfter = [this](const std::function<void()>& script) {
        MoveMouse({});
        TypeKey(runtime::Key::Mouse0);
        Frames(30);
        EXPECT_EQ(node->Transform().LocalScale().x, 1.5f);
        script();
        MoveMouse({300, 0});
        Frames(30);
        return node->Transform().LocalScale().x;
    };
    EXPECT_EQ(xAfter([] {}), 1);
    EXPECT_EQ(xAfter([this] { node->Transform().SetLocalScale({3, 3, 3}); }), 3);
    EXPECT_EQ(xAfter([this] { TweenScale::Begin(*node, 0.1f, {4, 4, 4}); }), 4);
}

TEST_F(UIButtonTest, OffsetAndRotationLeaveTheRestPoseWhilePressed) {
    node->Add<UIButtonOffset>();
    auto* rotation = node->Add<UIButtonRotation>();
    rotation->pressed = {0, 0, 30};
    Touch(Phase::Began, {});
    Pause();
    EXPECT_EQ(node->Transform().LocalPosition(), (Vec3{2, -2, 0}));
    EXPECT_NEAR(node->Transform().LocalEuler().z, 30, 0.01f);
    rotation->SetEnabled(false);
    EXPECT_EQ(node->Transform().LocalRotation(), runtime::kNoRotation);
    Touch(Phase::Ended, {});
    Pause();
    EXPECT_EQ(node->Transform().LocalPosition(), Vec3{});

    // A finger that slides off the button and back leaves it without the look of a hovered one.
    node->Get<UIButtonOffset>()->hover = {5, 0, 0};
    for (const auto& [phase, x] :
         {std::pair{Phase::Began, 0.f}, {Phase::Moved, 200.f}, {Phase::Moved, 0.f}, {Phase::Ended, 0.f}}) {
        Touch(phase, {x, 0});
    }
    Pause();
    EXPECT_EQ(node->Transform().LocalPosition(), Vec3{});
}

TEST_F(UIButtonTest, SmallEffectsPassTheClickOn) {
    Node* other = AddTarget({300, 0, 0});
    Node* child = AddTarget({}, 0, other);
    int otherClicks = 0, childClicks = 0;
    EventDelegate::SetCallback(other->Add<UIEventTrigger>()->onClick, [&](int32_t) { ++otherClicks; });
    EventDelegate::SetCallback(child->Add<UIEventTrigger>()->onClick, [&](int32_t) { ++childClicks; });

    auto* forward = node->Add<UIForwardEvents>();
    forward->target = other;
    forward->onClick = true;
    auto* message = node->Add<UIButtonMessage>();
    message->target = other;
    message->functionName = "OnClick";
    message->includeChildren = true;
    message->trigger = UIEnum::eUIButtonMessageTrigger::eOnPress;
    auto* activate = node->Add<UIButtonActivate>();
    activate->target = child;
    activate->state = false;
    Tap();
    EXPECT_EQ(std::pair(otherClicks, childClicks), std::pair(2, 1));
    EXPECT_FALSE(child->Active());

    forward->target = node;
    node->Send("OnClick");
    EXPECT_EQ(clicks, 3) << "A forwarding cycle ends after one round.";
}

TEST_F(UIButtonTest, A2DSpriteFollowsTheStateAndSetsTheSize) {
    runtime::Texture2D* texture = runtime::Make<runtime::Texture2D>(64, 64);
    const auto cut = [texture](runtime::Rect area) { return runtime::Make<runtime::Sprite>(texture, area, Vec2{}); };
    runtime::Sprite *up = cut({0, 0, 16, 8}), *down = cut({0, 0, 32, 32}), *other = cut({0, 0, 20, 20});
    auto* picture = Add<UI2DSprite>();
    picture->Setsprite2D(up);
    button->tweenTarget = &picture->GetNode();
    button->pressedSprite2D = down;
    button->pixelSnap = true;
    Touch(Phase::Began, {});
    EXPECT_EQ(picture->sprite2D(), down);
    EXPECT_EQ(picture->GetLocalSize(), (Vec2{32, 32}));
    EXPECT_EQ(button->normalSprite2D(), up);
    button->SetnormalSprite2D(other);
    EXPECT_EQ(picture->sprite2D(), down);
    Touch(Phase::Ended, {});
    EXPECT_EQ(picture->sprite2D(), other);
}

TEST_F(UIButtonTest, ATintedLightReturnsToItsOwnColour) {
    auto* light = Add<runtime::Light>();
    light->color = {0, 1, 0, 1};
    auto* tint = AddTarget({200, 0, 0})->Add<UIButtonColor>();
    tint->tweenTarget = &light->GetNode();
    tint->duration = 1;
    tint->SetState(eState::ePressed, true);
    EXPECT_EQ(light->color, tint->pressed);
    tint->SetdefaultColor(runtime::kBlack);
    tint->ResetDefaultColor();
    tint->SetEnabled(false);
    EXPECT_EQ(light->color, (runtime::Color{0, 1, 0, 1}));
}

}  // namespace
