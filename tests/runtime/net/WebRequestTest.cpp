#include "runtime/net/WebRequest.h"

#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <stdexcept>
#include <string>
#include <thread>

#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
#include "runtime/frame/FrameLoop.h"
#include "runtime/graphics/Texture.h"
#include "runtime/platform/Files.h"
#include "runtime/scene/Node.h"
#include "runtime/scene/Routine.h"
#include "tests/support/Allocations.h"
#include "tests/support/TestServer.h"

namespace runtime {
namespace {

using std::chrono::milliseconds;
using std::chrono::steady_clock;

struct Host : Component {};

class WebRequestThreads : public testing::Test {
protected:
    void SetUp() override { server_.Set("/text", {.body = "text", .headers = {{"X-Own", "1"}}}); }
    void TearDown() override { WebRequest::Reset(); }

    /// Frames until the condition holds; false after some seconds.
    template <class Condition>
    bool DeliverUntil(const Condition& condition) {
        for (int frame = 0; frame < 2000 && !condition(); ++frame) {
            WebRequest::Deliver();
            std::this_thread::sleep_for(milliseconds(2));
        }
        return condition();
    }
    TestServer server_;
};

TEST_F(WebRequestThreads, AnswersInItsFrameAndStaysReadable) {
    int answers = 0;
    const auto request = WebRequest::Get(server_.Url("/text"));
    request->Send([&](WebRequest& done) {
        ++answers;
        EXPECT_EQ(done.Text(), "text");
        done.Release();  // inside its own handler
        EXPECT_EQ(done.Text(), "text");
    });
    EXPECT_THROW(request->Send(), ArgumentError);
    std::this_thread::sleep_for(milliseconds(50));
    EXPECT_EQ(answers, 0);
    EXPECT_FALSE(request->Done());
    ASSERT_TRUE(DeliverUntil([&] { return request->Done(); }));
    WebRequest::Deliver();
    EXPECT_EQ(answers, 1);
    EXPECT_EQ(request->Status(), 200);
    EXPECT_EQ(request->Header("x-OWN"), "1");
    EXPECT_EQ(request->Progress(), 1);
    EXPECT_EQ(request->Error(), "");
}

TEST_F(WebRequestThreads, RoutinesWaitForIt) {
    const auto request = WebRequest::Get(server_.Url("/text"));
    request->Send();
    std::string heard;
    const auto wait = [](std::shared_ptr<WebRequest> request, std::string& heard) -> Steps {
        co_yield UntilDone(request);
        heard = request->Text();
    };
    const Routine routine = StartRoutine(Node::Create()->Add<Host>(), wait(request, heard));
    EXPECT_TRUE(DeliverUntil([&] {
        FrameLoop::Frame();
        return !routine.Running();
    }));
    EXPECT_EQ(heard, "text");
    EXPECT_EQ(request.use_count(), 1);
    FrameLoop::Reset();
}

TEST_F(WebRequestThreads, TellsErrorsApart) {
    const auto missing = WebRequest::Get(server_.Url("/missing"));
    const auto refused = WebRequest::Get("http://127.0.0.1:1/");
    missing->Send();
    refused->Send();
    ASSERT_TRUE(DeliverUntil([&] { return missing->Done() && refused->Done(); }));
    EXPECT_TRUE(missing->IsHttpError() && !missing->IsNetworkError() && !missing->Error().empty());
    EXPECT_TRUE(!refused->IsHttpError() && refused->IsNetworkError() && !refused->Error().empty());
}

TEST_F(WebRequestThreads, DecodesImagesAwayFromTheMainThreadAndOnlyUpToALimit) {
    const auto load = [this](const std::string& url) -> Texture2D* {
        const auto request = WebRequest::GetImage(url);
        request->Send();
        EXPECT_TRUE(DeliverUntil([&] { return request->Done(); }));
        Texture2D* texture = request->TakeTexture();
        EXPECT_EQ(request->Failed(), texture == nullptr);
        EXPECT_EQ(request->TakeTexture(), nullptr);
        return texture;
    };
    const int32_t limit = WebRequest::kMaxWebImageSize;
    const std::string file = Files::PersistentFolder() + "/wide.png";
    Files::Write(file, EncodePng(Image(limit + 1, 1)));
    for (const auto& [width, height] : {std::pair(limit, 100), std::pair(limit + 1, 1), std::pair(1, limit + 1)}) {
        const std::vector<uint8_t> png = EncodePng(Image(width, height));
        server_.Set("/image", {.body = {png.begin(), png.end()}});
        const Allocations allocations;
        const Ref<Texture2D> texture = load(server_.Url("/image"));
        EXPECT_EQ(static_cast<bool>(texture), width <= limit && height <= limit);
        EXPECT_LT(allocations.Largest(), 100'000u);
    }
    EXPECT_EQ(load(file)->Width(), limit + 1);
    EXPECT_EQ(load("file://" + file)->Width(), limit + 1);
    EXPECT_EQ(load(server_.Url("/text")), nullptr);
    EXPECT_EQ(load(server_.Url("/missing")), nullptr);
    Files::Delete(file);
}

TEST_F(WebRequestThreads, PostsForms) {
    std::vector<WebRequest::FormPart> parts = {{"a\"b", {'1', '\r', '\n'}, "", ""},
                                               {"file", {0, 255}, "名.png", "image/png"}};
    const auto request = WebRequest::PostForm(server_.Url("/text"), parts);
    request->Send();
    ASSERT_TRUE(DeliverUntil([&] { return request->Done(); }));
    const TestServer::Request got = server_.Requests().back();
    const std::string type = got.headers.at("content-type");
    const std::string line = "--" + type.substr(type.find('=') + 1);
    using namespace std::string_literals;
    EXPECT_EQ(got.body, line + "\r\nContent-Disposition: form-data; name=\"a%22b\"\r\n\r\n1\r\n\r\n" + line +
                            "\r\nContent-Disposition: form-data; name=\"file\"; filename=\"名.png\"\r\n" +
                            "Content-Type: image/png\r\n\r\n\0\xFF\r\n"s + line + "--\r\n");
}

TEST_F(WebRequestThreads, ASilentServerHoldsUpNoOther) {
    TestServer silent;
    silent.Set("/never", {.delayMilliseconds = 3'600'000});
    for (int i = 0; i < 100; ++i) {
        WebRequest::Get(silent.Url("/never"))->Send();
    }
    const auto request = WebRequest::Get(server_.Url("/text"));
    request->Send();
    EXPECT_TRUE(DeliverUntil([&] { return request->Done(); }));
}

TEST_F(WebRequestThreads, ManyAtOnceWhileSomeAreReleasedAndOthersForgotten) {
    server_.Set("/slow", {.body = "slow", .headers = {}, .delayMilliseconds = 3000});
    int answers = 0;
    std::vector<std::shared_ptr<WebRequest>> slow;
    for (int i = 0; i < 20; ++i) {
        slow.push_back(WebRequest::Get(server_.Url("/slow")));
        slow.back()->Send([](WebRequest&) { ADD_FAILURE() << "was released"; });
    }
    for (int i = 0; i < 40; ++i) {  // nobody keeps these
        WebRequest::Get(server_.Url("/text"))->Send([&](WebRequest&) {
            ++answers;
            throw std::runtime_error("of one handler");
        });
    }
    const Log::Capture log;
    const auto start = steady_clock::now();
    for (const auto& request : slow) {
        request->Release();
        EXPECT_TRUE(request->Done());
        EXPECT_NE(request->Error(), "");
    }
    EXPECT_TRUE(DeliverUntil([&] { return answers == 40; }));
    EXPECT_LT(steady_clock::now() - start, milliseconds(1500));
    EXPECT_TRUE(log.Contains("of one handler"));
}

TEST_F(WebRequestThreads, SilentServersDoNotHoldUpOtherRequests) {
    server_.Set("/silent", {.delayMilliseconds = 600000});
    for (int i = 0; i < 30; ++i) {
        WebRequest::Get(server_.Url("/silent"))->Send();
    }
    const auto request = WebRequest::Get(server_.Url("/text"));
    request->Send();
    EXPECT_TRUE(DeliverUntil([&] { return request->Done(); }));
}

TEST_F(WebRequestThreads, AHandlerMayReleaseOthersAndSendMore) {
    std::shared_ptr<WebRequest> first = WebRequest::Get(server_.Url("/text"));
    std::shared_ptr<WebRequest> second = WebRequest::Get(server_.Url("/text"));
    std::shared_ptr<WebRequest> third;
    bool done = false;
    const auto handler = [&](std::shared_ptr<WebRequest>& other) {
        return [&](WebRequest&) {
            EXPECT_FALSE(third);  // only the first of the two answers
            other->Release();
            third = WebRequest::Get(server_.Url("/text"));
            third->Send([&](WebRequest&) { done = true; });
        };
    };
    first->Send(handler(second));
    second->Send(handler(first));
    std::this_thread::sleep_for(milliseconds(100));  // both are there in the same frame
    EXPECT_TRUE(DeliverUntil([&] { return done; }));
}

TEST_F(WebRequestThreads, EndsQuicklyWithRequestsInFlight) {
    server_.Set("/slow", {.body = "slow", .headers = {}, .delayMilliseconds = 5000});
    for (int i = 0; i < 30; ++i) {
        WebRequest::Get(server_.Url("/slow"))->Send([](WebRequest&) { ADD_FAILURE() << "answered"; });
    }
    std::this_thread::sleep_for(milliseconds(50));
    const auto start = steady_clock::now();
    WebRequest::Reset();
    EXPECT_LT(steady_clock::now() - start, milliseconds(500));
    WebRequest::Deliver();
}

TEST_F(WebRequestThreads, ProcessEndsCleanlyWithRequestsInFlight) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");  // a new process, since a fork would copy only one thread
    // Nothing accepts connections here, so the requests wait without a thread of a server.
    const int listener = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
    socklen_t size = sizeof address;
    ASSERT_EQ(bind(listener, reinterpret_cast<sockaddr*>(&address), size), 0);
    ASSERT_EQ(listen(listener, 16), 0);
    ASSERT_EQ(getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size), 0);
    const std::string url = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/";
    EXPECT_EXIT(
        {
            for (int i = 0; i < 10; ++i) {
                WebRequest::Get(url)->Send();
            }
            std::this_thread::sleep_for(milliseconds(50));
            std::exit(0);
        },
        testing::ExitedWithCode(0), "^$");
    close(listener);
}

}  // namespace
}  // namespace runtime
