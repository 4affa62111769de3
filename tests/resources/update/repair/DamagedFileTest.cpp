#include "resources/update/repair/DamagedFile.h"

#include <gmock/gmock.h>

#include <cstdlib>
#include <iostream>
#include <random>
#include <set>

#include "host/util/LoginBridge.h"
#include "resources/update/repair/RepairFiles.h"
#include "tests/resources/download/DownloadFixture.h"
#include "tests/support/BundleWriter.h"
#include "tests/support/UpdateFixture.h"

namespace LightQz {
namespace {

using download_test::FileResource;
using runtime::Files;
using ZUroz::BuildConfig;
using ZUroz::LoginBridge;

/// A game with releases and packages, and a client whose files are damaged between its starts. It has the resources
/// 1000 to 1005.
class DamagedFileThreads : public UpdateFixture {
protected:
    using Ids = std::set<int32_t>;
    using Damage = void (*)(const std::string& path);
    /// What a package lacks: nothing, the resources with odd ids, or 1004 and 1005.
    enum class Lack { Nothing, Base, ExtraPack };
    static constexpr int32_t kFirstId = 1000, kFirstExtraId = 1004, kLastId = 1005;

    static void Cut(const std::string& path) {
        const std::string content = Files::ReadText(path);
        Files::WriteText(path, content.substr(0, content.size() / 2));
    }
    static void Overwrite(const std::string& path) { Files::WriteText(path, "neither zlib nor a bundle"); }
    static void Lose(const std::string& path) { Files::Delete(path); }
    static constexpr Damage kDamages[] = {&Cut, &Overwrite, &Lose};

    DamagedFileThreads() {
        Files::DeleteFolder(writable);
        Publish({});
        InstallPackage(1);
    }

    int32_t Release() const { return static_cast<int32_t>(releases_.size()); }
    /// Publishes a release that changes these resources. Its packets have some of them cut in half.
    void Publish(const Ids& changed, const Ids& cut = {}) {
        releases_.push_back(changed);
        const int32_t release = Release();
        for (const int32_t id : cut) {
            cut_.emplace(id, release);
        }
        for (const std::string family : {"", "_a", "_b"}) {
            std::string list;
            for (int32_t from = 0; from < release; ++from) {
                list += PublishDiff(family, from, release) + "\n";
            }
            Serve("/version_list" + family + ".txt", list);
        }
        Serve("/origin_b_v" + std::to_string(release) + "_0.zip", FilesSince(0, release, "_b"));
    }
    /// Replaces the installed package and keeps the writable folder.
    void InstallPackage(int32_t release, Lack lack = Lack::Nothing) {
        package = release;
        Files::DeleteFolder(shipped);
        Files::Write(shipped + "/bytes/resinfo.bytes", CatalogueOf(release));
        for (int32_t id = kFirstId; id <= kLastId; ++id) {
            if (lack == Lack::Nothing || (lack == Lack::Base ? id % 2 == 0 : id < kFirstExtraId)) {
                Files::WriteText(PackagePath(id), ContentOf(id, VersionOf(id, release)));
            }
        }
        if (lack == Lack::ExtraPack) {
            Files::WriteText(shipped + "/pack_desc.Qz", PackDescription(release));
        }
        Files::WriteText(shipped + "/buildconfig.txt",
                         "resVersion=" + std::to_string(release) +
                             "\ndownloadARes=" + (lack == Lack::Base ? "true" : "false") +
                             "\nis_split_res=" + (lack == Lack::ExtraPack ? "true" : "false"));
    }

    /// Starts the client, which updates itself and installs the extra pack. Returns whether it has downloaded anything.
    bool Start() {
        StopServices();
        Restart();
        BuildConfig::SetAreaType(1);
        BuildConfig::LoadConfig({});
        GlobalConfigIP::s_vIPAddress = {"127.0.0.1"};
        GlobalConfigIP::s_vIPPort = {std::to_string(origin.Port())};
        StartAgain();
        Service().UnRegManager(eResType::eModel);
        Service().RegManager(eResType::eModel, std::make_unique<ResourceManagerOf<FileResource>>(
                                                   eResType::eModel, "model", ResourceManager::AutoUnload::Yes, 0));
        if (loadsBeforeTheUpdate) {
            LoadAll();
        }
        const bool isBaseMissing = IsBaseMissing();
        bool isNeeded = Check({}, 0, isBaseMissing).needed;
        if (isNeeded) {
            EXPECT_EQ(Update(), kSuccess);
            if (isBaseMissing) {
                MarkBaseDownloaded(true);
            }
            EXPECT_FALSE(Check({}, 0, IsBaseMissing()).needed);
        }
        if (GlobalConfig::s_bSplitABRes && !GlobalConfig::s_bExtraPackDownloaded) {
            bool answered = false;
            Versions().CheckExtraUpdate(
                package, [&](bool, int32_t, int32_t, int32_t) { answered = true; }, 0);
            FramesUntil([&] { return answered; });
            EXPECT_EQ(Update(&VersionManager::StartExtraUpdate), kSuccess);
            isNeeded = true;
        }
        return isNeeded;
    }
    /// Loads a resource and returns whether it is that of the latest release.
    static bool IsServed(int32_t id, int32_t version) {
        const auto res = std::static_pointer_cast<FileResource>(Load(id));
        const bool isServed = res != nullptr && res->content == TextOf(id, version);
        Service().UnLoadResource(res);
        ResourceSingleton::UnLoadUnRefResource();
        return isServed;
    }
    bool IsServed(int32_t id) const { return IsServed(id, VersionOf(id, Release())); }
    /// Loads all resources. Returns those that are not served as the latest release has them.
    Ids LoadAll() const {
        Ids wrong;
        for (int32_t id = kFirstId; id <= kLastId; ++id) {
            if (!IsServed(id)) {
                wrong.insert(id);
            }
        }
        return wrong;
    }

    /// The release that changed the resource last, until the given one.
    int32_t VersionOf(int32_t id, int32_t release) const {
        while (release > 1 && !releases_[static_cast<std::size_t>(release - 1)].contains(id)) {
            --release;
        }
        return release;
    }
    std::string CachePath(int32_t id) const {
        return writable + "/res/" + std::to_string(id) + "_v" +
               std::to_string(VersionOf(id, Release()) + versionOffset) + ".Qz";
    }
    std::string PackagePath(int32_t id) const { return shipped + "/res/" + std::to_string(id) + ".Qz"; }
    bool IsCut(int32_t id) const { return cut_.contains({id, VersionOf(id, Release())}); }

    int32_t package = 0;
    int32_t versionOffset = 0;  // Of the files. Their versions may be above those of the releases.
    bool loadsBeforeTheUpdate = false;

private:
    /// A packet with the resources of a family that later releases than `from` have changed.
    std::string FilesSince(int32_t from, int32_t release, const std::string& family) const {
        std::vector<PacketFile> files;
        for (int32_t id = kFirstId; id <= kLastId; ++id) {
            const int32_t version = VersionOf(id, release);
            if (version > from && (family.empty() || (family == "_b") == (id >= kFirstExtraId))) {
                std::string content = ContentOf(id, version);
                content.resize(content.size() / (cut_.contains({id, version}) ? 2 : 1));
                files.push_back({"res/" + std::to_string(id), version + versionOffset, content, id, eResType::eModel});
            }
        }
        return files.empty() ? "" : PacketWriter::Write(files);
    }
    /// Returns the line for the version list.
    std::string PublishDiff(const std::string& family, int32_t from, int32_t release) {
        std::vector<std::string> parts{FilesSince(from, release, family)};
        std::erase(parts, "");
        if (family != "_b") {
            const std::vector<uint8_t> rows = CatalogueOf(release);
            std::vector<PacketFile> files{
                {"bytes/resinfo", release, {rows.begin(), rows.end()}, 1, eResType::eResInfo}};
            if (family == "_a") {
                files.push_back({"pack_desc", release, PackDescription(release)});
            }
            parts.push_back(PacketWriter::Write(files));
        }
        const std::string versions = std::to_string(from) + "to" + std::to_string(release);
        std::string line =
            std::to_string(from) + " " + std::to_string(release) + " 2048 " + std::to_string(parts.size());
        for (std::size_t i = 0; i < parts.size(); ++i) {
            Serve("/diff" + family + "_" + versions + "_" + std::to_string(i) + ".zip", parts[i]);
            line += " " + PacketWriter::Digest(parts[i]) + " 1024";
        }
        return line;
    }
    std::string PackDescription(int32_t release) const {
        const Bytes description = Bytes()
                                      .Text("lqz_pack_desc")
                                      .Int(3)
                                      .Byte(0)
                                      .Byte(1)
                                      .Byte(1)
                                      .Int(1, 1, 1)
                                      .Text(PacketWriter::Digest(FilesSince(0, release, "_b")))
                                      .Int(1, 2, kFirstExtraId, kLastId);
        return {description.all.begin(), description.all.end()};
    }

    static FileResource::Form FormOf(int32_t id) {
        return id % 3 == 0 ? FileResource::kBundle : FileResource::kCompressed;
    }
    static std::string TextOf(int32_t id, int32_t version) {
        std::string text;
        for (int line = 0; line < 100; ++line) {
            text += std::to_string(id) + " of release " + std::to_string(version) + "\n";
        }
        return text;
    }
    static std::string ContentOf(int32_t id, int32_t version) {
        const std::string text = TextOf(id, version);
        const std::vector<uint8_t> bytes = FormOf(id) == FileResource::kBundle
                                               ? BundleWriter().Add("text", runtime::AssetKind::Bytes, text).Bytes()
                                               : Compressed({text.begin(), text.end()});
        return {bytes.begin(), bytes.end()};
    }
    std::vector<uint8_t> CatalogueOf(int32_t release) const {
        CataloguePack pack;
        pack.rows[0].version = release;
        pack.rows[0].md5 = "0";
        for (int32_t id = kFirstId; id <= kLastId; ++id) {
            const int32_t version = VersionOf(id, release);
            const std::string content = ContentOf(id, version);
            pack.rows.push_back({.id = id,
                                 .name = std::to_string(id),
                                 .type = "model",
                                 .extra = FormOf(id),
                                 .version = version + versionOffset,
                                 .size = static_cast<int32_t>(content.size()),
                                 .md5 = PacketWriter::Digest(content)});
        }
        return Compressed(pack.Build());
    }

    std::vector<Ids> releases_;
    std::set<std::pair<int32_t, int32_t>> cut_;  // Ids and versions.
};

TEST_F(DamagedFileThreads, AFileOfAnUpdateComesBackWithTheNextStartHoweverOftenItIsDamaged) {
    Publish({1000, 1002, 1005});
    EXPECT_TRUE(Start());
    for (int round = 0; round < 2; ++round) {
        for (const Damage damage : kDamages) {
            damage(CachePath(1000));
            damage(CachePath(1002));
            EXPECT_FALSE(Start());
            EXPECT_FALSE(IsServed(1000) || IsServed(1002));
            EXPECT_TRUE(Start());
            EXPECT_EQ(LoadAll(), Ids());
            EXPECT_FALSE(Start());
        }
    }
}

TEST_F(DamagedFileThreads, AFileThatTheReleaseHasCutInHalfIsDownloadedOnlyOnceMore) {
    Publish({1000, 1001}, {1000});
    for (const bool isNeeded : {true, true, false, false}) {
        EXPECT_EQ(Start(), isNeeded);
        EXPECT_EQ(LoadAll(), Ids{1000});
    }
    Lose(CachePath(1001));
    for (const bool isNeeded : {false, true, false}) {
        EXPECT_EQ(Start(), isNeeded);
        LoadAll();
    }
    EXPECT_TRUE(IsServed(1001)) << "A second file of the release comes back too.";
}

TEST_F(DamagedFileThreads, ANewerPackageServesInPlaceOfADamagedFileOfAnOlderUpdate) {
    Publish({1000, 1001});
    ASSERT_TRUE(Start());
    Publish({1002});
    for (const int32_t release : {2, 3}) {
        InstallPackage(release);
        Start();
        for (const Damage damage : kDamages) {
            Files::Copy(PackagePath(1000), CachePath(1000));
            damage(CachePath(1000));
            EXPECT_FALSE(Start());
            IsServed(1000);
            EXPECT_TRUE(IsServed(1000));
            EXPECT_FALSE(Start());
        }
    }
}

TEST_F(DamagedFileThreads, APackageWithoutTheBaseResourcesDownloadsThemOnce) {
    for (const int32_t offset : {0, 100}) {
        SCOPED_TRACE(offset);
        versionOffset = offset;
        Files::DeleteFolder(writable);
        InstallPackage(1, Lack::Base);
        Publish({1000});
        loadsBeforeTheUpdate = true;
        EXPECT_TRUE(Start());
        EXPECT_EQ(LoadAll(), Ids());
        loadsBeforeTheUpdate = false;
        EXPECT_FALSE(Start());
        for (const int32_t id : {1000, 1001}) {  // One is of the update, and one only of the first download.
            Lose(CachePath(id));
            EXPECT_FALSE(Start());
            EXPECT_EQ(LoadAll(), Ids{id});
            EXPECT_EQ(IsBaseMissing(), id == 1001 || offset > 0);
            EXPECT_TRUE(Start());
            EXPECT_EQ(LoadAll(), Ids());
            EXPECT_FALSE(Start());
        }
    }
}

TEST_F(DamagedFileThreads, ALostFileComesBackAlsoIfANewPackageIsInstalledBeforeTheNextStart) {
    InstallPackage(1, Lack::Base);
    Publish({1001});
    ASSERT_TRUE(Start());
    Lose(CachePath(1001));
    EXPECT_EQ(LoadAll(), Ids{1001});
    Publish({1000});
    InstallPackage(Release(), Lack::Base);
    for (int start = 0; start < 3; ++start) {
        Start();
        LoadAll();
    }
    EXPECT_EQ(LoadAll(), Ids());
}

TEST_F(DamagedFileThreads, ANewPackageDoesNotDownloadTheBaseAgainForAFileThatTheReleaseHasCutInHalf) {
    Publish({1001}, {1001});
    InstallPackage(1, Lack::Base);
    for (int start = 0; start < 3; ++start) {
        Start();
        EXPECT_EQ(LoadAll(), Ids{1001});
    }
    for (int update = 0; update < 2; ++update) {
        Publish({1000});
        InstallPackage(Release(), Lack::Base);
        for (int start = 0; start < 3; ++start) {
            EXPECT_FALSE(IsBaseMissing());
            Start();
            EXPECT_EQ(LoadAll(), Ids{1001});
        }
    }
}

TEST_F(DamagedFileThreads, ALostBaseFileComesBackAlsoIfTheClientIsKilledWhileItNotesIt) {
    InstallPackage(1, Lack::Base);
    ASSERT_TRUE(Start());
    Lose(CachePath(1001));
    EXPECT_EQ(LoadAll(), Ids{1001});
    const std::string settings = LoginBridge::GetDirectoryPath() + "tavtg.a";
    std::string text = Files::ReadText(settings);
    text.resize(text.rfind('\n', text.size() - 2) + 1);  // The last write is missing.
    Files::WriteText(settings, text);
    EXPECT_TRUE(Start());
    EXPECT_EQ(LoadAll(), Ids());
}

TEST_F(DamagedFileThreads, TwoClientsOfDifferentPackagesDoNotDownloadADamagedFileForEver) {
    Publish({1000});
    Publish({1001}, {1001});
    for (const bool isNeeded : {true, true, true, false, false, false}) {
        InstallPackage(package == 1 ? 2 : 1);
        EXPECT_EQ(Start(), isNeeded);
        EXPECT_EQ(LoadAll(), Ids{1001});
    }
}

TEST_F(DamagedFileThreads, AFileThatTheUpdateOfAnotherClientHasDeletedIsNotDownloadedAgain) {
    Publish({1000});
    ASSERT_TRUE(Start());
    ASSERT_EQ(FileHelper::WriteVersionConf(Release() + 1, 1, false), 1);
    Lose(CachePath(1000));
    EXPECT_FALSE(IsServed(1000));
    EXPECT_EQ(FileHelper::ReadVersionConf()[0], Release() + 1);
}

/// DAMAGE_ROUNDS and DAMAGE_SEED in the environment choose a longer game or a certain one.
TEST_F(DamagedFileThreads, WhateverIsDamagedPublishedOrInstalledTheClientSettlesOnTheLatestRelease) {
    const char *rounds = std::getenv("DAMAGE_ROUNDS"), *chosen = std::getenv("DAMAGE_SEED");
    const unsigned seed = chosen != nullptr ? static_cast<unsigned>(std::atoi(chosen)) : std::random_device()();
    SCOPED_TRACE("DAMAGE_SEED=" + std::to_string(seed));
    std::mt19937 random(seed);
    const auto below = [&random](int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); };
    const auto anyId = [&] { return kFirstId + below(kLastId - kFirstId + 1); };
    const auto lack = static_cast<Lack>(below(3));
    versionOffset = 100 * below(2);
    Publish({});
    InstallPackage(Release(), lack);
    std::string story = "The package lacks " + testing::PrintToString(static_cast<int>(lack)) + ".";
    // A start may download only after something has happened, or if the one before has not served everything.
    bool hasReason = true;
    const auto start = [&] {
        const bool hasDownloaded = Start();
        story += hasDownloaded ? "update, " : "start, ";
        EXPECT_TRUE(hasReason || !hasDownloaded) << story;
    };
    const auto load = [&] {
        const Ids wrong = LoadAll();
        hasReason = !wrong.empty();
        story += "load " + testing::PrintToString(wrong) + ", ";
        return wrong;
    };
    for (int round = rounds != nullptr ? std::atoi(rounds) : 8; round > 0 && !HasFailure(); --round) {
        story += "\n";
        for (int starts = below(4); starts >= 0; --starts) {
            for (int events = below(4); events > 0; --events) {
                hasReason = true;
                switch (below(6)) {
                    case 0: {
                        const Ids changed{anyId(), anyId()}, cut = below(3) == 0 ? Ids{*changed.begin()} : Ids();
                        Publish(changed, cut);
                        story += "publish " + testing::PrintToString(changed) + testing::PrintToString(cut) + ", ";
                        break;
                    }
                    case 1:
                        if (package < Release()) {
                            InstallPackage(package + 1 + below(Release() - package), lack);
                            story += "install " + std::to_string(package) + ", ";
                        }
                        break;
                    default: {
                        const std::vector<std::string> files = Files::List(writable + "/res");
                        if (!files.empty()) {
                            const std::string& path = files[static_cast<std::size_t>(below(std::ssize(files)))];
                            const int damage = below(3);
                            kDamages[damage](path);
                            story += "damage " + std::to_string(damage) + path.substr(path.rfind('/')) + ", ";
                        }
                    }
                }
            }
            loadsBeforeTheUpdate = below(2) == 0;
            start();
            if (below(4) != 0) {
                load();
            }
        }
        // Nothing happens any more. A lost file that the release has cut in half is downloaded twice in vain.
        Ids wrong;
        for (int starts = 0; starts < 4; ++starts) {
            start();
            wrong = load();
        }
        std::erase_if(wrong, [this](int32_t id) { return IsCut(id); });
        EXPECT_EQ(wrong, Ids()) << story;
        EXPECT_FALSE(Start()) << story;
    }
}

}  // namespace
}  // namespace LightQz
