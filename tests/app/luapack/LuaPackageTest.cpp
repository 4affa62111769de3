/*
 * Runs the packing and unpacking of Lua packages on files in the fixture's writable folder. Cases
 * write package bytes, by hand or with PackageOf(), unpack them to one flat file or to a folder of
 * separate files, and check the content, the registered locations or the log. Locations, cache,
 * worker threads and the state of a run belong to the whole process, so a case must leave them as
 * the next one expects.
 */
#include <gmock/gmock.h>

#include <random>

#include "app/startup/luapack/LuaLZ4Helper.h"
#include "app/startup/luapack/LuaPackagePatch.h"
#include "app/startup/luapack/LuaUnPackThreadMgr.h"
#include "app/startup/luapack/QuickStreamHelper.h"
#include "runtime/core/ThreadPool.h"
#include "script/loader/LuaFileUtils.h"
#include "tests/app/luapack/TestPackage.h"
#include "tests/support/Allocations.h"
#include "tests/support/DiskFaults.h"
#include "tests/support/HostFixture.h"
#include "tests/support/KilledProcess.h"

using namespace std::string_literals;
using namespace ZUroz;
using LightQz::LuaFileUtils;
using runtime::Files;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class LuaPackageTest : public HostFixture {
protected:
    // Ends the workers before the fixture goes away. Locations and cache are static, so without
    // the clearing the next case would find those of this one.
    ~LuaPackageTest() override {
        runtime::ThreadPool::Finish();
        LuaFileUtils::ClearLuaLocation(flatFile);
        LuaFileUtils::ClearCacheData();
    }
    bool UnpackFlat(const std::string& bytes) {
        Files::WriteWithoutSync(package, BytesOfText(bytes));
        return LuaLZ4Helper::UnpackToZipFile(package, flatFile);
    }
    bool UnpackSeparate(const std::string& bytes) {
        Files::WriteWithoutSync(package, BytesOfText(bytes));
        return LuaLZ4Helper::UnpackToDiscreteFile(package, folder);
    }

    const std::string package = writable + "/package.zip", flatFile = writable + "/flat.zip";
    const std::string folder = writable + "/64/";
};

}  // namespace

TEST_F(LuaPackageTest, ReadsAPackageWrittenByHand) {
    // Numbers are big-endian and the escapes octal, so \013 is 11. An entry has folder and name,
    // each after a two-byte length, then the plain size and the stored length. In the first one
    // the 8 stored bytes are a size of 3 in four bytes, the token 30 for three literals, and xyz.
    const std::string bytes =
        "\0\0\0\4"
        "\0\013/Scripts/ui\0\10main.lua\0\0\0\3\0\0\0\10\0\0\0\3\x30xyz"  // three literals
        "\0\0\0\11empty.lua\0\0\0\0\0\0\0\0"
        "\0\2/a\0\12stored.lua\0\0\0\6\0\0\0\6return"  // not an LZ4 block
        "\0\3/ui\0\10main.lua\0\0\0\1\0\0\0\6\0\0\0\1\x10!"s;
    ASSERT_TRUE(UnpackFlat(bytes));
    EXPECT_EQ(Files::ReadText(flatFile), "\0\0\0\4xyzreturn!"s);
    // A location is offset and length in the flat file. The first content follows the four-byte
    // count, hence 4_3, and the next starts at 4 + 3 = 7.
    EXPECT_EQ(LuaFileUtils::GetLuaLocation("ui/main"), "4_3") << "The first of two entries wins.";
    EXPECT_EQ(LuaFileUtils::GetLuaLocation("empty"), "7_0");
    EXPECT_EQ(LuaFileUtils::GetLuaLocation("a/stored"), "7_6");
    EXPECT_THAT(Global::ClientLog, HasSubstr("文件解压失败，用原始数据：/a/stored.lua"));

    ASSERT_TRUE(LuaLZ4Helper::UnpackToZipCache("lua", package));
    EXPECT_EQ(LuaFileUtils::GetLuaFile("ui/main"), (LuaFileUtils::Bytes{'x', 'y', 'z'}));

    // No shorter piece of the package, not even the empty one, may pass as whole.
    for (std::size_t size = 0; size < bytes.size(); ++size) {
        EXPECT_FALSE(UnpackFlat(bytes.substr(0, size))) << size;
    }
    ASSERT_TRUE(UnpackFlat("\0\0\0\0"s));
    EXPECT_EQ(LuaFileUtils::GetLuaLocation("ui/main"), std::nullopt);
}

TEST_F(LuaPackageTest, DeclaredSizesAllocateNothing) {
    const Allocations allocations;
    // Claims 4294967295 entries, and 2147483647 stored bytes for the first, of which none follow.
    EXPECT_FALSE(UnpackFlat("\xff\xff\xff\xff\0\0\0\5a.lua\0\0\0\1\x7f\xff\xff\xff"s));
    EXPECT_FALSE(UnpackSeparate("\xff\xff\xff\xff"s));
    // The stored data announces 1879048192 bytes, yet its block holds one and the unpack succeeds.
    EXPECT_TRUE(UnpackFlat("\0\0\0\1\0\0\0\5a.lua\0\0\0\1\0\0\0\6\x70\0\0\0\x10!"s));
    EXPECT_LE(allocations.Largest(), 1u << 20);
}

TEST_F(LuaPackageTest, EitherUnpackNamesAFullDiskOnThreads) {
    Files::WriteText(package, PackageOf({{"", "a.lua", std::string(100, 'x')}}));
    EXPECT_FALSE(LuaLZ4Helper::UnpackToZipFile(package, writable + "/no/such/folder"));
    const FullDisk full(50);
    EXPECT_THROW(LuaLZ4Helper::UnpackToZipFile(package, flatFile), runtime::DiskFullError);
    EXPECT_THROW(LuaLZ4Helper::UnpackToDiscreteFile(package, folder), runtime::DiskFullError);
    EXPECT_FALSE(LuaUnPackThreadMgr::IsRunning());
}

TEST_F(LuaPackageTest, SearchPathsAndBufferSizes) {
    // Only a whole first folder Scripts or Luabind is dropped, and only once. The ending goes
    // together with its dot, and abc, which has none, gives an empty path.
    const char* const cases[][3] = {
        {"", "a.lua", "a"},
        {"/Scripts", "a.lua", "a"},
        {"/Luabind/x/y", "a.lua", "x/y/a"},
        {"/Scripts/Scripts", "a.lua", "Scripts/a"},
        {"/ScriptsOld", "a.lua", "ScriptsOld/a"},
        {"", "abc", ""},
        {"", "ab.文本档", "ab"},
    };
    for (const auto& [dirPath, fileName, expected] : cases) {
        EXPECT_EQ(LuaLZ4Helper::GetSearchPath(dirPath, fileName), expected);
    }
    // Rounds up to a power of two, at least 2, so 9 gives 16 and 8 stays. Above 2^30 the length
    // comes back unchanged.
    for (const auto& [length, expected] : std::map<int64_t, int64_t>{
             {1, 2}, {5, 8}, {8, 8}, {9, 16}, {5000000, 8388608}, {(1 << 30) + 1, (1 << 30) + 1}}) {
        EXPECT_EQ(LuaPackageReader::FixLength(length), expected);
    }
}

TEST_F(LuaPackageTest, AFolderSurvivesPackingAndUnpackingOnThreads) {
    std::string noise(600000, 0);  // Its block is larger than the buffer of the file stream.
    std::ranges::generate(noise, std::minstd_rand());
    // In UTF-16 order, the character above U+FFFF comes before the full-width one.
    const std::vector<PackedFile> files = {{"", "a.lua", std::string(100000, 'a')},
                                           {"/b/c", "empty.lua", ""},
                                           {"/b", "noise.lua", noise},
                                           {"", "😀.lua", "1"},
                                           {"", "ａ.lua", "2"}};
    for (const PackedFile& file : files) {
        Files::WriteWithoutSync(shipped + file.dirPath + "/" + file.fileName, BytesOfText(file.content));
    }
    ASSERT_TRUE(LuaLZ4Helper::LZ4Directory(shipped + "/", package, 0));
    // The bytes are compared as a whole, so the list must be in the order of the full paths in
    // which the folder is packed.
    EXPECT_TRUE(Files::ReadText(package) == PackageOf(files));

    ASSERT_TRUE(LuaLZ4Helper::UnpackToDiscreteFile(package, folder));
    for (const PackedFile& file : files) {
        EXPECT_TRUE(Files::ReadText(folder + file.dirPath + "/" + file.fileName) == file.content) << file.fileName;
    }
    EXPECT_FALSE(LuaLZ4Helper::LZ4Directory(shipped + "/absent", package, 0));
}

TEST_F(LuaPackageTest, NoNameLeadsOutOfTheFolderAndAFailureDoesNotBlockTheNextUnpack) {
    // The first four would end at writable/evil, since /a with ..\..\evil goes one level down and
    // two up. The fifth hides a zero byte, the last has no name.
    for (const PackedFile& file : std::vector<PackedFile>{{"/..", "evil", "x"},
                                                          {"", "../evil", "x"},
                                                          {"\\a\\..\\..", "evil", "x"},
                                                          {"/a", "..\\..\\evil", "x"},
                                                          {"", "evil\0.lua"s, "x"},
                                                          {"", "", "x"}}) {
        EXPECT_FALSE(UnpackSeparate(PackageOf({file}))) << file.dirPath << " " << file.fileName;
    }
    EXPECT_TRUE(log.Contains("UnLz4File error "));
    EXPECT_FALSE(Files::Exists(writable + "/evil"));

    // An absolute path is no error but lands below the target folder. Nothing from the refused
    // entries may be listed beside it.
    EXPECT_TRUE(UnpackSeparate(PackageOf({{"/" + writable, "absolute", "x"}})));
    EXPECT_THAT(Files::List(folder, true), ElementsAre(writable + "/64" + writable + "/absolute"));
}

TEST_F(LuaPackageTest, AFileThatCannotBeWrittenIsTriedThreeTimesOnThreads) {
    Files::WriteText(folder + "taken", "a file in place of the folder");
    EXPECT_FALSE(UnpackSeparate(PackageOf({{"/taken", "a.lua", "x"}})));
    for (const char* text : {"tryNum = 3", "tryNum = 2", "tryNum = 1", "a.lua LuaUnPackThreadMgr thread error"}) {
        EXPECT_TRUE(log.Contains(text)) << text;
    }
    // The flat unpack keeps such data as it is, this one fails.
    EXPECT_FALSE(UnpackSeparate("\0\0\0\1\0\0\0\5a.lua\0\0\0\6\0\0\0\6return"s)) << "The block is not valid.";
    EXPECT_FALSE(LuaUnPackThreadMgr::IsRunning());
}

TEST_F(LuaPackageTest, WorkersOfAnEndedUnpackDoNotAffectTheNextOnThreads) {
    // This open run makes the next unpack fail, though its package is empty, because only one run
    // may exist at a time.
    LuaUnPackThreadMgr::Begin(1);
    LuaUnPackThreadMgr::RunThread({"old.lua", folder + "old.lua", std::nullopt});
    EXPECT_FALSE(UnpackSeparate(PackageOf({})));
    EXPECT_TRUE(log.Contains("LuaUnPackThreadMgr IsRunning"));
    runtime::Time::Advance(61);
    EXPECT_FALSE(LuaUnPackThreadMgr::Complete());

    LuaUnPackThreadMgr::Begin(1);
    // Lets the old worker end within the second run. Its result must not count for the one file
    // that Begin(1) announced.
    runtime::ThreadPool::Finish();
    EXPECT_EQ(LuaUnPackThreadMgr::CheckCompleteWithoutSleep(), LuaUnPackThreadMgr::STATE_Unfinish);
    LuaUnPackThreadMgr::RunThread({"new.lua", folder + "new.lua", std::vector<uint8_t>{1}});
    EXPECT_TRUE(LuaUnPackThreadMgr::Complete());
}

TEST_F(LuaPackageTest, AKillLeavesOnlyWholeSeparateFiles) {
    std::vector<PackedFile> versions[2];
    for (int version = 0; version < 2; ++version) {
        for (int i = 0; i < 8; ++i) {
            versions[version].push_back({"", std::to_string(i) + ".lua", std::string(60000, "ab"[version])});
        }
        Files::WriteText(package + std::to_string(version), PackageOf(versions[version]));
    }
    runtime::ThreadPool::Finish();  // A forked process has no worker threads.
    for (int round = 0; round < 8; ++round) {
        RunUntilKilled(std::chrono::microseconds(round * 370), [this](int call) {
            LuaLZ4Helper::UnpackToDiscreteFile(package + std::to_string(call % 2), folder);
        });
        for (const PackedFile& file : versions[0]) {
            const std::string content = Files::ReadText(folder + file.fileName);
            // Each file counts alone: the folder may mix both versions, but a file must be all a
            // or all b at full length.
            ASSERT_TRUE(content == versions[0][0].content || content == versions[1][0].content);
        }
    }
    EXPECT_TRUE(LuaLZ4Helper::UnpackToDiscreteFile(package + "0", folder));
}

TEST_F(LuaPackageTest, ListsSkipWhatIsMalformed) {
    const auto versions = LuaPackagePatch::ParseVersionList("0 x 10 aa\r\n\n1 x 10\nz x 1 bb\n0 x 1 cc\n2 x 5 dd");
    ASSERT_EQ(versions.size(), 2u);
    EXPECT_EQ(versions.at(0).md5, "aa");
    EXPECT_EQ(versions.at(2).size, 5);
    EXPECT_THAT(Global::ClientLog, HasSubstr("版本列表文件存在格式错误,行=2,内容=1 x 10"));
    EXPECT_THAT(LuaPackagePatch::ParseAllLuaFile("a\\b.lua\r\n\nc.lua\n"), ElementsAre("a/b.lua", "c.lua"));
}
