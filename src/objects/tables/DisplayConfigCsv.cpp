/*
 * Maps the columns of the display table to DISPLAYCONFIG rows, for reading and for writing.
 * Columns visits the cells in table order; BoneColumns and SuitColumn handle cells that pack
 * several values, and after reading, the row derives its boxes from the text. An index filled by
 * OnAdd leads from a body resource to the displays that use it, and ClearCsv empties it with the
 * table.
 */
#include "objects/tables/DisplayConfigCsv.h"

#include <array>

#include "data/csv/CsvWrapperManager.h"
#include "kernel/config/GlobalConfig.h"
#include "runtime/core/Text.h"

namespace LightQz {

namespace {

struct BoneColumn {
    eBoneName bone;
    const char* title;
};

constexpr std::size_t kBoneColumnCount = DisplayConfigCsv::GetEndIndex() - DisplayConfigCsv::GetBeginIndex();
// Entry i describes column i + GetBeginIndex(), so 11 is the left weapon and 18 the first effect.
// The order here must follow the table's columns.
constexpr std::array<BoneColumn, kBoneColumnCount> kBoneColumns = {{
    {eBoneName::eWeapon_l, "Weapon_l"},
    {eBoneName::eWeapon_r, "Weapon_r"},
    {eBoneName::eHead, "head"},
    {eBoneName::eClavicle_l, "up"},
    {eBoneName::eClavicle_r, "middle"},
    {eBoneName::eBuff, "bottom"},
    {eBoneName::eBack, "back"},
    {eBoneName::eEffect, "effect"},
    {eBoneName::eEffect1, "effect1"},
    {eBoneName::eEffect2, "effect2"},
    {eBoneName::eEffect3, "effect3"},
}};

// The order in which the bone columns are parsed is the order in which a display creates its default attachments.
using BoneOrder = std::array<int32_t, kBoneColumnCount>;
constexpr BoneOrder kTextBoneOrder = {11, 12, 13, 14, 15, 16, 17, 18, 19, 20, 21};
// The effect columns 18 to 21 come before 14 to 17 here.
constexpr BoneOrder kBinaryBoneOrder = {11, 12, 13, 18, 19, 20, 21, 14, 15, 16, 17};
// Like the binary order, but with the right weapon before the left one.
constexpr BoneOrder kDevelopBoneOrder = {12, 11, 13, 18, 19, 20, 21, 14, 15, 16, 17};

// A suit cell is "name|id".
void SuitColumn(CsvCells& cell, std::string& name, int32_t& id, const char* title) {
    // When writing, this is the cell's content; when reading, it is only a starting value that the
    // cell call may replace.
    std::string text = cell.Reading() || name.empty() ? "0" : name + "|" + std::to_string(id);
    cell(text, title, title);
    if (cell.Reading()) {
        const std::vector<std::string> parts = runtime::text::Split(text, "|");
        name = parts[0].empty() ? "0" : parts[0];
        // "abc|12" gives the name "abc" and id 12, and "abc" alone gives id 0. A name of "0"
        // forces id 0, whatever follows it.
        id = name != "0" && parts.size() > 1 ? CsvEx::TextToInt(parts[1]) : 0;
    }
}

}  // namespace

DisplayConfigCsv::Row DisplayConfigCsv::FindDisplay(int32_t id) {
    const auto table = CsvWrapperManager::Inst->GetCsv<DisplayConfigCsv>(eAllCSV::eDisplay);
    return table != nullptr ? table->GetDisplayCSV(id) : nullptr;
}

const std::vector<int32_t>* DisplayConfigCsv::GetDisplayIDByResIDCSV(int32_t resId) const {
    const auto found = m_mapDisplay2ResID.find(resId);
    // The pointer leads into the index itself, so it must not be kept across ClearCsv.
    return found != m_mapDisplay2ResID.end() ? &found->second : nullptr;
}

std::string DisplayConfigCsv::GetBoneName(int32_t column) {
    if (column < GetBeginIndex() || column >= GetEndIndex()) {
        return "nullres";
    }
    return std::string(BoneName::GetBoneName(kBoneColumns[column - GetBeginIndex()].bone));
}

void DisplayConfigCsv::ClearCsv() {
    CsvTable::ClearCsv();
    m_mapDisplay2ResID.clear();
}

void DisplayConfigCsv::Columns(CsvCells& cell, DISPLAYCONFIG& row) {
    cell(row._uID, "ID", "ID");
    cell(row._uResID, "ResID", "资源ID");
    cell(row._strInfo, "Remarks", "备注");
    cell(row._strClass, "Class", "分类");
    cell(row._fSize, "Size", "大小");
    cell(row._fR, "Radius", "半径");
    cell(row._fOffHeight, "offheight", "高度偏移");
    cell(row._fNameHeight, "nameheight", "名字高度");
    cell(row._bNeedShadow, "needshadow", "阴影");
    cell(row._nAnimTree, "AnimTree", "动画树");
    cell(row._nLightType, "UseLight", "灯光");
    // Eleven cells come before this call, which puts the bone cells at indexes 11 to 21. A column
    // added above would shift them and require new begin and end indexes.
    BoneColumns(cell, row);
    cell(row._strBoundingBox, "BoundingBox", "包围盒");
    cell(row._uBodyMaterial, "Material", "材质");
    cell(row._sResName, "ResName", "资源名");
    SuitColumn(cell, row._strBody, row._idxBody, "body");
    SuitColumn(cell, row._strHelmet, row._idxHelmet, "helmet");
    SuitColumn(cell, row._strHand, row._idxHand, "hand");
    SuitColumn(cell, row._strLeg, row._idxLeg, "leg");
    SuitColumn(cell, row._strShoes, row._idxShoes, "shoes");
    cell(row._fShadowSize, "ShadowSize", "阴影大小");
    if (!cell.Reading()) {
        return;
    }
    // This needs the bounding box text, so it has to follow the cell calls.
    row.UpdateBoundingBox();
    // Rows from a binary table keep remarks and class only in debug mode, so game logic must not
    // depend on them.
    if (m_csv->IsBytes() && !GlobalConfig::UseDebug()) {
        row._strInfo = row._strClass = std::string();
    }
}

void DisplayConfigCsv::BoneColumns(CsvCells& cell, DISPLAYCONFIG& row) {
    std::array<std::string, kBoneColumnCount> texts;
    // All bone cells are visited in column order first and parsed afterwards, because the parsing
    // order below differs from the column order.
    for (std::size_t i = 0; i < texts.size(); ++i) {
        texts[i] = row.BoneCellToString(kBoneColumns[i].bone);
        cell(texts[i], kBoneColumns[i].title, kBoneColumns[i].title);
    }
    if (!cell.Reading()) {
        return;
    }
    const bool develop = GlobalConfig::UseDevelop() || GlobalConfig::s_EngineMode == 2;
    // Development mode takes precedence over the table's format. Column 18, for example, uses
    // entry 7 of both arrays.
    for (const int32_t column : develop ? kDevelopBoneOrder : m_csv->IsBytes() ? kBinaryBoneOrder : kTextBoneOrder) {
        row.MakeShow(kBoneColumns[column - GetBeginIndex()].bone, texts[column - GetBeginIndex()]);
    }
}

}  // namespace LightQz
