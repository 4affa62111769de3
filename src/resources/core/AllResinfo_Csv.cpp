/*
 * Keeps the catalogue of resources, loaded from a text or binary table, and hands out ids for new
 * ones. Loading builds fresh maps and puts the former ones back if it fails. Rows are shared
 * between a map by id, which serves the lookups, and a map by name, which is filled completely
 * only in some modes. Code that adds or removes rows later has to keep the two maps in step. Ids
 * are divided into ranges by resource type, and both the range check and the generators rely on
 * the same table.
 */
#include "resources/core/AllResinfo_Csv.h"

#include <limits>
#include <utility>

#include "data/csv/CsvCells.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/EngineErrors.h"
#include "kernel/core/LDebug.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"

namespace LightQz {
namespace {

// The index counts from zero in the order of CatalogueColumns, where the digest is the eighth
// column. Inserting a column before it means changing this number too.
constexpr int32_t kCatalogueMD5Column = 7;

/// Passes the columns of the catalogue to `cell`, in their stored order.
void CatalogueColumns(CsvCells& cell, ResInfo& row, std::string& typeName) {
    // The titles and the reading of rows both go through this list, so they cannot drift apart.
    // Moving a line changes the format, and existing tables would no longer fit.
    cell(row.m_ResID, "ResID", "ID");
    cell(row.m_OrgName, "ResName", "文件");
    cell(row.m_Size, "Size", "大小");
    cell(row.m_Version, "version", "版本只会增加");
    cell(row.m_Url, "url", "路径");
    cell(typeName, "type", "类型（只能是如下几种 model tex bone effect sceneCfg csvList resinfo model）");
    cell(row.m_ResExr, "resexr", "资源信息扩展");
    cell(row.m_MD5, "MD5", "资源码");
    cell(row.m_ExtString, "ExtString", "扩展字符串");
}

/// The ids of one resource type. New ids are generated above `base`; `count` ids from `base` on are valid.
struct ResIdRange {
    int32_t base = 0;
    int32_t count = 0;
};

// Types that share a case share their ids, such as eTex and eUITex. A type without a case gets
// base 0, which the generators take to mean that no id can be given.
ResIdRange IdRangeOf(eResType type) {
    using enum eResType;
    switch (type) {
        case eTex:
        case eUITex: return {GlobalConfig::s_TexResBeing, 10000000};
        case eBone: return {GlobalConfig::s_BoneResBeing, 5000000};
        case eEffect: return {GlobalConfig::s_EffectResBeing, 5000000};
        case eModel: return {GlobalConfig::s_ModelResBeing, 10000000};
        case eSceneCfg: return {GlobalConfig::s_SceneCfgResBeing, 2500000};
        case eShader:
        case eMaterial: return {GlobalConfig::s_MaterialResBeing, 10000000};
        case eSprite2D: return {GlobalConfig::s_Sprite2DBeing, 5000000};
        case eAnim: return {GlobalConfig::s_AnimResBeing, 10000000};
        case eUVAnim: return {GlobalConfig::s_UVAnimResBeing, 1000000};
        case eTerrain: return {GlobalConfig::s_TerrainResBeing, 5000000};
        case eMerger: return {GlobalConfig::s_MergerBeing, 5000000};
        case eWgtResource: return {GlobalConfig::s_WgtResBeing, 5000000};
        case eMesh: return {GlobalConfig::s_MeshBeing, 10000000};
        case eSound: return {GlobalConfig::s_SoundResBeing, 5000000};
        // The largest count makes the range open-ended.
        case eCutScene: return {GlobalConfig::s_CutSceneResBeing, std::numeric_limits<int32_t>::max()};
        case eEnvironment: return {GlobalConfig::s_EnvironmentResBeing, 2500000};
        case eUIAtlas: return {GlobalConfig::s_UIAtlasResBeing, 5000000};
        case eUIFont: return {GlobalConfig::s_UIFontResBeing, 5000000};
        case eSprite: return {GlobalConfig::s_SpriteResBeing, 1000000};
        case eSkeletonModel2D: return {GlobalConfig::s_Skeleton2DResBeing, 4000000};
        // With a count of 0, no id from the base on passes CheckIdInCorrectRange; only the ids
        // below s_GameResBeing do.
        case eFont: return {GlobalConfig::s_FontResBeing, 0};
        case eCustom: return {GlobalConfig::s_CustomResBeing, 0};
        case eVideo: return {GlobalConfig::s_VideoResBeing, 0};
        default: return {};
    }
}

}  // namespace

AllResinfo_Csv::AllResinfo_Csv() {
    m_bOnlyLoadCsv = false;
    if (!GlobalConfig::s_IsMiniClient) {
        // The full client skips the digest column when reading, whereas the mini client reads it
        // like the others.
        m_mapSkipStrPool = {kCatalogueMD5Column};
    }
}

void AllResinfo_Csv::ReCreateCSVTitle() {
    CsvTitles titles;
    CsvCells cells(titles);
    // The row and the type name are only placeholders: the cells collect the titles and types of
    // the columns and need something to bind to.
    ResInfo row;
    std::string typeName;
    CatalogueColumns(cells, row, typeName);
    SetTitle(std::move(titles.chineseNames), std::move(titles.englishNames), std::move(titles.types));
}

void AllResinfo_Csv::ClearCsv() {
    CsvWrapper::ClearCsv();
    m_mapResinfo.clear();
    m_mapNameResInfo.clear();
    m_EditorMapResinfo.clear();
}

// Loading.

eCsvErrorInfo AllResinfo_Csv::LoadStream(RuvoStream* stream) {
    // These cases are left to the base class before the maps are touched, so the present rows
    // stay.
    if (m_bLoaded || stream == nullptr) {
        return CsvWrapper::LoadStream(stream);
    }
    if (m_csv == nullptr) {
        m_csv = std::make_unique<CsvEx>();
    }
    // The light repair needs the digests: it checks no row without one, and they are part of the origin's file names.
    m_csv->KeepSkippedText();
    // The maps are emptied so that _Load does not take the former rows for duplicates. The old
    // contents are held here until the outcome is known.
    auto oldRows = std::exchange(m_mapResinfo, {});
    auto oldNames = std::exchange(m_mapNameResInfo, {});
    const auto restore = [&] {
        m_mapResinfo = std::move(oldRows);
        m_mapNameResInfo = std::move(oldNames);
        // A failed load must not count as loaded, or the test at the top would turn away the next
        // attempt.
        m_bLoaded = false;
    };
    try {
        // The counter belongs to the stream and may already be above zero, so only a rise during
        // this load counts. It reveals a table that ended early although parsing reported no
        // error.
        const uint32_t shortReads = stream->ShortReads();
        const eCsvErrorInfo result = CsvWrapper::LoadStream(stream);
        if (result != eCsvErrorInfo::eNone) {
            restore();
        } else if (stream->ShortReads() != shortReads) {
            // The handler below catches this too, so the former rows are restored before the
            // caller sees the exception.
            throw OutOfRanceError("The catalogue table is cut short: ");
        }
        return result;
    } catch (...) {
        restore();
        throw;
    }
}

// Replaces the rows with those of another table without parsing again. The other table gives up
// its maps, while the counters of EditorGenResID stay as they are here.
void AllResinfo_Csv::TakeRows(AllResinfo_Csv& loaded) {
    m_mapResinfo = std::move(loaded.m_mapResinfo);
    m_mapNameResInfo = std::move(loaded.m_mapNameResInfo);
    m_loadedRows = loaded.m_loadedRows;
    m_bLoaded = true;
}

void AllResinfo_Csv::_Load() {
    const double start = runtime::Time::Real();
    const bool binary = m_csv->IsBytes();
    if (binary) {
        LDebug::Warning("Resinfo表暂时还添加name的字典，之后发布版本要去掉");
    }
    CsvCells cells(*m_csv, CsvCells::Read);
    m_mapResinfo.reserve(static_cast<std::size_t>(cells.RowCount()));
    while (cells.NextRow()) {
        const auto row = std::make_shared<ResInfo>();
        std::string typeName;
        CatalogueColumns(cells, *row, typeName);
        if (!binary) {
            // This has to precede the test for "ui/" below: in a text table, "UI/Icon.png" becomes
            // "ui/icon.png" and the texture counts as eUITex. A binary table's path is compared as
            // it is stored.
            row->m_Url = runtime::text::ToLower(row->m_Url);
        }
        row->Setname(!binary && GlobalConfig::UseDevelop() ? runtime::text::ToLower(row->m_OrgName) : row->m_OrgName);
        row->m_Type = ResType::String2Type(typeName, false);
        if (row->m_Type == eResType::eTex && row->m_Url.starts_with("ui/")) {
            row->m_Type = eResType::eUITex;
        }
        if (binary) {
            AddBinaryRow(row);
        } else {
            AddTextRow(row);
        }
    }
    LDebug::Error("AllResInfo_Csv_load:", runtime::ToText(static_cast<float>(runtime::Time::Real() - start)));
}

// If an id occurs twice, the later row replaces the earlier one. The name map is filled only in
// debug mode, so lookups by name cannot be relied on after a binary load.
void AllResinfo_Csv::AddBinaryRow(const Row& row) {
    if (row->m_Type == eResType::eUnDefine) {
        LDebug::Error("不支持的资源：" + std::to_string(row->m_ResID) + "--", row->m_OrgName);
        return;
    }
    // The full path is cached now, while the row still counts as part of the package, so that it stays a local path.
    if (!row->GetFullPath().empty()) {
        row->GetWritablePath();
    }
    if (GlobalConfig::UseDebug()) {
        m_mapNameResInfo[row->m_OrgName] = row;
    }
    m_mapResinfo[row->m_ResID] = row;
}

// Outside development only the id map is filled, and a later row replaces an earlier one with the
// same id. In development duplicates are reported, and a repeated name is tested before a repeated
// id.
void AllResinfo_Csv::AddTextRow(const Row& row) {
    if (row->m_Type == eResType::eUnDefine) {
        return;
    }
    if (!GlobalConfig::UseDevelop()) {
        m_mapResinfo[row->m_ResID] = row;
        return;
    }
    const std::string id = std::to_string(row->m_ResID);
    if (m_mapNameResInfo.contains(row->m_OrgName)) {
        LDebug::Error("读取到一个重名资源(" + row->m_OrgName + ") 新id(" + id + "), 抛弃新id");
    } else if (const Row old = GetResInfo(row->m_ResID)) {
        // The former row keeps the id as long as its name is registered. After id 5 with name "a",
        // a row with id 5 and name "b" is dropped.
        const bool keepOld = m_mapNameResInfo.contains(old->m_OrgName);
        if (!keepOld) {
            m_mapResinfo[row->m_ResID] = row;
        }
        LDebug::Error(
            "读取到一个重复资源Id(" + id + ") 原资源名(" + old->m_OrgName + ") 新资源名(" + row->m_OrgName + "),",
            keepOld ? "新资源在表中有一个重名资源，抛弃新资源信息" : "新资源在表中没有重名资源，抛弃旧资源信息");
    } else {
        AddToBothMaps(row);
    }
}

// Lookups.

AllResinfo_Csv::Row AllResinfo_Csv::GetResInfo(int32_t nResID) const {
    const auto found = m_mapResinfo.find(nResID);
    return found != m_mapResinfo.end() ? found->second : nullptr;
}

std::string AllResinfo_Csv::GetNameById(int32_t uID) const {
    const Row row = GetResInfo(uID);
    // An unknown id gives this text rather than an empty string, so callers have to compare with
    // it.
    return row != nullptr ? row->m_OrgName : "nullres";
}

int32_t AllResinfo_Csv::GetIdByName(const std::string& name) const {
    if (!GlobalConfig::UseDevelop()) {
        // The message does not stop the lookup. After a text load outside development the name map
        // holds no loaded rows, so their names give 0, the same result as for an unknown name.
        LDebug::Error("GetIdByName is forbidden when UseDevelop is false !!!");
    }
    const auto found = m_mapNameResInfo.find(name);
    return found != m_mapNameResInfo.end() ? found->second->m_ResID : 0;
}

// Adding and removing rows.

void AllResinfo_Csv::AddToBothMaps(const Row& row) {
    m_mapResinfo[row->m_ResID] = row;
    m_mapNameResInfo[row->m_OrgName] = row;
}

void AllResinfo_Csv::AddRes(const Row& row) {
    if (row == nullptr) {
        LDebug::Error("nani!!");
        return;
    }
    // The old row is passed by value on purpose: the copy keeps it alive while RemoveRes erases
    // the map entries that held it.
    const auto replace = [this](const Row old, const std::string& message) {
        RemoveRes(*old);
        if (GlobalConfig::s_EngineMode != 1) {
            LDebug::Error(message);
        }
    };
    if (const auto sameName = m_mapNameResInfo.find(row->m_OrgName); sameName != m_mapNameResInfo.end()) {
        replace(sameName->second, "添加了重名资源" + row->m_OrgName);
    }
    // This lookup must follow the removal above. If one row has both the name and the id, it is
    // already gone and is reported once. If 5 "a" and 6 "b" exist, adding 5 "b" removes both.
    if (const Row sameId = GetResInfo(row->m_ResID)) {
        replace(sameId, "添加了重复的id" + row->m_OrgName + " " + std::to_string(row->m_ResID));
    }
    AddToBothMaps(row);
}

// Unlike AddRes, this lets existing rows win: a row whose name or id is already taken is dropped
// without a message.
void AllResinfo_Csv::AddExrIfNoPng(const Row& row) {
    if (row == nullptr) {
        LDebug::Error("nani!!");
    } else if (!m_mapNameResInfo.contains(row->m_OrgName) && !m_mapResinfo.contains(row->m_ResID)) {
        AddToBothMaps(row);
    }
}

void AllResinfo_Csv::RemoveRes(const ResInfo& row) {
    const std::string name = row.m_OrgName;  // The first erase may free the row.
    // The id is passed as a copy for the same reason, since erase would otherwise hold a reference
    // into the row it may free.
    m_mapResinfo.erase(int32_t{row.m_ResID});
    m_mapNameResInfo.erase(name);
}

// Ids.

bool AllResinfo_Csv::CheckIdInCorrectRange(eResType res, int32_t id) {
    const ResIdRange range = IdRangeOf(res);
    // Ids below s_GameResBeing are valid for every type. The subtraction avoids the overflow that
    // base plus count would cause for eCutScene. With base 1000 and count 10, the ids 1000 to 1009
    // would pass.
    return id < GlobalConfig::s_GameResBeing || (id >= range.base && id - range.base < range.count);
}

// Finds the lowest free id above the base: if base + 1 and base + 2 are taken, it returns base +
// 3. The id is not reserved, so a second call returns the same one until a row with it is added.
// The range's count is not consulted.
int32_t AllResinfo_Csv::GenResID(eResType type) const {
    const int32_t base = IdRangeOf(type).base;
    if (base == 0 || type == eResType::eCustom) {
        return 0;
    }
    int32_t id = base + 1;
    while (m_mapResinfo.contains(id)) {
        ++id;
    }
    return id;
}

int32_t AllResinfo_Csv::EditorGenResID(eResType type) {
    const int32_t base = IdRangeOf(type).base;
    // Each base has a counter that starts at the base and is raised before use, so the first calls
    // give base + 1 and base + 2, even if no row is added. Types with a common base share the
    // counter. Loaded rows are not looked at, and ClearCsv starts the counting again.
    return base != 0 ? ++m_EditorMapResinfo.try_emplace(base, base).first->second : 0;
}

}  // namespace LightQz
