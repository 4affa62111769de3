/*
 * Checks a key-value store kept as a text file with one tab-separated record per line, where the
 * last record of a key wins. Writes append, and the thousandth overwrite rewrites the file with
 * one line per key. The tests compare the raw file with what is read back after the in-memory
 * state is dropped, and repeat this with a full disk, a second process and a killed one. The rule
 * throughout is that a value once stored survives all of these.
 */
#include "host/config/SettingBridge.h"

#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>

#include "tests/support/DiskFaults.h"
#include "tests/support/HostFixture.h"
#include "tests/support/KilledProcess.h"

namespace luaBridge {
namespace {

using runtime::Files;

class SettingBridgeTest : public HostFixture {
protected:
    // Counts line ends, so a last record without its newline is not included.
    auto Lines() const { return std::ranges::count(Files::ReadText(file), '\n'); }

    const std::string file = writable + "/tavtg.a";
};

TEST_F(SettingBridgeTest, AppendsOneRecordPerWriteAndRefusesSeparators) {
    EXPECT_EQ(SettingBridge::ReadValue("a"), "");
    EXPECT_FALSE(Files::Exists(file));
    // A carriage return is allowed in a value; just the tab and the newline would break the record
    // format.
    SettingBridge::SetValue("a", "1\r");
    SettingBridge::SetValue("a", "2\r");
    SettingBridge::SetValue("a\t", "\n");
    SettingBridge::SetValue("a", "3\n");
    EXPECT_EQ(Files::ReadText(file), "a\t1\r\na\t2\r\n");
    EXPECT_EQ(SettingBridge::ReadValue("a"), "2\r");
    EXPECT_TRUE(log.Contains("保存本地变量，含有非法字符\\t， key:a\t"));
    EXPECT_TRUE(log.Contains("保存本地变量，含有非法字符\\n, value:3\n"));
}

TEST_F(SettingBridgeTest, SkipsMalformedLinesAndClosesAnOpenOne) {
    // The byte order mark is skipped, as are lines with no tab or with two, so a stays 1. An empty
    // key and bytes that are not valid UTF-8 are kept.
    Files::WriteText(file,
                     "\xEF\xBB\xBF"
                     "a\t1\nno tab\na\ttwo\ttabs\n\tempty key\nbroken\t\xE4\nb\t1\nb\tlast");
    // The file ends in an open line. Without a newline first, the text would become "b, tab,
    // lastc, tab, new", a line with two tabs that is skipped, and both values would be lost.
    SettingBridge::SetValue("c", "new");
    Restart();
    const std::pair<const char*, const char*> pairs[] = {{"a", "1"},    {"", "empty key"}, {"broken", "\xE4"},
                                                         {"b", "last"}, {"c", "new"},      {"no tab", ""}};
    for (const auto& [key, value] : pairs) {
        EXPECT_EQ(SettingBridge::ReadValue(key), value);
    }
}

TEST_F(SettingBridgeTest, CompactsAtTheThousandthOverwriteInFirstInsertionOrder) {
    SettingBridge::SetValue("z", "same");
    SettingBridge::SetValue("a", "1");
    for (int i = 0; i < 999; ++i) {
        // Writing an unchanged value still appends and counts as an overwrite. Two first writes
        // and 999 overwrites make 1001 lines, one overwrite short of the compaction.
        SettingBridge::SetValue("z", "same");
    }
    EXPECT_EQ(Lines(), 1001);
    // This record is unknown to the bridge's memory, so the compaction has to read the file again
    // to keep it.
    Files::WriteText(file, Files::ReadText(file) + "of\tanother client\n");
    SettingBridge::SetValue("z", "last");
    EXPECT_EQ(Files::ReadText(file), "z\tlast\na\t1\nof\tanother client\n");
    // The count starts anew after a compaction, so this write just adds a fourth line.
    SettingBridge::SetValue("z", "appended");
    EXPECT_EQ(Lines(), 4);
}

TEST_F(SettingBridgeTest, ACompactionRestoresAFileThatWasEmptiedOrDeleted) {
    for (const bool isDeleted : {false, true}) {
        Restart();
        SettingBridge::SetValue("a", "1");
        // The first write of z inserts it and 998 overwrite it. The write of 2 is then overwrite
        // 999, and the write of 3 triggers the compaction, which must restore a from memory.
        for (int i = 0; i < 999; ++i) {
            SettingBridge::SetValue("z", "same");
        }
        isDeleted ? void(Files::Delete(file)) : Files::WriteText(file, "");
        SettingBridge::SetValue("z", "2");
        SettingBridge::SetValue("z", "3");
        Restart();
        EXPECT_EQ(SettingBridge::ReadValue("a") + SettingBridge::ReadValue("z"), "13");
        Files::Delete(file);
    }
}

TEST_F(SettingBridgeTest, CompactsAFileWithMoreThanAThousandRepeatsWhileLoading) {
    std::string text;
    // These are 1001 records with 1000 repeats, which is not yet enough. The next write makes it
    // 1001 repeats, so the following load compacts.
    for (int i = 0; i <= 1000; ++i) {
        text += "a\t" + std::to_string(i) + "\n";
    }
    Files::WriteText(file, text);
    SettingBridge::SetValue("a", "1001");
    EXPECT_EQ(Lines(), 1002);
    Restart();
    {
        // The compaction cannot write its result here. Reading must still work and the old file
        // must stay whole.
        const FullDisk full;
        EXPECT_EQ(SettingBridge::ReadValue("a"), "1001");
        EXPECT_EQ(Lines(), 1002);
    }
    Restart();
    EXPECT_EQ(SettingBridge::ReadValue("a"), "1001");
    EXPECT_EQ(Lines(), 1);
}

TEST_F(SettingBridgeTest, ARecordThatAFullDiskCutsShortReplacesNothingUntilTheNextWriteRepeatsIt) {
    for (const bool writesAgain : {false, true}) {
        // The record "key, tab, newer, newline" has 10 bytes, so 0 to 9 covers every incomplete
        // length. With 9 just the newline is missing, and with 5 the rest would look like a valid
        // record with the value n; the old value must win in both cases.
        for (int written = 0; written < 10; ++written) {
            SCOPED_TRACE(written);
            Files::WriteWithoutSync(file, {});
            SettingBridge::Reset();
            SettingBridge::SetValue("key", "old");
            {
                const FullDisk full(Files::Size(file) + written);
                EXPECT_THROW(SettingBridge::SetValue("key", "newer"), runtime::DiskFullError);
            }
            if (writesAgain) {
                // The failed value is still pending in memory, so this write puts it into the file
                // along with its own record.
                SettingBridge::SetValue("next", "1");
            }
            SettingBridge::Reset();
            EXPECT_EQ(SettingBridge::ReadValue("key"), writesAgain ? "newer" : "old");
            EXPECT_EQ(SettingBridge::ReadValue("next"), writesAgain ? "1" : "");
        }
    }
}

TEST_F(SettingBridgeTest, TwoClientsKeepEachOthersValues) {
    constexpr int kKeys = 3000;
    const auto write = [](const std::string& client) {
        for (int i = 0; i < kKeys; ++i) {
            SettingBridge::SetValue(client + std::to_string(i), "kept");
            SettingBridge::SetValue(client, std::to_string(i));  // After a thousand of these, the file is rewritten.
        }
    };
    // The child gets its own copy of the bridge's memory, so from here on the two processes share
    // values through the file alone.
    const pid_t other = fork();
    if (other == 0) {
        write("theirs");
        // Leaves without running exit handlers or the fixture's destructor, which belong to the
        // parent.
        _exit(0);
    }
    write("mine");
    waitpid(other, nullptr, 0);
    // Drops the parent's memory so that the checks read what is really in the file, including the
    // child's records.
    SettingBridge::Reset();
    int lost = 0;
    for (int i = 0; i < kKeys; ++i) {
        for (const char* client : {"mine", "theirs"}) {
            lost += SettingBridge::ReadValue(client + std::to_string(i)) != "kept";
        }
    }
    EXPECT_EQ(lost, 0);
}

TEST_F(SettingBridgeTest, AKillLosesNoEarlierValue) {
    // The step number in front tells the values apart; the long filler makes each write large
    // enough to be caught halfway.
    const auto valueOf = [](int step) { return std::to_string(step) + std::string(5000, 'x'); };
    for (int round = 0; round < 12; ++round) {
        Files::Delete(file);
        SettingBridge::Reset();
        SettingBridge::SetValue("early", "kept");
        // The killed process reaches the compaction after a few writes.
        for (int i = 0; i < 990; ++i) {
            SettingBridge::SetValue("counter", "");
        }
        // The delay grows from 0 to 2420 microseconds over the rounds, so the kills land at
        // different points. The counter has 989 overwrites by now, and the eleventh write from
        // here compacts.
        const int done = RunUntilKilled(std::chrono::microseconds(round * round * 20),
                                        [&](int step) { SettingBridge::SetValue("counter", valueOf(step)); });
        SettingBridge::Reset();
        EXPECT_EQ(SettingBridge::ReadValue("early"), "kept");
        const std::string counter = SettingBridge::ReadValue("counter");
        // The kill can fall before or after the last record is complete, so two neighbouring steps
        // are right. A shortened value or an older step is not.
        EXPECT_TRUE(counter == valueOf(done - 1) || counter == valueOf(done)) << done << ": " << counter.substr(0, 9);
    }
}

}  // namespace
}  // namespace luaBridge
