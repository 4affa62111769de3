#include "app/net/TcpConnection.h"

#include <netdb.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <memory>
#include <system_error>

#include "app/net/SocketError.h"
#include "runtime/core/Log.h"

namespace ZUroz {
namespace {

using AddressList = std::unique_ptr<addrinfo, void (*)(addrinfo*)>;

AddressList Resolve(const std::string& host, int32_t port) {
    if (port < 0 || port > UINT16_MAX) {
        throw SocketException(SocketError::ConnectionRefused, "The port " + std::to_string(port) + " is out of range");
    }
    addrinfo hints{};
    hints.ai_socktype = SOCK_STREAM;
    hints.ai_flags = AI_NUMERICSERV;
    addrinfo* list = nullptr;
    if (const int error = getaddrinfo(host.c_str(), std::to_string(port).c_str(), &hints, &list)) {
        throw SocketException(SocketError::HostNotFound, "Cannot resolve " + host + ": " + gai_strerror(error));
    }
    return {list, freeaddrinfo};
}

[[noreturn]] void ThrowSystemError(int error, const char* action, const std::string& address) {
    throw SocketException(error, action + address);
}

[[noreturn]] void ThrowHangUp(const std::string& address) {
    throw SocketException(SocketError::ConnectionReset, "The server " + address + " has closed the connection");
}

}  // namespace

TcpConnection::TcpConnection(const std::string& host, int32_t port) : address(host + ":" + std::to_string(port)) {
    const AddressList target = Resolve(host, port);
    wakeUp.id = eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC);
    if (wakeUp.id >= 0) {
        socket.id = ::socket(target->ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    }
    if (socket.id < 0) {
        ThrowSystemError(errno, "socket is null for ", address);
    }
    if (::connect(socket.id, target->ai_addr, target->ai_addrlen) != 0 && errno != EINPROGRESS) {
        ThrowSystemError(errno, "Cannot connect to ", address);
    }
}

void TcpConnection::Send(std::span<const uint8_t> bytes) {
    const std::lock_guard lock(sendLock);
    queued.insert(queued.end(), bytes.begin(), bytes.end());
    SendQueued();
    if (!queued.empty()) {
        Wake();
    }
}

void TcpConnection::SendQueued() {
    while (sentOfQueued < queued.size() && !closed) {
        const ssize_t sent = ::send(socket.id, &queued[sentOfQueued], queued.size() - sentOfQueued, MSG_NOSIGNAL);
        if (sent >= 0) {
            sentOfQueued += sent;
        } else if (const int error = errno; error == EAGAIN) {
            return;
        } else if (error != EINTR) {
            runtime::Log::Error(SocketException(error, "Cannot send to " + address).what());
            Close();
        }
    }
    queued.clear();
    sentOfQueued = 0;
}

void TcpConnection::Close() {
    if (closed.exchange(true)) {
        return;
    }
    // The descriptor stays open until the destructor, because the receive thread may still be using it.
    if (::shutdown(socket.id, SHUT_RDWR) != 0 && errno != ENOTCONN) {
        runtime::Log::Error("关闭socket出错，错误信息为:" + std::generic_category().message(errno));
    }
    Wake();
}

void TcpConnection::Wake() {
    eventfd_write(wakeUp.id, 1);
}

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
        eventfd_read(wakeUp.id, &count);
    }
    lock.lock();
    SendQueued();
    return waits[0].revents != 0;
}

bool TcpConnection::WaitUntilConnected() {
    while (!closed && !Wait(POLLOUT, -1)) {
    }
    int error = 0;
    socklen_t size = sizeof(error);
    getsockopt(socket.id, SOL_SOCKET, SO_ERROR, &error, &size);
    if (closed) {
        return false;
    }
    // A reset means that the connect succeeded, and what the peer sent before it can still be received.
    if (error != 0 && error != ECONNRESET && error != EPIPE) {
        ThrowSystemError(error, "Cannot connect to ", address);
    }
    established = true;
    return true;
}

std::size_t TcpConnection::Receive(std::span<uint8_t> buffer) {
    while (!closed) {
        Wait(POLLIN, -1);
        const ssize_t count = ::recv(socket.id, buffer.data(), buffer.size(), 0);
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
    }
    return 0;
}

void TcpConnection::CheckPeer() const {
    pollfd wait{socket.id, POLLRDHUP, 0};
    if (::poll(&wait, 1, 0) > 0 && !closed) {
        ThrowHangUp(address);
    }
}

}  // namespace ZUroz
