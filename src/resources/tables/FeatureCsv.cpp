#include "resources/tables/FeatureCsv.h"

#include "kernel/core/LDebug.h"

namespace LightQz {

int32_t FeatureCsv::GetFeatureIdByName(const std::string& strname) const {
    if (const Row row = Find(strname)) {
        return row->iResId;
    }
    LDebug::Error("Feature表中找不到资源" + strname, "的信息，请使用动态配置刷表工具，或检查该资源是否正确");
    return 0;
}

void FeatureCsv::Columns(CsvCells& cell, FEATUREINFOCSV& feature) {
    cell(feature.strFeatureName, "ResName", "名字");
    cell(feature.iResId, "ResID", "ID");
}

}  // namespace LightQz
