/*
 * Runs a small HTTP server on the loopback interface, with one thread that accepts and one more
 * for each connection. `Serve` loops over reading a request, looking up its answer and sending it,
 * until a step fails or an answer is cut short. The mutex guards the answers and the recorded
 * requests, which tests use while connections are served. `connections_` has no lock: it belongs
 * to the accepting thread until that is joined.
 */
#include "tests/support/TestServer.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <stdexcept>
#include <utility>

#include "runtime/core/Text.h"

TestServer::TestServer() {
    listener_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    // The port was left at 0, so the system picks a free one at the bind, and `getsockname` reads
    // it back into `address`.
    if (bind(listener_, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(listener_, 64) != 0 ||
        getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size) != 0) {
        throw std::runtime_error("The test server could not listen.");
    }
    port_ = ntohs(address.sin_port);
    thread_ = std::thread([this] { Accept(); });
}

// `ending_` cuts the waits short, and shutting the listener down makes `accept4` fail, which ends
// `Accept`. Only after that join can `connections_` no longer grow. Each socket is shut down to
// wake a blocked `recv`, but closed only once its thread has ended, so no thread is left with a
// descriptor number that may be reused.
TestServer::~TestServer() {
    ending_ = true;
    shutdown(listener_, SHUT_RDWR);
    thread_.join();
    for (Connection& connection : connections_) {
        shutdown(connection.socket, SHUT_RDWR);
        connection.thread.join();
        close(connection.socket);
    }
    close(listener_);
}

void TestServer::Set(std::string path, Answer answer) {
    Set(std::move(path), [answer = std::move(answer)](const Request&) { return answer; });
}

// Replaces an earlier answer for the same path. The path must be given without a query. The
// function runs on the connection threads, possibly on several at once.
void TestServer::Set(std::string path, std::function<Answer(const Request&)> answer) {
    const std::lock_guard lock(mutex_);
    answers_.insert_or_assign(std::move(path), std::move(answer));
}

std::string TestServer::Url(std::string_view path) const {
    return "http://127.0.0.1:" + std::to_string(port_) + std::string(path);
}

std::vector<TestServer::Request> TestServer::Requests() const {
    const std::lock_guard lock(mutex_);
    return requests_;
}

void TestServer::Accept() {
    for (;;) {
        const int socket = accept4(listener_, nullptr, nullptr, SOCK_CLOEXEC);
        if (socket < 0) {
            return;
        }
        const int on = 1;  // head and body go out at once, not after the client's next word
        setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
        connections_.push_back({socket, std::thread([this, socket] { Serve(socket); })});
    }
}

void TestServer::Serve(int socket) {
    std::string buffer;
    // Bytes read beyond one request stay in `buffer` for the next, while `request` is cleared so
    // that no header carries over.
    for (Request request; ReadRequest(socket, buffer, request); request = {}) {
        // The function is copied out and called without the lock, so it may itself call `Set` or
        // `Requests`, and a slow one does not hold up other connections.
        std::function<Answer(const Request&)> find;
        {
            const std::lock_guard lock(mutex_);
            // Recorded before the answer goes out, so a client that has its answer also finds its
            // request in `Requests`.
            requests_.push_back(request);
            // The query is left out of the lookup: "/a?b=1" finds the answer for "/a".
            const auto found = answers_.find(request.path.substr(0, request.path.find('?')));
            if (found != answers_.end()) {
                find = found->second;
            }
        }
        if (!Send(socket, request, find ? find(request) : Answer{.status = 404, .body = "not found", .headers = {}})) {
            break;
        }
    }
    shutdown(socket, SHUT_RDWR);  // the descriptor itself stays taken until the server ends
}

bool TestServer::ReadRequest(int socket, std::string& buffer, Request& request) const {
    const auto readMore = [&] {
        char block[16384];
        const ssize_t size = recv(socket, block, sizeof block, 0);
        buffer.append(block, size > 0 ? static_cast<std::size_t>(size) : 0);
        return size > 0;
    };
    std::size_t end;
    while ((end = buffer.find("\r\n\r\n")) == std::string::npos) {
        if (!readMore()) {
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
        // Names are stored in lower case, so the lookups of "content-length" and "range" work
        // however the client spells them. The value starts after the first colon and may contain
        // more of them.
        request.headers[runtime::text::ToLower(lines[i].substr(0, colon))] =
            runtime::text::Trim(std::string_view(lines[i]).substr(colon + 1));
    }
    const auto length = request.headers.find("content-length");
    const std::size_t size = length == request.headers.end() ? 0 : std::strtoull(length->second.c_str(), nullptr, 10);
    // The 4 is the length of the blank line that ends the head. With `end` at 50 and a body of 10
    // bytes, 64 bytes are needed.
    while (buffer.size() < end + 4 + size) {
        if (!readMore()) {
            return false;
        }
    }
    request.body = buffer.substr(end + 4, size);
    buffer.erase(0, end + 4 + size);
    return true;
}

bool TestServer::Send(int socket, const Request& request, const Answer& answer) const {
    if (!Wait(answer.delayMilliseconds)) {
        return false;
    }
    int status = answer.status;
    std::string_view body = answer.body;
    std::string head;
    const auto range = request.headers.find("range");
    if (answer.ranges && status == 200 && range != request.headers.end()) {
        std::size_t from = 0, to = SIZE_MAX;
        // An open range such as "bytes=4-" sets only `from`, and `to` keeps its maximum until it
        // is capped below. For a body of 10 bytes that gives "4-9/10" and 6 bytes.
        std::sscanf(range->second.c_str(), "bytes=%zu-%zu", &from, &to);
        // This also catches an empty body, so `body.size() - 1` below cannot wrap.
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
    // The length is that of the body before `cutAfter` applies, so a cut answer announces more
    // than it sends.
    head += answer.chunked ? "Transfer-Encoding: chunked" : "Content-Length: " + std::to_string(body.size());
    if (!SendAll(socket, head + "\r\n\r\n") || !Wait(answer.bodyDelayMilliseconds)) {
        return false;
    }
    if (request.method == "HEAD") {
        return true;
    }
    const std::size_t total = std::min(answer.cutAfter, body.size());
    // Without a piece size the body goes out in one piece. With 10 bytes and a size of 4, the
    // pieces are 4, 4 and 2 bytes.
    const std::size_t piece = answer.pieceSize != 0 ? answer.pieceSize : std::max<std::size_t>(total, 1);
    for (std::size_t sent = 0; sent < total; sent += piece) {
        const std::string_view part = body.substr(sent, std::min(piece, total - sent));
        char size[24] = "";
        if (answer.chunked) {
            // A chunk begins with its size in hexadecimal, so 10 bytes are announced as "a".
            // Without chunking, `size` stays empty and adds nothing.
            std::snprintf(size, sizeof size, "%zx\r\n", part.size());
        }
        if (!SendAll(socket, size + std::string(part) + (answer.chunked ? "\r\n" : "")) ||
            !Wait(answer.pieceMilliseconds)) {
            return false;
        }
    }
    // A cut body returns false without the closing chunk, so `Serve` ends the connection and the
    // client sees an incomplete answer.
    return total == body.size() && (!answer.chunked || SendAll(socket, "0\r\n\r\n"));
}

bool TestServer::SendAll(int socket, std::string_view bytes) const {
    while (!bytes.empty()) {
        // `send` may take only part of the bytes, hence the loop. `MSG_NOSIGNAL` turns a
        // connection closed by the client into an error instead of a signal that would end the
        // process.
        const ssize_t size = send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (size <= 0) {
            return false;
        }
        bytes.remove_prefix(static_cast<std::size_t>(size));
    }
    return true;
}

// Sleeps in steps of at most 10 ms, so 25 becomes 10, 10 and 5, and notices `ending_` between
// them. False tells the caller to stop because the server is ending.
bool TestServer::Wait(int milliseconds) const {
    for (; milliseconds > 0 && !ending_; milliseconds -= 10) {
        std::this_thread::sleep_for(std::chrono::milliseconds(std::min(milliseconds, 10)));
    }
    return !ending_;
}
