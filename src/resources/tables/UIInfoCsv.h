#pragma once

#include <cstdint>
#include <string>

#include "data/csv/CsvTable.h"

namespace LightQz {

/// One row of the UI table.
struct UIINFO_STRUCT {
    std::string strUIName;
    int32_t iResId = 0;
};

/// The table "uiinfo": the resource id that each UI name stands for. The UI object service registers and uses it.
/// Loading stores the names in lower case, and lookups compare exactly.
class UIInfoCsv : public CsvTable<&UIINFO_STRUCT::strUIName> {
public:
    /// Null for an unknown name.
    Row GetUICSV(const std::string& uiName) const { return Find(uiName); }
    /// Stores the row under its name as it is.
    void AddUICSV(Row info) { Add(std::move(info)); }
    void RemoveUICSV(const std::string& uiName) { Remove(uiName); }

protected:
    void Columns(CsvCells& cell, UIINFO_STRUCT& info) override;
};

}  // namespace LightQz
