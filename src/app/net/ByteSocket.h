#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <optional>
#include <string_view>
#include <thread>
#include <vector>

#include "app/net/SocketError.h"

namespace ZUroz {

class TcpConnection;

/// One connection to a game server. Its receive thread cuts the bytes into frames and decodes them. The owner,
/// `ByteSocketManager`, delivers the messages and has the events raised. All operations belong to the main thread, and
/// Lua may call them from inside a delivery or an event.
class ByteSocket {
public:
    /// Whether ints are varints on the wire.
    static constexpr bool isMessageCompress = true;
    /// Set once a schema frame has been read. No further frame is then read until `MessageManager::isInited` is set.
    static inline std::atomic<bool> isMsgProtoCome = false;

    explicit ByteSocket(bool isMainSocket) : isMainSocket(isMainSocket) {}
    ~ByteSocket();
    ByteSocket(const ByteSocket&) = delete;
    ByteSocket& operator=(const ByteSocket&) = delete;

    /// Starts to connect; an event reports the result. An existing socket is kept, and if it is connected, the event is
    /// repeated.
    void F_Connect(std::string_view pIp, int32_t pPort);
    /// Whether the socket is connected. The answer is also stored as `IsCreateThread`.
    bool F_ConnectState();
    /// Sends the shared outgoing buffer under the id. Returns false if it cannot. Unless a connect is under way, the
    /// next update then raises the error event.
    bool F_Send(int32_t proId);
    /// Closes the socket and waits for the receive thread. Messages that were not delivered are lost. With `isEvt` the
    /// next update raises the error event.
    void F_Close(bool isEvt);
    /// Sets the message ids that this connection accepts. Without a list, it accepts all.
    void setReadMsg(std::optional<std::vector<int32_t>> msg);

    /// Null while the connection is closed.
    std::shared_ptr<TcpConnection> GetSocket() const { return m_socket; }
    /// The id of that socket, or 0.
    uint32_t SocketId() const;
    /// True from a successful connect until the connection is closed.
    bool IsConnected() const { return m_state == State::Connected || m_state == State::Lost; }
    /// True while a connect is under way.
    bool IsCreateThread() const { return isCreateThread; }

    /// Has the next `RaiseErrorEvent` report a loss. Called before the messages are delivered, so that the event
    /// follows the last of them.
    void NoteLoss() { m_isError = m_isError || m_state == State::Refused || m_state == State::Lost; }
    /// Raises the event of a new connection, once.
    void RaiseConnectEvent();
    /// Closes the connection and raises the event if there was an error.
    void RaiseErrorEvent();

private:
    class Receiver;

    /// What has become of `m_socket`. The receive thread sets the last three.
    enum class State : uint8_t {
        Closed,
        Connecting,
        Connected,
        Refused,  // The connect has failed.
        Lost,     // The connection has ended, and its last frame has been decoded.
    };

    void RecordError(SocketError code);
    void ReveiveSorket(const std::shared_ptr<TcpConnection>& socket);

    const bool isMainSocket;
    std::shared_ptr<TcpConnection> m_socket;
    std::thread ReceiveThread;
    std::optional<std::vector<int32_t>> unigoreMsg;  // the whitelist, guarded by the pool lock

    std::atomic<State> m_state = State::Closed;
    std::atomic<bool> isCreateThread = false;
    bool m_isAnnounced = false;                     // the connect event has been raised
    bool m_isError = false;                         // the error event is due
    SocketError m_errorMsg = SocketError::Success;  // the last recorded code; the receive thread's until it is joined
};

}  // namespace ZUroz
