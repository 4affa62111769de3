/*
 * Runs the HTTP helpers against a test server and checks what reaches callbacks, return values and
 * the log. Callbacks write into the shared text `answer`; `NextAnswer` runs frames until it is
 * filled, then takes it, so each asynchronous request is finished before the next check. The
 * blocking helpers bypass that path and return or throw directly. The last tests cover queued
 * actions and a download that moves on to another server after a failure.
 */
#include "host/util/HttpUtils.h"

#include <gmock/gmock.h>

#include "host/util/NativeWebRequestDecorator.h"
#include "runtime/core/Scope.h"
#include "runtime/core/ThreadPool.h"
#include "runtime/graphics/Image.h"
#include "runtime/graphics/Texture.h"
#include "tests/support/HostFixture.h"
#include "tests/support/TestServer.h"

namespace ZUroz {
namespace {

using runtime::Files;
using runtime::Value;
using runtime::WebRequest;
using testing::StartsWith;

class HttpUtilsThreadsTest : public HostFixture {
protected:
    HttpUtilsThreadsTest() { Serve("/ok", "body"); }

    void Serve(const std::string& path, const std::string& body, int delayMilliseconds = 0) {
        TestServer::Answer answer;
        answer.body = body;
        answer.delayMilliseconds = delayMilliseconds;
        server.Set(path, answer);
    }

    /// Runs frames until a callback has added an answer, and takes that answer.
    std::string NextAnswer() {
        FramesUntil([&] { return !answer.empty(); });
        // Leaving the text empty matters, since a leftover would end the next wait at once with an
        // old answer. A callback has to write at least one character, or the wait does not notice
        // it.
        return std::exchange(answer, "");
    }

    HttpUtils::RequestCallback Record() {
        // Appending rather than assigning exposes a callback that runs twice before the answer is
        // taken, for example as "bodybody".
        return [this](WebRequest& request) { answer += request.Failed() ? "failed" : request.Text(); };
    }

    TestServer server;
    std::string answer;
    HttpUtils& http = HttpUtils::Inst();
};

TEST_F(HttpUtilsThreadsTest, RequestsCallBackAfterSuccessAndFailure) {
    const auto onGet = [&](WebRequest& request, const Value& parm) {
        answer = parm.ToText() + " " + std::to_string(request.Status());
    };
    http.Get(server.Url("/ok"), onGet, 7);
    EXPECT_EQ(NextAnswer(), "7 200");
    http.Get(server.Url("/missing"), onGet, 8);
    EXPECT_EQ(NextAnswer(), "8 404");

    // Names and values are percent-encoded, so the "&" inside the first value becomes %26 and
    // cannot split the field, and a field with an empty value still sends "b=".
    http.Post(server.Url("/ok"), std::vector<WebRequest::FormField>{{"a", "1 &"}, {"b", ""}}, Record());
    EXPECT_EQ(NextAnswer(), "body");
    EXPECT_EQ(server.Requests().back().body, "a=1%20%26&b=");

    http.Put(
        server.Url("/missing"), {'x'}, [&](bool ok) { answer = ok ? "stored" : "refused"; }, "text/plain");
    EXPECT_EQ(NextAnswer(), "refused");
    EXPECT_EQ(server.Requests().back().method, "PUT");

    const auto onTexture = [&](const std::string& url, runtime::Texture2D* texture) {
        answer = url + " " + (texture != nullptr ? std::to_string(texture->Width()) : "null");
    };
    // The width of 3 differs from the height of 2, so the expected "3" also shows that the picture
    // was decoded and not merely delivered.
    Files::Write(writable + "/image.png", runtime::EncodePng(runtime::Image(3, 2)));
    http.GetTextureStr(writable + "/image.png", onTexture);
    EXPECT_EQ(NextAnswer(), writable + "/image.png 3");
    http.GetTextureStr(server.Url("/missing"), onTexture);
    EXPECT_EQ(NextAnswer(), server.Url("/missing") + " null");
}

TEST_F(HttpUtilsThreadsTest, AnAnswerWithoutEndFails) {
    // With a limit of 4 bytes the answer "body" just fits, while "12345" is one byte too long and
    // has to be reported as a failure.
    const runtime::ScopedAssign<int64_t> limit(runtime::HttpRequest::s_maxBytes, 4);
    Serve("/long", "12345");
    for (const char* path : {"/ok", "/long"}) {
        http.Post(server.Url(path), std::vector<WebRequest::FormField>(), Record());
        EXPECT_EQ(NextAnswer(), path == std::string("/ok") ? "body" : "failed");
    }
}

TEST_F(HttpUtilsThreadsTest, ADownloadSucceedsOnlyWhenItsFileIsStored) {
    // No step here creates the folder "new", so the download has to make it before it can store
    // the file.
    const std::string file = writable + "/new/file";
    http.DownloadFile(server.Url("/ok"), file, Record(), true, true);
    EXPECT_EQ(NextAnswer(), "body");

    http.DownloadFile(server.Url("/missing"), file, Record(), true, true);
    EXPECT_EQ(NextAnswer(), "failed");
    // The failed second download must leave the file of the first one in place.
    EXPECT_EQ(Files::ReadText(file), "body");
    EXPECT_TRUE(log.Contains("_DownloadFile：" + server.Url("/missing") + "  \n Error:"));

    // The server answers both requests normally. They fail because the first path would need a
    // folder where a file already is, and the second names no folder at all.
    for (const std::string& path : {file + "/below a file", std::string("without a folder")}) {
        http.DownloadFile(server.Url("/ok"), path, Record(), false, true);
        EXPECT_EQ(NextAnswer(), "failed");
    }
}

TEST_F(HttpUtilsThreadsTest, BlockingRequests) {
    EXPECT_EQ(HttpUtils::PostWebRequest(server.Url("/ok"), "data"), "body");
    EXPECT_EQ(server.Requests().back().body, "IMEI:\ndata");
    EXPECT_EQ(server.Requests().back().headers["content-type"], "application/x-www-form-urlencoded;charset=UTF-8");
    // The blocking call has no callback for errors, so it throws, with different types for a
    // refused request and for an address that is not HTTP.
    EXPECT_THROW(HttpUtils::PostWebRequest(server.Url("/missing"), ""), runtime::IoError);
    EXPECT_THROW(HttpUtils::PostWebRequest("/etc/hostname", ""), runtime::NotSupportedError);

    // A failed length query gives 0 instead of throwing, so only the log tells it from an empty
    // file.
    EXPECT_EQ(HttpUtils::GetFileContentLength(server.Url("/missing")), 0);
    EXPECT_EQ(log.Lines().back().level, runtime::LogLevel::Error);
    // The query gives up after a second, which a loaded machine may need.
    Serve("/large", std::string(300000, 'x'));
    FramesUntil([&] { return HttpUtils::GetFileContentLength(server.Url("/large")) == 300000; });
}

TEST_F(HttpUtilsThreadsTest, BackgroundPostsAnswerOnTheMainThreadAndLogNoToken) {
    const auto onPost = [&](const std::string& response, const std::string& error, const Value& parm) {
        EXPECT_TRUE(runtime::IsMainThread());
        EXPECT_EQ(parm.AsObject(), game);
        // The separator keeps the answer non-empty even if both texts are empty, and shows which
        // of the two was filled.
        answer = response + "|" + error;
    };
    // The byte E9 is "é" in ISO-8859-1 and invalid as UTF-8 here, so the expected text appears
    // only if the answer is decoded with the encoding passed below.
    Serve("/login", "{\"login_token\":\"secret\",\"name\":\"\xE9\"}");
    http.PostWebRequestAsync(server.Url("/login"), "login_token=secret&name=中", {}, "gbk", "iso-8859-1", onPost, game);
    EXPECT_EQ(NextAnswer(), "{\"login_token\":\"secret\",\"name\":\"é\"}|");
    // The request body is converted as well: "中" leaves as the GBK bytes D6 D0, while the log line
    // keeps the readable character and masks the token.
    EXPECT_EQ(server.Requests().back().body, "login_token=secret&name=\xD6\xD0");
    EXPECT_EQ(server.Requests().back().headers["content-type"], "application/x-www-form-urlencoded;charset=gbk");
    EXPECT_TRUE(log.Contains("PostWebRequestAsync Result login_token=***&name=中"));

    http.PostWebRequestAsync(server.Url("/missing"), "store_data=secret", {}, {}, {}, onPost, game);
    EXPECT_THAT(NextAnswer(), StartsWith("|url:" + server.Url("/missing") + " error:"));
    // This covers both posts so far, including the token in the first answer. The callback still
    // receives that token unmasked.
    EXPECT_FALSE(log.Contains("secret"));

    http.PostWebRequestAsync(server.Url("/ok"), "without a callback");
    // Unlike the blocking version, an unsupported address does not throw at the caller but arrives
    // as the callback's error text.
    http.PostWebRequestAsync("/etc/hostname", "", {}, {}, {}, onPost, game);
    EXPECT_THAT(NextAnswer(), StartsWith("|url:/etc/hostname error:"));
    // The server does answer this one; the unknown response encoding alone turns it into an error.
    http.PostWebRequestAsync(server.Url("/ok"), "", {}, {}, "no such encoding", onPost, game);
    EXPECT_THAT(NextAnswer(), StartsWith("|url:" + server.Url("/ok") + " error:"));
    EXPECT_FALSE(log.Contains("without a callback"));
}

TEST_F(HttpUtilsThreadsTest, PostsToASilentServerHoldUpNoOtherWork) {
    Serve("/silent", "", 3600000);
    for (int i = 0; i < 9; ++i) {  // more than the thread pool has threads
        http.PostWebRequestAsync(server.Url("/silent"), "");
    }
    // All nine posts have to be at the server before the probe is queued, otherwise it could
    // finish before they had a chance to occupy the pool.
    FramesUntil([&] { return server.Requests().size() == 9; });
    // The probe passes through a pool thread and then the main thread, so "done" appears only if
    // neither is held up by the answers, which are an hour away.
    runtime::ThreadPool::Queue([] { runtime::ThreadPool::QueueMain([] { runtime::Log::Information("done"); }); });
    FramesUntil([&] { return log.Contains("done"); });
}

TEST_F(HttpUtilsThreadsTest, EachQueuedActionRunsOnce) {
    const HttpUtils::Action later = [&] { answer += "later "; };
    const HttpUtils::Action removed = [&] { answer += "removed "; };
    // This action queues another one while the queue is being run and then throws. Neither may
    // disturb the rest: "second" still runs in the same round, and "later" waits for the next.
    const HttpUtils::Action first = [&] {
        answer += "first ";
        http.CallLaterLock(later);
        throw runtime::Error("thrown");
    };
    // The list holds copies, so an action has to be recognised through a copy for the repeated
    // `first` to be dropped. The empty action must be ignored.
    for (const HttpUtils::Action& action : {first, removed, first, HttpUtils::Action()}) {
        http.CallLaterLock(action);
    }
    http.CallLaterLock([&] { answer += "second "; });
    http.RemoveCallLaterLock(removed);
    EXPECT_EQ(NextAnswer(), "first second ");
    EXPECT_EQ(NextAnswer(), "later ");
}

TEST_F(HttpUtilsThreadsTest, ARetryingDownloadWalksThroughTheServers) {
    BuildConfig::SetAreaType(1);
    BuildConfig::NACdnIpAddressList = {"/first", "/second", "/ok"};
    const auto download = [&](int32_t tryNumMax) {
        // The argument counts retries, not attempts: 1 allows /first and /second and then fails,
        // while 2 also reaches /ok.
        const auto wrapper = NativeWebRequestDecorator::Get(server.Url("/first"), tryNumMax, 0);
        EXPECT_TRUE(wrapper->IsDone());
        runtime::StartRoutine(&http, wrapper->SendWebRequest(Record()));
        // The routine runs its first part immediately, so the request is already under way without
        // a frame having passed.
        EXPECT_FALSE(wrapper->IsDone());
        return wrapper;
    };
    download(1);
    EXPECT_EQ(NextAnswer(), "failed");
    EXPECT_EQ(server.Requests().size(), 2u);
    EXPECT_TRUE(log.Contains(" url = " + server.Url("/second") + " tryNum = 1"));

    download(2);
    EXPECT_EQ(NextAnswer(), "body");

    // Disposal during an attempt, and during the pause between two attempts.
    download(2)->Dispose();
    const auto pausing = download(2);
    // A finished attempt counts as done even while a retry is still due, which makes this the
    // pause between two attempts.
    FramesUntil([&] { return pausing->IsDone(); });
    pausing->Dispose();
    Frames(5);
    EXPECT_EQ(pausing->request()->Url(), server.Url("/first"));
    // Only this test's own pointer is left, so the disposed routine has let go of the wrapper. The
    // unchanged address and the empty answer show that it neither retried nor called back.
    EXPECT_EQ(pausing.use_count(), 1);
    EXPECT_EQ(answer, "");
}

}  // namespace
}  // namespace ZUroz
