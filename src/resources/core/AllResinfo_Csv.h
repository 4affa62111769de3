#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>

#include "data/csv/CsvWrapper.h"
#include "resources/core/ResInfo.h"

namespace LightQz {

/// The catalogue table "resinfo": one `ResInfo` for each resource id. `ResinfoResource` loads it. Tools also use it to
/// check and generate ids.
class AllResinfo_Csv : public CsvWrapper {
public:
    using Row = std::shared_ptr<ResInfo>;

    AllResinfo_Csv();

    /// If the new rows cannot be read, the table keeps the old ones.
    eCsvErrorInfo LoadStream(RuvoStream* stream) override;
    /// Replaces the rows by those of another table, which has loaded them on a worker.
    void TakeRows(AllResinfo_Csv& loaded);
    void ClearCsv() override;
    void ReCreateCSVTitle() override;

    /// Null for an unknown id.
    Row GetResInfo(int32_t nResID) const;
    /// "nullres" for an unknown id.
    std::string GetNameById(int32_t uID) const;
    // Lookups by name are meant for development mode; outside it they log an error.
    /// 0 for an unknown name.
    int32_t GetIdByName(const std::string& name) const;
    Row GetResInfoByName(const std::string& name) const { return GetResInfo(GetIdByName(name)); }

    /// Replaces the rows that have the same name or the same id.
    void AddRes(const Row& row);
    /// Adds the row unless its name or its id is taken.
    void AddExrIfNoPng(const Row& row);
    void RemoveRes(const ResInfo& row);

    /// Whether the id lies in the range of its type. Ids below 1000 are accepted for every type.
    static bool CheckIdInCorrectRange(eResType res, int32_t id);
    // Both return 0 for a type that has no ids of its own.
    /// The first id of the type that no row uses.
    int32_t GenResID(eResType type) const;
    /// The id after the one that this operation returned last, whether or not a row uses it.
    int32_t EditorGenResID(eResType type);

    std::unordered_map<int32_t, Row> m_mapResinfo;

protected:
    void _Load() override;

private:
    void AddBinaryRow(const Row& row);
    void AddTextRow(const Row& row);
    void AddToBothMaps(const Row& row);

    /// By `m_OrgName`. A load fills it only in debug mode (binary tables) or development mode (text tables).
    std::unordered_map<std::string, Row> m_mapNameResInfo;
    std::unordered_map<int32_t, int32_t> m_EditorMapResinfo;  // The last generated id for each id base.
};

}  // namespace LightQz
