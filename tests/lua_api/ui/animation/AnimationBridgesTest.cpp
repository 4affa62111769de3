/*
 * Plays tweens, sprite animations, animators and animated widgets from Lua, and sets up tab bars
 * and value bars the same way. A test binds its components under small ids, sends script calls
 * through the bridges, lets some frames pass and then compares the C++ objects, the log or the
 * recorded callbacks. A frame counts as 0.02 seconds unless a test passes another time, and the
 * expected positions are worked out from that.
 */
#include <gmock/gmock.h>

#include "lua_api/engine/model/ModelSinMotion.h"
#include "lua_api/engine/model/MyRenderItem.h"
#include "runtime/animation/Animator.h"
#include "runtime/graphics/Renderer.h"
#include "tests/support/WidgetBridgeFixture.h"
#include "ui/controls/animation/UISpriteAnimation.h"
#include "ui/controls/button/UIButton.h"
#include "ui/controls/play/UIPlayAnimation.h"
#include "ui/controls/tween/TweenColor.h"
#include "ui/controls/tween/TweenPosition.h"
#include "ui/core/image/UISprite.h"
#include "ui/widgets/animation/MyUIAnimationGroup.h"
#include "ui/widgets/bar/MyUIIrregularSlider.h"
#include "ui/widgets/button/MyUITab.h"

namespace {

using namespace LightQz;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class AnimationBridgesTest : public WidgetBridgeFixture {
protected:
    // The flush comes after the frames, so callbacks raised while something plays are included.
    // With no frames, just the calls made by the code itself are returned.
    std::vector<std::string> EventsOf(const std::string& code, int frames = 0) {
        lua.Run(code);
        Frames(frames);
        return lua.Flush();
    }
    /// The animator's state "slide" moves its node from x = 0 to 100 in one second.
    static runtime::Animator* AddSlide(runtime::Node& node) {
        auto* clip = runtime::Make<runtime::AnimationClip>();
        // The empty path stands for the animator's own node. At 100 units per second, half the
        // clip gives x = 50 and ten frames give 20.
        clip->SetCurve("", runtime::TypeOf<runtime::Transform>(), "m_LocalPosition.x",
                       runtime::AnimationCurve::Linear(0, 0, 1, 100));
        auto* controller = runtime::Make<runtime::AnimatorController>();
        controller->layers = {{{{"slide", clip, 1, {}, {}}}, 1}};
        auto* animator = node.Add<runtime::Animator>();
        animator->SetController(controller);
        return animator;
    }
};

TEST_F(AnimationBridgesTest, ATweenPlaysAndKeepsItsFirstCallbackId) {
    auto* tween = Bind<TweenPosition>(1);
    lua.Run("T, P = UI.UITweenerBridge, UI.TweenPositionBridge");
    // The start value is copied from the current position, so SetPosition has to come first.
    lua.Run("P.SetPosition(h, 1, 1, 2, 3); T.SetStartToCurrentValue(h, 1); P.SetTo(h, 1, 50, 0, 0)");
    EXPECT_EQ(lua.Eval<float>("P.GetFrom(h, 1).y"), 2);
    // Six frames take 0.12 seconds and outlast the duration of 0.05. The second handler has no
    // effect while callback 5 is set.
    EXPECT_THAT(EventsOf("T.durationSet(h, 1, 0.05); T.AddEventHandler(h, 1, 5); T.AddEventHandler(h, 1, 9)", 6),
                ElementsAre("LuaCallBackMgr.CallEventCallbackDic(1) int0=5"));
    EXPECT_EQ(lua.Eval<float>("P.GetValue(h, 1).x"), 50);
    // Once the handler is removed, callback 9 is accepted. Playing with false runs back to the
    // start value, (1, 2, 3).
    EXPECT_THAT(EventsOf("T.RemoveEventHandler(h, 1); T.AddEventHandler(h, 1, 9); T.Play(h, 1, false)", 6),
                ElementsAre("LuaCallBackMgr.CallEventCallbackDic(1) int0=9"));
    EXPECT_EQ(tween->value(), (runtime::Vec3{1, 2, 3}));
    lua.Run("T.tweenStyleSet(h, 1, 7)");
    EXPECT_EQ(static_cast<int>(tween->style), 7);
    // Id 1 holds a TweenPosition, so the bridge of another tween type refuses it and names the
    // type it wanted.
    EXPECT_THAT(lua.ErrorOf("UI.TweenScaleBridge.GetFrom(h, 1)"), HasSubstr("TweenScale"));
    EXPECT_THAT(lua.ErrorOf("UI.TweenScaleBridge.SetEndToCurrentValue(h, 1)"), HasSubstr("TweenScale"));

    auto* sprite = Add<UISprite>(instance);
    // The tween goes on the sprite's own node, because that sprite is what it colors.
    Bind(2, *sprite->GetNode().Add<TweenColor>());
    lua.Run("C = UI.TweenColorBridge; C.SetSelfColor(h, 2, {1, 0, 0, 1}); C.SetColorTo(h, 2, {0, 0.5, 0, 1})");
    EXPECT_EQ(sprite->color(), (runtime::Color{1, 0, 0, 1}));
    EXPECT_EQ(lua.Eval<runtime::Color>("C.GetColorTo(h, 2)").g, 0.5f);
}

TEST_F(AnimationBridgesTest, AScriptComposesTheFramesOfASpriteAnimation) {
    auto* sprite = instance->Add<UISprite>();
    Bind(1, *instance->Add<UISpriteAnimation>());
    lua.Run("A = UI.UISpriteAnimationBridge; A.useClientData(h, 1, true); A.RebuildSpriteList(h, 1)");
    EXPECT_TRUE(log.Contains("没有设置图集前缀名称"));
    // Frame names are the prefix and the index, filled up with zeros to three digits: 9 gives
    // fx009, while 1000 is longer and stays whole.
    lua.Run(R"(A.clientSpritePrefix(h, 1, "fx"); A.clientLoopStartIndex(h, 1, 9); A.clientLoopEndIndex(h, 1, 1000)
               A.clientLoopIndexDigit(h, 1, 3); A.framesPerSecondSet(h, 1, 50))");
    // Changing the settings does not build the frames; that takes RebuildSpriteList.
    EXPECT_EQ(lua.Eval<int>("A.frames(h, 1)"), 0);
    lua.Run("A.RebuildSpriteList(h, 1); A.Pause(h, 1); A.ResetToBeginning(h, 0)");
    EXPECT_EQ(sprite->spriteName(), "fx009");
    // The indices 9 to 1000 give 992 frames, so position 990 shows fx999. At 50 frames per second,
    // a step of 0.03 is enough for one advance but not for two.
    lua.Run("A.frameIndexSet(h, 1, A.frames(h, 1) - 2)");
    Frames(1, 0.03);
    EXPECT_EQ(sprite->spriteName(), "fx1000");
    // In Lua 12 / 0 is infinity, which has to end in an error rather than an endless list of
    // frames.
    for (const char* field : {"clientLoopIndexDigit", "clientLoopEndIndex"}) {
        EXPECT_NE(lua.ErrorOf("A." + std::string(field) + "(h, 1, 12 / 0); A.RebuildSpriteList(h, 1)"), "") << field;
    }

    lua.Run("A.ResetToBeginning(-5, 1)");
    EXPECT_TRUE(log.Contains("can not find TemplateBinder"));
    // Case is ignored, since by character code 'a' comes after 'B'. A nil sorts before an empty
    // string, and two nils are equal.
    EXPECT_TRUE(lua.Eval<bool>("A.StrCompAB('a', 'B') < 0 and A.StrCompAB(nil, '') < 0 and A.StrCompAB() == 0"));
}

TEST_F(AnimationBridgesTest, AScriptSteersAnAnimator) {
    auto* player = Bind<UIPlayAnimation>(1);
    lua.Run("A = UI.UIPlayAnimationBridge");
    EXPECT_NE(lua.ErrorOf("A.StopAnim(h, 1)"), "");
    player->animator = AddSlide(player->GetNode());
    lua.Run("A.StopAnim(h, 1); A.SetAnimProgress(h, 1, 'slide', 0, 0.5)");
    // The animator is stopped, so a whole second more must not move it from the halfway point.
    player->animator->Step(1);
    EXPECT_NEAR(player->Transform().LocalPosition().x, 50, 0.01f);
    // At normal speed the clip would need a second, but ten frames last 0.2. The 10 given to
    // ResumeAnim lets it end in time to report.
    EXPECT_THAT(EventsOf(R"(A.ResumeAnim(h, 1, 10); A.SetClipName(h, 1, "slide"); A.AddEventHandler(h, 1, 3)
                            A.PlayForward(h, 1))",
                         10),
                ElementsAre("LuaCallBackMgr.CallEventCallbackDic(1) int0=3"));

    Bind<UISprite>(2);
    // Id 2 has the wrong type and id 3 has no binding. Both calls are logged with different
    // messages and raise no error.
    lua.Run("A.SetResetOnPlay(h, 1, true); A.SetResetOnPlay(h, 2, true); A.SetResetOnPlay(h, 3, true)");
    EXPECT_TRUE(player->resetOnPlay);
    EXPECT_TRUE(log.Contains(";ComponentId：2对应的物体为不为空，但是转为UIPlayAnimation失败"));
    EXPECT_TRUE(log.Contains(";ComponentId：3对应的物体为空"));
}

TEST_F(AnimationBridgesTest, AGroupTakesItsScaleAndPlaysByName) {
    auto* group = Bind<ZUroz::MyUIAnimationGroup>(1);
    group->m_animations = {{"open", {{}}}};
    // This reference points into the vectors of the group, so nothing may be added to them while
    // it is in use.
    ZUroz::MyUIAnimationStruct& state = group->m_animations[0].m_animator.at(0);
    state.animator = AddSlide(group->GetNode());
    // Starting with the animator off makes it visible whether PlayUIAnim has turned it on.
    state.animator->SetEnabled(false);
    state.clipName = "slide";
    // SetUIAnimScaleData finds this item by its empty path and the property x, so the item has to
    // exist before the script runs.
    state.items.emplace_back().propertyName = "x";
    lua.Run(R"(G = UI.MyUIAnimationGroupBridge
               G.SetUIAnimScaleData(h, 1, "open", "slide", "", "x", 1, 2, 3, 4, true, false)
               G.PlayUIAnim(h, 1, "unknown"); G.PlayUIAnim(h, 9, "open"))");
    const ZUroz::MyUIAnimationItemScaleData& data = state.items[0].scaleData;
    EXPECT_EQ(std::tuple(data.valFrom, data.valTo, data.timeScale, data.speedScale, data.isFixTime, data.isFixSpeed),
              std::tuple(1, 2, 3, 4, true, false));
    EXPECT_FALSE(state.animator->Enabled());
    EventsOf("G.PlayUIAnim(h, 1, 'open')", 10);
    EXPECT_NEAR(group->Transform().LocalPosition().x, 20, 0.01f);
}

TEST_F(AnimationBridgesTest, AModelBobsWhileItIsEnabled) {
    auto* motion = Bind<luaBridge::ModelSinMotion>(1);
    motion->Transform().SetLocalPosition({1, 10, 3});
    motion->amplitude = 2;
    motion->period = 0.4f;
    // Five frames are 0.1 seconds, a quarter of the period of 0.4, so successive calls land on a
    // peak, the middle or a trough: 12, 10, 8.
    const auto heightAfter = [&](const std::string& code) {
        EventsOf("M = UI.MotionSinModelBridge;" + code, 5);
        return runtime::RoundToInt(motion->Transform().LocalPosition().y);
    };
    EXPECT_EQ(heightAfter(""), 12);
    // Enabling a motion that already runs does not restart it, or the height would be 12 again.
    EXPECT_EQ(heightAfter("M.SetModelMotionEnabled(h, 1, true)"), 10);
    EXPECT_EQ(heightAfter("M.SetModelMotionEnabled(h, 9, false)"), 8);
    EXPECT_EQ(heightAfter("M.SetModelMotionEnabled(h, 1, false)"), 8);
    // After a pause the motion starts over around the original height of 10, not around the 8 at
    // which it stopped.
    EXPECT_EQ(heightAfter("M.SetModelMotionEnabled(h, 1, true)"), 12);
    motion->period = 0;
    EXPECT_EQ(heightAfter(""), 0);
}

TEST_F(AnimationBridgesTest, ARenderItemFadesOnlyItsOwnMaterial) {
    auto* item = Bind<luaBridge::MyRenderItem>(1);
    EXPECT_NE(lua.ErrorOf("UI.MyRenderItemBridge.SetAlpha(h, 1, 0.5)"), "");
    item->render = item->GetNode().Add<runtime::SpriteRenderer>();
    // The shared material is fetched before the alpha changes, to show later that it kept its own.
    runtime::Material* shared = item->render->SharedMaterial();
    lua.Run("UI.MyRenderItemBridge.SetAlpha(h, 1, 0.5); UI.MyRenderItemBridge.SetAlpha(h, 9, 0)");
    EXPECT_EQ(item->render->OwnMaterial()->Color(), (runtime::Color{1, 1, 1, 0.5f}));
    EXPECT_EQ(shared->Color().a, 1);
}

TEST_F(AnimationBridgesTest, AScriptBuildsATabBar) {
    const auto* tab = Bind<ZUroz::MyUITab>(1);
    Bind<UIButton>(2);
    Bind<UIButton>(3);
    const runtime::Node& first = Bind<UIWidget>(4)->GetNode();
    Bind<UIWidget>(5);
    // Index -1 appends. Buttons 2 and 3 are paired with the contents 4 and 5 by their position in
    // the lists.
    lua.Run(R"(T = UI.MyUITabBridge
               for i = 2, 3 do T.SetTab(h, 1, h, i, -1); T.SetTabContent(h, 1, h, i + 2, -1) end
               T.SetSelectHandler(h, 1, 8))");
    // Tab positions count from zero, so the second button is 1. Component 4 is a content and not a
    // tab, which gives -1.
    EXPECT_EQ(lua.Eval<int>("T.GetTabIndex(h, 1, h, 3)"), 1);
    EXPECT_EQ(lua.Eval<int>("T.GetTabIndex(h, 1, h, 4)"), -1);
    EXPECT_THAT(EventsOf("T.SetSelectIndex(h, 1, 1, false)"),
                ElementsAre("LuaCallBackMgr.CallTabSelectHandlerDic(1) int0=8 int1=1"));
    EXPECT_FALSE(first.Active());
    // Selecting the tab that is already selected reports nothing.
    EXPECT_THAT(EventsOf("T.SetSelectIndex(h, 1, 1, false); T.ResetNoClick(h, 1)"), IsEmpty());

    EXPECT_THAT(lua.ErrorOf("T.SetTab(h, 1, h, 2, 2)"), HasSubstr("no entry 2"));
    // Id 9 has no binding, so this empties the first content entry instead of raising an error.
    lua.Run("T.SetTabContent(h, 1, h, 9, 0)");
    EXPECT_FALSE(tab->contents.at(0));
    // Component 4 is not a UIButton, so the call fails, yet the list has grown by one entry, as
    // the size shows.
    EXPECT_NE(lua.ErrorOf("T.SetTab(h, 1, h, 4, -1)"), "");
    EXPECT_EQ(tab->buttons.size(), 3u);
}

TEST_F(AnimationBridgesTest, AScriptSetsValueBars) {
    auto* bar = Bind<ZUroz::MyUISlider>(1);
    bar->m_FG = Add<UISprite>(instance);
    // The size of 200 is the full length, so a value of 1 out of 4 leaves a quarter of it, 50.
    lua.Run("S = UI.MyUISliderBridge; S.SetFgSize(h, 1, 200, 10); S.DoF_SetValueEx(h, 1, 1, 4)");
    EXPECT_EQ(lua.Eval<float>("S.GetFgSize(h, 1).x"), 50);
    lua.Run("S.DoF_ClearInfo(h, 1)");
    EXPECT_EQ(lua.Eval<double>("S.GetMaxVal(h, 1)"), 0);

    auto* staged = Bind<ZUroz::MyUIIrregularSlider>(2);
    staged->firstBG = Add<UISprite>(instance);
    // The first stage ends at 10 and has a share of 0.5 in the length of 100. A value of 10 fills
    // that stage, hence a width of 50.
    lua.Run(
        "I = UI.MyUIIrregularSliderBridge; I.SetStageNum(h, 2, {10}, {0.5, 0.5}, 100); I.F_SetValueEx(h, 2, 10, 0)");
    EXPECT_EQ(staged->firstBG->width(), 50);
    EXPECT_EQ(lua.Eval<double>("I.GetCurValue(h, 2)"), 10);
    EXPECT_NE(lua.ErrorOf("I.SetStageNum(h, 2, nil, {}, 100)"), "");
}

}  // namespace
