#include "resources/update/ChannelHelper.h"

#include <gmock/gmock.h>

#include "data/files/FileHelper.h"
#include "kernel/core/EngineErrors.h"
#include "resources/core/AllResinfo_Csv.h"
#include "resources/update/ObsoleteFiles.h"
#include "runtime/core/Text.h"
#include "runtime/platform/RandomAccessFile.h"
#include "tests/support/PacketWriter.h"
#include "tests/support/ResourceFixture.h"

namespace LightQz {
namespace {

using runtime::Files;
using testing::ElementsAre;

class ChannelHelperTest : public ResourceFixture {
protected:
    enum class Kind { Diff, ExtraPack };

    bool Unpack(const Bytes& packet, Kind kind = Kind::Diff) {
        Files::WriteWithoutSync(shipped + "/packet", packet.all);
        runtime::RandomAccessFile file(shipped + "/packet", runtime::RandomAccessFile::Access::Read);
        return kind == Kind::Diff ? ChannelHelper::UnZipFromFile(file, writable, installed)
                                  : ChannelHelper::UnZipFromFileParallel(file, writable);
    }
    Bytes Entries() const { return PacketWriter::Entries(files); }
    Bytes WithDigests(std::string_view first, std::string_view second) const {
        return Entries().Short(0).Int(0, 2).Text(first).Text(second);
    }

    const std::vector<PacketFile> files{{"deep/er/big", 2, std::string(200000, 'x')}, {"/empty", 3, ""}};
    const std::string bigDigest = PacketWriter::Digest(files[0].content);
    const std::string bigPath = writable + "/deep/er/big_v2.Qz";
    std::vector<PacketEntry> installed;
};

TEST_F(ChannelHelperTest, AcceptsPacketsWithAndWithoutDigests) {
    for (const Kind kind : {Kind::Diff, Kind::ExtraPack}) {
        for (const Bytes& packet : {Entries(), Entries().Short(1).Text("ignored"), WithDigests(bigDigest, ""),
                                    WithDigests(runtime::text::ToLower(bigDigest), PacketWriter::Digest(""))}) {
            Files::DeleteFolder(writable);
            ASSERT_TRUE(Unpack(packet, kind));
            EXPECT_THAT(Files::List(writable, true), ElementsAre(bigPath, writable + "/empty_v3.Qz"));
            EXPECT_TRUE(Files::ReadText(bigPath) == files[0].content);
        }
    }
    const runtime::ScopedAssign onlyLengths(GlobalConfig::s_bOpenMD5VerifyB, false);
    EXPECT_TRUE(Unpack(WithDigests("wrong", "wrong"), Kind::ExtraPack));
}

TEST_F(ChannelHelperTest, ABadPacketChangesNothing) {
    Files::WriteText(bigPath, "in use");
    Files::MakeFolder(root + "/outside");
    std::filesystem::create_directory_symlink(root + "/outside", writable + "/link");
    const auto withName = [&](std::string name) { return PacketWriter::Entries({files[0], {std::move(name)}}); };
    Bytes cut = Entries();
    cut.all.resize(cut.all.size() - 2);

    for (const Kind kind : {Kind::Diff, Kind::ExtraPack}) {
        for (const Bytes& packet : {PacketWriter::Entries(files, "LQZ"), WithDigests(bigDigest, bigDigest),
                                    Entries().Short(0).Int(0, 1).Text(bigDigest), withName("../outside/x"),
                                    withName("a\\..\\..\\x"), withName("link/x"), withName(std::string("a\0b", 3))}) {
            EXPECT_FALSE(Unpack(packet, kind));
        }
        for (const Bytes& packet :
             {cut, Entries().Short(0).Int(0, 2), Bytes().Text("lqz").Int(1).Text("a").Int(1, 1, -2)}) {
            EXPECT_THROW(Unpack(packet, kind), OutOfRanceError);
        }
        // The second file cannot be moved into place, because its folder is the first one.
        EXPECT_THROW(Unpack(PacketWriter::Entries({{"a"}, {"a_v2.Qz/b"}}), kind), runtime::IoError);
    }
    EXPECT_THAT(Files::List(root, true), ElementsAre(shipped + "/packet", bigPath));
    EXPECT_EQ(Files::ReadText(bigPath), "in use");
    EXPECT_TRUE(installed.empty());
}

TEST_F(ChannelHelperTest, UnpackingFromMemoryKeepsTheFilesOfAWronglyTaggedPacket) {
    RuvoStream stream = PacketWriter::Entries(files, "xyz").Stream();
    EXPECT_FALSE(ChannelHelper::UnZipFromStream(stream, writable));
    EXPECT_TRUE(Files::ReadText(bigPath) == files[0].content);
}

TEST_F(ChannelHelperTest, CollectsOnlyFilesThatGoOutOfUse) {
    AllResinfo_Csv table;
    GlobalConfig::s_mapResID2Version.emplace();
    const auto add = [&](int32_t id, std::string name, int32_t version, int32_t hotfix) {
        table.m_mapResinfo[id] = std::make_shared<ResInfo>(std::move(name), "", version, eResType::eCustom, 0, id);
        GlobalConfig::s_mapResID2Version->Set(id, hotfix);
        installed.push_back({.name = "x", .version = 5, .path = {}, .resId = id});
    };
    add(360, "x360", 1, 0);
    add(361, "x361", 1, 0);
    add(362, "x362", 5, 0);
    add(363, "other", 1, 0);
    add(364, "../x364", 1, 0);
    add(365, "x365", 1, 3);
    add(366, "x366", 1, 5);  // The hotfix has the name of the new file.
    add(367, "x367", 1, 6);
    installed.push_back({.name = "x", .path = {}, .resId = 999});
    installed.back().olderFiles = {"unknown"};
    installed[2].olderFiles = {"older"};  // The row of 362 has the new version already.

    std::vector<std::string> unused;
    ChannelHelper::CollectUnusedRes(installed, table, unused);
    EXPECT_THAT(unused, ElementsAre(writable + "/x361_v1.Qz", "older", writable + "/x365_v3.Qz"));
}

TEST_F(ChannelHelperTest, TheNextStartDeletesObsoleteFilesOnlyIfTheVersionsWereStored) {
    const std::string outside = root + "/outside";
    Files::WriteText(outside, "");
    for (const bool stored : {false, true}) {
        Files::WriteText(bigPath, "");
        GlobalConfig::s_nResVersion = 2;
        ObsoleteFiles::Record(writable, InstalledVersions::InUse(),
                              std::vector{writable + "/../outside", outside, bigPath});
        ASSERT_TRUE(!stored || VersionManager::Inst->SaveVersion());

        VersionManager::Inst->LoadVersion();
        EXPECT_THAT(Files::List(writable, true), ElementsAre(stored ? writable + "/res_version.Qz" : bigPath));
    }
    EXPECT_TRUE(Files::Exists(outside));
}

}  // namespace
}  // namespace LightQz
