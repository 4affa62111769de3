/*
 * Feeds MapCsv with a small table built from text and compares the resulting rows field by field.
 * LoadRow makes a valid row in which single cells can be replaced, and ExpectForest holds the
 * values of the unchanged row, used both after reading the text and after a round trip through the
 * binary form. The other tests damage cells, leave lists empty, and add or remove rows directly. A
 * last test covers how numbers become terrain and weather values.
 */
#include "scene/core/MapCsv.h"

#include <gmock/gmock.h>

#include <map>

#include "kernel/core/EngineErrors.h"
#include "runtime/core/Log.h"
#include "scene/core/SceneEnums.h"

namespace LightQz {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class MapCsvTest : public testing::Test {
protected:
    /// Loads the text form with one row, whose cells can be replaced by column index.
    MapCsv::Row LoadRow(const std::map<int, std::string>& changes = {}) {
        std::vector<std::string> cells = {"7",   "forest",   "64x32",  "2",      "70000001", "80000001",
                                          "1",   "101;102;", "30_2.5", "1.5_-2", "9",        "0.5_0.25",
                                          "4_6", "20_10.5",  "1",      "2",      "45.5",     "3",
                                          "55",  "0.125",    "5|6",    "a|b",    "-3",       "4"};
        // One letter for each of the 24 cells: i for int, s for string, f for float. Both lists
        // must keep the same length.
        const std::string_view types = "issiiiisssisssiifiifssfi";
        for (const auto& [column, text] : changes) {
            cells[column] = text;
        }
        std::string names, typeNames, row;
        for (std::size_t i = 0; i < cells.size(); ++i) {
            // The leading comma leaves the sheet's first column to the control column, so cell 0
            // is the second column of the text.
            names += ",c" + std::to_string(i);
            typeNames += types[i] == 'i' ? ",int" : types[i] == 'f' ? ",float" : ",string";
            row += "," + cells[i];
        }
        // Lets the same table be loaded again, as a test may call LoadRow twice.
        table.ForceReload();
        EXPECT_EQ(table.LoadByString("控制列" + names + "\n" + names + "\n" + typeNames + "\n5\n" + row + "\n"),
                  eCsvErrorInfo::eNone);
        return table.GetMapCsv(7);
    }

    static void ExpectForest(const MAPCSV_STRUCT& map) {
        using std::tuple;
        EXPECT_EQ(tuple(map.strName, map.iSize_W, map.iSize_H, map.uType),
                  tuple("forest", 64, 32, eMapType::eDefault2D));
        EXPECT_EQ(tuple(map.uSceneCfgResID, map.uTerrainResID, map.uEntityStrategy), tuple(70000001, 80000001, 1));
        // The cell is "101;102;", and the separator at its end must not add a third sound.
        EXPECT_THAT(map.listSounds, ElementsAre(101, 102));
        EXPECT_EQ(tuple(map.fSoundIntelVal, map.fSoundBeingDelay, map.fBornX, map.fBornY), tuple(30, 2.5f, 1.5f, -2));
        EXPECT_EQ(tuple(map.uEnvEffect, map.iBlockSize_X, map.iBlockSize_Y), tuple(9, 0.5f, 0.25f));
        EXPECT_EQ(tuple(map.uMiniDivW, map.uMiniDivH, map.fVisiableR_W, map.fVisiableR_H), tuple(4, 6, 20, 10.5f));
        EXPECT_EQ(tuple(map.uOpenBloom, map.uOpenSSAO, map.fAngle), tuple(1, 2, 45.5f));
        EXPECT_EQ(tuple(map.uIsFarMap, map.uFarMapResID, map.fFarMapSpeed), tuple(3, 55, 0.125f));
        EXPECT_EQ(tuple(map.ToPreLoadId(), map.ToPreLoadName()), tuple("5|6", "a|b"));
        EXPECT_EQ(tuple(map.fDefaultLevelHeight, map.iMapShadowState), tuple(-3, 4));
    }

    runtime::Log::Capture log;
    MapCsv table;
};

TEST_F(MapCsvTest, ReadsEveryColumnAndSavesItInBothForms) {
    ExpectForest(*LoadRow());
    EXPECT_THAT(log.Lines(), IsEmpty());

    table._Save(true);
    // Saving writes the fields back with fixed decimals, four for the sound and three for the
    // place of birth, so the cells differ from the text that was read.
    EXPECT_EQ(table.Csv()->GetData(0, 8), "30.0000_2.5000");
    EXPECT_EQ(table.Csv()->GetData(0, 9), "1.500_-2.000");

    table.Csv()->SetIsBytes(true);
    table._Save(true);
    RuvoStream out({}, false);
    table.Csv()->SaveStreamBytes(out, nullptr);
    RuvoStream in(out.PopBuffer().Take(), true);
    // A fresh table, so that no row left from the text form can satisfy the checks.
    MapCsv binary;
    ASSERT_EQ(binary.LoadStream(&in), eCsvErrorInfo::eNone);
    ASSERT_NE(binary.GetMapCsv(7), nullptr);
    ExpectForest(*binary.GetMapCsv(7));
}

TEST_F(MapCsvTest, MalformedCellsAreLoggedAndMissingPartsKeepTheirDefaults) {
    const MapCsv::Row map =
        LoadRow({{2, "100"}, {3, "3"}, {8, "5"}, {9, ""}, {11, "2"}, {12, "1_2_3"}, {13, ""}, {20, "5|x"}});
    for (const char* message :
         {"map size invalid", "MapSoundDelayInfoError---MapID---7", "出生点数据错误!", "地图的阻挡范围不正确请确认大小",
          "地图格式不正确请确认大小", "地图可见范围不正确请确认大小", "Error in pre loading resource allocation"}) {
        EXPECT_TRUE(log.Contains(message)) << message;
    }
    EXPECT_EQ(map->uType, eMapType::eTalo);
    // What can be read is kept: "100" becomes 100x512, "2" becomes 2_0.25, and "1_2_3" loses its
    // third part. The sound delay "5" is dropped as a whole for 40 and 1, and the empty visible
    // range gives 16_16.
    EXPECT_EQ(map->ToSize() + " " + map->ToSoundDelay() + " " + map->ToBlockSize() + " " + map->ToMinDiv() + " " +
                  map->ToVisibleR(),
              "100x512 40.0000_1.0000 2_0.25 1_2 16_16");
    EXPECT_THAT(map->listPreLoadId, ElementsAre(5, 0));
    EXPECT_EQ(map->iMapShadowState, 4);

    // An invalid number must not keep the map, or those below it, out of the table.
    EXPECT_EQ(LoadRow({{11, "|"}, {23, "4\n,8,meadow"}})->ToBlockSize(), "0.25_0.25");
    EXPECT_TRUE(log.Contains("\"|\" is not a valid number (Row 1 of the table"));
    EXPECT_EQ(table.GetMapCsv(8)->strName, "meadow");
}

TEST_F(MapCsvTest, EmptyLists) {
    const MapCsv::Row map = LoadRow({{7, ""}, {20, "5"}, {21, "森"}});
    EXPECT_THAT(map->listSounds, IsEmpty());
    EXPECT_EQ(map->fSoundIntelVal, 30);
    // Without a "|" the cell "5" gives no entry at all, whereas "5|6" gives two.
    EXPECT_THAT(map->listPreLoadId, IsEmpty());
    EXPECT_THAT(map->listPreLoadName, IsEmpty());
}

TEST_F(MapCsvTest, AddingARowTwiceLogsAnErrorAndReplacesIt) {
    table.AddMapCsv(3, std::make_shared<MAPCSV_STRUCT>());
    EXPECT_THAT(log.Lines(), IsEmpty());
    const auto second = std::make_shared<MAPCSV_STRUCT>();
    table.AddMapCsv(3, second);
    EXPECT_TRUE(log.Contains("重复的地图"));
    // The table hands out the very object that was added, and the later one wins.
    EXPECT_EQ(table.GetMapCsv(3), second);
    table.RemoveMapCsv(3);
    EXPECT_EQ(table.GetMapCsv(3), nullptr);
}

TEST(SceneEnumsTest, NumbersOutsideTheEnumerations) {
    EXPECT_EQ(TerrainType::GetETerrainType(10), eTerrainType::eTT_Leaf);
    // Terrain numbers out of range fall back to none, while weather numbers throw; 2 is itself the
    // weather value for none.
    EXPECT_EQ(TerrainType::GetETerrainType(11), eTerrainType::eTT_None);
    EXPECT_EQ(TerrainType::GetETerrainType(-1), eTerrainType::eTT_None);
    EXPECT_EQ(WeatherType::IntToType(2), eWeatherType::eW_None);
    EXPECT_THROW(WeatherType::IntToType(3), OutOfRanceError);
    EXPECT_THROW(WeatherType::IntToType(-1), OutOfRanceError);
}

}  // namespace
}  // namespace LightQz
