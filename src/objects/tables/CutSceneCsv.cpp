/*
 * Resolves cut scenes in both directions: the base table finds a row by name, and mapResID2Csv
 * finds it by resource id. OnAdd fills that second index, where a later row with the same id
 * replaces the earlier one.
 */
#include "objects/tables/CutSceneCsv.h"

#include "kernel/core/LDebug.h"
#include "runtime/core/Log.h"
#include "runtime/core/Text.h"

namespace LightQz {

int32_t CutSceneCsv::GetResIdByName(const std::string& name) const {
    if (name.empty()) {
        LDebug::Error("CutSceneCSV.GetResIdByName empty name");
        return 0;
    }
    // Only the argument is lowered, so a row is found here only if the table spells its name in
    // lower case.
    const std::string key = runtime::text::ToLower(name);
    if (const Row row = Find(key)) {
        return row->resID;
    }
    LDebug::Error("CutSceneCSV.GetResIdByName invalid name = " + key);
    return 0;
}

std::string CutSceneCsv::GetCutNameByResID(int32_t id) const {
    const auto found = mapResID2Csv.find(id);
    if (found == mapResID2Csv.end()) {
        LDebug::Warning("CutSceneCSV.GetCutNameByResID invalid resID = ", id, {}, 2);
        return "nullres";
    }
    return found->second->cutSceneName;
}

void CutSceneCsv::ClearCsv() {
    CsvTable::ClearCsv();
    mapResID2Csv.clear();
}

void CutSceneCsv::Columns(CsvCells& cell, CUTSCENEINFO& cut) {
    cell(cut.cutSceneName, "CutScene_Name", "名字");
    cell(cut.resID, "ResID", "ID");
    cell(cut.totalResSize, "TotalResSize", "资源大小");
    cell(cut.totalTime, "TotalTime", "时长");
    // The row being read must not be in the table yet, or it would report itself. A duplicate is
    // only logged.
    if (cell.Reading() && Contains(cut.cutSceneName)) {
        runtime::Log::Error("CutSceneCsv._Load 重复的剧情名称 = " + cut.cutSceneName);
    }
}

}  // namespace LightQz
