#include "runtime/platform/Settings.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <string>

#include "runtime/core/Log.h"
#include "runtime/platform/Files.h"
#include "tests/support/DiskFaults.h"
#include "tests/support/KilledProcess.h"

namespace runtime {
namespace {

class SettingsTest : public testing::Test {
protected:
    void SetUp() override {
        Settings::Clear();
        Settings::Reset();
        Files::Delete(file_);
    }
    const std::string file_ = Files::PersistentFolder() + "/settings";
};

TEST_F(SettingsTest, KeepsEachKindBetweenStarts) {
    const std::string bytes("\0\n=\xFF;\"", 6);
    Settings::SetText(bytes, bytes);
    Settings::SetText("", "empty key");
    Settings::SetText("empty", "");
    Settings::SetInt("count", -7);
    Settings::SetFloat("volume", 0.1f);
    Settings::SetText("gone", "x");
    Settings::Delete("gone");
    for (int start = 0; start < 2; ++start) {
        EXPECT_EQ(Settings::Text(bytes), bytes);
        EXPECT_EQ(Settings::Text(""), "empty key");
        EXPECT_TRUE(Settings::Has("empty"));
        EXPECT_EQ(Settings::Text("empty", "other"), "");
        EXPECT_EQ(Settings::Int("count"), -7);
        EXPECT_EQ(Settings::Float("volume"), 0.1f);
        EXPECT_FALSE(Settings::Has("gone"));
        EXPECT_EQ(Settings::Text("count", "no text"), "no text");
        Settings::Reset();
    }
    Settings::Clear();
    Settings::SetInt("new", 1);
    Settings::Reset();
    EXPECT_FALSE(Settings::Has("count"));
    EXPECT_EQ(Settings::Int("new"), 1);
}

TEST_F(SettingsTest, TornTailLosesNothingOlderAndNothingNewer) {
    const Log::Capture log;
    Settings::SetText("old", "1");
    Settings::SetText("torn", "2");
    const std::string whole = Files::ReadText(file_);
    for (std::size_t cut = 1; cut < whole.size() / 2; ++cut) {
        Files::WriteText(file_, whole.substr(0, whole.size() - cut));
        Settings::Reset();
        EXPECT_EQ(Settings::Text("old"), "1");
        EXPECT_FALSE(Settings::Has("torn"));
        Settings::SetText("new", "3");
        Settings::Reset();
        EXPECT_EQ(Settings::Text("old") + Settings::Text("new"), "13");
    }
    // Zeros in place of the end, and a flipped bit in a value in front of good records.
    std::string damaged = whole + std::string(20, '\0');
    damaged.at(damaged.find("old1") + 3) ^= 1;
    Files::WriteText(file_, damaged);
    Settings::Reset();
    EXPECT_FALSE(Settings::Has("old"));
    EXPECT_EQ(Settings::Text("torn"), "2");
    EXPECT_TRUE(log.Contains("Damaged"));
}

TEST_F(SettingsTest, AReadThatFailsLosesNeitherTheFileNorTheChangesUntilTheNextOne) {
    for (const std::string& target : {std::string("/proc/self/mem"), file_}) {
        for (const char* key : {"kept", "changed", "deleted"}) {
            Settings::SetText(key, "old");
        }
        Settings::Reset();
        {
            const UnreadableFile fault(file_, target);
            EXPECT_EQ(Settings::Text("kept", "unknown"), "unknown");
            Settings::SetText("changed", "new");
            Settings::Delete("deleted");
            EXPECT_EQ(Settings::Text("changed"), "new");
        }
        for (int start = 0; start < 2; ++start) {
            EXPECT_EQ(Settings::Text("kept") + Settings::Text("changed"), "oldnew");
            EXPECT_FALSE(Settings::Has("deleted"));
            Settings::Reset();
        }
    }
}

TEST_F(SettingsTest, TwoClientsKeepEachOthersChanges) {
    Settings::SetText("removed", "x");
    const auto change = [](const std::string& client) {
        for (int i = 0; i < 50; ++i) {
            Settings::SetInt(client + std::to_string(i), i);
        }
    };
    const pid_t other = fork();
    if (other == 0) {
        Settings::Delete("removed");
        change("theirs");
        _exit(0);
    }
    change("mine");
    waitpid(other, nullptr, 0);
    Settings::SetText("last", "1");
    for (int start = 0; start < 2; ++start) {
        for (int i = 0; i < 50; ++i) {
            EXPECT_EQ(Settings::Int("mine" + std::to_string(i), -1), i);
            EXPECT_EQ(Settings::Int("theirs" + std::to_string(i), -1), i);
        }
        EXPECT_EQ(Settings::Text("last"), "1");
        EXPECT_FALSE(Settings::Has("removed"));
        Settings::Reset();
    }
}

TEST_F(SettingsTest, StaysSmallAndSurvivesTheLossOfItsFile) {
    Settings::SetText("kept", "yes");
    for (int i = 0; i < 400; ++i) {
        Settings::SetText("changing", std::string(1000, static_cast<char>('a' + i % 26)));
    }
    EXPECT_LT(Files::Size(file_), 100'000);
    Files::Delete(file_);
    Settings::SetInt("number", -1);
    Settings::Reset();
    EXPECT_EQ(Settings::Text("kept"), "yes");
    EXPECT_EQ(Settings::Int("number"), -1);
}

TEST_F(SettingsTest, KilledProcessLosesNoFinishedChange) {
    const std::string padding(20'000, 'x');  // makes the file be written anew now and then
    for (int round = 0; round < 40; ++round) {
        const int done = RunUntilKilled(std::chrono::microseconds(round * 57), [&](int i) {
            Settings::SetText("text", std::to_string(i) + padding);
            Settings::SetInt("number", i);
        });
        ASSERT_GE(done, 2);
        if (round % 2 == 0) {
            Settings::Reset();  // a new start, while in the other rounds a second client goes on
        }
        Settings::SetInt("round", round);
        const int number = Settings::Int("number");
        const int text = std::atoi(Settings::Text("text").c_str());
        ASSERT_TRUE(number == done - 1 || number == done) << number << " after " << done;
        ASSERT_TRUE(text == number || text == number + 1) << text << " with " << number;
    }
}

}  // namespace
}  // namespace runtime
