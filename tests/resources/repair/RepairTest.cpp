#include <gmock/gmock.h>

#include "host/util/StartConfig.h"
#include "tests/support/UpdateFixture.h"

namespace {

using LightQz::VersionManager;
using runtime::Files;

/// Version 1 with the right sizes and digests in its catalogue. The origin has its three files.
class RepairThreads : public UpdateFixture {
protected:
    RepairThreads() {
        for (CatalogueRow& row : catalogue.rows) {
            row.size = 3;
            row.md5 = row.id == 1 ? "0" : digest;
            Serve(ServerPath(row.name), "old");
        }
        Ship();
    }

    void Ship() {
        Files::WriteWithoutSync(shipped + "/bytes/resinfo.bytes", Compressed(catalogue.Build()));
        StartAgain();
    }
    std::string ServerPath(const std::string& name) const {
        return "/StreamingAssets/res/" + name + "_" + digest.substr(0, 4) + digest.substr(28) + ".Qz";
    }
    std::string CachePath(const std::string& name) const { return writable + "/res/" + name + "_v1.Qz"; }

    void StartRepair(decltype(&VersionManager::LiteCheck) repair) {
        outcome.reset();
        (Versions().*repair)([this] { outcome = kSuccess; }, nullptr,
                             [this](const std::string& text) { outcome = text; });
    }
    std::string Repair(decltype(&VersionManager::LiteCheck) repair) {
        StartRepair(repair);
        return Outcome();
    }
    void UpdateToVersion2() {
        PublishDiff("a", 1, 2, {PacketWriter::Write({CatalogueFile(2, {1000}), {"res/a", 2, "new", 1000}})});
        ASSERT_TRUE(Check().needed);
        ASSERT_EQ(Update(), kSuccess);
    }

    const std::string digest = PacketWriter::Digest("old");
    const ScopedValue<int32_t> topVersion{ZUroz::StartConfig::resVersion, 0};
};

TEST_F(RepairThreads, TheLightRepairRestoresDeletedAndTruncatedFiles) {
    UpdateToVersion2();
    Files::Delete(CachePath("b"));
    Files::WriteText(CachePath("c"), "o");
    EXPECT_EQ(Repair(&VersionManager::LiteCheck), kSuccess);
    EXPECT_EQ(InUse(1000), "new") << "A file of the right size stays.";
    EXPECT_EQ(InUse(1001), "old");
    EXPECT_EQ(InUse(1002), "old");
}

TEST_F(RepairThreads, ABadDownloadIsNotInstalledAndFailsTheLightRepairAfterTheOtherFiles) {
    UpdateToVersion2();
    Files::Delete(CachePath("b"));
    Files::Delete(CachePath("c"));
    Serve(ServerPath("b"), "odd");
    EXPECT_THAT(Repair(&VersionManager::LiteCheck), testing::HasSubstr("1 file(s) could not be downloaded"));
    EXPECT_EQ(InUse(1001), "missing");
    EXPECT_EQ(InUse(1002), "old");

    Serve(ServerPath("b"), "old");
    EXPECT_EQ(Repair(&VersionManager::LiteCheck), kSuccess);
    EXPECT_EQ(InUse(1001), "old");
}

TEST_F(RepairThreads, TheDeepRepairReplacesAnAlteredFile) {
    UpdateToVersion2();
    Files::WriteText(writable + "/res/a_v2.Qz", "bad");
    EXPECT_EQ(Repair(&VersionManager::DeepCheck), kSuccess);
    EXPECT_EQ(InUse(1000), "new");
    StartAgain();
    EXPECT_EQ(LightQz::GlobalConfig::s_nResVersion, 2);
    EXPECT_FALSE(Check().needed);
}

TEST_F(RepairThreads, QuittingInADeepRepairLeavesAnInstallationThatUpdatesItself) {
    for (const int frames : {0, 2, 5, 10, 20}) {
        Install();
        StartAgain();
        UpdateToVersion2();
        StartRepair(&VersionManager::DeepCheck);
        Frames(frames);
        StartAgain();
        if (Check().needed) {
            EXPECT_EQ(Update(), kSuccess);
        }
        EXPECT_EQ(InUse(1000), "new") << frames;
    }
}

TEST_F(RepairThreads, ARepairIsRefusedWhileAnotherRunsAndTouchesNothingOutsideTheCache) {
    catalogue.rows.push_back({.id = 2000, .name = "x", .type = "custom", .url = "../outside/", .size = 9});
    Ship();
    const std::string outside = writable + "/../outside/x_v1.Qz";
    Files::WriteText(outside, "kept");
    UpdateToVersion2();

    StartRepair(&VersionManager::LiteCheck);
    std::string refusal;
    Versions().DeepCheck(nullptr, nullptr, [&](const std::string& text) { refusal = text; });
    EXPECT_NE(refusal, "");
    EXPECT_EQ(Outcome(), kSuccess);
    EXPECT_EQ(Repair(&VersionManager::DeepCheck), kSuccess);
    EXPECT_EQ(Files::ReadText(outside), "kept");
}

}  // namespace
