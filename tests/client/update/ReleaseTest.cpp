#include "app/startup/update/ExtraPackageLoaderController.h"
#include "tests/client/update/UpdatingClientFixture.h"
#include "ui/resources/UIObjectSingleton.h"

namespace {

using namespace runtime;
using namespace ZUroz;
using testing::Contains;
using testing::HasSubstr;
using testing::Not;

/// Releases, packages and extra packs as the baker writes them.
class ReleaseTest : public UpdatingClientFixture {
protected:
    static bool IsHere(const std::string& screen) {
        return Eval<bool>("luaBridge.EngineBridge.EngineBridgeManager.HasResourceByPath('" + screen + "')");
    }
    void DownloadExtraPack() {
        RunLua(R"(
            extraPackDone = false
            function LuaExtraPackageLoaderController.OnResUpdateProgressHandler() error("The window is closed.") end
            function LuaExtraPackageLoaderController.OnResUpdateSuccessHandler() extraPackDone = true end
            luaBridge.EngineBridge.EngineBridgeManager.StartExtraUpdate(0, 0))");
        RunUntilLua("extraPackDone");
    }
    /// Opens the screen and returns the name of its first node.
    std::string Show(const std::string& screen) {
        RunLua("shown = nil; require('Sample.View').Open('" + screen +
               "', luaBridge.load.UIShowFacade.MainUI, function(view) shown = view end)");
        RunUntilLua("shown");
        return luaBridge::UIResFacade::GetObjByFindId(Eval<int>("shown.id"))->ChildAt(0)->Name();
    }
    /// Starts the game, which updates itself, and has the extra pack downloaded if it is offered. The gallery must then
    /// begin with this node.
    void ExpectRelease(const std::string& version, bool offersExtraPack, const std::string& firstNode) {
        ASSERT_EQ(Play(), kLogin);
        EXPECT_EQ(BuildConfig::versionStr, "1_0_" + version);
        ASSERT_EQ(ExtraPackageLoaderController::isDone(), !offersExtraPack);
        if (offersExtraPack) {
            EXPECT_FALSE(IsHere("gallery"));
            DownloadExtraPack();
        }
        EXPECT_EQ(Show("gallery"), firstNode);
        EXPECT_EQ(Play(), kLogin);
        EXPECT_TRUE(ExtraPackageLoaderController::isDone() && IsHere("gallery"));
    }
};

TEST_F(ReleaseTest, TheExtraPackArrivesThoughItsWindowFailsAndIsRestoredAndMayBeDroppedLater) {
    for (const std::string settings : {"", "include 'update.lua'"}) {  // The first client never updates itself.
        Bake(settings + " remove 'ui/gallery.assetbundle' extrapack 'screens/gallery.lua'");
        EXPECT_EQ(Files::Exists(sample.PackageFolder() + "/ui/gallery.assetbundle"), settings.empty());
    }
    Offer();
    const std::string openGallery = "GalleryView.Open('basics', function() end)";
    for (int round = 0; round < 2; ++round) {
        ASSERT_EQ(Play(), kLogin);
        EXPECT_FALSE(IsHere("gallery"));
        DownloadExtraPack();
        for (const bool restarted : {false, true}) {
            ASSERT_TRUE(!restarted || Play() == kLogin);
            EXPECT_TRUE(IsHere("gallery"));
            RunLua(openGallery);
            RunUntilLua("GalleryView.tab");
        }
        if (round == 0) {  // After a file of the pack was damaged, the next start offers the pack again.
            Quit();
            Files::WriteText(Data("ui/gallery_v1.assetbundle"), "damaged");
            ASSERT_EQ(Play(), kLogin);
            RunLua(openGallery);
            RunFrames(60);
        }
    }

    Bake("include 'update.lua'");
    Offer("resVersion=2");
    ASSERT_EQ(Play(), kLogin);
    EXPECT_EQ(ShownVersions(), "1/2");
}

TEST_F(ReleaseTest, EveryPlayerGetsTheRelease) {
    // The second version changes one screen of the extra pack and adds another.
    const auto bake = [this](const std::string& newPackage) {
        Bake(R"(settings{hotload = true}
            remove 'ui/roles.assetbundle'
            remove 'ui/gallery.assetbundle'
            extrapack 'screens/roles.lua'
            extrapack 'sounds/interface.lua'  -- The client cannot start without the files that this changes.
            release{package = )" +
             newPackage + R"(, change = function()
                extrapack 'screens/gallery.lua'
                view("roles", {UIPanel{}, group("new", {})})
                remove 'ui/hud.assetbundle'
                remove 'Sample/Tabs/bars.lua'
            end})");
    };
    const auto installFirstVersion = [&] {
        Reinstall();
        bake("false");
        Offer();
        ASSERT_EQ(Play(), kLogin);
    };
    const auto expectRelease = [this](bool offersExtraPack) {
        Offer("luaVersion=2\nresVersion=2");
        ExpectRelease("2_2", offersExtraPack, "tabs");
        EXPECT_EQ(Show("roles"), "new");
        EXPECT_FALSE(Eval<bool>("pcall(require, 'Sample.Tabs.bars')"));
        EXPECT_EQ(LightQz::UIObjectSingleton::Require().GetUIResourceId("hud"), 0);
    };

    installFirstVersion();
    expectRelease(true);
    installFirstVersion();
    DownloadExtraPack();
    EXPECT_FALSE(IsHere("gallery"));
    expectRelease(false);

    installFirstVersion();
    DownloadExtraPack();
    bake("true");
    EXPECT_FALSE(Files::Exists(sample.PackageFolder() + "/ui/hud.assetbundle"));
    expectRelease(false);
    Reinstall();
    const std::ptrdiff_t before = std::ssize(Downloads());
    expectRelease(true);
    const std::vector<std::string> all = Downloads();
    EXPECT_THAT(std::vector(all.begin() + before, all.end()), Not(Contains(HasSubstr("diff_a"))));
}

TEST_F(ReleaseTest, ANewPackageMayBeTheFirstWithAnExtraPack) {
    const auto bake = [this](const std::string& newPackage) {
        Bake(R"(settings{hotload = true}
            remove 'ui/gallery.assetbundle'
            release{package = )" +
             newPackage + R"(, change = function() extrapack 'screens/gallery.lua' end}
            release{change = function() view("gallery", {UIPanel{}, group("new", {})}) end})");
    };
    bake("false");
    ExpectRelease("3_3", false, "new");
    bake("true");
    ExpectRelease("3_3", true, "new");
    Reinstall();
    ExpectRelease("3_3", true, "new");
}

TEST_F(ReleaseTest, ALanguageAppliesFromTheStartThatBringsItAndHasTheTextsOfTheLastRelease) {
    Bake(R"(settings{hotload = true}
        local function translate(texts)
            release{change = function() language{key = "korea", name = "한국어", texts = texts} end}
        end
        translate{["Enter the world"] = "시작", Volume = "음량"}
        translate{Volume = "소리"})");
    const auto textOf = [](const std::string& part, const char* label) {
        return PartNode("LoginView.view", part).Child(label)->Get<LightQz::UILabel>()->text();
    };
    Offer("luaVersion=2\nresVersion=2\nlanguage=korea|한국어");
    ASSERT_EQ(Play(), kLogin);
    EXPECT_EQ(textOf("enter", "label") + " " + textOf("volume", "caption"), "시작 음량");
    Offer("luaVersion=3\nresVersion=3\nlanguage=korea|한국어");
    ASSERT_EQ(Play(), kLogin);
    EXPECT_EQ(textOf("enter", "label") + " " + textOf("volume", "caption"), "Enter the world 소리");
}

}  // namespace
