#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "data/csv/CsvTable.h"

namespace LightQz {

/// One row of the table of animation-state events.
struct ANIMATIONSTATEEVENT {
    int32_t uBreakLevel = 0;
    std::string strinfo;  // for debugging
    std::vector<int32_t> listReleaseID;
    int32_t uBreakType = 0;
    int32_t uEndReturn = 0;
    int32_t uID = 0;  // the event id
};

/// The table of animation-state events. It has no table id; loading it registers every event with `AEvent`.
class AnimationStateEventCsv : public CsvTable<&ANIMATIONSTATEEVENT::uID> {
public:
    AnimationStateEventCsv() { m_bOnlyLoadCsv = true; }

    /// Null for an unknown event.
    Row GetAniCSV(int32_t id) const { return Find(id); }

protected:
    void Columns(CsvCells& cell, ANIMATIONSTATEEVENT& event) override;
};

}  // namespace LightQz
