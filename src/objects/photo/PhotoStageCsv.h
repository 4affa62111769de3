#pragma once

#include <vector>

#include "data/csv/CsvWrapper.h"
#include "objects/photo/PhotoStageData.h"

namespace LightQz {

/// The table "photostage". A stage is found by the position of its row, not by the id in its first column.
class PhotoStageCsv final : public CsvWrapper {
public:
    PhotoStageCsv() { m_bOnlyLoadCsv = false; }

    /// Null for a position outside the table.
    const PhotoStageData* Find(int32_t row) const;
    void ClearCsv() override;

protected:
    void _Load() override;

private:
    std::vector<PhotoStageData> m_rows;
};

}  // namespace LightQz
