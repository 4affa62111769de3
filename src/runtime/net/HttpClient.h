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

struct HttpRequest {
    std::string method = "GET";
    std::string url;
    std::map<std::string, std::string> headers;
    std::vector<uint8_t> body;
    int32_t connectMilliseconds = 0;  // 0: no limit
    int32_t totalMilliseconds = 0;
    int32_t stallMilliseconds = 0;  // without a byte
    std::optional<int64_t> rangeFrom;
    std::optional<int64_t> rangeTo;  // included
    bool followRedirects = true;
    /// Set from elsewhere, it ends the request.
    const std::atomic<bool>* abort = nullptr;
    /// Gets the body's blocks as they come, in place of `HttpResponse::body`; false ends the request.
    std::function<bool(std::span<const uint8_t>)> onBlock;
    std::function<void(int64_t received, int64_t total)> onProgress;
};

struct HttpResponse {
    int32_t status = 0;                          // 0: nothing came back
    std::string error;                           // of the network, empty when there was an answer
    std::map<std::string, std::string> headers;  // names in lower case
    std::vector<uint8_t> body;
    std::string url;  // after redirects

    bool Ok() const { return error.empty() && status < 400; }
};

/// Sends the request and waits for its end. Any thread. Plain paths and "file://" read files. Certificates are
/// always verified.
HttpResponse Fetch(const HttpRequest& request);

/// Escapes everything but letters, digits and "-_.~".
std::string UrlEncode(std::string_view text);
std::string UrlDecode(std::string_view text);

}  // namespace runtime
