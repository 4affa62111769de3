#include "host/config/BuildConfig.h"

#include <gmock/gmock.h>

#include "data/files/FileHelper.h"
#include "host/platform/NativeLoader.h"
#include "kernel/config/GlobalConfig.h"
#include "runtime/core/Scope.h"
#include "runtime/plugin/DesktopPlugin.h"
#include "tests/support/HostFixture.h"

namespace ZUroz {
namespace {

using LightQz::GlobalConfigIP;
using luaBridge::SettingBridge;
using runtime::DesktopPlugin;
using runtime::Files;
using testing::ElementsAre;

class BuildConfigTest : public HostFixture {
protected:
    /// Starts the client with this file in its package. Returns whether the load completed.
    bool Start(std::string_view text, int area = 1) {
        Restart();
        return Load(text, area);
    }

    bool Load(std::string_view text, int area = 1) {
        Files::WriteText(shipped + "/buildconfig.txt", text);
        BuildConfig::SetAreaType(area);
        completed = false;
        BuildConfig::LoadConfig([this] { completed = true; });
        return completed;
    }

    std::vector<std::string> Errors() const {
        std::vector<std::string> errors;
        for (const runtime::LogLine& line : log.Lines()) {
            if (line.level == runtime::LogLevel::Error) {
                errors.push_back(line.text);
            }
        }
        return errors;
    }

    bool completed = false;
};

TEST_F(BuildConfigTest, ParsesLinesAndReportsTheOthers) {
    EXPECT_TRUE(
        Start("\xEF\xBB\xBFhotload=TRUE\r\n\r\n\nshowLog=1\nNAserversUrl=first\nNAserversUrl=a=b\n is_gm=true\n"
              "lua_bundle_paths=x\nWECdnIpAddress=a||b\nsdkType=many\nsplite_packreskey=\ncsv=7"));
    EXPECT_TRUE(BuildConfig::hotload);
    EXPECT_FALSE(BuildConfig::showLog);
    EXPECT_FALSE(BuildConfig::is_gm);
    EXPECT_EQ(BuildConfig::GetServersUrlByAreaType(), "a");
    EXPECT_THAT(BuildConfig::WECdnIpAddressList, ElementsAre("a", "", "b"));
    EXPECT_EQ(BuildConfig::sdkType, 1);
    EXPECT_EQ(BuildConfig::splite_packreskey, "");
    EXPECT_EQ(BuildConfig::csv(), 7);
    EXPECT_THAT(Errors(), ElementsAre("buildconfig格式不正确 行：1", "buildconfig配置中存在，但未处理到的字段： is_gm",
                                      "buildconfig: the value of sdkType is not an integer: many"));
}

TEST_F(BuildConfigTest, TakesOnlyKnownGameTypes) {
    const runtime::ScopedAssign type(LightQz::GlobalConfig::s_GameType, 2);
    Start("gameType=4\ngameType=5\ngameType=-1\ngameType=flat");
    EXPECT_EQ(LightQz::GlobalConfig::GameType(), 4);
    EXPECT_EQ(Errors().size(), 3u);
}

TEST_F(BuildConfigTest, LogsNoKey) {
    Start("splite_packreskey=secret1\r\npublicKey=secret2\n#publicKey =secret3\nsplite_packKey=edition");
    EXPECT_EQ(BuildConfig::splite_packreskey, "secret1");
    EXPECT_EQ(BuildConfig::publicKey, "secret2");
    EXPECT_TRUE(log.Contains("splite_packreskey=***\npublicKey=***\n#publicKey =***\nsplite_packKey=edition"));
    EXPECT_FALSE(log.Contains("secret"));
    EXPECT_EQ(Files::ReadText(CLog::GetLogFiles().at(0)).find("secret"), std::string::npos);
}

TEST_F(BuildConfigTest, WithoutTheShippedFileTheBuiltInTextCountsAndNotAnOldCopy) {
    Files::WriteText(BuildConfig::cachePath(), "appVersion=stale");
    Files::WriteText(shipped + "/Resources/buildconfig.txt", "appVersion=built in");
    BuildConfig::SetAreaType(2);
    BuildConfig::LoadConfig([this] { completed = true; });
    FramesUntil([&] { return completed; });
    EXPECT_EQ(BuildConfig::appVersion, "built in");
}

TEST_F(BuildConfigTest, PublicServersUseThePortOfTheirScheme) {
    Start(
        "WECdnIpAddress=a.example|b.example\nWEResZLUrl=10.0.0.1\ncdnIpPort=8039\ncdnIpResCatalog=res\n"
        "sourceAddress=na.example_we.example|10.0.0.2",
        2);
    EXPECT_EQ(BuildConfig::CdnUrl, "https://a.example:443/res");
    EXPECT_EQ(BuildConfig::ZLUrl, "http://10.0.0.1:80/res");
    EXPECT_THAT(GlobalConfigIP::s_vIPAddress, ElementsAre("a.example", "b.example", "10.0.0.1"));
    EXPECT_THAT(GlobalConfigIP::s_vIPPort, ElementsAre("443", "80"));
    EXPECT_THAT(GlobalConfigIP::s_sourceAddress, ElementsAre("https://we.example:443/res", "http://10.0.0.2:80/res"));
    EXPECT_EQ(GlobalConfigIP::s_IPAddress, "a.example");
    EXPECT_FALSE(LightQz::GlobalConfig::s_bSplitABRes);

    EXPECT_EQ(BuildConfig::ReplaceNextResUrl("//a.example/x"), "//b.example/x");
    EXPECT_EQ(BuildConfig::ReplaceNextResUrl("//10.0.0.1/x"), "//a.example/x");
    EXPECT_EQ(BuildConfig::ReplaceNextResUrl("//other/x"), "//other/x");
}

TEST_F(BuildConfigTest, DevelopmentServersUseTheFirstConfiguredPort) {
    Start("isInnerNet=true\nNACdnIpAddress=127.0.0.1|127.0.0.2\nNAResZLUrl=127.0.0.3\ncdnIpPort=9001|9002");
    EXPECT_EQ(BuildConfig::CdnUrl, "http://127.0.0.1:9001");
    EXPECT_THAT(GlobalConfigIP::s_vIPPort, ElementsAre("9001", "9002", "9001"));
    EXPECT_THAT(GlobalConfigIP::s_sourceAddress, ElementsAre("http://127.0.0.3:9001"));
}

TEST_F(BuildConfigTest, IncompleteAddressesAreHandled) {
    EXPECT_TRUE(Start("WECdnIpAddress=a.example|b.example\nsourceAddress=only.na", 2));
    EXPECT_THAT(GlobalConfigIP::s_sourceAddress, ElementsAre(BuildConfig::ZLUrl));
    EXPECT_EQ(BuildConfig::ReplaceNextResUrl("//b.example/x"), "//a.example/x");  // past the empty origin
    EXPECT_THROW(Start("", 0), runtime::ApplicationError);
}

TEST_F(BuildConfigTest, ANewerPackageRaisesTheResourceVersionUnlessItLacksTheResources) {
    Start("resVersion=3");
    EXPECT_EQ(BuildConfig::resVersion(), 3);

    LightQz::FileHelper::SaveVersion(writable + "/res_version.Qz", {});
    LightQz::FileHelper::WriteVersionConf(5, 4, true);
    for (const char* text : {"resVersion=5", "resVersion=junk", "resVersion=9\ndownloadARes=true"}) {
        Start(text);
        EXPECT_EQ(BuildConfig::resVersion(), 5) << text;
    }
    Start("resVersion=9");
    EXPECT_EQ(BuildConfig::resVersion(), 9);
    EXPECT_THAT(BuildConfig::ReadVersionConf(), ElementsAre(9, 4, 1));
}

TEST_F(BuildConfigTest, AnInstalledCodeUpdateLastsUntilThePackageIsNewerOrTheModuleIsGone) {
    const struct {
        const char* cached;
        bool moduleExists;
        int version;
        bool keepsModule;
        bool restarts;
    } cases[] = {{"", true, 5, true, false},
                 {"7", true, 7, true, false},
                 {"7", false, 5, false, false},
                 {"4", true, 5, false, true},
                 {"junk", true, 5, false, true}};
    for (const auto& [cached, moduleExists, version, keepsModule, restarts] : cases) {
        SCOPED_TRACE(cached);
        SettingBridge::SetValue(BuildConfig::codeVersionPrefsKey, cached);
        Files::WriteWithoutSync(BuildConfig::GetDllPath2(), {});
        Files::WriteWithoutSync(BuildConfig::GetDllPath(), {});
        if (!moduleExists) {
            Files::Delete(BuildConfig::GetDllPath());
        }
        EXPECT_TRUE(Start("codeVersion=5"));
        EXPECT_EQ(BuildConfig::codeVersion(), version);
        EXPECT_EQ(Files::Exists(BuildConfig::GetDllPath()), keepsModule);
        EXPECT_EQ(Files::Exists(BuildConfig::GetDllPath2()), keepsModule);
        EXPECT_EQ(DesktopPlugin::restartRequested, restarts);
    }
}

TEST_F(BuildConfigTest, ANewerPackageDiscardsThePatchedNativeLibrary) {
    Files::WriteText(NativeLoader::PatchFolder() + "library", "patched");
    NativeLoader::UsePatchFolder(NativeLoader::PatchFolder());
    BuildConfig::CacheNewNlibViersion(2);

    Start("nlib_code_v=1");
    EXPECT_EQ(BuildConfig::nlibVersion(), 2);
    EXPECT_EQ(BuildConfig::packageNlibVersion, 1);
    EXPECT_EQ(NativeLoader::ChosenFolder(), NativeLoader::PatchFolder());
    EXPECT_FALSE(DesktopPlugin::restartRequested);

    Start("nlib_code_v=3");
    EXPECT_EQ(BuildConfig::nlibVersion(), 3);
    EXPECT_EQ(NativeLoader::ChosenFolder(), "");
    EXPECT_FALSE(Files::FolderExists(NativeLoader::PatchFolder()));
    EXPECT_TRUE(DesktopPlugin::restartRequested);
}

TEST_F(BuildConfigTest, ANewerPackageDiscardsTheCachedLuaPackage) {
    const struct {
        const char* cached;
        const char* text;
        int version;
        bool kept;
    } cases[] = {{"", "luaVersion=5", 5, false},     {"4", "luaVersion=5", 5, false},
                 {"junk", "luaVersion=5", 5, false}, {"6", "luaVersion=5", 6, true},
                 {"-1", "luaVersion=5", -1, true},   {"4", "luaVersion=5\ndownloadARes=true", 4, true}};
    for (const auto& [cached, text, version, kept] : cases) {
        SCOPED_TRACE(cached);
        SettingBridge::SetValue(BuildConfig::luacodeVersionPrefsKey, cached);
        BuildConfig::SetLuaCodeUnPackStatus("1");
        Files::WriteWithoutSync(BuildConfig::GetOriginLuaZipPath(), {});
        Start(text);
        EXPECT_EQ(BuildConfig::luaVersion(), version);
        EXPECT_EQ(BuildConfig::IsLuaCodeUnpack(), kept);
        EXPECT_EQ(Files::Exists(BuildConfig::GetOriginLuaZipPath()), kept);
    }
}

TEST_F(BuildConfigTest, CachedValuesSurviveARestart) {
    runtime::Time::SetUtc(1234, 0);
    EXPECT_EQ(BuildConfig::GetFirstVal(), "1234");
    BuildConfig::CacheNewCSVViersion(2);
    Files::WriteText(writable + "/allfile_8.txt", "the list of an earlier download");
    BuildConfig::CacheNewLuaCodeViersion(8);
    EXPECT_FALSE(Files::Exists(writable + "/allfile_8.txt"));
    runtime::Time::Advance(5);

    Start("app_str_v=1.2\nnlib_code_v=6\nluaVersion=1\nresVersion=9\ncsv=3");
    EXPECT_EQ(BuildConfig::GetFirstVal(), "1234");
    EXPECT_EQ(BuildConfig::csv(), 3);
    EXPECT_EQ(SettingBridge::ReadValue(BuildConfig::csvVersionPrefsKey), "3");
    BuildConfig::UpdateVersionStr();
    EXPECT_EQ(BuildConfig::versionStr, "1.2_6_8_9");
}

TEST_F(BuildConfigTest, SeparateLuaFilesWithoutTheirBindingScriptAreUnpackedAgain) {
    BuildConfig::SetLuaCodeUnPackStatus("1");
    Global::isLoadLuaByDiscreteFile = true;
    Load("");
    EXPECT_FALSE(BuildConfig::IsLuaCodeUnpack());
}

TEST_F(BuildConfigTest, TheBeginnerEditionClearsTheWritableFolderOnce) {
    std::string shown;
    for (const bool firstStart : {true, false}) {
        Restart();
        Files::WriteText(writable + "/cache/old", "old");
        BuildConfig::Gid = "1000999";
        BuildConfig::Pid = "1";
        BuildConfig::ShowLoading = [&](std::string_view text, bool, float) { shown += text; };
        EXPECT_EQ(Load("codeVersion=4"), !firstStart);
        EXPECT_EQ(Files::Exists(writable + "/cache/old"), !firstStart);
        EXPECT_EQ(DesktopPlugin::restartRequested, firstStart);
        EXPECT_EQ(Files::ReadText(writable + "/gid1000999.txt"), "4");
    }
    EXPECT_EQ(shown, "Organizing Cache files. Please wait a moment...");
}

TEST_F(BuildConfigTest, OnlyLargeDownloadsOffWifiNeedConfirmation) {
    EXPECT_FALSE(BuildConfig::IsAlertHotfix(20971521));
    runtime::Plugin::Set(PhoneInterface::PLUGINPATH, "GetCurrentNetType", [](auto) { return "_4G"; });
    EXPECT_TRUE(BuildConfig::IsAlertHotfix(20971521));
    EXPECT_FALSE(BuildConfig::IsAlertHotfix(20971520));
}

}  // namespace
}  // namespace ZUroz
