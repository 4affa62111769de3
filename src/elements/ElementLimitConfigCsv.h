#pragma once

#include <cstdint>
#include <limits>
#include <memory>
#include <string>
#include <vector>

#include "data/csv/CsvTable.h"
#include "kernel/data/WorldType.h"

namespace LightQz {

/// How many combines of one element may play in full at the same time, and how many do.
struct ELEMENTITEMLIMITDATA {
    int32_t _elementID = 0;
    std::string _elementName;
    int32_t _limitNum = std::numeric_limits<int32_t>::max();
    int32_t _group = 0;  // 0 or less for none
    int32_t _hasCreatNum = 0;
};

/// The same for a group of elements. Scripts set the limits of groups; they are not in the table.
struct ELEMENTGROUPDATA {
    int32_t _group = 0;
    int32_t _limitNum = std::numeric_limits<int32_t>::max();
    int32_t _hasCreatNum = 0;
};

/// The element service's statistics. The groups and items are the live records.
struct ELEMENT_PLAY_INFO {
    int32_t creatTotalCount = 0;
    int32_t CreatWeightCount = 0;  // combines with a positive weight
    std::vector<std::shared_ptr<ELEMENTGROUPDATA>> groupInfo;
    std::vector<std::shared_ptr<ELEMENTITEMLIMITDATA>> itemInfo;
    /// Always empty: combines cannot be hidden by world.
    std::vector<eWorldType> worldHideEffect;
};

/// The table "elementinfo": the play limit and the limit group of each element.
class ElementLimitConfigCsv : public CsvTable<&ELEMENTITEMLIMITDATA::_elementID> {
protected:
    void Columns(CsvCells& cell, ELEMENTITEMLIMITDATA& item) override;
};

}  // namespace LightQz
