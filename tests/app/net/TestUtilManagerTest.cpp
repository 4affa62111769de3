#include "app/net/TestUtilManager.h"

#include "tests/support/GameServerFixture.h"
#include "tests/support/RelayPeer.h"

namespace {

class TestUtilManagerTest : public GameServerFixture {
protected:
    ~TestUtilManagerTest() override { ZUroz::TestUtilManager::Instance().Stop(); }

    void Switch() { lua.Run("luaBridge.EngineBridge.CommonBridge.InitTestUtil()"); }
    void ExpectRelayed(RelayPeer& peer, const wire::Bytes& bytes) {
        log.Clear();
        peer.Send(bytes);
        FramesUntil([&] { return log.Contains("sendBytes.Length:" + std::to_string(bytes.size())); });
        EXPECT_EQ(server.Receive(bytes.size()), bytes);
    }

    const RelayPortLock lock;
};

TEST_F(TestUtilManagerTest, RelaysTwoReadsOfEachKnownPeerAcrossThreads) {
    if (ZUroz::LoginBridge::GetLocalIp().empty()) {
        GTEST_SKIP() << "The machine's name has no IPv4 address.";
    }
    Connect(server);
    luaBridge::SettingBridge::SetValue("QaRelayPeers", "10.0.0.1|127.0.0.7");
    Switch();
    RelayPeer silent, stranger("127.0.0.8"), listed("127.0.0.7"), own;
    stranger.Send({9, 9});
    EXPECT_TRUE(stranger.IsClosed());
    ExpectRelayed(listed, {1, 2, 3});
    ExpectRelayed(own, {4});
    ExpectRelayed(listed, {5, 0});
    EXPECT_TRUE(listed.IsClosed());

    // The silent peer delays neither the others nor the end, and the port is free again at once.
    Switch();
    EXPECT_TRUE(silent.IsClosed());
    Switch();
    sockets.F_Close(false, false, true);
    RelayPeer late;
    log.Clear();
    late.Send({6, 6, 6});
    FramesUntil([&] { return log.Contains("length:3"); });
    Frames(3);
    EXPECT_FALSE(log.Contains("sendBytes"));
}

}  // namespace
