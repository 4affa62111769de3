/*
 * Takes tables through the editor's tools: parsing CSV text, saving it in several encodings,
 * detecting an encoding, and turning tables into the binary form that the table service reads
 * back. Most tests make a round trip, writing with one tool and reading with another or comparing
 * exact bytes. Damaged input is covered as well: a save that fails must leave the earlier file
 * untouched, while a faulty table is exported as far as possible and its fault logged. Editor
 * paths, pattern extraction and the post effect map are checked on their own.
 */
#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "data/csv/CsvTable.h"
#include "data/csv/CsvWrapperManager.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/config/ProjectQz.h"
#include "runtime/core/Encoding.h"
#include "tests/support/ResourceFixture.h"
#include "tools/tables/CsvExForEditor.h"
#include "tools/tables/CsvHelper.h"
#include "tools/tables/EditorPaths.h"
#include "tools/tables/PostEffectEditorConfig.h"
#include "tools/tables/StringExtractor.h"

using namespace LightQz;
using runtime::Files;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// A title that spans two lines, then the rows for display names, client names, types and server
// names. The first cell of each row is a control cell and is not counted as a column, so id is
// column 0. INT and number are other spellings of int and float, and a save writes the latter.
const std::string kEditorHeader =
    "First, "
    "title,\r\nsecond,,,\r\n控制列,键,名字,方向\r\nCLIENT,id,name,way\r\n,INT,string,number\r\nSERVER,sid,sname,\r\n";

std::vector<uint8_t> BytesOf(std::string_view text) {
    return {text.begin(), text.end()};
}

class TableToolsTest : public HostFixture {
protected:
    // Returns the bytes as they are stored, so that the encoding mark and GBK text can be compared
    // too.
    std::string Content() const {
        const std::vector<uint8_t> bytes = Files::Read(file);
        return {bytes.begin(), bytes.end()};
    }

    const std::string file = writable + "/table.csv";
    CsvExForEditor table;
};

TEST_F(TableToolsTest, TheEditorsModelKeepsTitleServerNamesAndQuotedCellsThroughASave) {
    ASSERT_EQ(table.LoadStreamByString(kEditorHeader + ",10,\"\"\"q\"\r\nEND,9,\"a,b\",1.5\r\n"), eCsvErrorInfo::eNone);
    // Index 1 is sname because the SERVER cell is not counted. An index past the last name gives
    // an empty text rather than an error.
    EXPECT_EQ(table.GetServerNameByIndex(1), "sname");
    EXPECT_EQ(table.GetServerNameByIndex(3), "");
    EXPECT_EQ(table.GetFloatData(1, 2), 1.5f);
    // Row 0 ends after its name, and a missing cell reads as 0. A cell that has text but no number
    // throws instead, as the next check shows.
    EXPECT_EQ(table.GetFloatData(0, 2), 0);
    EXPECT_THROW(table.GetDoubleData(1, 1), runtime::ParseError);

    // The first row is short, which must not cut the second.
    CsvHelper::SaveCsvData(table, file, true, false);
    // The break within the title stays \r\n, while the rows end in \n. Quotes are put back only
    // around cells that need them.
    EXPECT_EQ(Content(),
              "\xEF\xBB\xBF"
              "First, title,\r\nsecond,,,\n控制列,键,名字,方向\nCLIENT,id,name,way\n,int,string,float\n"
              "SERVER,sid,sname,\n,10,\"\"\"q\"\nEND,9,\"a,b\",1.5\n");

    // The third argument now selects GBK instead of UTF-8, and the last one sorts the rows by id.
    CsvHelper::SaveCsvData(table, file, false, true);
    EXPECT_THAT(Content(), HasSubstr(runtime::text::Encode("控制列", "gbk")));
    eCsvErrorInfo result{};
    const auto loaded = CsvHelper::LoadCsv(file, &result);
    EXPECT_EQ(result, eCsvErrorInfo::eNone);
    // Row 9 now comes before row 10, so ids are sorted as numbers; as text, "10" would come first.
    EXPECT_EQ(loaded->GetOneKeyString(0) + loaded->GetOneKeyString(1), "0_9;1_a,b;2_1.5;0_10;1_\"q;2_;");

    CsvHelper::ConvertGBK2Utf8(file);
    EXPECT_THAT(Content(), HasSubstr("控制列,键"));
    CsvHelper::SaveCsvData(table, file, TextEncoding::Utf16BigEndian, false);
    EXPECT_EQ(CsvHelper::LoadCsv(file)->GetChineseName(), "键,名字,方向");
}

TEST_F(TableToolsTest, TheEditorsModelKeepsColumnsThatTheEngineSkipsAndNeedsTheServerRow) {
    // The second column has no display name and the third has the type vector. This model has to
    // keep both, or a save would lose them.
    const std::string header = "t,\n控制列,a,,c\n,x,y,z\n,int,int,vector\n";
    EXPECT_EQ(CsvExForEditor().LoadStreamByString(header), eCsvErrorInfo::eCSVRuleError);
    // A SERVER row without any name is refused just like a missing one.
    EXPECT_EQ(CsvExForEditor().LoadStreamByString(header + "SERVER,\n"), eCsvErrorInfo::eCSVRuleError);
    ASSERT_EQ(table.LoadStreamByString(header + "SERVER,s\n,1,2,3\n,4\n,5,6\n"), eCsvErrorInfo::eNone);
    EXPECT_EQ(table.GetCols(), 3);
    EXPECT_FALSE(table.HasSkippedColumns());
    // The rows have three, one and two cells. The check reports the first pair that differs, rows
    // 1 and 2.
    EXPECT_FALSE(table.CheckCSV());
    EXPECT_TRUE(log.Contains("1与2行的列数不相等 这两行里某行可能使用了换行(\n)</color>"));

    CsvHelper::SaveCsvData(table, file, true, false);
    EXPECT_THAT(Content(), HasSubstr(",int,int,vector\n"));
}

TEST_F(TableToolsTest, ASaveThatFailsLeavesTheEarlierFileWhole) {
    Files::WriteText(file, "earlier");
    ASSERT_EQ(table.LoadStreamByString(kEditorHeader + ",2,a,0\n,two,b,0\n"), eCsvErrorInfo::eNone);
    // Sorting needs numeric ids, so "two" stops the save before the file is touched. The saves
    // below pass false for sorting, so that each fails for its own reason.
    EXPECT_THROW(CsvHelper::SaveCsvData(table, file, true, true), runtime::ParseError);
    EXPECT_EQ(Content(), "earlier");

    // These would be saved as a text that cannot be read again.
    table.SetData(1, 1, "two\nlines");
    EXPECT_THROW(CsvHelper::SaveCsvData(table, file, true, false), runtime::ApplicationError);
    // The valid cell is put back so that the comma in the display name "a,b" is the only fault
    // left.
    table.SetData(1, 1, "b");
    table.SetTitle({"键", "a,b", "c"}, {"id", "name", "way"}, table.ColumnTypes(), {"s"});
    EXPECT_THROW(CsvHelper::SaveCsvData(table, file, true, false), runtime::ApplicationError);
    table.SetTitle({"键", "a", "c"}, {"id", "name", "way"}, table.ColumnTypes(), {"s"});
    std::filesystem::permissions(file, std::filesystem::perms::owner_read);
    EXPECT_THROW(CsvHelper::SaveCsvData(table, file, true, false), runtime::IoError);
    std::filesystem::permissions(file, std::filesystem::perms::owner_all);
    // Hangul has no GBK form, so the save is refused instead of writing replacement characters.
    table.SetData(1, 1, "한글");
    EXPECT_THROW(CsvHelper::SaveCsvData(table, file, false, false), runtime::ApplicationError);
    // The link is made before its target exists, which is allowed. The save has to write through
    // it to the target.
    std::filesystem::create_symlink(file + "2", file + "link");
    Files::WriteText(file + "2", "earlier");
    CsvHelper::SaveCsvData(table, file + "link", true, false);
    EXPECT_THAT(Files::ReadText(file + "2"), HasSubstr("한글"));
    Files::WriteText(file + "3", "\xBF\xD8\xD6\xFF");
    EXPECT_THROW(CsvHelper::ConvertGBK2Utf8(file + "3"), runtime::ApplicationError);
    // The new row is empty and could not be read back as a row.
    table.AddRow();
    EXPECT_THROW(CsvHelper::SaveCsvData(table, file, true, false), runtime::ApplicationError);
    table.SetIsBytes(true);
    table.AddRow();
    EXPECT_THROW(CsvHelper::SaveCsvData(table, file, true, false), runtime::ApplicationError);
    EXPECT_EQ(Content(), "earlier");

    eCsvErrorInfo result{};
    CsvHelper::LoadCsv(file, &result);
    // A file that can be read but is no table is reported through result, while a file that is
    // absent throws.
    EXPECT_EQ(result, eCsvErrorInfo::eCSVRuleError);
    EXPECT_THROW(CsvHelper::LoadCsv(file + "x"), runtime::IoError);
}

// The expected results show how little decides. Four plain letters count as GBK and five as UTF-8,
// and a sequence cut off at the end falls back to GBK. The last two entries differ only in their
// third byte, yet just the first of them is taken as UTF-16. The sv suffix keeps the zero bytes,
// at which a plain literal would end.
TEST(CsvEncodingTest, IsDetectedByMarkOrContent) {
    using namespace std::string_view_literals;
    using enum TextEncoding;
    const std::pair<std::string_view, TextEncoding> cases[] = {
        {"abcd", Gbk},
        {"abcde", Utf8},
        {"控制列", Utf8},
        {"\xBF\xD8\xD6\xC6\xC1\xD0", Gbk},
        {"abcd\xE6\x8E", Gbk},
        {"a\xFC\x80\x80\x80\x80\x80", Utf8},
        {"\xEF\xBB\xBF\xFF\xFF", Utf8},
        {"\xFE\xFF\0a\0b"sv, Utf16BigEndian},
        {"\xFF\xFE\x41\0b\0"sv, Utf16LittleEndian},
        {"\xFF\xFE\x42\0b\0"sv, Gbk},
    };
    for (const auto& [text, encoding] : cases) {
        EXPECT_EQ(CsvHelper::GetEncoding(BytesOf(text)), encoding) << text;
    }
}

struct PackedRow {
    int32_t id = 0;
    std::string name;
    float way = 0;
};
class PackedTable : public CsvTable<&PackedRow::id> {
    // Each call takes the next column, so the order must be that of the header: id, name, way.
    void Columns(CsvCells& cell, PackedRow& row) override {
        cell(row.id);
        cell(row.name);
        cell(row.way);
    }
};

TEST_F(TableToolsTest, TheTableServiceReadsThePackThatIsWrittenFromFilesOfTwoEncodings) {
    const runtime::ScopedAssign<bool> fastRead(GlobalConfig::s_bOpenFastCsvRead, true);
    const std::vector<std::string> files = {writable + "/map.csv", writable + "/uiinfo.csv"};
    Files::WriteText(files[0], runtime::text::Encode(kEditorHeader + ",1,湖,0.5\n,2,shared,1\n", "gbk"));
    Files::WriteText(files[1], "\xEF\xBB\xBF" + kEditorHeader + ",7,shared,2\n");

    RuvoStream out(MemoryBuffer(), false);
    EXPECT_THAT(
        [&] {
            CsvHelper::ChangeAllCsvToLess(out, std::vector{files[0], writable + "/lost.csv"});
        },
        testing::ThrowsMessage<runtime::ApplicationError>(HasSubstr("在处理表lost.csv时出现不可预知的错误")));
    // The first file was sound, but nothing of it may reach the stream when a later one fails.
    EXPECT_EQ(out.Length(), 0u);
    EXPECT_TRUE(CsvHelper::ChangeAllCsvToLess(out, files));

    RuvoStream pack(out.PopBuffer().Take(), true);
    EXPECT_EQ(pack.ReadInt(), 2);
    EXPECT_EQ(pack.ReadString(), "湖");
    // The two reads above moved the position, and loading has to start at the beginning.
    pack.Seek(0);
    CsvWrapperManager tables;
    tables.AddCSVCreate<PackedTable>(eAllCSV::eMap);
    tables.AddCSVCreate<PackedTable>(eAllCSV::eUIInfo);
    // Declared after tables, so the static pointer is restored before the object it points to is
    // destroyed.
    const runtime::ScopedAssign<CsvWrapperManager*> instance(CsvWrapperManager::Inst, &tables);
    ASSERT_TRUE(tables.LoadStream(pack, true));
    const auto map = tables.GetCsv<PackedTable>(eAllCSV::eMap);
    EXPECT_EQ(map->LoadedRows(), 2);
    EXPECT_EQ(map->Find(1)->name, "湖");
    EXPECT_EQ(map->Find(1)->way, 0.5f);
    // "shared" occurs in both tables, so this also shows that the second one gets its text back
    // from the pack.
    EXPECT_EQ(tables.GetCsv<PackedTable>(eAllCSV::eUIInfo)->Find(7)->name, "shared");
    CsvWrapperManager::Inst = nullptr;
}

TEST_F(TableToolsTest, OneTableBecomesItsBinaryFormWithInlineStrings) {
    const std::string text = "t,\n控制列,a,b\n,x,y\n,int,string\n-\n,7,hi\n";
    const std::vector<uint8_t> wanted = {2, 0, 0, 0, 2, 0, 0, 0, 5, 0, 0, 0, 1, 0, 0, 0, 7, 0, 0, 0, 2, 0, 'h', 'i'};
    // The letters of "hi" stand in the table's own bytes, as one table exported alone has no pack
    // around it.
    EXPECT_EQ(CsvHelper::ChangeToLess(BytesOf(text), "one"), wanted);
    EXPECT_EQ(CsvHelper::ChangeToLess(std::nullopt, "one"), std::nullopt);
    // Has to come before the faults below, whose messages contain these words and stay in the log.
    EXPECT_FALSE(log.Contains("not exported"));
    // A fault is named, and the rest is exported.
    const std::pair<std::string, std::string> faults[] = {
        {text + ",,\n,8,lost\n", "an error after its row 1. The rest of it is not exported."},
        {text + ",8,\"two\nlines\"\n,9,kept\n", "a line break in a quoted cell."},
        {text + ",1O,\xEF\xBF\xBD\n", "characters that are not valid in its encoding."},
        {text + ",1O,\xEF\xBF\xBD\n", "no valid int in row 2, column \"x\". Such cells are exported as 0 or empty."},
        {text + ",8," + std::string(40000, 'a') + "\n", "no valid string in row 2, column \"y\"."},
    };
    for (const auto& [damaged, fault] : faults) {
        // Starts as true so that the check proves the call cleared it.
        bool isWhole = true;
        EXPECT_GE(CsvHelper::ChangeToLess(BytesOf(damaged), "one", &isWhole)->size(), wanted.size());
        EXPECT_FALSE(isWhole);
        EXPECT_TRUE(log.Contains("The table \"one\" has " + fault)) << fault;
    }
    const std::vector<uint8_t> broken = *CsvHelper::ChangeToLess(BytesOf(faults[1].first), "one");
    // The row after the cell with the line break is still exported.
    EXPECT_THAT(std::string(broken.begin(), broken.end()), HasSubstr("kept"));
    CsvWrapper wrapper;
    wrapper.LoadByString(text);
    EXPECT_EQ(CsvHelper::GetCsvData(wrapper), wanted);
}

TEST_F(TableToolsTest, PathsLieInAWritableFolderOfTheirOwn) {
    const runtime::ScopedAssign<std::string> project(ProjectQz::s_Project, "p");
    const std::string data = writable + "/editor";
    EXPECT_EQ(CsvHelper::GetEditorCsvPath(3, true), "/project/p/config/csv/displayconfig.csv");
    EXPECT_EQ(CsvHelper::GetEditorCsvPath(9, false), data + "/project/p/config/csv/enginecsv/shaderindex.csv");
    // 17 and "elementinfo" have no path. The joined text is empty only if both results are.
    EXPECT_EQ(CsvHelper::GetEditorCsvPath(17, false) + CsvHelper::GetEditorCsvPathByName("elementinfo"), "");
    EXPECT_EQ(CsvHelper::GetEditorCsvTypeByName("map"), 8);
    EXPECT_EQ(BytesHelper::GetEditorBytesPath("csv", false), data + "/project/p/Editordata/bytes/csv.bytes");
    EXPECT_EQ(TextHelper::GetEditorTextPath("element", true), "/project/p/EditorData/Element/element.ini");
    EXPECT_EQ(ErrorResHelper::GetEditorResPath("unknown", false), "");

    CsvHelper::CheckOrCreateNativeShaderCsvByteFile();
    // With no file there before, the call creates one that holds a single zero byte.
    EXPECT_THAT(Files::Read(data + "/StreamingAssets/bytes/allshaderes.bytes"), ElementsAre(0));
}

TEST(StringExtractorTest, MatchesASourceAgainstAPattern) {
    // A field runs up to the next fixed text of the pattern, and the last one takes the rest:
    // "12;more". Text before the first match is skipped. Of two adjacent fields the first stays
    // empty and the second gets "12".
    const struct {
        const char *pattern, *source, *wanted;
    } cases[] = {
        {"name={-n-};lv={-l-}", "name=abc;lv=12;more", "<n, abc><l, 12;more>"},
        {"({--})", "x(a)b)", "<, a>"},
        {"{-a-}:{-b-}", "1:2", "<a, 1><b, 2>"},
        {"{-a-}{-b-}.", "12.", "<a, ><b, 12>"},
        {"plain", "other", ""},
        {"a={-a-};", "a=1", "none"},
        {"{-a{-b-}-}", "x", "none"},
        {"-}a{-", "x", "none"},
        {"{-}", "x", "none"},
    };
    for (const auto& test : cases) {
        const auto nodes = StringExtractor::Extract(test.pattern, test.source);
        // Keeps two outcomes apart: a pattern without fields gives an empty list, while a
        // malformed pattern or a missing end text gives no list at all, shown as "none".
        std::string found = nodes ? "" : "none";
        for (const StringExtractNode& node : nodes.value_or(std::vector<StringExtractNode>())) {
            found += node.ToString();
        }
        EXPECT_EQ(found, test.wanted) << test.pattern;
    }
}

TEST(PostEffectEditorConfigTest, NamesAComponentForEachEditableKind) {
    const auto& types = PostEffectEditorConfig::s_typeMap();
    EXPECT_EQ(types.size(), 2u);
    // Only the end is compared, since a type's name may carry a namespace in front.
    EXPECT_THAT(types.at(ePostEffectType::eBloom)->Name(), testing::EndsWith("Bloom"));
    EXPECT_THAT(types.at(ePostEffectType::eDepthOfField)->Name(), testing::EndsWith("DepthOfField"));
}

}  // namespace
