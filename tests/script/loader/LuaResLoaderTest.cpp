/*
 * Checks how a script name is turned into bytes: through an offset and length in one flat file,
 * through loose files in a ranked list of places, or through the memory cache. Test content is
 * stored scrambled and ReadFile gives it back plain. In the results, "none" means that nothing was
 * found, while an empty string is a module without content. Each test registers locations or
 * writes files first and then reads through the fixture's loader.
 */
#include "script/loader/LuaResLoader.h"

#include <gmock/gmock.h>

#include "host/config/BuildConfig.h"
#include "host/util/CLog.h"
#include "host/util/CryptoUtils.h"
#include "host/util/Global.h"
#include "runtime/platform/Files.h"
#include "script/loader/LuaConst.h"
#include "tests/support/Allocations.h"
#include "tests/support/HostFixture.h"

namespace {

using namespace LightQz;
using runtime::Files;
using testing::HasSubstr;
using ZUroz::BuildConfig;

class LuaLoader : public HostFixture {
protected:
    // Has to equal the key in Scrambled, or what Put writes would not read back as its text.
    LuaLoader() { BuildConfig::publicKey = "ab"; }
    // Locations and cached files are registered through static functions and outlive the loader,
    // so they are dropped here for the next test.
    ~LuaLoader() override {
        LuaFileUtils::ClearLuaLocation(BuildConfig::GetCopyLuaZipPath());
        LuaFileUtils::ClearCacheData();
    }

    static LuaFileUtils::Bytes Scrambled(std::string_view text) {
        LuaFileUtils::Bytes bytes(text.begin(), text.end());
        ZUroz::CryptoUtils::Scramble(bytes, "ab");
        return bytes;
    }
    static void Put(const std::string& path, std::string_view text) { Files::WriteWithoutSync(path, Scrambled(text)); }
    static std::string Text(const std::optional<LuaFileUtils::Bytes>& bytes) {
        return bytes ? std::string(bytes->begin(), bytes->end()) : "none";
    }
    std::string Read(std::string_view name) { return Text(loader.ReadFile(name)); }
    static std::string ClientLog() { return Files::ReadText(ZUroz::CLog::GetLogFiles().back()); }

    LuaResLoader loader;
};

TEST_F(LuaLoader, ReadsModulesAtTheirFirstLocationInTheFlatFile) {
    Put(BuildConfig::GetCopyLuaZipPath(), "....main..");
    // A location is offset_length: 4_4 takes bytes 4 to 7 of the ten, which are "main". The second
    // entry for the name is ignored, as it would read "....". An offset of 10 with length 0
    // touches the end and is still valid.
    LuaFileUtils::AddLuaLocation("ui/main", "4_4");
    LuaFileUtils::AddLuaLocation("ui/main", "0_4");
    LuaFileUtils::AddLuaLocation("empty", "10_0");
    EXPECT_EQ(Read("ui/main"), "main");
    EXPECT_EQ(Read("ui/main.lua"), "main");
    EXPECT_EQ(Read("empty"), "");

    // Clearing removes the file and the locations together. Without that, the old 4_4 would win
    // over 0_5 for the new file.
    LuaFileUtils::ClearLuaLocation(BuildConfig::GetCopyLuaZipPath());
    EXPECT_FALSE(Files::Exists(BuildConfig::GetCopyLuaZipPath()));
    EXPECT_EQ(Read("ui/main"), "none");
    Put(BuildConfig::GetCopyLuaZipPath(), "newer");
    LuaFileUtils::AddLuaLocation("ui/main", "0_5");
    EXPECT_EQ(Read("ui/main"), "newer");
}

TEST_F(LuaLoader, BadLocationsAreLoggedAndReadNothing) {
    LuaFileUtils::AddLuaLocation("good", "0_4");
    EXPECT_EQ(Read("good"), "none");  // the file is missing
    Put(BuildConfig::GetCopyLuaZipPath(), "old!");
    const Allocations allocations;
    // The file has 4 bytes. 1_4 would end at 5, and 5_0 starts behind the end although it asks for
    // nothing. The last offset is the largest signed 64-bit number, so adding its length would
    // overflow.
    for (const std::string location :
         {"x_4", "0_", "-1_2", "0_-1", "1_4", "5_0", "0_2000000000", "9223372036854775807_1"}) {
        LuaFileUtils::AddLuaLocation(location, location);
        EXPECT_EQ(Read(location), "none");
        EXPECT_THAT(ClientLog(),
                    HasSubstr("lua定位信息为：" + location + "；查找路径为:" + location + "；异常信息为："));
    }
    // One location asks for 2,000,000,000 bytes, so the length has to be checked before a buffer
    // is made for it.
    EXPECT_LT(allocations.Largest(), 1'000'000u);
    LuaFileUtils::AddLuaLocation("whole", "12");
    EXPECT_EQ(Read("whole"), "none");
    EXPECT_EQ(Read("unknown.lua"), "none");
    EXPECT_THAT(ClientLog(), HasSubstr("lua定位信息异常且内容为：12；查找路径为:whole"));
    EXPECT_THAT(ClientLog(), HasSubstr("lua定位信息为空；查找路径为:unknown"));

    // The failure closed the file, so its replacement is read.
    Put(BuildConfig::GetCopyLuaZipPath(), "new!");
    EXPECT_EQ(Read("good"), "new!");
}

TEST_F(LuaLoader, EachPlaceOfLooseFilesWinsOverTheOneBefore) {
    ZUroz::Global::isLoadLuaByDiscreteFile = true;
    EXPECT_TRUE(loader.AddSearchPath(root + "/last/?.lua"));
    EXPECT_TRUE(loader.AddSearchPath(root + "/first/?.lua", true));
    // A path that is already listed is refused and keeps its rank, even when the front is asked
    // for. That is why "first" wins below.
    EXPECT_FALSE(loader.AddSearchPath(root + "/last/?.lua", true));
    EXPECT_EQ(Read("a/b"), "none");
    EXPECT_EQ(Read("../../outside"), "none");
    Put(root + "/last/a/b.lua", "last");
    EXPECT_EQ(Read("a/b"), "last");
    Put(root + "/first/a/b.lua", "first");
    EXPECT_EQ(Read("a/b"), "first");
    LuaFileUtils::AddLuaFile("a/b", Scrambled("memory"));
    EXPECT_EQ(Read("a/b"), "memory");
    EXPECT_EQ(Read("a/b.lua"), "memory");
    Put(shipped + "/Resources/Lua/a/b.lua", "built in");
    EXPECT_EQ(Read("a/b"), "built in");
    Put(writable + "/64/Scripts/a/b.lua", "scripts");
    EXPECT_EQ(Read("a/b"), "scripts");
    Put(writable + "/64/Luabind/a/b.lua", "binding");
    EXPECT_EQ(Read("a/b"), "binding");

    // An absolute name skips the ranking, although five better places now hold a/b.
    EXPECT_EQ(Read(root + "/last/a/b"), "last");
    // This step returns the bytes still scrambled, and it does not look at the shipped or writable
    // folders, which would win in ReadFile.
    EXPECT_EQ(loader.ReadByEditorDiscreteFile("a/b"), Scrambled("memory"));
}

TEST_F(LuaLoader, TheMemoryCacheUnscramblesEachModuleOnce) {
    LuaFileUtils::AddLuaFile("cached", Scrambled("one"));
    Put(LuaConst::luaResDir() + "/loose.lua", "two");
    // The second pass runs after loose.lua was deleted, so "two" can then come only from the
    // cache. It would also fail if cached bytes were unscrambled again.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(Text(loader.ReadByZipCache("cached.lua")), "one");
        EXPECT_EQ(Text(loader.ReadByZipCache("loose")), "two");
        Files::Delete(LuaConst::luaResDir() + "/loose.lua");
    }
    LuaFileUtils::ClearCacheData();
    EXPECT_EQ(Text(loader.ReadByZipCache("loose")), "none");
    LuaFileUtils::AddLuaFile("cached", Scrambled("three"));
    EXPECT_EQ(Text(loader.ReadByZipCache("cached")), "three");
}

TEST_F(LuaLoader, TheErrorTextListsEveryPlace) {
    loader.AddSearchPath("x/?.lua");
    loader.AddSearchPath("gone/?.lua");
    loader.AddSearchPath("y/?.lua");
    EXPECT_TRUE(loader.RemoveSearchPath("gone/?.lua"));
    const std::string downloads = "\n\tno file '" + writable + "/64/";
    // The ending .lua is taken off before the name replaces the question mark, so it does not
    // appear twice. The dots inside the name stay, and the removed path is not listed.
    EXPECT_EQ(loader.FindFileError("a.b.lua"),
              "\n\tno file 'x/a.b.lua'\n\tno file 'y/a.b.lua'\n\tno file './Resources/a.b.lua'" + downloads +
                  "Luabind/a.b.lua'" + downloads + "Scripts/a.b.lua'");
    EXPECT_EQ(loader.FindFileError("/a/b"), "/a/b");
}

}  // namespace
