/*
 * Checks animation driven by curves: rescaling one curve, retiming a clip whose curves share their
 * key times, a bezier tween, and a follower of a panel's centre. The tests fill the components'
 * data directly, run the calculation or some frames, and compare the outcome. KeysOf flattens a
 * curve to triples, so that one equality covers all its keys.
 */
#include <gmock/gmock.h>

#include "runtime/animation/Animator.h"
#include "runtime/core/Errors.h"
#include "tests/support/UIFixture.h"
#include "ui/widgets/animation/AutoPanelCenterPosition.h"
#include "ui/widgets/animation/MyUIAnimationGroup.h"
#include "ui/widgets/animation/TweenBezier.h"

namespace {

using namespace ZUroz;
using runtime::AnimationCurve;
using runtime::Vec3;

using CurveAnimationTest = UIFixture;

/// Returns the time, the value and the out tangent of each key.
std::vector<Vec3> KeysOf(const AnimationCurve& curve) {
    std::vector<Vec3> keys;
    for (const runtime::CurveKey& key : curve.Keys()) {
        keys.push_back({key.time, key.value, key.outTangent});
    }
    return keys;
}

TEST_F(CurveAnimationTest, AWholeCurveIsRescaled) {
    const AnimationCurve rising({{0, 1, 1, 1}, {1, 2, 1, 1}});
    const AnimationCurve hump({{0, 1, 4, 4}, {1, 2}, {2, 1}});
    const struct {
        // The temporary curve of the last case is bound to this reference by brace initialization,
        // so it lives as long as the array.
        const AnimationCurve& source;
        bool isFixTime, isFixSpeed;
        std::vector<Vec3> expected;
    } cases[] = {
        {rising, false, true, {{0, 10, 1}, {3, 13, 1}}},
        {rising, false, false, {{0, 10, 1}, {3, 13, 1}}},
        {rising, true, false, {{0, 10, 3}, {1, 13, 3}}},
        {rising, true, true, {}},
        {hump, false, true, {{0, 1, 4}, {2, 3, 0}, {4, 1, 0}}},
        {hump, false, false, {{0, 1, 10}, {2, 6, 0}, {4, 1, 0}}},
        {hump, true, false, {{0, 1, 20}, {1, 6, 0}, {2, 1, 0}}},
        {AnimationCurve(), true, false, {}},
    };
    for (const auto& [source, isFixTime, isFixSpeed, expected] : cases) {
        MyUIAnimationItemStruct item;
        item.isAllScale = true;
        item.AdjustAnimType();
        item.curves = source;
        // Where the ends differ, the curve is mapped onto 10 to 13, so the rise of 1 in `rising`
        // becomes 3. `hump` starts and ends at 1 and uses the factors 2 for time and 5 for value
        // instead: its peak (1, 2) moves to (2, 6), and the tangent 4 becomes 4 * 5 / 2 = 10. A
        // fixed speed keeps the tangent, so the peak reaches 3.
        item.scaleData = {10, 13, isFixTime, 2, isFixSpeed, 5};
        item.ReCalcTargetCurve(nullptr);
        EXPECT_EQ(KeysOf(item.GetTargetCurve()), expected) << isFixTime << isFixSpeed;
    }
}

TEST_F(CurveAnimationTest, TheStandardCurveTimesTheOtherCurvesOfItsClip) {
    auto* group = Add<MyUIAnimationGroup>();
    MyUIAnimation& animation = group->m_animations.emplace_back();
    animation.animationName = "gain";
    MyUIAnimationStruct& state = animation.m_animator.emplace_back();
    state.clipName = "grow";
    state.animator = group->GetNode().Add<runtime::Animator>();
    for (const char* property : {"mWidth", "mHeight", "mDepth"}) {
        MyUIAnimationItemStruct& item = state.items.emplace_back();
        item.propertyName = property;
        // The size already counts the new item, so the third gets the unknown type and ends up
        // without a binding.
        item.typeName = state.items.size() < 3 ? "LightQz.CommonSystem.UICommon.UI.UISprite,NativeEngine" : "Unknown";
        item.isPartExtend = true;
        item.AdjustAnimType();
        item.curves = AnimationCurve({{0, 0}, {1, 10}, {2, 20}, {3, 20}});
    }
    state.items[0].partExtendData.sections = {{.extendKey = 1, .valTo = 99}, {.extendKey = 1, .speedScale = 0.5f}};

    // The last section is flat, so it cannot take longer.
    group->SetUIAnimExtendData(
        "gain", "grow", "", "mHeight",
        {true, {{.extendKey = 2, .valTo = 50, .isFixSpeed = true}, {.extendKey = 3, .valTo = 60, .isFixSpeed = true}}});
    const auto& bindings = state.clip->Bindings();
    ASSERT_EQ(bindings.size(), 2u);
    // The times come from mHeight: going from 10 to 50 at its old speed of 10 takes 4 seconds, so
    // the third key moves from 2 to 5. The width keeps its own values, with the first section
    // halved: 0, 5, 15, 15.
    EXPECT_EQ(KeysOf(bindings[0].curve), (std::vector<Vec3>{{0, 0, 0}, {1, 5, 0}, {5, 15, 0}, {6, 15, 0}}));
    EXPECT_EQ(KeysOf(bindings[1].curve), (std::vector<Vec3>{{0, 0, 0}, {1, 10, 0}, {5, 50, 0}, {6, 60, 0}}));
    EXPECT_EQ(state.animator->Controller(), state.overrideControl.Get());

    // The height curve now has one key fewer than the width curve that is to set the times.
    state.items[1].curves.Remove(0);
    EXPECT_THROW(group->SetUIAnimExtendData("gain", "grow", "", "mWidth", {}), runtime::IndexError);
}

TEST_F(CurveAnimationTest, ABezierTweenBendsTowardsItsControlPoint) {
    auto* tween = Add<TweenBezier>();
    tween->controlPoint = {100, 100, 0};
    tween->to = {200, 0, 0};
    tween->Sample(0.5f, false);
    // Halfway the weights are 1/4, 1/2 and 1/4, so x is 100 / 2 + 200 / 4 = 100 and y is 100 / 2 =
    // 50.
    EXPECT_EQ(tween->Transform().LocalPosition(), (Vec3{100, 50, 0}));
    Frames(60);
    EXPECT_EQ(tween->value(), tween->to);
}

TEST_F(CurveAnimationTest, AFollowerMovesOnlyWhenThePanelsCentreDoes) {
    auto* clipped = Add<LightQz::UIPanel>();
    runtime::Transform& follower = Add<AutoPanelCenterPosition>(&clipped->GetNode())->Transform();
    clipped->SetbaseClipRegion({10, 20, 100, 100});
    clipped->SetclipOffset({1, 2});
    Frames();
    EXPECT_EQ(follower.LocalPosition(), (Vec3{11, 22, 0}));
    // The reset shows whether the follower is written again: the next region has another size but
    // the same centre.
    follower.SetLocalPosition({});
    clipped->SetbaseClipRegion({10, 20, 300, 300});
    Frames();
    EXPECT_EQ(follower.LocalPosition(), Vec3{});
}

}  // namespace
