#pragma once

#include <string>
#include <unordered_map>

#include "data/csv/CsvTable.h"

namespace LightQz {

/// One row of the floating-text table.
struct FLOATSTRING_STRUCT {
    std::string strEffectName;
    std::string strResName;  // the name of the clip in the floating-text animation resource
};

/// The table "floatstring": the clip that each floating-text effect plays. The floating-text manager registers it.
/// `Find` looks a row up by its effect name.
class FloatStringCsv : public CsvTable<&FLOATSTRING_STRUCT::strEffectName> {
public:
    /// Null for an unknown clip name.
    Row GetInfoByResName(const std::string& resName) const;

    void ClearCsv() override;

protected:
    void Columns(CsvCells& cell, FLOATSTRING_STRUCT& effect) override;
    void OnAdd(const Row& row) override { m_mapResNameCSV[row->strResName] = row; }

private:
    std::unordered_map<std::string, Row> m_mapResNameCSV;
};

}  // namespace LightQz
