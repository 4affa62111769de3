/*
 * Accepts TCP connections on one thread and runs `serve_` for each on another. Closing a
 * connection only shuts its socket down, which wakes a thread blocked on it. The descriptor is
 * released once that thread has been joined, either when a later connection arrives or in the
 * destructor. The mutex guards the list of connections.
 */
#include "sample/servers/LoopbackServer.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>

#include "runtime/core/Errors.h"

namespace sample {

bool LoopbackServer::Connection::Receive(std::string& buffer) const {
    char block[16384];
    const ssize_t size = recv(socket_, block, sizeof block, 0);
    buffer.append(block, size > 0 ? static_cast<std::size_t>(size) : 0);
    return size > 0;
}

bool LoopbackServer::Connection::WaitForBytes(int milliseconds) const {
    pollfd request{socket_, POLLIN, 0};
    // A hang-up also counts as readable, since Receive then returns at once with false. A timeout
    // yields 0.
    return poll(&request, 1, milliseconds) > 0;
}

bool LoopbackServer::Connection::Send(std::string_view bytes) const {
    while (!bytes.empty()) {
        // A call may take only part of the bytes, so the loop sends the rest. MSG_NOSIGNAL turns a
        // lost peer into an error instead of a SIGPIPE.
        const ssize_t size = send(socket_, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (size <= 0) {
            return false;
        }
        bytes.remove_prefix(static_cast<std::size_t>(size));
    }
    return true;
}

bool LoopbackServer::Connection::Sleep(int milliseconds) const {
    // Steps of at most 10 ms let the wait notice Close soon: 25 ms are slept as 10, 10 and 5.
    for (; milliseconds > 0 && !closed_; milliseconds -= 10) {
        std::this_thread::sleep_for(std::chrono::milliseconds(std::min(milliseconds, 10)));
    }
    return !closed_;
}

/// The descriptor stays open until the server is destroyed, so that its number is not reused while a thread has it.
void LoopbackServer::Connection::Close() {
    closed_ = true;
    shutdown(socket_, SHUT_RDWR);
}

LoopbackServer::LoopbackServer(std::function<void(const Connection&)> serve) : serve_(std::move(serve)) {
    listener_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    // The port in `address` is still 0, so bind picks a free one and getsockname reads it back.
    if (bind(listener_, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(listener_, 64) != 0 ||
        getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size) != 0) {
        close(listener_);
        throw runtime::IoError("A server cannot listen on 127.0.0.1.");
    }
    port_ = ntohs(address.sin_port);
    thread_ = std::thread([this] { Accept(); });
}

LoopbackServer::~LoopbackServer() {
    // The accept thread must end first, because the loop below walks the list without the lock and
    // no connection may be added meanwhile.
    shutdown(listener_, SHUT_RDWR);
    thread_.join();
    CloseConnections();
    for (Connection& connection : connections_) {
        connection.thread_.join();
        close(connection.socket_);
    }
    close(listener_);
}

void LoopbackServer::SendToAll(std::string_view bytes) {
    const std::lock_guard lock(mutex_);
    for (const Connection& connection : connections_) {
        connection.Send(bytes);
    }
}

void LoopbackServer::CloseConnections() {
    const std::lock_guard lock(mutex_);
    for (Connection& connection : connections_) {
        connection.Close();
    }
}

void LoopbackServer::Accept() {
    for (;;) {
        const int socket = accept4(listener_, nullptr, nullptr, SOCK_CLOEXEC);
        if (socket < 0 && (errno == EINTR || errno == ECONNABORTED)) {
            continue;
        }
        if (socket < 0) {
            return;
        }
        const int on = 1;  // Small writes leave at once and do not wait for the peer's acknowledgement.
        setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
        const std::lock_guard lock(mutex_);
        std::erase_if(connections_, [](Connection& old) {
            if (!old.served_) {
                return false;
            }
            old.thread_.join();
            close(old.socket_);
            return true;
        });
        // A std::list keeps its elements in place, so the thread's reference stays valid while
        // others are added or erased.
        Connection& connection = connections_.emplace_back(socket);
        connection.thread_ = std::thread([this, &connection] {
            serve_(connection);
            connection.Close();
            // This is set last, so joining a thread marked this way does not wait for `serve_`.
            connection.served_ = true;
        });
    }
}

}  // namespace sample
