/*
 * Parses each table row into a PhotoStageData and finds rows by position. Pointers from Find are
 * valid only until _Load or ClearCsv empties m_rows.
 */
#include "objects/photo/PhotoStageCsv.h"

#include <utility>

#include "data/csv/CsvCells.h"
#include "runtime/core/Errors.h"

namespace LightQz {

const PhotoStageData* PhotoStageCsv::Find(int32_t row) const {
    return row >= 0 && std::cmp_less(row, m_rows.size()) ? &m_rows[row] : nullptr;
}

void PhotoStageCsv::ClearCsv() {
    CsvWrapper::ClearCsv();
    m_rows.clear();
}

void PhotoStageCsv::_Load() {
    m_rows.clear();
    CsvCells cell(*m_csv, CsvCells::Read);
    while (cell.NextRow()) {
        PhotoStageData stage;
        std::string backgroundNames, backgroundIds, places, unused, camera;
        cell(stage.id);
        cell(stage.name);
        cell(stage.height);
        cell(stage.width);
        cell(stage.useOrtho);
        cell(backgroundNames);
        cell(backgroundIds);
        cell(places);
        // Has to be read to reach the camera cell behind it.
        cell(unused);
        cell(camera);
        try {
            stage.ReadBackgroundName(backgroundNames);
            stage.ReadBackgroundId(backgroundIds);
            stage.ReadPhotoPositions(places);
            stage.ReadCameraParam(camera);
        } catch (const runtime::ParseError&) {
            // A damaged row is still added, since dropping it would shift the later ids: row 5
            // would answer to 4. Readers after the failing one are skipped, so their fields keep
            // the defaults.
            LogDamagedRow(m_rows.size());
        }
        m_rows.push_back(std::move(stage));
    }
}

}  // namespace LightQz
