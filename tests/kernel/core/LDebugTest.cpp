#include "kernel/core/LDebug.h"

#include <gtest/gtest.h>

#include "runtime/core/Log.h"

namespace LightQz {
namespace {

TEST(LDebugTest, WritesLevelsAboveThePassLevel) {
    const struct {
        int passLevel, level;
        bool written;
    } cases[] = {{0, 0, false}, {0, -3, false}, {0, 1, true}, {0, 5, true},
                 {-1, 0, true}, {1, 1, false},  {1, 5, false}};
    const int before = LDebug::LogPassLevel();
    for (const auto& c : cases) {
        const runtime::Log::Capture log;
        LDebug::SetLogPassLevel(c.passLevel);
        LDebug::Log("a", {}, {}, c.level);
        LDebug::Warning("b", 1, true, c.level);
        LDebug::Error("c", "d");
        LDebug::SetLogPassLevel(before);

        const auto lines = log.Lines();
        ASSERT_EQ(lines.size(), c.written ? 3 : 1) << c.passLevel << " " << c.level;
        EXPECT_EQ(lines.back().text, "cd");
        if (c.written) {
            EXPECT_EQ(lines[0].text, "a");
            EXPECT_EQ(lines[1].text, "b1True");
        }
    }
}

}  // namespace
}  // namespace LightQz
