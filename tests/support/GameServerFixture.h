#pragma once

#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <linux/filter.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>
#include <zlib.h>

#include <cerrno>
#include <string>
#include <vector>

#include "app/net/ByteSocketManager.h"
#include "app/net/Frames.h"
#include "app/net/MessageManager.h"
#include "app/net/RuvoStreamQuick.h"
#include "kernel/app/EventMgr.h"
#include "tests/support/HostFixture.h"
#include "tests/support/TestLua.h"

namespace wire {

using Bytes = std::vector<uint8_t>;

/// "0A FF" gives two bytes.
inline Bytes Hex(std::string_view text) {
    Bytes bytes;
    for (std::size_t i = 0; i < text.size(); i += 3) {
        bytes.push_back(static_cast<uint8_t>(std::stoi(std::string(text.substr(i, 2)), nullptr, 16)));
    }
    return bytes;
}

inline Bytes Join(std::initializer_list<Bytes> parts) {
    Bytes all;
    for (const Bytes& part : parts) {
        all.insert(all.end(), part.begin(), part.end());
    }
    return all;
}

inline Bytes Frame(int id, const Bytes& body = {}) {
    return ZUroz::MakeFrame(id, body, true).ToByteArray();
}

inline Bytes Gzip(std::string text) {
    Bytes packed(text.size() + 128);
    z_stream z{};
    deflateInit2(&z, Z_BEST_SPEED, Z_DEFLATED, 16 + MAX_WBITS, 8, Z_DEFAULT_STRATEGY);
    z.next_in = reinterpret_cast<Bytef*>(text.data());
    z.avail_in = text.size();
    z.next_out = packed.data();
    z.avail_out = packed.size();
    deflate(&z, Z_FINISH);
    packed.resize(z.total_out);
    deflateEnd(&z);
    return packed;
}

inline Bytes SchemaFrame(std::string_view version, const Bytes& content) {
    ZUroz::RuvoStreamQuick body(false, true);
    body.WriteBigString(version);
    body.WriteInt(static_cast<int32_t>(content.size()));
    body.WriteBytes(content);
    return Frame(64401, body.ToByteArray());
}

/// Message 1 is an int, message 2 an int and a string, and message 3 an array of ints.
constexpr const char* kSchema = R"([{"mid":1,"attr":[{"name":"n","type":-6}]},
    {"mid":2,"attr":[{"type":-6},{"type":-18}]}, {"mid":3,"attr":[{"type":-10,"vt":-6}]}])";

/// A TCP server on 127.0.0.1 that the test drives by hand. It talks to the client that it accepted last.
class Server {
public:
    Server() {
        sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
        socklen_t size = sizeof(address);
        EXPECT_EQ(bind(listener_, reinterpret_cast<sockaddr*>(&address), size), 0);
        getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
    }
    ~Server() {
        HangUp();
        close(listener_);
    }

    /// Until this is called, the port refuses connections.
    void Listen(int backlog = 64) { listen(listener_, backlog); }
    void Accept() {
        HangUp();
        ASSERT_TRUE(Readable(listener_));
        peer_ = accept(listener_, nullptr, nullptr);
        const int on = 1;
        setsockopt(peer_, IPPROTO_TCP, TCP_NODELAY, &on, sizeof(on));
    }
    void Send(const Bytes& bytes) { send(peer_, bytes.data(), bytes.size(), MSG_NOSIGNAL); }
    /// Returns fewer bytes if the client closes the connection.
    Bytes Receive(std::size_t count) {
        Bytes bytes(count);
        bytes.resize(Readable(peer_) ? std::max<ssize_t>(0, recv(peer_, bytes.data(), count, MSG_WAITALL)) : 0);
        return bytes;
    }
    /// From now on the client's packets disappear, as if the server had lost its network. Returns false if the system
    /// does not let this account filter them.
    bool Vanish() {
        sock_filter dropAll{BPF_RET | BPF_K, 0, 0, 0};
        const sock_fprog program{1, &dropAll};
        const bool isAttached = setsockopt(peer_, SOL_SOCKET, SO_ATTACH_FILTER, &program, sizeof(program)) == 0;
        EXPECT_TRUE(isAttached || errno == EPERM);
        return isAttached;
    }
    void HangUp() {
        if (peer_ >= 0) {
            close(std::exchange(peer_, -1));
        }
    }

    int port = 0;

private:
    static bool Readable(int socket) {
        pollfd wait{socket, POLLIN, 0};
        return poll(&wait, 1, 60000) == 1;
    }

    const int listener_ = socket(AF_INET, SOCK_STREAM, 0);
    int peer_ = -1;
};

}  // namespace wire

/// The socket manager with Lua, the event bus and a server. The scripts note what they receive, one line each:
/// "SendLogin", an event's name, or a message as its ints and strings, such as "2,7 hi". A blob ends with "blob ID".
/// They then call the global function `OnNote` with the line, if a test has defined it.
class GameServerFixture : public HostFixture {
protected:
    using Lines = std::vector<std::string>;

    GameServerFixture() {
        ZUroz::EventMgr::Inst = &events;
        ZUroz::MessageManager::Inst();
        server.Listen();
        lua.Run(R"(
            SocketBridge, ProtoBridge = luaBridge.EngineBridge.SocketBridge, luaBridge.utils.ProtoBridge
            notes = {}
            local function Note(line)
                notes[#notes + 1] = line
                if OnNote then OnNote(line) end
            end
            function TakeNotes() local taken = notes; notes = {}; return taken end
            function LoginManager.SendLogin() Note('SendLogin') end
            function LuaEventMgr.InstRaiseEvent(name) Note(name) end
            function SocketManager.ReceiveSocketMessage(_, _, _, counts)
                local int, string = 0, 0
                for i = 0, counts.Count - 1, 4 do
                    local line = table.concat(SocketPoolData.poolIntList, ',', int, int + counts[i] - 1)
                    for j = 0, counts[i + 2] - 1 do line = line .. ' ' .. SocketPoolData.poolStringList[string + j] end
                    int, string = int + counts[i], string + counts[i + 2]
                    Note(line)
                end
            end
            function SocketManager.ReceiveByteMessage(ints, strings, floats, counts, _, callbackId)
                SocketManager.ReceiveSocketMessage(ints, strings, floats, counts)
                Note('blob ' .. callbackId)
            end
        )");
    }
    ~GameServerFixture() override {
        sockets.UnInitSingleton();
        ZUroz::EventMgr::Inst = nullptr;
    }

    template <class Condition>
    void UpdateUntil(const Condition& condition) {
        FramesUntil([&] {
            sockets.SingletonUpdate(0, 0);
            return condition();
        });
    }
    /// Updates until the scripts have noted at least so many lines, and takes the lines.
    Lines Take(int count) {
        UpdateUntil([&] { return lua.Eval<int>("#notes") >= count; });
        return lua.Eval<Lines>("TakeNotes()");
    }
    void Connect(wire::Server& to, bool isMainSocket = true) {
        sockets.F_Connect("127.0.0.1", to.port, true, false, isMainSocket);
        to.Accept();
        EXPECT_EQ(Take(1), Lines{isMainSocket ? "SocketConnect" : "CrossServerConnect"});
    }
    /// Connects and installs `wire::kSchema`.
    void LogIn() {
        Connect(server);
        server.Send(wire::SchemaFrame("v1", wire::Gzip(wire::kSchema)));
        EXPECT_EQ(Take(1), Lines{"SendLogin"});
    }

    ZUroz::ByteSocketManager& sockets = *ZUroz::ByteSocketManager::Inst();
    ZUroz::EventMgr events;
    TestLua lua;
    wire::Server server;
};
