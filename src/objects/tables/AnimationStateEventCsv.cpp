#include "objects/tables/AnimationStateEventCsv.h"

#include "objects/animevent/AEvent.h"
#include "objects/tables/CellNumbers.h"

namespace LightQz {

void AnimationStateEventCsv::Columns(CsvCells& cell, ANIMATIONSTATEEVENT& event) {
    std::string releaseIDs = cell_numbers::Join(event.listReleaseID);
    cell(event.uID, "AniID", "ID");
    cell(event.uBreakLevel, "First", "优先级");
    cell(releaseIDs, "ReleaseID", "释放ID");
    cell(event.uBreakType, "SameBreak", "同级打断");
    cell(event.uEndReturn, "EndReturn", "结束返回");
    cell(event.strinfo, "info", "备注");
    if (cell.Reading()) {
        event.listReleaseID = cell_numbers::ParseInts(releaseIDs);
        AEvent::RegNewEvent(event.uID, event.uBreakLevel, event.strinfo);
    }
}

}  // namespace LightQz
