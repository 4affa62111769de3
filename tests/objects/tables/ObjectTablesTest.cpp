#include <gmock/gmock.h>

#include <map>
#include <string>
#include <vector>

#include "data/stream/RuvoStream.h"
#include "objects/animevent/AEvent.h"
#include "objects/tables/AnimationStateEventCsv.h"
#include "objects/tables/CutSceneCsv.h"
#include "objects/tables/DisplayConfigCsv.h"
#include "objects/tables/FloatStringCsv.h"
#include "objects/tables/Scene2DCsv.h"
#include "objects/tables/VirtualPointCsv.h"
#include "tests/support/ObjectFixture.h"

namespace LightQz {
namespace {

using runtime::Vec3;
using testing::ElementsAre;
using enum eBoneName;

class ObjectTablesTest : public ObjectFixture {
protected:
    /// Loads the text form. `types` has one letter for each column, and each row is its cells joined by commas.
    static void LoadText(CsvWrapper& table, std::string_view types, const std::vector<std::string>& rows) {
        std::string names, typeNames, body;
        for (std::size_t i = 0; i < types.size(); ++i) {
            names += ",c" + std::to_string(i);
            typeNames += types[i] == 'i' ? ",int" : types[i] == 'f' ? ",float" : types[i] == 'b' ? ",bool" : ",string";
        }
        for (const std::string& row : rows) {
            body += "," + row + "\n";
        }
        table.ForceReload();
        table.SetIsOnlyLoadCsv(false);
        ASSERT_EQ(table.LoadByString("控制列" + names + "\n" + names + "\n" + typeNames + "\n5\n" + body),
                  eCsvErrorInfo::eNone);
    }
    /// Saves the rows of one table in the binary form and loads them into another.
    static void CopyAsBinary(CsvWrapper& from, CsvWrapper& to) {
        from.Csv()->SetIsBytes(true);
        from._Save(true);
        RuvoStream out({}, false);
        from.Csv()->SaveStreamBytes(out, nullptr);
        RuvoStream in(out.PopBuffer().Take(), true);
        ASSERT_EQ(to.LoadStream(&in), eCsvErrorInfo::eNone);
    }
    /// Loads one display row, whose text cells are given by column.
    DISPLAYCONFIG& LoadDisplay(std::map<int, std::string> cells) {
        std::string row = "7,100,remark,npc,1.5,2,0.25,3,TRUE,4,5";
        cells.insert({{23, "9"}, {24, "wolf"}, {30, "0.75"}});
        for (int column = 11; column <= 30; ++column) {
            row += "," + cells[column];
        }
        LoadText(displays, "iissffffbiissssssssssssissssssf", {row});
        return *displays.GetDisplayCSV(7);
    }
    static std::vector<eBoneName> SlotsOf(const DISPLAYCONFIG& row) {
        std::vector<eBoneName> slots;
        for (const auto& [bone, ids] : row._mapDefaultDisplay) {
            slots.push_back(bone);
        }
        return slots;
    }

    DisplayConfigCsv displays;
};

TEST_F(ObjectTablesTest, ADisplayRowHasTheSameContentInBothFormsButNotTheSameOrderOfAttachments) {
    const DISPLAYCONFIG& text = LoadDisplay({{11, "1_2_3#4_5_6#7_8_9|AID11|DFTHIDE|AID0|AID12|DFTSHOW|SO_3_-1|junk"},
                                             {12, "AID13|DFTSYN|DFTIND"},
                                             {13, "0"},
                                             {14, "AID14"},
                                             {18, "AID11"},
                                             {22, "-1_0_-1_1_2_1"},
                                             {25, "coat|21"},
                                             {26, "hat|0"},
                                             {27, "0|5"},
                                             {28, "boots"}});
    DisplayConfigCsv copy;
    CopyAsBinary(displays, copy);
    const DISPLAYCONFIG& binary = *copy.GetDisplayCSV(7);

    for (const DISPLAYCONFIG* row : {&text, &binary}) {
        using std::tuple;
        EXPECT_EQ(tuple(row->_uResID, row->_fSize, row->_fR, row->_fOffHeight, row->_fNameHeight, row->_bNeedShadow),
                  tuple(100, 1.5f, 2, 0.25f, 3, true));
        EXPECT_EQ(tuple(row->_nAnimTree, row->_uBodyMaterial, row->_sResName, row->_fShadowSize),
                  tuple(4, 9, "wolf", 0.75f));
        EXPECT_THAT(row->_mapOffsets.At(eWeapon_l), ElementsAre(Vec3{1, 2, 3}, Vec3{4, 5, 6}, Vec3{7, 8, 9}));
        EXPECT_THAT(row->_mapOffsets.At(eWeapon_r), ElementsAre(Vec3{}, Vec3{1, 1, 1}, Vec3{}));
        EXPECT_FALSE(row->_mapOffsets.Contains(eHead));
        EXPECT_THAT(row->_mapDefaultDisplay.At(eWeapon_l), ElementsAre(11, 12));
        EXPECT_THAT(*row->GetSortingOrders(eWeapon_l), ElementsAre(3, -1));
        EXPECT_THAT((std::vector{row->GetAttachShow(eWeapon_l, 0), row->GetAttachShow(eWeapon_l, 1),
                                 row->GetAttachShow(eWeapon_l, 5), row->GetAttachShow(eHead, 0)}),
                    ElementsAre(false, true, true, true));
        EXPECT_THAT((std::vector{row->GetAttachSyn(eWeapon_r, 0), row->GetAttachSyn(eWeapon_r, 1),
                                 row->GetAttachSyn(eWeapon_r, 5), row->GetAttachSyn(eHead, 0)}),
                    ElementsAre(true, false, true, false));
        EXPECT_EQ(tuple(row->_fBoundRadius, row->_vBoundCenter), tuple(1, Vec3{0, 1, 0}));
        EXPECT_EQ(tuple(row->_fPhysicBoundRadius, row->_vPhysicBoundMax), tuple(0.5f, Vec3{0.5f, 0.5f, 0.5f}));
        EXPECT_EQ(tuple(row->_strBody, row->_strHelmet, row->_strHand, row->_strLeg, row->_strShoes),
                  tuple("coat", "hat", "0", "boots", "0"));
        EXPECT_THAT(row->SuitIDs(), ElementsAre(21, 0, 0, 0, 0));
    }
    EXPECT_THAT(SlotsOf(text), ElementsAre(eWeapon_l, eWeapon_r, eClavicle_l, eEffect));
    EXPECT_THAT(SlotsOf(binary), ElementsAre(eWeapon_l, eWeapon_r, eEffect, eClavicle_l));
    EXPECT_THAT(text.GetResUsedByDisplay(), ElementsAre(100, 11, 12, 13, 14, 21));
    EXPECT_THAT(*copy.GetDisplayIDByResIDCSV(100), ElementsAre(7));
}

TEST_F(ObjectTablesTest, MalformedDisplayCellsKeepTheirDefaultsAndAReloadKeepsRowsInUse) {
    for (const char* box : {"", "1_2_3", "0_0_0_1_0_1", "0_0_0_1_x_1", "0_0_0_NaN_1_1"}) {
        EXPECT_EQ(LoadDisplay({{22, box}})._vBoundMax, (Vec3{0.5f, 0.5f, 0.5f})) << box;
    }
    const DisplayConfigCsv::Row kept = displays.GetDisplayCSV(7);
    const DISPLAYCONFIG& row = LoadDisplay({{11, "1_2#x_1_1|AID|SO"}});
    EXPECT_THAT(row._mapOffsets.At(eWeapon_l), ElementsAre(Vec3{}, Vec3{1, 1, 1}, Vec3{}));
    EXPECT_TRUE(row._mapDefaultDisplay.Empty());
    EXPECT_EQ(row._SortingOrderToString(eWeapon_l), "SO");
    EXPECT_EQ(kept->_sResName, "wolf");
    EXPECT_THAT(*displays.GetDisplayIDByResIDCSV(100), ElementsAre(7));
}

TEST_F(ObjectTablesTest, TheSettersOfADisplayRowPadItsListsAndRewriteItsBoxes) {
    Start();
    DISPLAYCONFIG row;
    row.SetAttachSyn(eBack, true, 3);
    EXPECT_THAT(row._mapDefaultSyn.At(eBack), ElementsAre(false, false, false, true));
    row.SetAttachShow(eBack, false, 1);
    EXPECT_THAT(row._mapDefaultShow.At(eBack), ElementsAre(true, false));

    const int32_t last = AnimationCsv::MaxAnimationNums();
    EXPECT_TRUE(row.SetSortingOrderByDir(last, {{eHead, 9}}));
    EXPECT_EQ(row._SortingOrderToString(eHead), "SO_0_0_0_0_0_9");
    EXPECT_FALSE(row.SetSortingOrderByDir(last + 1, {{eHead, 9}}));
    EXPECT_FALSE(row.SetSortingOrderByDir(-1, {{eHead, 9}}));

    row.SetVisibleSize({0, 1, 0}, {2, 2, 2});
    row.SetColliderSize({0, 0.5f, 0}, {3, 1, 1});
    EXPECT_EQ(row._strBoundingBox, "-1_0_-1_1_2_1_-1.5_0_-0.5_1.5_1_0.5");
    EXPECT_EQ(row._fPhysicBoundRadius, 1.5f);
    const std::vector flags = {false};
    EXPECT_EQ(DISPLAYCONFIG::toStringEx({4, 5}, &flags), "4_False_5_TRUE");
}

TEST_F(ObjectTablesTest, VirtualPointsNeedSevenFields) {
    VirtualPointCsv text, binary;
    LoadText(text, "issssss", {"3,0.1_1.5_0_0_90_0_3,0,1_2_3_4_5_6_4,1_2_3_4_5_6,1_2_x_4_5_6_1,0_0_1_0_0_0_2"});
    CopyAsBinary(text, binary);
    for (const VirtualPointCsv* table : {&text, &binary}) {
        const VIRTUALPOINT& points = *table->GetVirtualPoint(3);
        EXPECT_THAT(points.vValild, ElementsAre(true, false, true, false, false, true));
        EXPECT_THAT(points.vPositionEnable, ElementsAre(true, false, false, false, false, false));
        EXPECT_THAT(points.vRotationEnable, ElementsAre(true, false, false, false, false, true));
        EXPECT_EQ(points.GetOriginPosition(eClavicle_l), (Vec3{0.1f, 1.5f, 0}));
        EXPECT_EQ(points.GetOriginEuler(eClavicle_l), (Vec3{0, 90, 0}));
        EXPECT_TRUE(points.IsValid(eRide_link));
        EXPECT_FALSE(points.IsValid(eHead));
    }
    EXPECT_EQ(VIRTUALPOINT::Index2BoneName(6), eBody);
    EXPECT_TRUE(log.Contains("超出索引范围!!"));
}

TEST_F(ObjectTablesTest, AModelHasOneAnimationForEachColumnAfterTheThird) {
    Start();
    ObjectAnimationResidCsv text, binary;
    LoadText(text, "issii", {"5,,broken,301,302"});
    EXPECT_EQ(text.GetObjectAnimResIDCSV(5)->ToString(), "0_5;1_autocreate;2_0;3_301;4_302;5_0;6_0");

    text.ReCreateCSVTitle();
    EXPECT_THAT(text.GetEnglishName(), testing::HasSubstr("id,desc,error,stand,run,attack,missing"));
    CopyAsBinary(text, binary);
    EXPECT_THAT(binary.GetObjectAnimResIDCSV(5)->listID, ElementsAre(0, 301, 302, 0, 0, 0, 0));
}

TEST_F(ObjectTablesTest, TheNameTablesDifferInWhichDuplicateWins) {
    FloatStringCsv effects;
    LoadText(effects, "ss", {"hit,a", "heal,b", "crit,a"});
    EXPECT_EQ(effects.GetInfoByResName("a")->strEffectName, "crit");
    EXPECT_EQ(effects.GetInfoByResName("hit"), nullptr);

    const auto elements = CsvWrapperManager::Inst->GetCsv<Scene2DCsv>(eAllCSV::eScene2DInfo);
    LoadText(*elements, "si", {"tree,9"});
    LoadText(*elements, "si", {"tree,1", "tree,2", "rock,1"});
    EXPECT_EQ(Scene2DCsv::GetResourceIdByName("tree"), 1);
    EXPECT_EQ(Scene2DCsv::GetResourceNameById(1), "tree");
    EXPECT_EQ(Scene2DCsv::GetResourceNameById(9), "nullres");

    CutSceneCsv cuts;
    LoadText(cuts, "siff", {"intro,1,2,3", "Finale,2,0,0", "intro,3,4,5"});
    EXPECT_TRUE(log.Contains("CutSceneCsv._Load 重复的剧情名称 = intro"));
    EXPECT_EQ(cuts.GetResIdByName("INTRO"), 3);
    EXPECT_EQ(cuts.GetResIdByName("Finale"), 0);
    EXPECT_TRUE(log.Contains("CutSceneCSV.GetResIdByName invalid name = finale"));
    EXPECT_EQ(cuts.GetCutNameByResID(2), "Finale");
    EXPECT_EQ(cuts.GetCutNameByResID(4), "nullres");
}

TEST_F(ObjectTablesTest, LoadingAnimationStateEventsRegistersThem) {
    AnimationStateEventCsv events;
    LoadText(events, "iisiis", {"90,2,4_5,1,1,jump", "91,1,,0,0,land"});
    EXPECT_THAT(events.GetAniCSV(90)->listReleaseID, ElementsAre(4, 5));
    EXPECT_THAT(events.GetAniCSV(91)->listReleaseID, ElementsAre(0));
    EXPECT_TRUE(AEvent::IsVaildEvent(90));
    AEvent::Reset();
}

}  // namespace
}  // namespace LightQz
