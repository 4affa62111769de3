#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

#include "sample/servers/LoopbackServer.h"

namespace sample {

/// A small HTTP server on 127.0.0.1: the sample's origin, and the peer of every test that loads from the network. It
/// ignores queries and answers HEAD and range requests. The fields of `Answer` let a test inject faults.
class HttpServer {
public:
    struct Request {
        std::string method;
        std::string path;  // with the query
        std::string version;
        std::map<std::string, std::string> headers;  // names in lower case
        std::string body;
    };
    struct Answer {
        int status = 200;
        std::string body{};
        std::map<std::string, std::string> headers{};
        bool ranges = true;               // cuts the body to the range that was asked for
        bool chunked = false;             // in place of a length
        int delayMilliseconds = 0;        // before the first byte
        int bodyDelayMilliseconds = 0;    // between the headers and the body
        std::size_t pieceSize = 0;        // sends the body in pieces of this size,
        int pieceMilliseconds = 0;        // waiting so long after each
        std::size_t cutAfter = SIZE_MAX;  // closes the connection after so many bytes of the body
    };

    /// Serves the files of the folder, if one is given. All other paths answer 404.
    explicit HttpServer(std::string folder = "");

    /// Replaces the answer for one path. A function runs on the thread of the connection.
    void Set(std::string path, Answer answer);
    template <std::invocable<const Request&> Function>
    void Set(std::string path, Function answer) {
        SetFunction(std::move(path), std::move(answer));
    }
    /// The answer from the folder, for a test that wants to change it: `auto cut = FileAnswer(path); cut.cutAfter = 9`.
    Answer FileAnswer(std::string_view path) const;

    std::string Url(std::string_view path) const;
    int Port() const { return server_.Port(); }
    std::vector<Request> Requests() const;

private:
    void SetFunction(std::string path, std::function<Answer(const Request&)> answer);
    void Serve(const LoopbackServer::Connection& connection);
    Answer FindAnswer(const Request& request);

    const std::string folder_;
    mutable std::mutex mutex_;
    std::map<std::string, std::function<Answer(const Request&)>, std::less<>> answers_;
    std::vector<Request> requests_;
    LoopbackServer server_;  // It is last, so its threads end before the other members are destroyed.
};

}  // namespace sample
