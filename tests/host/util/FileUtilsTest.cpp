/*
 * Checks the file helpers on a real folder tree: searching, reading and writing, copying and
 * deleting, and building paths and addresses, along with the saved login information and the MD5
 * digests. Much of it fixes how failures are told, since some helpers return false or nothing and
 * others throw. Tests build their files under the writable folder and look at the disk directly
 * afterwards.
 */
#include "host/util/FileUtils.h"

#include <gmock/gmock.h>

#include "host/util/LoginBridge.h"
#include "host/util/Md5.h"
#include "tests/support/HostFixture.h"

namespace ZUroz {
namespace {

using runtime::Files;
using testing::ElementsAre;

class FileUtilsTest : public HostFixture {
protected:
    void MakeTree() {
        for (const char* name : {"/tree/a.lua", "/tree/a.lua.bak", "/tree/中.lua", "/tree/z/ab.lua"}) {
            Files::WriteWithoutSync(writable + name, bytes);
        }
        // A folder whose name matches the pattern, which a search for files must not return.
        Files::MakeFolder(tree + "/empty.lua");
    }

    const std::string tree = writable + "/tree";
    const std::vector<uint8_t> bytes = {1, 0, 2};
};

TEST_F(FileUtilsTest, FindsFilesOfSubfoldersFirst) {
    MakeTree();
    EXPECT_THAT(FileUtils::FindFile(tree, "*.lua"), ElementsAre(tree + "/z/ab.lua", tree + "/a.lua", tree + "/中.lua"));
    // The question mark stands for one character, not one byte, so the Chinese name matches and
    // ab.lua does not.
    EXPECT_THAT(FileUtils::FindFile(tree, "?.lua"), ElementsAre(tree + "/a.lua", tree + "/中.lua"));
    // The text ends in k with nothing after it, so the last star has to match nothing; a.lua has
    // no k and is left out.
    EXPECT_THAT(FileUtils::FindFile(tree, "a*a*k*"), ElementsAre(tree + "/a.lua.bak"));
}

TEST_F(FileUtilsTest, WritesReportFailuresAndReadsTellMissingFromEmpty) {
    EXPECT_TRUE(FileUtils::CreateFile(tree + "/new/", "file", {}));
    EXPECT_EQ(FileUtils::ReadFile(tree + "/new/file"), std::vector<uint8_t>());
    EXPECT_EQ(FileUtils::ReadFile(tree + "/new/other"), std::nullopt);
    EXPECT_TRUE(FileUtils::AppendFile(tree + "/new/", "file", bytes));
    EXPECT_EQ(FileUtils::ReadFile(tree + "/new/file"), bytes);

    EXPECT_FALSE(FileUtils::CreateFile(tree + "/new/file/", "below a file", bytes));
    EXPECT_TRUE(log.Contains("写入数据错误，info："));
    // The target is an existing folder, which cannot be appended to.
    EXPECT_FALSE(FileUtils::AppendFile(tree, "/new", bytes));
    EXPECT_THROW(FileUtils::CreateFile("", "no folder", bytes), runtime::ArgumentError);

    // Extends the file to 2147483648 bytes, one more than a signed 32-bit size can hold, without
    // writing that much data.
    std::filesystem::resize_file(tree + "/new/file", uint64_t{1} << 31);
    EXPECT_THROW(FileUtils::ReadFile(tree + "/new/file"), runtime::IoError);
}

TEST_F(FileUtilsTest, CopiesAndDeletesFolders) {
    MakeTree();
    // The target lies inside the source, so the copy must not pick up its own output. The four
    // files of the tree are expected, and no more.
    FileUtils::CopyFileOrDirectory(tree, tree + "/z/copy");  // into itself
    EXPECT_EQ(Files::List(tree + "/z/copy", true).size(), 4u);
    EXPECT_TRUE(Files::FolderExists(tree + "/z/copy/empty.lua"));
    FileUtils::CopyFileOrDirectory(tree + "/a.lua", writable + "/single");
    EXPECT_EQ(Files::Read(writable + "/single/a.lua"), bytes);

    FileUtils::DeletePathFiles(tree);
    // Only files directly in the folder are deleted; those in subfolders stay.
    EXPECT_TRUE(Files::List(tree).empty());
    EXPECT_TRUE(Files::Exists(tree + "/z/ab.lua"));

    // Emptying the folder must remove the link itself and not follow it into the folder it points
    // to.
    std::filesystem::create_directory_symlink(writable + "/single", tree + "/link");
    FileUtils::CreateEmptyPath(tree);
    EXPECT_TRUE(std::filesystem::is_empty(tree));
    EXPECT_TRUE(Files::Exists(writable + "/single/a.lua"));

    FileUtils::DeletePathAndCurr(tree);
    // Deleting a folder that is already gone is no error here, unlike in the calls below.
    FileUtils::DeletePathAndCurr(tree);
    EXPECT_THROW(FileUtils::DeletePath(tree), runtime::IoError);
    EXPECT_THROW(FileUtils::DeletePathFiles(tree), runtime::IoError);
    EXPECT_THROW(FileUtils::CopyFileOrDirectory(tree, writable + "/single"), runtime::IoError);
}

TEST_F(FileUtilsTest, BuildsPathsAndAddresses) {
    EXPECT_EQ(FileUtils::CombinePath("a\\b", "/c\\d"), "a/b/c/d");
    EXPECT_EQ(FileUtils::CombinePath("a/", "b"), "a/b");

    runtime::Time::SetUtc(1234, 480);
    // An existing time parameter is kept, but only as a parameter of its own: in the last case it
    // is part of the text after a second question mark, so another is added.
    const std::pair<const char*, const char*> cases[] = {{"", ""},
                                                         {"u", "u?time=1234"},
                                                         {"u?", "u?&time=1234"},
                                                         {"u?a=1", "u?a=1&time=1234"},
                                                         {"u?a=1&time=5", "u?a=1&time=5"},
                                                         {"u?a?time=5", "u?a?time=5&time=1234"}};
    for (const auto& [url, expected] : cases) {
        EXPECT_EQ(FileUtils::GetTimeUrl(url), expected);
    }
}

TEST_F(FileUtilsTest, SavedInfoStaysInTheSettingsFolder) {
    EXPECT_EQ(LoginBridge::LoadSavedInfo("info"), std::nullopt);
    LoginBridge::AppendInfo("info", "once");
    EXPECT_EQ(LoginBridge::LoadSavedInfo("/info"), "once");

    // Saving has to succeed even though the existing file is read-only.
    std::filesystem::permissions(writable + "/info", std::filesystem::perms::owner_read);
    LoginBridge::SaveInfo("info", "new");
    EXPECT_EQ(Files::ReadText(writable + "/info"), "new");
    LoginBridge::DeleteFile(writable + "/info");
    EXPECT_EQ(LoginBridge::LoadSavedInfo("info"), std::nullopt);

    // A name that leads out of the folder is refused.
    EXPECT_THROW(LoginBridge::SaveInfo("../outside", "x"), runtime::IoError);
}

TEST_F(FileUtilsTest, DigestsOfBytesPiecesAndFilesAgree) {
    const std::vector<uint8_t> million(1000000, 'a');
    const std::string expected = "7707D6AE4E027C70EEA2A935C2296F21";
    Files::WriteWithoutSync(writable + "/million", million);
    EXPECT_EQ(Md5::OfBytes(million), expected);
    EXPECT_EQ(Md5::OfFile(writable + "/million"), expected);
    EXPECT_THROW(Md5::OfFile(writable + "/missing"), runtime::IoError);

    Md5 md5;
    EXPECT_EQ(md5.Finish(), "D41D8CD98F00B204E9800998ECF8427E");
    // MD5 works on blocks of 64 bytes, so 77 leaves 13 bytes waiting for the next piece. Finishing
    // has also reset the object, or the empty digest above would spoil this one.
    md5.Add(std::span(million).first(77));
    md5.Add(std::span(million).subspan(77));
    EXPECT_EQ(md5.Finish(), expected);
}

}  // namespace
}  // namespace ZUroz
