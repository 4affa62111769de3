/*
 * Covers the unpacking of script packs, the file of installed versions, and the clearing and
 * making of folders, all on the real file system. The tests share the persistent folder, which the
 * fixture deletes before and after each of them. Packs are built with RuvoStream and version files
 * are spelled out as bytes, so that the stored form is checked as well. The loaded versions live
 * in static fields of GlobalConfig, which the fixture does not reset, so a test that depends on
 * them has to set them first.
 */
#include "data/files/FileHelper.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "data/stream/RuvoStream.h"
#include "kernel/config/GlobalConfig.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
#include "runtime/platform/Files.h"

using namespace LightQz;
using runtime::Files;
using Map = runtime::OrderedMap<int32_t, int32_t>;
using testing::ElementsAre;

namespace {

class FileHelperTest : public testing::Test {
protected:
    // Deletes before the test too, as a run that was broken off may have left files behind.
    void SetUp() override { Files::DeleteFolder(folder); }
    void TearDown() override { Files::DeleteFolder(folder); }

    const std::string folder = Files::PersistentFolder();
    const std::string versionFile = folder + "/res_version.Qz";
    runtime::Log::Capture log;
};

/// A pack with one file. `length` may differ from the actual length.
std::vector<uint8_t> Pack(std::string_view magic, int32_t count, std::string_view path = {}, int32_t length = 0,
                          std::string_view content = {}) {
    RuvoStream stream({}, false);
    stream.WriteString(magic);
    stream.WriteInt(count);
    // Without a path the pack has no files. With one, first.lua comes before the file under test,
    // so a count of 2 is the right one, and first.lua on disk shows that unpacking got past the
    // header.
    if (!path.empty()) {
        stream.WriteString("first.lua");
        stream.WriteInt(2);
        stream.WriteMultiBytes("ok");
        stream.WriteString(path);
        stream.WriteInt(length);
        stream.WriteMultiBytes(content);
    }
    // The magic and the count are compressed along with the files, so they can be checked only
    // after unpacking.
    stream.CompressToZip();
    return stream.PopBuffer().Take();
}

}  // namespace

TEST_F(FileHelperTest, UnpacksScripts) {
    const std::string pack = folder + "/lua.zip", out = folder + "/out";
    // The leading backslash and the mixed separators must come out as game/ui/a.lua below the
    // target folder.
    Files::Write(pack, Pack("lqz", 2, "\\game/ui\\a.lua", 3, "abc"));
    EXPECT_TRUE(FileHelper::UnpackLuaFile(pack, out));
    EXPECT_EQ(Files::ReadText(out + "/first.lua"), "ok");
    EXPECT_EQ(Files::ReadText(out + "/game/ui/a.lua"), "abc");

    EXPECT_TRUE(FileHelper::UnpackLuaStream(Pack("lqz", 2, "game/ui/a.lua", 0), out));
    EXPECT_EQ(Files::Size(out + "/game/ui/a.lua"), 0) << "replaced by an empty one";
    // A pack with no files is valid.
    EXPECT_TRUE(FileHelper::UnpackLuaStream(Pack("lqz", 0), out));

    EXPECT_FALSE(FileHelper::UnpackLuaFile(folder + "/none.zip", out));
    EXPECT_TRUE(log.Contains(" UnpackLuaFile file not exist : " + folder + "/none.zip"));
}

TEST_F(FileHelperTest, RefusesPacksThatAreBrokenOrLeadOutside) {
    struct Case {
        const char* what;
        std::vector<uint8_t> pack;
        const char* message;
        // Files are written one after the other, and those before a fault stay. A wrong magic or
        // data that does not unpack is noticed before the first one.
        bool firstWritten;
    };
    const Case cases[] = {
        {"another magic", Pack("zip", 2, "a", 1, "a"), "magic header zip", false},
        {"not compressed", {1, 2, 3}, "UnpackLuaStream : ", false},
        {"cut off", Pack("lqz", 2, "late/a.lua", 5, "abc"), "UnpackLuaStream : ", true},
        {"a negative length", Pack("lqz", 2, "late/a.lua", -1), "UnpackLuaStream : ", true},
        {"fewer files than it says", Pack("lqz", 3, "b.lua", 1, "b"), "UnpackLuaStream : ", true},
        {"upwards", Pack("lqz", 2, "late/../../../evil.lua", 1, "x"), "UnpackLuaStream : ", true},
        {"upwards by backslash", Pack("lqz", 2, "late\\..\\..\\evil.lua", 1, "x"), "UnpackLuaStream : ", true},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.what);
        EXPECT_FALSE(FileHelper::UnpackLuaStream(test.pack, folder + "/out/"));
        EXPECT_TRUE(log.Contains(test.message));
        EXPECT_EQ(Files::Exists(folder + "/out/first.lua"), test.firstWritten);
        EXPECT_FALSE(Files::FolderExists(folder + "/out/late")) << "nothing is made for the file at fault";
        // From out/late, two steps up lead to this folder, which is where the backslash case would
        // land.
        EXPECT_FALSE(Files::Exists(folder + "/evil.lua"));
        // A first.lua left here would falsify the check of the next case.
        Files::DeleteFolder(folder + "/out");
        log.Clear();
    }
}

TEST_F(FileHelperTest, VersionsAreLoadedAndRewritten) {
    // Holds 5 and 6 for the packs A and B, the download flag 1, and a count of 3 with pairs of id
    // and version: 15 and 2, 7 and 3, then 15 again with 9.
    const std::vector<uint8_t> stored{5, 0, 0, 0, 6, 0, 0, 0, 1, 3, 0,   0, 0, 0xF, 0, 0, 0, 2, 0,
                                      0, 0, 7, 0, 0, 0, 3, 0, 0, 0, 0xF, 0, 0, 0,   9, 0, 0, 0};
    Files::Write(versionFile, stored);
    EXPECT_THAT(FileHelper::ReadVersionConf(), ElementsAre(5, 6, 1));
    // 1 means success. The tests below get 0 for a missing file and -1 for one that cannot be read
    // or written.
    EXPECT_EQ(FileHelper::WriteVersionConf(8, 9, false), 1);
    EXPECT_TRUE(log.Contains("逻辑层设置版本信息: A包5 -> 8, B包 6 -> 9,B包下载标志 True -> False"));
    // The new values replace the first nine bytes, and the count falls to 2 because the repeated
    // 15 is dropped.
    const std::vector<uint8_t> rewritten{8, 0, 0, 0, 9, 0, 0, 0, 0, 2, 0, 0, 0, 0xF, 0,
                                         0, 0, 2, 0, 0, 0, 7, 0, 0, 0, 3, 0, 0, 0};
    EXPECT_EQ(Files::Read(versionFile), rewritten) << "an id that was there twice keeps its first version";

    // Returns the version of pack A and puts the rest into GlobalConfig, where InUse finds it for
    // SaveVersion.
    EXPECT_EQ(FileHelper::LoadVersion(versionFile), 8);
    EXPECT_EQ(GlobalConfig::s_nResVersionB, 9);
    EXPECT_FALSE(GlobalConfig::s_bExtraPackDownloaded);
    ASSERT_TRUE(GlobalConfig::s_mapResID2Version);
    EXPECT_EQ(GlobalConfig::s_mapResID2Version->At(15), 2);
    // The folder does not exist yet, so SaveVersion has to make it.
    FileHelper::SaveVersion(folder + "/new/copy.Qz", InstalledVersions::InUse());
    EXPECT_EQ(Files::Read(folder + "/new/copy.Qz"), rewritten);
}

TEST_F(FileHelperTest, NoListOfVersionsIsNotAnEmptyOne) {
    // The first ends after the flag, at 9 bytes; the second goes on with a count of 0, at 13. Both
    // are valid, and the difference must survive loading and writing.
    const std::vector<uint8_t> none{1, 0, 0, 0, 2, 0, 0, 0, 0}, empty{1, 0, 0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0};
    for (const auto& stored : {none, empty}) {
        Files::Write(versionFile, stored);
        FileHelper::LoadVersion(versionFile);
        EXPECT_EQ(GlobalConfig::s_mapResID2Version.has_value(), stored == empty);
        // Writes the values that are already stored, so the whole file has to stay the same, with
        // or without the count.
        EXPECT_EQ(FileHelper::WriteVersionConf(1, 2, false), 1);
        EXPECT_EQ(Files::Read(versionFile), stored);
        FileHelper::SaveVersion(versionFile, InstalledVersions::InUse());
        EXPECT_EQ(Files::Read(versionFile), stored);
    }
}

TEST_F(FileHelperTest, VersionFilesThatAreMissingOrBroken) {
    // Set to an empty map, so that a load which clears it would be noticed.
    GlobalConfig::s_mapResID2Version = Map();
    EXPECT_THAT(FileHelper::ReadVersionConf(), ElementsAre(-1, -1, 0));
    EXPECT_EQ(FileHelper::WriteVersionConf(3, 3, true), 0);
    EXPECT_FALSE(Files::Exists(versionFile));
    // 1 is the result of a load that failed, not a version from the file; the broken files below
    // hold 5.
    EXPECT_EQ(FileHelper::LoadVersion(versionFile), 1);
    EXPECT_TRUE(GlobalConfig::s_mapResID2Version) << "stays as it was";

    Files::Write(versionFile, std::vector<uint8_t>{5, 0, 0, 0, 6, 0, 0, 0});  // one byte short
    EXPECT_THAT(FileHelper::ReadVersionConf(), ElementsAre(-1, -1, 0));
    EXPECT_EQ(FileHelper::WriteVersionConf(3, 3, true), -1);
    // The unreadable file is not overwritten.
    EXPECT_EQ(Files::Size(versionFile), 8);
    EXPECT_EQ(FileHelper::LoadVersion(versionFile), 1);

    // The count claims 0x7FFFFFFF pairs, but a single one, 4 and 4, follows. The reader has to
    // stop at the end of the data.
    std::vector<uint8_t> lying{5, 0, 0, 0, 6, 0, 0, 0, 0, 0xFF, 0xFF, 0xFF, 0x7F, 4, 0, 0, 0, 4, 0, 0, 0};
    Files::Write(versionFile, lying);
    FileHelper::LoadVersion(versionFile);
    EXPECT_EQ(GlobalConfig::s_mapResID2Version->Size(), 1u) << "as many as there are";
    // Byte 12 is the highest byte of the count, which turns into 0xFFFFFFFF, or -1.
    lying[12] = 0xFF;
    Files::Write(versionFile, lying);
    EXPECT_EQ(FileHelper::LoadVersion(versionFile), 1) << "a negative count";
    EXPECT_THAT(FileHelper::ReadVersionConf(), ElementsAre(5, 6, 0)) << "does not read the list";
    // The map is static and would otherwise reach later tests.
    GlobalConfig::s_mapResID2Version.reset();
}

TEST_F(FileHelperTest, AFailedWriteIsNoSuccess) {
    Files::Write(versionFile, std::vector<uint8_t>{5, 0, 0, 0, 6, 0, 0, 0, 0});
    // A folder in its place keeps the temporary file from being written, so the write fails before
    // the old file is replaced.
    Files::MakeFolder(versionFile + ".unfinished~");  // the name of the temporary file
    EXPECT_EQ(FileHelper::WriteVersionConf(3, 3, true), -1);
    EXPECT_THAT(FileHelper::ReadVersionConf(), ElementsAre(5, 6, 0));
}

TEST_F(FileHelperTest, ClearsFilesByBothEndsOfTheirNames) {
    for (const char* name :
         {"origin_b_v1.zip", "origin_b_v2.zip", "origin_b_v2.txt", "my_origin_b_v.zip", "below/origin_b_v3.zip"}) {
        Files::WriteText(folder + "/" + name, "x");
    }
    // An empty prefix or suffix clears nothing, rather than matching all names; the five files are
    // still there after both calls.
    FileHelper::ClearFilesByPreSuffix(folder, "", ".zip");
    FileHelper::ClearFilesByPreSuffix(folder, "origin_b_v", "");
    EXPECT_EQ(Files::List(folder, true).size(), 5u);
    // Both ends have to match, and subfolders are left alone, so just the v1 and v2 zips go. The
    // slash at the end of the folder makes no difference.
    FileHelper::ClearFilesByPreSuffix(folder + "/", "origin_b_v", ".zip");
    EXPECT_THAT(Files::List(folder, true), ElementsAre(folder + "/below/origin_b_v3.zip", folder + "/my_origin_b_v.zip",
                                                       folder + "/origin_b_v2.txt"));
    // A missing folder is logged and does not throw.
    FileHelper::ClearFilesByPreSuffix(folder + "/none", "a", "b");
    EXPECT_TRUE(log.Contains(folder + "/none"));
}

TEST_F(FileHelperTest, MakesTheFolderOfAFile) {
    FileHelper::CheckCreateDir(folder + "/one/two/file");
    EXPECT_TRUE(Files::FolderExists(folder + "/one/two"));
    EXPECT_FALSE(Files::Exists(folder + "/one/two/file"));
    // A file now stands where a folder would be needed; the failure must not reach the caller.
    Files::WriteText(folder + "/file", "x");
    EXPECT_NO_THROW(FileHelper::CheckCreateDir(folder + "/file/below/it"));
    // Has no separator and so no folder to make.
    FileHelper::CheckCreateDir("no folder");
}
