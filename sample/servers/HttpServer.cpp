/*
 * Answers HTTP/1.1 requests on the connections of a LoopbackServer. Serve reads a request, finds
 * its answer and sends it, and repeats this until reading or sending reports that the connection
 * is finished. An answer comes from the function registered for the path, or else from a file of
 * the folder. Connection threads and callers share the registered functions and the recorded
 * requests, so one mutex guards both.
 */
#include "sample/servers/HttpServer.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <utility>

#include "runtime/core/Errors.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Files.h"

namespace sample {
namespace {

using Answer = HttpServer::Answer;
using Connection = LoopbackServer::Connection;
using Request = HttpServer::Request;

// Returns false if the connection ends early or the request line does not have three parts.
// `buffer` may already hold bytes of this request from the read before.
bool ReadRequest(const Connection& connection, std::string& buffer, Request& request) {
    std::size_t end;
    while ((end = buffer.find("\r\n\r\n")) == std::string::npos) {
        if (!connection.Receive(buffer)) {
            return false;
        }
    }
    const std::vector<std::string> lines = runtime::text::Split(buffer.substr(0, end), "\n");
    const std::vector<std::string> first = runtime::text::Split(runtime::text::Trim(lines[0]), " ");
    if (first.size() != 3) {
        return false;
    }
    request.method = first[0];
    request.path = first[1];
    request.version = first[2];
    for (std::size_t i = 1; i < lines.size(); ++i) {
        const std::size_t colon = lines[i].find(':');
        // Names in lower case let the lookups of content-length and range work however the client
        // spells them. A repeated name keeps its last value.
        request.headers[runtime::text::ToLower(lines[i].substr(0, colon))] =
            runtime::text::Trim(std::string_view(lines[i]).substr(colon + 1));
    }
    const auto length = request.headers.find("content-length");
    const std::size_t size = length == request.headers.end() ? 0 : std::strtoull(length->second.c_str(), nullptr, 10);
    // The 4 is the length of the marker that ends the head. If the marker starts at 100 and the
    // body has 20 bytes, the buffer must hold 124.
    while (buffer.size() < end + 4 + size) {
        if (!connection.Receive(buffer)) {
            return false;
        }
    }
    request.body = buffer.substr(end + 4, size);
    buffer.erase(0, end + 4 + size);
    return true;
}

/// Returns whether the connection can carry another request.
bool SendAnswer(const Connection& connection, const Request& request, const Answer& answer) {
    if (!connection.Sleep(answer.delayMilliseconds)) {
        return false;
    }
    int status = answer.status;
    std::string_view body = answer.body;
    std::string head;
    const auto range = request.headers.find("range");
    if (answer.ranges && status == 200 && range != request.headers.end()) {
        // An open range such as bytes=5- leaves `to` at its maximum, which is then lowered to the
        // last byte: a body of 10 bytes gives 5-9/10. A start at or past the end gives 416, so an
        // empty body has no valid range.
        std::size_t from = 0, to = SIZE_MAX;
        std::sscanf(range->second.c_str(), "bytes=%zu-%zu", &from, &to);
        if (from >= body.size()) {
            status = 416;
            head = "Content-Range: bytes */" + std::to_string(body.size()) + "\r\n";
            body = {};
        } else {
            status = 206;
            to = std::min(to, body.size() - 1);
            head = "Content-Range: bytes " + std::to_string(from) + "-" + std::to_string(to) + "/" +
                   std::to_string(body.size()) + "\r\n";
            body = body.substr(from, to - from + 1);
        }
    }
    head = "HTTP/1.1 " + std::to_string(status) + " Answer\r\n" + head;
    for (const auto& [name, value] : answer.headers) {
        head += name + ": " + value + "\r\n";
    }
    // The length is taken after the range is applied but ignores cutAfter, so the client can tell
    // that a cut body is incomplete.
    head += answer.chunked ? "Transfer-Encoding: chunked" : "Content-Length: " + std::to_string(body.size());
    if (!connection.Send(head + "\r\n\r\n") || !connection.Sleep(answer.bodyDelayMilliseconds)) {
        return false;
    }
    if (request.method == "HEAD") {
        return true;
    }
    const std::size_t total = std::min(answer.cutAfter, body.size());
    const std::size_t piece = answer.pieceSize != 0 ? answer.pieceSize : std::max<std::size_t>(total, 1);
    for (std::size_t sent = 0; sent < total; sent += piece) {
        const std::string_view part = body.substr(sent, std::min(piece, total - sent));
        char size[24] = "";
        // A chunk starts with its size in hexadecimal, so 16 bytes are announced as 10. Without
        // chunking, `size` stays empty and adds nothing.
        if (answer.chunked) {
            std::snprintf(size, sizeof size, "%zx\r\n", part.size());
        }
        if (!connection.Send(size + std::string(part) + (answer.chunked ? "\r\n" : "")) ||
            !connection.Sleep(answer.pieceMilliseconds)) {
            return false;
        }
    }
    // A cut body gets no closing chunk and returns false, which makes Serve end the connection.
    return total == body.size() && (!answer.chunked || connection.Send("0\r\n\r\n"));
}

}  // namespace

HttpServer::HttpServer(std::string folder)
    : folder_(std::move(folder)), server_([this](const Connection& connection) { Serve(connection); }) {}

void HttpServer::Set(std::string path, Answer answer) {
    Set(std::move(path), [answer = std::move(answer)](const Request&) { return answer; });
}

void HttpServer::SetFunction(std::string path, std::function<Answer(const Request&)> answer) {
    const std::lock_guard lock(mutex_);
    answers_.insert_or_assign(std::move(path), std::move(answer));
}

std::string HttpServer::Url(std::string_view path) const {
    return "http://127.0.0.1:" + std::to_string(Port()) + std::string(path);
}

std::vector<HttpServer::Request> HttpServer::Requests() const {
    const std::lock_guard lock(mutex_);
    return requests_;
}

HttpServer::Answer HttpServer::FileAnswer(std::string_view path) const {
    const Answer notFound{.status = 404, .body = "not found"};
    if (folder_.empty()) {
        return notFound;
    }
    try {
        path.remove_prefix(std::min(path.find_first_not_of('/'), path.size()));
        const std::vector<uint8_t> file = runtime::Files::Read(runtime::Files::Inside(folder_, path));
        return {.body = std::string(file.begin(), file.end())};
    } catch (const runtime::IoError&) {
        return notFound;
    }
}

void HttpServer::Serve(const Connection& connection) {
    std::string buffer;
    Request request;
    while (ReadRequest(connection, buffer, request) && SendAnswer(connection, request, FindAnswer(request))) {
        // The headers of this request would otherwise remain for the next one, and an old range
        // would cut its answer.
        request = {};
    }
}

HttpServer::Answer HttpServer::FindAnswer(const Request& request) {
    const std::string path = request.path.substr(0, request.path.find('?'));
    std::function<Answer(const Request&)> answer;
    {
        const std::lock_guard lock(mutex_);
        requests_.push_back(request);
        if (const auto found = answers_.find(path); found != answers_.end()) {
            answer = found->second;
        }
    }
    // The function is a copy and runs after the lock is released, so it may call Set or Requests
    // itself, and a slow one does not hold up other connections.
    return answer ? answer(request) : FileAnswer(path);
}

}  // namespace sample
