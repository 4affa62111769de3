/*
 * Checks the values that curves and gradients give between, at and outside their keys. Curves are
 * asked with At, with or without a remembered segment, and edited by Add, Move and Remove, which
 * have to keep the keys sorted with one key for a time. Odd input such as empty curves, infinite
 * times and NaN has defined results, too.
 */
#include "runtime/animation/Curve.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "runtime/animation/Gradient.h"

namespace runtime {
namespace {

constexpr float kInfinity = std::numeric_limits<float>::infinity();

TEST(Curve, FollowsTheTangentsBetweenKeys) {
    EXPECT_EQ(AnimationCurve().At(3), 0);
    EXPECT_EQ(AnimationCurve({{2, 7}}).At(-1), 7);
    EXPECT_FLOAT_EQ(AnimationCurve::Linear(1, 10, 3, 20).At(1.5f), 12.5f);
    const AnimationCurve ease = AnimationCurve::EaseInOut(0, 0, 1, 1);
    EXPECT_FLOAT_EQ(ease.At(0.5f), 0.5f);
    // Flat tangents give 3t^2 - 2t^3, here 0.1875 - 0.03125.
    EXPECT_FLOAT_EQ(ease.At(0.25f), 0.15625f);

    // An infinite tangent on either side of a stretch makes it a step.
    for (const AnimationCurve& step :
         {AnimationCurve({{0, 1, 0, kInfinity}, {1, 5}}), AnimationCurve({{0, 1}, {1, 5, -kInfinity, 0}})}) {
        EXPECT_EQ(step.At(0.99f), 1);
        EXPECT_EQ(step.At(1), 5);
    }
}

TEST(Curve, WeightsBendTheStretch) {
    // Weights of a third are the plain curve.
    AnimationCurve plain({{0, 0, 0, 2}, {2, 3, -1, 0}});
    AnimationCurve weighted = plain;
    // Same time, value and tangent as before, so any difference could come only from the weight.
    weighted.Move(0, {0, 0, 0, 2, 0, 1.0f / 3, 2});
    for (float time = 0; time <= 2; time += 0.125f) {
        EXPECT_NEAR(weighted.At(time), plain.At(time), 1e-4f) << time;
    }
    // Flat tangents with full weight: nearly a step in the middle, still through the middle.
    const AnimationCurve full({{0, 0, 0, 0, 0, 1, 3}, {1, 1, 0, 0, 1, 0, 3}});
    EXPECT_NEAR(full.At(0.5f), 0.5f, 1e-3f);
    EXPECT_LT(full.At(0.3f), 0.05f);
    EXPECT_GT(full.At(0.7f), 0.95f);
}

TEST(Curve, WrapsOutsideTheKeys) {
    AnimationCurve curve = AnimationCurve::Linear(1, 0, 3, 20);
    // The keys span 1 to 3 with slope 10. Loop takes 0.5 to 2.5 and gives 15; PingPong mirrors it
    // at the first key to 1.5 and gives 5.
    struct Case {
        WrapMode mode;
        float early, late, muchLater;  // at 0.5, 3.5 and 6
    };
    for (const Case& expected :
         {Case{WrapMode::Default, 0, 20, 20}, Case{WrapMode::Once, 0, 20, 20}, Case{WrapMode::ClampForever, 0, 20, 20},
          Case{WrapMode::Loop, 15, 5, 10}, Case{WrapMode::PingPong, 5, 15, 10}}) {
        curve.before = curve.after = expected.mode;
        EXPECT_FLOAT_EQ(curve.At(0.5f), expected.early) << static_cast<int>(expected.mode);
        EXPECT_FLOAT_EQ(curve.At(3.5f), expected.late) << static_cast<int>(expected.mode);
        EXPECT_FLOAT_EQ(curve.At(6), expected.muchLater) << static_cast<int>(expected.mode);
        EXPECT_FLOAT_EQ(curve.At(3), 20);  // the last key is still itself
        EXPECT_TRUE(std::isfinite(curve.At(kInfinity)) && std::isfinite(curve.At(std::nanf(""))));

        // The span between these keys is infinite, so there is no lap to wrap by, and a time
        // behind the last key gives that key's value in each mode.
        AnimationCurve endless({{-kInfinity, 1}, {0, 2}});
        endless.before = endless.after = expected.mode;
        EXPECT_EQ(endless.At(5), 2);
    }
}

TEST(Curve, RemembersItsPlaceWithoutChangingTheValue) {
    AnimationCurve curve;
    for (int i = 0; i < 40; ++i) {
        curve.Add({static_cast<float>(i * i), static_cast<float>(i % 7), 0.1f, -0.1f});
    }
    // Carried from call to call as a hint where to look first. The times jump forwards, backwards
    // and past the last key at 1521, so an outdated hint must not matter.
    int32_t segment = 0;
    for (const float time : {0.0f, 0.5f, 3.0f, 700.0f, 2.0f, 1520.9f, 1521.0f, 5.0f, 2000.0f, 100.0f}) {
        EXPECT_EQ(curve.At(time, segment), curve.At(time)) << time;
    }
}

TEST(Curve, KeysStayInOrderWhileEdited) {
    // The constructor sorts the keys and drops the one whose time is NaN, which leaves times 0 and
    // 2. The key at 1 therefore lands at index 1.
    AnimationCurve curve({{2, 20}, {std::nanf(""), 1}, {0, 0}});
    EXPECT_EQ(curve.Add({1, 10}), 1);
    EXPECT_EQ(curve.Add({1, 99}), -1);
    EXPECT_EQ(curve.Add({std::nanf(""), 99}), -1);
    // Returns the new index: the key from time 0 now stands behind those at 1 and 2.
    EXPECT_EQ(curve.Move(0, {3, 30}), 2);
    EXPECT_EQ(curve.Move(0, {2, 11}), 0);  // taken: only the value changes
    const std::vector<CurveKey> keys{{1, 11}, {2, 20}, {3, 30}};
    EXPECT_EQ(curve.Keys(), keys);
    curve.Remove(1);
    EXPECT_EQ(curve.Keys().size(), 2u);
    EXPECT_THROW(curve.Remove(2), IndexError);
    EXPECT_THROW(curve.Move(-1, {}), IndexError);
}

TEST(Gradient, BlendsOrSteps) {
    Gradient gradient;
    EXPECT_EQ(gradient.At(0.3f), kWhite);
    // Given out of order on purpose. Before the first key at 0.5 its red holds, while alpha has
    // keys of its own and blends separately.
    gradient.SetColorKeys({{1, {0, 0, 1}}, {0.5f, {1, 0, 0}}});
    gradient.SetAlphaKeys({{0, 0}, {1, 1}});
    EXPECT_EQ(gradient.At(0.25f), (Color{1, 0, 0, 0.25f}));
    EXPECT_EQ(gradient.At(0.75f), (Color{0.5f, 0, 0.5f, 0.75f}));
    EXPECT_EQ(gradient.At(2), (Color{0, 0, 1, 1}));
    gradient.mode = Gradient::Mode::Fixed;
    // A fixed key counts up to and including its own time. At 0.5 the color is still red, but
    // alpha already takes the 1 of its next key.
    EXPECT_EQ(gradient.At(0.5f), (Color{1, 0, 0, 1}));
    EXPECT_EQ(gradient.At(0.51f), (Color{0, 0, 1, 1}));
    gradient.SetAlphaKeys(std::vector<Gradient::AlphaKey>(20));
    EXPECT_EQ(gradient.AlphaKeys().size(), Gradient::kMaxKeys);
}

}  // namespace
}  // namespace runtime
