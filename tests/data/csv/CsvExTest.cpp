/*
 * Checks tables of typed columns in three stored forms: delimited text, binary rows headed by
 * names, and binary rows headed by column types alone. Tables are loaded from strings or
 * hand-built streams, read cell by cell, and in part saved again and compared byte for byte. The
 * string pool and the fast-read switch are static and so shared by all tables, which is why the
 * fixture resets them. The last two tests cover the texts shared out of a pool and the lookup of
 * table names and ids.
 */
#include "data/csv/CsvEx.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "data/csv/AllCSV.h"
#include "data/stream/RuvoStream.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/EngineErrors.h"
#include "runtime/core/Log.h"
#include "tests/support/Bytes.h"

namespace LightQz {
namespace {

using testing::ElementsAre;
using enum eCsvValueType;

// The destructor resets what a test would otherwise hand to the next one: the fast-read switch
// changes how LoadStream understands its bytes, and a pool left behind would go on serving its
// strings.
class CsvExTest : public testing::Test {
protected:
    ~CsvExTest() override {
        GlobalConfig::s_bOpenFastCsvRead = false;
        CsvEx::ClearStringPool();
    }

    // Collects what is logged while the test runs, so a test can also demand that nothing was
    // logged.
    runtime::Log::Capture log;
    CsvEx table;
};

/// The header rows of three columns. The type of the second one is unknown.
const std::string kHeader = "控制列,键,向量,名字\ne,id,way,name\nt,INT,vector,String\nfifth\n";

// The type names INT and String are accepted in any case shown here and come back in lower case.
// The column with the unknown type vector is dropped, so name moves from position 2 to 1, and
// GetData(0, 1) is the name of the first row.
TEST_F(CsvExTest, ReadsTheTextForm) {
    ASSERT_EQ(table.LoadStreamByString("A title,\n控制列\n" + kHeader + "x,3,1 2,\"a,\"\"b\"\"\"\n,7,,c\"d\n"),
              eCsvErrorInfo::eNone);
    EXPECT_EQ(table.GetRows(), 2);
    EXPECT_EQ(table.GetCols(), 2);
    EXPECT_TRUE(table.HasSkippedColumns());
    EXPECT_EQ(table.GetChineseName(), "键,名字");
    EXPECT_EQ(table.GetEnglishName(), "id,name");
    EXPECT_EQ(table.GetTypeName(), "int,string");
    EXPECT_EQ(table.GetData(0, 1), "a,\"b\"");
    EXPECT_EQ(table.GetData(1, 1), "c\"d");
    EXPECT_EQ(table.GetAllKeyString(), "3;7;");
    // Each cell is written as its column index, an underscore and the text. Row 2 lies past the
    // last row and gives an empty string instead of an error.
    EXPECT_EQ(table.GetOneKeyString(1), "0_7;1_c\"d;");
    EXPECT_EQ(table.GetOneKeyString(2), "");

    std::vector<std::string> lines;
    const RuvoStream stream(MemoryBuffer(), false);
    table.SaveStreamToString(nullptr, lines);
    EXPECT_TRUE(lines.empty());
    // The row labels e, t and x are lost in the saved text, as is the dropped column. The cell
    // with a comma is quoted and its quotes are doubled, while c"d goes out bare.
    table.SaveStreamToString(&stream, lines);
    EXPECT_THAT(lines, ElementsAre("A title,控制列", "控制列,键,名字", ",id,name", ",int,string", "fifth",
                                   ",3,\"a,\"\"b\"\"\"", ",7,c\"d"));
}

// Names are compared at a distance of half the columns: with a, b, a, b that is 2, so columns 0
// and 2 clash, while a, b, a passes. A blank line between or after the rows makes the load fail,
// but a last line that holds just a carriage return does no harm.
TEST_F(CsvExTest, TellsWhyATextIsNoTable) {
    const struct {
        std::string text;
        eCsvErrorInfo code;
        const char* message;
    } cases[] = {
        {"", eCsvErrorInfo::eNullStream, ""},
        {"a,b\nc,d\ne\nf", eCsvErrorInfo::eCSVRuleError, ""},
        {"title\n控制列,a", eCsvErrorInfo::eNullStream, "无法打开表格请检查"},
        {"控制列,a\n,\n,int\n", eCsvErrorInfo::eCSVRuleError, ""},
        {"title\ntitle\n控制列,a", eCsvErrorInfo::eCSVRuleError, ""},
        {"控制列,a,b,c,d\n,a,b,a,b\n,int,int,int,int\n", eCsvErrorInfo::eEnglishNameRepeat,
         "--第0列和第2列重复，重复的内容为：a"},
        {"控制列,a,a\n,a,b\n,int,int\n", eCsvErrorInfo::eChineseNameRepeat, "--第0列和第1列重复"},
        {kHeader + "x,,1 2,\n", eCsvErrorInfo::eValueTypeError, ""},
        {kHeader + ",1,,a\n\n,2,,b\n", eCsvErrorInfo::eValueTypeError, ""},
        {kHeader + ",1,,a\n\n\n", eCsvErrorInfo::eValueTypeError, ""},
        {kHeader + ",1,,a\n\r", eCsvErrorInfo::eNone, ""},
        {"控制列,a,b,c\n,a,b,a\n,int,int,int\n", eCsvErrorInfo::eNone, ""},  // repeated, but not half a row apart
    };
    for (const auto& [text, code, message] : cases) {
        SCOPED_TRACE(text);
        log.Clear();
        EXPECT_EQ(CsvEx().LoadStreamByString(text), code);
        // A case without a message demands an empty log, so a failure told by its code alone must
        // stay silent.
        EXPECT_EQ(log.Lines().empty(), *message == 0);
        EXPECT_TRUE(*message == 0 || log.Contains(message));
    }
    EXPECT_EQ(CsvErrorInfo::ErrorMessage(eCsvErrorInfo::eCSVRuleError), "CSV语法规则错误");
    // The value 7 has no text of its own and gets the fallback.
    EXPECT_EQ(CsvErrorInfo::ErrorMessage(static_cast<eCsvErrorInfo>(7)), "未知错误");
}

// The cell before the first comma is a row label and is dropped, but a line without a comma is one
// cell. A line whose cells are all empty gives no row at all. A trailing comma adds an empty cell,
// whereas a quoted empty cell at the end adds none. Carriage returns vanish, and a line feed
// inside quotes stays.
TEST_F(CsvExTest, SplitsLines) {
    const struct {
        const char* line;
        std::optional<CsvEx::TextRow> row;
    } cases[] = {
        {",a,b", {{"a", "b"}}},
        {",a,b,", {{"a", "b", ""}}},
        {",a,\"\"", {{"a"}}},
        {",\"x,y\",z", {{"x,y", "z"}}},
        {",\"a\"b,c", {{"ab", "c"}}},
        {",\"\"\"a\"\"\"", {{"\"a\""}}},
        {",1,\"a", {{"1", "a"}}},
        {"alone", {{"alone"}}},
        {",\"a\r\nb\"\r", {{"a\nb"}}},
        {",,,", {}},
        {"label,", {}},
    };
    bool endsInQuotes = false;
    for (const auto& [line, row] : cases) {
        EXPECT_EQ(CsvEx::ParseLine2(line, {}, endsInQuotes), row) << line;
    }
    // The keys of the map are column positions counted after the label, so key 1 drops b and
    // leaves a and c.
    EXPECT_EQ(CsvEx::ParseLine2(",a,b,c", {{1, eTypeUnknown}}, endsInQuotes), (CsvEx::TextRow{"a", "c"}));
}

// Commas inside balanced brackets do not split an array or object cell, so [1,[2,3]] stays whole.
// Position 1 after the label is skipped, which leaves three cells for the three columns of the
// title.
TEST_F(CsvExTest, SplitsLinesWithBrackets) {
    table.SetFileName("t");
    table.SetTitle({"a", "b", "c"}, {"a", "b", "c"}, {eTypeInt, eTypeArray, eTypeObject});
    EXPECT_EQ(table.ParseLine(1, {{1, eTypeString}}, "label,5,skipped,[1,[2,3]],{a:{b,c}}"),
              (CsvEx::TextRow{"5", "[1,[2,3]]", "{a:{b,c}}"}));
    // A bracket that is never closed and an empty array cell both give no row, and neither is
    // logged.
    EXPECT_EQ(table.ParseLine(1, {}, ",5,[1,2"), std::nullopt);
    EXPECT_EQ(table.ParseLine(1, {}, ",5,,"), std::nullopt);
    EXPECT_TRUE(log.Lines().empty());
    // The x cannot start an array. The message takes the row from the first argument, 8, and
    // counts the 5 as column 1, so the x is in column 2.
    EXPECT_EQ(table.ParseLine(8, {}, ",5,x"), std::nullopt);
    EXPECT_TRUE(log.Contains("配置表t有错误8行2列配置错误"));
}

// Numbers and truth values follow different rules for the same text: 12 is the number 12 but not
// true, and True is true but the number 0.
TEST_F(CsvExTest, ReadsTextCellsAsNumbers) {
    table.SetTitle({"a"}, {"a"}, {eTypeString});
    table.AddRow();
    const struct {
        const char* text;
        int32_t number;
        bool truth;
    } cases[] = {{"TRUE", 1, true}, {"True", 0, true}, {"FALSE", 0, false},
                 {"1", 1, true},    {"12", 12, false}, {"", 0, false}};
    for (const auto& [text, number, truth] : cases) {
        CsvEx one;
        // The x in the second column keeps the row alive when the text is empty, since a line of
        // empty cells alone gives no row.
        one.LoadStreamByString("控制列,a,b\n,a,b\n,string,string\n5\n," + std::string(text) + ",x\n");
        EXPECT_EQ(one.GetIntData(0, 0), number) << text;
        EXPECT_EQ(one.GetBoolData(0, 0), truth) << text;
    }
    table.SetData(0, 0, "-2.5");
    EXPECT_EQ(table.GetFloatData(0, 0), -2.5f);
    EXPECT_EQ(table.GetDoubleData(0, 0), -2.5);
    EXPECT_EQ(table.GetDoubleData(0, 1), 0);
    EXPECT_EQ(table.GetData(-1, 0), "");
    // SetData changes some values on the way in: no value becomes 0 and True becomes 1, while true
    // in lower case is kept as it is.
    table.SetData(0, 0, std::nullopt);
    EXPECT_EQ(table.GetData(0, 0), "0");
    table.SetData(0, 0, "True");
    EXPECT_EQ(table.GetData(0, 0), "1");
    table.SetData(0, 0, "true");
    EXPECT_EQ(table.GetData(0, 0), "true");
    // There is just one row, so this write has no place to go and must not throw.
    table.SetData(1, 0, "beyond");
    // Typed cells exist only in tables marked as bytes. A text table answers with an empty value
    // and logs the misuse.
    EXPECT_EQ(table.GetObjectData(0, 0), runtime::Value());
    EXPECT_TRUE(log.Contains("不是字节流读取的不能调用"));
}

// The table is marked as bytes before its title and row are made, so its cells hold typed values
// instead of text.
TEST_F(CsvExTest, KeepsTypedCells) {
    table.SetIsBytes(true);
    table.SetTitle({"a", "b", "c"}, {"a", "b", "c"}, {eTypeDouble, eTypeString, eTypeUnknown});
    EXPECT_EQ(table.AddRow(), 0);
    // An empty value turns into the default of the column's type: 0.0 for the double and an empty
    // string for the string.
    table.SetObjectData(0, 0, {});
    table.SetObjectData(0, 1, {});
    EXPECT_EQ(table.GetObjectData(0, 0), runtime::Value(0.0));
    EXPECT_EQ(table.GetObjectData(0, 1), runtime::Value(""));
    // The unknown type in column 2 makes the write throw, whereas column 3, which does not exist,
    // is passed over without an error.
    EXPECT_THROW(table.SetObjectData(0, 2, 1), OutOfRanceError);
    table.SetObjectData(0, 3, 1);
    RuvoStream out(MemoryBuffer(), false);
    EXPECT_THROW(table.SaveStreamBytes(out, nullptr), runtime::Error);
}

// Sorting puts the key x, which is no number, in front, and orders the others by value, so 9 comes
// before 10. Rows with equal keys keep their order: the first 9 still has 2 in its second column.
TEST_F(CsvExTest, SortsAndComparesRows) {
    table.LoadStreamByString("控制列,a,b\n,a,b\n,int,int\n5\n,10,1\n,9,2\n,x,3\n,9,4\n,1\n");
    table.SetFileName("t");
    EXPECT_TRUE(table.CheckCSV());  // the short row is the last one, which is not checked
    table.SortByIndex();
    EXPECT_EQ(table.GetAllKeyString(), "x;1;9;9;10;");
    EXPECT_EQ(table.GetData(2, 1), "2");
    // Sorting has moved the short row to the second place, where it is checked. The message counts
    // rows from 1, hence 2 and 3.
    EXPECT_FALSE(table.CheckCSV());
    EXPECT_TRUE(log.Contains("tCsv文件有问题2与3行的列数不相等"));
}

// The saved form is the column count, a number for each column's type, the row count, and then the
// cells. With pooling on, the strings x and y are written as their indexes 0 and 1 from the
// dictionary.
TEST_F(CsvExTest, WritesTextRowsWithTypesOnly) {
    table.LoadStreamByString("控制列,a,b\n,a,b\n,int,string\n5\n,1,x\n,2,y\n");
    table.m_bCombineStr = true;
    CsvEx::SetStringDic({{"x", 0}, {"y", 1}});
    RuvoStream out(MemoryBuffer(), false);
    table.SaveStreamBytes(out, nullptr);
    EXPECT_EQ(out.PopBuffer().Take(), Bytes().Int(2, 2, 5, 2, 1, 0, 2, 1).all);

    RuvoStream inFull(MemoryBuffer(), false);
    // The set holds column positions. Column 1 is left out of the pooling, so its strings are
    // written in full.
    const CsvEx::SkipSet skip{1};
    table.SaveStreamBytes(inFull, &skip);
    EXPECT_EQ(inFull.PopBuffer().Take(), Bytes().Int(2, 2, 5, 2, 1).Text("x").Int(2).Text("y").all);

    CsvEx flags;
    // A bool takes one byte, and TRUE, 1 and true all give 1, while yes gives 0. The uint
    // 4294967295 has the same 32 bits as the int -1 expected below.
    flags.LoadStreamByString("控制列,a,b\n,a,b\n,bool,uint\n5\n,TRUE,1\n,1,1\n,true,1\n,0,1\n,yes,4294967295\n");
    RuvoStream bools(MemoryBuffer(), false);
    flags.SaveStreamBytes(bools, nullptr);
    EXPECT_EQ(bools.PopBuffer().Take(),
              Bytes().Int(2, 4, 3, 5).Byte(1).Int(1).Byte(1).Int(1).Byte(1).Int(1).Byte(0).Int(1).Byte(0).Int(-1).all);
}

// The five header texts of the binary form with names. The first cell of a names or types row
// belongs to the control column, which is why the others start with a comma.
Bytes Named(std::string_view types) {
    return Bytes().Text("").Text("控制列,键,名字").Text(",id,name").Text(types).Text("");
}

// Behind the header come the row count 2 and the cells 3, x, 7 and an empty text. Saving what was
// loaded must give back the same bytes.
TEST_F(CsvExTest, ReadsAndWritesTypedRowsWithNames) {
    const Bytes stored = Named(",int,string").Int(2, 3).Text("x").Int(7).Text("");
    RuvoStream stream = stored.Stream();
    ASSERT_EQ(table.LoadStream(&stream, nullptr), eCsvErrorInfo::eNone);
    EXPECT_TRUE(table.IsBytes());
    EXPECT_EQ(table.GetObjectData(0, 0), runtime::Value(3));
    EXPECT_EQ(table.GetObjectData(0, 1), runtime::Value("x"));
    EXPECT_EQ(table.GetAllKeyString(), "3;7;");
    EXPECT_EQ(table.GetChineseNameByIndex(1), "名字");
    RuvoStream out(MemoryBuffer(), false);
    table.SaveStreamBytes(out, nullptr);
    EXPECT_EQ(out.PopBuffer().Take(), stored.all);

    // Pooled strings, with one column that is not pooled.
    CsvEx pooled;
    pooled.m_bCombineStr = true;
    CsvEx::SetStringPool(std::make_shared<const CsvStringPool>(std::vector<std::string>{"first", "second"}));
    // Column 0 holds full texts among pooled ones. On reading, such a cell is stepped over and
    // left empty, and it has to be consumed whole, or the index 1 behind the 300 letters would be
    // read from the wrong place.
    const CsvEx::SkipSet skip{0};
    RuvoStream cells = Named(",string,string").Int(2).Text(std::string(300, 'a')).Int(1).Text("").Int(5).Stream();
    ASSERT_EQ(pooled.LoadStream(&cells, &skip), eCsvErrorInfo::eNone);
    EXPECT_EQ(pooled.GetOneKeyString(0), "0_;1_second;");
    EXPECT_EQ(pooled.GetOneKeyString(1), "0_;1_;");  // these indexes are not in the pool
}

// Damaged tables are refused in two ways: a missing header row or too few bytes for the rows gives
// an error code, while an unknown column type throws. A row count of -1 passes as no error.
TEST_F(CsvExTest, RefusesBrokenBinaryTables) {
    EXPECT_EQ(table.LoadStream(nullptr, nullptr), eCsvErrorInfo::eNullStream);
    const struct {
        Bytes bytes;
        eCsvErrorInfo code;
    } cases[] = {{{}, eCsvErrorInfo::eNullStream},
                 {Bytes().Text("").Text("c,a").Text("").Text(",int"), eCsvErrorInfo::eCSVRuleError},
                 {Bytes().Text("").Text("").Text(",a").Text(",int"), eCsvErrorInfo::eCSVRuleError},
                 {Named(""), eCsvErrorInfo::eCSVRuleError},
                 {Named(",int,string").Int(2, 3).Text("x"), eCsvErrorInfo::eCSVRuleError},
                 {Named(",int,string").Int(0x7FFFFFFF, 3), eCsvErrorInfo::eCSVRuleError},
                 {Named(",int,string").Int(-1), eCsvErrorInfo::eNone}};
    for (const auto& [bytes, code] : cases) {
        RuvoStream stream = bytes.Stream();
        EXPECT_EQ(CsvEx().LoadStream(&stream, nullptr), code);
    }
    RuvoStream unknown = Named(",int,vector").Int(1, 1, 1).Stream();
    EXPECT_THROW(table.LoadStream(&unknown, nullptr), OutOfRanceError);

    GlobalConfig::s_bOpenFastCsvRead = true;
    // In this mode the stream starts with the column count. It promises 1000 types but holds one.
    RuvoStream tooMany = Bytes().Int(1000, 2).Stream();
    EXPECT_EQ(CsvEx().LoadStream(&tooMany, nullptr), eCsvErrorInfo::eCSVRuleError);
}

// In this mode the cells stay in the stream and each getter takes the next one, so they must be
// asked for in stored order. Here these are 42, 0.5, the skipped text and pool index 0, after four
// column types and the row count 1.
TEST_F(CsvExTest, TakesCellsFromTheStreamInFastReadMode) {
    GlobalConfig::s_bOpenFastCsvRead = true;
    CsvEx::SetStringPool(std::make_shared<const CsvStringPool>(std::vector<std::string>{"first"}));
    const CsvEx::SkipSet skip{2};
    RuvoStream stream = Bytes().Int(4, 2, 1, 5, 5, 1, 42).Float(0.5f).Text("dropped").Int(0, 99).Stream();
    table.SetFaseRead(&stream, &skip);
    ASSERT_EQ(table.LoadStream(&stream, &skip), eCsvErrorInfo::eNone);
    EXPECT_EQ(table.GetCols(), 4);
    EXPECT_EQ(table.GetRows(), 1);
    // Asking again must not take anything from the stream, or the 42 below would be lost.
    EXPECT_EQ(table.GetRows(), 1);
    // The row and column given here have no effect: the next value comes back even for row 5,
    // column 9.
    EXPECT_EQ(table.GetIntData(5, 9), 42);
    EXPECT_EQ(table.GetFloatData(0, 0), 0.5f);
    EXPECT_EQ(table.GetData(0, 2), "");
    EXPECT_EQ(table.GetData(0, 3), "first");
    EXPECT_EQ(stream.ReadInt(), 99);

    // An impossible row count gives no rows and an error in the log.
    RuvoStream broken = Bytes().Int(1, 2, 3, 1, 2).Stream();
    CsvEx cut;
    cut.SetFaseRead(&broken, nullptr);
    cut.LoadStream(&broken, nullptr);
    EXPECT_EQ(cut.GetRows(), 0);
    EXPECT_FALSE(log.Lines().empty());
}

// A text taken with Share outlives both the pool and the stream, which end with the inner block.
// Reading stops right behind the last text, so the 7 is still there.
TEST(CsvTextTest, SharesTheTextsOfAPool) {
    CsvText kept, same, own("own"), none;
    {
        RuvoStream stream = Bytes().Int(3).Text("").Text("名字").Text("b").Int(7).Stream();
        const CsvStringPool pool = CsvStringPool::Read(stream);
        EXPECT_EQ(stream.ReadInt(), 7);
        EXPECT_EQ(pool.Count(), 3);
        EXPECT_EQ(pool[0], "");
        EXPECT_EQ(pool[3], "");
        EXPECT_EQ(pool[-1], "");
        kept = pool.Share(1);
        same = pool.Share(1);
    }
    EXPECT_EQ(kept, "名字");
    // Equal addresses show that both refer to one stored text and not to two copies.
    EXPECT_EQ(kept.View().data(), same.View().data());
    EXPECT_EQ(own, "own");
    EXPECT_TRUE(none.Empty());
    for (const Bytes& broken :
         {Bytes().Int(0x7FFFFFFF).Text("a"), Bytes().Int(1).Byte(9).Byte(0), Bytes().Int(1).Byte(255).Byte(255)}) {
        RuvoStream stream = broken.Stream();
        EXPECT_THROW(CsvStringPool::Read(stream), OutOfRanceError);
    }
}

// Names are case-sensitive, so Map is unknown and gives eCoreEnd, which in turn has an empty name.
// IntToType and the AllXlsx lookup throw on an unknown input instead.
TEST(AllCSVTest, KnowsTheEnginesTables) {
    EXPECT_EQ(AllCSV::String2Type("resinfo"), eAllCSV::eResinfo);
    EXPECT_EQ(AllCSV::String2Type("shaderindex"), 9);
    EXPECT_EQ(AllCSV::String2Type("scene2dinfo"), eAllCSV::eScene2DInfo);
    EXPECT_EQ(AllCSV::String2Type("Map"), eAllCSV::eCoreEnd);
    EXPECT_EQ(AllCSV::Type2String(eAllCSV::eCoreEnd), "");
    EXPECT_EQ(AllCSV::IntToType(4), 4);
    EXPECT_THROW(AllCSV::IntToType(17), runtime::ApplicationError);
    EXPECT_THROW(AllXlsx::String2Type("xls"), runtime::ApplicationError);
}

}  // namespace
}  // namespace LightQz
