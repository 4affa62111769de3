#include "host/util/Global.h"
#include "kernel/app/IntervalTimer.h"
#include "kernel/data/GF.h"
#include "runtime/core/Scope.h"
#include "tests/support/UIFixture.h"
#include "ui/core/image/UISprite.h"
#include "ui/text/UILabel.h"
#include "ui/widgets/bar/MyProgressBar.h"
#include "ui/widgets/bar/MyUIIrregularSlider.h"

namespace {

using namespace LightQz;
using namespace ZUroz;

/// Each test runs for sprites that show the value by their width, and for filled ones.
class ValueBarTest : public UIFixture, public testing::WithParamInterface<bool> {
protected:
    ValueBarTest() { Pass(1); }

    UISprite* AddLayer() {
        auto* sprite = Add<UISprite>();
        sprite->Setwidth(1000);
        sprite->SetSpriteType(GetParam() ? UIEnum::eUISpriteType::eFilled : UIEnum::eUISpriteType::eSimple);
        return sprite;
    }
    MyUISlider* AddSlider(int32_t direction, double value, double max) {
        auto* bar = Add<MyUISlider>();
        bar->m_FG = first;
        bar->m_lblText = label;
        bar->m_Dir = direction;
        bar->F_SetValue(value, max);
        Pass(1);
        return bar;
    }
    MyUIIrregularSlider* AddStagedBar() {
        auto* bar = Add<MyUIIrregularSlider>();
        bar->firstBG = first;
        bar->secondBG = second;
        bar->m_lblText = label;
        bar->isNeedSecondBg = true;
        bar->SetStageNum({100, 1000}, {0.3, 0.3, 0.4}, 10000);
        return bar;
    }
    /// The visible part of the full length.
    static float Shown(const UISprite* layer) {
        return !layer->GetNode().Active() ? 0 : GetParam() ? layer->fillAmount() : layer->width() / 1000.0f;
    }
    static void Pass(double seconds) {
        for (int i = 0; i < std::lround(seconds / 0.02); ++i) {
            Frames();
            GF::NewFrame();
            IntervalTimer::Inst()->SingletonUpdate(0, 0.02f);
        }
    }

    const runtime::ScopedAssign<double> frameTime{GF::m_fCurFrameBeginTime, 0};
    const runtime::ScopedAssign<std::optional<double>> stopWatch{Global::stopWatch, 0.0};
    const runtime::ScopedAssign<runtime::Delegate<double()>> distance{IntervalTimer::getDistanceTime,
                                                                      [] { return 20.0; }};
    UISprite *first = AddLayer(), *second = AddLayer();
    UILabel* label = Add<UILabel>();
};

INSTANTIATE_TEST_SUITE_P(WidthOrFill, ValueBarTest, testing::Bool());

TEST_P(ValueBarTest, GrowsAndStartsAnEarlyChangeFromThePreviousTarget) {
    MyUISlider* bar = AddSlider(eUISlideGrowDir::Both, 0, 100);
    bar->effectTrans = &Add<UIWidget>(nullptr, {5, 0, 0})->Transform();
    EXPECT_EQ(Shown(first), 0);
    bar->F_SetValue(50, 100);
    EXPECT_EQ(label->text(), "50/100");
    Pass(0.4);
    EXPECT_NEAR(Shown(first), 0.25f, 0.03f);
    EXPECT_NEAR(bar->effectTrans->LocalPosition().x, 255, 30);
    bar->F_SetValue(50, 100);
    EXPECT_NEAR(Shown(first), 0.25f, 0.03f) << "The same value again changes nothing.";
    bar->F_SetValue(250, 100);
    EXPECT_EQ(Shown(first), 0.5f);
    Pass(1);
    EXPECT_EQ(Shown(first), 1);
}

TEST_P(ValueBarTest, TheEffectNodeReachesTheEndOfTheBarAfterALongFrame) {
    MyUISlider* bar = AddSlider(eUISlideGrowDir::Both, 0, 100);
    bar->effectTrans = &Add<UIWidget>(nullptr, {5, 0, 0})->Transform();
    Frames(1, 0.5);
    bar->F_SetValue(50, 100);
    Pass(1);
    EXPECT_NEAR(bar->effectTrans->LocalPosition().x, 505, 1);
}

TEST_P(ValueBarTest, ALargerMaximumFillsUpAndGrowsAgain) {
    MyUISlider* bar = AddSlider(eUISlideGrowDir::Forward, 0, 100);
    bar->F_SetValue(100, 200);
    Pass(0.36);
    EXPECT_GT(Shown(first), 0.8f);
    Pass(0.2);
    EXPECT_LT(Shown(first), 0.25f);
    Pass(0.5);
    EXPECT_EQ(Shown(first), 0.5f);

    bar->F_SetValue(900, 300);
    Pass(1);
    EXPECT_EQ(Shown(first), 1);
    bar->F_SetValue(75, 300);
    EXPECT_EQ(Shown(first), 0.25f);
    Pass(1);
    EXPECT_EQ(Shown(first), 0.25f);

    bar->m_GrowTime = 0;
    bar->F_SetValue(300, 400);
    Pass(0.1);
    EXPECT_EQ(Shown(first), 0.75f);
}

TEST_P(ValueBarTest, AnImmediateValueOrDestructionEndsTheGrowth) {
    MyUISlider* bar = AddSlider(eUISlideGrowDir::Both, 1, 8);
    bar->progressType = eUISlideShowType::Percentage;
    bar->decimalDigits = 2;
    bar->F_SetValue(7, 8);
    Pass(0.2);
    bar->F_SetValueEx(1, 8);
    Pass(1);
    EXPECT_EQ(Shown(first), 0.125f);
    EXPECT_EQ(label->text(), "12%");

    bar->F_SetValue(3, 8);
    EXPECT_EQ(label->text(), "38%");
    runtime::Destroy(&bar->GetNode());
    Pass(1);
    EXPECT_EQ(Shown(first), GetParam() ? 0.125f : 0.375f);  // The width tween belongs to the sprite.
}

TEST_P(ValueBarTest, AutoClearEmptiesOnlyAFullWidth) {
    MyUISlider* bar = AddSlider(eUISlideGrowDir::Both, 1, 2);
    bar->isAutoClear = true;
    bar->F_SetValue(3, 2);
    Pass(1);
    EXPECT_NEAR(Shown(first), GetParam() ? 1 : 0, 0.003f);
}

TEST_P(ValueBarTest, StagesShareTheBar) {
    MyUIIrregularSlider* bar = AddStagedBar();
    for (const auto& [value, part] : {std::pair{50, 0.15f}, {550, 0.45f}, {5500, 0.8f}, {20000, 1}}) {
        EXPECT_FLOAT_EQ(bar->GetCurChangeVal(value), part);
    }
    bar->F_SetValueEx(50, 500);
    EXPECT_NEAR(Shown(first), 0.15f, 0.002f);
    EXPECT_NEAR(Shown(second), 0.3f, 0.002f);
    EXPECT_EQ(second->Transform().LocalPosition().x, 149);
    EXPECT_EQ(label->text(), "550/10000");
    bar->isNeedSecondBg = false;
    bar->F_SetValueEx(50, 500);
    EXPECT_EQ(Shown(second), 0);
}

TEST_P(ValueBarTest, TheLayersGrowInTurnAndThenTheValuesAreTakenOver) {
    MyUIIrregularSlider* bar = AddStagedBar();
    bar->F_SetValueEx(0, 0);
    bar->F_SetValue(50, 500);
    Pass(0.3);
    EXPECT_GT(Shown(first), 0.04f);
    EXPECT_EQ(Shown(second), 0);
    EXPECT_EQ(label->text(), "0/10000");
    Pass(2);
    EXPECT_NEAR(Shown(second), 0.3f, 0.002f);
    EXPECT_EQ(second->Transform().LocalPosition().x, 149);
    EXPECT_EQ(label->text(), "550/10000");

    bar->F_SetValue(100, 500);
    Pass(2);
    EXPECT_EQ(bar->m_CurVal, 100);
    EXPECT_EQ(second->Transform().LocalPosition().x, 299);
}

TEST_P(ValueBarTest, AStagedBarKeepsUpWithValuesThatArriveWhileItGrows) {
    MyUIIrregularSlider* bar = AddStagedBar();
    bar->F_SetValueEx(0, 0);
    for (int value = 10; value <= 100; value += 10) {
        bar->F_SetValue(value, 0);
        Pass(0.1);
    }
    EXPECT_GT(Shown(first), GetParam() ? 0 : 0.26f);
    EXPECT_EQ(bar->m_CurVal, 90);
    Pass(1);
    EXPECT_EQ(bar->m_CurVal, 100);
}

using MyProgressBarTest = UIFixture;

TEST_F(MyProgressBarTest, MovesTheClipRegion) {
    auto* clip = Add<UIPanel>();
    clip->SetbaseClipRegion({0, 0, 400, 20});
    auto* bar = clip->GetNode().Add<MyProgressBar>();
    bar->m_lblText = Add<UILabel>();
    bar->F_Set(30, 120);
    EXPECT_EQ(clip->clipOffset().x, -300);
    EXPECT_EQ(bar->m_lblText->text(), "30/120");
    bar->F_Set(500, 120);
    EXPECT_EQ(clip->clipOffset().x, 0);
}

}  // namespace
