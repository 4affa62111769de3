#include "app/startup/screen/FirstLoadingView.h"
#include "app/startup/update/CodeSignature.h"
#include "app/startup/update/ExtraPackageLoaderController.h"
#include "app/startup/update/LuaIntegralityCheck.h"
#include "app/startup/update/ResourceSteps.h"
#include "host/platform/NativeLoader.h"
#include "tests/client/update/UpdatingClientFixture.h"
#include "tests/support/PacketWriter.h"

namespace {

using namespace runtime;
using namespace ZUroz;
using testing::Contains;
using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;

class HotUpdateTest : public UpdatingClientFixture {
protected:
    static void FlipAByte(Answer& answer) { answer.body[answer.body.size() / 4] ^= 1; }
    static void CutShort(Answer& answer) { answer.cutAfter = answer.body.size() / 2; }
    static void NotFound(Answer& answer) { answer.status = 404; }
    static void ServerError(Answer& answer) { answer.status = 500; }

    /// The outcome once the restart that follows a new native library has had its time.
    std::string Settled(const std::string& outcome, const std::string& offer) {
        return outcome == kLogin && offer.starts_with("nlib") ? Outcome(&Never) : outcome;
    }
};

TEST_F(HotUpdateTest, ThreeStartsLeadToTheChangedLoginScreenAndTheNextOneDownloadsNothing) {
    ASSERT_EQ(Play(), kRestart);
    const std::string module = sample.origin.FileAnswer("/GameCode_1.dll").body;
    EXPECT_EQ(Files::ReadText(BuildConfig::GetDllPath()), module);
    EXPECT_EQ(Files::ReadText(BuildConfig::GetDllPath2()), module);

    ASSERT_EQ(Settled(Play(), "nlib"), kRestart);
    EXPECT_THAT(Files::ReadText(NativeLoader::ChosenFolder() + "libgame.txt"), HasSubstr("version 2"));

    ASSERT_EQ(Play(), kLogin);
    EXPECT_EQ(ShownVersions(), "2/2");
    EXPECT_EQ(BuildConfig::versionStr, "1_1_2_2");
    EXPECT_EQ(BuildConfig::nlibVersion(), 1);
    EXPECT_THAT(Downloads(), Not(Contains("/LuaDiff64_0to2.zip")));
    EXPECT_THAT(Files::List(sample.DataFolder()), Not(Contains(testing::ContainsRegex("[dD]iff"))));
    EXPECT_THAT(Files::ReadText("/proc/self/maps"), Not(HasSubstr(sample.DataFolder()))) << "Nothing of it is loaded.";

    const auto before = std::ssize(Downloads());
    ASSERT_EQ(Play(), kLogin);
    EXPECT_EQ(ShownVersions(), "2/2");
    const std::vector<std::string> all = Downloads();
    EXPECT_THAT(std::vector(all.begin() + before, all.end()),
                testing::Each(testing::AnyOf("/ver.txt", "/start_config.txt", "/version_list_2.txt")));
}

TEST_F(HotUpdateTest, APlayerWhoSkipsAReleaseGetsTheResourcesOfBoth) {
    Bake(R"(settings{hotload = true}
        release{change = function() effect{id = 30000001, name = "sparks", root = node "sparks" {node "new" {}}} end}
        release{change = function() sound{name = "gong", seconds = 0.1} end})");
    ASSERT_EQ(Play(), kLogin);
    EXPECT_EQ(BuildConfig::resVersion(), 3);
    EXPECT_TRUE(Files::Exists(Data("sound/effects_v3.Qz")));
    RunUntil([] { return PartNode("LoginView.view", "sparks").ActiveInTree(); });
    EXPECT_NE(PartNode("LoginView.view", "sparks").ChildAt(0)->Child("new"), nullptr);
}

TEST_F(HotUpdateTest, AFaultyOriginGivesADialogWhoseRetryWorksAndTheOldVersionStaysUsable) {
    const struct {
        const char *offer, *path;
        Fault fault;
        const char *dialog, *afterRetry;
    } cases[] = {
        {"codeVersion=1", "/GameCode_1.dll", NotFound, "code：1001", kRestart},
        {"codeVersion=1", "/GameCode_1.dll", CutShort, "code：1002", kRestart},
        {"codeVersion=1", "/GameCode_1.dll", FlipAByte, "code：1002", kRestart},
        {"nlib_code_v=1", "/version_list_1_x86_64.txt", ServerError, "code：4001", kRestart},
        {"nlib_code_v=1", "/nlibDiff_0to1_x86_64.zip", FlipAByte, "code：4002", kRestart},
        {"luaVersion=2", "/LuaDiff64_1to2.zip", NotFound, "code：5002", kLogin},
        {"resVersion=2", "/diff_1to2_1.zip", FlipAByte, "Resource update error: diff_1to2_1.zip", kLogin},
        {"resVersion=2", "/diff_1to2_1.zip", NotFound, "Resource update error", kLogin},
    };
    breakHead = true;
    for (const auto& [offer, path, fault, dialog, afterRetry] : cases) {
        SCOPED_TRACE(std::string(path) + " " + dialog);
        Reinstall();
        Break(path, fault);
        Offer(offer);
        EXPECT_THAT(Play(), HasSubstr(dialog));
        EXPECT_FALSE(Files::Exists(BuildConfig::GetDllPath()) || Files::Exists(BuildConfig::GetDllPath2()));
        EXPECT_FALSE(Files::FolderExists(NativeLoader::PatchFolder()));

        Offer();
        ASSERT_EQ(Play(), kLogin);
        EXPECT_EQ(ShownVersions() + " " + BuildConfig::versionStr, "1/1 1_0_1_1");

        Offer(offer);
        EXPECT_THAT(Play(), HasSubstr(dialog));
        Repair(path);
        EXPECT_EQ(Settled(Confirm(), offer), afterRetry);
        EXPECT_TRUE(afterRetry == kRestart || ShownVersions() != "1/1");
    }
}

TEST_F(HotUpdateTest, PassingFaultsAreRetriedWithoutADialog) {
    Offer("codeVersion=1");
    breakHead = true;
    Break(
        "/GameCode_1.dll", [](Answer& answer) { answer.delayMilliseconds = 3'600'000; }, 1);
    EXPECT_EQ(Play(), kRestart);

    Offer("luaVersion=2\nresVersion=2");
    breakHead = false;
    Break("/LuaDiff64_1to2.zip", FlipAByte);  // The whole package replaces it.
    Break("/version_list_2.txt", ServerError, 1);
    Break("/diff_1to2_0.zip", ServerError, 1);
    Break("/diff_1to2_1.zip", CutShort, 2);
    Break(
        "/diff_1to2_2.zip", [](Answer& answer) { answer.ranges = false, CutShort(answer); }, 2);
    ASSERT_EQ(Play(), kLogin);
    EXPECT_EQ(ShownVersions(), "2/2");
}

TEST_F(HotUpdateTest, ASlowLineReachesTheCodeModuleWithARetry) {
    Offer("codeVersion=1");
    breakHead = true;
    Break("/GameCode_1.dll", [](Answer& answer) { answer.delayMilliseconds = 1200; });
    EXPECT_THAT(Play(), EndsWith("1001"));
    EXPECT_EQ(Confirm(), kRestart);
}

TEST_F(HotUpdateTest, ADamagedFileIsReplacedByTheCopyOfTheNextServer) {
    Offer("luaVersion=2\nresVersion=2");
    Break("/LuaDiff64_1to2.zip", FlipAByte, 1);
    Break(
        "/version_list_2.txt", [](Answer& answer) { answer.body = "<html>"; }, 1);
    Break("/diff_1to2_0.zip", FlipAByte, 1);
    ASSERT_EQ(Play(), kLogin);
    EXPECT_EQ(ShownVersions(), "2/2");
    EXPECT_THAT(Downloads(), Not(Contains("/LuaDiff64_0to2.zip")));
}

TEST_F(HotUpdateTest, AStaleResourceListKeepsTheOldVersionEvenAfterAFailedDownload) {
    Offer("resVersion=2");
    Break("/diff_1to2_0.zip", FlipAByte);
    ASSERT_THAT(Play(), HasSubstr("Resource update error"));
    sample.origin.Set("/version_list_2.txt", sample.origin.FileAnswer("/version_list_1.txt"));
    ASSERT_EQ(Confirm(), kLogin);
    EXPECT_EQ(ShownVersions(), "1/1");
    EXPECT_EQ(BuildConfig::resVersion(), 1);
}

TEST_F(HotUpdateTest, ARetryTakesTheReleaseThatTheOriginOffersMeanwhile) {
    Bake(R"(settings{hotload = true}
        release{change = function() sound{name = "gong", seconds = 0.1} end}
        release{change = function() sound{name = "bell", seconds = 0.1} end})");
    Offer("resVersion=2");
    Break("/diff_1to2_0.zip", NotFound);
    ASSERT_THAT(Play(), HasSubstr("Resource update error"));
    Offer("resVersion=3");
    ASSERT_EQ(Confirm(), kLogin);
    EXPECT_EQ(BuildConfig::versionStr, "1_0_1_3");

    const struct {
        const char *offer, *laterOffer, *versions;
    } otherScripts[] = {
        {"resVersion=2", "luaVersion=3\nresVersion=3", "1_0_3_3"},
        {"luaVersion=2\nresVersion=2", "", "1_0_1_1"},
    };
    for (const auto& [offer, laterOffer, versions] : otherScripts) {
        Reinstall();
        Offer(offer);
        ASSERT_THAT(Play(), HasSubstr("Resource update error"));
        Offer(laterOffer);
        ASSERT_EQ(Confirm(), kRestart) << "The scripts that run do not fit the resources.";
        ASSERT_EQ(Play(), kLogin);
        EXPECT_EQ(BuildConfig::versionStr, versions);
    }
}

TEST_F(HotUpdateTest, AModuleThatAnotherKeyHasSignedStoresNothing) {
    const Answer foreign = sample.origin.FileAnswer("/GameCode_1.dll");
    Bake("include 'update.lua'");
    EXPECT_EQ(sample.origin.FileAnswer("/GameCode_1.dll").body, foreign.body) << "A new bake must keep the key.";
    Files::Delete(sample.PackageFolder() + "/../code_key.pem");
    Bake("include 'update.lua'");
    sample.origin.Set("/GameCode_1.dll", foreign);
    EXPECT_THAT(Play(), EndsWith("1002"));
    EXPECT_FALSE(Files::Exists(BuildConfig::GetDllPath()));
    EXPECT_EQ(BuildConfig::codeVersion(), 0);

    const std::string own = sample.origin.FileAnswer("/GameCode_1.dll").body, key = BuildConfig::codePublicKey;
    EXPECT_TRUE(CodeSignature::Verify(BytesOfText(own), key));
    EXPECT_FALSE(CodeSignature::Verify(BytesOfText(own).last(63), key));
    for (const std::string& badKey : {std::string(), key.substr(2), key + "00", "zz" + key.substr(2)}) {
        EXPECT_FALSE(CodeSignature::Verify(BytesOfText(own), badKey)) << badKey;
    }
}

TEST_F(HotUpdateTest, AFileThatCannotBeStoredIsNeverReportedAsInstalled) {
    const struct {
        const char *offer, *blocked, *dialog;
    } cases[] = {
        {"codeVersion=1", "GameCode.dll", "code：1003"},
        {"nlib_code_v=1", "nlibDiff_0to1_x86_64.zip", "code：4003"},
        {"nlib_code_v=1", "nlib_raw/libgame.txt", "Failure to extract."},
        {"nlib_code_v=1", "nlib_folder.txt", "patch failed. Game must be restarted!Cannot"},
        {"resVersion=2", "ui/login_v2.assetbundle", "Resource update error"},
    };
    for (const auto& [offer, blocked, dialog] : cases) {
        Reinstall();
        Files::WriteText(Data(blocked) + "/file", "A folder is in the way.");
        Offer(offer);
        EXPECT_THAT(Play(), testing::AllOf(HasSubstr(dialog), Not(HasSubstr("internet error"))));
        Offer();
        ASSERT_EQ(Play(), kLogin);
        EXPECT_EQ(ShownVersions() + " " + BuildConfig::versionStr, "1/1 1_0_1_1") << blocked;
    }
}

TEST_F(HotUpdateTest, NoNameLeadsOutsideTheWritableFolder) {
    Offer("nlib_code_v=1");
    Publish("/version_list_1_x86_64.txt", 0, "/nlibDiff_0to1_x86_64.zip",
            {{"", "good", "x"}, {"/../..", "escaped", "x"}});
    EXPECT_THAT(Play(), HasSubstr("Failure to extract."));
    EXPECT_FALSE(Files::FolderExists(NativeLoader::PatchFolder()));

    Offer("resVersion=2");
    const std::string packet = PacketWriter::Write({{"../escaped", 2, "x"}});
    sample.origin.Set("/diff_1to2_0.zip", Answer{.body = packet});
    sample.origin.Set("/version_list_2.txt", Answer{.body = "1 2 1 1 " + PacketWriter::Digest(packet) + " 1\n"});
    EXPECT_THAT(Play(), HasSubstr("Resource update error"));
    EXPECT_THAT(Files::List(root, true), Not(Contains(HasSubstr("escaped"))));
}

TEST_F(HotUpdateTest, TheNativeLibraryMayGoBackButNotBelowThePackage) {
    Bake("settings{hotload = true, nlib_code_v = 5}");
    Publish("/version_list_7_x86_64.txt", 0, "/nlibDiff_0to7_x86_64.zip", {{"", "a", "7"}, {"/lib", "b", "7"}});
    Publish("/version_list_6_x86_64.txt", 7, "/nlibDiff_7to6_x86_64.zip", {{"/lib", "b", "6"}});
    for (const char* offer : {"nlib_code_v=7", "nlib_code_v=6"}) {
        Offer(offer);
        EXPECT_EQ(Settled(Play(), offer), kRestart);
    }
    EXPECT_EQ(Files::ReadText(Data("nlib_raw/a")) + Files::ReadText(Data("nlib_raw/lib/b")), "76");
    EXPECT_TRUE(log.Contains("lua version list bad format, line = 0 text=bad line"));
    Offer("nlib_code_v=4");
    EXPECT_EQ(Play(), kLogin);
    EXPECT_EQ(BuildConfig::nlibVersion(), 6);
}

TEST_F(HotUpdateTest, ALargeDownloadWithoutWifiNeedsConsent) {
    const auto playOnMobileNetwork = [this] {
        Quit();
        Start();
        Plugin::Set(PhoneInterface::PLUGINPATH, "GetCurrentNetType", [](auto) { return Value(std::string("4")); });
        return Outcome(&Global::HasEnterSelectServer);
    };
    Offer("resVersion=2\ndownload_no_alert_size=1");
    ASSERT_THAT(playOnMobileNetwork(), HasSubstr("Resource size: <color=#00ff00>0.0"));
    FirstAlert::Instance->OnCancelBtnClick();
    EXPECT_EQ(Outcome(&Never), kQuit);
    EXPECT_THAT(Downloads(), Not(Contains("/diff_1to2_0.zip")));

    ASSERT_THAT(playOnMobileNetwork(), HasSubstr("Resource size"));
    ASSERT_EQ(Confirm(), kLogin);
    EXPECT_EQ(ShownVersions(), "1/2");
}

TEST_F(HotUpdateTest, TheDownloadTextChangesOnceASecondAndAtTheEnd) {
    Offer();
    ASSERT_EQ(Play(), kLogin);
    RunFrames(60);
    ResHotLoaderStep step;
    const auto shown = [&step](int32_t type, float progress) {
        step.OnResUpdateProgressHandler(type, progress, 3000, 123.5f);
        return FirstMeet::Instance().loadingview->lab_desc->text;
    };
    EXPECT_EQ(shown(0, 0.5f), "Downloading resources:124KB/s(1.46MB / 2.00MB)");
    EXPECT_THAT(shown(0, 0.7f), HasSubstr("1.46MB"));
    EXPECT_THAT(shown(0, 1), HasSubstr("2.93MB"));
    EXPECT_EQ(shown(1, 0), "Extracting compressed file");
    StartConfig::tag = 2;
    EXPECT_EQ(shown(2, 0), "Extracting compressed file");
}

TEST_F(HotUpdateTest, ASplitBuildUpdatesItsBaseResourcesAndAsksForTheExtraPack) {
    Bake("include 'update.lua' settings{is_split_res = true}");
    Offer("resVersion=2\ncsvVersion=4");
    ASSERT_EQ(Play(), kLogin);
    EXPECT_EQ(ShownVersions(), "1/2");
    EXPECT_EQ(BuildConfig::csv(), 4);
    EXPECT_TRUE(log.Contains("检测B包信息返回：True _ 1 _ 0"));
    EXPECT_FALSE(ExtraPackageLoaderController::isDone());
    ExtraPackageLoaderController::SetDone();
}

TEST_F(HotUpdateTest, AnErrorOfTheExtraPackReachesLua) {
    Offer();
    ASSERT_EQ(Play(), kLogin);
    EXPECT_TRUE(ExtraPackageLoaderController::isDone());
    RunLua(R"(
        function LuaCallBackMgr.CallStringDelegateList() extraPackFailed = true end
    )");
    ExtraPackageLoaderController::StartExtraUpdate(1, luaBridge::CallbackId(2));
    RunUntilLua("extraPackFailed");
}

/// The same with the scripts as separate files.
class SeparateScriptsTest : public HotUpdateTest {
protected:
    std::string PlayWithSeparateFiles() {
        Quit();
        Global::isLoadLuaByDiscreteFile = true;
        Start();
        return Outcome(&Global::HasEnterSelectServer);
    }
    int32_t CheckFiles() {
        int32_t result = 0;
        LuaIntegralityCheck::StartCheck([&result](int32_t state) { result = state; });
        RunUntil([&result] { return result != 0; });
        return result;
    }
};

TEST_F(SeparateScriptsTest, TheDiffIsInstalledAfterRetriesOfListAndPackage) {
    Offer("luaVersion=2");
    Break("/version_list_64_2.txt", NotFound);
    Break("/LuaDiff64_1to2.zip", FlipAByte);
    EXPECT_THAT(PlayWithSeparateFiles(), EndsWith("4001"));
    EXPECT_THAT(Confirm(), EndsWith("4001"));
    Repair("/version_list_64_2.txt");
    EXPECT_THAT(Confirm(), EndsWith("4002"));
    EXPECT_EQ(BuildConfig::luaVersion(), 1);
    Repair("/LuaDiff64_1to2.zip");
    ASSERT_EQ(Confirm(), kLogin);
    EXPECT_EQ(ShownVersions(), "2/1");
    EXPECT_FALSE(Files::Exists(Data("LuaDiff64_1to2.zip")));
}

TEST_F(SeparateScriptsTest, TheIntegrityCheckFindsAMissingFileAndTheNextStartRestoresIt) {
    Offer();
    ASSERT_EQ(PlayWithSeparateFiles(), kLogin);
    EXPECT_EQ(CheckFiles(), LuaIntegralityCheck::STATE_DOWNLOAD_FAIL);
    sample.origin.Set(
        "/allfile_1.zip",
        Answer{.body = PackageOf({{"", "allfile_1.txt", "Scripts/Sample/Texts.lua;;"}, {"", "intruder", "x"}})});
    EXPECT_EQ(CheckFiles(), LuaIntegralityCheck::STATE_OK);
    EXPECT_THAT(Files::List(sample.DataFolder(), true), Not(Contains(EndsWith("intruder"))));

    Files::Delete(Data("64/Scripts/Sample/Texts.lua"));
    EXPECT_EQ(CheckFiles(), LuaIntegralityCheck::STATE_NOT_OK);
    EXPECT_EQ(std::ranges::count(Downloads(), "/allfile_1.zip"), 2) << "The stored list is used again.";
    EXPECT_EQ(Confirm(&Never), kRestart);
    EXPECT_EQ(PlayWithSeparateFiles(), kLogin);
}

}  // namespace
