/*
 * Drives groups of loads frame by frame and checks their progress, their completion and their
 * failures. A group either counts a list of resources and additional steps, or brings up the
 * catalogue through "LoadResInfo". GetPercent is more than a query: the group is marked as done
 * while it is measured, so the tests have to keep calling it. Resetting, clearing or destroying a
 * group must release what it holds and silence its callbacks.
 */
#include "resources/core/LoadProcess.h"

#include <gmock/gmock.h>

#include "data/files/FileHelper.h"
#include "tests/resources/core/ProbeResource.h"
#include "tests/support/DiskFaults.h"

using namespace LightQz;

namespace {

class LoadGroup : public ProbeFixture {
protected:
    void RunUntilItEnds(LoadProcess& process) {
        // The percentage is requested for its effect on m_bDone. A failure ends the wait as well,
        // since a failed group would not get done.
        FramesUntil([&process] {
            process.GetPercent();
            return process.m_bDone || process.FindFailed() != nullptr;
        });
    }
    void Add(int32_t id) { group.AddNeedDownLoadResources(id, 1, false, {}, "probe"); }

    LoadProcess group;
};

// A step that finishes only when the test says so.
struct ManualStep : LoadProcessSub {
    bool IsDone() override { return done; }
    float GetPercent() override { return done ? 1 : 0; }
    bool done = false;
};

TEST_F(LoadGroup, CompletesWithItsResourcesAndReleasesThemWhenReset) {
    constexpr int32_t kCount = 95;  // The float sum of 95 equal shares stays below 1.
    for (int32_t id = 1000; id < 1000 + kCount; ++id) {
        AddProbe(id);
    }
    LoadCatalogue();
    // This load is not the group's own, which is why one resource is left after the group is
    // reset.
    const auto loadedBefore = Load(1000);
    for (int32_t id = 1000; id < 1000 + kCount; ++id) {
        Add(id);
    }
    // A repeated id and an unknown one are not counted, so the total stays at 95.
    Add(1001);
    Add(999);
    EXPECT_TRUE(log.Contains("Error Resource ID---999"));
    EXPECT_EQ(group.m_TotleDownLoadResNumber, kCount);
    EXPECT_LT(group.GetPercent(), 0.1f);

    RunUntilItEnds(group);
    EXPECT_TRUE(group.m_bDone);
    EXPECT_EQ(group.GetCurDownLoadedSize(), kCount * Service().GetResourceSize(1000));
    group.ResetLoadProcess();
    EXPECT_FALSE(group.m_bDone);
    EXPECT_EQ(Probes().GetResourcesNums(), 1);
}

TEST_F(LoadGroup, EachStepTakesOnePercentAndHoldsTheGroupBack) {
    AddProbe(1000);
    LoadCatalogue();
    const auto step = std::make_shared<ManualStep>();
    group.AddSubProcess(step);
    group.AddSubProcess(step);
    EXPECT_EQ(group.GetPercent(), 1) << "A group without resources is not measured.";
    EXPECT_FALSE(group.m_bDone);

    Load(1000);
    Add(1000);
    // The resource is already loaded, so only the steps are open. The same step was added twice
    // and holds back 0.01 each time: 1 - 0.02 = 0.98.
    EXPECT_NEAR(group.GetPercent(), 0.98001f, 1e-5);
    for (int seconds = 0; seconds < 31; ++seconds) {
        Frames(1, 1);
        group.GetPercent();
    }
    EXPECT_EQ(group.m_Percent, 1) << "The simulated progress has reached the end.";
    EXPECT_FALSE(group.m_bDone);
    // The simulated progress alone did not finish the group; the step has to end too.
    step->done = true;
    group.GetPercent();
    EXPECT_TRUE(group.m_bDone);
}

TEST_F(LoadGroup, AGroupThatIsClearedOrGoneIsNotCalledBack) {
    AddProbe(1000);
    auto gone = std::make_unique<LoadProcess>();
    gone->QuestResFileDown("LoadResInfo");
    // The group goes away while its request is pending, and the frames that follow would expose a
    // call into it.
    gone.reset();
    FramesUntil([] { return PackageManager::Inst->m_state == eUnpackState::eWaitingUnpack; });
    StopServices();
    StartServices();
    // The restarted services know nothing of the probes, so their manager is registered again.
    RegisterProbes();

    LoadCatalogue();
    gone = std::make_unique<LoadProcess>();
    gone->AddNeedDownLoadResources(1000, 1, false, {}, "");
    gone.reset();
    Add(1000);
    group.Clear();
    Add(1000);
    RunUntilItEnds(group);
    // Only the resource added after Clear counts.
    EXPECT_EQ(group.m_DownLoadedResNumber, 1);
}

TEST_F(LoadGroup, TheEngineStartLoadsTheCatalogueOfTheInstalledVersion) {
    runtime::Files::Write(shipped + "/bytes/resinfo.bytes", Compressed(catalogue.Build()));
    // The row is added after the shipped catalogue was written, so finding it proves that the
    // installed version 7 was read.
    catalogue.rows.push_back(ProbeRow(1000));
    runtime::Files::Write(writable + "/bytes/resinfo_v7.bytes", Compressed(catalogue.Build()));
    FileHelper::SaveVersion(writable + "/res_version.Qz", {.base = 7});

    group.QuestResFileDown("LoadResInfo");
    RunUntilItEnds(group);
    EXPECT_TRUE(group.m_bDone);
    EXPECT_EQ(GlobalConfig::s_nResVersion, 7);
    EXPECT_EQ(Service().GetResourceName(1000), "probe1000");
}

TEST_F(LoadGroup, UnreadableVersionsAreReportedAndNotTakenForNone) {
    const std::string versions = writable + "/res_version.Qz";
    FileHelper::SaveVersion(versions, {.base = 7});
    group.QuestResFileDown("LoadResInfo");
    {
        // The file exists and names version 7; it just cannot be read inside this block.
        const UnreadableFile fault(versions);
        FramesUntil([this] { return !group.Error().empty(); });
    }
    EXPECT_THAT(group.Error(), testing::HasSubstr("res_version.Qz: "));
    group.ResetLoadProcess();
    EXPECT_EQ(group.Error(), "");
}

TEST_F(LoadGroup, AMissingOrDamagedCatalogueIsReportedAsFailed) {
    const std::vector<uint8_t> garbage(100, 'x');
    // The rounds cover no file, data that cannot be unpacked and data that unpacks to nonsense.
    // The missing file has to come first, because later rounds leave one behind.
    for (const auto& file : {std::optional<std::vector<uint8_t>>(), {garbage}, {Compressed(garbage)}}) {
        if (file) {
            runtime::Files::Write(shipped + "/bytes/resinfo.bytes", *file);
        }
        group.QuestResFileDown("LoadResInfo");
        RunUntilItEnds(group);
        ASSERT_NE(group.FindFailed(), nullptr);
        EXPECT_EQ(group.FindFailed()->strInfo, "LoadResInfo");
        group.ResetLoadProcess();
        StopServices();
        StartServices();
    }
}

}  // namespace
