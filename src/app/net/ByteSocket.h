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

/// One connection to a game server, owned by `ByteSocketManager`. Its receive thread cuts the bytes into frames and
/// decodes them. `SingletonUpdate` then delivers the messages and raises the connect and error events. All operations
/// belong to the main thread, and Lua may call them from inside a delivery.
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

    /// Starts to connect; an event reports the result. An existing socket is kept, and its state is reported again.
    void F_Connect(std::string_view pIp, int32_t pPort);
    /// Whether the socket is connected. The answer is also stored as `IsCreateThread`.
    bool F_ConnectState();
    /// Sends the shared outgoing buffer under the id. After false, the next update raises the error event.
    bool F_Send(int32_t proId);
    /// Closes the socket and waits for the receive thread. With `isEvt` the next update raises the error event.
    void F_Close(bool isEvt);
    /// Sets the message ids that this connection accepts. Without a list, it accepts all.
    void setReadMsg(std::optional<std::vector<int32_t>> msg);

    /// Null while the connection is closed.
    std::shared_ptr<TcpConnection> GetSocket() const { return m_socket; }
    /// True from a successful connect until the connection is closed.
    bool IsConnected() const { return m_IsConnected; }
    /// True while a connect is under way.
    bool IsCreateThread() const { return isCreateThread; }

    /// Delivers the messages of both connections, then raises the events of this one.
    void SingletonUpdate();

private:
    class Receiver;

    void ConnectCallback();
    void RecordError(SocketError code);
    void ReveiveSorket(const std::shared_ptr<TcpConnection>& socket);
    static void HandleClassMessages();
    static void DeliverPools();

    const bool isMainSocket;
    std::shared_ptr<TcpConnection> m_socket;
    std::thread ReceiveThread;
    std::optional<std::vector<int32_t>> unigoreMsg;  // the whitelist, guarded by the pool lock

    std::atomic<bool> m_IsConnected = false;
    std::atomic<bool> isCreateThread = false;
    std::atomic<bool> isConnectSuccess = false;  // the connect event is due
    std::atomic<bool> m_isError = false;         // the error event is due
    std::atomic<bool> m_receiveEnded = false;    // the receive thread of `m_socket` has decoded its last frame
    std::atomic<SocketError> m_errorMsg = SocketError::Success;  // the last recorded code
};

}  // namespace ZUroz
