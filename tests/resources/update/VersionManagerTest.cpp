/*
 * Runs whole updates against a test server and then compares the cache, the loaded resources and
 * the stored versions with what was published. The fixture publishes version 2, each test damages
 * or replaces some of the answers, and a check comes before the first run because the run works
 * with what the check found. StartAgain plays the restart of the client, which shows whether the
 * state on disk is whole. `served` keeps the published bodies, so that a test can put an answer
 * back or recognise a finished packet.
 */
#include <gmock/gmock.h>

#include "data/files/FileHelper.h"
#include "resources/download/HttpFileDownload.h"
#include "tests/support/DiskFaults.h"
#include "tests/support/KilledProcess.h"
#include "tests/support/UpdateFixture.h"

namespace LightQz {
namespace {

using runtime::Files;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Key;
using testing::StartsWith;

constexpr auto kStartExtra = &VersionManager::StartExtraUpdate;
constexpr char kFirstPart[] = "/diff_a_1to2_0.zip", kSecondPart[] = "/diff_a_1to2_1.zip";

/// The origin has version 2 in two parts: a new "a", and then a new "b" with the catalogue.
class VersionManagerThreads : public UpdateFixture {
protected:
    VersionManagerThreads() { PublishVersion2(CatalogueFile(2, {1000, 1001})); }

    // `last` goes into the second part only, so a test can swap the catalogue while the first part
    // stays as it was. Publishing again also puts good answers back in place of damaged ones.
    void PublishVersion2(const PacketFile& last) {
        PublishDiff(
            "a", 1, 2,
            {PacketWriter::Write({{"res/a", 2, newA, 1000}}), PacketWriter::Write({{"res/b", 2, "b2", 1001}, last})});
    }
    /// The extra pack has the files "x" and "y", and its diff to version 2 has "z".
    void PublishExtraPackWithDiff() {
        PublishExtraPack({PacketWriter::Write({{"res/x", 1, newA}}), PacketWriter::Write({{"res/y", 1, newA}})});
        PublishDiff("b", 0, 2, {PacketWriter::Write({{"res/z", 2, newA}})});
    }
    /// Whatever has happened, the old version is in use, now and after a restart.
    void ExpectVersion1() {
        // The first pass looks at the running client and the second at the restarted one. The
        // restart at the end of the second pass leaves the caller a fresh client, which has to
        // check again before it updates.
        for (int start = 0; start < 2; ++start) {
            EXPECT_EQ(GlobalConfig::s_nResVersion, 1);
            EXPECT_EQ(InUse(1000) + InUse(1001), "oldold");
            StartAgain();
        }
    }
    void ExpectVersion2() const {
        // The list of names is exact, so it also proves that the replaced version 1 files, the
        // packets and all temporary files are gone. Only "c" stays at version 1, because no part
        // brings a new one.
        EXPECT_THAT(Cache(), ElementsAre(Key("bytes/resinfo_v2.bytes"), Key("res/a_v2.Qz"), Key("res/b_v2.Qz"),
                                         Key("res/c_v1.Qz"), Key("res_version.Qz")));
        EXPECT_TRUE(InUse(1000) == newA);
        EXPECT_EQ(FileHelper::ReadVersionConf()[0], 2);
    }
    /// Serves other bytes of the same length, so that a new download of the file fails its check.
    void Spoil(const std::string& path) { origin.Set(path, {.body = std::string(served[path].size(), '?')}); }
    /// Answers with `fault` a few times and then as published.
    void FailAtFirst(const std::string& path, TestServer::Answer fault) {
        // Requests one to three get the fault and later ones the good body. The count sits behind
        // a shared pointer so that copies of the handler go on with the same number, and it is
        // atomic in case requests are answered on different threads. `ranges` stays as in the
        // fault, so a server without range requests does not gain them when it recovers.
        origin.Set(path, [=, body = served[path], count = std::make_shared<std::atomic<int>>()](const auto&) {
            return ++*count <= 3 ? fault : TestServer::Answer{.body = body, .ranges = fault.ranges};
        });
    }

    const std::string newA = std::string(20000, 'a');
};

TEST_F(VersionManagerThreads, UpdatesToTheNewVersionAndThenFindsNothingToDo) {
    // ReStart sets 3 and each IsDone call takes one away, so the third call reports the end. The 0
    // that is expected below also shows that nobody asks again after that, since a fourth call
    // would leave -1.
    struct Step : LoadProcessSub {
        void ReStart() override { framesLeft = 3; }
        bool IsDone() override { return --framesLeft == 0; }
        int framesLeft = -1;
    };
    const auto step = std::make_shared<Step>();
    Versions().AddPreLoadProcess(step);
    // ExpectVersion2 accepts no extra file, so the update has to clear away both of these
    // leftovers.
    Files::WriteText(writable + "/diff_a_0to1_0.zip", "left by an older update");
    Files::WriteText(writable + "/res/a_v0.Qz", "left by an update that was cut off");
    Serve("/version_list_a_2.txt", served["/version_list_a.txt"]);

    // The 2 becomes part of the name of the requested list, which is why the same list was served
    // under a second name. The size of 19 comes from the 20000 bytes of `newA` in whole kilobytes.
    const CheckResult check = Check({}, 2);
    EXPECT_EQ(std::tie(check.needed, check.version, check.size), std::make_tuple(true, 2, 19));
    EXPECT_EQ(origin.Requests().back().path, "/version_list_a_2.txt");
    EXPECT_EQ(GlobalConfig::s_nResVersion, 1);
    ASSERT_EQ(Update(), kSuccess);
    ExpectVersion2();
    EXPECT_EQ(step->framesLeft, 0);
    EXPECT_FALSE(Versions().IsAutoUpdate(true));

    std::vector<int32_t> types;
    // Equal neighbours shrink to one entry, which leaves the order of the phases: 0 and 1 for each
    // of the two parts, and a single 2 at the end.
    for (const auto& [type, fraction] : progress) {
        EXPECT_TRUE(type != VersionManager::TYPE_DOWN || fraction <= 0.99f);
        EXPECT_TRUE(type != VersionManager::TYPE_UNZIP || fraction == 1);
        if (types.empty() || types.back() != type) {
            types.push_back(type);
        }
    }
    EXPECT_THAT(types, ElementsAre(0, 1, 0, 1, 2));
    EXPECT_EQ(progress.back().fraction, 1);

    StartAgain();
    ExpectVersion2();
    EXPECT_FALSE(Check().needed);
    EXPECT_EQ(Update(), "This is already the latest version. No update required!");
}

TEST_F(VersionManagerThreads, TheClientRunsWithTheOldCatalogueWhileAWorkerReadsTheNewOne) {
    // Ten thousand more rows make the catalogue slow to read. With a small one the worker could be
    // done before the ten frames have passed that the test wants to see.
    for (int id = 2000; id < 12000; ++id) {
        catalogue.rows.push_back({.id = id, .name = "r" + std::to_string(id), .type = "custom"});
    }
    PublishVersion2(CatalogueFile(2, {1000, 1001}));
    // The first round restarts the client in the middle of the reading and must fall back to
    // version 1. The second starts from there and lets the update finish.
    for (const bool quit : {true, false}) {
        Check();
        Start();
        FramesUntil([] { return Versions().State() == eUpdateState::eUpdateResinfo; });
        int frames = 0;
        FramesUntil([&] {
            // Only the new catalogue has row 2000, so this tells which one is in use. The content
            // of 1000 has to change in the same frame, otherwise the client would see a mixture of
            // both versions.
            const bool isOld = Service().CheckResInfo(2000) == nullptr;
            EXPECT_EQ(InUse(1000) == "old", isOld);
            frames += isOld;
            return !isOld || (quit && frames > 10);
        });
        EXPECT_GT(frames, 10);
        if (quit) {
            ExpectVersion1();
        }
    }
    EXPECT_EQ(Outcome(), kSuccess);
    ExpectVersion2();
}

TEST_F(VersionManagerThreads, ReloadsAPreloadedResourceFromItsNewFile) {
    // A resource that takes no more from its file than the length, so the test can tell the 3
    // bytes of "old" from the 20000 of `newA` without a real asset.
    struct Table : Resource {
        using Resource::Resource;
        bool Compress() const override { return false; }
        bool IsLoadAssetBundle() const override { return false; }
        bool IsLoadBytes() const override { return true; }
        bool IsLoaded() const override { return size > 0; }
        bool _LoadByCustom() override { return (size = m_Streamdata->Length()) > 0; }
        void _DestoryRes() override {}
        uint32_t size = 0;
    };
    // The type has to be free before a manager that makes Table objects can take its place.
    Service().UnRegManager(eResType::eCustom);
    Service().RegManager(eResType::eCustom, std::make_unique<ResourceManagerOf<Table>>(
                                                eResType::eCustom, "custom", ResourceManager::AutoUnload::Yes, 0));
    const auto table = std::static_pointer_cast<Table>(Load(1000));
    // The count is noted before the update, because the preloading has to give back every
    // reference that it takes.
    const int32_t users = table->GetRef();
    Versions().AddPreLoadResId(1000);
    Versions().AddPreLoadResId(1001);
    Check();
    ASSERT_EQ(Update(), kSuccess);
    // `table` was loaded before the update and is not loaded again here, so the new size proves
    // that the existing object was filled anew.
    EXPECT_EQ(table->size, newA.size());
    EXPECT_EQ(table->GetRef(), users);
}

TEST_F(VersionManagerThreads, AppliesHotfixesAndAllDiffsInOrder) {
    const runtime::ScopedAssign branch(GlobalConfig::s_branchTag, "east");
    StartAgain();
    GlobalConfig::s_bExtraPackDownloaded = true;
    Serve("/res/c_7.Qz", "hot");
    PublishDiff("b", 1, 4, {PacketWriter::Write({{"res/z"}})});
    PublishDiff("east", 1, 2, {PacketWriter::Write({{"res/b", 2, "east", 1001}})});

    EXPECT_EQ(Check({"1002_7"}).size, 21);
    ASSERT_EQ(Update(), kSuccess);
    std::vector<std::string> paths;
    for (const TestServer::Request& request : origin.Requests()) {
        // Version lists are left out, and several requests in a row for one file, such as one for
        // its length and one for its content, count once.
        if (!request.path.ends_with(".txt") && (paths.empty() || paths.back() != request.path)) {
            paths.push_back(request.path);
        }
    }
    // The order decides who wins: both the main diff and the branch's diff bring version 2 of
    // "res/b", and the "east" that is loaded after the restart shows that the branch came last.
    EXPECT_THAT(paths,
                ElementsAre("/res/c_7.Qz", "/diff_b_1to4_0.zip", kFirstPart, kSecondPart, "/diff_east_1to2_0.zip"));
    StartAgain();
    EXPECT_EQ(InUse(1001) + InUse(1002), "easthot");
    // The first number is the main version and the second that of the extra pack's diff, here 2
    // and 4.
    EXPECT_THAT(FileHelper::ReadVersionConf(), ElementsAre(2, 4, 1));
    EXPECT_THAT(Files::List(writable), testing::Each(testing::Not(testing::EndsWith(".zip"))));
}

TEST_F(VersionManagerThreads, HotfixesAloneKeepTheVersionAndSkipBadItems) {
    // An empty list offers no diff, so the items alone make the check ask for an update, and the
    // version it names is still 1.
    Serve("/version_list_a.txt", "");
    Serve("/res/a.Qz", "same version");
    // An empty answer for a hotfix fails the run with the name of the file in the error, and 1001
    // must then still load its old content.
    Serve("/res/b_3.Qz", "");
    const std::vector<std::string> items{"1000", "999_2", "1001_3", "1000_9", "1002_x", "1002_4"};
    const CheckResult check = Check(items);
    EXPECT_EQ(std::tie(check.needed, check.version, check.size), std::make_tuple(true, 1, 4));
    EXPECT_TRUE(log.Contains("1002_x格式不对,正确格式例如:2_3004"));
    EXPECT_THAT(Update(), testing::EndsWith("settings are correct. res/b_3.Qz"));
    EXPECT_EQ(InUse(1001), "old");

    Serve("/res/b_3.Qz", "hot");
    // The rest of a hotfix that was cut off must neither block the new download nor end up in its
    // content.
    Files::WriteText(writable + "/res/b_v3.Qz.hotfix~", "cut");
    Check(items);
    ASSERT_EQ(Update(), kSuccess);
    EXPECT_EQ(progress.back().type, VersionManager::TYPE_DOWN);
    StartAgain();
    EXPECT_EQ(InUse(1000) + InUse(1001) + InUse(1002), "same versionhotold");
    EXPECT_EQ(GlobalConfig::s_nResVersion, 1);
}

TEST_F(VersionManagerThreads, ALanguageUpdateDoesNotStoreHotfixesThatItNeverDownloads) {
    PublishDiff("fr", 1, 3, {PacketWriter::Write({{"res/c", 3, "fr", 1002}, CatalogueFile(3, {1002})})});
    int32_t version = 0;
    // The callback keeps only the target version, which stays 0 until the check has answered.
    // Nothing serves "1000_9", so if the run stored it as installed, 1000 would have no file after
    // the restart.
    Versions().CheckMultiLanguageResUpdate([&](bool, int32_t target, int32_t) { version = target; }, {"1000_9"}, 0,
                                           nullptr, "fr", 1);
    FramesUntil([&] { return version == 3; });
    ASSERT_EQ(Update(&VersionManager::StartMultiLanguageResUpdate), kSuccess);
    StartAgain();
    EXPECT_EQ(InUse(1000) + InUse(1002), "oldfr");
}

TEST_F(VersionManagerThreads, AListThatCannotBeFetchedFailsTheCheckOrTheExtraPack) {
    // Once the extra pack counts as installed, the ordinary check needs its list as well, and the
    // origin does not have one here.
    GlobalConfig::s_bExtraPackDownloaded = true;
    EXPECT_EQ(Check().error, "Failure to download B build version_list. Check cdn settings.");

    GlobalConfig::s_bSplitABRes = false;  // The build no longer has an extra pack.
    EXPECT_TRUE(Check().needed);
    GlobalConfig::s_bSplitABRes = true;

    GlobalConfig::s_bExtraPackDownloaded = false;
    // The check of the extra pack passes without the list. It is the run that needs it, and the
    // run must then not mark the pack as downloaded.
    EXPECT_TRUE(CheckExtra().needed);
    EXPECT_EQ(Update(kStartExtra), "Failure to download version_list_b. Check cdn settings.");
    EXPECT_FALSE(GlobalConfig::s_bExtraPackDownloaded);
}

TEST_F(VersionManagerThreads, AMissingFileThatNoCatalogueNamesIsNoDamageToTheBase) {
    ZUroz::BuildConfig::downLoadResA = true;
    bool ended = false;
    Service().DownDynamicResource(
        {}, shipped + "/none", false, [&](const auto&) { ended = true; }, 5, false);
    FramesUntil([&] { return ended; });
    StartAgain();
    EXPECT_EQ(FileHelper::ReadVersionConf()[0], -1) << "Nothing was stored, so the next start installs nothing.";
}

TEST_F(VersionManagerThreads, ACallbackMayStartTheNextOperation) {
    PublishExtraPackWithDiff();
    Check();
    bool answered = false;
    Versions().StartResUpdate(
        [&] {
            // The callback comes from inside the manager at the end of a run. If the manager still
            // changed its state after the call, it would overwrite that of the new check, and
            // eReadyExtra would not be reached.
            Versions().CheckExtraUpdate(
                1, [&](bool, int32_t, int32_t, int32_t) { answered = true; }, 0);
        },
        nullptr, nullptr);
    FramesUntil([&] { return answered; });
    EXPECT_EQ(Versions().State(), eUpdateState::eReadyExtra);
}

TEST_F(VersionManagerThreads, RetriesUntilAFaultyOriginRecovers) {
    // This must stay shorter than the delay of the last fault, or the slow body would arrive in
    // time and the case would test nothing.
    const runtime::ScopedAssign timeout(HttpFileDownload::s_timeout, 40);
    using Fault = std::function<TestServer::Answer(const std::string&)>;
    // With range requests a retry can go on after the 9 bytes that arrived, and without them it
    // has to begin again, so the cut body is tried both ways.
    const Fault faults[] = {
        [](auto&) { return TestServer::Answer{.status = 500}; },
        [](auto& body) { return TestServer::Answer{.body = body, .cutAfter = 9}; },
        [](auto& body) { return TestServer::Answer{.body = body, .ranges = false, .cutAfter = 9}; },
        [](auto& body) { return TestServer::Answer{.body = body, .bodyDelayMilliseconds = 150}; },
    };
    for (const Fault& fault : faults) {
        Install();
        StartAgain();
        // One path belongs to the check and the other to the run, so each of the two has to
        // outlast three faulty answers by itself.
        for (const char* path : {"/version_list_a.txt", kSecondPart}) {
            FailAtFirst(path, fault(served[path]));
        }
        EXPECT_EQ(Check().version, 2);
        ASSERT_EQ(Update(), kSuccess);
        ExpectVersion2();
    }
}

TEST_F(VersionManagerThreads, WrongContentFailsTheRunAndTheNextRunKeepsTheFinishedPart) {
    const PacketFile good = CatalogueFile(2, {1000, 1001});
    // Keeps the name and version of the real catalogue and changes only its content. The packet
    // around it is sound, so the failure has to come from reading the catalogue.
    const auto catalogueOf = [&](const std::vector<uint8_t>& bytes) {
        PacketFile file = good;
        file.content.assign(bytes.begin(), bytes.end());
        return file;
    };
    // The length stays the same, so only the digest can give the change away. `body` is a copy,
    // which leaves the good bytes in `served`.
    const auto flipByte = [&] {
        std::string body = served[kSecondPart];
        body[20] ^= 1;
        origin.Set(kSecondPart, {.body = body});
    };
    // The cases get further and further into the run: a wrong digest, an entry whose path leaves
    // the folder, a packet without a catalogue, and then catalogues that do not decompress,
    // decompress to something else, lack their last 4 bytes or lack the row for themselves.
    const std::pair<std::function<void()>, const char*> cases[] = {
        {flipByte, "diff_a_1to2_1.zipDownload was unsuccessful. MD5 has not passed"},
        {[&] { origin.Set(kSecondPart, {.body = "newer than the list"}); }, "MD5 has not passed"},
        {[&] { PublishVersion2({"../escape"}); }, "Failure to update extracted file. Please verify"},
        {[&] { PublishVersion2({"res/other"}); }, "resinfo settings not found"},
        {[&] {
             PublishVersion2(catalogueOf({1, 2, 3}));
         },
         "Update settings error: "},
        {[&] {
             PublishVersion2(catalogueOf(Compressed({1, 2, 3})));
         },
         "Update settings error: "},
        {[&] {
             PacketFile cut = good;
             cut.content.resize(cut.content.size() - 4);
             PublishVersion2(cut);
         },
         "has lost its end"},
        {[&] {
             CataloguePack ownerless = catalogue;
             std::erase_if(ownerless.rows, [](const CatalogueRow& row) { return row.id == DataConfig::s_Resinfo; });
             PublishVersion2(catalogueOf(Compressed(ownerless.Build())));
         },
         "Update settings error: The catalogue has no row for itself!"},
    };
    for (const auto& [damage, error] : cases) {
        Install();
        StartAgain();
        // The previous case left its own damage at the origin, so each one begins with good
        // answers.
        PublishVersion2(good);
        damage();
        Check();
        EXPECT_THAT(Update(), HasSubstr(error));
        ExpectVersion1();

        PublishVersion2(good);
        // The failed run has already finished the first part. With other bytes at the origin, the
        // next run can only succeed if it uses the packet on the disk.
        Spoil(kFirstPart);
        // Without its packet the second part has to be fetched again, now in its good form. The
        // other file comes from the case without a catalogue, and ExpectVersion2 would not accept
        // it.
        Files::Delete(writable + kSecondPart);
        Files::Delete(writable + "/res/other_v2.Qz");
        Check();
        ASSERT_EQ(Update(), kSuccess) << error;
        ExpectVersion2();
    }
    // An entry named "../escape" that was written outside the writable folder would show up here.
    EXPECT_THAT(Files::List(root), testing::IsEmpty());
}

TEST_F(VersionManagerThreads, AFinishedPartSurvivesAFailedRequestForItsLength) {
    Files::WriteText(writable + kFirstPart, served[kFirstPart]);
    // The real part is already on the disk, and the origin will have question marks of the same
    // length once it recovers. A run that threw the part away after the error 500 would download
    // those and fail the digest check. FailAtFirst copies the body, so the change has to come
    // before it.
    served[kFirstPart].assign(served[kFirstPart].size(), '?');
    FailAtFirst(kFirstPart, {.status = 500});
    Check();
    ASSERT_EQ(Update(), kSuccess);
    ExpectVersion2();
}

TEST_F(VersionManagerThreads, AFullDiskIsNamedByTheCheckTheDownloadAndTheUnpack) {
    const auto namesIt = HasSubstr(std::string(runtime::DiskFullError::kReason));
    PublishExtraPackWithDiff();
    {
        // The shortage lasts as long as this object, so each block ends with room on the disk for
        // the steps after it.
        const FullDisk full;
        EXPECT_THAT(Check().error, namesIt);
        CheckExtra();
        EXPECT_THAT(Update(kStartExtra), namesIt);
    }
    Check();
    {
        // 10000 is less than the 20000 bytes of `newA`, so the first part cannot be stored
        // completely.
        const FullDisk full(10000);
        EXPECT_THAT(Update(), namesIt);
    }
    Check();
    ASSERT_EQ(Update(), kSuccess);

    Install();
    StartAgain();
    // With the first packet in place there is nothing to download for it, and the shortage is met
    // while it is unpacked.
    Files::WriteText(writable + kFirstPart, served[kFirstPart]);
    Check();
    {
        const FullDisk full(10000);
        EXPECT_THAT(Update(), testing::AllOf(StartsWith("Failure to update extracted file:"), namesIt));
    }
    ExpectVersion1();
}

TEST_F(VersionManagerThreads, TheNextStartInstallsAnUpdateAgainThatHasLostAFileOrItsEnd) {
    const std::vector<uint8_t> bytes = Compressed(std::vector<uint8_t>(3000, 'x'));
    const std::string whole(bytes.begin(), bytes.end());
    // The digest has to be in the row before CatalogueFile below builds the packet from the
    // catalogue.
    catalogue.rows[1].md5 = PacketWriter::Digest(whole);
    PublishDiff("a", 1, 2, {PacketWriter::Write({{"res/a", 2, whole, 1000}, CatalogueFile(2, {1000})})});
    // The comma runs the check first and passes on only the result of the update.
    ASSERT_EQ((Check(), Update()), kSuccess);
    StartAgain();

    const std::string path = Service().CheckResInfo(1000)->GetWritablePath();
    // The first damage takes the last 5 bytes away. The empty string stands for the second, in
    // which the file is deleted.
    for (const std::string& damaged : {whole.substr(0, whole.size() - 5), std::string()}) {
        damaged.empty() ? void(Files::Delete(path)) : Files::WriteText(path, damaged);
        EXPECT_EQ(Load(1000)->HasFailed(), damaged.empty()) << "The beginning of a cut file is still loaded.";
        // The damage is noticed at the start and not while the client runs, so only after this
        // does the check offer the same update again.
        StartAgain();
        EXPECT_TRUE(Check().needed);
        ASSERT_EQ(Update(), kSuccess);
        EXPECT_TRUE(InUse(1000) == whole);
        StartAgain();
    }
}

TEST_F(VersionManagerThreads, ARunWhoseVersionsCannotBeStoredFailsAndCanBeRepeated) {
    // A folder under the name of the temporary version file keeps that file from being written, so
    // the run fails although every download was good.
    const std::string obstacle = writable + "/res_version.Qz.unfinished~";
    Files::MakeFolder(obstacle);
    Check();
    EXPECT_THAT(Update(), StartsWith("Update settings error: "));
    EXPECT_EQ(InUse(1000), "old");

    Files::DeleteFolder(obstacle);
    EXPECT_TRUE(Check().needed);
    ASSERT_EQ(Update(), kSuccess);
    ExpectVersion2();
}

TEST_F(VersionManagerThreads, TheExtraPackCountsAsInstalledOnlyWithItsDiff) {
    // No check of the extra pack has come first, so the run knows no version for it and refuses.
    EXPECT_THAT(Update(kStartExtra), StartsWith("The expansion pack version number received through Hot patch is 0."));
    PublishExtraPackWithDiff();
    Spoil("/origin_b_v1_1.zip");
    CheckExtra();
    EXPECT_THAT(Update(kStartExtra), StartsWith("Expansion pack MD5 has not passed through authentication."));

    PublishExtraPackWithDiff();
    Spoil("/diff_b_0to2_0.zip");
    const CheckResult check = CheckExtra();
    // Both parts of the pack and its diff contain `newA`, which makes 3 * 19 = 57. The first part
    // is on the disk since the failed run before, hence 19 downloaded.
    EXPECT_EQ(std::tie(check.version, check.size, check.downloaded), std::make_tuple(2, 57, 19));
    EXPECT_THAT(Update(kStartExtra), HasSubstr("MD5 has not passed"));
    EXPECT_FALSE(GlobalConfig::s_bExtraPackDownloaded);

    PublishExtraPackWithDiff();
    // This run follows the failed one without another check, so a failure must keep what the check
    // had found.
    ASSERT_EQ(Update(kStartExtra), kSuccess);
    EXPECT_THAT(progress, testing::Each(testing::Field(&Progress::fraction, testing::Le(0.99f))));
    EXPECT_THAT(FileHelper::ReadVersionConf(), ElementsAre(1, 2, 1));
    EXPECT_THAT(Cache(), ElementsAre(Key("res/a_v1.Qz"), Key("res/b_v1.Qz"), Key("res/c_v1.Qz"), Key("res/x_v1.Qz"),
                                     Key("res/y_v1.Qz"), Key("res/z_v2.Qz"), Key("res_version.Qz")));
    EXPECT_FALSE(CheckExtra().needed);
}

TEST_F(VersionManagerThreads, TheExtraPackIsInstalledEvenIfAnUpdateThatWasPutOffFollowsItsDiff) {
    PublishExtraPackWithDiff();
    // This finds the main update, but nothing starts it before the extra pack has its turn.
    EXPECT_TRUE(Check().needed);
    CheckExtra();
    ASSERT_EQ(Update(kStartExtra), kSuccess);
    EXPECT_TRUE(GlobalConfig::s_bExtraPackDownloaded);
    // The main version is 2 as well, so the run for the extra pack has also carried out the update
    // that was waiting.
    EXPECT_THAT(FileHelper::ReadVersionConf(), ElementsAre(2, 2, 1));
    EXPECT_FALSE(CheckExtra().needed);
}

TEST_F(VersionManagerThreads, TheExtraPackLeavesNoFileThatItsDiffReplaces) {
    // The new catalogue already has 1002 at version 2, while the pack below still brings version 1
    // of it and only the diff brings version 2.
    PublishDiff("a", 1, 2, {PacketWriter::Write({CatalogueFile(2, {1002})})});
    Check();
    ASSERT_EQ(Update(), kSuccess);
    PublishExtraPack({PacketWriter::Write({{"res/c", 1, "of the pack", 1002}})});
    PublishDiff("b", 0, 2, {PacketWriter::Write({{"res/c", 2, "of the diff", 1002}})});
    CheckExtra();
    ASSERT_EQ(Update(kStartExtra), kSuccess);
    EXPECT_EQ(InUse(1002), "of the diff");
    EXPECT_FALSE(Files::Exists(writable + "/res/c_v1.Qz"));
}

TEST_F(VersionManagerThreads, TheExtraPackBringsResourcesThatWereMissing) {
    Files::Delete(writable + "/res/c_v1.Qz");
    // The resource fails before the pack arrives. The test keeps this object and never loads it
    // again, so it has to recover by itself when the file appears.
    const auto missing = Load(1002);
    EXPECT_TRUE(missing->HasFailed());
    const std::vector<uint8_t> content = Compressed({'n', 'e', 'w'});
    PublishExtraPack({PacketWriter::Write({{"res/c", 1, {content.begin(), content.end()}}})});
    // An empty list means that the pack has no diff, and the pack alone then completes the run.
    Serve("/version_list_b.txt", "");
    CheckExtra();
    ASSERT_EQ(Update(kStartExtra), kSuccess);
    FramesUntil([&] { return missing->IsLoaded(); });
    EXPECT_TRUE(missing->IsLoaded());
}

TEST_F(VersionManagerThreads, ADamagedExtraPackIsNotInstalled) {
    // The digest is made from these very bytes, so the download passes and it is the unpacking
    // that turns the pack down.
    const Bytes untagged = PacketWriter::Entries({{"res/x"}}, "zip");
    PublishExtraPack({{untagged.all.begin(), untagged.all.end()}});
    Serve("/version_list_b.txt", "");
    CheckExtra();
    EXPECT_EQ(Update(kStartExtra), "Failed to extract expansion pack");
    EXPECT_FALSE(GlobalConfig::s_bExtraPackDownloaded);
}

TEST_F(VersionManagerThreads, PausesAndRestartsTheExtraPackAndItsDiff) {
    PublishExtraPackWithDiff();
    const std::pair<std::string, eUpdateState> stops[] = {{"/origin_b_v1_1.zip", eUpdateState::ePauseExtra},
                                                          {"/diff_b_0to2_0.zip", eUpdateState::ePauseloadDiffB}};
    for (const auto& [path, state] : stops) {
        // Without ranges each attempt starts anew and is cut after 5000 bytes, so the download
        // cannot end before the test has paused it.
        origin.Set(path, {.body = served[path], .ranges = false, .cutAfter = 5000});
    }
    CheckExtra();
    Start(kStartExtra);
    std::string error;
    for (const auto& stop : stops) {
        FramesUntil([&] { return Files::Exists(writable + stop.first); });
        // A restart is refused unless a pause came first.
        EXPECT_FALSE(Versions().RestartExtraUpdate(error));
        // First a restart that comes before the transport has stopped, then one that comes after it.
        ASSERT_TRUE(Versions().PauseExtraUpdate(error) && Versions().RestartExtraUpdate(error)) << error;
        ASSERT_TRUE(Versions().PauseExtraUpdate(error)) << error;
        FramesUntil([] { return Service().GetHttpDyRes() == nullptr; });
        EXPECT_EQ(Versions().State(), stop.second);
        // The whole body has to be back before the restart, or the download would go on being cut.
        Serve(stop.first, served[stop.first]);
        ASSERT_TRUE(Versions().RestartExtraUpdate(error));
    }
    EXPECT_EQ(Outcome(), kSuccess);
    EXPECT_TRUE(std::ranges::is_sorted(progress.begin(), progress.end(), {}, [](const Progress& report) {
        return std::min(report.fraction, 0.6f);  // The extra pack's share; its diff may start a part again.
    }));
    EXPECT_FALSE(Versions().PauseExtraUpdate(error));
    EXPECT_EQ(error, "暂停失败,资源origin扩展包不在下载中, state=eDone");
}

TEST_F(VersionManagerThreads, QuittingInAnyStateLeavesAWholeVersion) {
    using enum eUpdateState;
    // Only the last of these states comes after the switch to the new catalogue, so a restart
    // there finds the new content and a restart in the other two the old.
    for (const eUpdateState state : {eDownloadDiffA, eUpdateResinfo, eUpdatePreloadProcess}) {
        Install();
        StartAgain();
        Check();
        Start();
        FramesUntil([&] { return Versions().State() == state; });
        StartAgain();
        EXPECT_TRUE(InUse(1000) == (state == eUpdatePreloadProcess ? newA : "old"));
    }
}

/// Not run under the thread sanitizer, which does not allow threads in a forked process.
class VersionManagerKillTest : public VersionManagerThreads {
protected:
    void UpdateEverything() {
        StartAgain();
        // A killed run may have finished either half, so each one is started only if its check
        // still asks for it.
        if (Check({"1002_7"}).needed) {
            EXPECT_EQ(Update(), kSuccess);
        }
        if (CheckExtra().needed) {
            EXPECT_EQ(Update(kStartExtra), kSuccess);
        }
        StopServices();
    }
};

TEST_F(VersionManagerKillTest, AKilledUpdateEndsLikeAnUndisturbedOneWithoutFetchingAPartAgain) {
    PublishExtraPackWithDiff();
    Serve("/res/c_7.Qz", "hot");
    const auto start = std::chrono::steady_clock::now();
    UpdateEverything();
    const auto duration =
        std::chrono::duration_cast<std::chrono::microseconds>(std::chrono::steady_clock::now() - start);
    // The files that a run without interruption leaves are the measure for every round below.
    const auto undisturbed = Cache();

    constexpr int kRounds = 5;
    const int seed = testing::UnitTest::GetInstance()->random_seed() % 100;  // Varies with --gtest_shuffle.
    for (int round = 0; round < kRounds; ++round) {
        Install();
        // The round before spoiled some of the answers, so all of them are put back.
        for (const auto& [path, body] : served) {
            origin.Set(path, {.body = body});
        }
        // The kills are spread over the time of the undisturbed run, with the seed moving them
        // within a fifth of it: round 2 with seed 50 gives 250 / 500, which is half of the time.
        RunUntilKilled(duration * (round * 100 + seed) / (kRounds * 100), [&](int call) {
            if (call == 2) {
                UpdateEverything();
                // A process that finishes before its kill waits here, so it does not return into
                // the test runner.
                pause();
            }
        });
        for (const auto& [name, content] : Cache()) {
            // Only a packet that is complete on the disk is spoiled at the origin. Fetching it
            // again would fail its check, while a packet that was cut off can still be completed.
            if (name.ends_with(".zip") && content == served["/" + name]) {
                Spoil("/" + name);
            }
        }
        UpdateEverything();
        EXPECT_TRUE(Cache() == undisturbed)
            << "Round " << round << ": " << testing::PrintToString(Files::List(writable, true));
    }
}

}  // namespace
}  // namespace LightQz
