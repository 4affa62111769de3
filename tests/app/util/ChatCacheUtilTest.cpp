#include "app/util/ChatCacheUtil.h"

#include <gmock/gmock.h>

#include "tests/support/HostFixture.h"
#include "tests/support/TestLua.h"

namespace {

class ChatCacheTest : public HostFixture {
protected:
    ChatCacheTest() {
        lua.Run(R"(
            Chat, me, you = ZUroz.ChatCacheUtil, {4294967295, 4294967295}, {0, 1}
            function ChatCacheMgr.AddPrivateByJson(json) loaded[#loaded + 1] = json end
            function Load() loaded = {}; Chat.LoadCache(me, you, 0); return table.concat(loaded, ' ') end
        )");
    }
    ~ChatCacheTest() override { ZUroz::ChatCacheUtil::ClearCache(); }

    std::string Load() { return lua.Eval<std::string>("Load()"); }
    long StoredLines() { return std::ranges::count(runtime::Files::ReadText(file), '\n'); }

    TestLua lua;
    const std::string file = writable + "/cc/18446744073709551615_4294967296";
};

TEST_F(ChatCacheTest, AConversationIsLoadedOnceInEachRun) {
    EXPECT_EQ(Load(), "");
    lua.Run("Chat.AddCache(me, you, 'abc'); Chat.AddCache(me, you, 'é')");
    EXPECT_EQ(runtime::Files::ReadText(file), "97,98,99\n195,169\n");
    EXPECT_EQ(Load(), "");
    lua.Run("Chat.ClearCache()");
    EXPECT_EQ(Load(), "abc é");
    lua.Run("Chat.DeleteCache(me, you)");
    EXPECT_FALSE(runtime::Files::Exists(file));
}

TEST_F(ChatCacheTest, TheOldestFiftyLinesAreTrimmedAndTheLatestFiftyLoaded) {
    lua.Run("for i = 1, 100 do Chat.AddCache(me, you, i) end");
    EXPECT_EQ(StoredLines(), 100);
    lua.Run("for i = 101, 151 do Chat.AddCache(me, you, i) end");
    EXPECT_EQ(StoredLines(), 101);
    lua.Run("Chat.AddCache(me, you, 152); Chat.ClearCache()");
    EXPECT_EQ(StoredLines(), 52);
    EXPECT_THAT(Load(), testing::AllOf(testing::StartsWith("103 104"), testing::EndsWith("151 152")));
}

TEST_F(ChatCacheTest, AFileThatWasEmptiedKeepsTheNextMessages) {
    for (const char* left : {"", "97,9"}) {
        lua.Run("for i = 1, 100 do Chat.AddCache(me, you, i) end");
        runtime::Files::WriteText(file, left);
        lua.Run("Chat.AddCache(me, you, 'new'); Chat.ClearCache()");
        EXPECT_EQ(Load(), "new");
        lua.Run("Chat.DeleteCache(me, you)");
    }
}

TEST_F(ChatCacheTest, DamagedAndTornLinesSpoilNoOthers) {
    runtime::Files::WriteText(file, "97\r\n\nx\n98\n99,1");
    EXPECT_EQ(Load(), "a b");
    lua.Run("Chat.AddCache(me, you, 'd'); Chat.ClearCache()");
    EXPECT_EQ(Load(), "a b d");
    EXPECT_NE(lua.ErrorOf("Chat.DecodeStr('')"), "");
}

TEST_F(ChatCacheTest, ChannelSettingsHaveADefault) {
    EXPECT_EQ(lua.Eval<std::string>("Chat.GetChannelCache(you)"), "31,15,6");
    lua.Run("Chat.AddChannelCache(you, 9, 9, 9); Chat.AddChannelCache(you, 1, 2, 3)");
    EXPECT_EQ(lua.Eval<std::string>("Chat.GetChannelCache(you)"), "1,2,3");
    runtime::Files::WriteText(writable + "/cchannel/4294967296", "x\n");
    EXPECT_EQ(lua.Eval<std::string>("Chat.GetChannelCache(you)"), "31,15,6");
}

}  // namespace
