#pragma once

#include <atomic>
#include <chrono>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <mutex>
#include <span>
#include <string>
#include <vector>

#include "app/net/Descriptor.h"

struct addrinfo;

namespace ZUroz {

/// One TCP socket, from the start of its connect to its end. `ByteSocket` makes a new one for every attempt. One
/// thread, the receive thread, does all the waiting; `Send`, `Close` and `Connected` are for any thread and never
/// block. Failures throw SocketException.
class TcpConnection {
public:
    /// A connect fails after this time. Tests lower it.
    static inline int32_t s_connectMilliseconds = 15000;
    /// A connection fails if the server's system has not answered for this time. Tests lower it.
    static inline int32_t s_silentSeconds = 30;

    TcpConnection(std::string host, int32_t port);

    /// Tells this connection from all others, also from later ones. Never 0.
    const uint32_t id = ++lastId;

    /// Whether the connect has succeeded and the connection has not been closed since.
    bool Connected() const { return established && !closed; }
    /// Sends the bytes after those of earlier calls. What the system does not take at once is sent by the receive
    /// thread while it waits. After a failure, `Receive` still returns what has arrived, and then throws.
    void Send(std::span<const uint8_t> bytes);
    /// Shuts the socket down and ends every wait. Bytes that the system has not taken yet are dropped.
    void Close();

    // The waits of the receive thread.
    /// Connects to the first address of the host. Returns false if the connection was closed first.
    bool WaitUntilConnected();
    /// Waits for at least one byte and returns their number, or 0 after `Close`. Throws when the peer has hung up.
    std::size_t Receive(std::span<uint8_t> buffer);
    /// Waits for at most that time without receiving.
    void Pause(int milliseconds) { Wait(0, milliseconds); }
    /// Throws if the peer has hung up, even if some of its bytes have not been received yet.
    void CheckPeer() const;

private:
    using Clock = std::chrono::steady_clock;
    using AddressList = std::unique_ptr<addrinfo, void (*)(addrinfo*)>;

    static AddressList LookUp(const std::string& host, int32_t port, int flags);
    /// Null if the connection was closed first.
    AddressList Resolve(Clock::time_point deadline) const;
    /// Starts to connect, unless the connection has been closed.
    void Open(const addrinfo& target);
    [[noreturn]] void ThrowTimeOut() const;
    /// Waits for the poll events, a wake-up or the time-out, and sends queued bytes. Returns whether the socket is
    /// ready.
    bool Wait(short events, int milliseconds);
    void SendQueued();  // under `sendLock`
    void Wake();

    static inline std::atomic<uint32_t> lastId = 0;

    const std::string host;
    const int32_t port;
    const std::string address;  // for error messages
    Descriptor socket, wakeUp;
    std::atomic<bool> established = false, closed = false;
    std::atomic<int> sendError = 0;
    std::mutex sendLock;  // guards the queue, and the creation of the socket
    std::vector<uint8_t> queued;
    std::size_t sentOfQueued = 0;
};

}  // namespace ZUroz
