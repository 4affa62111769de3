#pragma once

#include <cstdint>
#include <mutex>
#include <string>
#include <vector>

#include "sample/servers/LoopbackServer.h"

namespace sample {

/// The sample's game server on 127.0.0.1. It sends its message schema to each client that connects, and answers a login
/// with the player's place in the world. A client that looks around then sees three other players walk about.
/// lua/Sample/Messages.lua is the client's side of the protocol.
class GameServer {
public:
    struct Place {
        float x, z;
    };

    GameServer();

    int Port() const { return server_.Port(); }
    /// The names of the players who have logged in, in order.
    std::vector<std::string> Logins() const;
    /// These tell all clients of a further player. They are meant for clients that have not looked around.
    void ShowPlayer(int32_t id, int32_t display, const std::string& name, Place place);
    void MovePlayer(int32_t id, Place target);
    void RemovePlayer(int32_t id);
    /// Closes the connections of all clients. They may connect again.
    void HangUp() { server_.CloseConnections(); }

private:
    void Serve(const LoopbackServer::Connection& connection);

    mutable std::mutex mutex_;
    std::vector<std::string> logins_;
    LoopbackServer server_;  // It is last, so its threads end before the other members are destroyed.
};

}  // namespace sample
