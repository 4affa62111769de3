#include "resources/tables/UIInfoCsv.h"

#include "runtime/core/Text.h"

namespace LightQz {

void UIInfoCsv::Columns(CsvCells& cell, UIINFO_STRUCT& info) {
    cell(info.strUIName, "uiName", "名字");
    cell(info.iResId, "uiResId", "ID");
    if (cell.Reading()) {
        info.strUIName = runtime::text::ToLower(info.strUIName);
    }
}

}  // namespace LightQz
