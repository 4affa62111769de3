#include "objects/tables/Scene2DCsv.h"

#include "data/csv/CsvCells.h"
#include "data/csv/CsvWrapperManager.h"

namespace LightQz {

Scene2DCsv::Row Scene2DCsv::FindInfoByName(const std::string& strName) const {
    const auto found = m_byName.find(strName);
    return found != m_byName.end() ? found->second : nullptr;
}

Scene2DCsv::Row Scene2DCsv::FindInfoById(int32_t id) const {
    const auto found = m_byId.find(id);
    return found != m_byId.end() ? found->second : nullptr;
}

int32_t Scene2DCsv::GetResIdByName(const std::string& strName) const {
    const Row row = FindInfoByName(strName);
    return row != nullptr ? row->resId : 0;
}

std::string Scene2DCsv::GetResNameById(int32_t id) const {
    const Row row = FindInfoById(id);
    return row != nullptr ? row->resName : "nullres";
}

int32_t Scene2DCsv::GetResourceIdByName(const std::string& strName) {
    const auto table = CsvWrapperManager::Inst->GetCsv<Scene2DCsv>(eAllCSV::eScene2DInfo);
    return table != nullptr ? table->GetResIdByName(strName) : 0;
}

std::string Scene2DCsv::GetResourceNameById(int32_t id) {
    const auto table = CsvWrapperManager::Inst->GetCsv<Scene2DCsv>(eAllCSV::eScene2DInfo);
    return table != nullptr ? table->GetResNameById(id) : "nullres";
}

void Scene2DCsv::ClearCsv() {
    CsvWrapper::ClearCsv();
    m_byName.clear();
    m_byId.clear();
}

void Scene2DCsv::_Load() {
    for (CsvCells cell(*m_csv, CsvCells::Read); cell.NextRow();) {
        auto row = std::make_shared<SCENE2DINFOCSV>();
        cell(row->resName);
        cell(row->resId);
        m_byName.try_emplace(row->resName, row);
        m_byId.try_emplace(row->resId, row);
    }
}

}  // namespace LightQz
