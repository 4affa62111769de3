/*
 * Pins down the number helpers at their edges: conversion to integers, rounding, text in both
 * directions, and random ranges. Most cases sit just beside a limit or a half, where a simpler
 * formula would give another result. The expected texts are exact, so a change in digits or
 * exponent style shows up here.
 */
#include "runtime/core/Numbers.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "runtime/core/Random.h"

namespace runtime {
namespace {

constexpr double kInfinity = std::numeric_limits<double>::infinity();

TEST(NumbersTest, ConversionsSaturate) {
    EXPECT_EQ(ToInt(-1.9), -1);
    EXPECT_EQ(ToInt(NAN), 0);
    EXPECT_EQ(ToInt(3e9), INT32_MAX);
    EXPECT_EQ(ToInt(-kInfinity), INT32_MIN);
    EXPECT_EQ(ToUInt(3e9), 3000000000u);
    EXPECT_EQ(ToUInt(-5), 0u);
    // 2^63 is one more than the largest int64_t, so it saturates, while -2^63 is exactly the
    // smallest.
    EXPECT_EQ(ToInt64(0x1p63), INT64_MAX);
    EXPECT_EQ(ToInt64(-0x1p63), INT64_MIN);
    EXPECT_EQ(ToInt64(0x1p62), int64_t{1} << 62);
}

TEST(NumbersTest, RoundsHalvesAsNamed) {
    // The last value is the float just below 0.5. Adding 0.5f to it rounds to 1, so taking the
    // floor of that sum would give 1 instead of 0.
    const float from[] = {0.5f, 1.5f, 2.5f, -0.5f, -1.5f, -2.5f, 2.4f, 0.49999997f};
    // Halves go to the even neighbour in the first list and towards positive infinity in the
    // second: -1.5 gives -2 and -1.
    const int even[] = {0, 2, 2, 0, -2, -2, 2, 0}, up[] = {1, 2, 3, 0, -1, -2, 2, 0};
    for (std::size_t i = 0; i < std::size(from); ++i) {
        EXPECT_EQ(RoundToInt(from[i]), even[i]) << from[i];
        EXPECT_EQ(RoundHalfUp(from[i]), up[i]) << from[i];
    }
}

TEST(NumbersTest, GeneralText) {
    // Floats get up to seven significant digits and change to an exponent from 1E+07 on. 1234567.5
    // still fits as 1234568, and negative zero loses its sign.
    const std::pair<float, const char*> floats[] = {{0.1f, "0.1"},
                                                    {1e20f, "1E+20"},
                                                    {-2.5e-10f, "-2.5E-10"},
                                                    {1 / 3.0f, "0.3333333"},
                                                    {1234567.5f, "1234568"},
                                                    {12345678, "1.234568E+07"},
                                                    {0.00001f, "0.00001"},
                                                    {9999999.5f, "1E+07"},
                                                    {-0.0f, "0"},
                                                    {100, "100"},
                                                    {NAN, "NaN"},
                                                    {-INFINITY, "-Infinity"}};
    for (const auto& [value, text] : floats) {
        EXPECT_EQ(ToText(value), text);
    }
    EXPECT_EQ(ToText(static_cast<double>(0.1f)), "0.100000001490116");
    // Fifteen digits are the limit for a double: 1e14 has just that many, 1e15 has one more.
    EXPECT_EQ(ToText(1e14), "100000000000000");
    EXPECT_EQ(ToText(1e15), "1E+15");
}

TEST(NumbersTest, FixedTextRoundsAsPeopleDo) {
    EXPECT_EQ(ToFixed(0.125, 2), "0.13");
    // 1.005f and, below, 2.675 are stored slightly under the half, yet they are rounded up as
    // their written form suggests.
    EXPECT_EQ(ToFixed(1.005f, 2), "1.01");
    EXPECT_EQ(ToFixed(2.675, 2), "2.68");
    EXPECT_EQ(ToFixed(99.995, 2), "100.00");
    EXPECT_EQ(ToFixed(0.04, 1), "0.0");
    EXPECT_EQ(ToFixed(0.05, 1), "0.1");
    // A result that rounds to zero carries no minus sign.
    EXPECT_EQ(ToFixed(-0.004, 2), "0.00");
    // Negative halves move away from zero here, unlike in RoundHalfUp().
    EXPECT_EQ(ToFixed(-12.5, 0), "-13");
    EXPECT_EQ(ToFixed(0.004, 2), "0.00");
    EXPECT_EQ(ToFixed(1e-9, 2), "0.00");
}

TEST(NumbersTest, ParsesWholeTextsOnly) {
    EXPECT_EQ(ParseInt(" +12\n"), 12);
    // One above the largest int32_t gives no value, whereas a float that is too large becomes
    // infinity.
    EXPECT_EQ(ParseInt("2147483648"), std::nullopt);
    EXPECT_EQ(ParseUInt("-1"), std::nullopt);
    for (const char* text : {"", " ", "12a", "1 2", "+-1", "+", "0x10", "1,5"}) {
        EXPECT_EQ(ParseInt(text), std::nullopt) << text;
        EXPECT_EQ(ParseFloat(text), std::nullopt) << text;
    }
    EXPECT_EQ(ParseFloat("1.5E+2"), 150.0f);
    EXPECT_EQ(ParseFloat("1e99"), std::numeric_limits<float>::infinity());
    EXPECT_EQ(ParseDouble("-1e-999"), 0.0);
    EXPECT_EQ(ParseFloat(ToText(0.3f)), 0.3f);
    EXPECT_TRUE(std::isnan(*ParseFloat("NaN")));
    EXPECT_EQ(ParseDouble("-Infinity"), -kInfinity);
}

TEST(RandomTest, RepeatsItsSeedAndKeepsItsRanges) {
    Random::Seed(42);
    const float first = Random::Next();
    int32_t seen = 0;
    for (int i = 0; i < 1000; ++i) {
        const float real = Random::Range(-2.0f, 3.0f);
        EXPECT_TRUE(real >= -2 && real <= 3);
        const int32_t whole = Random::Range(-1, 2);
        ASSERT_TRUE(whole >= -1 && whole < 2);
        // The values -1, 0 and 1 set the bits 1, 2 and 4, so 7 means that each of them came up.
        seen |= 1 << (whole + 1);
    }
    EXPECT_EQ(seen, 7);
    // An empty range gives its start.
    EXPECT_EQ(Random::Range(5, 5), 5);
    // The width of this range does not fit an int32_t, so it must not be computed in one.
    Random::Range(INT32_MIN, INT32_MAX);
    Random::Seed(42);
    EXPECT_EQ(Random::Next(), first);
}

}  // namespace
}  // namespace runtime
