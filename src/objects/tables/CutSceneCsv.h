#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>

#include "data/csv/CsvTable.h"

namespace LightQz {

/// One row of the cut-scene table.
struct CUTSCENEINFO {
    std::string cutSceneName;
    int32_t resID = 0;       // of the timeline
    float totalResSize = 0;  // of all resources that the cut scene needs
    float totalTime = 0;
};

/// The table "cutsceneinfo", in which the cut-scene service looks up timelines. `Find` takes a name exactly as it is
/// written in the table.
class CutSceneCsv : public CsvTable<&CUTSCENEINFO::cutSceneName> {
public:
    /// Looks the name up in lower case. Logs an error and returns 0 if it is empty or unknown.
    int32_t GetResIdByName(const std::string& name) const;
    /// Logs a warning and returns "nullres" for an unknown id.
    std::string GetCutNameByResID(int32_t id) const;

    void ClearCsv() override;

protected:
    void Columns(CsvCells& cell, CUTSCENEINFO& cut) override;
    void OnAdd(const Row& row) override { mapResID2Csv[row->resID] = row; }

private:
    std::unordered_map<int32_t, Row> mapResID2Csv;
};

}  // namespace LightQz
