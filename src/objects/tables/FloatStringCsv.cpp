/*
 * Finds floating-text rows by clip name through a second index beside the table's own. If several
 * effects share a clip, the index keeps the row added last.
 */
#include "objects/tables/FloatStringCsv.h"

namespace LightQz {

FloatStringCsv::Row FloatStringCsv::GetInfoByResName(const std::string& resName) const {
    const auto found = m_mapResNameCSV.find(resName);
    return found != m_mapResNameCSV.end() ? found->second : nullptr;
}

void FloatStringCsv::ClearCsv() {
    CsvTable::ClearCsv();
    m_mapResNameCSV.clear();
}

void FloatStringCsv::Columns(CsvCells& cell, FLOATSTRING_STRUCT& effect) {
    cell(effect.strEffectName, "strEffectName", "效果名");
    cell(effect.strResName, "strResName", "资源名");
}

}  // namespace LightQz
