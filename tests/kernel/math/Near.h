/*
 * Gives the tests one tolerant comparison for any type made up only of floats, by viewing the
 * value as a plain float array.
 */
#pragma once

#include <gtest/gtest.h>

#include <array>
#include <bit>

#include "runtime/math/Matrix.h"

namespace LightQz {

/// Compares two vectors, quaternions or matrices with a small tolerance for each component.
template <class T>
testing::AssertionResult NearTo(const T& actual, const T& expected) {
    constexpr std::size_t kCount = sizeof(T) / sizeof(float);
    const auto numbers = [](const T& value) { return std::bit_cast<std::array<float, kCount>>(value); };
    for (std::size_t i = 0; i < kCount; ++i) {
        // The negated comparison makes NaN fail too, since it is never less than the tolerance.
        if (!(std::abs(numbers(actual)[i] - numbers(expected)[i]) < 0.0001f)) {
            return testing::AssertionFailure() << runtime::ToText(actual) << " is not " << runtime::ToText(expected);
        }
    }
    return testing::AssertionSuccess();
}
#define EXPECT_NEAR_TO(actual, expected) EXPECT_TRUE(NearTo(actual, expected))

}  // namespace LightQz
