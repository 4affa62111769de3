#include "host/util/UpdateDownload.h"
#include "resources/update/VersionManager.h"
#include "runtime/scene/Platform.h"
#include "tests/client/update/UpdatingClientFixture.h"
#include "tests/support/DiskFaults.h"
#include "tests/support/PacketWriter.h"

namespace {

using namespace runtime;
using namespace ZUroz;
using testing::HasSubstr;

using RecoveryTest = UpdatingClientFixture;

/// The parameter makes a damaged content from that of a file.
class DamagedFileTest : public UpdatingClientFixture, public testing::WithParamInterface<void (*)(std::string&)> {};

TEST_P(DamagedFileTest, NoFileOfTheWritableFolderKeepsTheClientFromItsNextUpdate) {
    Offer("luaVersion=2\nresVersion=2");
    ASSERT_EQ(Play(), kLogin);
    Quit();
    std::map<std::string, std::string> installed;
    for (const std::string& path : Files::List(sample.DataFolder(), true)) {
        installed[path] = Files::ReadText(path);
    }
    for (auto [damaged, content] : installed) {
        SCOPED_TRACE(damaged);
        Reinstall();
        for (const auto& [path, intact] : installed) {
            Files::WriteText(path, intact);
        }
        GetParam()(content);
        Files::WriteText(damaged, content);
        Start();
        EXPECT_EQ(Outcome([] { return Game::EngineStart; }), kLogin);
        RunFrames(60);  // A damaged screen fails only now, when the scripts load it.
        EXPECT_EQ(Play(), kLogin);
        EXPECT_EQ(ShownVersions(), "2/2");
    }
}

INSTANTIATE_TEST_SUITE_P(Empty, DamagedFileTest, testing::Values([](std::string& content) { content.clear(); }));
INSTANTIATE_TEST_SUITE_P(Cut, DamagedFileTest,
                         testing::Values([](std::string& content) { content.resize(content.size() / 2); }));
INSTANTIATE_TEST_SUITE_P(Overwritten, DamagedFileTest,
                         testing::Values([](std::string& content) { content.assign(content.size() + 4, '\xFF'); }));

TEST_F(RecoveryTest, AnEngineThatCannotStartOnAReleaseReachesTheCorrectedOne) {
    Bake(R"(settings{hotload = true}
        release{change = function()
            font{id = 61, name = "festive", family = "WenQuanYi Micro Hei"}
            font{id = 70, name = "main", family = "WenQuanYi Micro Hei"}
        end})");
    ASSERT_EQ(Play(), kLogin);
    Quit();
    const std::string font = Data("ui/font/festive_v2.assetbundle");
    ASSERT_TRUE(Files::Delete(font));
    ASSERT_EQ(Play(), kLogin);
    EXPECT_TRUE(log.Contains("resource 61"));
    EXPECT_TRUE(Files::Exists(font));
}

TEST_F(RecoveryTest, ACatalogueThatCannotBeReadOnceCostsNoDownload) {
    Offer("resVersion=2");
    ASSERT_EQ(Play(), kLogin);
    Quit();
    const std::string catalogue = Data("bytes/resinfo_v2.bytes"), intact = Files::ReadText(catalogue);
    Files::WriteText(catalogue, "This stands for a read that fails.");
    const std::ptrdiff_t before = std::ssize(Downloads());
    Start();
    RunUntil([this] { return log.Contains("It tries again"); });
    Files::WriteText(catalogue, intact);
    ASSERT_EQ(Outcome(&Global::HasEnterSelectServer), kLogin);
    EXPECT_EQ(ShownVersions(), "1/2");
    const std::vector<std::string> all = Downloads();
    EXPECT_THAT(std::vector(all.begin() + before, all.end()), testing::Each(testing::Not(HasSubstr("diff"))));
}

TEST_F(RecoveryTest, TheNextStartReplacesATranslationThatIsCutInHalf) {
    Bake(R"(settings{hotload = true}
        local function translate(text)
            local texts = {}
            for i = 1, 100 do
                texts["Text " .. i] = text .. i
            end
            language{key = "korea", name = "Korean", texts = texts}
        end
        translate("old")
        release{change = function() translate("new") end})");
    ASSERT_EQ(Play(), kLogin);
    Quit();
    const std::string translation = Data("custom/texts_korea_v2.Qz"), intact = Files::ReadText(translation);
    Files::WriteText(translation, intact.substr(0, intact.size() / 2));
    for (int start = 0; start < 2; ++start) {
        ASSERT_EQ(Play(), kLogin);
    }
    EXPECT_TRUE(Files::ReadText(translation) == intact);
}

TEST_F(RecoveryTest, AFullDiskIsNamedByTheFirstStartAndByAnUpdate) {
    const auto namesIt = HasSubstr(std::string(DiskFullError::kReason));
    Offer();
    for (const int fileSize : {0, 20'000}) {  // The second is enough for everything but the scripts.
        const FullDisk full(fileSize);
        EXPECT_THAT(Play(), testing::AllOf(HasSubstr("The game cannot start."), namesIt));
        Reinstall();
    }
    Offer("resVersion=2");
    Start();
    RunUntil([] {
        return LightQz::VersionManager::Inst != nullptr &&
               LightQz::VersionManager::Inst->State() == LightQz::eUpdateState::eReadyUpdate;
    });
    {
        const FullDisk full(Files::Size(Data("tavtg.a")) + 1000);  // The stored settings still fit.
        EXPECT_THAT(Outcome(&Global::HasEnterSelectServer),
                    testing::AllOf(HasSubstr("Resource update error"), namesIt, testing::Not(HasSubstr("internet"))));
    }
    EXPECT_EQ(Confirm(), kLogin);
    EXPECT_EQ(ShownVersions(), "1/2");
}

TEST_F(RecoveryTest, AnAnswerThatIsFarTooLongOrStallsIsAFailedDownload) {
    const runtime::ScopedAssign<int64_t> size(UpdateDownload::s_generousSize, 2 << 20);
    const runtime::ScopedAssign<int32_t> stall(UpdateDownload::s_stallMilliseconds, 1000);
    const Fault tooLong = [](Answer& answer) { answer.body.resize(3 << 20), answer.chunked = true; };
    const Fault stalls = [](Answer& answer) { answer.bodyDelayMilliseconds = 3'600'000; };
    const struct {
        const char *offer, *path;
        Fault fault;
        const char* dialog;
    } cases[] = {
        {"luaVersion=2", "/LuaDiff64_1to2.zip", tooLong, "code：5002"},
        {"luaVersion=2", "/LuaDiff64_1to2.zip", stalls, "code：5002"},
        {"resVersion=2", "/diff_1to2_1.zip", tooLong, "Resource update error"},
    };
    for (const auto& [offer, path, fault, dialog] : cases) {
        Reinstall();
        Offer(offer);
        Break(path, fault);
        EXPECT_THAT(Play(), HasSubstr(dialog));
        for (const std::string& file : Files::List(sample.DataFolder(), true)) {
            EXPECT_LT(Files::Size(file), 2 << 20) << file;
        }
        Repair(path);
        EXPECT_EQ(Confirm(), kLogin);
    }
}

TEST_F(RecoveryTest, TheLogNamesAMissingOrForeignLuaPackage) {
    const std::string package = sample.PackageFolder() + "/origin_lua64.zip";
    Bake();
    Files::WriteText(package, "PK\3\4 and so on");
    EXPECT_NE(Play(), kLogin);
    EXPECT_TRUE(log.Contains("origin_lua64.zip is not a Lua package"));
    Reinstall();
    Files::Delete(package);
    EXPECT_NE(Play(), kLogin);
    EXPECT_TRUE(log.Contains("origin_lua64.zip is missing"));
}

TEST_F(RecoveryTest, AStartUpThatCannotGoOnTellsWhyAndOffersARestart) {
    const auto expectFailure = [this](const std::string& reason) {
        EXPECT_THAT(Play(), testing::AllOf(HasSubstr("The game cannot start."), HasSubstr(reason)));
        RunFrames(20);
        const std::vector<LogLine> lines = log.Lines();
        EXPECT_EQ(std::ranges::count_if(lines,
                                        [&reason](const LogLine& line) {
                                            return line.level == LogLevel::Exception &&
                                                   line.text.find(reason) != std::string::npos;
                                        }),
                  1)
            << "A step that has failed must not be repeated.";
        EXPECT_EQ(Confirm(&Never), kRestart);
    };
    Bake(R"(settings{hotload = true}
        release{change = function() script('Core.Main.LuaGlobal', 'error("broken release")') end}
        release{change = function() script('Core.Main.LuaGlobal', tools.read('lua/Core/Main/LuaGlobal.lua')) end})");
    Offer("luaVersion=2");
    expectFailure("broken release");
    Offer("luaVersion=3");
    EXPECT_EQ(Play(), kLogin);

    Reinstall();
    Files::MakeFolder(Data("buildconfig.txt.unfinished~"));  // It stands for a folder without permission to write.
    expectFailure("buildconfig.txt.unfinished~");
}

TEST_F(RecoveryTest, TheLightRepairRestoresAFileThatTheClientsOwnCatalogueLists) {
    Offer("resVersion=2");
    ASSERT_EQ(Play(), kLogin);
    const std::string folder = "ui/texture/", path = Data(folder + "lantern_v2.assetbundle");
    const std::string intact = Files::ReadText(path), digest = PacketWriter::Digest(intact);
    sample.origin.Set(
        "/StreamingAssets/" + folder + "lantern_" + digest.substr(0, 4) + digest.substr(28) + ".assetbundle",
        Answer{.body = intact});
    Files::WriteText(path, "cut");
    Platform::Post("Game", "LiteCheck");
    RunUntil([this] { return log.Contains("LiteCheck error: 资源下载成功-lantern"); });
    EXPECT_EQ(Files::ReadText(path), intact);
}

TEST_F(RecoveryTest, ScriptsAreNotSearchedInTheWorkingDirectory) {
    Offer();
    ASSERT_EQ(Play(), kLogin);
    EXPECT_FALSE(Eval<bool>("(';' .. package.path .. ';' .. package.cpath):find(';[^/;]') ~= nil"));
}

}  // namespace
