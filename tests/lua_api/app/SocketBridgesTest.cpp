/*
 * Drives the socket and HTTP bridges from both ends: Lua or C++ calls go in, a local server or a
 * byte blob supplies data, and the assertions compare raw wire bytes or the lines that the Lua
 * side recorded. The first two tests pin the byte format in each direction. The blob tests hand
 * over whole frames, and a blob's own line follows the lines of its messages. The download tests
 * share one cache file per test, so the order of calls decides whether the server is asked again.
 */
#include "app/net/CSMessagePool.h"
#include "app/net/CSRuvoStreamWarp.h"
#include "app/net/Messages.h"
#include "app/net/UnpackManager.h"
#include "lua_api/app/HttpBridge.h"
#include "tests/support/GameServerFixture.h"
#include "tests/support/TestServer.h"

namespace {

using luaBridge::HttpBridge;
using testing::ElementsAre;
using testing::HasSubstr;
using wire::Frame, wire::Hex, wire::Join;

using SocketBridgeTest = GameServerFixture;

TEST_F(SocketBridgeTest, AScriptConnectsWritesAndSends) {
    lua.Run("SocketBridge.F_Connect('127.0.0.1', " + std::to_string(server.port) + ", true, false, true)");
    server.Accept();
    EXPECT_THAT(Take(1), ElementsAre("SocketConnect"));
    // The 9 written first is not sent, because the reset empties the buffer. Sending does not
    // empty it, so both sends carry the same body. A length of 2 cuts off the x, and raises an
    // error on a one-byte string.
    lua.Run(R"(
        assert(SocketBridge.IsConnected(true) and not SocketBridge.IsCreateThread(true))
        assert(SocketBridge.F_ConnectState(true) and not SocketBridge.F_ConnectState(false))
        ProtoBridge.WriteInt(9)
        SocketBridge.ResetWriteProtoStreamBuffer()
        ProtoBridge.WriteOneByteByUInt(0x1FF)
        ProtoBridge.WriteBool(true)
        ProtoBridge.WriteShort(-2)
        ProtoBridge.WriteInt(300)
        ProtoBridge.WriteFloat(1)
        ProtoBridge.WriteBigString('é')
        ProtoBridge.WriteBigString(nil)
        ProtoBridge.WriteBigStringAsc('aé')
        ProtoBridge.WriteBigStringIntPtr('\0\255x', 2)
        assert(not pcall(ProtoBridge.WriteBigStringIntPtr, 'x', 2))
        ProtoBridge.WriteRuvoLong(0, 1)
        assert(SocketBridge.F_Send(1000, true) and SocketBridge.F_Send(-1135, false))
        SocketBridge.F_Close(true, false, true)
    )");
    // 0x1FF keeps its low byte FF, and shorts and floats are big-endian. An int is doubled for its
    // sign and written in groups of seven bits, low group first: 300 becomes 600, which is D8 04.
    // String lengths use that form too, so two bytes give 04. In each header, 38 is 28 doubled:
    // three more header bytes and 25 of body.
    const auto body = Hex("FF 01 FF FE D8 04 3F 80 00 00 04 C3 A9 00 04 61 3F 04 00 FF 80 80 80 80 20");
    EXPECT_EQ(server.Receive(999), Join({Hex("38 00 03 E8"), body, Hex("38 00 FB 91"), body}));
    EXPECT_THAT(Take(1), ElementsAre("SocketError"));
}

TEST_F(SocketBridgeTest, TheReadFunctionsReadTheCurrentMessage) {
    EXPECT_NE(lua.ErrorOf("ProtoBridge.ReadInt()"), "");
    // The 07 at the end is not enough for a short: ReadShort yields 0 and leaves it in place, so
    // ReadOneByte still gets 7. E9 lies outside ASCII and is read as a question mark.
    ZUroz::RuvoStreamQuick stream(Hex("FF FE D8 04 3F C0 00 00 04 61 E9 02 00 80 80 80 80 20 07"), false, true);
    const ZUroz::CSRuvoStreamWarp::Reading reading(stream);
    lua.Run(R"(
        assert(ProtoBridge.ReadShort() == -2 and ProtoBridge.ReadInt() == 300 and ProtoBridge.ReadFloat() == 1.5)
        assert(ProtoBridge.ReadBigStringAsc() == 'a?' and ProtoBridge.ReadByteArr() == '\0')
        assert(ProtoBridge.ReadRuvoLong() == 2 ^ 32 and ProtoBridge.ReadShort() == 0 and ProtoBridge.ReadOneByte() == 7)
    )");
}

class BlobThreads : public GameServerFixture {
protected:
    BlobThreads() { LogIn(); }
};

TEST_F(BlobThreads, BlobsArriveInOrderWithTheirOwnIdsAndFailedOnesLeaveNothing) {
    const wire::Bytes good = Frame(1, {2});
    const wire::Bytes blobs[] = {Join({good, Frame(2, Hex("0E 04 68 69"))}),
                                 Join({good, {0, 0}}),
                                 Join({good, Frame(0)}),
                                 Join({good, Frame(3, Hex("04 02"))}),
                                 Join({good, Frame(3, Hex("80 84 AF 5F")), good}),  // 100000000 elements
                                 {},
                                 Frame(1, {6})};
    int callbackId = 0;
    for (const wire::Bytes& blob : blobs) {
        HttpBridge::UnPackBytes(blob, false, luaBridge::CallbackId(++callbackId));
    }
    lua.Run(R"(luaBridge.EngineBridge.HttpBridge.UnPackBytes('\8\0\1\0\8', true, 8))");
    EXPECT_THAT(Take(7), ElementsAre("1,1", "2,7 hi", "blob 1", "1,3", "blob 7", "1,4", "blob 8"));
    EXPECT_EQ(ZUroz::UnpackManager::errorMsg(), "error data format");
    UpdateUntil([] { return !ZUroz::UnpackManager::isStart(); });
}

TEST_F(BlobThreads, EachBlobIsDecodedWithTheSchemaThatIsInstalledThen) {
    // The byte 2 reads as 1 at first and as 2 once type -3 is in force. Taking a line after the
    // schema frame waits for it before the next blob goes in.
    for (const char* line : {"1,1", "1,2"}) {
        HttpBridge::UnPackBytes(Frame(1, {2}), false, luaBridge::CallbackId(1));
        EXPECT_THAT(Take(2), ElementsAre(line, "blob 1"));
        server.Send(wire::SchemaFrame("v2", wire::Gzip(R"([{"mid":1,"attr":[{"type":-3}]}])")));
        Take(1);
    }
}

TEST_F(BlobThreads, ABlobTakesLongerListsThanTheSocket) {
    // E0 D4 03 is 60000, the doubled 30000, and every element adds two characters to the line.
    HttpBridge::UnPackBytes(Frame(3, Join({Hex("E0 D4 03"), wire::Bytes(30000)})), false, luaBridge::CallbackId(1));
    EXPECT_EQ(Take(2).front().size(), std::string("3,30000").size() + 2 * 30000);
}

TEST_F(BlobThreads, ClassMessagesMayComeFromABlobAndTheSocketAtOnce) {
    using ZUroz::CSMessagePool, ZUroz::SM_ChatVoicePlay;
    int sum = 0;
    CSMessagePool::Inst().F_Unregister(
        SM_ChatVoicePlay::ID);  // The pool keeps the handler of an earlier test's client.
    CSMessagePool::Inst().F_Register(
        SM_ChatVoicePlay::ID, CSMessagePool::ClassOf<SM_ChatVoicePlay>,
        [&](ZUroz::CSMessage& message) { sum += static_cast<SM_ChatVoicePlay&>(message).channelId; });
    wire::Bytes frames;
    for (int i = 0; i < 500; ++i) {
        frames = Join({frames, Frame(63420, Hex("02 00 02 AA"))});
    }
    HttpBridge::UnPackBytes(frames, false, luaBridge::CallbackId(1));
    sockets.SingletonUpdate(0, 0);
    server.Send(frames);
    // Each frame carries channel 1, so 500 from the blob and 500 from the socket make 1000.
    UpdateUntil([&] { return sum == 1000; });
    EXPECT_THAT(Take(1), ElementsAre("blob 1"));
    // The handler holds a reference to the local `sum`, so it must leave the pool before this
    // function returns.
    CSMessagePool::Inst().F_Unregister(SM_ChatVoicePlay::ID);
}

TEST_F(BlobThreads, LuaMayFailOrAskForADeliveryInsideOne) {
    // OnNote clears itself before it fails, so the second blob runs undisturbed. The error costs
    // the first blob its closing line, which is why blob 1 is absent below.
    lua.Run(
        "function OnNote() OnNote = nil; luaBridge.EngineBridge.HttpBridge.SingletonUpdate(0, 0); error('bad') end");
    HttpBridge::UnPackBytes(Frame(1, {2}), false, luaBridge::CallbackId(1));
    HttpBridge::UnPackBytes(Frame(1, {4}), false, luaBridge::CallbackId(2));
    EXPECT_THAT(Take(3), ElementsAre("1,1", "1,2", "blob 2"));
}

TEST_F(BlobThreads, QuittingDropsTheBlobsThatAreUnderWay) {
    HttpBridge::UnPackBytes(wire::Bytes(4 << 20, 6), false, luaBridge::CallbackId(1));
    HttpBridge::UnPackBytes(Frame(1, {2}), false, luaBridge::CallbackId(2));
    sockets.SingletonUpdate(0, 0);
    sockets.UnInitSingleton();
    HttpBridge::UnPackBytes(Frame(9), false, luaBridge::CallbackId(3));
    EXPECT_THAT(Take(2), ElementsAre("9", "blob 3"));
}

class HttpBridgeTest : public GameServerFixture {
protected:
    void Call(const std::string& function, const std::string& path, const std::string& arguments) {
        lua.Run("luaBridge.EngineBridge.HttpBridge." + function + "('" + (path.empty() ? "" : origin.Url(path)) +
                "', '" + cache + "', " + arguments + ")");
    }
    std::string NextCallback() {
        Lines calls;
        UpdateUntil([&] { return !(calls = lua.Flush()).empty(); });
        return calls.at(0);
    }

    TestServer origin;
    const std::string cache = writable + "/cache/file";
};

TEST_F(HttpBridgeTest, TextIsDownloadedOnceUnlessItIsToBeReplaced) {
    // EF BB BF is the UTF-8 byte order mark, and it is gone from the text that Lua gets.
    origin.Set("/text", TestServer::Answer{200, "\xEF\xBB\xBFxyz", {}});
    for (int i = 0; i < 2; ++i) {
        Call("DownloadStringFile", "/text", "5, false, true");
        EXPECT_THAT(NextCallback(), HasSubstr("=xyz"));
    }
    EXPECT_EQ(origin.Requests().size(), 1u);
    Call("DownloadStringFile", "/missing", "5, true, false");
    EXPECT_THAT(NextCallback(), HasSubstr("=ERROR"));
}

TEST_F(HttpBridgeTest, MessageFilesAreDecodedFromTheCache) {
    origin.Set("/blob", TestServer::Answer{200, std::string("\6\0\0\1", 4), {}});
    Call("DownloadByteFile", "", "4, false, true, false");
    for (int i = 0; i < 2; ++i) {
        Call("DownloadByteFile", "/blob", "5, false, true, false");
        EXPECT_THAT(Take(2), ElementsAre("1", "blob 5"));
    }
    EXPECT_EQ(origin.Requests().size(), 1u);
    Call("DownloadByteFile", "/missing", "6, true, false, false");
    EXPECT_THAT(NextCallback(), testing::AllOf(HasSubstr("int0=6 "), HasSubstr("=networkerror")));

    // A file that was fetched but cannot be decoded is removed, so a later call cannot be answered
    // from it.
    for (const char* undecodable : {"", "\x02\x02\x02"}) {
        origin.Set("/blob", TestServer::Answer{200, undecodable, {}});
        Call("DownloadByteFile", "/blob", "7, true, true, false");
        EXPECT_THAT(NextCallback(), testing::AllOf(HasSubstr("int0=7 "), HasSubstr("=unknow")));
        EXPECT_FALSE(runtime::Files::Exists(cache));
    }
}

}  // namespace
