/*
 * Drives the client's socket layer against a test server on this machine and compares what reaches
 * Lua, in order, as lines of text. The receive thread fills the shared SocketUtils::poolData, and
 * updates on the test's thread hand its content to Lua and to C++ handlers. A schema must come
 * before the frames it describes, and it brings the SendLogin line. The last argument of the
 * socket calls picks the main connection or the cross-server one. Tests read poolData under
 * poolLock, since the receive thread may be writing to it.
 */
#include "app/net/ByteSocket.h"

#include "app/net/CSMessagePool.h"
#include "app/net/Messages.h"
#include "app/net/SocketUtils.h"
#include "app/net/TcpConnection.h"
#include "runtime/core/Scope.h"
#include "tests/support/Allocations.h"
#include "tests/support/GameServerFixture.h"

namespace {

using namespace ZUroz;
using testing::ElementsAre;
using testing::UnorderedElementsAre;
using wire::Frame, wire::Gzip, wire::Hex, wire::Join, wire::SchemaFrame;

class ConnectionThreads : public GameServerFixture {
protected:
    ConnectionThreads() {
        events.AddEventHandler("SocketError", [this](const runtime::Value& code) { errorCode = code.As<int32_t>(); });
    }
    /// Checks that a new connection works and carries nothing over.
    void ExpectReconnectWorks() {
        Connect(server);
        // The body is 7 as 0E, because the numbers are zigzag-coded, then the length 2 as 04 and
        // the bytes of hi.
        server.Send(Join({SchemaFrame("v1", Gzip(wire::kSchema)), Frame(2, Hex("0E 04 68 69"))}));
        EXPECT_THAT(Take(2), ElementsAre("SendLogin", "2,7 hi"));
    }

    int32_t errorCode = -2;
};

TEST(FrameReaderTest, FindsTheSameFramesHoweverTheBytesAreSplit) {
    for (const bool compressed : {true, false}) {
        const wire::Bytes body(200, 7);
        // Complete frames without room for an id. In the last of the compressed ones the field
        // before the id takes all three announced bytes, 80 80 01.
        const wire::Bytes tooShort = compressed ? Hex("00 02 00 04 00 01 06 80 80 01") : Hex("00 00 00 01 09");
        const wire::Bytes all = Join(
            {MakeFrame(64401, {}, compressed).ToByteArray(), tooShort, MakeFrame(5, body, compressed).ToByteArray()});
        // Cuts the stream into pieces of each size from one byte to all at once. One piece may
        // complete several frames, so Next() is asked until it gives none.
        for (std::size_t piece = 1; piece <= all.size(); ++piece) {
            FrameReader reader(compressed);
            RuvoStreamQuick frame(false, compressed);
            std::vector<std::pair<int, wire::Bytes>> found;
            for (std::size_t at = 0; at < all.size(); at += piece) {
                reader.Append(std::span(all).subspan(at, std::min(piece, all.size() - at)));
                while (const auto id = reader.Next(frame)) {
                    found.emplace_back(*id, frame.ReadBytesNoReverse(frame.Remaining()));
                }
            }
            // The id is a signed 16-bit number: 64401 - 65536 = -1135. The frames that are too
            // short are skipped without harm to the next.
            ASSERT_EQ(found, (decltype(found){{-1135, {}}, {5, body}})) << piece;
        }
    }
    // Without compression the length is four bytes, 4 + 2 + 1 = 7 for the zero field, the id 03 E8
    // and the body.
    EXPECT_EQ(MakeFrame(1000, Hex("AA"), false).ToByteArray(), Hex("00 00 00 07 00 00 00 00 03 E8 AA"));
}

TEST(FrameReaderTest, AnAnnouncedLengthAllocatesNothing) {
    FrameReader reader(true);
    RuvoStreamQuick frame(false, true);
    const Allocations allocations;
    // Announces 134217727 bytes and brings three. Memory may be taken only for what has arrived.
    reader.Append(Hex("FE FF FF 7F 00 00 01"));
    EXPECT_EQ(reader.Next(frame), std::nullopt);
    EXPECT_LT(allocations.Largest(), 100u);
}

TEST_F(ConnectionThreads, AServerThatSendsByteByByteIsUnderstood) {
    Connect(server);
    for (const uint8_t byte : Join({SchemaFrame("v1", Gzip(wire::kSchema)), Frame(2, Hex("0E 04 68 69")), Frame(9)})) {
        server.Send({byte});
        std::this_thread::yield();
    }
    EXPECT_THAT(Take(3), ElementsAre("SendLogin", "2,7 hi", "9"));
}

TEST_F(ConnectionThreads, AFloodArrivesInOrderInBoundedBatchesAndBeforeTheHangUp) {
    LogIn();
    wire::Bytes flood;
    Lines expected;
    for (int i = 0; i < 5000; ++i) {
        const wire::Bytes frame = Frame(1, {static_cast<uint8_t>(i % 64 * 2)});
        flood.insert(flood.end(), frame.begin(), frame.end());
        expected.push_back("1," + std::to_string(i % 64));
    }
    expected.push_back("SocketError");
    server.Send(flood);
    server.HangUp();
    // Waits until the pool is full, so that the single update below meets more than it may deliver
    // at once.
    FramesUntil([] {
        const std::lock_guard lock(SocketUtils::poolLock);
        return SocketUtils::poolData.IsFull();
    });
    sockets.SingletonUpdate(0, 0);
    EXPECT_EQ(lua.Eval<int>("#notes"), 1501);
    EXPECT_EQ(Take(5001), expected);
    EXPECT_EQ(errorCode, 10054);
    EXPECT_FALSE(sockets.IsConnected(true));
}

TEST_F(ConnectionThreads, AHangUpAtAnyByteIsReportedAndOnlyWholeFramesArrive) {
    const wire::Bytes schema = SchemaFrame("v1", Gzip(wire::kSchema));
    const wire::Bytes all = Join({schema, Frame(2, Hex("0E 04 68 69"))});
    for (std::size_t cut = 0; cut <= all.size(); ++cut) {
        Connect(server);
        server.Send({all.begin(), all.begin() + cut});
        server.HangUp();
        Lines expected = {"SendLogin", "2,7 hi"};
        // Each condition adds one line: a cut at schema.size() keeps SendLogin alone, a shorter
        // one keeps nothing.
        expected.resize((cut >= schema.size()) + (cut == all.size()));
        expected.push_back("SocketError");
        ASSERT_EQ(Take(expected.size()), expected) << cut;
    }
}

TEST_F(ConnectionThreads, AnImpossibleLengthEndsTheConnection) {
    LogIn();
    // The lengths are -1 and 134217728, one more than FrameReader takes in the case above. The
    // frame before them must still arrive, the one after them must not.
    for (const char* length : {"01 00 00 00", "80 80 80 80 01"}) {
        server.Send(Join({Frame(1, Hex("02")), Hex(length), Frame(1, Hex("04"))}));
        EXPECT_THAT(Take(2), ElementsAre("1,1", "SocketError"));
        ExpectReconnectWorks();
    }
}

TEST_F(ConnectionThreads, AMessageThatCannotBeDecodedIsDroppedAlone) {
    LogIn();
    // The first announces three elements and holds one, the second has a text of length -1. The
    // third announces 20001 elements, which is logged, but the message still reaches Lua.
    server.Send(Join({Frame(3, Hex("06 02")), Frame(2, Hex("02 01")), Frame(3, Hex("C2 B8 02 02")), Frame(1, {4})}));
    EXPECT_THAT(Take(2), ElementsAre("3,20001", "1,2"));
    EXPECT_TRUE(log.Contains("消息解析过程中出现问题，消息id为:3错误细节为"));
    EXPECT_TRUE(log.Contains("数组长度超过20000,检查下是不是协议不匹配了"));
}

TEST_F(ConnectionThreads, ASchemaThatCannotBeUnpackedOrParsedEndsTheConnection) {
    // Among these are a body that is not gzip, a version of length -1, broken JSON, and 63
    // announced bytes of which two follow.
    const wire::Bytes bad[] = {
        SchemaFrame("v1", Hex("01 02 03")),  Frame(64401, Hex("01")),
        SchemaFrame("v1", Gzip("[{")),       SchemaFrame("v2", Gzip("[{")),
        Frame(64401, Hex("02 76 7E 1F 8B")), SchemaFrame("v1", Gzip(std::string(17 << 20, ' ')))};
    // The second round starts with a good v1 in place, so the bad frames of version v1 must not be
    // skipped as already known.
    for (const char* when : {"before the first good schema", "after it"}) {
        for (const wire::Bytes& schema : bad) {
            Connect(server);
            server.Send(Join({schema, Frame(1, {2})}));
            EXPECT_THAT(Take(1), ElementsAre("SocketError")) << when;
        }
        ExpectReconnectWorks();
        sockets.F_Close(false, false, true);
    }
}

TEST_F(ConnectionThreads, AnEmptySchemaFrameStopsReadingButNotTheReportOfAHangUp) {
    Connect(server);
    // This is id 64401 with no body. The frame behind it never reaches Lua, yet the loss of the
    // connection is still reported.
    server.Send(Join({Hex("06 00 FB 91"), Frame(1, {2})}));
    server.HangUp();
    EXPECT_THAT(Take(1), ElementsAre("SocketError"));
    ExpectReconnectWorks();
}

TEST_F(ConnectionThreads, FramesAreDecodedWithTheSchemaThatPrecedesThem) {
    Connect(server);
    server.Send(Join({SchemaFrame("v1", Gzip(wire::kSchema)), Frame(1, {2}),
                      SchemaFrame("v2", Gzip(R"([{"mid":1,"attr":[{"type":-3}]}])")), Frame(1, {2})}));
    Lines lines = Take(4);
    // The place of SendLogin among the messages is not fixed, so it is counted and taken out. The
    // same byte 02 is 1 under the first schema and 2 under the second.
    EXPECT_EQ(std::erase(lines, "SendLogin"), 2u);
    EXPECT_THAT(lines, ElementsAre("1,1", "1,2"));
}

TEST_F(ConnectionThreads, TheWhitelistSetDuringLoginFiltersUntilTheServerLiftsIt) {
    // Lua sets the filter while it handles SendLogin. It must already hold for the first message
    // behind the schema, which is dropped, until id 64429, that is -1107, passes and lifts it.
    lua.Run("function OnNote(line) if line == 'SendLogin' then SocketBridge.setReadMsg({2}) end end");
    Connect(server);
    server.Send(
        Join({SchemaFrame("v1", Gzip(wire::kSchema)), Frame(1, {2}), Frame(2, {2, 0}), Frame(64429), Frame(1, {4})}));
    EXPECT_THAT(Take(4), ElementsAre("SendLogin", "2,1 ", "-1107", "1,2"));
    EXPECT_TRUE(log.Contains("主动忽略协议，id:1"));
}

TEST_F(ConnectionThreads, FailuresToConnectAndToSendRaiseTheirCodes) {
    const wire::Server deaf;
    sockets.F_Connect("", deaf.port, false, false, true);
    EXPECT_FALSE(sockets.IsCreateThread(true));
    for (const int port : {deaf.port, 70000}) {
        sockets.F_Connect("127.0.0.1", port, false, false, true);
        EXPECT_THAT(Take(1), ElementsAre("SocketError"));
        EXPECT_EQ(errorCode, 10061);
    }
    EXPECT_TRUE(log.Contains("SocketError m_errorMsg=ConnectionRefused"));
    sockets.F_Connect("127.0.0.1", deaf.port, false, false, false);
    EXPECT_THAT(Take(1), ElementsAre("CrossServerConnectError"));

    EXPECT_FALSE(sockets.F_Send(1, true));
    EXPECT_THAT(Take(1), ElementsAre("SocketError"));
    EXPECT_EQ(errorCode, 10051);

    Connect(server);
    runtime::Device::Current().reachability = 0;
    EXPECT_FALSE(sockets.F_Send(1, true));
    EXPECT_THAT(Take(1), ElementsAre("SocketError"));
    EXPECT_EQ(server.Receive(1), wire::Bytes());
}

TEST_F(ConnectionThreads, ConnectingAgainKeepsTheSocketAndRepeatsTheEvent) {
    Connect(server);
    const auto socket = sockets.GetSocket(true)->GetSocket();
    // Port 1 is never tried, because an open connection is kept and only its event is raised
    // again.
    sockets.F_Connect("127.0.0.1", 1, false, false, true);
    EXPECT_THAT(Take(1), ElementsAre("SocketConnect"));
    EXPECT_EQ(sockets.GetSocket(true)->GetSocket(), socket);
}

TEST_F(ConnectionThreads, SendsNeverBlockAndStayInOrder) {
    Connect(server);
    // 8 MiB that the server does not read before both sends have returned, so a send that waited
    // for the reader would hang here.
    const wire::Bytes large(8 << 20, 0x55);
    SocketUtils::WriteProtoStreamBuffer.WriteBytes(large);
    EXPECT_TRUE(sockets.F_Send(7, true));
    CM_ForceTerminal message;
    message.id = 300;
    message.F_SendMsg();
    const wire::Bytes first = Frame(7, large);
    EXPECT_TRUE(server.Receive(first.size()) == first);
    // The length 5 as 0A, the zero field, the id FB 8B and 300 as D8 04, since 300 * 2 = 600 =
    // 0x258.
    EXPECT_EQ(server.Receive(6), Hex("0A 00 FB 8B D8 04"));
}

TEST_F(ConnectionThreads, TheCrossServerConnectionSharesTheSchemaAndFallsBackToTheMainOne) {
    LogIn();
    wire::Server cross;
    cross.Listen();
    sockets.setReadMsg(std::vector<int32_t>());  // a connection that is made later accepts everything
    // This server sends no schema of its own; its messages are decoded with the one from LogIn().
    Connect(cross, false);
    sockets.F_Send(5, false);
    EXPECT_EQ(cross.Receive(4), Frame(5));

    lua.Run("function OnNote(line) SocketBridge.F_Close(true, false, false) end");
    cross.Send(Frame(1, {2}));
    EXPECT_THAT(Take(1), ElementsAre("1,1"));
    EXPECT_EQ(sockets.GetSocket(false), nullptr);
    // The cross-server connection is gone by now, so the send goes to the main server instead.
    sockets.F_Send(6, false);
    EXPECT_EQ(server.Receive(4), Frame(6));

    Connect(cross, false);  // Lua drops it from inside its own connect event
    EXPECT_EQ(sockets.GetSocket(false), nullptr);
}

TEST_F(ConnectionThreads, ClosingAConnectionThatIsNotOpenDoesNothing) {
    LogIn();
    // With true as first argument a close raises SocketError. The second close finds nothing open
    // and must not leave an event for the next connection.
    lua.Run("SocketBridge.F_Close(true, false, true)");
    EXPECT_THAT(Take(1), ElementsAre("SocketError"));
    lua.Run("SocketBridge.F_Close(true, false, true)");
    Connect(server, true);
    sockets.F_Send(5, true);
    EXPECT_EQ(server.Receive(4), Frame(5));
}

TEST_F(ConnectionThreads, LuaMayCloseAndReconnectInsideADelivery) {
    LogIn();
    lua.Run(
        "function OnNote(line) OnNote = nil; SocketBridge.F_Close(false, false, true); "
        "SocketBridge.F_Connect('127.0.0.1', " +
        std::to_string(server.port) + ", true, false, true) end");
    // The old connection's loss must not be charged to the new one.
    server.Send(Frame(1, {2}));
    server.HangUp();
    FramesUntil([&] { return !sockets.F_ConnectState(true); });
    EXPECT_THAT(Take(2), ElementsAre("1,1", "SocketConnect"));
    server.Accept();

    // The receive thread is still busy when Lua closes.
    lua.Run("function OnNote(line) OnNote = nil; SocketBridge.F_Close(true, false, true) end");
    wire::Bytes flood;
    for (int i = 0; i < 8000; ++i) {
        flood.insert(flood.end(), {6, 0, 0, 9});
    }
    server.Send(flood);
    // One line of the flood triggers the close, and none of the other 7999 may come after it.
    EXPECT_EQ(Take(2).back(), "SocketError");
}

TEST_F(ConnectionThreads, AnErrorThatIsNotReportedYetDoesNotCloseTheNextConnection) {
    // Without a connection this queues an error, which must neither reach Lua nor close the
    // connection made next.
    EXPECT_FALSE(sockets.F_Send(1, true));
    sockets.F_Connect("127.0.0.1", server.port, true, false, true);
    sockets.SingletonUpdate(0, 0);
    EXPECT_THAT(Take(1), ElementsAre("SocketConnect"));
    EXPECT_TRUE(sockets.IsConnected(true));
}

TEST_F(ConnectionThreads, AClosedConnectionTakesItsWhitelistAlong) {
    LogIn();
    sockets.setReadMsg(std::vector<int32_t>{2});
    sockets.F_Close(false, false, true);
    ExpectReconnectWorks();
}

TEST_F(ConnectionThreads, AClosedConnectionNoLongerAsksForALogin) {
    Connect(server);
    server.Send(SchemaFrame("v1", Gzip(wire::kSchema)));
    // The schema has arrived but SendLogin is not raised yet. If the close left this flag set, the
    // next connection could ask for a login before its own schema.
    FramesUntil([] { return ByteSocket::isMsgProtoCome.load(); });
    sockets.F_Close(false, false, true);
    ExpectReconnectWorks();
}

TEST_F(ConnectionThreads, AnErrorInAHandlerHoldsBackNothing) {
    // Both the C++ handler and the Lua function throw, and yet each later event and message must
    // be delivered.
    CSMessagePool::Inst().F_Register(SM_ChatVoicePlay::ID, CSMessagePool::ClassOf<SM_ChatVoicePlay>,
                                     [](CSMessage&) { throw runtime::Error("broken handler"); });
    lua.Run("function OnNote(line) error('broken script') end");
    wire::Server cross;
    cross.Listen();
    sockets.F_Connect("127.0.0.1", server.port, false, false, true);
    sockets.F_Connect("127.0.0.1", cross.port, false, false, false);
    server.Accept();
    cross.Accept();
    server.Send(Join({SchemaFrame("v1", Gzip(wire::kSchema)), Frame(63420, {0, 0, 0}), Frame(1, {2})}));
    Lines lines = Take(4);
    EXPECT_EQ(lines.back(), "1,1");
    EXPECT_THAT(lines, UnorderedElementsAre("SocketConnect", "CrossServerConnect", "SendLogin", "1,1"));
    server.HangUp();
    cross.HangUp();
    EXPECT_THAT(Take(2), UnorderedElementsAre("SocketError", "CrossServerConnectError"));
    CSMessagePool::Inst().F_Unregister(SM_ChatVoicePlay::ID);
}

TEST_F(ConnectionThreads, TheConnectEventComesBeforeEverythingFromTheServer) {
    // The round without a schema comes second, because its message needs the schema that the first
    // round left in place.
    for (const bool schema : {true, false}) {
        sockets.F_Connect("127.0.0.1", server.port, false, false, true);
        server.Accept();
        server.Send(schema ? SchemaFrame("v1", Gzip(wire::kSchema)) : Frame(1, {2}));
        FramesUntil([schema] {
            const std::lock_guard lock(SocketUtils::poolLock);
            return schema ? ByteSocket::isMsgProtoCome.load() : !SocketUtils::poolData.Empty();
        });
        EXPECT_THAT(Take(2), ElementsAre("SocketConnect", schema ? "SendLogin" : "1,1"));
        sockets.F_Close(false, false, true);
    }
}

TEST_F(ConnectionThreads, AClosedConnectionTakesItsMessagesAlong) {
    LogIn();
    wire::Server cross;
    cross.Listen();
    Connect(cross, false);
    bool played = false;
    CSMessagePool::Inst().F_Register(SM_ChatVoicePlay::ID, CSMessagePool::ClassOf<SM_ChatVoicePlay>,
                                     [&played](CSMessage&) { played = true; });
    cross.Send(Frame(2, Hex("0E 04 68 69")));
    server.Send(Join({Frame(63420, {0, 0, 0}), Frame(1, {2})}));
    FramesUntil([] {
        const std::lock_guard lock(SocketUtils::poolLock);
        // Waits until the messages of both connections lie in the shared pool; a close before that
        // would prove nothing.
        return SocketUtils::poolData.Lengths().ints == 4;
    });
    sockets.F_Close(false, false, true);
    EXPECT_THAT(Take(1), ElementsAre("2,7 hi"));
    EXPECT_FALSE(played);
    CSMessagePool::Inst().F_Unregister(SM_ChatVoicePlay::ID);
}

TEST_F(ConnectionThreads, AFailedSendDoesNotLoseWhatTheServerSaidBefore) {
    LogIn();
    {
        const std::lock_guard held(SocketUtils::poolLock);  // The receive thread cannot get past the first message.
        server.Send(Frame(1, {2}));
        // Time for the thread to take the first frame alone, so that the second is still unread
        // when the sends fail.
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        server.Send(Frame(2, Hex("0E 04 68 69")));
        server.HangUp();
        for (int i = 0; i < 3; ++i) {  // The first one makes the system notice the hang-up.
            sockets.F_Send(1, true);
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
    }
    EXPECT_THAT(Take(3), ElementsAre("1,1", "2,7 hi", "SocketError"));
}

/// A server that does not answer a connect until it accepts the clients that came before.
class BusyServer : public wire::Server {
public:
    BusyServer() {
        // The queue of length 0 is filled by the two clients, so a further connect stays without
        // an answer. They are non-blocking, because a waiting connect would stop the constructor.
        Listen(0);
        const sockaddr_in address{AF_INET, htons(static_cast<uint16_t>(port)), {htonl(INADDR_LOOPBACK)}, {}};
        for (Descriptor& client : clients_) {
            client.id = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0);
            connect(client.id, reinterpret_cast<const sockaddr*>(&address), sizeof(address));
        }
    }

private:
    Descriptor clients_[2];
};

TEST_F(ConnectionThreads, AConnectThatTakesLongIsNotDisturbed) {
    const BusyServer busy;
    sockets.F_Connect("127.0.0.1", busy.port, false, false, true);
    for (int i = 0; i < 50; ++i) {
        // While a connect is under way a send fails quietly; with no connection at all it raises
        // 10051.
        EXPECT_FALSE(sockets.F_Send(1, true));
        sockets.F_Connect("127.0.0.1", busy.port, false, false, true);
        sockets.SingletonUpdate(0, 0);
    }
    EXPECT_EQ(lua.Eval<int>("#notes"), 0);
}

TEST_F(ConnectionThreads, AConnectEndsAfterItsLimit) {
    const runtime::ScopedAssign limit(TcpConnection::s_connectMilliseconds, 50);
    const BusyServer busy;
    sockets.F_Connect("127.0.0.1", busy.port, false, false, true);
    EXPECT_THAT(Take(1), ElementsAre("SocketError"));
    EXPECT_EQ(errorCode, 10060);
}

TEST_F(ConnectionThreads, AServerThatVanishesIsNoticedWhileTheClientSendsAndWhileItIsIdle) {
    const runtime::ScopedAssign limit(TcpConnection::s_silentSeconds, 3);
    wire::Server cross;
    cross.Listen();
    Connect(server);
    Connect(cross, false);
    if (!server.Vanish() || !cross.Vanish()) {
        GTEST_SKIP() << "This account may not filter packets.";
    }
    // Only the main connection has data on the way; the other must notice the silence while idle.
    // errorCode comes from SocketError alone, so it tells of the main one.
    EXPECT_TRUE(sockets.F_Send(1, true));
    EXPECT_THAT(Take(2), UnorderedElementsAre("SocketError", "CrossServerConnectError"));
    EXPECT_EQ(errorCode, 10060);
}

TEST_F(ConnectionThreads, QuittingAtAnyStageEndsTheThreadsAndClosesTheSockets) {
    // Listing the folder opens a descriptor itself, but it does so in both counts.
    const auto openFiles = [] { return std::ranges::distance(std::filesystem::directory_iterator("/proc/self/fd")); };
    const auto before = openFiles();
    // The thread is caught with nothing received, with one byte of an announced 64, after a
    // schema, after reading has stopped, and with pools too full to go on.
    const wire::Bytes stages[] = {{},
                                  Hex("80 01 00"),
                                  SchemaFrame("v1", Gzip(wire::kSchema)),
                                  Hex("06 00 FB 91"),
                                  wire::Bytes(30000, 6)};  // frames of four bytes, more than the pools take
    for (const wire::Bytes& sent : stages) {
        for (const int microseconds : {0, 3000}) {
            sockets.F_Connect("127.0.0.1", server.port, false, false, microseconds == 0);
            server.Accept();
            server.Send(sent);
            std::this_thread::sleep_for(std::chrono::microseconds(microseconds));
            sockets.UnInitSingleton();
            // The server's end of the connection lives in this process as well and must be closed
            // before the count.
            server.HangUp();
            EXPECT_EQ(openFiles(), before);
        }
    }
    ExpectReconnectWorks();
}

using ConnectionTest = GameServerFixture;

TEST_F(ConnectionTest, AnIdleUpdateAllocatesNothing) {
    LogIn();
    const Allocations allocations;
    sockets.SingletonUpdate(0, 0);
    EXPECT_EQ(allocations.Count(), 0);
}

}  // namespace
