#include "runtime/platform/Device.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <optional>

#include "runtime/core/Scope.h"
#include "runtime/platform/Settings.h"
#include "tests/support/DiskFaults.h"

namespace runtime {
namespace {

TEST(Device, TellsTheSystemsFactsAndKeepsItsId) {
    Device::Reset();
    const Device first = Device::Current();
    EXPECT_GT(first.processorCount, 0);
    EXPECT_GT(first.memoryMegabytes, 100);
    EXPECT_FALSE(first.processor.empty());
    EXPECT_TRUE(first.operatingSystem.starts_with("Linux "));
    EXPECT_EQ(first.uniqueId.size(), 32u);
    Device::Current().model = "Other";
    Device::Reset();
    EXPECT_EQ(Device::Current().model, first.model);
    EXPECT_EQ(Device::Current().uniqueId, first.uniqueId);
    {
        const UnreadableFile fault(Files::PersistentFolder() + "/settings");
        Settings::Reset();
        Device::Reset();
        EXPECT_NE(Device::Current().uniqueId, first.uniqueId);
    }
    Device::Reset();
    EXPECT_EQ(Device::Current().uniqueId, first.uniqueId);
}

TEST(Device, SpeaksTheLanguageOfTheLocale) {
    const auto set = [](const char* name, const char* value) {
        const char* before = std::getenv(name);
        const std::optional<std::string> old = before != nullptr ? std::optional<std::string>(before) : std::nullopt;
        ::setenv(name, value, 1);
        return ScopeExit([name, old] { old ? ::setenv(name, old->c_str(), 1) : ::unsetenv(name); });
    };
    const struct {
        const char *all, *messages, *lang, *expected;
    } cases[] = {
        {"", "", "ko_KR.UTF-8", "Korean"},
        {"", "th_TH", "ko_KR", "Thai"},
        {"zh_TW.UTF-8", "th_TH", "", "ChineseTraditional"},
        {"", "", "zh_CN", "ChineseSimplified"},
        {"", "", "it_IT@euro", "it"},
        {"C.UTF-8", "", "ko_KR", "ChineseSimplified"},
        {"", "", "", "ChineseSimplified"},
    };
    for (const auto& row : cases) {
        const auto all = set("LC_ALL", row.all), messages = set("LC_MESSAGES", row.messages),
                   lang = set("LANG", row.lang);
        Device::Reset();
        EXPECT_EQ(Device::Current().language, row.expected) << row.all << row.messages << row.lang;
    }
    Device::Reset();
}

}  // namespace
}  // namespace runtime
