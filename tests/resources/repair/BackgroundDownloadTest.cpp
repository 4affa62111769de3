#include <gmock/gmock.h>

#include "resources/update/repair/BackgroundDownloadHelper.h"
#include "tests/support/HostFixture.h"
#include "tests/support/PluginRecorder.h"

namespace {

using LightQz::BackgroundDownloadHelper;

/// Two downloads of 100 bytes, of which the first is on disk already.
class BackgroundDownloadTest : public HostFixture {
protected:
    BackgroundDownloadTest() {
        runtime::Files::WriteText(writable + "/a", std::string(100, 'a'));
        const auto note = [this](const char* event) { return [this, event](auto...) { events += event; }; };
        helper.SetCallback(note("item "), note("full "), note("done "), note("error "), note("space "), nullptr);
        helper.AddDownLoad("http://127.0.0.1/a", writable + "/a", "", 100, "");
        helper.AddDownLoad("http://127.0.0.1/b", writable + "/b", "", 100, "");
    }
    ~BackgroundDownloadTest() override { BackgroundDownloadHelper::Reset(); }

    void Report(LightQz::DownloadState state) {
        plugin.Stub("NativeBackgroundDownloadGetStatus", static_cast<int32_t>(state));
    }

    PluginRecorder plugin{BackgroundDownloadHelper::kPluginClass};
    BackgroundDownloadHelper& helper = BackgroundDownloadHelper::GetInstance();
    std::string events;
};

TEST_F(BackgroundDownloadTest, PollsUntilAllDownloadsAreDone) {
    helper.AddDownLoad("http://127.0.0.1/b", writable + "/again", "", 100, "");
    Report(LightQz::DownloadState::Downloading);
    plugin.Stub("NativeBackgroundDownloadGetDownloadSize", int64_t{50});
    helper.Start();
    EXPECT_EQ(helper.GetDownloadProgress(), 75);

    Report(LightQz::DownloadState::Done);
    FramesUntil([this] { return events.ends_with("done "); });
    EXPECT_EQ(events, "item full done ");
}

TEST_F(BackgroundDownloadTest, AFullDiskUsesNoRetryAndTheFourthOtherFailureIsReported) {
    Report(LightQz::DownloadState::Failed);
    plugin.Stub("NativeBackgroundDownloadGetError", std::string("downloadNoSpace"));
    helper.ResumeDownload();
    EXPECT_EQ(events, "space ");

    plugin.Stub("NativeBackgroundDownloadGetError", std::string("timeOut"));
    plugin.Stub("NativeBackgroundDownloadRetry", true);
    helper.Start();
    FramesUntil([this] { return events.ends_with("error "); });
    EXPECT_THAT(plugin.Take(), testing::Contains(testing::HasSubstr("Retry(")).Times(4));
}

}  // namespace
