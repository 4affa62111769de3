#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "kernel/core/Singleton.h"

namespace ZUroz {

class ByteSocket;

/// The engine service that owns the main and the cross-server connection. Lua reaches it through `SocketBridge`. On
/// every logic frame it delivers what the connections and the blob unpacker have decoded. Main thread only.
class ByteSocketManager : public LightQz::Singleton {
public:
    /// Returns the instance, which is created on first use. The application registers it with the frame driver.
    static ByteSocketManager* Inst();

    void InitSingleton() override {}
    /// Closes both connections, ends all threads, and drops the schema and everything that was not delivered.
    void UnInitSingleton() override;
    void SingletonUpdate(double fTime, float fDTime) override;

    // `isMainSocket` chooses between the main and the cross-server connection.
    void F_Connect(std::string_view pIp, int32_t pPort, bool pIslogin, bool pForceQuit, bool isMainSocket);
    /// Sends the shared outgoing buffer. While there is no cross-server connection, the main one sends in its place.
    bool F_Send(int32_t proId, bool isMainSocket);
    /// Closing the cross-server connection also drops it, so it raises no event.
    void F_Close(bool isEvt, bool isNotPop, bool isMainSocket);
    bool F_ConnectState(bool isMainSocket);
    bool IsConnected(bool isMainSocket) const;
    bool IsCreateThread(bool isMainSocket) const;
    /// Null for a cross-server connection that does not exist.
    ByteSocket* GetSocket(bool isMainSocket) const { return (isMainSocket ? mainSocket : crossSocket).get(); }

    /// Sets the message ids that the existing connections accept. Without a list they accept all.
    void setReadMsg(const std::optional<std::vector<int32_t>>& msg);
    void ResetWriteProtoStreamBuffer();

private:
    ByteSocketManager();
    ~ByteSocketManager() override;

    /// Calls the operation of both connections. An error in a script that handles an event is logged, so that it holds
    /// back nothing else.
    void ForBoth(void (ByteSocket::*operation)());
    void HandleClassMessages();
    void DeliverPools();
    /// Whether the connection with this socket has not been closed.
    bool IsOpen(uint32_t socketId) const;

    std::shared_ptr<ByteSocket> mainSocket, crossSocket;
};

}  // namespace ZUroz
