#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace runtime {

struct HttpResponse;

/// The parameters of `Fetch`: what to send, the timeouts, and the callbacks that receive the response.
struct HttpRequest {
    std::string method = "GET";
    std::string url;
    std::map<std::string, std::string> headers;
    std::vector<uint8_t> body;
    int32_t connectMilliseconds = 0;  // 0: no limit
    int32_t totalMilliseconds = 0;
    /// The longest time without sending or receiving a byte, including before the first. The default keeps silent
    /// servers from occupying the threads that wait for them. 0: no limit
    int32_t stallMilliseconds = 100000;
    // If set, these replace `stallMilliseconds` until the headers are complete, and from then until the body starts.
    int32_t responseMilliseconds = 0;
    int32_t firstBlockMilliseconds = 0;
    std::optional<int64_t> rangeFrom;
    std::optional<int64_t> rangeTo;  // inclusive
    /// The default of `maxBytes`, so that a server that sends without end cannot fill the memory. Tests lower it.
    static inline int64_t s_maxBytes = int64_t{256} << 20;
    int64_t maxBytes = s_maxBytes;  // A longer `HttpResponse::body` fails the request.
    bool followRedirects = true;
    bool keepHttps = false;  // A redirect from https to http fails the request.
    bool useProxy = true;    // the one that the environment names
    bool https10 = false;    // use HTTP/1.0 for https URLs, as the resource servers expect
    /// Another thread may set this flag to abort the request immediately.
    const std::atomic<bool>* abort = nullptr;
    /// Receives the status and the headers of the final response before its body; returning false aborts the request.
    std::function<bool(const HttpResponse&)> onHead;
    /// If set, receives the body block by block instead of `HttpResponse::body`; returning false aborts the request.
    /// The body of an error response is not passed to it, and is stored in the response.
    std::function<bool(std::span<const uint8_t>)> onBlock;
    std::function<void(int64_t received, int64_t total)> onProgress;  // of the body; the total is 0 while unknown
};

/// The result of `Fetch`. Reading a local file gives the same kind of result.
struct HttpResponse {
    int32_t status = 0;                          // 0 if no response arrived
    std::string error;                           // the network error; empty if a response arrived
    std::map<std::string, std::string> headers;  // names in lower case
    int64_t contentLength = -1;                  // as announced; -1 if it is unknown
    std::vector<uint8_t> body;
    std::string url;        // after redirects
    bool timedOut = false;  // the error is that a time limit was reached

    bool Ok() const { return error.empty() && status < 400; }
};

/// Sends the request and blocks until it completes. May be called from any thread. Plain paths and "file://" URLs read
/// local files. Certificates are always verified; the environment variable SSL_CERT_FILE can name a file of authorities
/// to trust. A requested range is honoured even if the server sends the whole file. An IoError from a callback becomes
/// the response's error; other exceptions propagate to the caller.
HttpResponse Fetch(const HttpRequest& request);

/// Initialises the network library. Call it before starting threads that may fetch until the process exits, so that the
/// library outlives them.
void PrepareFetch();

/// Returns an absolute URL in its escaped, normal form. Throws ParseError if it is malformed.
std::string NormalizeUrl(std::string_view url);
/// Escapes everything but letters, digits and "-_.~".
std::string UrlEncode(std::string_view text);
std::string UrlDecode(std::string_view text);

}  // namespace runtime
