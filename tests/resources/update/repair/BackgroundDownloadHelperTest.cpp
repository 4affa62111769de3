/*
 * Tests the helper for background downloads against a stub of the platform's plugin. A test sets
 * the states and errors that the plugin reports, lets a frame pass so that the helper polls, and
 * compares the commands that went out, in their order, with the callbacks that came back. The
 * helper is a single shared instance, so the fixture sets its callbacks at the start and resets it
 * at the end to keep the tests apart.
 */
#include "resources/update/repair/BackgroundDownloadHelper.h"

#include <gmock/gmock.h>

#include "tests/support/HostFixture.h"
#include "tests/support/PluginRecorder.h"
#include "tests/support/TestServer.h"

namespace LightQz {
namespace {

using runtime::Files;
using testing::ElementsAre;
using testing::IsEmpty;

/// A plugin whose downloads have the states that the test sets. Its commands are recorded, and its queries are not.
class BackgroundDownloadTest : public HostFixture {
protected:
    BackgroundDownloadTest() {
        for (const char* command : {"Add", "Start", "Pause", "Resume", "Retry", "ResetState", "SetSpeedLimit"}) {
            plugin.Stub(kPrefix + command);
        }
        Answer("GetState", [this](auto) { return downloading; });
        // A URL without an entry gets the state with the value 0, which the helper treats as idle.
        Answer("GetStatus", [this](auto url) { return static_cast<int32_t>(status[url[0].ToText()]); });
        // Every download has 50 bytes so far, which is half of the 100 that AddBoth announces.
        Answer("GetDownloadSize", [](auto) { return int64_t{50}; });
        Answer("GetError", [this](auto) { return error; });
        Answer("GetSpeed", [](auto) { return 7; });
        const auto note = [this](const char* event) { return [this, event] { events.push_back(event); }; };
        Helper().SetCallback(
            note("item"), note("100%"), note("all"), [this](const std::string& url) { events.push_back(url); },
            note("no space"), [this](float value) { fraction = value; });
    }
    ~BackgroundDownloadTest() override { BackgroundDownloadHelper::Reset(); }

    static BackgroundDownloadHelper& Helper() { return BackgroundDownloadHelper::GetInstance(); }
    void Answer(const char* query, runtime::Plugin::Handler handler) const {
        runtime::Plugin::Set(BackgroundDownloadHelper::kPluginClass, kPrefix + query, std::move(handler));
    }
    /// The commands since the last time, without their common prefix.
    std::vector<std::string> Commands() {
        std::vector<std::string> commands = plugin.Take();
        for (std::string& command : commands) {
            command.erase(0, kPrefix.size());
        }
        return commands;
    }
    void AddBoth() {
        Helper().AddDownLoad(urlA, pathA, "", 100, "");
        Helper().AddDownLoad(urlB, pathB, "", 100, "");
        // Drops the two Add commands, so that a test sees only what its own steps send.
        Commands();
    }
    static void NextPoll() { Frames(1, 0.21); }

    const std::string kPrefix = "NativeBackgroundDownload";
    const std::string urlA = "http://origin.test/a", urlB = "http://origin.test/b";
    const std::string pathA = writable + "/packs/a", pathB = writable + "/packs/b";
    PluginRecorder plugin{BackgroundDownloadHelper::kPluginClass};
    bool downloading = false;
    std::map<std::string, DownloadState> status;
    std::string error = "timeout";
    std::vector<std::string> events;
    float fraction = -1;
};

TEST_F(BackgroundDownloadTest, AUrlIsAddedOnceAndOnlyAFileOfTheRightSizeIsKept) {
    Files::WriteText(pathA, "abc");
    Files::WriteText(pathB, "ab");
    // The digest is in capitals and still has to fit the content "abc".
    Helper().AddDownLoad(urlA, pathA, "", 3, "900150983CD24FB0D6963F7D28E17F72");
    // Scheme and host ignore case and "x/.." cancels out, so this is urlA again and adds neither a
    // command nor a size: the total stays 3 + 3.
    Helper().AddDownLoad("HTTP://origin.test/x/../a", pathA, "", 3, "");
    Helper().AddDownLoad(urlB, pathB, "", 3, "");
    EXPECT_THAT(Commands(),
                ElementsAre("Add(" + urlA + ", " + pathA + ", 3, True)", "Add(" + urlB + ", " + pathB + ", 3, False)"));
    EXPECT_EQ(Helper().GetDownloadTotalSize(), 6);
    EXPECT_FALSE(Files::Exists(pathB));

    DownloadData* a = Helper().GetCurDownloadData(urlA).get();
    EXPECT_TRUE(Helper().CheckZip(a));
    // The length is still 3, so only the digest can tell the difference.
    Files::WriteText(pathA, "abd");
    EXPECT_FALSE(Helper().CheckZip(a));
    EXPECT_EQ(a->V_UncomplessProgress, -1);
    EXPECT_FALSE(Helper().CheckZip(Helper().GetCurDownloadData(urlB).get()));
}

TEST_F(BackgroundDownloadTest, AnUnknownSizeIsAskedFromTheServerAndIsZeroOnAnyError) {
    TestServer server;
    server.Set("/a", {.body = "12345"});
    // A size of 0 means unknown and leads to a request. The answer is an error here, so the total
    // stays 0, and the progress must come out as 0 without a division by it.
    Helper().AddDownLoad(server.Url("/missing"), pathB, "", 0, "");
    Helper().ResumeDownload();
    EXPECT_EQ(fraction, 0);
    Helper().AddDownLoad(server.Url("/a"), pathA, "", 0, "");
    EXPECT_EQ(Helper().GetDownloadTotalSize(), 5);
    // This file has no end, so asking for its length must give up and not read on.
    EXPECT_EQ(Helper().GetFileContentLength("file:///dev/zero"), 0);
}

TEST_F(BackgroundDownloadTest, PollsAddUpTheProgressUntilEverythingIsDone) {
    AddBoth();
    status[urlB] = DownloadState::Done;
    Helper().Start();
    EXPECT_THAT(Commands(), ElementsAre("Start()"));
    EXPECT_EQ(fraction, 0) << "A poll ends at the first idle download.";

    status[urlA] = DownloadState::Downloading;
    NextPoll();
    // The first download has 50 of its 100 bytes and the second is done, which makes 150 / 200.
    EXPECT_EQ(fraction, 0.75f);
    EXPECT_EQ(Helper().GetDownloadProgress(), 75);
    EXPECT_EQ(Helper().GetDownloadSpeed(), 7);

    downloading = true;
    Helper().Pause(false, true);
    status[urlA] = DownloadState::Done;
    // Both downloads are done now, but while the plugin still reports that it is busy only one
    // item is announced. The rest follows in the poll after the resume.
    NextPoll();
    EXPECT_THAT(events, ElementsAre("item"));
    downloading = false;
    Helper().Resume();
    NextPoll();
    EXPECT_THAT(Commands(), ElementsAre("Pause(False)", "Resume()"));
    EXPECT_THAT(events, ElementsAre("item", "item", "100%", "all"));
    // The plugin would still answer 7, so the helper must stop passing its speed on once
    // everything is done.
    EXPECT_EQ(Helper().GetDownloadSpeed(), 0);
}

TEST_F(BackgroundDownloadTest, TheFourthFailureIsReportedAndAFullDiskUsesNoRetry) {
    AddBoth();
    downloading = true;
    status[urlA] = DownloadState::Failed;
    error = "downloadNoSpace";
    Helper().Start();
    // A full disk pauses the downloads and resets the failed one. No Retry goes out, so all three
    // automatic ones are left for the timeouts below.
    EXPECT_THAT(Commands(), ElementsAre("Pause(False)", "ResetState(" + urlA + ", 2)"));

    error = "timeout";
    const std::string retry = "Retry(" + urlA + ", " + pathA + ", 100, ";
    for (int failure = 0; failure < 3; ++failure) {
        NextPoll();
        EXPECT_THAT(Commands(), ElementsAre(retry + "True)"));
    }
    downloading = false;
    // The first of these polls meets the fourth failure, sends its retry with False and reports
    // the URL. The second must add neither a command nor an event.
    NextPoll();
    NextPoll();
    EXPECT_THAT(Commands(), ElementsAre(retry + "False)"));
    EXPECT_THAT(events, ElementsAre("no space", urlA));

    // The retry that is asked for starts the polling, whose first poll finds the next failure.
    Helper().Retry(urlA);
    // Both end in True, so asking for a retry has also given the download its automatic ones back.
    EXPECT_THAT(Commands(), ElementsAre(retry + "True)", retry + "True)"));
}

TEST_F(BackgroundDownloadTest, ACallbackMayDisposeOfEverything) {
    AddBoth();
    // The first item disposes of the list that the poll is going through. The poll has to stop
    // there, or it would go on to the second download, which no longer exists, and announce the
    // end.
    Helper().SetCallback([] { Helper().Dispose(); }, {}, [] { FAIL(); }, {}, {}, {});
    status[urlA] = status[urlB] = DownloadState::Done;
    Helper().Start();
    EXPECT_EQ(Helper().GetCurDownloadData(urlB), nullptr);
    EXPECT_EQ(Helper().GetDownloadTotalSize(), 0);
}

TEST_F(BackgroundDownloadTest, DownloadsThatACallbackStartsAfterDisposingAreNotCountedWithTheOldOnes) {
    AddBoth();
    Helper().SetCallback(
        [this] {
            const auto note = [this](const char* event) { return [this, event] { events.push_back(event); }; };
            Helper().Dispose();
            // Even the callback that is running is replaced here, so the poll must not depend on
            // the old one once it returns.
            Helper().SetCallback(note("item"), note("100%"), note("all"), {}, {}, [this](float v) { fraction = v; });
            Helper().AddDownLoad(urlB, pathB, "", 100, "");
            Helper().Start();
        },
        {}, {}, {}, {}, {});
    status[urlA] = DownloadState::Done;
    Helper().Start();
    // Had the old poll gone on, the finished 100 bytes of the first download would count towards
    // the new total, and events would come for a download that is still idle.
    EXPECT_EQ(fraction, 0);
    EXPECT_THAT(events, IsEmpty());

    status[urlB] = DownloadState::Done;
    NextPoll();
    EXPECT_THAT(events, ElementsAre("item", "100%", "all"));
}

TEST_F(BackgroundDownloadTest, OnlyAChangedSpeedLimitReachesThePlugin) {
    // The limit is off to begin with, so switching it off sends nothing.
    Helper().SetSpeedLimit(false, 5);
    EXPECT_THAT(Commands(), IsEmpty());
    Helper().SetSpeedLimit(true, 2);
    Helper().SetSpeedLimit(true, 2);
    Helper().SetSpeedLimit(true, INT32_MAX);
    Helper().SetSpeedLimit(false, 5);
    // The plugin gets the limit times 1024, so 2 becomes 2048. INT32_MAX times 1024 does not fit
    // into 32 bits, and the value sent is held at 1024 * 1024 * 1024. Switching off sends 0
    // whatever the number is.
    EXPECT_THAT(Commands(), ElementsAre("SetSpeedLimit(2048)", "SetSpeedLimit(1073741824)", "SetSpeedLimit(0)"));
}

}  // namespace
}  // namespace LightQz
