#include <gmock/gmock.h>

#include <thread>

#include "runtime/graphics/Texture.h"
#include "runtime/platform/Settings.h"
#include "tests/support/TestServer.h"
#include "tests/support/WidgetBridgeFixture.h"
#include "ui/core/image/UITexture.h"

using runtime::Files;

class UrlLoadTextureBridgeTest : public WidgetBridgeFixture {
protected:
    UrlLoadTextureBridgeTest() {
        runtime::Node::Create("Game");
        lua.Run(R"(
            T, done = UI.UrlLoadTextureBridge, {}
            LuaUrlLoadTexture = LuaUrlLoadTexture or {}
            function LuaUrlLoadTexture.DoLoadTextureCompleteFunc(key) done[#done + 1] = key end)");
    }
    ~UrlLoadTextureBridgeTest() override { Files::Delete(copy); }

    /// Serves an image of 8 by 4 pixels, and makes its address the Lua variable `url`.
    void Serve(const std::string& path, const std::vector<uint8_t>& file = runtime::EncodeJpeg(runtime::Image(8, 4))) {
        server.Set(path, TestServer::Answer{.body = {file.begin(), file.end()}});
        lua.Run("url = '" + server.Url(path) + "'");
    }
    void WaitForCompletions(int count) {
        for (int i = 0; i < 60000 && lua.Eval<int32_t>("#done") < count; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Frames();
        }
        ASSERT_EQ(lua.Eval<int32_t>("#done"), count);
    }

    TestServer server;
    LightQz::UITexture* image = Bind<LightQz::UITexture>(1);
    const std::string copy = Files::PersistentFolder() + "/portrait.png";
};

TEST_F(UrlLoadTextureBridgeTest, ATextureIsCachedUntilItsLastRequestIsWithdrawn) {
    Serve("/a/portrait.png");
    lua.Run("T.LoadTextureByUrl(url, 0); T.LoadTextureByUrl(url, 0); T.SetTextureByUITexturenId(url, -5, 1)");
    WaitForCompletions(2);
    lua.Run("T.LoadTextureByUrl(url, 0); T.SetTextureByUITexturenId(url, h, 9); T.SetTextureByUITexturenId(url, h, 1)");
    EXPECT_TRUE(lua.Eval<bool>("done[3] == url and T.GetTextureWidthByUrl(url) == 8"));
    const runtime::Ref<runtime::Texture> texture = image->GetMainTexture();
    lua.Run("T.StopLoadAndDestoryByUrl(url); T.StopLoadAndDestoryByUrl(url)");
    EXPECT_TRUE(texture);
    lua.Run("T.StopLoadAndDestoryByUrl(url)");
    EXPECT_FALSE(texture);
    EXPECT_EQ(lua.Eval<int32_t>("T.GetTextureHeightByUrl(url)"), 0);
    EXPECT_FALSE(Files::Exists(copy));
    Frames();
}

TEST_F(UrlLoadTextureBridgeTest, ALocalCopyAnswersUnderTheWebAddress) {
    Serve("/b/portrait.png");
    lua.Run("T.LoadTextureByUrl(url, 1)");
    WaitForCompletions(1);
    lua.Run("T.StopLoadCompleteByUrl(url); T.LoadTextureByUrl(url, 1)");
    WaitForCompletions(2);
    EXPECT_TRUE(lua.Eval<bool>("done[2] == url and T.GetTextureHeightByUrl(url) == 4"));
    EXPECT_EQ(server.Requests().size(), 1u);

    Files::WriteText(copy, "damaged");
    for (int round = 3; round <= 4; ++round) {
        lua.Run("T.StopLoadCompleteByUrl(url); T.LoadTextureByUrl(url, 1)");
        WaitForCompletions(round);
        EXPECT_EQ(lua.Eval<int32_t>("T.GetTextureHeightByUrl(url)"), 4);
    }
    EXPECT_EQ(server.Requests().size(), 2u);
    lua.Run("T.StopLoadCompleteByUrl(url)");
}

TEST_F(UrlLoadTextureBridgeTest, ALocalCopyKeepsTheTransparency) {
    Serve("/g/portrait.png", runtime::EncodePng(runtime::Image(8, 4)));
    for (int round = 1; round <= 2; ++round) {
        lua.Run("T.LoadTextureByUrl(url, 1)");
        WaitForCompletions(round);
        lua.Run("T.SetTextureByUITexturenId(url, h, 1)");
        EXPECT_EQ(static_cast<runtime::Texture2D&>(*image->GetMainTexture()).ToImage().At(0, 0)[3], 0);
        lua.Run("T.StopLoadAndDestoryByUrl(url)");
    }
    EXPECT_EQ(server.Requests().size(), 1u);
}

TEST_F(UrlLoadTextureBridgeTest, AnAddressCannotOverwriteTheClientsFilesAndAFailureCompletes) {
    Serve("/scripts.ZIP");
    lua.Run("missing = url .. '/portrait.png'; T.LoadTextureByUrl(url, 2); T.LoadTextureByUrl(missing, 2)");
    WaitForCompletions(2);
    EXPECT_TRUE(lua.Eval<bool>("T.GetTextureWidthByUrl(url) == 8 and T.GetTextureWidthByUrl(missing) == 0"));
    EXPECT_FALSE(Files::Exists(Files::PersistentFolder() + "/scripts.ZIP") || Files::Exists(copy));
    lua.Run("T.StopLoadCompleteByUrl(url); T.StopLoadCompleteByUrl(missing)");
}

TEST_F(UrlLoadTextureBridgeTest, ADeadAddressIsAskedAgainOnlyAfterItsLastRequestIsWithdrawn) {
    lua.Run("url = '" + server.Url("/f/portrait.png") + "'; T.LoadTextureByUrl(url, 1)");
    WaitForCompletions(1);
    Serve("/f/portrait.png");
    lua.Run("T.LoadTextureByUrl(url, 0); T.LoadTextureByUrl(url, 1)");
    EXPECT_EQ(lua.Eval<int32_t>("#done"), 3);
    EXPECT_EQ(server.Requests().size(), 1u);
    lua.Run("for i = 1, 3 do T.StopLoadAndDestoryByUrl(url) end T.LoadTextureByUrl(url, 0)");
    WaitForCompletions(4);
    EXPECT_EQ(lua.Eval<int32_t>("T.GetTextureWidthByUrl(url)"), 8);
    lua.Run("T.StopLoadAndDestoryByUrl(url)");
}

TEST_F(UrlLoadTextureBridgeTest, AnAddressCannotOverwriteThePlayersSettings) {
    runtime::Settings::SetText("portraitTest", "kept");
    Serve("/d/settings");
    lua.Run("T.LoadTextureByUrl(url, 2)");
    WaitForCompletions(1);
    lua.Run("T.StopLoadCompleteByUrl(url)");

    runtime::Settings::Reset();  // The next read comes from the file.
    EXPECT_EQ(runtime::Settings::Text("portraitTest"), "kept");
    Files::Delete(Files::PersistentFolder() + "/settings");
    runtime::Settings::Reset();
}

TEST_F(UrlLoadTextureBridgeTest, OnlyACopyThatIsNamedLikeAnImageIsStored) {
    const struct {
        std::string path, query, file;
        bool stored;
    } cases[] = {{"/e/bytes", "", "bytes", false},
                 {"/e/portrait.png", "?x=/64", "64", false},
                 {"/e/Portrait.JPG", "", "Portrait.JPG", true},
                 {"/e/portrait.png", "?x=1", "portrait.png?x=1", true}};
    int count = 0;
    for (const auto& [path, query, name, stored] : cases) {
        Serve(path);
        lua.Run("url = url .. '" + query + "'; T.LoadTextureByUrl(url, 2)");
        WaitForCompletions(++count);
        lua.Run("T.StopLoadCompleteByUrl(url)");
        const std::string file = Files::PersistentFolder() + "/" + name;
        EXPECT_EQ(Files::Exists(file), stored) << name;
        Files::Delete(file);
    }
}

TEST_F(UrlLoadTextureBridgeTest, ARequestThatIsWithdrawnWhileItLoadsIsNotReported) {
    Serve("/c/portrait.png");
    lua.Run("withdrawn = url; T.LoadTextureByUrl(url, 2); T.StopLoadCompleteByUrl(url)");
    Serve("/c/other.png");
    for (int round = 1; round <= 3; ++round) {
        lua.Run("T.LoadTextureByUrl(url, 0)");
        WaitForCompletions(round);
        lua.Run("T.StopLoadAndDestoryByUrl(url)");
    }
    EXPECT_TRUE(lua.Eval<bool>("table.concat(done) == url:rep(3) and T.GetTextureWidthByUrl(withdrawn) == 0"));
    EXPECT_FALSE(Files::Exists(copy));
}
