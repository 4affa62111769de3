/*
 * Tests dynamic fetches, from local files and over HTTP, and the ids they take. Typically a test
 * hands the service the callback of a Delivery, runs frames until it has been called, and then
 * compares the delivered text, the file on disk, the digest or the requests that the test server
 * saw. The HTTP tests share a fixture whose Start resets the choice of server and the Delivery but
 * not the file at path_, so whatever lies there is what the next download resumes from. The
 * switches for stopping and for speed are process-wide and are reset when the fixture ends.
 */
#include "resources/download/DynamicResource.h"
#include "resources/download/HttpFileDownload.h"
#include "resources/download/MD5Checker.h"
#include "tests/resources/download/DownloadFixture.h"
#include "tests/support/KilledProcess.h"
#include "tests/support/TestServer.h"

namespace LightQz::download_test {
namespace {

/// Records what a dynamic fetch delivers.
struct Delivery {
    // Counts the calls instead of setting a flag, so that a second delivery shows. It also tells a
    // null stream from no delivery at all, as text is empty in both cases.
    int calls = 0;
    std::shared_ptr<RuvoStream> stream;
    std::optional<std::string> text;

    // The callback keeps a pointer to this Delivery, which has to stay in place until the fetch
    // has ended. The text is copied at once, because without pop the stream is no longer valid
    // after the delivery.
    OnDynamicResourceLoaded Callback() {
        return [this](std::shared_ptr<RuvoStream> delivered) {
            ++calls;
            stream = std::move(delivered);
            text = stream != nullptr ? std::optional(AsText(stream->GetByteBuffer())) : std::nullopt;
        };
    }
};

using DynamicFetchesThreads = DownloadFixture;
using DynamicResourceManagerTest = DownloadFixture;

// Forty fetches are more than the eleven ids, 50 to 60, that the manager test below counts, so
// they succeed only if ids come back.
TEST_F(DynamicFetchesThreads, DeliversEveryLocalFetchOnceAndReusesTheIds) {
    for (int i = 0; i < 40; ++i) {
        const bool exists = i % 3 != 0, pop = i % 2 == 0;
        // A multiple of nine is also a multiple of three, so the empty path never reaches the
        // branch that writes a file.
        const std::string path = i % 9 == 0 ? "" : shipped + "/" + std::to_string(i);
        if (exists) {
            Files::WriteWithoutSync(path, AsBytes(path));
        }
        Delivery delivery, refused;
        ASSERT_TRUE(Service().DownDynamicResource("", path, false, delivery.Callback(), 2, pop)) << i;
        if (!path.empty()) {
            EXPECT_FALSE(Service().DownDynamicResource("", "other", false, refused.Callback(), 2, pop));
        }
        ASSERT_TRUE(RunUntil([&] { return delivery.calls > 0; })) << i;
        // A few more frames would bring out a repeated delivery.
        for (int frame = 0; frame < 4; ++frame) {
            Frames();
        }
        EXPECT_EQ(delivery.calls, 1);
        EXPECT_EQ(delivery.text, exists ? std::optional(path) : std::nullopt);
        // The stream stays usable after the delivery with pop and is invalid without it: at i = 4
        // IsInvalild has to be false, at i = 5 true.
        EXPECT_TRUE(!exists || delivery.stream->IsInvalild() != pop);
    }
    EXPECT_FALSE(Service().DownDynamicResource("", "path", false, nullptr, 2, false));
}

TEST_F(DynamicFetchesThreads, TheSmallClientDoesNotCacheThem) {
    StartAgain("http://127.0.0.1:1");
    // The path stays the same while its content goes from "0" to "12", so a cached result would
    // show as the number of an earlier round.
    for (int i = 0; i < 13; ++i) {
        Files::WriteWithoutSync(shipped + "/file", AsBytes(std::to_string(i)));
        Delivery delivery;
        ASSERT_TRUE(Service().DownDynamicResource("", shipped + "/file", false, delivery.Callback(), 2, false));
        ASSERT_TRUE(RunUntil([&] { return delivery.calls > 0; }));
        EXPECT_EQ(delivery.text, std::to_string(i));
    }
}

TEST_F(DynamicResourceManagerTest, AnIdIsTakenUntilItsResourceIsDestroyed) {
    DynamicResourceManager manager;
    std::shared_ptr<Resource> res;
    for (int32_t id = 50; id <= 60; ++id) {
        ASSERT_EQ(manager.GetFreeResId(), id);
        res = manager.LoadResource(Service().CheckResInfo(id), nullptr, false);
    }
    // The loop overwrites res, which is now the resource with id 60. Unloading only releases it:
    // all eleven ids are still taken and GetFreeResId gives 0, until the unreferenced resources
    // are destroyed and 60 is free again.
    manager.UnLoadResource(res);
    EXPECT_EQ(manager.GetFreeResId(), 0);
    manager.UnLoadUnRefResource();
    EXPECT_EQ(manager.GetFreeResId(), 60);
    manager.UnLoadAll(true);
}

class HttpFetchThreads : public DownloadFixture {
protected:
    ~HttpFetchThreads() override {
        DownLoadHelperManager::s_bStopHttps = false;
        DataConfig::s_vDynamicResCanStopDownLoad = false;
        GlobalConfig::s_nDownloadSpeed = 0;
    }

    // The previous download must have ended, since its callback writes to the same delivery_. The
    // resource is kept in res_ because its digest and progress are read later.
    void Start(std::vector<std::string> urls, bool canStop = false) {
        GlobalConfigIP::s_vIPAddress.resize(urls.size());
        DataConfig::s_nCurUseHttpUrl = 0;
        delivery_ = {};
        ASSERT_TRUE(Service().DownHttpDyResource(path_, std::move(urls), canStop, delivery_.Callback(), 5, false));
        res_ = Service().GetHttpDyRes();
    }
    bool Ends() {
        return RunUntil([&] { return delivery_.calls > 0; });
    }
    bool EndsWithTheFile() {
        return Ends() && res_->m_strMD5 == MD5Checker::CountMD5ByByteArray(AsBytes(body_)) &&
               AsText(Files::Read(path_)) == body_;
    }
    // Works on a copy of the headers, because looking up a missing one inserts it. A request
    // without a range thus gives an empty string.
    std::string LastRange() const {
        auto headers = origin_.Requests().back().headers;
        return headers["range"];
    }

    runtime::ScopedAssign<int32_t> timeout_{HttpFileDownload::s_timeout, 20000};
    TestServer origin_;
    const std::string body_ = Noise(100000), path_ = writable + "/update/part.zip";
    Delivery delivery_;
    std::shared_ptr<DynamicResource> res_;
};

TEST_F(HttpFetchThreads, ResumesOrReplacesWhatIsOnDisk) {
    // Two requests are expected, or one where the local file is already complete. A part of 777
    // bytes continues at byte 777. The five bytes of "stale" lead to "bytes=5-", but that server
    // ignores ranges and its whole answer replaces them. A file longer than the body, or an answer
    // in chunks, leads to a new start without a range.
    const struct {
        std::string local;
        TestServer::Answer answer;
        std::string range;
        std::size_t requests;
    } cases[] = {
        {"", {.body = body_}, "", 2},
        {body_, {.body = body_}, "", 1},
        {body_.substr(0, 777), {.body = body_}, "bytes=777-", 2},
        {"stale", {.body = body_, .ranges = false}, "bytes=5-", 2},
        {body_ + "more", {.body = body_}, "", 2},
        {"stale", {.body = body_, .chunked = true}, "", 2},
    };
    for (const auto& [local, answer, range, requests] : cases) {
        Files::WriteWithoutSync(path_, AsBytes(local));
        origin_.Set("/file", answer);
        const std::size_t before = origin_.Requests().size();
        Start({origin_.Url("/file")});
        EXPECT_TRUE(EndsWithTheFile()) << local.size();
        EXPECT_EQ(LastRange(), range);
        EXPECT_EQ(origin_.Requests().size() - before, requests);
    }
}

using HttpFileDownloadTest = HttpFetchThreads;

TEST_F(HttpFileDownloadTest, AKillLeavesAPartThatTheNextRunContinues) {
    StopServices();  // a child process inherits no threads
    origin_.Set("/file", {.body = body_, .pieceSize = 5000});
    const auto download = [this] {
        HttpFileDownload file(origin_.Url("/file"), {origin_.Url("/file")}, path_);
        file.Run();
        return file.Digest();
    };
    for (int round = 0; round < 8; ++round) {
        RunUntilKilled(std::chrono::microseconds(round * 500), [&](int) {
            Files::Delete(path_);
            download();
        });
        // The next run uses the size of the file as its offset, so what a kill leaves must be a
        // true beginning of the body. A gap or padding would stay in the result.
        EXPECT_TRUE(!Files::Exists(path_) || body_.starts_with(AsText(Files::Read(path_))));
        EXPECT_EQ(download(), MD5Checker::CountMD5ByByteArray(AsBytes(body_)));
    }
}

TEST_F(HttpFetchThreads, MovesToTheNextServerAfterEveryKindOfFailure) {
    origin_.Set("/good", {.body = body_});
    origin_.Set("/cut", {.body = body_, .cutAfter = 30000});
    const auto partial = [&](std::string range, std::string body) {
        return TestServer::Answer{.status = 206, .body = std::move(body), .headers = {{"Content-Range", range}}};
    };
    // Each case finds the 30000 bytes from /cut on disk, and the range sent to /good shows what
    // /bad did to them. A 404, 500 or 204 leaves them, ten fitting bytes make 30010, and a server
    // without ranges starts over, so that only its ten bytes remain. A part that starts at 5
    // instead of 30000, or a 416, makes the download begin again without a range.
    const std::pair<TestServer::Answer, const char*> cases[] = {
        {{.status = 404, .body = "not found"}, "bytes=30000-"},
        {{.status = 500, .body = "error"}, "bytes=30000-"},
        {{.status = 204}, "bytes=30000-"},
        {{.body = body_, .cutAfter = 10}, "bytes=30010-"},
        {{.body = body_, .chunked = true, .cutAfter = 10}, "bytes=30010-"},
        {{.body = body_, .ranges = false, .cutAfter = 10}, "bytes=10-"},
        {partial("bytes 30000-30009/100000", body_.substr(30000, 10)), "bytes=30010-"},
        {partial("bytes 5-99999/100000", body_.substr(5)), ""},
        {{.status = 416}, ""},
    };
    for (const auto& [answer, range] : cases) {
        Files::Delete(path_);
        origin_.Set("/bad", answer);
        Start({"http://127.0.0.1:1/down", origin_.Url("/cut"), origin_.Url("/bad"), origin_.Url("/good")});
        EXPECT_TRUE(EndsWithTheFile()) << answer.status;
        EXPECT_EQ(origin_.Requests().back().path, "/good");
        EXPECT_EQ(LastRange(), range) << answer.status;
    }
    EXPECT_TRUE(log.Contains(" , size(30000) / totalSize(100000"));
}

TEST_F(HttpFetchThreads, GivesASlowServerMoreTimeAfterItsFifthFailure) {
    HttpFileDownload::s_timeout = 1;
    origin_.Set("/slow", {.body = body_, .delayMilliseconds = 60});
    // With a single server in the list no other can step in, so the same one has to be asked again
    // until it gets enough time for its delay of 60 milliseconds.
    Start({origin_.Url("/slow")});
    EXPECT_TRUE(EndsWithTheFile());
}

TEST_F(HttpFetchThreads, ObeysTheSpeedLimitAndStopsOnlyWhenItMay) {
    origin_.Set("/file", {.body = body_});
    GlobalConfig::s_nDownloadSpeed = 1;
    // The stop is requested before the start, but neither canStop nor s_vDynamicResCanStopDownLoad
    // permits it, so the download has to go on until the latter is set below.
    DownLoadHelperManager::s_bStopHttps = true;
    Start({origin_.Url("/file")});
    ASSERT_TRUE(RunUntil([&] { return res_->GetDownLoadProcess() > 0; }));
    Delivery local;
    // A second HTTP fetch is refused even for another URL, while a local fetch is still served.
    // Its file is missing, so only the number of calls tells that it has ended.
    EXPECT_FALSE(Service().DownHttpDyResource(path_, {"http://a"}, false, local.Callback(), 5, false));
    EXPECT_TRUE(Service().DownDynamicResource("", "missing", false, local.Callback(), 5, false));
    ASSERT_TRUE(RunUntil([&] { return local.calls > 0; }));
    EXPECT_EQ(delivery_.calls, 0);

    DataConfig::s_vDynamicResCanStopDownLoad = true;
    ASSERT_TRUE(Ends());
    EXPECT_EQ(res_->m_strMD5, "");
    const int64_t partial = Files::Size(path_);
    EXPECT_LT(partial, 100000);

    GlobalConfig::s_nDownloadSpeed = 200000;
    const auto start = std::chrono::steady_clock::now();
    Start({origin_.Url("/file")});
    EXPECT_TRUE(EndsWithTheFile());
    EXPECT_EQ(LastRange(), "bytes=" + std::to_string(partial) + "-");
    // At 200000 bytes a second the rest sets a lower bound: with 20000 bytes kept, 80000 remain
    // and take at least 0.4 seconds. There is no upper bound, as a busy machine may need longer.
    EXPECT_GE(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count(),
              static_cast<double>(100000 - partial) / 200000);
}

TEST_F(HttpFetchThreads, EndsWhenNoServerHasTheFile) {
    origin_.Set("/gone", {.status = 410});
    // When both servers lack the file the download gives up, unlike with the status 500 of /broken
    // below, which is tried again.
    Start({origin_.Url("/missing"), origin_.Url("/gone")});
    ASSERT_TRUE(Ends());
    EXPECT_EQ(res_->m_strMD5, "");
    EXPECT_TRUE(log.Contains("No server has the file"));
}

TEST_F(HttpFetchThreads, EndsWhenTheFileCannotBeWrittenAndTellsWhy) {
    origin_.Set("/file", {.body = body_});
    // A folder takes the place of the file, so writing fails whatever the server sends.
    Files::MakeFolder(path_);
    Start({origin_.Url("/file")});
    ASSERT_TRUE(Ends());
    EXPECT_TRUE(log.Contains("The download cannot be stored. "));
}

TEST_F(HttpFetchThreads, EndsWithoutADigestWhenNoServerIsLeftOrItIsStoppedBetweenAttempts) {
    Start({origin_.Url("/missing"), ""});
    ASSERT_TRUE(Ends());
    EXPECT_EQ(res_->m_strMD5, "");

    origin_.Set("/broken", {.status = 500});
    Start({origin_.Url("/broken")}, true);
    // Waiting for the log line of the fifth attempt makes the stop arrive while failures are being
    // retried, not during a transfer. Here the canStop argument gives the permission.
    ASSERT_TRUE(RunUntil([&] { return log.Contains("第5次尝试"); }));
    DownLoadHelperManager::s_bStopHttps = true;
    ASSERT_TRUE(Ends());
    EXPECT_EQ(res_->m_strMD5, "");
    EXPECT_TRUE(log.Contains("暂停下载 "));

    Start({});
    ASSERT_TRUE(Ends());
    EXPECT_TRUE(log.Contains("http dynamic res not found " + path_));
}

}  // namespace
}  // namespace LightQz::download_test
