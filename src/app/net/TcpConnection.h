#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <mutex>
#include <span>
#include <string>
#include <vector>

#include "app/net/Descriptor.h"

namespace ZUroz {

/// One TCP socket, from the start of its connect to its end. `ByteSocket` makes a new one for every attempt. One
/// thread, the receive thread, does all the waiting; `Send`, `Close` and `Connected` are for any thread and never
/// block. Failures throw SocketException.
class TcpConnection {
public:
    /// Resolves the host and starts to connect to its first address.
    TcpConnection(const std::string& host, int32_t port);

    /// Whether the connect has succeeded and the connection has not been closed since.
    bool Connected() const { return established && !closed; }
    /// Sends the bytes after those of earlier calls. What the system does not take at once is sent by the receive
    /// thread while it waits. A failure closes the connection.
    void Send(std::span<const uint8_t> bytes);
    /// Shuts the socket down and ends every wait. Bytes that the system has not taken yet are dropped.
    void Close();

    // The waits of the receive thread.
    /// Returns false if the connection was closed first.
    bool WaitUntilConnected();
    /// Waits for at least one byte and returns their number, or 0 after `Close`. Throws when the peer has hung up.
    std::size_t Receive(std::span<uint8_t> buffer);
    /// Waits for at most that time without receiving.
    void Pause(int milliseconds) { Wait(0, milliseconds); }
    /// Throws if the peer has hung up, even if some of its bytes have not been received yet.
    void CheckPeer() const;

private:
    /// Waits for the poll events, a wake-up or the time-out, and sends queued bytes. Returns whether the socket is
    /// ready.
    bool Wait(short events, int milliseconds);
    void SendQueued();  // under `sendLock`
    void Wake();

    const std::string address;  // for error messages
    Descriptor socket, wakeUp;
    std::atomic<bool> established = false, closed = false;
    std::mutex sendLock;
    std::vector<uint8_t> queued;
    std::size_t sentOfQueued = 0;
};

}  // namespace ZUroz
