#pragma once

#include <cstdint>
#include <string>

#include "data/csv/CsvTable.h"

namespace LightQz {

/// One row of the feature table.
struct FEATUREINFOCSV {
    std::string strFeatureName;
    int32_t iResId = 0;
};

/// The table "featureinfo": the resource id that each feature name stands for. The object registry registers it, and
/// the resource service looks attachment names up in it.
class FeatureCsv : public CsvTable<&FEATUREINFOCSV::strFeatureName> {
public:
    /// Logs an error and returns 0 for an unknown name.
    int32_t GetFeatureIdByName(const std::string& strname) const;

protected:
    void Columns(CsvCells& cell, FEATUREINFOCSV& feature) override;
};

}  // namespace LightQz
