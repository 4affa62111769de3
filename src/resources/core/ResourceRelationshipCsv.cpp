#include "resources/core/ResourceRelationshipCsv.h"

#include <algorithm>
#include <unordered_set>

#include "data/csv/CsvCells.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/StringProxy.h"

namespace LightQz {
namespace {

/// What one column of the relation table holds.
struct RelationCell {
    RESOURCERELATIONSHIP::Column column;
    bool isNames;
};

/// The columns that follow the owner's id, in their stored order.
constexpr RelationCell kRelationCells[] = {
    {RESOURCERELATIONSHIP::Mesh, false},        {RESOURCERELATIONSHIP::Bone, false},
    {RESOURCERELATIONSHIP::Material, false},    {RESOURCERELATIONSHIP::Tex, false},
    {RESOURCERELATIONSHIP::Mesh, true},         {RESOURCERELATIONSHIP::Bone, true},
    {RESOURCERELATIONSHIP::Material, true},     {RESOURCERELATIONSHIP::Tex, true},
    {RESOURCERELATIONSHIP::Sound, false},       {RESOURCERELATIONSHIP::Sound, true},
    {RESOURCERELATIONSHIP::CombineData, false}, {RESOURCERELATIONSHIP::CombineData, true},
    {RESOURCERELATIONSHIP::Atlas, false},       {RESOURCERELATIONSHIP::Atlas, true},
    {RESOURCERELATIONSHIP::Templates, false},   {RESOURCERELATIONSHIP::Templates, true},
};

template <class T>
void KeepFirstOccurrences(std::vector<T>& list) {
    std::unordered_set<T> seen;
    std::erase_if(list, [&seen](const T& value) { return !seen.insert(value).second; });
}

}  // namespace

int32_t RESOURCERELATIONSHIP::CheckID(std::string_view name) {
    const auto found = std::ranges::find(s_col, name);
    return found != s_col.end() ? static_cast<int32_t>(found - s_col.begin()) : -1;
}

void RESOURCERELATIONSHIP::SetIdColData(int32_t colID, std::string_view colData) {
    if (colData.empty()) {
        return;
    }
    for (const std::string& piece : StringProxy::Split(colData, '_')) {
        ResRelations.at(colID).push_back(StringProxy::String2Int(piece));
    }
}

std::string RESOURCERELATIONSHIP::GetIdColData(int32_t colID) const {
    std::string cell;
    for (const int32_t id : ResRelations.at(colID)) {
        cell.append(cell.empty() ? "" : "_").append(std::to_string(id));
    }
    return cell;
}

void RESOURCERELATIONSHIP::SetNameColData(const std::string& colName, std::string_view colData) {
    if (colName.empty() || colData.empty()) {
        return;
    }
    for (std::string& piece : StringProxy::Split(colData, ';')) {
        ResNameRelations[colName].push_back(std::move(piece));
    }
}

std::string RESOURCERELATIONSHIP::GetNameColData(const std::string& colName) const {
    std::string cell;
    if (const auto found = ResNameRelations.find(colName); found != ResNameRelations.end()) {
        for (const std::string& name : found->second) {
            cell.append(&name == found->second.data() ? "" : ";").append(name);
        }
    }
    return cell;
}

void RESOURCERELATIONSHIP::Dedup() {
    for (std::vector<int32_t>& ids : ResRelations) {
        KeepFirstOccurrences(ids);
    }
    for (auto& [key, names] : ResNameRelations) {
        KeepFirstOccurrences(names);
    }
}

void ResourceRelationshipCsv::ClearCsv() {
    CsvWrapper::ClearCsv();
    m_mapResRelationship.clear();
    m_mapResDependResID.clear();
}

void ResourceRelationshipCsv::_Load() {
    const bool withNames = !m_csv->IsBytes() && GlobalConfig::UseDevelop();
    CsvCells cells(*m_csv, CsvCells::Read);
    while (cells.NextRow()) {
        auto record = std::make_shared<RESOURCERELATIONSHIP>();
        cells(record->m_perfResId);
        for (const auto [column, isNames] : kRelationCells) {
            std::string cell;
            cells(cell);
            if (!isNames) {
                record->SetIdColData(column, cell);
            } else if (withNames) {
                record->SetNameColData(RESOURCERELATIONSHIP::NameKey(column), cell);
            }
        }
        if (const int32_t owner = record->m_perfResId; owner != 0) {
            m_mapResRelationship[owner] = std::move(record);
        }
    }
    if (m_csv->IsBytes() || GlobalConfig::s_bOpenFastCsvRead) {
        for (const auto& [owner, record] : m_mapResRelationship) {
            _CacheResIdRelease(*record);
        }
    }
}

void ResourceRelationshipCsv::_CacheResIdRelease(const RESOURCERELATIONSHIP& record) {
    std::vector<int32_t> all;
    for (const std::vector<int32_t>& ids : record.ResRelations) {
        all.insert(all.end(), ids.begin(), ids.end());
    }
    if (!all.empty()) {
        m_mapResDependResID[record.m_perfResId] = std::move(all);
    }
}

std::shared_ptr<RESOURCERELATIONSHIP> ResourceRelationshipCsv::GetRelationship(int32_t uID) const {
    const auto found = m_mapResRelationship.find(uID);
    return found != m_mapResRelationship.end() ? found->second : nullptr;
}

std::vector<int32_t> ResourceRelationshipCsv::GetNeedResource(int32_t uResID) const {
    if (const auto found = m_mapResDependResID.find(uResID); found != m_mapResDependResID.end()) {
        return found->second;
    }
    LDebug::Warning(std::to_string(uResID), "资源没有引用其他资源但刷表了，需要将其删除", {}, 2);
    return {};
}

}  // namespace LightQz
