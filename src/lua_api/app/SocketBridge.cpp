// The Lua module through which the scripts use the two game-server connections. To send a message, a script calls
// ResetWriteProtoStreamBuffer, writes the body with ProtoBridge, and calls F_Send.

#include "app/net/ByteSocketManager.h"
#include "runtime/lua/Module.h"

namespace luaBridge {
namespace {

ZUroz::ByteSocketManager& Sockets() {
    return *ZUroz::ByteSocketManager::Inst();
}

const runtime::lua::Module kSocketBridgeModule =
    runtime::lua::Module("luaBridge.EngineBridge.SocketBridge")
        // `isMainSocket` chooses between the main and the cross-server connection. The event "SocketConnect" or
        // "SocketError" answers. `isLogin` and `forceQuit` have no effect.
        .Function(
            "F_Connect",
            [](std::optional<std::string_view> ip, int32_t port, bool isLogin, bool forceQuit, bool isMainSocket) {
                Sockets().F_Connect(ip.value_or(""), port, isLogin, forceQuit, isMainSocket);
            })
        // `id` is that of the message. Returns false if it was not sent.
        .Function("F_Send", [](int32_t id, bool isMainSocket) { return Sockets().F_Send(id, isMainSocket); })
        // Ends the connection, and with it the messages that were not delivered. With `isEvt`, the event "SocketError"
        // follows. `isNotPop` has no effect.
        .Function("F_Close", [](bool isEvt, bool isNotPop,
                                bool isMainSocket) { Sockets().F_Close(isEvt, isNotPop, isMainSocket); })
        .Function("IsConnected", [](bool isMainSocket) { return Sockets().IsConnected(isMainSocket); })
        .Function("IsCreateThread", [](bool isMainSocket) { return Sockets().IsCreateThread(isMainSocket); })
        // Whether the connection is open, asked of the socket itself.
        .Function("F_ConnectState", [](bool isMainSocket) { return Sockets().F_ConnectState(isMainSocket); })
        // Begins a new message.
        .Function("ResetWriteProtoStreamBuffer", [] { Sockets().ResetWriteProtoStreamBuffer(); })
        // The ids of the messages that are accepted, or nil for all.
        .Function("setReadMsg", [](std::optional<std::vector<int32_t>> ids) { Sockets().setReadMsg(ids); })
        .Function("EnterFrame", [] {});  // scripts call it, but the frame driver updates the connections

}  // namespace
}  // namespace luaBridge
