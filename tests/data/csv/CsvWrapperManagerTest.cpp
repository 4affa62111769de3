/*
 * Checks how a pack of tables is read, kept and turned into records. An unforced LoadStream only
 * stores the pack, and LoadCsvByNames then fills the tables, while a forced one builds new tables
 * at once and puts them in place of the old. The record type lists its columns once, and that list
 * serves the text form, both binary forms and the titles. Settings and the string pool are static,
 * so the tests must put them back.
 */
#include "data/csv/CsvWrapperManager.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

#include "data/csv/CsvTable.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/EngineErrors.h"
#include "kernel/core/LDebug.h"
#include "runtime/core/Log.h"
#include "tests/support/Bytes.h"

namespace LightQz {
namespace {

enum class eKind : int32_t { eNone, eForest = 2 };

// The defaults of note and height are neither empty nor zero, so a test can tell a column that was
// absent from one that was read as empty.
struct Map {
    int32_t id = 0;
    eKind kind = eKind::eNone;
    std::string name;
    CsvText note = "none";
    float height = 1.5f;
    bool open = false;
    uint32_t mask = 0;
    double exact = 0;
};

// The template argument names the member that serves as the key for Find and Remove. The using
// line opens the set of unpooled columns to the tests.
class Maps : public CsvTable<&Map::id> {
public:
    using CsvTable::m_mapSkipStrPool;
    int added = 0;

protected:
    // The order of the calls is the order of the stored columns: fast-read data has no names, so
    // its cells reach the fields by position alone. Moving a line here changes which cell goes to
    // which field.
    void Columns(CsvCells& cell, Map& map) override {
        cell(map.id, "id", "编号");
        cell(map.kind, "kind", "类型");
        cell(map.name, "name", "名字");
        cell(map.note, "note", "备注");
        cell(map.height, "height", "高度");
        cell(map.open, "open", "开放");
        cell(map.mask, "mask", "掩码");
        cell(map.exact, "exact", "精确");
    }
    void OnAdd(const Row&) override { ++added; }
};

// Fast reading is on from the start, since the packs built here carry column types but no names.
// The destructor also resets settings that just a few tests change.
class CsvTest : public testing::Test {
protected:
    CsvTest() {
        GlobalConfig::s_bOpenFastCsvRead = true;
        tables.AddCSVCreate<Maps>(eAllCSV::eMap);
    }
    ~CsvTest() override {
        GlobalConfig::s_bOpenFastCsvRead = false;
        GlobalConfig::s_CsvDataLoadAndInit = true;
        CsvWrapperManager::f_OutCsvString2Type = nullptr;
        CsvWrapperManager::s_CheckCsvData = false;
    }

    // Asks the manager anew each time, so it returns the new table after a forced reload, while a
    // pointer kept from before still leads to the old one.
    std::shared_ptr<Maps> GetMaps() { return tables.GetCsv<Maps>(eAllCSV::eMap); }

    runtime::Log::Capture log;
    CsvWrapperManager tables;
};

/// A table with the columns id and name, of which the name is pooled.
Bytes Names(std::initializer_list<int32_t> idsAndNames) {
    Bytes table;
    // Three columns, their three types and the row count. Each row is an id, a kind and a pool
    // index, so 3, 2, 1 means id 3, kind 2 and the second pool string.
    table.Int(3, 2, 2, 5, idsAndNames.size() / 3);
    for (const int32_t value : idsAndNames) {
        table.Int(value);
    }
    return table;
}

/// A pool, an unknown table, the map table with the rows 3 "b" and 7 "a", and a second map table.
Bytes Pack() {
    return Bytes()
        .Int(2)
        .Text("a")
        .Text("b")
        .Int(3)
        .Table("stranger", Bytes().Int(-1, -1))
        .Table("map", Names({3, 2, 1, 7, 0, 0}))
        .Table("map", Names({9, 0, 0}));
}

// Follows a pack from its reading to the filled table. With no pack there is nothing to load, and
// once the tables are filled the pack is used up, so a further call returns false.
TEST_F(CsvTest, LoadsAPackTableByTable) {
    EXPECT_FALSE(tables.LoadCsvByNames());
    RuvoStream stream = Pack().Stream();
    EXPECT_FALSE(tables.LoadStream(stream, false));
    // The table exists before its rows do. It must remain the same object when they arrive,
    // because others may already hold it.
    const std::shared_ptr<Maps> maps = GetMaps();
    ASSERT_NE(maps, nullptr);
    EXPECT_TRUE(maps->Rows().empty());

    // Reading another pack does not affect the strings of the first one.
    RuvoStream other = Bytes().Int(0, 0).Stream();
    EXPECT_TRUE(tables.LoadStream(other, true));

    EXPECT_TRUE(tables.LoadCsvByNames());
    EXPECT_EQ(GetMaps(), maps);
    ASSERT_EQ(maps->Rows().size(), 2u);
    EXPECT_EQ(maps->Find(3)->name, "b");
    EXPECT_EQ(maps->Find(3)->kind, eKind::eForest);
    EXPECT_EQ(maps->Find(3)->note, "none");  // the pack lacks the column
    EXPECT_EQ(maps->Find(7)->name, "a");
    // The second map table in the pack is ignored here, as the first has already filled the table.
    EXPECT_EQ(maps->Find(9), nullptr);
    // The cell table is given up once the records are made.
    EXPECT_EQ(maps->Csv(), nullptr);
    EXPECT_FALSE(tables.LoadCsvByNames());

    // A table that is already filled is not filled again without force: this is logged, and the
    // two rows stay.
    RuvoStream again = Pack().Stream();
    tables.LoadStream(again, false);
    tables.LoadCsvByNames();
    EXPECT_TRUE(log.Contains("m_bLoaded is true"));
    EXPECT_EQ(maps->Rows().size(), 2u);
}

// A hook can supply the ids for names, here 200 for stranger, a table nobody registered. A name
// that is not in the pack does not make the call fail.
TEST_F(CsvTest, LoadsTablesByName) {
    struct Ids {
        static int32_t Of(const std::string& name) { return name == "stranger" ? 200 : AllCSV::String2Type(name); }
    };
    CsvWrapperManager::f_OutCsvString2Type = &Ids::Of;
    RuvoStream stream = Pack().Stream();
    tables.LoadStream(stream, false);
    EXPECT_TRUE(tables.LoadCsvByNames({{"nobody", "map"}}));
    EXPECT_EQ(GetMaps()->Rows().size(), 2u);
    EXPECT_TRUE(tables.LoadCsvByNames({{"stranger"}}));  // unknown tables are skipped, which is not an error
    EXPECT_FALSE(tables.LoadCsvByNames());
}

// Whoever holds the old table keeps its rows untouched, and new requests get the new one. Both map
// tables of the pack are taken in turn, so the later one wins and only id 9 is left. The pack's
// strings do not stay behind as the shared pool.
TEST_F(CsvTest, AReloadPutsNewTablesInPlace) {
    const std::shared_ptr<Maps> old = GetMaps();
    old->Add(std::make_shared<Map>(Map{.id = 3, .name = "old"}));
    CsvWrapperManager::s_CheckCsvData = true;
    RuvoStream stream = Pack().Stream();
    EXPECT_TRUE(tables.LoadStream(stream, true));
    EXPECT_TRUE(log.Contains("stranger未知的csv类型"));
    EXPECT_EQ(old->Find(3)->name, "old");
    EXPECT_EQ(GetMaps()->Rows().size(), 1u);
    EXPECT_EQ(GetMaps()->Find(9)->name, "a");
    EXPECT_EQ(CsvEx::StringPool().Count(), 0);
}

TEST_F(CsvTest, AReloadKeepsTheOldVersionOfADamagedTableAndLoadsTheRest) {
    tables.AddCSVCreate<Maps>(eAllCSV::eDisplay);
    const std::shared_ptr<Maps> good = tables.GetCsv<Maps>(eAllCSV::eDisplay);
    good->Add(std::make_shared<Map>(Map{.id = 3, .name = "old"}));
    // An unknown column type, an impossible row count, and a row that reaches into the next table.
    for (const Bytes& broken : {Bytes().Int(1, 77, 1, 5), Bytes().Int(1, 2, 0x7FFFFFFF, 5), Bytes().Int(1, 2, 2, 5)}) {
        // Without this the map table of the previous round would still be there, and finding id 5
        // would prove nothing about this one.
        tables.RemoveCSV(eAllCSV::eMap);
        RuvoStream stream =
            Bytes().Int(1).Text("a").Int(2).Table("displayconfig", broken).Table("map", Names({5, 0, 0})).Stream();
        EXPECT_FALSE(tables.LoadStream(stream, true));
        EXPECT_EQ(tables.GetCsv<Maps>(eAllCSV::eDisplay), good);
        EXPECT_EQ(good->Rows().size(), 1u);
        EXPECT_EQ(GetMaps()->Find(5)->name, "a");
    }
}

// The layout is checked as a whole before a table is touched. The first case holds a good map
// table but announces two, and even a forced load must not take the good one.
TEST_F(CsvTest, APackThatDoesNotFitChangesNothing) {
    const std::shared_ptr<Maps> maps = GetMaps();
    const Bytes head = Bytes().Int(0);
    for (const Bytes& rest : {Bytes().Int(2).Table("map", Names({5, 0, 0})), Bytes().Int(1).Text("map").Int(1000),
                              Bytes().Int(1).Text("map").Int(-4), Bytes().Int(1).Text("map")}) {
        for (const bool force : {false, true}) {
            // Works on a copy, since Add would otherwise lengthen head with every round.
            RuvoStream stream = Bytes(head).Add(rest).Stream();
            EXPECT_THROW(tables.LoadStream(stream, force), OutOfRanceError);
        }
    }
    EXPECT_EQ(GetMaps(), maps);
    EXPECT_FALSE(tables.LoadCsvByNames());
}

// A second registration under a taken id is logged and dropped, so the first type stays in force.
TEST_F(CsvTest, KeepsOneTableOfEachId) {
    const int level = LDebug::LogPassLevel();
    // Lets the message through to the log. The old level is put back at once, as it is shared by
    // the whole program.
    LDebug::SetLogPassLevel(0);
    tables.AddCSVCreate<CsvWrapper>(eAllCSV::eMap);
    LDebug::SetLogPassLevel(level);
    EXPECT_TRUE(log.Contains("重复的csv标志ID--4"));
    EXPECT_NE(GetMaps(), nullptr);
    EXPECT_EQ(tables.GetorCreateCsvByString("map"), GetMaps());
    EXPECT_EQ(tables.GetorCreateCsvByString("nobody"), nullptr);
    EXPECT_EQ(tables.GetOrCreateCsv(eAllCSV::eCoreEnd), nullptr);
    // CreateCSV makes a separate table and does not put it in the manager.
    EXPECT_NE(tables.CreateCSV(eAllCSV::eMap), GetMaps());
    const std::shared_ptr<Maps> maps = GetMaps();
    tables.UnInitSingleton();
    // The pointer held in maps keeps the old table alive, so a new one cannot get the same address
    // by chance.
    EXPECT_NE(GetMaps(), maps);
}

TEST_F(CsvTest, FreesTheRowsOfEngineTables) {
    for (const int32_t id : {3, 200, 5}) {
        tables.AddCSVCreate(id, std::to_string(id), [] { return std::make_shared<CsvWrapper>(); });
        tables.GetOrCreateCsv(id)->LoadByString("控制列,a\n,a\n,int\n5\n,1\n");
    }
    // Of the three tables only 3 loses its row: 200 is above the given 100, and 5 keeps its row
    // although it is below.
    tables.ClearUnUsedData(100);
    EXPECT_EQ(tables.GetOrCreateCsv(3)->GetFileNums(), 0);
    EXPECT_EQ(tables.GetOrCreateCsv(200)->GetFileNums(), 1);
    EXPECT_EQ(tables.GetOrCreateCsv(5)->GetFileNums(), 1);
}

// The second row leaves note empty, so an empty string has to make its way through the pool too.
const char* const kText =
    "title\n控制列,编号,类型,名字,备注,高度,开放,掩码,精确\n,id,kind,name,note,height,open,mask,exact\n"
    ",int,int,string,string,float,bool,uint,double\n5\n,1,2,forest,dark,0.25,TRUE,4294967295,0.1\n,2,0,desert,,0,0,0,"
    "0\n";

// Compares floating-point fields exactly: 0.25 has an exact float value, and 0.1 would fail if the
// double had passed through a float on its way.
void ExpectForest(const Maps& maps) {
    ASSERT_EQ(maps.Rows().size(), 2u);
    const Map& map = *maps.Find(1);
    EXPECT_EQ(map.kind, eKind::eForest);
    EXPECT_EQ(map.name, "forest");
    EXPECT_EQ(map.note, "dark");
    EXPECT_EQ(map.height, 0.25f);
    EXPECT_TRUE(map.open);
    EXPECT_EQ(map.mask, 4294967295u);
    EXPECT_EQ(map.exact, 0.1);
}

/// Returns the table as stored in a pack, and adds its strings to `texts`.
RuvoStream Write(Maps& maps, std::vector<std::string>& texts) {
    std::unordered_map<std::string, int32_t> indexes;
    // Numbering starts at 0 and the result is the next free index, so it must equal the number of
    // texts collected.
    const int32_t count = maps.CollectStrPool(indexes, texts, 0);
    EXPECT_EQ(count, std::ssize(texts));
    CsvEx::SetStringDic(indexes);
    maps.SetIsCombinStr(true);
    RuvoStream out(MemoryBuffer(), false);
    maps.Csv()->SaveStreamBytes(out, maps.mapSkipStrPool());
    CsvEx::ClearStringPool();
    RuvoStream in(out.PopBuffer(), true);
    in.Seek(0);
    return in;
}

// Sends the same records through text, the binary form with names and the fast-read form, and
// expects them unchanged each time. The rebuilt title says boolean where the text said bool.
TEST_F(CsvTest, OneListOfColumnsServesEveryForm) {
    // From the text form to records, and from these to a new table.
    Maps maps;
    ASSERT_EQ(maps.LoadByString(kText), eCsvErrorInfo::eNone);
    ExpectForest(maps);
    maps.ReCreateCSVTitle();
    EXPECT_EQ(maps.GetTitle(),
              "编号,类型,名字,备注,高度,开放,掩码,精确,id,kind,name,note,height,open,mask,exact,"
              "int,int,string,string,float,boolean,uint,double");
    maps._Save(true);
    EXPECT_EQ(maps.GetOneKeyString(0), "0_1;1_2;2_forest;3_dark;4_0.25;5_1;6_4294967295;7_0.1;");

    // The binary form with names, then the fast-read mode. One column is not pooled.
    for (const bool fast : {false, true}) {
        SCOPED_TRACE(fast);
        // The switch has to stay the same from writing to reading, because the two binary forms
        // begin differently.
        GlobalConfig::s_bOpenFastCsvRead = fast;
        Maps typed;
        typed.ReCreateCSVTitle();
        // Must come after the title is made and before the records are saved, so that the cells
        // are stored as typed values.
        typed.Csv()->SetIsBytes(true);
        for (const Maps::Row& row : maps.Rows()) {
            typed.Add(row);
        }
        typed._Save(false);
        std::vector<std::string> texts;
        RuvoStream stream = Write(typed, texts);
        EXPECT_THAT(texts, testing::ElementsAre("forest", "desert", "dark", ""));
        Maps copy;
        copy.SetIsCombinStr(true);
        CsvEx::SetStringPool(std::make_shared<const CsvStringPool>(texts));
        ASSERT_EQ(copy.LoadStream(&stream), eCsvErrorInfo::eNone);
        // The pool is cleared before the records are compared, so their strings must not depend on
        // it any longer.
        CsvEx::ClearStringPool();
        ExpectForest(copy);
        EXPECT_EQ(stream.GetRest(), 0u);
        copy._Save(true);
        EXPECT_EQ(copy.GetAllKeyString(), "1;2;");
    }
}

// The reader goes by the stored type and then converts to the field. The id is a pooled string:
// index 1 gives 13, which becomes the key 13. The bool becomes kind 1, which has no enumerator,
// and the int 77 becomes text.
TEST_F(CsvTest, ConvertsColumnsOfOtherTypes) {
    // The stored types differ from the fields' types, and the last column has no field.
    const auto stored = [](int32_t id) {
        // The ints 0 and 0x40040000 are the low and high halves of the double 2.5. The final 8
        // belongs to the ninth column, which has no field but must still be consumed.
        return Bytes().Int(id).Byte(1).Int(77).Text("dropped").Int(0, 0x40040000).Byte(1).Int(3, 0, 0, 8);
    };
    RuvoStream stream = Bytes().Int(9, 5, 4, 2, 5, 8, 4, 3, 8, 2, 2).Add(stored(0)).Add(stored(1)).Int(99).Stream();
    CsvEx::SetStringPool(std::make_shared<const CsvStringPool>(std::vector<std::string>{"12", "13"}));
    Maps maps;
    maps.m_mapSkipStrPool = {3};
    ASSERT_EQ(maps.LoadStream(&stream), eCsvErrorInfo::eNone);
    // The 99 comes next only if every cell was read with its stored size.
    EXPECT_EQ(stream.ReadInt(), 99);
    ASSERT_EQ(maps.Rows().size(), 2u);
    const Map& map = *maps.Find(13);
    EXPECT_EQ(static_cast<int32_t>(map.kind), 1);
    EXPECT_EQ(map.name, "77");
    // The skipped text gives an empty note and not the default none.
    EXPECT_EQ(map.note, "");
    EXPECT_EQ(map.height, 2.5f);
    EXPECT_EQ(map.mask, 3u);
    CsvEx::ClearStringPool();
}

// A repeated load reports success but does nothing, so OnAdd has run twice, once for each row.
// Destroy empties the title and leaves the records, and only ForceReload lets new ones take their
// place.
TEST_F(CsvTest, LoadsOnceUntilForced) {
    Maps maps;
    EXPECT_EQ(maps.LoadStream(nullptr), eCsvErrorInfo::eNullStream);
    EXPECT_EQ(maps.LoadByString("no table"), eCsvErrorInfo::eCSVRuleError);
    maps.ForceReload();
    EXPECT_EQ(maps.LoadByString(kText), eCsvErrorInfo::eNone);
    EXPECT_EQ(maps.LoadByString(kText), eCsvErrorInfo::eNone);
    EXPECT_EQ(maps.added, 2);
    maps.Destroy();
    EXPECT_EQ(maps.GetTitle(), ",,");
    EXPECT_EQ(maps.Rows().size(), 2u);
    // Holding the old record keeps it readable after the reload and keeps its address from being
    // reused, so the comparison below is sound.
    const Maps::Row held = maps.Find(1);
    maps.ForceReload();
    EXPECT_EQ(maps.LoadByString(kText), eCsvErrorInfo::eNone);
    EXPECT_EQ(maps.Rows().size(), 2u);
    EXPECT_NE(maps.Find(1), held);
    EXPECT_EQ(held->name, "forest");
    maps.Remove(1);
    // Removing an id that is gone does nothing. The list has closed up, so the record with id 2 is
    // now first.
    maps.Remove(1);
    EXPECT_EQ(maps.Find(1), nullptr);
    EXPECT_EQ(maps.Find(2), maps.Rows()[0]);

    RuvoStream closed(MemoryBuffer(), true);
    closed.Close();
    EXPECT_EQ(maps.LoadByByteData(closed), eCsvErrorInfo::eNullStream);
}

// With the keys 3, 7 and 9 the step after 9 is 3 and the step before 3 is 9. The key may be given
// as a number or as text, and an unknown one, like 4, gives 0.
TEST_F(CsvTest, WalksTheKeysInARing) {
    CsvWrapper table;
    table.LoadByString("控制列,a\n,a\n,int\n5\n,3\n,7\n,9\n");
    using runtime::Value;
    EXPECT_EQ(table.GetNextKey(9), Value(3u));
    EXPECT_EQ(table.GetNextKey("3"), Value(7u));
    EXPECT_EQ(table.GetPreKey(3), Value(9u));
    EXPECT_EQ(table.GetNextKey(4), Value(0));
    table.Destroy();
    EXPECT_EQ(table.GetNextKey(3), Value(0));
}

/// A worker thread loads a pack while other threads get tables.
TEST(CsvThreads, TablesAreAskedForWhileAPackIsRead) {
    const runtime::Log::Capture log;
    CsvWrapperManager tables;
    tables.AddCSVCreate<Maps>(eAllCSV::eMap);
    RuvoStream stream = Pack().Stream();
    std::thread worker([&] { tables.LoadStream(stream, false); });
    for (int i = 0; i < 100; ++i) {
        EXPECT_EQ(tables.GetCsv<Maps>(eAllCSV::eMap), tables.GetorCreateCsvByString("map"));
    }
    // The worker uses tables and stream by reference, so it has to end before they go out of
    // scope.
    worker.join();
}

}  // namespace
}  // namespace LightQz
