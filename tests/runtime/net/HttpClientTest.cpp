#include "runtime/net/HttpClient.h"

#include <gtest/gtest.h>
#include <netinet/in.h>
#include <openssl/ssl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <stdexcept>
#include <thread>

#include "runtime/core/Errors.h"
#include "runtime/platform/Files.h"
#include "tests/support/TestServer.h"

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
        if (request.totalMilliseconds + request.stallMilliseconds == 0) {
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

TEST_F(HttpClientTest, RefusesACertificateThatNobodyVouchesFor) {
    // A server with a certificate that it signed itself.
    EVP_PKEY* key = EVP_EC_gen("P-256");
    X509* certificate = X509_new();
    X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
    X509_set_pubkey(certificate, key);
    X509_NAME_add_entry_by_txt(X509_get_subject_name(certificate), "CN", MBSTRING_ASC,
                               reinterpret_cast<const unsigned char*>("localhost"), -1, -1, 0);
    X509_set_issuer_name(certificate, X509_get_subject_name(certificate));
    X509_sign(certificate, key, EVP_sha256());
    SSL_CTX* context = SSL_CTX_new(TLS_server_method());
    ASSERT_EQ(SSL_CTX_use_certificate(context, certificate), 1);
    ASSERT_EQ(SSL_CTX_use_PrivateKey(context, key), 1);

    const int listener = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    ASSERT_EQ(bind(listener, reinterpret_cast<sockaddr*>(&address), size), 0);
    ASSERT_EQ(listen(listener, 1), 0);
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
    std::thread server([&] {
        const int connection = accept(listener, nullptr, nullptr);
        SSL* ssl = SSL_new(context);
        SSL_set_fd(ssl, connection);
        EXPECT_NE(SSL_accept(ssl), 1);
        SSL_free(ssl);
        close(connection);
    });
    HttpRequest request;
    request.url = "https://localhost:" + std::to_string(ntohs(address.sin_port)) + "/";
    request.https10 = true;
    const HttpResponse response = Fetch(request);
    EXPECT_NE(response.error.find("certificate"), std::string::npos) << response.error;
    EXPECT_EQ(response.status, 0);
    server.join();
    close(listener);
    SSL_CTX_free(context);
    X509_free(certificate);
    EVP_PKEY_free(key);
}

TEST(UrlTest, EscapesAndBack) {
    EXPECT_EQ(UrlEncode("a-_.~Z9 &%\n\xE4"), "a-_.~Z9%20%26%25%0A%E4");
    EXPECT_EQ(UrlDecode("a%20%e4%E4%2"), "a \xE4\xE4%2");
    EXPECT_EQ(UrlDecode("100%"), "100%");
}

}  // namespace
}  // namespace runtime
