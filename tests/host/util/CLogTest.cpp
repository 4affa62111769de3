/*
 * Checks the log that is written to dated files, copied to memory for a while and uploaded on
 * request. A file that reaches its capacity is moved to a name with the time and a new one is
 * started; only a few older files are kept. The clock is fixed so that file names and start lines
 * are known in advance. Restarting drops the running log but not its files, so later entries
 * continue the same file.
 */
#include "host/util/CLog.h"

#include <gmock/gmock.h>

#include "host/util/CLogger.h"
#include "host/util/HttpUtils.h"
#include "runtime/scene/Routine.h"
#include "tests/support/HostFixture.h"
#include "tests/support/TestServer.h"

namespace ZUroz {
namespace {

using runtime::Files;
using testing::ElementsAre;
using testing::HasSubstr;

class CLogTest : public HostFixture {
protected:
    CLogTest() { runtime::Time::SetUtc(1709222709007, 0); }  // 2024-02-29 16:05:09.007

    /// Uploads the log and returns "complete" or "error".
    std::string Upload(const std::string& url) {
        // Both callbacks append to this text, so being called twice or both being called would
        // show in the result. Frames run until one of them has answered.
        std::string result;
        runtime::StartRoutine(&HttpUtils::Inst(),
                              CLog::UploadFiles(
                                  url, "role7", [&] { result += "complete"; }, [&] { result += "error"; }));
        FramesUntil([&] { return !result.empty(); });
        return result;
    }

    const std::string folder = writable + "/CLOG/";
    const std::string today = folder + "clog_20240229_0.txt";
    const std::string startLine = "\n[start_time]16:05:09.007";
};

TEST_F(CLogTest, EntriesReachTheFileAtOnceAndTheMemoryCopyUntilServerSelection) {
    CLog::Info("quiet");
    CLog::InfoU("loud");
    // From here on entries go to the file but no longer to the memory copy, so "late" is missing
    // from the latter.
    Global::SetHasEnterSelectServer(true);
    CLog::Error("late");
    CLog::Dispose();
    CLog::Warn("dropped");

    EXPECT_EQ(Files::ReadText(today), startLine + "\n[Info]\tquiet\n[Info]\tloud\n[Error]\tlate");
    EXPECT_EQ(Global::ClientLog, "\n[Info]\nquiet\n\n[Info]\nloud\n");
    EXPECT_TRUE(log.Contains("loud"));
    EXPECT_FALSE(log.Contains("quiet"));

    // The log reopens the file of the same day and adds a second start line instead of replacing
    // the text.
    Restart();
    CLog::SDebug("traced");
    EXPECT_THAT(Files::ReadText(today), HasSubstr("late" + startLine + "\n[Debug]\ttraced   at "));
}

TEST_F(CLogTest, KeepsTheFiveNewestOlderFilesWhenItStartsAndWhenItRollsOver) {
    for (const bool isRunning : {false, true}) {
        // The names sort against the age, and the file system's clock is coarse.
        int64_t previous = 0;
        for (const char* name : {"g", "f", "e", "d", "c", "b", "a"}) {
            do {
                Files::WriteWithoutSync(folder + name, {});
            } while (Files::CreationTime(folder + name) == previous);
            previous = Files::CreationTime(folder + name);
        }
        if (isRunning) {
            // One entry of the full capacity forces a rollover, which has to clean up as a start
            // does. The expected list has no file named after the time, so the one just rolled
            // over must go as well.
            CLog::Info(std::string(CLogConfig::LOG_FILE_CAPACTITY, 'x'));
        }
        EXPECT_THAT(CLog::GetLogFiles(),
                    ElementsAre(folder + "e", folder + "d", folder + "c", folder + "b", folder + "a", today));
    }
}

TEST_F(CLogTest, TriesTheNextNumberAndGivesUpAfterFive) {
    // A folder takes the name of today's file, so opening number 0 fails and number 1 is used.
    Files::MakeFolder(today);
    CLog::Info("second");
    EXPECT_THAT(Files::ReadText(folder + "clog_20240229_1.txt"), HasSubstr("second"));
    EXPECT_TRUE(log.Contains("clog error：\n"));

    Restart();
    Files::DeleteFolder(folder);
    // With a file in place of the folder every number fails. The entry is then lost, for the
    // memory copy as well.
    Files::WriteText(writable + "/CLOG", "a file in place of the folder");
    CLog::Info("nowhere");
    EXPECT_EQ(Global::ClientLog, "");
}

TEST_F(CLogTest, RollsOverWithoutReplacingAnEarlierFile) {
    // Keeps the large entries out of the memory copy.
    Global::SetHasEnterSelectServer(true);
    const std::string large(CLogConfig::LOG_FILE_CAPACTITY, 'x');
    const int64_t fullSize = std::ssize(startLine + "\n[Info]\t") + std::ssize(large);
    CLog::Info(large);
    EXPECT_EQ(Files::ReadText(today), startLine);

    // The rollover is put off and the file grows past its capacity, because moving it now would
    // replace the earlier one.
    CLog::Info(large + "y");  // within the same second, so the name is taken
    runtime::Time::Advance(1);
    CLog::Info("z");
    EXPECT_EQ(Files::Size(folder + "clog_20240229_160509.txt"), fullSize);
    // The entry z is written before the move. The 10 extra bytes are the y, then a newline,
    // [Info], a tab and the z.
    EXPECT_EQ(Files::Size(folder + "clog_20240229_160510.txt"), fullSize + 10);
}

TEST_F(CLogTest, UploadsEveryFileAndReopensTheLogEitherWay) {
    TestServer server;
    server.Set("/logs", TestServer::Answer());
    Files::WriteText(folder + "clog_20240228_0.txt", "yesterday");
    CLog::Info("today");

    EXPECT_EQ(Upload(server.Url("/logs")), "complete");
    ASSERT_EQ(server.Requests().size(), 2u);
    EXPECT_THAT(server.Requests()[0].body, HasSubstr("name=\"file_name\"\r\n\r\nrole7_clog_20240228_0.txt\r\n"));
    EXPECT_THAT(server.Requests()[1].body, HasSubstr("name=\"file\"; filename=\"role7_clog_20240229_0.txt\""));
    EXPECT_THAT(server.Requests()[1].body, HasSubstr("[Info]\ttoday"));
    CLog::Info("after success");

    // Nothing is set up at this address. The first failure ends the upload, so two files add only
    // one request to the two before.
    EXPECT_EQ(Upload(server.Url("/missing")), "error");
    EXPECT_EQ(server.Requests().size(), 3u);
    CLog::Info("after failure");

    // Stopping the routine midway calls neither callback, yet the log must be open again for the
    // next entry.
    runtime::StartRoutine(&HttpUtils::Inst(), CLog::UploadFiles(server.Url("/logs"), "", {}, {})).Stop();
    CLog::Info("after stop");
    for (const char* entry : {"after success", "after failure", "after stop"}) {
        EXPECT_THAT(Files::ReadText(today), HasSubstr(entry));
    }
}

}  // namespace
}  // namespace ZUroz
