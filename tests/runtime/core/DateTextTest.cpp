/*
 * Formats a frozen moment in a zone eight hours ahead of UTC.
 */
#include "runtime/core/DateText.h"

#include <gtest/gtest.h>

#include "runtime/core/Clock.h"

namespace runtime {

TEST(DateText, FormatsTheTimeOfTheLocalZone) {
    Time::Freeze(0);
    Time::SetUtc(1709222709007, 8 * 60);  // 2024-02-29 16:05:09.007 UTC
    // 16:05:09 plus eight hours passes midnight, and in the leap year 2024 the day after 29
    // February is 1 March.
    EXPECT_EQ(FormatLocalTime("yyyyMMdd_HHmmss"), "20240301_000509");
    // hh counts to twelve, so midnight shows as 12. The fraction .007 is cut to the digits asked
    // for: 007, 0070, 0.
    EXPECT_EQ(FormatLocalTime("hh:mm:ss.fff ffff f"), "12:05:09.007 0070 0");
    Time::Thaw();
}

}  // namespace runtime
