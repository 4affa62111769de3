#include "runtime/net/HttpClient.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <stdexcept>
#include <thread>

#include "runtime/core/Errors.h"
#include "runtime/platform/Files.h"
#include "tests/support/TestServer.h"
#include "tests/support/TlsServer.h"

namespace runtime {
namespace {

using std::chrono::milliseconds;
using std::chrono::steady_clock;

std::string Body(const HttpResponse& response) {
    return {response.body.begin(), response.body.end()};
}

class HttpClientTest : public testing::Test {
protected:
    TestServer server_;
};

TEST_F(HttpClientTest, ReportsOnlyTheFinalHeadersBeforeTheBody) {
    server_.Set("/moved", {.status = 302, .body = "elsewhere", .headers = {{"Location", "/file"}}});
    server_.Set("/file", {.body = "abc", .bodyDelayMilliseconds = 600000});
    std::vector<int64_t> lengths;
    HttpRequest request;
    request.url = server_.Url("/moved");
    request.onHead = [&lengths](const HttpResponse& head) {
        lengths.push_back(head.contentLength);
        return false;
    };
    const HttpResponse response = Fetch(request);
    EXPECT_EQ(lengths, std::vector<int64_t>{3});
    EXPECT_EQ(response.status, 200);
    EXPECT_FALSE(response.Ok());
}

TEST_F(HttpClientTest, SendsEveryPartOfTheRequest) {
    server_.Set("/echo", [](const TestServer::Request& request) {
        return TestServer::Answer{.body = request.method + " " + request.body, .headers = {{"X-Two", "a"}}};
    });
    HttpRequest request;
    request.url = server_.Url("/echo?name=a b&city=上海");
    request.headers = {{"X-Own", "value: 1"}, {"X-Empty", ""}};
    for (const std::string method : {"GET", "HEAD", "POST", "PUT", "DELETE"}) {
        for (const std::string body : {"", "a\nb"}) {
            if (method == "HEAD" && !body.empty()) {
                continue;
            }
            request.method = method;
            request.body.assign(body.begin(), body.end());
            const HttpResponse response = Fetch(request);
            EXPECT_TRUE(response.Ok()) << response.error;
            EXPECT_EQ(Body(response), method == "HEAD" ? "" : method + " " + body);
            EXPECT_EQ(response.headers.at("x-two"), "a");
        }
    }
    const TestServer::Request last = server_.Requests().back();
    EXPECT_EQ(last.path, "/echo?name=a%20b&city=%E4%B8%8A%E6%B5%B7");
    EXPECT_EQ(last.headers.at("x-own"), "value: 1");
    EXPECT_EQ(last.headers.at("x-empty"), "");

    request.headers = {{"X-Own", "1\r\nX-Forged: 2"}};
    EXPECT_FALSE(Fetch(request).Ok());
}

TEST_F(HttpClientTest, RangesComeAsAskedForFromEverywhere) {
    const std::string text = "0123456789";
    Files::WriteText(Files::PersistentFolder() + "/net/a b%.txt", text);
    server_.Set("/ranges", {.body = text, .headers = {}});
    server_.Set("/none", {.body = text, .headers = {}, .ranges = false});
    server_.Set("/chunked", {.body = text, .headers = {}, .ranges = false, .chunked = true, .pieceSize = 3});
    const std::string path = Files::PersistentFolder() + "/net/a b%.txt";
    for (const std::string& url : {server_.Url("/ranges"), server_.Url("/none"), server_.Url("/chunked"), path,
                                   "file://" + path, "FILE://" + Files::PersistentFolder() + "/net/a%20b%25.txt"}) {
        const auto fetch = [&](std::optional<int64_t> from, std::optional<int64_t> to) {
            HttpRequest request;
            request.url = url;
            request.rangeFrom = from;
            request.rangeTo = to;
            const HttpResponse response = Fetch(request);
            EXPECT_EQ(response.error, "") << url;
            return std::to_string(response.status) + " " + Body(response);
        };
        EXPECT_EQ(fetch({}, {}), "200 0123456789") << url;
        EXPECT_EQ(fetch(7, {}), "206 789") << url;
        EXPECT_EQ(fetch(2, 4), "206 234") << url;
        EXPECT_EQ(fetch({}, 0), "206 0") << url;
        EXPECT_EQ(fetch(8, 100), "206 89") << url;
    }
    HttpRequest missing;
    missing.url = path + "x";
    EXPECT_EQ(Fetch(missing).status, 0);
    EXPECT_FALSE(Fetch(missing).Ok());
}

TEST_F(HttpClientTest, HandsOutBlocksButNotTheTextOfAnError) {
    const std::string text(300'000, 'x');
    server_.Set("/large", {.body = text, .headers = {}});
    HttpRequest request;
    std::string got;
    int64_t received = 0, total = 0;
    request.onBlock = [&](std::span<const uint8_t> block) {
        got.append(block.begin(), block.end());
        return true;
    };
    request.onProgress = [&](int64_t now, int64_t all) {
        EXPECT_GT(now, received);
        received = now;
        total = all;
    };
    request.url = server_.Url("/large");
    EXPECT_TRUE(Fetch(request).body.empty());
    EXPECT_EQ(got, text);
    EXPECT_EQ(received, 300'000);
    EXPECT_EQ(total, 300'000);

    got.clear();
    received = 0;
    request.url = server_.Url("/missing");
    const HttpResponse missing = Fetch(request);
    EXPECT_EQ(missing.status, 404);
    EXPECT_EQ(missing.error, "");
    EXPECT_EQ(Body(missing), "not found");
    EXPECT_EQ(got, "");

    request.url = server_.Url("/large");
    request.onProgress = nullptr;
    request.onBlock = [](auto) { return false; };
    EXPECT_FALSE(Fetch(request).Ok());
    request.onBlock = [](auto) -> bool { throw IoError("disk full"); };
    EXPECT_EQ(Fetch(request).error, "disk full");
    request.onBlock = [](auto) -> bool { throw std::logic_error("other"); };
    EXPECT_THROW(Fetch(request), std::logic_error);
    request.onBlock = nullptr;
    EXPECT_TRUE(Fetch(request).Ok());
}

TEST_F(HttpClientTest, EndsInTime) {
    std::atomic<bool> abort = false;
    server_.Set("/silent", {.body = "x", .headers = {}, .delayMilliseconds = 5000});
    server_.Set("/drops", {.body = "xxxxxxxxxxxxxxxx", .headers = {}, .pieceSize = 1, .pieceMilliseconds = 60});
    struct Case {
        const char* path;
        void (*limit)(HttpRequest&);
        int from, to;  // milliseconds
    };
    const Case cases[] = {
        {"/silent", [](HttpRequest& r) { r.totalMilliseconds = 200; }, 190, 400},
        {"/silent", [](HttpRequest& r) { r.stallMilliseconds = 200; }, 190, 400},
        {"/drops", [](HttpRequest& r) { r.totalMilliseconds = 200; }, 190, 400},
        {"/silent", [](HttpRequest&) {}, 190, 300},  // aborted after 200
        {"/drops", [](HttpRequest&) {}, 190, 300},
    };
    for (const Case& one : cases) {
        HttpRequest request;
        request.url = server_.Url(one.path);
        one.limit(request);
        std::thread other;
        if (request.totalMilliseconds == 0 && request.stallMilliseconds == HttpRequest().stallMilliseconds) {
            abort = false;
            request.abort = &abort;
            other = std::thread([&abort] {
                std::this_thread::sleep_for(milliseconds(200));
                abort = true;
            });
        }
        const auto start = steady_clock::now();
        EXPECT_NE(Fetch(request).error, "");
        const auto took = steady_clock::now() - start;
        EXPECT_GE(took, milliseconds(one.from)) << one.path;
        EXPECT_LE(took, milliseconds(one.to)) << one.path;
        if (other.joinable()) {
            other.join();
        }
    }
    HttpRequest patient;  // slow, but never silent for long
    patient.url = server_.Url("/drops");
    patient.stallMilliseconds = 300;
    EXPECT_EQ(Fetch(patient).error, "");
}

TEST_F(HttpClientTest, BrokenAnswersAreErrors) {
    server_.Set("/cut", {.body = "0123456789", .headers = {}, .cutAfter = 4});
    server_.Set("/cutChunks", {.body = "0123456789", .headers = {}, .chunked = true, .cutAfter = 4});
    HttpRequest request;
    for (const std::string& url : {server_.Url("/cut"), server_.Url("/cutChunks"), std::string("http://127.0.0.1:1/"),
                                   std::string("ftp://127.0.0.1/x"), std::string("http://")}) {
        request.url = url;
        EXPECT_FALSE(Fetch(request).Ok()) << url;
    }
}

TEST_F(HttpClientTest, RedirectsNeverReachFiles) {
    Files::WriteText(Files::PersistentFolder() + "/secret", "secret");
    server_.Set("/end", {.body = "end", .headers = {{"X-Last", "1"}}});
    server_.Set("/there", {.status = 302, .body = "moved", .headers = {{"Location", "/end"}, {"X-First", "1"}}});
    server_.Set(
        "/file",
        {.status = 302, .body = "", .headers = {{"Location", "file://" + Files::PersistentFolder() + "/secret"}}});
    HttpRequest request;
    request.url = server_.Url("/there");
    const HttpResponse response = Fetch(request);
    EXPECT_EQ(Body(response), "end");
    EXPECT_EQ(response.url, server_.Url("/end"));
    EXPECT_FALSE(response.headers.contains("x-first"));
    request.followRedirects = false;
    EXPECT_EQ(Fetch(request).status, 302);

    request.followRedirects = true;
    request.url = server_.Url("/file");
    EXPECT_NE(Fetch(request).error, "");
    EXPECT_TRUE(Fetch(request).body.empty());
}

TEST_F(HttpClientTest, RefusesUntrustedCertificatesAndRedirectsThatLeaveHttps) {
    server_.Set("/file", {.body = "plain"});
    const TlsServer secure("HTTP/1.1 302 Found\r\nLocation: " + server_.Url("/file") + "\r\nContent-Length: 0\r\n\r\n");
    HttpRequest request;
    request.url = secure.Url();
    const HttpResponse untrusted = Fetch(request);
    EXPECT_NE(untrusted.error.find("certificate"), std::string::npos) << untrusted.error;
    EXPECT_EQ(untrusted.status, 0);

    const std::string authorities = Files::PersistentFolder() + "/authorities.pem";
    Files::WriteText(authorities, secure.Certificate());
    setenv("SSL_CERT_FILE", authorities.c_str(), 1);
    request.keepHttps = true;
    EXPECT_NE(Fetch(request).error, "");
    EXPECT_TRUE(server_.Requests().empty());
    request.keepHttps = false;
    EXPECT_EQ(Body(Fetch(request)), "plain");
    unsetenv("SSL_CERT_FILE");
}

TEST(UrlTest, EscapesAndBack) {
    EXPECT_EQ(UrlEncode("a-_.~Z9 &%\n\xE4"), "a-_.~Z9%20%26%25%0A%E4");
    EXPECT_EQ(UrlDecode("a%20%e4%E4%2"), "a \xE4\xE4%2");
    EXPECT_EQ(UrlDecode("100%"), "100%");
}

}  // namespace
}  // namespace runtime
