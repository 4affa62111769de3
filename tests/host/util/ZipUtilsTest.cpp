/*
 * Packs folders and files into archives, extracts them again and checks what ends up on disk. The
 * tests share three paths below the fixture's writable folder, and some of them patch the finished
 * archive's bytes to produce input that the packer itself would not write. The last test covers
 * gzip data held in memory.
 */
#include "host/util/ZipUtils.h"

#include <gmock/gmock.h>

#include "runtime/core/Text.h"
#include "tests/support/HostFixture.h"

namespace ZUroz {
namespace {

using runtime::Files;
using testing::ElementsAre;

class ZipUtilsTest : public HostFixture {
protected:
    /// Replaces bytes of the archive by others of the same length.
    void Alter(std::string_view from, std::string_view to) {
        // Equal length keeps the sizes and offsets recorded in the archive correct, so only the
        // replaced text differs.
        Files::WriteText(archive, runtime::text::Replace(Files::ReadText(archive), from, to));
    }

    // The base class is constructed first, so `writable` is ready when these paths are built.
    const std::string source = writable + "/source";
    const std::string target = writable + "/target";
    const std::string archive = writable + "/archive.zip";
};

TEST_F(ZipUtilsTest, PacksAndExtractsAFolder) {
    const std::string large(200000, 'x');
    Files::WriteText(source + "/a.txt", "new");
    Files::WriteText(source + "/a.meta", "excluded");
    Files::WriteText(source + "/文件.meta/large", large);
    std::vector<std::string> entries;
    // The ending applies to file names only: a.meta is left out, but the folder 文件.meta is still
    // packed.
    const std::string excluded[] = {".meta"};
    ZipUtils::ZipFileDirectory(
        source + "/", archive, [&](const std::string& name) { entries.push_back(name); }, excluded);
    EXPECT_THAT(entries, ElementsAre("a.txt", "文件.meta/large"));

    Files::WriteText(target + "/a.txt", "old");
    std::vector<float> progress;
    // Without overwriting, the existing a.txt stays while the missing file is still extracted.
    ZipUtils::UnZip(Files::Read(archive), target, false, [&](float value) { progress.push_back(value); });
    EXPECT_EQ(Files::ReadText(target + "/a.txt"), "old");
    EXPECT_EQ(Files::ReadText(target + "/文件.meta/large"), large);
    ASSERT_EQ(progress.size(), 3u);
    // Progress has to rise strictly and reach exactly 1 only in the last report.
    EXPECT_TRUE(0 < progress[0] && progress[0] < progress[1] && progress[1] < 1 && progress[2] == 1);

    ZipUtils::UnZip(archive, target, true);
    EXPECT_EQ(Files::ReadText(target + "/a.txt"), "new");
}

TEST_F(ZipUtilsTest, AFolderWithoutFilesGivesAnEmptyArchive) {
    Files::MakeFolder(source + "/empty");
    // The old content must be replaced entirely, or the extraction below would fail on it.
    Files::WriteText(archive, "an older file that is no archive");
    ZipUtils::ZipFileDirectory(source, archive);
    ZipUtils::UnZip(archive, target, true);
    EXPECT_TRUE(Files::List(target, true).empty());
}

TEST_F(ZipUtilsTest, SkipsEntriesThatLeadOutOfTheFolder) {
    // The first three names are placeholders as long as the paths patched in afterwards; "11/up"
    // and "../up" both have five characters.
    for (const char* name : {"/11/up", "/22/back", "/3absolute", "/kept"}) {
        Files::WriteText(source + name, "x");
    }
    ZipUtils::ZipFileDirectory(source, archive);
    Alter("11/up", "../up");
    Alter("22/back", "..\\back");
    Alter("3absolute", "/absolute");
    Files::DeleteFolder(source);

    ZipUtils::UnZip(archive, target, true);
    // Listing from the root would also reveal a file that had landed beside the target folder. The
    // bad entries are skipped without an error, and the good one is still extracted.
    EXPECT_THAT(Files::List(root, true), ElementsAre(archive, target + "/kept"));
}

TEST_F(ZipUtilsTest, DamagedInputIsAnErrorAndKeepsTheOldFile) {
    EXPECT_THROW(ZipUtils::ZipFile(source + "/file", archive), runtime::IoError);
    Files::WriteText(source + "/file", "stored content");
    // Level 0 stores the bytes uncompressed, which is why the text can be found and changed in the
    // archive below.
    ZipUtils::ZipFile(source + "/file", archive, 0);
    ZipUtils::UnZip(archive, target, true);

    Alter("content", "CONTENT");
    EXPECT_THROW(ZipUtils::UnZip(archive, target, true), runtime::IoError);
    // The altered data no longer matches its checksum, and this must be noticed before the old
    // file is lost, even though overwriting is allowed.
    EXPECT_EQ(Files::ReadText(target + "/file"), "stored content");

    // Cutting the file here removes the directory at the archive's end.
    std::filesystem::resize_file(archive, 40);
    EXPECT_THROW(ZipUtils::UnZip(archive, target, true), runtime::IoError);
}

TEST_F(ZipUtilsTest, DecompressesGzipOnlyWhenItIsWhole) {
    std::vector<uint8_t> abc = {0x1F, 0x8B, 8, 0,    0,    0,    0,    0, 0, 3, 0x4B, 0x4C,
                                0x4A, 6,    0, 0xC2, 0x41, 0x24, 0x35, 3, 0, 0, 0};
    EXPECT_EQ(ZipUtils::UnCompressByGZip({}), "");
    EXPECT_EQ(ZipUtils::UnCompressByGZip(abc), "abc");
    // The loop starts at 1 because empty input is valid and gives an empty text; any other
    // incomplete length must throw.
    for (std::size_t size = 1; size < abc.size(); ++size) {
        EXPECT_THROW(ZipUtils::UnCompressByGZip(std::span(abc).first(size)), runtime::ParseError) << size;
    }
    std::vector<uint8_t> twice = abc;
    twice.insert(twice.end(), abc.begin(), abc.end());
    twice.push_back(0);
    // Joined gzip streams give joined texts, and the zero byte after them is ignored.
    EXPECT_EQ(ZipUtils::UnCompressByGZip(twice), "abcabc");
    EXPECT_EQ(ZipUtils::UnCompressByGZip(twice, 6), "abcabc");
    // The second argument limits the output: six characters fit a limit of 6 but not one of 5.
    EXPECT_THROW(ZipUtils::UnCompressByGZip(twice, 5), runtime::ParseError);

    abc[15] ^= 1;  // the checksum
    EXPECT_THROW(ZipUtils::UnCompressByGZip(abc), runtime::ParseError);
}

}  // namespace
}  // namespace ZUroz
