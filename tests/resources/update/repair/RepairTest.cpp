#include <gmock/gmock.h>

#include "data/files/FileHelper.h"
#include "resources/core/AllResinfo_Csv.h"
#include "resources/core/ResInfoResourceManager.h"
#include "resources/update/repair/LiteCheckChannel.h"
#include "tests/support/KilledProcess.h"
#include "tests/support/UpdateFixture.h"

namespace LightQz {
namespace {

using runtime::Files;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

constexpr auto kLite = &VersionManager::LiteCheck;
constexpr auto kDeep = &VersionManager::DeepCheck;
constexpr char kRefused[] = "正在进行更新或者下载B包，此时不能进行修复";

/// Version 2 is installed, in which "a" and "b" are new. "c" is of version 1, and is in the package and in the cache.
class RepairThreads : public UpdateFixture {
protected:
    RepairThreads() {
        Files::WriteText(shipped + "/res/c.Qz", "old");
        PublishDiff("a", 1, 2,
                    {PacketWriter::Write(
                        {{"res/a", 2, newA, 1000}, {"res/b", 2, "new b", 1001}, CatalogueFile(2, {1000, 1001})})});
        Check();
        EXPECT_EQ(Update(), kSuccess);
        DescribeFiles();
    }

    /// Gives the rows their true sizes and digests, and serves each file under the name that the light repair uses.
    void DescribeFiles() {
        Service().CheckResInfo(1)->m_MD5 = "0";
        for (const auto& [id, content] : std::map<int32_t, std::string>{{1000, newA}, {1001, "new b"}, {1002, "old"}}) {
            ResInfo& row = *Service().CheckResInfo(id);
            row.m_Size = static_cast<int32_t>(content.size());
            row.m_MD5 = PacketWriter::Digest(content);
            Serve(ServerPath(id), content);
        }
    }
    static std::string ServerPath(int32_t id) {
        const ResInfo& row = *Service().CheckResInfo(id);
        return "/StreamingAssets/res/" + row.m_OrgName + "_" + row.m_MD5.substr(0, 4) + row.m_MD5.substr(28) + ".Qz";
    }
    static std::string PathOf(int32_t id) { return Service().CheckResInfo(id)->GetWritablePath(); }

    void StartRepair(decltype(kLite) start) {
        outcome.reset();
        states.clear();
        const auto end = [this](const std::string& text) { EXPECT_FALSE(std::exchange(outcome, text).has_value()); };
        const auto onProgress = [this](int32_t type, float fraction, int32_t current, int32_t count) {
            EXPECT_TRUE(fraction >= 0 && fraction <= 1 && current <= count) << fraction;
            if (states.empty() || states.back() != type) {
                states.push_back(type);
            }
            fileCount = count;
        };
        (Versions().*start)([end] { end(kSuccess); }, onProgress, end);
    }
    std::string Repair(decltype(kLite) start) {
        StartRepair(start);
        return Outcome();
    }
    void InstallExtraPack() {
        GlobalConfig::s_bHasExtraPack = true;
        ZUroz::BuildConfig::oriResVersion = "1";
        PublishExtraPack({PacketWriter::Write({{"res/x", 1, newA}})});
        PublishDiff("b", 0, 2, {PacketWriter::Write({{"res/z", 2, "z"}})});
        CheckExtra();
        EXPECT_EQ(Update(&VersionManager::StartExtraUpdate), kSuccess);
    }

    const std::string newA = std::string(3000, 'a');
    std::vector<int32_t> states;  // The types of the progress reports, without repetitions.
    int32_t fileCount = -1;
};

TEST_F(RepairThreads, ARepairIsRefusedBeforeARunHasEndedAndDuringAnotherRepair) {
    std::vector<std::string> errors;
    const auto tryBoth = [&] {
        for (const auto start : {kLite, kDeep}) {
            (Versions().*start)({}, {}, [&](const std::string& error) { errors.push_back(error); });
        }
    };
    for (const auto running : {kLite, kDeep}) {
        StartRepair(running);
        tryBoth();
        EXPECT_EQ(Outcome(), kSuccess);
    }
    EXPECT_FALSE(Versions().IsAutoUpdate(true));
    Check();
    tryBoth();
    EXPECT_EQ(errors, std::vector<std::string>(6, kRefused));
}

TEST_F(RepairThreads, TheLightRepairDownloadsOnlyDeletedAndTruncatedFiles) {
    const auto sound = Cache();
    Files::Delete(PathOf(1000));
    Files::WriteText(PathOf(1001), "new ");
    EXPECT_EQ(Repair(kLite), kSuccess);
    EXPECT_EQ(fileCount, 2);
    EXPECT_TRUE(Cache() == sound);

    // The next run starts with an empty list, and the package's file stands in for a missing one.
    Files::Delete(PathOf(1002));
    EXPECT_EQ(Repair(kLite), kSuccess);
    EXPECT_EQ(fileCount, 0);

    // A damaged file of the package is left alone, and the cache gets a sound one.
    Files::WriteText(shipped + "/res/c.Qz", "o");
    EXPECT_EQ(Repair(kLite), kSuccess);
    EXPECT_EQ(Files::ReadText(shipped + "/res/c.Qz"), "o");
    EXPECT_TRUE(Cache() == sound);
}

TEST_F(RepairThreads, AfterTheLightRepairOfADamagedFileItsUpdateIsNotInstalledAgain) {
    Files::WriteText(PathOf(1000), "cut");
    EXPECT_TRUE(Load(1000)->HasFailed());
    EXPECT_EQ(FileHelper::ReadVersionConf()[0], 1);
    EXPECT_EQ(Repair(kLite), kSuccess);
    EXPECT_EQ(FileHelper::ReadVersionConf()[0], 2);
}

TEST_F(RepairThreads, OnlyTheDigestCheckFindsAnAlteredFileOfTheRightSize) {
    Files::WriteText(PathOf(1001), "bad b");
    EXPECT_EQ(Repair(kLite), kSuccess);
    EXPECT_EQ(InUse(1001), "bad b");

    LiteCheckChannel channel(ResInfo::s_writablePath);
    channel.m_bCheckMd5 = true;
    channel.StartCheck(*Service().GetResInfoManager()->GetCsv(), {}, {}, {});
    FramesUntil([&] {
        channel.Update();
        return !channel.IsRunning();
    });
    EXPECT_EQ(channel.GetState(), LiteCheckChannel::State::NONE);
    EXPECT_EQ(InUse(1001), "new b");
}

TEST_F(RepairThreads, AWrongDownloadIsNotKeptAndFailsTheLightRepairAfterTheOtherFiles) {
    Files::Delete(PathOf(1000));
    Files::WriteText(PathOf(1001), "cut");
    Serve(ServerPath(1001), "bad b");
    EXPECT_THAT(Repair(kLite), HasSubstr(" 1 file(s)"));
    EXPECT_TRUE(InUse(1000) == newA);
    EXPECT_EQ(InUse(1001), "missing") << "The package's older file must serve in its place.";
    EXPECT_FALSE(Cache().contains("repair_download~"));
}

TEST_F(RepairThreads, AFileThatCannotBeReplacedEndsEitherRepairWithAnError) {
    const std::string path = PathOf(1000);
    Files::Delete(path);
    Files::MakeFolder(path);
    EXPECT_THAT(Repair(kLite), HasSubstr(" 1 file(s)"));
    EXPECT_THAT(Repair(kDeep), HasSubstr("Cannot delete"));
    Files::DeleteFolder(path);
    StartAgain();
    EXPECT_TRUE(Check().needed);
}

TEST_F(RepairThreads, NoRowMakesARepairTouchAFileOutsideTheWritableFolder) {
    const std::string victim = root + "/outside/victim_v1.Qz";
    Files::WriteText(victim, "mine");
    std::filesystem::create_directory_symlink(root + "/outside", writable + "/link");
    int32_t id = 2000;
    for (const char* folder : {"../outside/", "link/"}) {
        const auto row = std::make_shared<ResInfo>("victim", folder, 1, eResType::eCustom, 99, ++id);
        row->m_MD5 = std::string(32, 'A');
        Service().GetResInfoManager()->GetCsv()->m_mapResinfo[id] = row;
    }
    for (const auto start : {kLite, kDeep}) {
        EXPECT_EQ(Repair(start), kSuccess);
        EXPECT_EQ(Files::ReadText(victim), "mine");
    }
}

TEST_F(RepairThreads, TheDeepRepairRebuildsTheCacheFromThePackageTheUpdateAndTheExtraPack) {
    InstallExtraPack();
    auto expected = Cache();
    expected.erase("res/c_v1.Qz");  // The package has it.

    Serve("/res/c_7.Qz", "hot");
    Check({"1002_7"});
    ASSERT_EQ(Update(), kSuccess);
    Files::Delete(PathOf(1000));
    Files::WriteText(PathOf(1001), "bad b");
    Files::WriteText(writable + "/res/x_v1.Qz", "cut");
    ZUroz::StartConfig::csvVersion = 9;

    EXPECT_EQ(Repair(kDeep), kSuccess);
    EXPECT_THAT(states, ElementsAre(1, 5, 2, 3, 4));
    auto repaired = Cache();
    for (const char* settings : {"tavtg.a", "tavtg.a.lock"}) {  // They hold the new table version.
        repaired.erase(settings);
    }
    EXPECT_TRUE(repaired == expected) << testing::PrintToString(Files::List(writable, true));
    EXPECT_EQ(ZUroz::BuildConfig::resVersion(), 2);
    EXPECT_EQ(ZUroz::BuildConfig::csv(), 9);
    StartAgain();
    EXPECT_TRUE(GlobalConfig::s_bExtraPackDownloaded);
    EXPECT_EQ(InUse(1001), "new b");
}

TEST_F(RepairThreads, TheDeepRepairSucceedsIfThePackageIsTheNewestVersionAndCanBeRepeated) {
    Serve("/version_list_a.txt", "0 1 1 1 " + std::string(32, 'A') + " 1\n");
    EXPECT_EQ(Repair(kDeep), kSuccess);
    EXPECT_EQ(Repair(kDeep), kSuccess);
    EXPECT_EQ(GlobalConfig::s_nResVersion, 1);
    EXPECT_THAT(Cache(), testing::IsEmpty());
}

TEST_F(RepairThreads, TheDeepRepairAlsoDownloadsTheBaseResourcesThatAPackageLacks) {
    using ZUroz::BuildConfig;
    BuildConfig::downLoadResA = true;
    const auto isMarkedComplete = [] {
        return luaBridge::SettingBridge::ReadValue(BuildConfig::downLoadResAKey) == "True";
    };
    Files::Delete(shipped + "/res/c.Qz");
    PublishDiff("a", 0, 2, {PacketWriter::Write({{"res/c", 1, "old", 1002}, CatalogueFile(2, {})})});
    origin.Set("/diff_a_0to2_0.zip", {.body = "spoiled"});
    EXPECT_THAT(Repair(kDeep), StartsWith("更新首包失败， "));
    EXPECT_FALSE(isMarkedComplete());

    origin.Set("/diff_a_0to2_0.zip", {.body = served["/diff_a_0to2_0.zip"]});
    EXPECT_EQ(Repair(kDeep), kSuccess);
    EXPECT_EQ(InUse(1002), "old");
    EXPECT_TRUE(isMarkedComplete());
}

TEST_F(RepairThreads, AFailedDeepRepairNamesItsStepAndCanBeRepeated) {
    InstallExtraPack();
    const std::pair<std::string, std::string> faults[] = {{"/diff_a_1to2_0.zip", "更新首包失败， "},
                                                          {"/diff_b_0to2_0.zip", "更新扩展包失败， "}};
    for (const auto& [path, prefix] : faults) {
        origin.Set(path, {.body = "spoiled"});
        EXPECT_THAT(Repair(kDeep), StartsWith(prefix));
        origin.Set(path, {.body = served[path]});
    }
    EXPECT_EQ(Repair(kDeep), kSuccess);
    Files::WriteText(shipped + "/bytes/resinfo.bytes", "spoiled");
    EXPECT_THAT(Repair(kDeep), StartsWith("检查资源更新失败， "));
}

TEST_F(RepairThreads, QuittingWhileTheWorkersRunIsClean) {
    for (const auto start : {kLite, kDeep}) {
        StartRepair(start);
        StartAgain();
        Serve("/res/c_7.Qz", "hot");
        Check({"1002_7"});
        EXPECT_EQ(Update(), kSuccess);
        EXPECT_EQ(InUse(1001), "new b");
        DescribeFiles();
    }
}

/// Not run under the thread sanitizer, which does not allow threads in a forked process.
class RepairKillTest : public RepairThreads {
protected:
    /// Starts the services and applies what the origin has. The hotfix makes sure that there is a run, without which
    /// no repair is admitted.
    void StartAndUpdate() {
        StartAgain();
        Check({"1002_7"});
        EXPECT_EQ(Update(), kSuccess);
    }
};

TEST_F(RepairKillTest, AKilledRepairLeavesFilesThatTheNextStartCanUse) {
    Serve("/res/c_7.Qz", "old");
    const int seed = testing::UnitTest::GetInstance()->random_seed() % 100;  // Varies with --gtest_shuffle.
    for (const auto start : {kLite, kDeep}) {
        const auto damageAndRepair = [&] {
            Files::WriteText(PathOf(1000), "cut");
            EXPECT_EQ(Repair(start), kSuccess);
        };
        StartAndUpdate();
        DescribeFiles();
        const auto begin = std::chrono::steady_clock::now();
        damageAndRepair();
        const auto duration =
            std::chrono::duration_cast<std::chrono::microseconds>(std::chrono::steady_clock::now() - begin);
        const std::string digestA = PacketWriter::Digest(newA);

        constexpr int kRounds = 4;
        for (int round = 0; round < kRounds; ++round) {
            StopServices();
            RunUntilKilled(duration * (round * 100 + seed) / (kRounds * 100), [&](int call) {
                if (call == 0) {
                    StartAndUpdate();
                    for (const int32_t id : {1, 1001, 1002}) {
                        Service().CheckResInfo(id)->m_MD5 = "0";
                    }
                    Service().CheckResInfo(1000)->m_MD5 = digestA;
                    Service().CheckResInfo(1000)->m_Size = static_cast<int32_t>(newA.size());
                } else if (call == 2) {
                    damageAndRepair();
                    pause();
                }
            });
            StartAndUpdate();
            EXPECT_EQ(GlobalConfig::s_nResVersion, 2);
            EXPECT_EQ(InUse(1001), "new b");
            // The damaged file is as it was, deleted by the deep repair, or restored. A repair finishes the job.
            EXPECT_THAT(InUse(1000), testing::AnyOf("cut", "missing", newA));
            DescribeFiles();
            EXPECT_EQ(Repair(kLite), kSuccess);
            EXPECT_TRUE(InUse(1000) == newA);
        }
    }
}

}  // namespace
}  // namespace LightQz
