#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

#include "data/csv/CsvTable.h"
#include "objects/tables/DISPLAYCONFIG.h"

namespace LightQz {

/// The table "displayconfig", which describes every display that the game can create.
class DisplayConfigCsv : public CsvTable<&DISPLAYCONFIG::_uID> {
public:
    /// Null for an unknown id.
    Row GetDisplayCSV(int32_t id) const { return Find(id); }
    /// Looks the display up in the table service's table. Null also if there is no such table.
    static Row FindDisplay(int32_t id);
    void AddDisplayCSV(Row row) { Add(std::move(row)); }
    void RemoveDisplayCSV(int32_t id) { Remove(id); }
    /// The ids of the displays whose body is that resource, or null.
    const std::vector<int32_t>* GetDisplayIDByResIDCSV(int32_t resId) const;

    // The bone cells are the columns from the first index up to, but not including, the second.
    static constexpr int32_t GetBeginIndex() { return 11; }
    static constexpr int32_t GetEndIndex() { return 22; }
    /// The node name of a bone column's slot, or "nullres" for another column.
    static std::string GetBoneName(int32_t column);

    void ClearCsv() override;

protected:
    void Columns(CsvCells& cell, DISPLAYCONFIG& row) override;
    void OnAdd(const Row& row) override { m_mapDisplay2ResID[row->_uResID].push_back(row->_uID); }

private:
    void BoneColumns(CsvCells& cell, DISPLAYCONFIG& row);

    std::unordered_map<int32_t, std::vector<int32_t>> m_mapDisplay2ResID;
};

}  // namespace LightQz
