#include "resources/download/DiskChecker.h"

#include <gmock/gmock.h>

#include "resources/download/FileLruDataManager.h"
#include "tests/resources/download/DownloadFixture.h"
#include "tests/support/Bytes.h"
#include "tests/support/DiskFaults.h"
#include "tests/support/KilledProcess.h"

namespace LightQz::download_test {
namespace {

constexpr uint32_t kLongAgo = 1000;

std::string LruPath() {
    return Files::PersistentFolder() + "/download/lru_file.bytes";
}

FileLruRecord SavedLruRecord() {
    return FileLruRecord::Read(Files::Read(LruPath()));
}

/// Saves a record of files that were last used long ago.
void SaveLruRecord(const std::vector<FileVersionData>& files) {
    FileLruRecord record;
    for (const FileVersionData& file : files) {
        record.m_mapUsed[file.resid][file.version] = {file.fileSize, kLongAgo};
        record.m_uTotalSize += file.fileSize;
    }
    Files::WriteWithoutSync(LruPath(), record.ToBytes());
}

class FileLruDataManagerTest : public DownloadFixture {
protected:
    std::shared_ptr<FileLruDataManager> LoadLru() {
        const auto lru = std::make_shared<FileLruDataManager>();
        lru->Load();
        EXPECT_TRUE(RunUntil([&] { return lru->IsLoadReady(); }));
        return lru;
    }
};
using FileLruDataManagerThreads = FileLruDataManagerTest;
using DiskCheckerThreads = DownloadFixture;

TEST(FileLruRecord, ReadsItsLayoutAndRejectsDamagedFiles) {
    const runtime::Log::Capture log;
    const Bytes first = Bytes().Int(7).Byte(2).Byte(0).Int(5, INT32_MAX, 100).Int(4, 20, 0xFFFFFFFF);
    const Bytes file = Bytes().Text("LRU").Int(INT32_MAX, 1).Add(first);
    EXPECT_EQ(FileLruRecord::Read(Bytes(file).Text("an old tail").all).ToBytes(), file.all);

    const Bytes again = Bytes().Int(7).Byte(1).Byte(0).Int(6, 3, 100);
    const FileLruRecord twice = FileLruRecord::Read(Bytes().Text("LRU").Int(0, 2).Add(first).Add(again).all);
    EXPECT_EQ(twice.m_uTotalSize, int64_t{INT32_MAX} + 23);
    EXPECT_EQ(twice.ToBytes(), file.all);

    for (Bytes cut = file; !cut.all.empty();) {
        cut.all.pop_back();
        EXPECT_TRUE(FileLruRecord::Read(cut.all).m_mapUsed.Empty()) << cut.all.size();
    }
    FileLruRecord::Read(Bytes().Text("LRU").Int(0, 8000001).all);
    EXPECT_TRUE(log.Contains("lru_file error beyond MAX_COUNT 8000001"));
    EXPECT_TRUE(log.Contains("lru_file illegal not LRU header"));
    EXPECT_TRUE(log.Contains("read lru_file error "));
}

TEST_F(FileLruDataManagerThreads, ChoosesOldVersionsAndFilesOfEarlierRuns) {
    SaveLruRecord({{1000, 5, 10}, {1001, 1, 10}, {1002, 1, 10}, {1003, 1, 10}, {1004, 1, 10}});
    const auto lru = LoadLru();
    using testing::ElementsAre;

    const auto newer = AddRow(1000, FileResource::kPlain, 6, 7);
    EXPECT_THAT(lru->GetOldVersionFile(*newer), ElementsAre());
    lru->AddOrUpdate(*newer);
    EXPECT_THAT(lru->GetOldVersionFile(*newer), ElementsAre(FileVersionData{1000, 5, 10}));

    lru->AddOrUpdate(*AddRow(1002));
    EXPECT_THAT(lru->GetUnusedFilesByUsedTime(1, kLongAgo + 1, 1001), ElementsAre(FileVersionData{1003, 1, 10}));
    EXPECT_THAT(lru->GetUnusedFilesByUsedTime(999, kLongAgo + 1, 0),
                ElementsAre(FileVersionData{1001, 1, 10}, FileVersionData{1004, 1, 10}));
    EXPECT_EQ(lru->GetTotalSize(), 17);

    // A file that is requested again before its turn stays.
    const std::string path = writable + "/file";
    Files::WriteText(path, "x");
    lru->AddOrUpdate(*AddRow(1003));
    EXPECT_FALSE(lru->DeleteUnlessRecorded({1003, 1, 10}, path));
    EXPECT_TRUE(lru->DeleteUnlessRecorded({1004, 1, 10}, path));

    ASSERT_TRUE(lru->IsSaving());
    lru->Dispose();
    EXPECT_EQ(SavedLruRecord().m_mapUsed.Size(), 3u);
}

TEST_F(FileLruDataManagerThreads, ARecordThatCannotBeReadIsNotReplaced) {
    SaveLruRecord({{1000, 1, 10}});
    const auto lru = std::make_shared<FileLruDataManager>();
    {
        const UnreadableFile fault(LruPath());
        lru->Load();
        EXPECT_TRUE(RunUntil([&] { return lru.use_count() == 1; })) << "The load has not ended.";
    }
    lru->AddOrUpdate(*AddRow(1001));
    lru->Dispose();
    EXPECT_TRUE(SavedLruRecord().m_mapUsed.Contains(1000));
}

TEST_F(FileLruDataManagerThreads, AClearWaitsForTheRunningSaveAndALongGapEndsBackgroundSaves) {
    const auto lru = LoadLru();
    for (int32_t id = 1000; id < 1007; ++id) {
        lru->AddOrUpdate(*AddRow(id));
    }
    ASSERT_TRUE(lru->AskForClearCache());
    EXPECT_TRUE(lru->GetClearCacheList(5).empty());
    ASSERT_TRUE(RunUntil([&] { return !lru->IsSaving(); }));
    for (const std::size_t count : {5u, 2u, 0u}) {
        EXPECT_FALSE(lru->AskForClearCache());
        EXPECT_EQ(lru->GetClearCacheList(5).size(), count);
    }
    EXPECT_TRUE(lru->AskForClearCache());

    GlobalConfig::s_tTime += 121;
    EXPECT_FALSE(lru->Save(true));
    EXPECT_TRUE(lru->Save(false));
}

TEST_F(FileLruDataManagerTest, AKillDuringASaveLeavesAWholeRecord) {
    std::vector<FileVersionData> files;
    for (int32_t id = 1000; id < 1500; ++id) {
        files.push_back({id, 1, 1});
    }
    StopServices();  // a child process inherits no threads, so it starts its own
    std::shared_ptr<FileLruDataManager> lru;
    for (int round = 0; round < 6; ++round) {
        SaveLruRecord(files);
        const int saves = RunUntilKilled(std::chrono::microseconds(round * 300), [&](int count) {
            if (count == 0) {
                StartAgain();
                lru = LoadLru();
            }
            lru->AddOrUpdate(*AddRow(5000 + count));
            RunUntil([&] { return !lru->IsSaving(); });
        });
        EXPECT_GE(SavedLruRecord().m_mapUsed.Size(), files.size() + saves);
    }
}

TEST_F(DiskCheckerThreads, DeletesOutdatedAndSurplusFilesAndClearsOnRequest) {
    const runtime::ScopedAssign<int32_t> budget(GlobalConfig::s_MiniMaxDiskSize, 29);
    const std::vector<FileVersionData> files{{1000, 1, 10}, {1000, 2, 10}, {1001, 1, 10}, {1002, 1, 10}, {9999, 1, 0}};
    SaveLruRecord(files);
    for (const FileVersionData& file : std::span(files).first(4)) {
        Files::WriteText(AddRow(file.resid, FileResource::kPlain, file.version)->GetWritablePath(), "x");
    }
    DiskChecker checker;
    const auto left = [&] { return Files::List(writable + "/files"); };
    ASSERT_TRUE(RunUntil([&] {
        checker.Check(*Service().CheckResInfo(1000));
        return left().size() <= 2;
    }));
    EXPECT_THAT(left(), testing::ElementsAre(writable + "/files/1000_v2.Qz", writable + "/files/1002_v1.Qz"));

    const runtime::ScopedAssign<bool> clear(GlobalConfig::s_ClearMiniCache, true);
    EXPECT_TRUE(RunUntil([&] {
        checker.OnUpdate();
        return left().empty();
    }));
    EXPECT_FALSE(GlobalConfig::s_ClearMiniCache);
    checker.Dispose();
    EXPECT_TRUE(SavedLruRecord().m_mapUsed.Empty());
}

}  // namespace
}  // namespace LightQz::download_test
