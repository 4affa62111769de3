#include "runtime/platform/Files.h"

#include <gtest/gtest.h>
#include <linux/filter.h>
#include <linux/seccomp.h>
#include <sys/file.h>
#include <sys/prctl.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <filesystem>
#include <thread>
#include <vector>

#include "tests/support/DiskFaults.h"
#include "tests/support/KilledProcess.h"

namespace runtime {
namespace {

namespace fs = std::filesystem;

class FilesTest : public testing::Test {
protected:
    void SetUp() override { Files::MakeFolder(root_); }
    void TearDown() override { Files::DeleteFolder(root_); }
    std::string In(std::string_view name) const { return root_ + "/" + std::string(name); }

    const std::string root_ = Files::PersistentFolder() + "/files";
};

TEST_F(FilesTest, WritesReadsAndLists) {
    Files::WriteText(In("b/c/deep.txt"), "1");
    Files::WriteText(In("b\\Second.txt"), "\xEF\xBB\xBFtext");
    Files::Append(In("b/log.txt"), "one ");
    Files::Append(In("b/log.txt"), "two");
    EXPECT_EQ(Files::ReadText(In("b/Second.txt")), "text");
    EXPECT_EQ(Files::Size(In("b/Second.txt")), 7);
    EXPECT_EQ(Files::ReadText(In("b/log.txt")), "one two");
    EXPECT_GT(Files::ReadText("/proc/self/status").size(), 100u);  // says that its size is 0

    Files::WriteText(In("b/log.txt.unfinished~"), "left by a kill");
    EXPECT_EQ(Files::List(In("b/")), (std::vector{In("b/Second.txt"), In("b/log.txt")}));
    EXPECT_EQ(Files::List(In("b"), true), (std::vector{In("b/Second.txt"), In("b/c/deep.txt"), In("b/log.txt")}));
    EXPECT_EQ(Files::ListFolders(In("b")), (std::vector{In("b/c")}));
    EXPECT_TRUE(Files::List(In("none")).empty());

    Files::Copy(In("b/log.txt"), In("copies/log.txt"));
    Files::Move(In("b/log.txt"), In("moved/log.txt"));
    EXPECT_FALSE(Files::Exists(In("b/log.txt")));
    EXPECT_EQ(Files::ReadText(In("copies/log.txt")), Files::ReadText(In("moved/log.txt")));
    EXPECT_TRUE(Files::Delete(In("copies/log.txt")));
    EXPECT_FALSE(Files::Delete(In("copies/log.txt")));

    EXPECT_FALSE(Files::Exists(In("b")));
    EXPECT_THROW(Files::Read(In("none")), IoError);
    EXPECT_THROW(Files::Read(In("b")), IoError);
    EXPECT_THROW(Files::WriteText(In("b"), "a folder is there"), IoError);
    EXPECT_THROW(Files::Size(In("none")), IoError);
}

TEST_F(FilesTest, PathsFromOutsideStayInside) {
    const fs::path outside = Files::PersistentFolder() + "/outside";
    Files::MakeFolder(outside.string());
    Files::MakeFolder(In("real"));
    fs::create_symlink(outside, In("out"));
    fs::create_symlink(outside / "missing", In("nowhere"));
    fs::create_symlink(In("real"), In("within"));

    EXPECT_EQ(Files::Inside(root_ + "/", "a\\./b..c//d"), In("a/b..c/d"));
    EXPECT_EQ(Files::Inside(root_, "within/new"), In("within/new"));
    using namespace std::string_view_literals;
    for (const std::string_view name : {"../x"sv, "a/../../x"sv, "a\\..\\x"sv, ".."sv, "/etc/passwd"sv, "\\x"sv,
                                        "out/x"sv, "nowhere"sv, "a\0b"sv, ""sv, "."sv}) {
        EXPECT_THROW(Files::Inside(root_, name), IoError) << name;
    }
}

TEST_F(FilesTest, KilledWriterLeavesOldOrNewContent) {
    const std::size_t size = 300'000;
    const auto content = [](int i) { return std::string(size, static_cast<char>('a' + i % 26)); };
    for (int round = 0; round < 60; ++round) {
        const int done = RunUntilKilled(std::chrono::microseconds(round * 37),
                                        [&](int i) { Files::WriteText(In("state"), content(i)); });
        ASSERT_GE(done, 2);
        const std::string text = Files::ReadText(In("state"));
        ASSERT_TRUE(text == content(done - 1) || text == content(done));
    }
    Files::WriteText(In("state"), "after");
    EXPECT_EQ(Files::ReadText(In("state")), "after");
    EXPECT_EQ(std::distance(fs::directory_iterator(root_), {}), 1);  // nothing left beside it
}

TEST_F(FilesTest, AWriteThatFillsTheDiskKeepsTheOldContent) {
    Files::WriteText(In("kept"), "old");
    {
        const FullDisk full(10'000);
        EXPECT_THROW(Files::WriteText(In("kept"), std::string(20'000, 'x')), DiskFullError);
    }
    EXPECT_EQ(Files::ReadText(In("kept")), "old");
    EXPECT_EQ(std::distance(fs::directory_iterator(root_), {}), 1);
}

TEST_F(FilesTest, AFileSystemWithoutLocksCanBeWritten) {
    const auto writeWithoutLocks = [this](uint32_t error) {
        sock_filter filter[] = {BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
                                BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_flock, 0, 1),
                                BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | error),
                                BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW)};
        const sock_fprog program{std::size(filter), filter};
        const bool refused = prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) == 0 &&
                             prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &program) == 0 && flock(0, LOCK_EX) != 0;
        Files::WriteText(In(std::to_string(error)), "text");
        _exit(refused ? 0 : 1);
    };
    for (const int error : {ENOLCK, ENOSYS}) {
        EXPECT_EXIT(writeWithoutLocks(error), testing::ExitedWithCode(0), "");
        EXPECT_EQ(Files::ReadText(In(std::to_string(error))), "text");
    }
}

TEST_F(FilesTest, ALockFileThatRootHasLeftKeepsNoPlayerOut) {
    Files::WriteText(In("lock"), "");
    fs::permissions(In("lock"), fs::perms::owner_read);
    fs::permissions(root_, fs::perms::all);
    const auto lockAsPlayer = [this] {
        if (geteuid() == 0 && setuid(65534) != 0) {
            _exit(2);
        }
        Files::WhileLocked(In("lock"), [] { _exit(0); });
    };
    EXPECT_EXIT(lockAsPlayer(), testing::ExitedWithCode(0), "");
}

TEST(FilesThreads, WritersOfOneFileTakeTurns) {
    const std::string folder = Files::PersistentFolder() + "/turns";
    const std::string file = folder + "/shared";
    Files::WriteText(file, std::string(5000, '0'));
    std::atomic<bool> torn = false;
    std::vector<std::thread> threads;
    for (char letter = '1'; letter <= '4'; ++letter) {
        threads.emplace_back([&, letter] {
            for (int i = 0; i < 30; ++i) {
                Files::WriteText(file, std::string(5000, letter));
                const std::string text = Files::ReadText(file);
                torn = torn || text != std::string(5000, text[0]);
            }
        });
    }
    for (std::thread& thread : threads) {
        thread.join();
    }
    EXPECT_FALSE(torn);
    Files::DeleteFolder(folder);
}

}  // namespace
}  // namespace runtime
