/*
 * Tests how packed files are written out and how the package manager uses them: packs of
 * resources, the description that says which pack holds which resource, and packs of Lua scripts.
 * The helpers build their input field by field, so that a test can bend a single one.
 * ReadDescription has to come before a resource's pack is asked for, since it starts the manager
 * with the description; after that the first need of a resource unpacks its pack into the writable
 * folder. Failures are judged by what is left on disk as well as by the result.
 */
#include <gmock/gmock.h>

#include "resources/download/MD5Checker.h"
#include "resources/download/PackPayload.h"
#include "tests/resources/download/DownloadFixture.h"
#include "tests/support/Bytes.h"
#include "tests/support/KilledProcess.h"
#include "tests/support/TestLua.h"

namespace LightQz::download_test {
namespace {

using PackFiles = std::vector<std::pair<std::string, std::string>>;  // names and contents

// An entry is the name, the version 1, the type, the size and then the content itself. The caller
// has to append the two closing bytes and, where the first of them is 0, the digest section.
Bytes PackWithoutDigests(const PackFiles& files) {
    Bytes pack;
    pack.Text("lqz_pack").Int(files.size());
    for (const auto& [name, content] : files) {
        pack.Text(name).Int(1, DownloadFixture::kType, content.size()).Add({AsBytes(content)});
    }
    return pack;
}

// The digests stand in the order of the files. They are turned to lower case here, while the cases
// below also pass one just as CountMD5ByByteArray returns it.
Bytes Pack(const PackFiles& files) {
    Bytes pack = PackWithoutDigests(files).Byte(0).Byte(0).Int(0, files.size());
    for (const auto& file : files) {
        pack.Text(runtime::text::ToLower(MD5Checker::CountMD5ByByteArray(AsBytes(file.second))));
    }
    return pack;
}

// A refusal and a thrown runtime::Error both count as failure. Each call reads through a new
// stream, so one pack can be unpacked repeatedly.
bool Unpacks(const Bytes& pack, const std::string& folder) {
    try {
        RuvoStream stream = pack.Stream();
        return PackPayload::UnZipFromStream(stream, folder, false);
    } catch (const runtime::Error&) {
        return false;
    }
}

// Unlike in the packs above, an entry has no version or type, and its name is the path below the
// writable folder, extension included. The finished content is compressed as a whole.
void WriteLuaPack(const std::string& path, const PackFiles& files) {
    Bytes content;
    content.Text("lqz").Int(files.size());
    for (const auto& [name, text] : files) {
        content.Text(name).Int(text.size()).Add({AsBytes(text)});
    }
    RuvoStream stream(content.all, false);
    stream.CompressFromFunctionNameNew({});
    Files::WriteWithoutSync(path, stream.GetByteBuffer());
}

using PackPayloadTest = DownloadFixture;

class PackageManagerThreads : public DownloadFixture {
protected:
    // Without a description nothing is written, and a file from an earlier call stays in place.
    // The callback has to come even if the description is unusable.
    void ReadDescription(const std::optional<Bytes>& description) {
        if (description) {
            Files::WriteWithoutSync(shipped + "/pack_desc.Qz", description->all);
        }
        bool done = false;
        Packs().StartUnpack([&done] { done = true; });
        ASSERT_TRUE(RunUntil([&] { return done; }));
    }

    // The optional keeps a missing answer apart from a negative one. If the wait runs out, the
    // empty value compares as false.
    bool UnpacksLua(bool b64Bit) {
        std::optional<bool> result;
        Packs().CheckUnpackLua(b64Bit, [&result](bool available) { result = available; });
        EXPECT_TRUE(RunUntil([&] { return result.has_value(); }));
        return result == true;
    }
};

TEST_F(PackPayloadTest, WritesNothingUnlessThePackIsSound) {
    const std::string folder = writable + "/out";
    const PackFiles files{{"/a/one", "1"}, {"two", ""}};
    const auto digests = [&](int count) { return PackWithoutDigests(files).Byte(0).Byte(0).Int(0, count); };
    const std::string one = MD5Checker::CountMD5ByByteArray(AsBytes("1"));
    // Digests are matched to files by position, and fewer digests than files are accepted. The
    // second file is empty, so the digest of "1" in its place fails, as does a third digest
    // without a file. A size of -1 and the type 99 are refused too.
    const std::pair<Bytes, bool> cases[] = {
        {Pack(files), true},
        {PackWithoutDigests(files).Byte(1).Byte(0), true},
        {digests(0), true},
        {digests(1).Text(one), true},
        {digests(2).Text(one).Text(one), false},
        {digests(3).Text(one).Text("D41D8CD98F00B204E9800998ECF8427E").Text(one), false},
        {Bytes().Text("other"), false},
        {Bytes().Text("lqz_pack").Int(1).Text("a").Int(1, DownloadFixture::kType, -1, 1), false},
        {Bytes().Text("lqz_pack").Int(1).Text("a").Int(1, 99, 0, 1), false},
        {Pack({{"a", "1"}, {"../escaped", "2"}}), false},
        {Pack({{"a\\..\\..\\escaped", "2"}}), false},
    };
    for (const auto& [pack, sound] : cases) {
        SCOPED_TRACE(&pack - &cases[0].first);
        EXPECT_EQ(Unpacks(pack, folder), sound);
        const std::vector<std::string> both{folder + "/a/one_v1.Qz", folder + "/two_v1.Qz"};
        // The list covers the parent of the target folder, because "../escaped" and the name with
        // backslashes would both land there. An unsound pack leaves nothing, not even the
        // acceptable "a" that comes first.
        EXPECT_EQ(Files::List(writable, true), sound ? both : std::vector<std::string>());
        Files::DeleteFolder(folder);
    }
    // Cuts the pack at every length from one byte short down to nothing, so that each field is at
    // some point the one that ends too early.
    for (Bytes cut = Pack(files); !cut.all.empty();) {
        cut.all.pop_back();
        EXPECT_FALSE(Unpacks(cut, folder)) << cut.all.size();
    }

    Files::WriteText(folder + "/blocked", "a file in place of a folder");
    EXPECT_FALSE(Unpacks(Pack({{"a", "1"}, {"blocked/b", "2"}}), folder));
    // The file "a" could be written, but the folder for "blocked/b" cannot be made, and a failed
    // pack must not leave a part of its files.
    EXPECT_FALSE(Files::Exists(folder + "/a_v1.Qz"));
    EXPECT_TRUE(log.Contains("dir create failed. try again" + folder + "/blocked, times=1"));
}

TEST_F(PackPayloadTest, AKillLeavesOnlyWholeFiles) {
    StopServices();
    const std::string content = Noise(300000);
    const Bytes pack = PackWithoutDigests({{"a", content}, {"b", content}, {"c/d", content}}).Byte(1).Byte(0);
    for (int round = 0; round < 12; ++round) {
        RunUntilKilled(std::chrono::microseconds(round * 170), [&](int) {
            Files::DeleteFolder(writable);
            Unpacks(pack, writable);
        });
        // After the kill some, all or none of the files may exist, but whatever the list shows
        // must be complete, so a half-written file under a temporary name fails as well. Comparing
        // inside EXPECT_TRUE keeps 300000 bytes out of the failure message.
        for (const std::string& file : Files::List(writable, true)) {
            EXPECT_TRUE(AsText(Files::Read(file)) == content) << file;
        }
        EXPECT_TRUE(Unpacks(pack, writable));
    }
}

TEST_F(PackageManagerThreads, UnpacksEachPackWhenItsFirstResourceIsNeeded) {
    Bytes description;
    description.Text("lqz_pack_desc").Int(2, 6);
    // Each pack lists two ids, its own and 1000: the pack of 1003 has the count 2, then 1003 and
    // 1000. The pack of 1000 therefore lists its id twice, and the five others claim it as well.
    for (int32_t id = 1000; id < 1006; ++id) {
        const std::string name = std::to_string(id);
        description.Text("packs/" + name).Int(2, id, 1000);  // the first pack that lists an id has it
        Files::WriteWithoutSync(shipped + "/packs/" + name + ".zip", Pack({{"files/" + name, name}}).all);
    }
    ReadDescription(description);

    // The pack of 1005 holds the text "1005", so the result shows that a file already in the
    // writable folder takes precedence.
    Files::WriteText(AddRow(1005)->GetWritablePath(), "from an earlier run");
    EXPECT_EQ(Content(1005), "from an earlier run");

    std::vector<std::shared_ptr<Resource>> resources;
    int unpacked = 0;
    for (int32_t id = 1000; id < 1005; ++id) {
        EXPECT_TRUE(Packs().CheckAndTryUnpack(*AddRow(id), [&unpacked] { ++unpacked; }));
        // The load is requested without waiting for the callback and must still find the unpacked
        // file. A FileResource counts as loaded only once it has content, so a load that missed
        // the file would let the wait below run out.
        resources.push_back(Service().LoadResourceByID(id));
    }
    ASSERT_TRUE(RunUntil([&] { return std::ranges::all_of(resources, &Resource::IsLoaded); }));
    EXPECT_EQ(unpacked, 5);
    EXPECT_EQ(Content(1000), "1000");

    // The manager is started once per run. A further call is logged, and its callback must not be
    // used.
    Packs().StartUnpack([] { ADD_FAILURE(); });
    EXPECT_TRUE(log.Contains("eUnpackState is loaded "));
}

TEST_F(PackageManagerThreads, TheResourcesOfAFailedPackAreLoadedFromThePackage) {
    TestLua lua;
    ReadDescription(Bytes().Text("lqz_pack_desc").Int(2, 2).Text("missing").Int(1, 1000).Text("bad").Int(1, 1001));
    Files::WriteWithoutSync(shipped + "/bad.zip", Pack({{"../a", "1"}}).all);
    // The pack "missing" has no file, and "bad" holds a name that leads out of the folder. After
    // the failure the row no longer needs its pack, so the file at GetFullPath is loaded instead.
    for (const int32_t id : {1000, 1001}) {
        const auto row = AddRow(id);
        Files::WriteText(row->GetFullPath(), "loose");
        EXPECT_EQ(Content(id), "loose");
        EXPECT_FALSE(Packs().IsNeedUnpack(*row));
    }
    EXPECT_TRUE(log.Contains("unpack zip failed missing"));
    EXPECT_THAT(lua.TakeCalls(), testing::Contains(testing::HasSubstr("GetShouldLockMsg(解压合并文件失败，原因：")));
}

TEST_F(PackageManagerThreads, StartsWithoutPacksWhenTheDescriptionIsUnusable) {
    // The empty optional comes first, as it relies on there being no file yet. The last two begin
    // well and then promise more than they hold, such as INT32_MAX ids with one given. Even the
    // complete entry for 1000 before the truncated one must not be kept.
    const std::optional<Bytes> descriptions[] = {
        std::nullopt,
        Bytes(),
        Bytes().Text("other").Int(2, 1).Text("a").Int(1, 1000),
        Bytes().Text("lqz_pack_desc").Int(4, 1).Text("a").Int(1, 1000),
        Bytes().Text("lqz_pack_desc").Int(2, 2).Text("a").Int(1, 1000).Text("truncated"),
        Bytes().Text("lqz_pack_desc").Int(2, 1).Text("a").Int(INT32_MAX, 1000),
    };
    for (const std::optional<Bytes>& description : descriptions) {
        StartAgain();
        // The request for the description has to wait for this fetch.
        Service().DownDynamicResource(
            "", "busy", false, [](std::shared_ptr<RuvoStream>) {}, 2, false);
        ReadDescription(description);
        EXPECT_EQ(Packs().m_state, eUnpackState::eWaitingUnpack);
        EXPECT_FALSE(Packs().IsNeedUnpack(*AddRow(1000)));
    }
}

TEST_F(PackageManagerThreads, KnowsTheExtraPackAndRefreshesOnlyItsResourceList) {
    const runtime::ScopedAssign<bool> has(GlobalConfig::s_bHasExtraPack, false);
    const runtime::ScopedAssign<int32_t> size(GlobalConfig::s_nExtraPackSize, 0),
        count(GlobalConfig::s_nExtraZipCount, 0);
    const runtime::ScopedAssign<std::vector<std::string>> digests(GlobalConfig::s_vExtraZipMD5, {});
    const runtime::ScopedAssign<std::vector<int32_t>> sizes(GlobalConfig::s_vExtraZipSize, {});
    // Version 3 puts the extra pack before the table of packs: three flags, the size 30 and the
    // zip count 2, then two digests with their sizes. The list of extra resources comes last, here
    // with one id given twice to show that a repetition is accepted.
    const auto description = [](int32_t packed, int32_t extra) {
        Bytes bytes = Bytes().Text("lqz_pack_desc").Int(3).Byte(1).Byte(1).Byte(1).Int(30, 2);
        return bytes.Int(2).Text("A").Int(10).Text("B").Int(20).Int(1).Text("pack").Int(1, packed).Int(2, extra, extra);
    };
    ReadDescription(description(1000, 2000));
    EXPECT_TRUE(GlobalConfig::s_bHasExtraPack);
    EXPECT_EQ(GlobalConfig::s_nExtraPackSize, 30);
    EXPECT_EQ(GlobalConfig::s_nExtraZipCount, 2);
    EXPECT_THAT(GlobalConfig::s_vExtraZipMD5, testing::ElementsAre("A", "B"));
    EXPECT_THAT(GlobalConfig::s_vExtraZipSize, testing::ElementsAre(10, 20));

    const std::string newer = writable + "/pack_desc_v2.Qz";
    // There is no file yet, so the list with 2000 remains. IsFirstRes is true for ids outside the
    // list: once the newer file lists 2001 instead, 2000 is a first resource and 2001 is not. The
    // table of packs stays as first read, so 1000 still needs its pack and 1001 has none.
    Packs().CheckParsePackDescConfig(newer);
    EXPECT_FALSE(Packs().IsFirstRes(2000));
    Files::WriteWithoutSync(newer, description(1001, 2001).all);
    Packs().CheckParsePackDescConfig(newer);
    EXPECT_TRUE(Packs().IsFirstRes(2000));
    EXPECT_FALSE(Packs().IsFirstRes(2001));
    EXPECT_TRUE(Packs().IsNeedUnpack(*AddRow(1000)));
    EXPECT_FALSE(Packs().IsNeedUnpack(*AddRow(1001)));
}

TEST_F(PackageManagerThreads, TheLuaScriptsCountAsPresentOnlyWhenAllAreUnpacked) {
    EXPECT_FALSE(UnpacksLua(true));
    WriteLuaPack(shipped + "/lua32.zip", {{"Luabind/luabind.lua", "1"}, {"../escaped", "2"}});
    EXPECT_FALSE(UnpacksLua(false));
    // The first script is acceptable, but the second leads out of the folder, so neither may be
    // written.
    EXPECT_THAT(Files::List(writable, true), testing::IsEmpty());

    WriteLuaPack(shipped + "/lua64.zip", {{"64/Luabind/luabind.lua", "1"}, {"64/z/main.lua", "2"}});
    Files::WriteText(writable + "/64/z", "a file that interrupts the moves");
    EXPECT_FALSE(UnpacksLua(true));
    Files::Delete(writable + "/64/z");

    Service().DownDynamicResource(
        "", "busy", false, [](std::shared_ptr<RuvoStream>) {}, 2, false);
    EXPECT_TRUE(UnpacksLua(true));
    EXPECT_EQ(Files::ReadText(writable + "/64/z/main.lua"), "2");
    // Exactly the two scripts remain, so neither the failed try nor the successful one leaves
    // anything temporary behind.
    EXPECT_EQ(Files::List(writable, true).size(), 2u);
    // The 32-bit pack is still the one refused above, so this answer cannot come from unpacking
    // it.
    EXPECT_TRUE(UnpacksLua(false));
}

}  // namespace
}  // namespace LightQz::download_test
