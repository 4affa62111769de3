/*
 * Runs one TCP connection over a non-blocking socket. `WaitUntilConnected` looks up the host,
 * opens the socket and waits for the connect under a single deadline; after it, `Receive` waits
 * for data and also pushes out bytes that `Send` could not deliver at once. `sendLock` guards the
 * queue of unsent bytes and the creation of the socket. Both waits go through `Wait`, which an
 * event descriptor interrupts when `Send` or `Close` has news from another thread. A failed send
 * is remembered in `sendError` and thrown by `Receive`.
 */
#include "app/net/TcpConnection.h"

#include <netdb.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <future>
#include <system_error>
#include <thread>
#include <utility>

#include "app/net/SocketError.h"
#include "runtime/core/Log.h"

namespace ZUroz {
namespace {

[[noreturn]] void ThrowSystemError(int error, const char* action, const std::string& address) {
    throw SocketException(error, action + address);
}

[[noreturn]] void ThrowHangUp(const std::string& address) {
    throw SocketException(SocketError::ConnectionReset, "The server " + address + " has closed the connection");
}

}  // namespace

TcpConnection::TcpConnection(std::string host, int32_t port)
    : host(std::move(host)), port(port), address(this->host + ":" + std::to_string(port)) {
    // It exists before any socket does, so `Close` can signal at every stage. Being non-blocking,
    // it never holds up a thread that reads it.
    wakeUp.id = eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC);
    if (wakeUp.id < 0) {
        ThrowSystemError(errno, "socket is null for ", address);
    }
}

// The connect ----------------------------------------------------------------------------------------------------

TcpConnection::AddressList TcpConnection::LookUp(const std::string& host, int32_t port, int flags) {
    // The address family stays unspecified, so both IPv4 and IPv6 addresses may be returned.
    addrinfo hints{};
    hints.ai_socktype = SOCK_STREAM;
    hints.ai_flags = AI_NUMERICSERV | flags;
    addrinfo* list = nullptr;
    if (const int error = getaddrinfo(host.c_str(), std::to_string(port).c_str(), &hints, &list)) {
        throw SocketException(SocketError::HostNotFound, "Cannot resolve " + host + ": " + gai_strerror(error));
    }
    // The list carries `freeaddrinfo` as its deleter, so whoever ends up holding it frees it.
    return {list, freeaddrinfo};
}

TcpConnection::AddressList TcpConnection::Resolve(Clock::time_point deadline) const {
    if (port < 0 || port > UINT16_MAX) {
        throw SocketException(SocketError::ConnectionRefused, "The port " + std::to_string(port) + " is out of range");
    }
    try {
        // A literal address needs no name server, so it is resolved right here without a thread.
        return LookUp(host, port, AI_NUMERICHOST);
    } catch (const SocketException&) {  // It is a name.
    }
    // A name server may stay silent for many seconds, and the system's call cannot be interrupted. So it gets a thread
    // of its own, which nobody joins.
    std::packaged_task<AddressList()> lookUp([host = host, port = port] { return LookUp(host, port, 0); });
    // The task owns copies of the host and port, so an abandoned lookup can outlive this object.
    // The future of a packaged task does not block when it is destroyed, which lets the loop below
    // give up early.
    std::future<AddressList> result = lookUp.get_future();
    std::thread(std::move(lookUp)).detach();
    while (result.wait_for(std::chrono::milliseconds(10)) != std::future_status::ready) {
        // A null list tells `WaitUntilConnected` that the connection was closed meanwhile.
        if (closed) {
            return {nullptr, freeaddrinfo};
        }
        if (Clock::now() > deadline) {
            ThrowTimeOut();
        }
    }
    // Also rethrows the exception of a lookup that failed on its thread.
    return result.get();
}

void TcpConnection::Open(const addrinfo& target) {
    const std::lock_guard lock(sendLock);
    // Checked under the lock that `Close` takes after setting the flag: either no socket is
    // created here, or `Close` finds it and shuts it down.
    if (closed) {
        return;
    }
    socket.id = ::socket(target.ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (socket.id < 0) {
        ThrowSystemError(errno, "socket is null for ", address);
    }
    // Results are ignored, so an option that is refused does not prevent the connect. If
    // `s_silentSeconds` were 30, probes would start after 10 idle seconds and repeat every 10, and
    // unconfirmed data would end the connection after 30000 ms.
    const auto set = [this](int level, int option, int value) {
        setsockopt(socket.id, level, option, &value, sizeof(value));
    };
    // Otherwise the second of two quick messages waits for the server to confirm the first.
    set(IPPROTO_TCP, TCP_NODELAY, 1);
    // A server that vanishes with its network does not hang up. An idle connection asks for signs of life.
    set(SOL_SOCKET, SO_KEEPALIVE, 1);
    set(IPPROTO_TCP, TCP_KEEPIDLE, s_silentSeconds / 3);
    set(IPPROTO_TCP, TCP_KEEPINTVL, s_silentSeconds / 3);
    set(IPPROTO_TCP, TCP_USER_TIMEOUT, s_silentSeconds * 1000);
    // EINPROGRESS is the normal answer of a non-blocking socket; the outcome is collected in
    // `WaitUntilConnected`.
    if (::connect(socket.id, target.ai_addr, target.ai_addrlen) != 0 && errno != EINPROGRESS) {
        ThrowSystemError(errno, "Cannot connect to ", address);
    }
}

void TcpConnection::ThrowTimeOut() const {
    throw SocketException(SocketError::TimedOut, "No answer from " + address);
}

bool TcpConnection::WaitUntilConnected() {
    const Clock::time_point deadline = Clock::now() + std::chrono::milliseconds(s_connectMilliseconds);
    if (const AddressList target = Resolve(deadline)) {
        Open(*target);
    }
    // `Wait` also returns false after a wake-up or a signal, so the remaining time is computed
    // anew on each pass.
    while (!closed) {
        const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(deadline - Clock::now()).count();
        if (left <= 0) {
            ThrowTimeOut();
        }
        if (Wait(POLLOUT, static_cast<int>(left))) {
            break;
        }
    }
    if (closed) {
        return false;
    }
    // The socket becomes ready after a failed connect too, so readiness alone proves nothing, and
    // the pending error has to be asked for.
    int error = 0;
    socklen_t size = sizeof(error);
    getsockopt(socket.id, SOL_SOCKET, SO_ERROR, &error, &size);
    // A reset means that the connect succeeded, and what the peer sent before it can still be received.
    if (error != 0 && error != ECONNRESET && error != EPIPE) {
        ThrowSystemError(error, "Cannot connect to ", address);
    }
    established = true;
    return true;
}

// The data -------------------------------------------------------------------------------------------------------

void TcpConnection::Send(std::span<const uint8_t> bytes) {
    const std::lock_guard lock(sendLock);
    // New bytes go behind those still waiting, which keeps the order of the messages. If some
    // remain, the wake-up makes a waiting thread poll again, this time for room to write.
    queued.insert(queued.end(), bytes.begin(), bytes.end());
    SendQueued();
    if (!queued.empty()) {
        Wake();
    }
}

// The caller holds `sendLock`. If the system takes 60 of 100 bytes and then reports EAGAIN, the
// queue stays and the next call goes on at byte 60. It is emptied once all is sent, and also after
// a close or an error, when nothing more can be delivered.
void TcpConnection::SendQueued() {
    while (sentOfQueued < queued.size() && !closed && sendError == 0) {
        // Without MSG_NOSIGNAL, writing to a connection that the peer has closed would raise
        // SIGPIPE, which ends the process by default.
        const ssize_t sent = ::send(socket.id, &queued[sentOfQueued], queued.size() - sentOfQueued, MSG_NOSIGNAL);
        if (sent >= 0) {
            sentOfQueued += sent;
        } else if (const int error = errno; error == EAGAIN) {
            return;
        } else if (error != EINTR) {
            runtime::Log::Error(SocketException(error, "Cannot send to " + address).what());
            sendError = error;
            Wake();
            break;
        }
    }
    queued.clear();
    sentOfQueued = 0;
}

void TcpConnection::Close() {
    // The exchange lets only the first caller go on.
    if (closed.exchange(true)) {
        return;
    }
    std::unique_lock lock(sendLock);
    // The descriptor stays open until the destructor, because the receive thread may still be using it.
    if (socket.id >= 0 && ::shutdown(socket.id, SHUT_RDWR) != 0 && errno != ENOTCONN) {
        runtime::Log::Error("关闭socket出错，错误信息为:" + std::generic_category().message(errno));
    }
    lock.unlock();
    // The shutdown alone does not reach a thread whose poll began without the socket.
    Wake();
}

void TcpConnection::Wake() {
    eventfd_write(wakeUp.id, 1);
}

// Returns true if the socket reported something, which may be mere room for queued bytes or an
// error. So callers must be ready to find no data.
bool TcpConnection::Wait(short events, int milliseconds) {
    std::unique_lock lock(sendLock);
    const auto wanted = static_cast<short>(queued.empty() ? events : events | POLLOUT);
    lock.unlock();

    // A hang-up is reported even if nothing is asked for, so the socket is then left out.
    pollfd waits[] = {{wanted != 0 ? socket.id : -1, wanted, 0}, {wakeUp.id, POLLIN, 0}};
    if (::poll(waits, 2, milliseconds) < 0 && errno != EINTR) {
        ThrowSystemError(errno, "Cannot wait for ", address);
    }
    if (waits[1].revents != 0) {
        eventfd_t count;
        // Reading sets the counter back to zero; otherwise each later poll would return at once.
        eventfd_read(wakeUp.id, &count);
    }
    lock.lock();
    SendQueued();
    return waits[0].revents != 0;
}

std::size_t TcpConnection::Receive(std::span<uint8_t> buffer) {
    while (!closed) {
        // After a failed send it no longer blocks: data that has already arrived is still handed
        // out call by call, and the send error is thrown once nothing is left.
        Wait(POLLIN, sendError == 0 ? -1 : 0);
        const ssize_t count = ::recv(socket.id, buffer.data(), buffer.size(), 0);
        // Comes before the count is judged, because our own shutdown makes `recv` return 0 as
        // well, which would pass for a hang-up by the server.
        if (closed) {
            break;
        }
        if (count > 0) {
            return static_cast<std::size_t>(count);
        }
        if (count == 0) {
            ThrowHangUp(address);
        }
        if (errno != EAGAIN && errno != EINTR) {
            ThrowSystemError(errno, "Cannot receive from ", address);
        }
        if (sendError != 0) {
            ThrowSystemError(sendError, "Cannot send to ", address);
        }
    }
    return 0;
}

void TcpConnection::CheckPeer() const {
    // Looks without waiting and consumes no data. POLLRDHUP reports that the peer has stopped
    // sending, even while received bytes are still unread.
    pollfd wait{socket.id, POLLRDHUP, 0};
    if (::poll(&wait, 1, 0) > 0 && !closed) {
        ThrowHangUp(address);
    }
}

}  // namespace ZUroz
