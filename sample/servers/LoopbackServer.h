#pragma once

#include <atomic>
#include <functional>
#include <list>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>

namespace sample {

/// Listens on a free TCP port of 127.0.0.1 and serves each connection on a thread of its own. HttpServer and GameServer
/// are built on it. Its destructor closes all connections and waits for their threads.
class LoopbackServer {
public:
    /// One accepted connection. `Receive`, `Send` and `Sleep` return false once the peer or the server has closed it.
    class Connection {
    public:
        explicit Connection(int socket) : socket_(socket) {}
        /// Waits for more bytes and appends them.
        bool Receive(std::string& buffer) const;
        /// Returns whether `Receive` would return at once, after waiting for that at most so long.
        bool WaitForBytes(int milliseconds) const;
        bool Send(std::string_view bytes) const;
        bool Sleep(int milliseconds) const;

    private:
        friend class LoopbackServer;
        void Close();

        const int socket_;
        std::atomic<bool> closed_ = false;
        std::atomic<bool> served_ = false;  // Its thread has nothing more to do.
        std::thread thread_;
    };

    /// The connection is closed when `serve` returns. Throws IoError if no port is available.
    explicit LoopbackServer(std::function<void(const Connection&)> serve);
    ~LoopbackServer();

    int Port() const { return port_; }
    void SendToAll(std::string_view bytes);
    /// Closes the present connections and keeps listening.
    void CloseConnections();

private:
    void Accept();

    const std::function<void(const Connection&)> serve_;
    int listener_ = -1;
    int port_ = 0;
    std::mutex mutex_;
    std::list<Connection> connections_;
    std::thread thread_;
};

}  // namespace sample
