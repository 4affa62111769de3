#pragma once

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/un.h>

#include <cerrno>
#include <chrono>
#include <thread>
#include <vector>

#include "app/net/Descriptor.h"
#include "app/net/TestUtilManager.h"
#include "host/util/LoginBridge.h"

/// The QA relay has a fixed port, so test processes that run at the same time take turns while they hold this.
class RelayPortLock {
public:
    RelayPortLock() {
        const sockaddr_un name{AF_UNIX, "\0qa-relay-test"};  // An abstract name is released with its socket.
        socket_.id = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
        while (bind(socket_.id, reinterpret_cast<const sockaddr*>(&name), sizeof(name)) != 0 && errno == EADDRINUSE) {
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
        }
    }

private:
    ZUroz::Descriptor socket_;
};

/// A QA tool that connects from the given address of the loopback network, or else from the device's own.
class RelayPeer {
public:
    explicit RelayPeer(const char* from = nullptr) {
        socket_.id = socket(AF_INET, SOCK_STREAM, 0);
        if (from != nullptr) {
            const sockaddr_in own{AF_INET, 0, {inet_addr(from)}, {}};
            EXPECT_EQ(bind(socket_.id, reinterpret_cast<const sockaddr*>(&own), sizeof(own)), 0);
        }
        const in_addr device{inet_addr(ZUroz::LoginBridge::GetLocalIp().c_str())};
        const sockaddr_in relay{AF_INET, htons(ZUroz::TestUtilManager::kPort), device, {}};
        EXPECT_EQ(connect(socket_.id, reinterpret_cast<const sockaddr*>(&relay), sizeof(relay)), 0);
    }
    void Send(const std::vector<uint8_t>& bytes) { send(socket_.id, bytes.data(), bytes.size(), MSG_NOSIGNAL); }
    /// Waits until the relay closes the connection. Returns false if it sends something instead.
    bool IsClosed() {
        char byte = 0;
        return recv(socket_.id, &byte, 1, 0) <= 0;
    }

private:
    ZUroz::Descriptor socket_;
};
