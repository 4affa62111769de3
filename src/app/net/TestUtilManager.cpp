#include "app/net/TestUtilManager.h"

#include <arpa/inet.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <list>
#include <string>
#include <thread>
#include <vector>

#include "app/net/ByteSocket.h"
#include "app/net/ByteSocketManager.h"
#include "app/net/Descriptor.h"
#include "app/net/SocketError.h"
#include "app/net/TcpConnection.h"
#include "host/config/SettingBridge.h"
#include "host/util/LoginBridge.h"
#include "runtime/core/Log.h"
#include "runtime/core/Text.h"
#include "runtime/core/ThreadPool.h"

namespace ZUroz {

/// The listening socket, and the thread that waits for it and for all of its peers at once.
class TestUtilManager::Listener {
public:
    Listener(const std::string& address, const std::string& otherPeers) {
        sockaddr_in own{};
        own.sin_family = AF_INET;
        own.sin_port = htons(kPort);
        if (inet_pton(AF_INET, address.c_str(), &own.sin_addr) != 1) {
            throw runtime::IoError("The device has no IPv4 address to listen on.");
        }
        allowed_ = {own.sin_addr.s_addr, htonl(INADDR_LOOPBACK)};
        for (const std::string& peer : runtime::text::Split(otherPeers, "|")) {
            if (in_addr parsed{}; inet_pton(AF_INET, std::string(runtime::text::Trim(peer)).c_str(), &parsed) == 1) {
                allowed_.push_back(parsed.s_addr);
            }
        }

        stop_.id = eventfd(0, EFD_CLOEXEC);
        socket_.id = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
        const int on = 1;  // Connections that the previous listener closed must not keep the port taken.
        if (stop_.id < 0 || socket_.id < 0 || setsockopt(socket_.id, SOL_SOCKET, SO_REUSEADDR, &on, sizeof(on)) != 0 ||
            bind(socket_.id, reinterpret_cast<const sockaddr*>(&own), sizeof(own)) != 0 ||
            listen(socket_.id, kBacklog) != 0) {
            const int error = errno;
            throw SocketException(error, "Cannot listen on " + address + ":" + std::to_string(kPort));
        }
        runtime::Log::Error("开启socket!!!");
        thread_ = std::thread(&Listener::watchconnecting, this);
    }

    ~Listener() {
        eventfd_write(stop_.id, 1);
        thread_.join();
    }

private:
    static constexpr int kBacklog = 5;
    static constexpr int kReadsForEachPeer = 2;
    static constexpr std::size_t kReadSize = 1 << 20;

    struct Peer {
        Descriptor socket;
        int readsLeft = kReadsForEachPeer;
    };

    void watchconnecting() {
        std::vector<uint8_t> buffer(kReadSize);
        while (true) {
            std::vector<pollfd> waits{{stop_.id, POLLIN, 0}, {socket_.id, POLLIN, 0}};
            for (const Peer& peer : peers_) {
                waits.push_back({peer.socket.id, POLLIN, 0});
            }
            if ((poll(waits.data(), waits.size(), -1) < 0 && errno != EINTR) || waits[0].revents != 0) {
                return;
            }
            std::size_t index = 2;
            for (Peer& peer : peers_) {
                if (waits[index++].revents != 0) {
                    Relay(peer, buffer);
                }
            }
            peers_.remove_if([](const Peer& peer) { return peer.readsLeft == 0; });
            if (waits[1].revents != 0 && !Accept()) {
                return;
            }
        }
    }

    /// Returns false if the listening socket has failed.
    bool Accept() {
        sockaddr_in from{};
        socklen_t size = sizeof(from);
        const int id = accept4(socket_.id, reinterpret_cast<sockaddr*>(&from), &size, SOCK_NONBLOCK | SOCK_CLOEXEC);
        if (id < 0) {
            return errno == EAGAIN || errno == EINTR || errno == ECONNABORTED;
        }
        if (std::ranges::count(allowed_, from.sin_addr.s_addr) == 0) {
            close(id);
            return true;
        }
        runtime::Log::Error("连接！！！");
        peers_.emplace_back().socket.id = id;
        return true;
    }

    static void Relay(Peer& peer, std::span<uint8_t> buffer) {
        const ssize_t count = recv(peer.socket.id, buffer.data(), buffer.size(), 0);
        if (count < 0 && (errno == EAGAIN || errno == EINTR)) {
            return;
        }
        --peer.readsLeft;
        if (count < 0) {
            runtime::Log::Error("发送错误！！！！！！");
            return;
        }
        runtime::Log::Error("length:" + std::to_string(count));
        // The main thread owns the connection to the game server, and may replace it at any time.
        runtime::ThreadPool::QueueMain(
            [chunk = std::vector<uint8_t>(buffer.begin(), buffer.begin() + count)] { F_Send_p(chunk); });
    }

    std::vector<in_addr_t> allowed_;
    Descriptor socket_, stop_;
    std::list<Peer> peers_;
    std::thread thread_;
};

TestUtilManager::TestUtilManager() = default;
TestUtilManager::~TestUtilManager() = default;

TestUtilManager& TestUtilManager::Instance() {
    static TestUtilManager& instance = *new TestUtilManager;
    return instance;
}

void TestUtilManager::Init() {
    if (IsOn()) {
        Stop();
        return;
    }
    socketwatch =
        std::make_unique<Listener>(LoginBridge::GetLocalIp(), luaBridge::SettingBridge::ReadValue("QaRelayPeers"));
}

void TestUtilManager::Stop() {
    if (IsOn()) {
        runtime::Log::Error("关闭socket!!!");
        socketwatch.reset();
    }
}

bool TestUtilManager::F_Send_p(std::span<const uint8_t> sendBytes) {
    const std::shared_ptr<TcpConnection> connection = ByteSocketManager::Inst()->GetSocket(true)->GetSocket();
    if (connection == nullptr || !connection->Connected()) {
        return false;
    }
    runtime::Log::Error("sendBytes.Length:" + std::to_string(sendBytes.size()));
    connection->Send(sendBytes);  // A failure closes the connection, whose update then raises the error event.
    return true;
}

}  // namespace ZUroz
