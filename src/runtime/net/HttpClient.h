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

/// What `Fetch` sends, how long it may take, and who hears of the answer while it comes.
struct HttpRequest {
    std::string method = "GET";
    std::string url;
    std::map<std::string, std::string> headers;
    std::vector<uint8_t> body;
    int32_t connectMilliseconds = 0;  // 0: no limit
    int32_t totalMilliseconds = 0;
    int32_t stallMilliseconds = 0;  // without a byte, from the start on
    std::optional<int64_t> rangeFrom;
    std::optional<int64_t> rangeTo;  // included
    bool followRedirects = true;
    bool https10 = false;  // speaks HTTP/1.0 when the address is https, as the resource servers expect
    /// Set from elsewhere, it ends the request at once.
    const std::atomic<bool>* abort = nullptr;
    /// Gets the body's blocks as they come, in place of `HttpResponse::body`; false ends the request. What a server
    /// sends with an error status is no part of the file: it goes into the response.
    std::function<bool(std::span<const uint8_t>)> onBlock;
    std::function<void(int64_t received, int64_t total)> onProgress;  // of the body; the total is 0 while unknown
};

/// What came back. Plain files answer in the same way.
struct HttpResponse {
    int32_t status = 0;                          // 0: nothing came back
    std::string error;                           // of the network, empty when there was an answer
    std::map<std::string, std::string> headers;  // names in lower case
    std::vector<uint8_t> body;
    std::string url;  // after redirects

    bool Ok() const { return error.empty() && status < 400; }
};

/// Sends the request and waits for its end. Any thread. Plain paths and "file://" read files and answer as a server
/// would. Certificates are always verified. A range comes as asked for, even from a server that sends everything.
/// When a handler throws IoError, that becomes the response's error; other exceptions reach the caller.
HttpResponse Fetch(const HttpRequest& request);

/// Whoever keeps threads that fetch until the process ends calls this before it starts them: only then does the network
/// library outlive them.
void PrepareFetch();

/// Escapes everything but letters, digits and "-_.~".
std::string UrlEncode(std::string_view text);
std::string UrlDecode(std::string_view text);

}  // namespace runtime
